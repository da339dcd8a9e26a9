/*
 * Keeps the eSocial layout versions with their start dates and picks the one in force on a given
 * day.
 */
import type { Dia } from '@/data/calendario/dias'

export interface VersaoDoLeiaute {
  /** É também o pacote com que os eventos se montam. */
  id: string
  producaoDesde: Dia
  restritaDesde: Dia | null
  noRepositorio: boolean
}

const VERSOES_DO_LEIAUTE: readonly Readonly<VersaoDoLeiaute>[] = [
  { id: '2026-07-01', producaoDesde: '2026-07-01', restritaDesde: null, noRepositorio: false },
  { id: '2026-10-26', producaoDesde: '2026-10-26', restritaDesde: '2026-10-13', noRepositorio: true },
  { id: '2026-11-23', producaoDesde: '2026-11-23', restritaDesde: '2026-11-09', noRepositorio: true },
  { id: '2026-12-14', producaoDesde: '2026-12-14', restritaDesde: '2026-12-07', noRepositorio: true },
  { id: '2027-01-18', producaoDesde: '2027-01-18', restritaDesde: null, noRepositorio: false },
]

/**
 * findLast needs the list in ascending order. On 2026-10-20, 'restrita' gets 2026-10-26 (there
 * since 10-13), while production still gets 2026-07-01. A date before them all gets the first.
 */
export const versaoDoLeiauteNaData = (data: string, ambiente?: string): VersaoDoLeiaute =>
  VERSOES_DO_LEIAUTE.findLast(
    ({ producaoDesde, restritaDesde }) =>
      ((ambiente === 'restrita' && restritaDesde) || producaoDesde) <= data.slice(0, 10),
  ) ?? VERSOES_DO_LEIAUTE[0]!
