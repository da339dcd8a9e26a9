import { paraMs } from '@/data/calendario/fuso'
import type { Escolta, EventoDeEscolta } from '../escolta/tipos'
import { estaNaRua } from '../escolta/vocabulario'

/** O pedido da central sai um pouco antes ou depois do relógio do telefone. */
const FOLGA_MS = 60_000

/**
 * Vale a hora em que a resposta chegou ao servidor; até lá, a do telefone. A dele sozinha não: um relógio adiantado
 * responderia também aos pedidos que ainda não se fizeram.
 */
export const respondeAProvaDeVida = (
  { tipo, em, criadoEm }: Pick<EventoDeEscolta, 'tipo' | 'em' | 'criadoEm'>,
  desdeMs: number,
): boolean => tipo === 'estou_bem' && (paraMs(criadoEm) ?? paraMs(em) ?? 0) >= desdeMs - FOLGA_MS

export interface ProvaDeVida {
  pendente: boolean
  desde: string
  segundosRestantes: number | null
}

/** O pedido da central, para esta pessoa. */
export function provaDeVidaPendente(
  missao: Pick<Escolta, 'status' | 'provaVida'>,
  eventos: readonly Pick<EventoDeEscolta, 'tipo' | 'em' | 'criadoEm' | 'uid'>[],
  uid: string,
  agoraMs: number,
): ProvaDeVida {
  const { pendenteDesde: desde, pendenteAte } = missao.provaVida
  const desdeMs = paraMs(desde)
  const ateMs = paraMs(pendenteAte)
  // O pedido já se fez: num telefone atrasado, a pessoa leria que tem uma hora para responder.
  const agora = Math.max(agoraMs, desdeMs ?? 0)
  return {
    pendente:
      estaNaRua(missao) &&
      desdeMs !== null &&
      !eventos.some(evento => evento.uid === uid && respondeAProvaDeVida(evento, desdeMs)),
    desde,
    segundosRestantes: ateMs === null ? null : Math.max(0, Math.floor((ateMs - agora) / 1000)),
  }
}
