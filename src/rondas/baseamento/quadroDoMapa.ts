import type { Posicao } from '@/data/mapa/posicao'

/** A projeção dos mapas da rede, de 0 a 1 em cada eixo, a partir do canto noroeste. */
export function noMundo({ lat, lng }: Posicao): { x: number; y: number } {
  const seno = Math.sin((lat * Math.PI) / 180)
  return { x: lng / 360 + 0.5, y: 0.5 - Math.log((1 + seno) / (1 - seno)) / (4 * Math.PI) }
}

const PIXELS_DO_MUNDO = 256
const MAIOR_ZOOM = 18
const MARGEM = 0.12

/** Onde a folha do mapa começa e quanto do mundo ela mostra. */
export interface QuadroDoMapa {
  x: number
  y: number
  largura: number
  altura: number
  zoom: number
}

/** Em pixels. */
export const FOLHA_DO_MAPA = { largura: 640, altura: 240 }

/** O menor mapa em que cabem todas as posições. */
export function quadroDoMapa(posicoes: readonly Posicao[]): QuadroDoMapa {
  const folha = FOLHA_DO_MAPA
  const pontos = posicoes.map(noMundo)
  const extremos = (valores: readonly number[]) => {
    const [menor, maior] = valores.reduce(([a, b], v) => [Math.min(a, v), Math.max(b, v)], [Infinity, -Infinity])
    return { meio: (menor! + maior!) / 2, tamanho: maior! - menor! }
  }
  const x = extremos(pontos.map(ponto => ponto.x))
  const y = extremos(pontos.map(ponto => ponto.y))
  const util = 1 - 2 * MARGEM
  const cabe = Math.min(
    (folha.largura * util) / (x.tamanho * PIXELS_DO_MUNDO),
    (folha.altura * util) / (y.tamanho * PIXELS_DO_MUNDO),
  )
  const zoom = Math.max(0, Math.min(MAIOR_ZOOM, Math.floor(Math.log2(cabe))))
  const pixel = 1 / (PIXELS_DO_MUNDO * 2 ** zoom)
  const largura = folha.largura * pixel
  const altura = folha.altura * pixel
  return { x: x.meio - largura / 2, y: y.meio - altura / 2, largura, altura, zoom }
}

export function centroDoQuadro({ x, y, largura, altura }: QuadroDoMapa): Posicao {
  const norte = Math.PI * (1 - 2 * (y + altura / 2))
  return { lat: (Math.atan(Math.sinh(norte)) * 180) / Math.PI, lng: (x + largura / 2 - 0.5) * 360 }
}
