/*
 * Shows the box of client requests to platform staff, choosing its scope from the signed-in person
 * and supplying company names from the list of clients.
 */
import { useCallback, useMemo } from 'react'
import { CaixaDePedidos } from '@/comunicacao/suporte/CaixaDePedidos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { useAmbientes } from '../console/useAmbientes'

/** Os pedidos dos clientes que esta pessoa da equipe da plataforma atende. */
export function PedidosDosClientes() {
  const { ator } = useAuth()
  const { ambientes } = useAmbientes()
  const porId = useMemo(() => mapaPorId(ambientes ?? []), [ambientes])
  // Falls back to the id while the clients load or when one is not in the list. The function keeps
  // its reference until porId changes.
  const nomeDaEmpresa = useCallback((orgId: string) => porId.get(orgId)?.nome ?? orgId, [porId])
  return (
    <CaixaDePedidos
      escopo={ator?.soAtende ? 'ambiente' : 'dono'}
      nomeDaEmpresa={nomeDaEmpresa}
      semNenhum={<Vazio titulo="Nenhum pedido" dica="Aqui aparecem os que os clientes abrirem." />}
    />
  )
}
