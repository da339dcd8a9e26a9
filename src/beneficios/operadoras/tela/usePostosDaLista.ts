/*
 * Joins posts with the names of their clients and flags which posts are active.
 */
import { useMemo } from 'react'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { useCollection } from '@/data/leituras/ganchos'
import type { Posto } from '@/escalas/tipos'

export interface PostoDaLista extends Pick<Posto, 'id' | 'nome' | 'clienteId'> {
  ativo: boolean
  cliente: string
}

export function usePostosDaLista(): PostoDaLista[] {
  const postos = useCollection('postos').data
  const clientes = useCollection<{ id: string; nome: string }>('clientes').data
  return useMemo(() => {
    // Indexed by id, so each post finds its client without scanning the list. A client not found,
    // perhaps still loading, gives an empty name.
    const nomes = new Map(clientes.map(({ id, nome }) => [id, nome]))
    return postos.map(posto => {
      const { id, nome, clienteId } = posto
      return { id, nome, clienteId, ativo: postoAtivo(posto), cliente: nomes.get(clienteId) ?? '' }
    })
  }, [postos, clientes])
}
