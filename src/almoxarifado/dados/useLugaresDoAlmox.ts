import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type EstadoDaLeitura, estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import type { Posto } from '@/escalas/tipos'
import type { NomeDoCliente } from '@/ponto/tipos'
import { useAuth } from '@/sessao/contexto'
import { leColecao } from '@/sessao/permissoes/dados'

/** Sem os postos lidos, o que se entregou a uma pessoa não é de cliente nenhum: as somas esperam por eles. */
export interface Lugares extends EstadoDaLeitura {
  postos: readonly Posto[]
  clientes: readonly NomeDoCliente[]
  postoPorId: ReadonlyMap<string, Posto>
  clientePorId: ReadonlyMap<string, NomeDoCliente>
}

export function useLugaresDoAlmox(): Lugares {
  const { ator } = useAuth()
  const lidos = useCollection('postos')
  // Quem só cuida do material não lê a ficha dos clientes: recebe os nomes.
  const nomes = useCollection<NomeDoCliente>(ator && !leColecao('clientes', ator) ? 'clientes_nomes' : 'clientes')
  const postos = lidos.data
  const clientes = nomes.data
  const { carregando, erro } = estadoDasLeituras(lidos, nomes)
  return useMemo(
    () => ({ postos, clientes, postoPorId: mapaPorId(postos), clientePorId: mapaPorId(clientes), carregando, erro }),
    [postos, clientes, carregando, erro],
  )
}
