import type { PeriodoZerado } from '@/escalas/tipos'

/** As datas são as da lotação; o motivo e o salário, os do registro que só a folha lê. */
export const mesclarPeriodosZerados = (
  periodos: readonly PeriodoZerado[] | null | undefined,
  detalhes: ReadonlyMap<string, PeriodoZerado>,
): PeriodoZerado[] =>
  (periodos ?? [])
    .filter(periodo => typeof periodo?.id === 'string')
    .map(periodo => {
      const detalhe = detalhes.get(periodo.id)
      if (!detalhe) return periodo
      const canceladoEm = periodo.canceladoEm ?? detalhe.canceladoEm ?? null
      return { ...detalhe, inicio: periodo.inicio, fim: periodo.fim ?? null, canceladoEm }
    })
