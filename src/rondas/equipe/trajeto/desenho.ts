/*
 * Draws a route as an SVG string that needs no map. Readings are put in order, turned from degrees
 * into metres and then fitted to the box, and the same projection places the street route and the
 * stop marks, so they line up. The metres per pixel it yields size the scale bar. Without readings
 * the result is an empty string.
 */
import { paraMs } from '@/data/calendario/fuso'
import type { LeituraDePosicao, Posicao } from '@/data/mapa/posicao'
import { hora, leiturasEmOrdem } from './linhaDoTempo'
import { CORES, emTexto, letreiroSvg, linhaSvg, marcasDoTrajeto, type PontoNoDesenho } from './marcas'
import type { ParadaDaArea } from './paradas'

const METROS_POR_GRAU = 111_320
/**
 * Floor for each axis: someone who stayed on one spot would give an extent of 0 and an infinite
 * scale.
 */
const EXTENSAO_MINIMA_M = 50
const MARGEM = 64
const SILENCIO_MS = 20 * 60_000
const BARRAS_M = [25, 50, 100, 200, 500, 1000, 2000, 5000, 10_000]

export interface Projecao {
  pontos: PontoNoDesenho[]
  metrosPorPx: number
  projetar: (onde: Posicao) => PontoNoDesenho
}

/** Do mapa para uma caixa, sem deformar: numa cidade, a curva da Terra não se vê. */
export function projecaoDoTrajeto(
  pontos: readonly Posicao[],
  largura: number,
  altura: number,
  margem: number,
): Projecao {
  if (!pontos.length) return { pontos: [], metrosPorPx: 1, projetar: () => ({ x: largura / 2, y: altura / 2 }) }
  const latMedia = pontos.reduce((soma, { lat }) => soma + lat, 0) / pontos.length
  // A degree of longitude shrinks with the cosine of the latitude: at 60° it counts as 55,660 m
  // instead of 111,320. The latitude is negated because y grows downwards in SVG and north belongs
  // at the top.
  const emMetros = ({ lat, lng }: Posicao): PontoNoDesenho => ({
    x: lng * Math.cos((latMedia * Math.PI) / 180) * METROS_POR_GRAU,
    y: -lat * METROS_POR_GRAU,
  })
  const limites = (valores: number[]) => {
    const [menor, maior] = valores.reduce<[number, number]>(
      ([min, max], valor) => [Math.min(min, valor), Math.max(max, valor)],
      [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY],
    )
    return { meio: (menor + maior) / 2, extensao: Math.max(maior - menor, EXTENSAO_MINIMA_M) }
  }
  const medidos = pontos.map(emMetros)
  const emX = limites(medidos.map(({ x }) => x))
  const emY = limites(medidos.map(({ y }) => y))
  // The tighter axis sets one scale for both. In a 1000 × 560 box with margin 64, a route of 1000
  // m by 200 m gives the smaller of 0.872 and 2.16, so about 1.15 m per pixel.
  const escala = Math.min((largura - 2 * margem) / emX.extensao, (altura - 2 * margem) / emY.extensao)
  const naCaixa = ({ x, y }: PontoNoDesenho): PontoNoDesenho => ({
    x: largura / 2 + (x - emX.meio) * escala,
    y: altura / 2 + (y - emY.meio) * escala,
  })
  return {
    pontos: medidos.map(naCaixa),
    metrosPorPx: 1 / escala,
    projetar: onde => naCaixa(emMetros(onde)),
  }
}

/** A barra que diz o tamanho das coisas: a maior medida redonda que cabe. */
export function escalaDoDesenho(metrosPorPx: number, maximoPx = 220): { px: number; rotulo: string } {
  // At 1.15 m per pixel, 200 m takes 174 px and fits in 220, while 500 m would take 435, so the
  // bar reads 200 m. When even the smallest is too wide, it is used anyway.
  const metros = BARRAS_M.findLast(barra => barra / metrosPorPx <= maximoPx) ?? BARRAS_M[0]!
  return { px: metros / metrosPorPx, rotulo: metros < 1000 ? `${metros} m` : `${metros / 1000} km` }
}

/** O trajeto sem mapa por baixo: vale quando não há internet para as ruas, e imprime sempre igual. */
export function desenhoDoTrajeto(
  pontos: readonly LeituraDePosicao[],
  paradas: readonly ParadaDaArea[],
  largura = 1000,
  altura = 560,
  rota?: readonly Posicao[] | null,
): string {
  const leituras = leiturasEmOrdem(pontos)
  if (!leituras.length) return ''
  const { pontos: lugares, metrosPorPx, projetar } = projecaoDoTrajeto(leituras, largura, altura, MARGEM)

  const bolinhas = lugares.map(({ x, y }) => `<circle cx="${emTexto(x)}" cy="${emTexto(y)}" r="2.5" fill="#312e81"/>`)
  // Writes the hour at a reading that ends a silence of 20 minutes or more. The first and last
  // readings get no such label.
  const silencios = leituras.flatMap(({ em }, i) =>
    i && i < leituras.length - 1 && paraMs(em)! - paraMs(leituras[i - 1]!.em)! >= SILENCIO_MS
      ? letreiroSvg({ ...lugares[i]!, y: lugares[i]!.y - 10 }, hora(em), CORES.texto, 12)
      : [],
  )
  const barra = escalaDoDesenho(metrosPorPx)
  const chao = altura - 24
  // Later elements cover earlier ones, so the stop marks come after the line and dots. A street
  // route with fewer than two points cannot make a line, and the readings are joined instead.
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${largura} ${altura}" font-family="sans-serif" role="img" aria-label="Desenho do trajeto">`,
    '<defs><pattern id="grade" width="40" height="40" patternUnits="userSpaceOnUse"><path d="M40 0H0V40" fill="none" stroke="#e2e8f0"/></pattern></defs>',
    `<rect width="${largura}" height="${altura}" fill="#f8fafc"/><rect width="${largura}" height="${altura}" fill="url(#grade)"/>`,
    linhaSvg(rota && rota.length > 1 ? rota.map(projetar) : lugares),
    ...bolinhas,
    ...silencios,
    marcasDoTrajeto(leituras, paradas, projetar),
    `<path d="M${largura - 30} 20l8 22-8-5-8 5z" fill="${CORES.texto}"/>${letreiroSvg({ x: largura - 30, y: 60 }, 'N', CORES.texto)}`,
    `<path d="M24 ${chao - 6}v6h${emTexto(barra.px)}v-6" fill="none" stroke="${CORES.texto}" stroke-width="2"/>${letreiroSvg({ x: 24 + barra.px / 2, y: chao - 10 }, barra.rotulo, CORES.texto, 12)}`,
    '</svg>',
  ].join('')
}
