/**
 * Addresses of the benefit screens, with ids encoded so that a special character cannot alter the
 * query string.
 */
export const LISTA_DOS_PEDIDOS = '/app/beneficios-pedidos'
export const linkDoPedido = (id: string): string => `${LISTA_DOS_PEDIDOS}?pedido=${encodeURIComponent(id)}`
export const fichaDosBeneficios = (funcionarioId: string): string =>
  `/app/funcionarios?ficha=${encodeURIComponent(funcionarioId)}&aba=beneficios`
