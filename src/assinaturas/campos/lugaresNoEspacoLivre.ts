/*
 * Finds room for signature boxes on a page that has no marked place for them. `blocosDeTexto`
 * reduces the text to vertical bands in page fractions, and `lugaresNoEspacoLivre` looks for a
 * tall enough gap under one of them, from the bottom up. The boxes go in centred rows of two; the
 * list is empty if no gap fits.
 */
import { linhasDaPagina, naoEhEspaco, type TextoDaPagina } from './linhasDaPagina'
import { type Caixa, dentroDaPagina, TAMANHO_DO_CAMPO } from './medidas'

const ALTO = 0.05
const PE = 0.95
const FOLGA = 0.015
const ENTRE_OS_DOIS = 0.06
const POR_FILEIRA = 2
const { w: LARGURA, h: ALTURA } = TAMANHO_DO_CAMPO.assinatura

interface Faixa {
  de: number
  ate: number
}

function blocosDeTexto({ itens, vista }: TextoDaPagina): Faixa[] {
  const faixas = linhasDaPagina(itens, vista)
    .filter(({ letras }) => letras.some(naoEhEspaco))
    .map(({ topo, base, alt }) => ({ de: topo / vista.h, ate: (base + 0.25 * alt) / vista.h }))
    .filter(({ de }) => de < PE)
    .sort((a, b) => a.de - b.de)
  const blocos: Faixa[] = []
  for (const faixa of faixas) {
    const ultimo = blocos.at(-1)
    // Needs the sort by `de`. The `Math.max` keeps a short band inside a taller one from
    // shortening the block.
    if (ultimo && faixa.de <= ultimo.ate) ultimo.ate = Math.max(ultimo.ate, faixa.ate)
    else blocos.push({ ...faixa })
  }
  return blocos
}

/** O vão mais baixo em que as caixas cabem, com pouco texto depois dele: um rodapé pode vir depois da assinatura. */
export function lugaresNoEspacoLivre(pagina: TextoDaPagina, quantidade: number): Caixa[] {
  if (quantidade <= 0) return []
  const blocos = blocosDeTexto(pagina)
  // Three boxes take two rows: 2 × 0.065 plus 0.03 of margin, 0.16 of the page.
  const precisa = Math.ceil(quantidade / POR_FILEIRA) * (ALTURA + FOLGA) + 2 * FOLGA
  const podemVirDepois = Math.max(2, Math.floor(0.2 * blocos.length))
  // Each gap starts under a block, so a page without text gives no places.
  const vao = blocos
    .map(({ ate }, i) => ({
      de: Math.max(ate, ALTO),
      ate: Math.min(blocos[i + 1]?.de ?? PE, PE),
      depois: blocos.length - 1 - i,
    }))
    .findLast(({ de, ate, depois }) => ate - de >= precisa && depois <= podemVirDepois)
  if (!vao) return []

  return Array.from({ length: quantidade }, (_, i) => {
    const coluna = i % POR_FILEIRA
    // A last box on its own is centred at x 0.36; a pair starts at 0.19 and 0.53.
    const naFileira = Math.min(POR_FILEIRA, quantidade - (i - coluna))
    const larguraDaFileira = naFileira * LARGURA + (naFileira - 1) * ENTRE_OS_DOIS
    return dentroDaPagina({
      x: (1 - larguraDaFileira) / 2 + coluna * (LARGURA + ENTRE_OS_DOIS),
      y: vao.de + FOLGA + Math.floor(i / POR_FILEIRA) * (ALTURA + FOLGA),
      w: LARGURA,
      h: ALTURA,
    })
  })
}
