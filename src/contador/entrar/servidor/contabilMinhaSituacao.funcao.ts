/*
 * Tells the accountant where the sign-in stands: whether an authenticator is confirmed, whether
 * this session's second factor still holds, and which clients admit the account. The client list
 * stays empty until the session is valid, while doisFatores is given in either case, so the caller
 * can tell setup from code entry.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Empresa } from '@/cadastro/tipos'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import { lerNomeDaCasa } from '@/shell/identidade/servidor/lerNomeDaCasa'
import { ehContador } from '../../direitos'
import type { SituacaoDoContador, VinculoDoContador } from '../../tipos'
import { fimDoSegundoFator } from './admissao'
import { type ClienteDoContador, clientesEmVigor } from './clientes'
import { caminhoDoContador, type RegistroDoContador } from './contadores'

async function comoOContadorVe(banco: Banco, { ambiente, vinculo }: ClienteDoContador): Promise<VinculoDoContador> {
  const { perfil, empresas, termo } = vinculo
  // Reads only the companies named in the vinculo. One without a record gets no entry in
  // empresasInfo but stays in empresas, so readers must expect the gap.
  const fichas = await banco.buscar<Empresa>(`orgs/${ambiente.id}/empresas`, { filtros: [[CAMPO_ID, 'in', empresas]] })
  const empresasInfo = Object.fromEntries(fichas.map(({ id, nome, cnpj = '' }) => [id, { nome, cnpj }]))
  return {
    orgId: ambiente.id,
    orgNome: await lerNomeDaCasa(banco, ambiente.id),
    perfil,
    empresas,
    empresasInfo,
    ...(termo && { desde: diaNoFuso(paraMs(termo.aceitoEm)) }),
  }
}

export default funcao({
  entrada: z.object({}),
  quem: ehContador,
  async executar(_, { ator, sessao, banco, contas }): Promise<SituacaoDoContador> {
    const registro = await banco.ler<RegistroDoContador>(caminhoDoContador(ator.uid))
    // A session that never passed gives 0 and is invalid; one that passed at 08:00 holds until
    // 20:00.
    const sessaoValida = ator.email !== null && fimDoSegundoFator(await contas.segundoFatorEm(sessao)) > Date.now()
    // A senha sozinha não conta nem quem são os clientes.
    const clientes = sessaoValida ? await clientesEmVigor(banco, ator.uid, registro?.ambientes) : []
    const vinculos = await Promise.all(clientes.map(cliente => comoOContadorVe(banco, cliente)))
    return {
      doisFatores: registro?.autenticador?.confirmado ? 'configurado' : 'nao-configurado',
      sessaoValida,
      vinculos: vinculos.sort((a, b) => compararTexto(a.orgNome, b.orgNome)),
    }
  },
})
