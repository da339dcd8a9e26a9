/*
 * Binds three server functions to typed client callers; the typeof imports are erased, so no
 * server code follows.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const convidar = noServidor<typeof import('./servidor/contabilConvidar.funcao')>('contabilConvidar')
export const mudarAcesso = noServidor<typeof import('./servidor/contabilMudarAcesso.funcao')>('contabilMudarAcesso')
export const revogarVinculo =
  noServidor<typeof import('./servidor/contabilRevogarVinculo.funcao')>('contabilRevogarVinculo')
