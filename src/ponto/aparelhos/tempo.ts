/*
 * Turns instants and durations into the short Portuguese texts shown for clocks. Days are compared
 * through `diaNoFuso`, so "hoje" and "ontem" follow the calendar day and not the last 24 hours.
 * The current time comes in as a parameter wherever it is needed.
 */
import { diaNoFuso, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaBr, diaEMes } from '@/data/calendario/textos'

export const MS_POR_MINUTO = 60_000
export const MS_POR_DIA = 86_400_000

/** "hoje às 14:05", "ontem às 09:10", "03/02 às 18:00" e, de outro ano, só a data. */
export function quandoFoi(instante: unknown, agora: number): string {
  const ms = paraMs(instante)
  if (ms === null) return '—'
  const dia = diaNoFuso(ms)
  const hoje = diaNoFuso(agora)
  const hora = horaDoInstante(ms)
  if (dia === hoje) return `hoje às ${hora}`
  if (dia === diaNoFuso(agora - MS_POR_DIA)) return `ontem às ${hora}`
  return dia.slice(0, 4) === hoje.slice(0, 4) ? `${diaEMes(ms)} às ${hora}` : diaBr(ms)
}

export function haQuantoTempo(instante: unknown, agora: number): string {
  const ms = paraMs(instante)
  if (ms === null) return 'nunca'
  const minutos = Math.floor((agora - ms) / MS_POR_MINUTO)
  // Also covers an instant ahead of `agora`, whose minutes come out negative.
  if (minutos < 2) return 'agora'
  if (minutos < 60) return `há ${minutos} min`
  // Hours are used only within the same day: 23:30 seen at 00:45 is 75 minutes ago, yet it reads
  // "ontem 23:30".
  if (diaNoFuso(ms) === diaNoFuso(agora)) return `há ${Math.floor(minutos / 60)} h`
  return quandoFoi(ms, agora).replace(' às ', ' ')
}

/** "45 min", "3 h 20 min", "2 dias". */
export function tempoParado(ms: number): string {
  const minutos = Math.max(0, Math.round(ms / MS_POR_MINUTO))
  const horas = Math.floor(minutos / 60)
  // From 48 hours on, only whole days: 71 hours give "2 dias".
  if (horas >= 48) return `${Math.floor(horas / 24)} dias`
  if (!horas) return `${minutos} min`
  return minutos % 60 ? `${horas} h ${minutos % 60} min` : `${horas} h`
}
