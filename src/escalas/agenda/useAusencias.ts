/*
 * Joins absences from two sources, occurrences and attendance adjustments, into one list with one
 * reading state. `useAusenciasDoPeriodo` derives the filters of each collection from a period,
 * optionally for one person, hands two of them to `useAusencias` and reads the holidays itself.
 */
import { onde, type Restricao } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import type { Periodo } from '@/data/calendario/dias'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { buscasDoPonto } from '../batidas/registrosDoPonto'
import { ausenciasDaFrequencia } from './rotulosDeAusencia'

/** Também os dias sem trabalho lançados em Frequência. Sem filtros, não lê nada. */
export function useAusencias(filtros: readonly Restricao[] | null, daFrequencia = filtros) {
  // Hooks can't be skipped, so null filters read `semColecao` instead.
  const ocorrencias = useOcorrencias(filtros ? AUSENCIAS : semColecao, ...(filtros ?? []))
  const ajustes = useCollection<AjusteDeFrequencia>(
    daFrequencia ? 'frequencia_ajustes' : semColecao,
    ...(daFrequencia ?? []),
  )
  // Keeps the same array until either reading changes; `useAgenda` rebuilds its whole board when
  // this identity changes.
  const data = useMemo(
    () => [...ocorrencias.data, ...ausenciasDaFrequencia(ajustes.data)],
    [ocorrencias.data, ajustes.data],
  )
  return { data, ...juntarLeituras(ocorrencias, ajustes) }
}

export function useAusenciasDoPeriodo(periodo: Periodo, funcionarioId?: string) {
  const buscas = buscasDoPonto(periodo, funcionarioId)
  // The names on the left follow the order of the list on the right; swapping one side alone would
  // send filters to the wrong collection, and the cast would hide it.
  const [daAusencia, daFrequencia, dasFerias] = [buscas.ocorrencias, buscas.ajustes, buscas.ferias].map(({ filtros }) =>
    filtros.map(filtro => onde(...filtro)),
  ) as [Restricao[], Restricao[], Restricao[]]
  const ocorrencias = useAusencias(daAusencia, daFrequencia)
  const ferias = useCollection('ferias', ...dasFerias)
  return {
    ocorrencias: ocorrencias.data,
    ferias: ferias.data,
    ...juntarLeituras(ocorrencias, ferias),
  }
}
