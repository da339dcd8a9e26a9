import { noServidor } from '@nuvem/cliente/funcoes'

/** A decisão da base sobre uma rota que não ficou completa; a falha traz a frase do servidor. */
export const decidirEncerramento =
  noServidor<typeof import('./servidor/decidirEncerramentoDaRota.funcao')>('decidirEncerramentoDaRota')
