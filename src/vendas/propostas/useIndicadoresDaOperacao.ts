import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { indicadoresMedidos, mesesDeIndicadores } from './indicadores'

/** Os números que a operação mediu nos meses mais novos, e que a proposta mostra ao cliente. */
export function useIndicadoresDaOperacao() {
  const { data, loading } = useCollection('indicadores_operacao')
  return useMemo(() => {
    const chave = ({ competencia, id }: { competencia?: string; id: string }) => competencia || id
    const meses = [...data].sort((a, b) => (chave(a) < chave(b) ? 1 : -1)).slice(0, mesesDeIndicadores)
    return { indicadores: indicadoresMedidos(meses), meses, loading }
  }, [data, loading])
}
