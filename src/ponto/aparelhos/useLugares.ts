import { useMemo } from 'react'
import type { Cliente } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import type { Posto } from '@/escalas/tipos'

export interface Lugares {
  postos: ReadonlyMap<string, Posto>
  clientes: ReadonlyMap<string, Cliente>
  /** Antes disto, um posto que não se acha não é um posto apagado. */
  lidos: boolean
}

export function useLugares(): Lugares {
  const postos = useCollection('postos')
  const clientes = useCollection('clientes').data
  const lidos = !postos.carregando && !postos.erro && !postos.semAcesso
  return useMemo(
    () => ({ postos: mapaPorId(postos.data), clientes: mapaPorId(clientes), lidos }),
    [postos.data, clientes, lidos],
  )
}
