import { useColecaoDoCliente, useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import type { Posto } from './tipos'

/** Os postos que a pessoa pode ver. */
export function usePostosVisiveis(): { data: Posto[]; loading: boolean } {
  const { role, profile } = useAuth()
  const ehCliente = role === 'Cliente'
  const doCliente = useColecaoDoCliente(ehCliente ? 'postos' : semColecao, profile?.clienteId)
  const todos = useCollection(ehCliente ? semColecao : 'postos')
  const { data, loading } = ehCliente ? doCliente : todos
  return { data, loading }
}
