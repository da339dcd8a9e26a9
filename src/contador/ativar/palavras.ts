/**
 * Typed words match after trimming and uppercasing: " ativar " passes.
 */
export const PALAVRAS = { ativar: 'ATIVAR', desligar: 'DESLIGAR' }

export const palavraConfere = (tipo: keyof typeof PALAVRAS, digitado: string): boolean =>
  digitado.trim().toUpperCase() === PALAVRAS[tipo]
