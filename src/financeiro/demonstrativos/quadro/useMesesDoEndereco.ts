/*
 * Reads the months of the period from the address and returns them with a function that changes
 * them. Days in the address are cut to months, and a missing end takes its default.
 */
import { useSearchParams } from 'react-router'
import type { Periodo } from '@/data/calendario/dias'
import type { TipoDeDemonstrativo } from '../motor/tipos'
import { lerFiltros, mesesDosFiltros } from './filtros'

/** As duas abas falam do mesmo período. */
export function useMesesDoEndereco(tipo: TipoDeDemonstrativo) {
  const [busca, setBusca] = useSearchParams()
  // Spreading the current params first keeps the other filters; `replace` avoids a new history
  // entry for each change.
  const mudar = (meses: Periodo) => setBusca(atuais => ({ ...Object.fromEntries(atuais), ...meses }), { replace: true })
  return [mesesDosFiltros(lerFiltros(busca, tipo)), mudar] as const
}
