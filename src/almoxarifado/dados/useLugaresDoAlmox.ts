import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import type { Posto } from '@/escalas/tipos'
import type { NomeDoCliente } from '@/ponto/tipos'
import { useAuth } from '@/sessao/contexto'
import { leColecao } from '@/sessao/permissoes/dados'

export interface Lugares {
  postos: readonly Posto[]
  clientes: readonly NomeDoCliente[]
  postoPorId: ReadonlyMap<string, Posto>
  clientePorId: ReadonlyMap<string, NomeDoCliente>
}

export function useLugaresDoAlmox(): Lugares {
  const { ator } = useAuth()
  const { data: postos } = useCollection('postos')
  // Quem só cuida do material não lê a ficha dos clientes: recebe os nomes.
  const { data: clientes } = useCollection<NomeDoCliente>(
    ator && !leColecao('clientes', ator) ? 'clientes_nomes' : 'clientes',
  )
  return useMemo(
    () => ({ postos, clientes, postoPorId: mapaPorId(postos), clientePorId: mapaPorId(clientes) }),
    [postos, clientes],
  )
}
