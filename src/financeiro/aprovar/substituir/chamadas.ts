/*
 * Typed browser call to the server function that creates or cancels a substitution.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const substituirAprovador =
  noServidor<typeof import('../servidor/substituirAprovador.funcao')>('substituirAprovador')
