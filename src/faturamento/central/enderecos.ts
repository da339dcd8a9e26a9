/*
 * Builds the address of a billing tab, with the given filters laid over the empty ones; without
 * filters or month the query is empty and the question mark is omitted.
 */
import type { Mes } from '@/data/calendario/dias'
import { type FiltrosDaCentral, gravarFiltrosNaUrl, SEM_FILTROS } from './filtrosDaCentral'

export type AbaDaCentral = 'painel' | 'a-faturar' | 'faturas'

export interface DestinoNaCentral {
  aba: AbaDaCentral
  filtros?: Partial<FiltrosDaCentral>
}

export function enderecoNaCentral({ aba, filtros }: DestinoNaCentral, mes?: Mes | null): string {
  const parametros = gravarFiltrosNaUrl({ ...SEM_FILTROS, ...filtros }, new URLSearchParams(mes ? { mes } : {}))
  return `/app/faturamento-${aba}${parametros.size ? `?${parametros}` : ''}`
}
