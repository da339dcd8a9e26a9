/*
 * Client-side handle for the server function, typed through a type-only import.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const registroDeExemplo = noServidor<typeof import('./servidor/registroDeExemplo.funcao')>('registroDeExemplo')
