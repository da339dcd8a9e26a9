/*
 * Counts the commuting days of a month from the work schedule alone. It lists the days, removes
 * the schedule's days off, then the holidays on which this schedule and workplace stop. Holidays
 * must come last, because the null check looks at the schedule's own days off.
 */
import { type CalendarioDoPosto, fechaNoFeriado } from '@/data/calendario/calendarioDoPosto'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { calendarioDoMes } from '@/data/calendario/feriados'
import { escalaSemRegra, folgaNoFeriado, folgaPelaEscala, type JornadaComExcecoes } from '@/escalas/jornada/escala'
import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'

/** Os dias de condução só pelo desenho da escala, sem férias nem faltas; nulo quando ela não diz as folgas. */
export function diasDeVtPelaEscala(
  mes: Mes,
  jornada: JornadaComExcecoes,
  calendario?: CalendarioDoPosto,
): number | null {
  const { tipoJornada } = jornada
  const { familia, tipo } = familiaDaEscala(tipoJornada)
  if (!tipoJornada || (familia === 'ciclo' && escalaSemRegra(jornada))) return null
  const dias = Array.from(
    { length: Number(ultimoDiaDoMes(mes).slice(8)) },
    (_, i) => `${mes}-${String(i + 1).padStart(2, '0')}`,
  )
  const trabalhados = dias.filter(dia => !folgaPelaEscala(dia, jornada))
  // A whole month without a day off means the schedule does not say which days are free, unless it
  // is 7x0, where that is the expected result.
  if (trabalhados.length === dias.length && tipo !== '7x0') return null
  const { feriados } = calendarioDoMes(mes, calendario)
  const folga = (dia: Dia) => feriados.has(dia) && folgaNoFeriado(tipoJornada, fechaNoFeriado(calendario, dia))
  return trabalhados.filter(dia => !folga(dia)).length
}
