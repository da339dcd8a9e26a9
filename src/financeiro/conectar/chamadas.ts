/*
 * Gives the screens typed calls to the server functions for bank connections. `typeof import` is
 * erased at compile time, so the server modules contribute only their types to the client.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const bancoConectar = noServidor<typeof import('./servidor/bancoConectar.funcao')>('bancoConectar')
export const bancoRegistrarItem =
  noServidor<typeof import('./servidor/bancoRegistrarItem.funcao')>('bancoRegistrarItem')
export const bancoVincularConta =
  noServidor<typeof import('./servidor/bancoVincularConta.funcao')>('bancoVincularConta')
export const bancoSincronizar = noServidor<typeof import('./servidor/bancoSincronizar.funcao')>('bancoSincronizar')
export const bancoDesconectar = noServidor<typeof import('./servidor/bancoDesconectar.funcao')>('bancoDesconectar')
