/*
 * Client-side caller for the server function; the import inside typeof brings only its types, so
 * no server code enters the bundle.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const acaoDoPrestador = noServidor<typeof import('./servidor/acaoDoPrestador.funcao')>('acaoDoPrestador')
