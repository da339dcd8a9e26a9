/*
 * Reads who receives what at the clients, for users allowed to see it. Both hooks ask for the
 * permission first and swap the collection for semColecao when it is missing, because React hooks
 * must run on every render and cannot simply be skipped. pode lets a caller tell a refused read
 * from an empty result.
 */
import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { podeVerContatosDosClientes } from '@/sessao/permissoes/direitos'
import type { ContatosDoCliente } from '../tipos'
import { COLECAO_DOS_CONTATOS } from './contatosDoCliente'

interface LeituraDosContatos {
  /** Falso: nada foi lido. */
  pode: boolean
  carregando: boolean
  erro: Error | null
}

export interface ContatosDosClientes extends LeituraDosContatos {
  porId: ReadonlyMap<string, ContatosDoCliente>
}

function usePodeVerContatos(): boolean {
  const { role, permissoes, isSuperAdmin } = useAuth()
  return podeVerContatosDosClientes(role, permissoes, isSuperAdmin)
}

/** Quem recebe o quê, de todos os clientes. */
export function useContatosDosClientes(): ContatosDosClientes {
  const pode = usePodeVerContatos()
  const { data, carregando, erro } = useCollection<ContatosDoCliente>(pode ? COLECAO_DOS_CONTATOS : semColecao)
  const porId = useMemo(() => mapaPorId(data), [data])
  // Without permission this never reports loading, so a caller does not wait for a read that is
  // not made.
  return { porId, pode, carregando: pode && carregando, erro }
}

/** Quem recebe o quê num cliente. */
export function useContatosDoCliente(
  clienteId: string | null | undefined,
): LeituraDosContatos & { documento: ContatosDoCliente | null } {
  const pode = usePodeVerContatos()
  const { data, carregando, erro } = useDoc<ContatosDoCliente>(pode ? COLECAO_DOS_CONTATOS : semColecao, clienteId)
  return { documento: data, pode, carregando, erro }
}
