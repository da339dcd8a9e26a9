import { paraMs } from '@/data/calendario/fuso'
import type { Escolta, EventoDeEscolta } from '../escolta/tipos'

/** O pedido da central sai um pouco antes ou depois do relógio do telefone. */
const FOLGA_MS = 60_000

/** Vale a hora do telefone ou a do servidor: os relógios dos telefones andam errados. */
export const respondeAProvaDeVida = (
  { tipo, em, criadoEm }: Pick<EventoDeEscolta, 'tipo' | 'em' | 'criadoEm'>,
  desdeMs: number,
): boolean => tipo === 'estou_bem' && [em, criadoEm].some(hora => (paraMs(hora) ?? 0) >= desdeMs - FOLGA_MS)

export interface ProvaDeVida {
  pendente: boolean
  desde: string
  segundosRestantes: number | null
}

/** O pedido da central, para esta pessoa. */
export function provaDeVidaPendente(
  { status, provaVida }: Pick<Escolta, 'status' | 'provaVida'>,
  eventos: readonly Pick<EventoDeEscolta, 'tipo' | 'em' | 'criadoEm' | 'uid'>[],
  uid: string,
  agoraMs: number,
): ProvaDeVida {
  const { pendenteDesde: desde, pendenteAte } = provaVida
  const desdeMs = paraMs(desde)
  const ateMs = paraMs(pendenteAte)
  return {
    pendente:
      (status === 'em_rota' || status === 'entregue') &&
      desdeMs !== null &&
      !eventos.some(evento => evento.uid === uid && respondeAProvaDeVida(evento, desdeMs)),
    desde,
    segundosRestantes: ateMs === null ? null : Math.max(0, Math.floor((ateMs - agoraMs) / 1000)),
  }
}
