/*
 * Converts instants and planned times into segments of a one-day bar, measured in minutes from
 * midnight. Worked segments also carry a title and colour, while planned ones have only their
 * limits.
 */
import { horaDoInstante, partesNoFuso } from '@/data/calendario/fuso'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { TrechoDoDia } from '@/data/ui/graficos/lugarNoDia'
import { minutosDoHorario } from '@/escalas/jornada/escala'

/**
 * The date is lost here: a shift from 22:00 to 06:00 gives 1320 and 360, so an end may be smaller
 * than its start.
 */
export const minutoDoDia = (instante: number): number => partesNoFuso(instante).minutosDoDia

/** Sem o fim, o trecho está aberto. */
export const trechoTrabalhado = (de: number, ate: number | undefined, tom: Tom): TrechoDoDia => ({
  inicioMin: minutoDoDia(de),
  fimMin: ate === undefined ? null : minutoDoDia(ate),
  titulo: ate === undefined ? `Desde ${horaDoInstante(de)}` : `${horaDoInstante(de)} às ${horaDoInstante(ate)}`,
  tom,
})

export function trechoPrevisto(horario?: { horaEntrada?: string; horaSaida?: string }): TrechoDoDia | null {
  const inicioMin = minutosDoHorario(horario?.horaEntrada)
  const fimMin = minutosDoHorario(horario?.horaSaida)
  // Compared with null because midnight is minute 0, a valid limit. One missing end discards the
  // whole segment.
  return inicioMin === null || fimMin === null ? null : { inicioMin, fimMin }
}
