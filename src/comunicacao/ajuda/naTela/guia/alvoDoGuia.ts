/**
 * Finds the element a guide step points at: the first one with that `data-guia` that is being
 * rendered, skipping hidden copies.
 */
export interface PassoDoGuia {
  /** O `data-guia` do que se aponta. */
  alvo: string
  titulo: string
  texto: string
}

/**
 * A fixed element has no offsetParent even when visible, so its rectangles are checked too.
 */
const estaNaTela = (elemento: HTMLElement) => elemento.offsetParent !== null || elemento.getClientRects().length > 0

export const alvoDoGuia = (alvo: string): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>(`[data-guia="${CSS.escape(alvo)}"]`)].find(estaNaTela)
