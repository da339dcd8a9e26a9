import { useMemo } from 'react'
import { setItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import type { Fatura } from '../tipos'
import type { AcompanhamentoDaCobranca } from './pausaDaCobranca'

export function useAcompanhamentos(): ReadonlyMap<string, AcompanhamentoDaCobranca> {
  const { data } = useCollection('faturas_cobranca')
  return useMemo(() => new Map(data.map(um => [um.faturaId, um])), [data])
}

export const gravarAcompanhamento = (
  { id, clienteId }: Fatura,
  combinado: Omit<AcompanhamentoDaCobranca, 'id' | 'faturaId' | 'clienteId'>,
) => setItem('faturas_cobranca', id, { ...combinado, faturaId: id, clienteId })
