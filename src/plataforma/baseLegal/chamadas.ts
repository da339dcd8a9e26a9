/*
 * Gives the pages typed callers for server functions of the legal base; the `typeof import` types
 * disappear on compilation, so server code isn't pulled in by these lines.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const situacaoDoAgente =
  noServidor<typeof import('./servidor/agenteFiscalSituacao.funcao')>('agenteFiscalSituacao')
export const mudarAgente = noServidor<typeof import('./servidor/agenteFiscalAcao.funcao')>('agenteFiscalAcao')
export const publicarNaBaseGlobal =
  noServidor<typeof import('./servidor/publicarNaBaseGlobal.funcao')>('publicarNaBaseGlobal')
export const mudarPublicacao =
  noServidor<typeof import('./servidor/mudarPublicacaoGlobal.funcao')>('mudarPublicacaoGlobal')
export const editarMapaDeFontes =
  noServidor<typeof import('./servidor/editarMapaDeFontes.funcao')>('editarMapaDeFontes')
