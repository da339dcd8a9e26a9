/*
 * Turns instants and durations into the short texts of the page, with '—' when there is no value.
 */
import { diaNoFuso, hoje, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'

/** "14:05", ou "27/12 14:05" quando foi noutro dia. */
export function quandoFoi(instante: string, dia = hoje()): string {
  if (paraMs(instante) === null) return '—'
  const hora = horaDoInstante(instante)
  return diaNoFuso(instante) === dia ? hora : `${diaEMes(instante)} ${hora}`
}

/**
 * 45 gives "45 s" and 125 gives "2 min 05 s". Hours are not split off: 3600 gives "60 min 00 s".
 */
export function duracaoEmSegundos(segundos: number | null): string {
  if (segundos === null) return '—'
  if (segundos < 60) return `${segundos} s`
  return `${Math.floor(segundos / 60)} min ${String(segundos % 60).padStart(2, '0')} s`
}
