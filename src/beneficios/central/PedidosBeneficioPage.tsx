/*
 * Without a `pedido` in the query string this route shows a placeholder page; with one, it shows
 * the decision screen for that order and a link back to the full list.
 */
import { useSearchParams } from 'react-router'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { PaginaEmConstrucao } from '@/shell/inicio/PaginaEmConstrucao'
import { DecidirPedidoDeBeneficio } from '../acompanhar/DecidirPedidoDeBeneficio'

export function PedidosBeneficioPage() {
  const pedidoId = useSearchParams()[0].get('pedido')
  // `get` gives null when the parameter is missing and '' for `?pedido=`, and both end up here.
  if (!pedidoId) return <PaginaEmConstrucao titulo="Pedidos de benefício" />
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Pedido de benefício"
        acoes={<LinkDeRota to="/app/beneficios-pedidos">Todos os pedidos</LinkDeRota>}
      />
      <DecidirPedidoDeBeneficio pedidoId={pedidoId} />
    </Pagina>
  )
}
