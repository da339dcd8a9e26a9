/*
 * Reads the clients' contacts for users entitled to see them and returns them indexed by id with
 * the loading state; for the others the hook still runs, on `semColecao`, so the order of hooks
 * never changes.
 */
import { useMemo } from 'react'
import { COLECAO_DOS_CONTATOS } from '@/cadastro/clientes/contatosDoCliente'
import type { ContatosDoCliente } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { podeVerContatosDosClientes } from '@/sessao/permissoes/direitos'

export interface ContatosDosClientes {
  porId: ReadonlyMap<string, ContatosDoCliente>
  /** Falso: nada foi lido. */
  pode: boolean
  carregando: boolean
  erro: Error | null
}

/** Quem recebe o quê, de todos os clientes. */
export function useContatosDosClientes(): ContatosDosClientes {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const pode = podeVerContatosDosClientes(role, permissoes, isSuperAdmin)
  const { data, loading, error } = useCollection<ContatosDoCliente>(pode ? COLECAO_DOS_CONTATOS : semColecao)
  // The map keeps its identity until `data` changes, so callers can use it as a dependency.
  const porId = useMemo(() => mapaPorId(data), [data])
  // Someone without the right is never reported as loading, whatever the collection hook says.
  return { porId, pode, carregando: pode && loading, erro: error }
}
