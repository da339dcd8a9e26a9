import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'

/** Quantas noites cada casa, ou cada contratante, já teve ou vai ter. */
export function useNoitesPor(campo: 'localId' | 'clienteId'): ReadonlyMap<string, number> {
  const { data } = useCollection('eventos_em_lista')
  return useMemo(() => {
    const quantas = new Map<string, number>()
    for (const evento of data) {
      const dono = evento[campo]
      if (dono && evento.status !== 'Cancelado') quantas.set(dono, (quantas.get(dono) ?? 0) + 1)
    }
    return quantas
  }, [data, campo])
}
