import { normalizarPeriodo, type PeriodoNormalizado, precisaDecidirSalario } from '@/escalas/jornada/escalaZerada'
import type { PeriodoZerado } from '@/escalas/tipos'

/** Os períodos de INSS, de maternidade e de licença não remunerada: neles não há férias que se possam gozar. */
export const periodosAfastada = (zerados: readonly Partial<PeriodoZerado>[]): PeriodoNormalizado[] =>
  zerados.flatMap(periodo =>
    !periodo.motivo || precisaDecidirSalario(periodo.motivo) ? [] : (normalizarPeriodo(periodo) ?? []),
  )
