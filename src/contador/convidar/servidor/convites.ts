import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Conta } from '@nuvem/servidor/contas/contas'
import type { Contexto, ContextoPublico } from '@nuvem/servidor/funcoes/funcao'
import { type DestinoDoLink, linkInvalido } from '@nuvem/servidor/links'
import type { Empresa } from '@/cadastro/tipos'
import { lerMarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { Ambiente } from '@/sessao/tipos'
import { ehContaDeContador } from '../../entrar/servidor/admissao'
import { caminhoDoContador, type RegistroDoContador } from '../../entrar/servidor/contadores'
import { type AcessoDoContador, VINCULOS } from '../../tipos'
import { conviteVenceu } from '../vinculo'

const FINALIDADE = 'convite-do-contador'

export const caminhoDoVinculo = (orgId: string, id: string) => `orgs/${orgId}/${VINCULOS}/${id}` as const

export const destinoDoConvite = (ambiente: string, alvo: string): DestinoDoLink => ({
  ambiente,
  finalidade: FINALIDADE,
  alvo,
})

/** Os nomes das empresas, se todas são deste ambiente e de quem convida. */
export async function nomesDasEmpresas(contexto: Contexto, ids: string[]): Promise<string> {
  await conferirLimites(contexto, { empresa: ids })
  const empresas = await contexto.banco.buscar<Empresa>(`orgs/${contexto.ator.orgId}/empresas`, {
    filtros: [[CAMPO_ID, 'in', ids]],
  })
  if (empresas.length < ids.length) throw recusa('Alguma das empresas escolhidas não existe mais. Escolha de novo.')
  return empresas.map(({ nome }) => nome).join(', ')
}

/** Quem só cuida de algumas empresas não mexe no acesso que alcança outras. */
export async function lerVinculo(t: Transacao, contexto: Contexto, id: string): Promise<AcessoDoContador | null> {
  const vinculo = await t.ler<AcessoDoContador>(caminhoDoVinculo(contexto.ator.orgId, id))
  if (vinculo && vinculo.situacao !== 'REVOGADO') await conferirLimites(contexto, { empresa: vinculo.empresas })
  return vinculo
}

/**
 * A conta que o endereço já tem. A de outro tipo nunca vira conta de contador, e o endereço da equipe da plataforma, mesmo sem conta,
 * também não: quem o tomasse fechava-lhe o console. A que outra empresa abriu sem que ninguém provasse o endereço, nem entrasse, não
 * conta: o link do convite prova-o.
 */
export async function contaDoConvidado(
  { contas, pessoas }: ContextoPublico,
  email: string,
  { orgId, provado }: { orgId: string; provado: boolean },
) {
  const guardada = await contas.lerPorEmail(email)
  const conta = guardada && provado && (await contas.cedeOEmail(guardada, orgId)) ? null : guardada
  if (pessoas.equipe.ehEndereco(email) || (conta && (!ehContaDeContador(conta.marcas) || conta.desativada)))
    throw recusa(
      'Este e-mail já é de outra conta do sistema, que não serve ao contador. O convite precisa de outro e-mail.',
    )
  return conta
}

/** O convite que só quem lê este e-mail podia receber. */
export const provaOEmail = ({ correio }: ContextoPublico, { semProva }: AcessoDoContador): boolean =>
  correio.configurado && !semProva

/** Sem prova, quem aceita pela conta que já existe mostra que é dele: digita a senha. */
export const pedeASenha = async (contexto: ContextoPublico, convite: AcessoDoContador, conta: Conta | null) =>
  !!conta &&
  (!provaOEmail(contexto, convite) ||
    !!(await contexto.banco.ler<RegistroDoContador>(caminhoDoContador(conta.uid)))?.semProva)

/** Vencido, usado, cancelado ou inventado, a recusa é a mesma. */
export async function abrirConvite({ banco, links, origem }: ContextoPublico, token: string, t?: Transacao) {
  const destino = await links.conferir(FINALIDADE, token, origem, t)
  const convite = await (t ?? banco).ler<AcessoDoContador>(caminhoDoVinculo(destino.ambiente, destino.alvo))
  const ambiente = await (t ?? banco).ler<Ambiente>(`orgs/${destino.ambiente}`)
  const { acesso } = lerMarcaDaCentral(ambiente?.centralContador)
  if (convite?.situacao !== 'PENDENTE' || conviteVenceu(convite, Date.now()) || !ambiente || !acesso)
    throw linkInvalido()
  return { destino, convite }
}
