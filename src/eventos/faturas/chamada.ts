/*
 * Typed client handle for calling faturaDoEvento, allowing sixty seconds.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const agirNaFatura = noServidor<typeof import('./servidor/faturaDoEvento.funcao')>('faturaDoEvento', {
  prazoMs: 60_000,
  refaz: 'chave',
})
