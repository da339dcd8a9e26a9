import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { centrosParaEscolha } from './centrosDeCusto'

export function useCentrosDeCusto() {
  const { data, loading, error } = useCollection('centros_custo')
  return useMemo(
    () => ({ centros: data, paraEscolha: centrosParaEscolha(data), carregando: loading, erro: error }),
    [data, loading, error],
  )
}
