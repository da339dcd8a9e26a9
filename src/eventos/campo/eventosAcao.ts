/*
 * Types the server function for callers by its module, import-type only.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const eventosAcao = noServidor<typeof import('./servidor/eventosAcao.funcao')>('eventosAcao', {
  prazoMs: 30_000,
})
