/*
 * Creates the account and profile of a person in the caller's company. The role, the client link,
 * the reach and the addresses are checked first, then room for the notice is reserved, then
 * account, profile and trail entry are handed over together, and the confirmation link goes last.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { limitesDeQuemCria } from '@/sessao/permissoes/alcance'
import { papeis } from '@/sessao/permissoes/papeis'
import { ficariaSemCliente, SEM_CLIENTE } from '@/sessao/permissoes/perfil'
import { criarPessoa } from '@/sessao/servidor/ambientes'
import type { PapelBase } from '@/sessao/tipos'
import {
  administra,
  conferirQueNaoVaiAlem,
  Email,
  enderecosDeEntrada,
  type LinkMandado,
  Login,
  mandarOLink,
  reservarAvisos,
  Senha,
} from './acessos'

const Vinculo = z.string().max(400).nullable()
/** O papel de aparelho só nasce no pareamento. */
const Papel = z.enum(papeis.filter(p => p !== 'Dispositivo') as [PapelBase, ...PapelBase[]])

/** Cria a conta e o perfil de uma pessoa da empresa; `link` é o que se lhe mandou, se ainda tem de provar que o e-mail é seu. */
export default funcao({
  entrada: z.object({
    nome: z.string().trim().min(1).max(200),
    senha: Senha,
    role: Papel,
    usuario: Login.optional(),
    email: Email.optional(),
    grupoId: Vinculo,
    funcionarioId: Vinculo,
    postoId: Vinculo,
    clienteId: Vinculo.default(null),
  }),
  quem: administra,
  async executar({ usuario, email, senha, ...perfil }, contexto): Promise<{ uid: string; link: LinkMandado | null }> {
    const { ator } = contexto
    recusarSe(ficariaSemCliente(null, perfil) && SEM_CLIENTE)
    const dados = {
      ...perfil,
      gruposIds: perfil.grupoId ? [perfil.grupoId] : [],
      loginUsuario: usuario ?? '',
      ...limitesDeQuemCria(ator, perfil),
    }
    // The uid is empty because no account exists yet; the check looks at what the profile would
    // reach, creator's limits included.
    await conferirQueNaoVaiAlem(contexto, { ...dados, uid: '', permissoesModelo: 'soma' })
    const { emailPorProvar, ...enderecos } = await enderecosDeEntrada(contexto, usuario, email)
    // The password joins only here: `dados` goes into the trail and must stay without it.
    const pessoa = { ...dados, ...enderecos, ...(emailPorProvar && { emailPorProvar }), senha }
    // Reserved before creating, so a day without room left refuses while there is still no
    // account.
    await reservarAvisos(contexto, emailPorProvar ? 1 : 0)
    const { uid } = await criarPessoa(contexto, ator.orgId, pessoa, (lote, uid) =>
      anotarNaTrilha(lote, ator, { acao: 'criacao', colecao: 'usuarios', docId: uid, antes: null, depois: dados }),
    )
    // A failed sending comes back as `falha` and does not throw, because the account already
    // exists.
    return { uid, link: await mandarOLink(contexto, uid, emailPorProvar) }
  },
})
