import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import type { PeriodoZerado } from './tipos'

/** O período em que a escala não conta neste dia. */
export const diaNaEscalaZerada = (
  periodos: readonly PeriodoZerado[] | null | undefined,
  dia: Dia,
): PeriodoZerado | undefined =>
  periodos?.find(
    ({ inicio, fim, canceladoEm }) => !canceladoEm && ehDiaIso(inicio) && inicio <= dia && dia <= (fim || dia),
  )
