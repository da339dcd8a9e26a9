/*
 * Gives the calculation base with the accountant's published values on top. The mark decides
 * whether there is a collection to read, and the merge is redone only when the base or the values
 * change.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useFonteDaBase } from '../base/SincronizadorDaBase'
import { useCollection } from '../leituras/ganchos'
import { semColecao } from '../leituras/referencias'
import { baseComOContador } from './linhasPublicadas'
import { situacaoDaCentral } from './marcaDaCentral'
import { useMarcaDaCentral } from './useMarcaDaCentral'
import { VALORES, type ValorDoContador } from './valorDoContador'

/** O que o contador publicou continua a contar com a Central desligada. */
export function useBaseComOContador() {
  const base = useFonteDaBase()
  const situacao = situacaoDaCentral(useMarcaDaCentral())
  // Hooks must run on each render, so without a Central the query is aimed at semColecao instead
  // of being skipped.
  const { data, carregando, erro } = useCollection<ValorDoContador>(
    situacao === 'semCentral' ? semColecao : VALORES,
    onde('situacao', '==', 'publicado'),
  )
  const fonte = useMemo(() => baseComOContador(base, data), [base, data])
  // Without a Central, loading is reported as false, so the screen does not wait for values.
  return { fonte, centralLigada: situacao === 'ligada', carregando: situacao !== 'semCentral' && carregando, erro }
}
