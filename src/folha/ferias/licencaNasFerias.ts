import { type Dia, diasEntre, type Periodo } from '@/data/calendario/dias'
import { normalizarPeriodo } from '@/escalas/jornada/escalaZerada'
import type { PeriodoZerado } from '@/escalas/tipos'

export interface LicencaNasFerias {
  inicio: Dia
  fim: Dia | null
  /** Os dias de férias que a pessoa ainda não gozou, e goza na volta. */
  faltavam: number
}

/** A licença-maternidade que começa no meio das férias as interrompe; a doença, não. */
export function licencaNasFerias(ferias: Periodo, periodos: readonly PeriodoZerado[]): LicencaNasFerias | null {
  for (const periodo of periodos) {
    const licenca = periodo.motivo === 'maternidade' && normalizarPeriodo(periodo)
    if (licenca && ferias.de < licenca.inicio && licenca.inicio <= ferias.ate)
      return { ...licenca, faltavam: (diasEntre(licenca.inicio, ferias.ate) ?? 0) + 1 }
  }
  return null
}
