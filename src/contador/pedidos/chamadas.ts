/*
 * Binds server functions to typed callers by name; the typeof import types vanish at build, so
 * they pull no server code into the client.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const solicitarAjuste =
  noServidor<typeof import('./servidor/contabilSolicitarAjuste.funcao')>('contabilSolicitarAjuste')
export const responderSolicitacao =
  noServidor<typeof import('./servidor/contabilResponderSolicitacao.funcao')>('contabilResponderSolicitacao')
export const analisarDivergencia =
  noServidor<typeof import('./servidor/contabilAnalisarDivergencia.funcao')>('contabilAnalisarDivergencia')
