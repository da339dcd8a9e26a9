/*
 * Draws the shapes as SVG markup in a 100 by 100 box. `htmlDaForma` gives only the inner elements,
 * mostly without a fill, so they take the colour of the `<svg>` around them; `svgDaForma` supplies
 * that wrapper, with no outline thickness and a corner radius of 12.
 */
import type { FormaDoElemento } from './tipos'

/** O desenho de uma forma numa caixa de 100 por 100, que se estica até o tamanho do elemento. */
export function htmlDaForma(forma: FormaDoElemento, espessura: number, raio: number, cor2: string): string {
  switch (forma) {
    case 'elipse': {
      // A thicker outline shrinks the radius by a quarter of its value: 0 gives 50, touching the
      // sides, and 8 gives 48.
      const r = 50 - espessura / 4
      return `<ellipse cx="50" cy="50" rx="${r}" ry="${r}"/>`
    }
    case 'triangulo':
      return '<polygon points="50,2 98,98 2,98"/>'
    case 'linha':
      // A line has no area to fill, so it shows only with a stroke, which `svgDaForma` adds for
      // this shape alone.
      return '<line x1="0" y1="50" x2="100" y2="50"/>'
    case 'seta':
      return '<polygon points="0,35 70,35 70,10 100,50 70,90 70,65 0,65"/>'
    case 'onda':
      return '<path d="M0,40 Q25,15 50,40 T100,40 L100,100 L0,100 Z"/>'
    case 'ondaDupla':
      // The `cor2` wave comes first, so it lies behind the main one.
      return `<path d="M0,55 C20,35 40,35 55,50 S85,70 100,45 L100,100 L0,100 Z" fill="${cor2}" opacity="0.55"/><path d="M0,72 C18,55 38,58 52,68 S82,85 100,64 L100,100 L0,100 Z"/>`
    case 'ondaLateral':
      return `<path d="M0,0 L60,0 C45,20 70,35 55,55 C42,72 58,85 45,100 L0,100 Z" fill="${cor2}" opacity="0.55"/><path d="M0,0 L42,0 C30,22 52,38 38,58 C26,74 40,88 30,100 L0,100 Z"/>`
    case 'diagonal':
      return `<polygon points="100,0 100,100 0,100"/><polygon points="100,18 100,30 30,100 18,100" fill="${cor2}"/>`
    case 'canto':
      return '<path d="M0,0 L100,0 A100,100 0 0 1 0,100 Z"/>'
    default:
      return `<rect x="0" y="0" width="100" height="100" rx="${raio}" ry="${raio}"/>`
  }
}

/** A forma inteira, para o estúdio mostrar antes de pôr no slide. */
export const svgDaForma = (forma: FormaDoElemento, cor: string, cor2: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100" preserveAspectRatio="none" width="100%" height="100%" fill="${cor}"${forma === 'linha' ? ` stroke="${cor}" stroke-width="10"` : ''} aria-hidden="true">${htmlDaForma(forma, 0, 12, cor2)}</svg>`
