/*
 * Binds the server function's name to its types, importing no server code.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const chamarPortalPedidoDecidir =
  noServidor<typeof import('../servidor/portalPedidoDecidir.funcao')>('portalPedidoDecidir')
