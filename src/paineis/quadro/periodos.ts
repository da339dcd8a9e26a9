/*
 * One table feeds the option list, the labels and the month calculation, so a new key there
 * reaches all three.
 */
import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'

const PERIODOS = {
  atual: { mesesAntes: 0, rotulo: 'Mês atual' },
  anterior: { mesesAntes: 1, rotulo: 'Mês passado' },
  retrasado: { mesesAntes: 2, rotulo: 'Há dois meses' },
} as const

export type PeriodoDoPainel = keyof typeof PERIODOS

/** O primeiro é o de quem não escolheu. */
export const periodosDoPainel = Object.keys(PERIODOS) as PeriodoDoPainel[]

export const rotulosDosPeriodos = Object.fromEntries(
  periodosDoPainel.map(periodo => [periodo, PERIODOS[periodo].rotulo]),
) as Record<PeriodoDoPainel, string>

/**
 * For '2026-03-10' and 'retrasado', mesAnterior gets '2026-03' and 2.
 */
export const mesDoPeriodo = (periodo: PeriodoDoPainel, hoje: Dia): Mes =>
  mesAnterior(hoje.slice(0, 7), PERIODOS[periodo].mesesAntes)
