export interface Caixa {
  x: number
  y: number
  width: number
  height: number
}

export type Rotacao = 0 | 90 | 180 | 270

export interface PaginaVista {
  largura: number
  altura: number
  /** Leva do que se vê, com a origem embaixo à esquerda, ao papel como está no arquivo. */
  matriz: [number, number, number, number, number, number]
}

/** O leitor só mostra o corte que cabe no papel. */
function parteVisivel(papel: Caixa, corte: Caixa): Caixa {
  const x = Math.max(papel.x, corte.x)
  const y = Math.max(papel.y, corte.y)
  const width = Math.min(papel.x + papel.width, corte.x + corte.width) - x
  const height = Math.min(papel.y + papel.height, corte.y + corte.height) - y
  return width > 0 && height > 0 ? { x, y, width, height } : papel
}

/** Quem pôs os campos viu a página girada e cortada; é assim que eles têm de cair nela. */
export function paginaComoSeVe(papel: Caixa, corte: Caixa, rotacao: Rotacao): PaginaVista {
  const { x, y, width, height } = parteVisivel(papel, corte)
  const deLado = rotacao === 90 || rotacao === 270
  const matrizes: Record<Rotacao, PaginaVista['matriz']> = {
    0: [1, 0, 0, 1, x, y],
    90: [0, 1, -1, 0, x + width, y],
    180: [-1, 0, 0, -1, x + width, y + height],
    270: [0, -1, 1, 0, x, y + height],
  }
  return { largura: deLado ? height : width, altura: deLado ? width : height, matriz: matrizes[rotacao] }
}
