import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'

/** Quantas noites falam de cada casa, ou de cada contratante: com uma só, mesmo cancelada, não se apaga. Nulo: ainda não se leu. */
export function useNoitesPor(campo: 'localId' | 'clienteId'): (id: string) => number | null {
  const { data, carregando, erro } = useCollection('eventos_em_lista')
  return useMemo(() => {
    const quantas = new Map<string, number>()
    for (const evento of data) {
      const dono = evento[campo]
      if (dono) quantas.set(dono, (quantas.get(dono) ?? 0) + 1)
    }
    return id => (carregando || erro ? null : (quantas.get(id) ?? 0))
  }, [data, campo, carregando, erro])
}
