/*
 * Merges the base source with the accountant values marked as published and returns the result
 * with the Central's state. Only `semCentral` skips the query; in any other situation the values
 * are still read and merged.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { situacaoDaCentral } from '@/data/contador/marcaDaCentral'
import { useMarcaDaCentral } from '@/data/contador/useMarcaDaCentral'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { baseComOContador } from './linhasPublicadas'
import { VALORES, type ValorDoContador } from './tipos'

/** O que o contador publicou continua a contar com a Central desligada. */
export function useBaseComOContador() {
  const base = useFonteDaBase()
  const situacao = situacaoDaCentral(useMarcaDaCentral())
  const { data, carregando, erro } = useCollection<ValorDoContador>(
    situacao === 'semCentral' ? semColecao : VALORES,
    onde('situacao', '==', 'publicado'),
  )
  const fonte = useMemo(() => baseComOContador(base, data), [base, data])
  // With `semCentral` nothing is requested, so loading is forced to false and a screen does not
  // wait for it.
  return { fonte, centralLigada: situacao === 'ligada', carregando: situacao !== 'semCentral' && carregando, erro }
}
