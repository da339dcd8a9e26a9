/*
 * Loads the cost centres and returns them both whole and prepared for choosing, memoised to keep
 * the object stable.
 */
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { centrosParaEscolha } from './centrosDeCusto'

export function useCentrosDeCusto() {
  const { data, carregando, erro } = useCollection('centros_custo')
  return useMemo(
    () => ({ centros: data, paraEscolha: centrosParaEscolha(data), carregando, erro }),
    [data, carregando, erro],
  )
}
