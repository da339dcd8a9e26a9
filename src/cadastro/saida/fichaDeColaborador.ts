/*
 * Client side of the server function that handles personnel records. Each exported action goes
 * through chamarFichaDeColaborador, which adds the organisation and ties the type of the answer to
 * the action requested. Most of them return the server's answer as it comes; excluirFicha turns
 * refusals into errors, and desligarFicha adds what the person still holds and the roles they
 * still have.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import type { EntradaDe } from '@nuvem/servidor/funcoes/funcao'
import type { Dia } from '@/data/calendario/dias'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { orgIdAtual } from '@/sessao/ambiente'
import type { RespostaDoApagamento } from '../servidor/apagarTudo'
import type { RespostaDaSaida } from '../servidor/desligar'
import type { RespostaDoHistorico } from '../servidor/excluirSemHistorico'
import type { RespostaDaJuncao } from '../servidor/juntarFichas'
import { oQueTemConsigo } from './bensEmPosse'
import { papeisNoEscritorio } from './papeisNoEscritorio'

type Funcao = typeof import('../servidor/fichaDeColaborador.funcao').default
type Pedido = EntradaDe<Funcao>
/**
 * The conditional makes Omit apply to each member of the union separately; a plain Omit over the
 * union would keep only the fields common to all actions.
 */
type SemAmbiente<P> = P extends unknown ? Omit<P, 'orgId'> : never
type Argumentos<A extends Pedido['acao']> = Omit<Extract<Pedido, { acao: A }>, 'orgId' | 'acao'>

/**
 * Needs one entry for each action the server accepts, because Respostas[A] is looked up by the
 * action name.
 */
interface Respostas {
  historico: RespostaDoHistorico
  excluir: RespostaDoHistorico
  juntar: RespostaDaJuncao
  apagarTudo: RespostaDoApagamento
  desligar: RespostaDaSaida
  readmitir: { ok: true }
  desfazerReadmissao: { ok: true }
}

/** Anos de histórico levam minutos para mudar de ficha. */
const PRAZO_MS = 540_000

async function chamarFichaDeColaborador<A extends Pedido['acao']>(
  argumentos: SemAmbiente<Pedido> & { acao: A },
): Promise<Respostas[A]> {
  const chamar = noServidor<typeof import('../servidor/fichaDeColaborador.funcao')>('fichaDeColaborador', {
    prazoMs: PRAZO_MS,
  })
  // The organisation is filled in here, which is why the argument types leave orgId out.
  const resposta = await chamar({ orgId: orgIdAtual, ...argumentos })
  return resposta as Respostas[A]
}

export const consultarHistoricoDaFicha = (fichaId: string) => chamarFichaDeColaborador({ acao: 'historico', fichaId })

export const juntarFichas = (argumentos: Argumentos<'juntar'>) =>
  chamarFichaDeColaborador({ acao: 'juntar', ...argumentos })

export const readmitirFicha = (argumentos: Argumentos<'readmitir'>) =>
  chamarFichaDeColaborador({ acao: 'readmitir', ...argumentos })

export const desfazerReadmissaoDaFicha = (fichaId: string) =>
  chamarFichaDeColaborador({ acao: 'desfazerReadmissao', fichaId })

export const apagarTudoDaFicha = (argumentos: Argumentos<'apagarTudo'>) =>
  chamarFichaDeColaborador({ acao: 'apagarTudo', ...argumentos })

/**
 * Carries the history summary as a field, so that a caller can tell this case apart and use the
 * summary without parsing the message.
 */
export class FichaComHistoricoError extends Error {
  override name = 'FichaComHistoricoError'
  constructor(readonly resumo: string) {
    super(`A ficha tem histórico (${resumo}). Desligue, junte com outra ficha ou apague tudo.`)
  }
}

/** Apaga uma ficha que nunca foi usada. */
export async function excluirFicha(fichaId: string): Promise<void> {
  // Returning without an error means the server answered ok and found no history. A refusal throws
  // the server's reasons, or a general sentence when it gave none; history found throws its own
  // error type.
  const { ok, historico, bloqueios } = await chamarFichaDeColaborador({ acao: 'excluir', fichaId })
  if (!ok || !historico) throw new Error(bloqueios.join(' ') || 'Não consegui conferir o histórico da ficha.')
  if (historico.temHistorico) throw new FichaComHistoricoError(historico.resumo)
}

/** O que a saída desligou, e o que a pessoa ainda tem. */
export interface SaidaDaPessoa {
  escalas: number
  biometrias: number
  /** Fica no posto e no relógio até acabar o turno de hoje. */
  segueNoPosto: boolean
  bens: number
  /** Do almoxarifado, pelo nome. */
  material: string[]
  /** Os da empresa que tem consigo, pela placa. */
  carros: string[]
  /** Com que entra no sistema além do aplicativo. */
  papeis: string[]
}

async function papeisQueAindaTem(fichaId: string): Promise<string[]> {
  const contas = await lerUmaVez('usuarios', onde('funcionarioId', '==', fichaId))
  // The groups are read only when the person has at least one account; without accounts there are
  // no roles to work out.
  return contas.length ? papeisNoEscritorio(contas, await lerUmaVez('grupos')) : []
}

export async function desligarFicha(fichaId: string, ultimoDia: Dia): Promise<SaidaDaPessoa> {
  const { escalas, rostos, segueNoPosto } = await chamarFichaDeColaborador({ acao: 'desligar', fichaId, ultimoDia })
  // Read after the server has ended the employment, so the roles and belongings reported are those
  // that remain afterwards. The two lookups do not depend on each other and run together.
  const [consigo, papeis] = await Promise.all([oQueTemConsigo(fichaId), papeisQueAindaTem(fichaId)])
  return { escalas, biometrias: rostos, segueNoPosto, ...consigo, papeis }
}
