export const LISTA_DOS_PEDIDOS = '/app/beneficios-pedidos'
export const linkDoPedido = (id: string): string => `${LISTA_DOS_PEDIDOS}?pedido=${encodeURIComponent(id)}`
