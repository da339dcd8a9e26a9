import type { Periodo } from '../calendario/dias'
import { limitesDoPeriodo, paraISO } from '../calendario/fuso'
import { periodoValido } from '../ui/listas/periodo'

const HORAS_DO_ATALHO = { '48h': 48, '7d': 168, '30d': 720 } as const
export type AtalhoDaTrilha = keyof typeof HORAS_DO_ATALHO

/** O que se está vendo: um atalho contado de quando a tela o abriu, ou os dias escolhidos. */
export type PeriodoDaTrilha = { atalho: AtalhoDaTrilha; ate: string } | { atalho: 'datas'; dias: Periodo }

const MS_POR_HORA = 3_600_000

/** Do primeiro ao último instante, para comparar com `quando`; nulo com os dias incompletos ou ao contrário. */
export function instantesDoPeriodo(periodo: PeriodoDaTrilha): { de: string; ate: string } | null {
  if (periodo.atalho === 'datas') return periodoValido(periodo.dias) ? limitesDoPeriodo(periodo.dias) : null
  const { atalho, ate } = periodo
  return { de: paraISO(Date.parse(ate) - HORAS_DO_ATALHO[atalho] * MS_POR_HORA), ate }
}

export const nomeDaPlanilha = (periodo: PeriodoDaTrilha): string =>
  periodo.atalho === 'datas'
    ? `auditoria_${periodo.dias.de}_a_${periodo.dias.ate}.csv`
    : `auditoria_ultimas_${periodo.atalho}.csv`
