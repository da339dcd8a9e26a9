import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { indicadoresMedidos, mesesDeIndicadores } from './indicadores'

/** Os números que a operação mediu nos meses mais novos, e que a proposta mostra ao cliente. */
export function useIndicadoresDaOperacao() {
  const leitura = useCollection('indicadores_operacao')
  const { data } = leitura
  const medidos = useMemo(() => {
    const chave = ({ competencia, id }: { competencia?: string; id: string }) => competencia || id
    const meses = [...data].sort((a, b) => (chave(a) < chave(b) ? 1 : -1)).slice(0, mesesDeIndicadores)
    return { indicadores: indicadoresMedidos(meses), meses }
  }, [data])
  return { ...medidos, leitura }
}
