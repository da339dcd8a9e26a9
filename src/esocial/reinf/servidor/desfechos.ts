/*
 * Turns what the Receita answered, or failed to answer, into the fields to change in an event.
 * Most results are a Desfecho, a function applied later to the event as it is then stored, because
 * the change may depend on its doubt, its attempts or its idEvento. Nothing is written here: the
 * caller saves the returned fields. A null proximaVezEm takes the event out of the timed queue.
 */
import { daquiA, depoisDaFalha } from '../../servidor/fila/desfechos'
import type { EventoReinf } from '../tipos'
import type { RetornoDoEventoReinf, RetornoDoLoteDaReinf } from './retornoDaReinf'

export type Desfecho = (evento: EventoReinf) => Partial<EventoReinf>

const TENTATIVAS_SOZINHO = 8
const ATE_A_CONSULTA_EM_SEGUNDOS = 60
/**
 * A verdict on the event itself ends both the schedule and the doubt about whether it arrived.
 */
const ENCERRADO = { proximaVezEm: null, emDuvida: false }

/** Só anda de novo com "Reenviar". */
export const pedeAtencao =
  (motivo: string, podeTerChegado = false): Desfecho =>
  ({ emDuvida }) => ({ situacao: 'atencao', motivo, proximaVezEm: null, emDuvida: podeTerChegado || !!emDuvida })

/**
 * Doubt is never cleared by a failure: podeTerChegado can only add to the emDuvida already stored.
 */
export const tentaDeNovo =
  (situacao: 'na_fila' | 'enviado', motivo: string, podeTerChegado: boolean): Desfecho =>
  evento => {
    const tentativas = (evento.tentativas ?? 0) + 1
    const parado = pedeAtencao(motivo, podeTerChegado)(evento)
    // The seventh failure still schedules another attempt; the eighth yields 'atencao' with no
    // next time.
    return tentativas >= TENTATIVAS_SOZINHO
      ? parado
      : { ...parado, situacao, tentativas, proximaVezEm: depoisDaFalha(tentativas) }
  }

const esperaAResposta: Desfecho = () => ({ motivo: null, proximaVezEm: daquiA(ATE_A_CONSULTA_EM_SEGUNDOS) })

/** A recusa do lote não julga o evento: o que pode ter chegado antes continua em dúvida. */
const loteRecusado =
  ({ descricao, ocorrencias }: RetornoDoLoteDaReinf): Desfecho =>
  ({ emDuvida }) => ({
    situacao: emDuvida ? 'atencao' : 'recusado',
    motivo: `A Receita recusou o lote: ${descricao}`,
    ocorrencias,
    proximaVezEm: null,
  })

export function desfechoDoEnvio(status: number, retorno: RetornoDoLoteDaReinf): Desfecho {
  const { codigo, protocolo, descricao } = retorno
  // A refused batch is not retried by itself, unlike the failures below.
  if (status === 422 || codigo === '7') return loteRecusado(retorno)
  // Without both a 201 and a protocol there is nothing to consult, so the event returns to
  // 'na_fila', marked as possibly received.
  if (status !== 201 || !protocolo) return tentaDeNovo('na_fila', `A Receita não recebeu o lote: ${descricao}`, true)
  return evento => ({ ...esperaAResposta(evento), situacao: 'enviado', protocolo })
}

export function mudancaPeloRetorno(retorno: RetornoDoEventoReinf): Partial<EventoReinf> {
  const { descricao, ocorrencias } = retorno
  if (retorno.desfecho !== 'aceito') return { ...ENCERRADO, situacao: 'recusado', motivo: descricao, ocorrencias }
  const { recibo, totalizador } = retorno
  return { ...ENCERRADO, situacao: 'aceito', motivo: null, recibo, ocorrencias, ...(totalizador && { totalizador }) }
}

export function desfechoDaConsulta(retorno: RetornoDoLoteDaReinf): Desfecho {
  const { codigo, descricao, eventos } = retorno
  if (codigo === '1') return esperaAResposta
  if (codigo === '7') return loteRecusado(retorno)
  if (codigo === '8' || codigo === '9') return pedeAtencao(`A Receita não achou o lote: ${descricao}`, true)
  if (codigo !== '2' && codigo !== '3') return tentaDeNovo('enviado', `A consulta falhou: ${descricao}`, true)
  // One answer covers the whole batch, so each event finds its own part by idEvento. A missing
  // part leads to another consultation, not to another sending.
  return evento => {
    const dele = eventos.get(evento.idEvento)
    if (!dele)
      return tentaDeNovo('enviado', 'A resposta da Receita não disse o que houve com este evento.', true)(evento)
    return dele.desfecho === 'esperando' ? esperaAResposta(evento) : mudancaPeloRetorno(dele)
  }
}
