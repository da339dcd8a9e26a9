import { paraMs } from '@/data/calendario/fuso'
import type { LeituraDePosicao, Posicao } from '@/data/mapa/posicao'
import { formatarMinutosDoRastro, type LeituraDoRastro } from '@/data/mapa/rastro'
import { escaparHtml } from '@/data/papel/html'
import { hora, intervalo, leiturasEmOrdem } from './linhaDoTempo'
import type { ParadaDaArea } from './paradas'

const METROS_POR_GRAU = 111_320
const EXTENSAO_MINIMA_M = 50
const MARGEM = 64
const SILENCIO_MS = 20 * 60_000
const BARRAS_M = [25, 50, 100, 200, 500, 1000, 2000, 5000, 10_000]

const CORES = { caminho: '#4f46e5', parada: '#b45309', inicio: '#15803d', fim: '#b91c1c', texto: '#334155' }

export interface PontoNoDesenho {
  x: number
  y: number
}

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
  const [emX, emY] = [limites(medidos.map(({ x }) => x)), limites(medidos.map(({ y }) => y))]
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
  const metros = BARRAS_M.findLast(barra => barra / metrosPorPx <= maximoPx) ?? BARRAS_M[0]!
  return { px: metros / metrosPorPx, rotulo: metros < 1000 ? `${metros} m` : `${metros / 1000} km` }
}

const emTexto = (valor: number): string => valor.toFixed(1)

const caminhoSvg = (pontos: readonly PontoNoDesenho[]): string =>
  pontos.map(({ x, y }) => `${emTexto(x)},${emTexto(y)}`).join(' ')

/** A linha com a borda branca, que se lê por cima de qualquer mapa. */
export function linhaSvg(pontos: readonly PontoNoDesenho[]): string {
  const linha = (cor: string, grossura: number) =>
    `<polyline points="${caminhoSvg(pontos)}" fill="none" stroke="${cor}" stroke-width="${grossura}" stroke-linejoin="round" stroke-linecap="round"/>`
  return linha('#fff', 9) + linha(CORES.caminho, 4.5)
}

/** O texto com um contorno claro por baixo. */
export const letreiroSvg = ({ x, y }: PontoNoDesenho, texto: string, cor: string, tamanho = 14): string =>
  `<text x="${emTexto(x)}" y="${emTexto(y)}" text-anchor="middle" font-size="${tamanho}" font-weight="700" fill="${cor}" stroke="#fff" stroke-width="4" paint-order="stroke">${escaparHtml(texto)}</text>`

/** Um círculo, ou uma pílula quando o rótulo é comprido. */
export function marcadorSvg({ x, y }: PontoNoDesenho, rotulo: string, cor: string): string {
  const meia = Math.max(15, rotulo.length * 5 + 6)
  return (
    `<rect x="${emTexto(x - meia)}" y="${emTexto(y - 15)}" width="${emTexto(2 * meia)}" height="30" rx="15" fill="${cor}" stroke="#fff" stroke-width="2.5"/>` +
    `<text x="${emTexto(x)}" y="${emTexto(y + 5.5)}" text-anchor="middle" font-size="15" font-weight="700" fill="#fff">${escaparHtml(rotulo)}</text>`
  )
}

export const CORES_DO_TRAJETO = CORES

const maisPertoNoTempo = (leituras: readonly LeituraDoRastro[], instante: string): number => {
  const quando = paraMs(instante) ?? 0
  const distancia = (i: number) => Math.abs((paraMs(leituras[i]!.em) ?? 0) - quando)
  return leituras.reduce((melhor, _, i) => (distancia(i) < distancia(melhor) ? i : melhor), 0)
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
  const [inicio, fim] = [lugares[0]!, lugares.at(-1)!]
  const acima = ({ x, y }: PontoNoDesenho, px: number) => ({ x, y: y - px })

  const bolinhas = lugares.map(({ x, y }) => `<circle cx="${emTexto(x)}" cy="${emTexto(y)}" r="2.5" fill="#312e81"/>`)
  const silencios = leituras.flatMap(({ em }, i) =>
    i && i < leituras.length - 1 && paraMs(em)! - paraMs(leituras[i - 1]!.em)! >= SILENCIO_MS
      ? letreiroSvg(acima(lugares[i]!, 10), hora(em), CORES.texto, 12)
      : [],
  )
  const paradasSvg = paradas.map(({ deISO, ateISO, minutosNaArea }, i) => {
    const onde = lugares[maisPertoNoTempo(leituras, deISO)]!
    const quando = `${intervalo(deISO, ateISO)} · ${formatarMinutosDoRastro(minutosNaArea)}`
    return marcadorSvg(onde, String(i + 1), CORES.parada) + letreiroSvg(acima(onde, -32), quando, CORES.parada, 12)
  })
  const barra = escalaDoDesenho(metrosPorPx)
  const chao = altura - 24
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${largura} ${altura}" font-family="sans-serif" role="img" aria-label="Desenho do trajeto">`,
    '<defs><pattern id="grade" width="40" height="40" patternUnits="userSpaceOnUse"><path d="M40 0H0V40" fill="none" stroke="#e2e8f0"/></pattern></defs>',
    `<rect width="${largura}" height="${altura}" fill="#f8fafc"/><rect width="${largura}" height="${altura}" fill="url(#grade)"/>`,
    linhaSvg(rota && rota.length > 1 ? rota.map(projetar) : lugares),
    ...bolinhas,
    ...silencios,
    ...paradasSvg,
    marcadorSvg(inicio, 'A', CORES.inicio) + letreiroSvg(acima(inicio, 22), hora(leituras[0]!.em), CORES.inicio),
    marcadorSvg(fim, 'B', CORES.fim) + letreiroSvg(acima(fim, -32), hora(leituras.at(-1)!.em), CORES.fim),
    `<path d="M${largura - 30} 20l8 22-8-5-8 5z" fill="${CORES.texto}"/>${letreiroSvg({ x: largura - 30, y: 60 }, 'N', CORES.texto)}`,
    `<path d="M24 ${chao - 6}v6h${emTexto(barra.px)}v-6" fill="none" stroke="${CORES.texto}" stroke-width="2"/>${letreiroSvg({ x: 24 + barra.px / 2, y: chao - 10 }, barra.rotulo, CORES.texto, 12)}`,
    '</svg>',
  ].join('')
}
