/*
 * Typed client handle for calling the server function of the same name.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const segundaViaDaRemessaDoEvento =
  noServidor<typeof import('./servidor/segundaViaDaRemessaDoEvento.funcao')>('segundaViaDaRemessaDoEvento')
