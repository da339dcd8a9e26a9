const LARGURA_DA_FOLHA = 834
const MARGENS = 24
const MENOR_LARGURA = 280

/** Quanto a folha se reduz para caber na caixa; nunca se amplia. */
export const zoomDaPrevia = (largura: number): number =>
  Math.min(1, (Math.max(MENOR_LARGURA, largura) - MARGENS) / LARGURA_DA_FOLHA)
