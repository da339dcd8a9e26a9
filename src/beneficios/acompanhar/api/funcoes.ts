/*
 * Gives the screens typed callers for two server functions, importing just their types.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const beneficioApiEnviar =
  noServidor<typeof import('./servidor/beneficioApiEnviar.funcao')>('beneficioApiEnviar')
export const beneficioApiAjustar =
  noServidor<typeof import('./servidor/beneficioApiAjustar.funcao')>('beneficioApiAjustar')
