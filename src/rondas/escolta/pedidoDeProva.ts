/*
 * Handles the cycle of proof-of-life requests: one function opens a request, another schedules the
 * next, and the last tells which vehicles have not answered. The first two return a new state and
 * leave saving it to the caller.
 */
import { paraMs } from '@/data/calendario/fuso'
import { respondeAProvaDeVida } from '../guarnicao/provaDeVida'
import type { Escolta, EventoDeEscolta } from './tipos'

const UM_MINUTO = 60_000
const ENTRE_PEDIDOS_MS = 30 * UM_MINUTO
const PRAZO_DA_RESPOSTA_MS = 5 * UM_MINUTO

type ProvaDeVida = Escolta['provaVida']

const iso = (ms: number): string => new Date(ms).toISOString()

/**
 * A request made at 10:00 stays pending until 10:05, and contagem goes up by one.
 */
export const pedirProvaDeVida = ({ contagem }: ProvaDeVida, agora: number): ProvaDeVida => ({
  proximaEm: '',
  pendenteDesde: iso(agora),
  pendenteAte: iso(agora + PRAZO_DA_RESPOSTA_MS),
  contagem: contagem + 1,
})

/**
 * Called at 10:00, sets the next request for 10:30 and clears the pending one.
 */
export const marcarProximaProva = ({ contagem }: ProvaDeVida, agora: number): ProvaDeVida => ({
  proximaEm: iso(agora + ENTRE_PEDIDOS_MS),
  pendenteDesde: '',
  pendenteAte: '',
  contagem,
})

/** As viaturas de que ninguém respondeu ainda: basta um, e quem dirige não precisa tocar no telefone. */
export function viaturasSemResposta(
  { provaVida, viaturas, equipe }: Pick<Escolta, 'provaVida' | 'viaturas' | 'equipe'>,
  eventos: readonly Pick<EventoDeEscolta, 'tipo' | 'uid' | 'em' | 'criadoEm'>[],
): Escolta['viaturas'] {
  const desde = paraMs(provaVida.pendenteDesde)
  // No request is pending, so no vehicle owes an answer.
  if (desde === null) return []
  const responderam = new Set(eventos.filter(e => respondeAProvaDeVida(e, desde)).map(({ uid }) => uid))
  return viaturas.filter(({ veiculoId }) => !equipe.some(t => t.veiculoId === veiculoId && responderam.has(t.uid)))
}
