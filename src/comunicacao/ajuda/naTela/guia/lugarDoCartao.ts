/**
 * Computes where the guide's card goes, in window pixels, from the target's box, the card's height
 * and the window's size. With no target it is centred.
 */
export interface Caixa {
  top: number
  left: number
  width: number
  height: number
}

const MARGEM = 12
const LARGURA_MAXIMA = 320

export interface LugarDoCartao {
  top: number
  left: number
  width: number
}

/** O cartão do guia fica embaixo do que ele aponta; sem lugar ali, em cima. */
export function lugarDoCartao(
  foco: Caixa | null,
  altura: number,
  janela: { largura: number; altura: number },
): LugarDoCartao {
  const width = Math.min(LARGURA_MAXIMA, janela.largura - 2 * MARGEM)
  if (!foco)
    return {
      width,
      top: Math.max(MARGEM, janela.altura / 2 - altura / 2),
      left: Math.max(MARGEM, janela.largura / 2 - width / 2),
    }
  const abaixo = foco.top + foco.height + MARGEM
  // In an 800px window, a target at 700 with height 40 and a 160px card would end at 912, past
  // 788, so the card goes above, at 528.
  const cabeAbaixo = abaixo + altura < janela.altura - MARGEM
  const top = cabeAbaixo ? abaixo : Math.max(MARGEM, foco.top - altura - MARGEM)
  return {
    width,
    top: Math.min(top, janela.altura - altura - MARGEM),
    left: Math.min(Math.max(MARGEM, foco.left), janela.largura - width - MARGEM),
  }
}
