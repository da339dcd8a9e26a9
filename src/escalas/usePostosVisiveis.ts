/*
 * Reads 'postos' through one of two hooks chosen by role: Cliente uses the one keyed by
 * profile.clienteId, any other role the plain collection.
 */
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { useColecaoDoCliente, useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import type { Posto } from './tipos'

/** Os postos que a pessoa pode ver. */
export function usePostosVisiveis(): Pick<RespostaDaColecao<Posto>, 'data' | 'carregando' | 'erro'> {
  const { role, profile } = useAuth()
  const ehCliente = role === 'Cliente'
  // Both hooks run on every render because React needs a stable hook order; semColecao stands in
  // for the branch not used.
  const doCliente = useColecaoDoCliente(ehCliente ? 'postos' : semColecao, profile?.clienteId)
  const todos = useCollection(ehCliente ? semColecao : 'postos')
  const { data, carregando, erro } = ehCliente ? doCliente : todos
  return { data, carregando, erro }
}
