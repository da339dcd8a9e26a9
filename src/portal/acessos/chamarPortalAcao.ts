/*
 * Types the client call to `portalAcao` from the server function, through a type-only import.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const chamarPortalAcao = noServidor<typeof import('./servidor/portalAcao.funcao')>('portalAcao')
