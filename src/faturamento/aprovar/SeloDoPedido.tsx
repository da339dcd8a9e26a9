import { Selo } from '@/data/ui/avisos/Selo'
import type { PedidoDeAprovacaoDoFaturamento } from './tipos'

interface Props {
  faturaId: string
  pedidos: readonly PedidoDeAprovacaoDoFaturamento[]
}

export function SeloDoPedido({ faturaId, pedidos }: Props) {
  const pendentes = pedidos.filter(pedido => pedido.status === 'pendente' && pedido.faturaId === faturaId)
  return pendentes.length ? (
    <Selo tom="atencao" title={pendentes.map(({ descricao }) => descricao).join('; ')}>
      aguardando aprovação
    </Selo>
  ) : null
}
