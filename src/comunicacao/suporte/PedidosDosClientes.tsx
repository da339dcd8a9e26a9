/*
 * Shows the request inbox with company names for the ids it holds, and picks its scope from the
 * actor's soAtende flag.
 */
import { useCallback, useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAmbientes } from '@/plataforma/console/useAmbientes'
import { useAuth } from '@/sessao/contexto'
import { CaixaDePedidos } from './CaixaDePedidos'

/** Os pedidos dos clientes que esta pessoa da equipe da plataforma atende. */
export function PedidosDosClientes() {
  const { ator } = useAuth()
  const { ambientes } = useAmbientes()
  const porId = useMemo(() => mapaPorId(ambientes ?? []), [ambientes])
  // Until the environments arrive, or when an id is not among them, the id itself stands in for
  // the name. The callback changes only when the map does.
  const nomeDaEmpresa = useCallback((orgId: string) => porId.get(orgId)?.nome ?? orgId, [porId])
  return (
    <CaixaDePedidos
      escopo={ator?.soAtende ? 'ambiente' : 'dono'}
      nomeDaEmpresa={nomeDaEmpresa}
      semNenhum={<Vazio titulo="Nenhum pedido" dica="Aqui aparecem os que os clientes abrirem." />}
    />
  )
}
