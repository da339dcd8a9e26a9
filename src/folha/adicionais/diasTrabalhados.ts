/*
 * Reduces closed punch turns to worked days and measures how far each one exceeds the expected
 * minutes. `turnosDasBatidas` produces the days that `extraDoDia` then judges, applying the legal
 * tolerance and marking Sundays, holidays and days over the daily limit.
 */
import type { Dia } from '@/data/calendario/dias'
import { partesNoFuso } from '@/data/calendario/fuso'
import {
  instanteDaBatida,
  MS_POR_MINUTO,
  type OpcoesDoResumo,
  resumirTurno,
  type TurnoDeBatidas,
} from '@/ponto/frequencia/turnosDeBatidas'

/** CLT, art. 58, § 1º: até aqui não é extra; passando, conta tudo. */
export const TOLERANCIA_HORA_EXTRA_MIN = 10
/**
 * Compared strictly: 120 minutes of overtime are not flagged, 121 are.
 */
export const LIMITE_DIARIO_DE_EXTRA_MIN = 120

/** Da primeira à última batida de um turno fechado. */
export interface IntervaloTrabalhado {
  inicioMs: number
  fimMs: number
}

export interface DiaTrabalhado extends IntervaloTrabalhado {
  dia: Dia
  /** Já sem o intervalo; ausente, vale o tempo entre as duas batidas. */
  trabalhadoMin?: number
}

export interface ExtraDoDia {
  dia: Dia
  minutosTrabalhados: number
  minutosPrevistos: number
  minutosExtras: number
  domingoOuFeriado: boolean
  acimaDoLimite: boolean
}

/** Como no espelho de ponto, os segundos não contam. */
export const minutosDoIntervalo = ({ inicioMs, fimMs }: IntervaloTrabalhado): number =>
  Number.isFinite(inicioMs + fimMs)
    ? Math.max(0, Math.floor(fimMs / MS_POR_MINUTO) - Math.floor(inicioMs / MS_POR_MINUTO))
    : 0

/**
 * Open turns and turns with a single punch are dropped, which is what makes the first and last
 * marks safe to read below.
 */
export const turnosDasBatidas = (turnos: readonly TurnoDeBatidas[], regras?: OpcoesDoResumo): DiaTrabalhado[] =>
  turnos
    .filter(({ aberto, marks }) => !aberto && marks.length > 1)
    .map(turno => ({
      dia: turno.dia,
      inicioMs: instanteDaBatida(turno.marks[0]!),
      fimMs: instanteDaBatida(turno.marks.at(-1)!),
      trabalhadoMin: resumirTurno(turno, regras).trabalhadoMin,
    }))

export function extraDoDia(turno: DiaTrabalhado, minutosPrevistos: number, feriados?: ReadonlySet<Dia>): ExtraDoDia {
  // NaN stands for an absent value, so one finiteness test covers both missing and invalid minutes
  // and falls back to the span between punches.
  const { dia, inicioMs, trabalhadoMin = Number.NaN } = turno
  const minutosTrabalhados = Number.isFinite(trabalhadoMin)
    ? Math.max(0, Math.round(trabalhadoMin))
    : minutosDoIntervalo(turno)
  const excesso = minutosTrabalhados - minutosPrevistos
  // With 480 expected, 490 worked gives 0 and 491 gives 11: past the tolerance, the whole excess
  // counts.
  const minutosExtras = excesso > TOLERANCIA_HORA_EXTRA_MIN ? excesso : 0
  // Sunday is read from the local start time, whereas a holiday is looked up by `dia`; the two can
  // differ when the turn was assigned to another date.
  const domingo = Number.isFinite(inicioMs) && partesNoFuso(inicioMs).diaSemana === 0
  return {
    dia,
    minutosTrabalhados,
    minutosPrevistos,
    minutosExtras,
    domingoOuFeriado: domingo || !!feriados?.has(dia),
    acimaDoLimite: minutosExtras > LIMITE_DIARIO_DE_EXTRA_MIN,
  }
}
