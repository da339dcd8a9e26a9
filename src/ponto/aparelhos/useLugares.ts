import { useMemo } from 'react'
import type { Cliente } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import type { Posto } from '@/escalas/tipos'
import { useAuth } from '@/sessao/contexto'
import { veTodosOsLocais } from '@/sessao/permissoes/limites'

export interface Lugares {
  postos: ReadonlyMap<string, Posto>
  clientes: ReadonlyMap<string, Cliente>
  /** Não basta não o achar: pode ainda não ter chegado, ou ser de um lugar que esta pessoa não vê. */
  foiApagado: (postoId: string) => boolean
}

export function useLugares(): Lugares {
  const postos = useCollection('postos')
  const clientes = useCollection('clientes').data
  const { ator } = useAuth()
  const veTodos = !!ator && veTodosOsLocais(ator) && !postos.carregando && !postos.erro && !postos.semAcesso
  return useMemo(() => {
    const porId = mapaPorId(postos.data)
    return { postos: porId, clientes: mapaPorId(clientes), foiApagado: id => veTodos && !porId.has(id) }
  }, [postos.data, clientes, veTodos])
}
