/*
 * Gathers a period's absences from three collections read in parallel, with filters supplied by
 * `buscasDoPonto`, and returns them as occurrences and holidays.
 */
import type { Periodo } from '@/data/calendario/dias'
import type { Ler } from '@/data/leituras/colecoes'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { buscasDoPonto } from '../../batidas/registrosDoPonto'
import { ausenciasDaFrequencia } from '../rotulosDeAusencia'

/** Também os dias sem trabalho lançados em Frequência. */
export async function lerAusencias(ler: Ler, periodo: Periodo, funcionarioId?: string) {
  const buscas = buscasDoPonto(periodo, funcionarioId)
  const [ocorrencias, ajustes, ferias] = await Promise.all([
    ler('ocorrencias', ...buscas.ocorrencias.filtros),
    ler<AjusteDeFrequencia>('frequencia_ajustes', ...buscas.ajustes.filtros),
    ler('ferias', ...buscas.ferias.filtros),
  ])
  // Adjustments are converted to the occurrence shape and appended, so callers handle one list and
  // need not know which collection an entry came from.
  return { ocorrencias: [...ocorrencias, ...ausenciasDaFrequencia(ajustes)], ferias }
}
