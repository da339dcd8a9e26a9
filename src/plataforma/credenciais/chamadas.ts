/*
 * Binds each server function's name to a typed call for the screens. `typeof import` is erased at
 * compile time, so no server module is pulled into the browser.
 */
import { noServidor } from '@nuvem/cliente/funcoes'

export const pedirAoLacre = noServidor<typeof import('./servidor/lacreAcao.funcao')>('lacreAcao')
export const pedirAosProvedores = noServidor<typeof import('./servidor/provedoresAcao.funcao')>('provedoresAcao')
export const situacaoDosBancos = noServidor<typeof import('./servidor/bancoSituacao.funcao')>('bancoSituacao')
export const mudarModoDeTeste = noServidor<typeof import('./servidor/bancoModoTeste.funcao')>('bancoModoTeste')
export const guardarChavesDoBanco =
  noServidor<typeof import('./servidor/bancoDefinirCredencial.funcao')>('bancoDefinirCredencial')
