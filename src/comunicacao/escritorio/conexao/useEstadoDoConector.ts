/*
 * Joins the stored state of the office computer with a ticking clock and derives whether it is
 * alive and connected. The calculation is a pure function that receives the time, so it can be run
 * for any instant.
 */
import { paraMs } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useDoc } from '@/data/leituras/ganchos'
import type { EstadoDoConector } from '../tipos'
import { colecoesDoConector, idDoEstadoDoConector, limiteDoPulso } from '../waQrMotor/conector'

const ENVELHECE_A_CADA_MS = 15_000

export interface SituacaoDoConector {
  estado: EstadoDoConector | null
  carregando: boolean
  erro?: Error | null
  semSinal: boolean
  conectado: boolean
}

/** O que se sabe do computador do escritório, a esta hora. */
export function situacaoDoConector(
  estado: EstadoDoConector | null,
  agoraMs: number,
): Omit<SituacaoDoConector, 'carregando' | 'erro'> {
  const pulso = paraMs(estado?.pulsoEm)
  // No pulse counts as no signal, and a pulse exactly at the limit still counts as alive. A trial
  // has no computer to send pulses, so it is exempt.
  const semSinal = !estado?.ensaio && (pulso === null || agoraMs - pulso > limiteDoPulso)
  return { estado, semSinal, conectado: !semSinal && estado?.estado === 'conectado' }
}

export function useEstadoDoConector(): SituacaoDoConector {
  const { data, carregando, erro } = useDoc(colecoesDoConector.estado, idDoEstadoDoConector)
  const agora = useAgora(ENVELHECE_A_CADA_MS)
  return { ...situacaoDoConector(data, agora), carregando, erro }
}
