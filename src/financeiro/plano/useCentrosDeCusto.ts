import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { type CentroDeCusto, centrosParaEscolha } from './centrosDeCusto'

export function useCentrosDeCusto() {
  const { data, loading, error } = useCollection<CentroDeCusto>('centros_custo')
  return useMemo(
    () => ({ centros: data, paraEscolha: centrosParaEscolha(data), carregando: loading, erro: error }),
    [data, loading, error],
  )
}
