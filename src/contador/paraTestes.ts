/*
 * Prepares accounts, client organisations and sessions for tests by writing the records directly,
 * without going through the invitation or code screens. The usual order is ligarACentral for the
 * organisation, vincularContador for the accountant, a sign-in with the returned password, and
 * then admitir. The functions share no state in memory: what one leaves for the next is in the
 * database behind MeiosDeTeste.
 */
import type { Nuvem } from '@nuvem/cliente/nuvem'
import type { Busca } from '@nuvem/servidor/banco'
import { SESSOES } from '@nuvem/servidor/contas/contas'
import type { PerfilDoContador } from '@/sessao/permissoes/ator'
import { caminhoDoContador, type RegistroDoContador } from './entrar/servidor/contadores'
import { CONFIG_DA_CENTRAL, CONFIG_GERAL, VINCULOS } from './tipos'

/** O servidor de um teste, ou o `servidor.meios` de um percurso. */
export interface MeiosDeTeste {
  banco: {
    ler(caminho: string): Promise<unknown>
    buscar(colecao: string, busca: Busca): Promise<{ id: string }[]>
    mesclar(caminho: string, dados: object): Promise<unknown>
  }
  contas: {
    lerPorEmail(email: string): Promise<{ uid: string } | null>
    criar(nova: {
      email: string
      senha: string
      emailVerificado: boolean
      marcas: Record<string, string | true>
    }): Promise<{
      uid: string
    }>
  }
}

export interface ContaDeTeste {
  uid: string
  email: string
  senha: string
}

export const SENHA = 'senha-de-teste-1'

export async function criarConta(
  meios: MeiosDeTeste,
  email: string,
  marcas: Record<string, string | true>,
): Promise<ContaDeTeste> {
  const conta = { email, senha: SENHA }
  // The e-mail identifies the account: a second call with the same address returns the existing
  // uid, and the marcas passed that time are not applied.
  const { uid } =
    (await meios.contas.lerPorEmail(email)) ?? (await meios.contas.criar({ ...conta, emailVerificado: true, marcas }))
  return { ...conta, uid }
}

export async function ligarACentral({ banco }: MeiosDeTeste, orgId: string, marca: object = {}): Promise<void> {
  // marca is spread last so that a test can replace a default; { trava: true } changes only the
  // lock and keeps the other fields.
  const centralContador = { acesso: true, trava: false, ativadaEm: new Date().toISOString(), sequencia: 0, ...marca }
  await banco.mesclar(`orgs/${orgId}`, { centralContador })
  await banco.mesclar(`orgs/${orgId}/${CONFIG_DA_CENTRAL}/${CONFIG_GERAL}`, { duplaAprovacao: false })
}

interface Convite {
  empresas: string[]
  perfil?: PerfilDoContador
  email?: string
}

/** Como se tivesse aceitado o convite. O mesmo e-mail noutro ambiente é o mesmo contador, com mais um cliente. */
export async function vincularContador(meios: MeiosDeTeste, orgId: string, convite: Convite): Promise<ContaDeTeste> {
  const { empresas, perfil = 'responsavel', email = `${perfil}@escritorio.example` } = convite
  const conta = await criarConta(meios, email, { tipo: 'contador' })
  const { uid } = conta
  const nome = perfil === 'responsavel' ? 'Rita Contadora' : 'Alan Assistente'
  const vinculo = { orgId, uid, nome, email, perfil, empresas, situacao: 'ATIVO', validoAte: null }
  await meios.banco.mesclar(`orgs/${orgId}/${VINCULOS}/${uid}`, vinculo)
  // A new accountant has no record yet; the fallbacks turn that into an empty list.
  const { ambientes = [] } = ((await meios.banco.ler(caminhoDoContador(uid))) ?? {}) as RegistroDoContador
  // The Set keeps a repeated link from adding a second entry: ['aurora'] plus 'aurora' stays
  // ['aurora'], and plus 'boreal' becomes both.
  await meios.banco.mesclar(caminhoDoContador(uid), { ambientes: [...new Set([...ambientes, orgId])] })
  return conta
}

/** Como se todas as sessões já abertas desta conta tivessem digitado o código. */
export async function passarOSegundoFator({ banco }: MeiosDeTeste, uid: string, agora = Date.now()): Promise<void> {
  await banco.mesclar(caminhoDoContador(uid), { autenticador: { confirmado: true } })
  // Only sessions stored at this moment are marked, so signing in again afterwards calls for
  // another run.
  for (const { id } of await banco.buscar(SESSOES, { filtros: [['uid', '==', uid]] }))
    await banco.mesclar(`${SESSOES}/${id}`, { segundoFatorEm: new Date(agora) })
}

/** Leva para dentro do cliente a `nuvem` em que um contador já entrou com a senha. */
export async function admitir(meios: MeiosDeTeste, nuvem: Nuvem, orgId: string, agora?: number): Promise<Nuvem> {
  // The `nuvem` must already be signed in, since the uid is taken from its current user; without
  // `agora` the time falls back to Date.now().
  await passarOSegundoFator(meios, nuvem.autenticacao.usuario!.uid, agora)
  nuvem.escolherAmbiente(orgId)
  return nuvem
}
