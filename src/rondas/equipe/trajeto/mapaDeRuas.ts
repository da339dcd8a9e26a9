/*
 * Draws a route over street map tiles and returns it as a single SVG string. It picks the zoom and
 * tiles that cover the drawing, downloads the tiles as data URLs, and lays the line, the markers
 * and the map credit over them using the same projection. One tile that fails or comes late makes
 * the whole result null, and the report then uses its plain drawing instead.
 */
import { enderecoDoQuadro } from '@/data/mapa/camadas'
import type { LeituraDePosicao, Posicao } from '@/data/mapa/posicao'
import { escaparHtml } from '@/data/papel/html'
import { leiturasEmOrdem } from './linhaDoTempo'
import { CORES, letreiroSvg, linhaSvg, marcasDoTrajeto, type PontoNoDesenho } from './marcas'
import type { ParadaDaArea } from './paradas'

const LADO = 256
const ZOOM_MAXIMO = 17
const MARGEM = 90
/** Quem pediu o papel está à espera dele. */
const PRAZO_MS = 8_000

/** Onde um lugar cai no mapa do mundo inteiro, em pontos, naquele zoom. */
function noMundo({ lat, lng }: Posicao, zoom: number): PontoNoDesenho {
  // The world is 256 wide at zoom 0 and doubles with each level: 512 at zoom 1, 1024 at zoom 2.
  const mundo = LADO * 2 ** zoom
  const seno = Math.sin((lat * Math.PI) / 180)
  // Web Mercator, with y growing southwards. Latitude 0, longitude 0 lands in the middle of the
  // world; at the poles y is infinite.
  return { x: ((lng + 180) / 360) * mundo, y: (0.5 - Math.log((1 + seno) / (1 - seno)) / (4 * Math.PI)) * mundo }
}

/**
 * coluna and linha address the tile in the world grid, while x and y place its top left corner in
 * the drawing and may be negative.
 */
export interface QuadroDoMapa extends PontoNoDesenho {
  coluna: number
  linha: number
}

/** O maior zoom em que tudo cabe na caixa, e os quadros de ruas que a cobrem. */
export function enquadrar(lugares: readonly Posicao[], largura: number, altura: number) {
  // reduce has no initial value here, so an empty list of places throws. trajetoNasRuas returns
  // before this when there are no readings.
  const caixaEm = (zoom: number) => {
    const pontos = lugares.map(lugar => noMundo(lugar, zoom))
    const xs = pontos.map(({ x }) => x)
    const ys = pontos.map(({ y }) => y)
    const [x0, x1, y0, y1] = [
      xs.reduce((a, b) => Math.min(a, b)),
      xs.reduce((a, b) => Math.max(a, b)),
      ys.reduce((a, b) => Math.min(a, b)),
      ys.reduce((a, b) => Math.max(a, b)),
    ]
    return { x0, y0, largura: x1 - x0, altura: y1 - y0 }
  }
  // Starts at the closest zoom and backs out until the box fits inside the margins: 820 by 486 for
  // a drawing of 1000 by 666. It stops at zoom 1 even if the box still does not fit.
  let zoom = ZOOM_MAXIMO
  let caixa = caixaEm(zoom)
  while (zoom > 1 && (caixa.largura > largura - 2 * MARGEM || caixa.altura > altura - 2 * MARGEM))
    caixa = caixaEm(--zoom)

  const canto = { x: caixa.x0 + caixa.largura / 2 - largura / 2, y: caixa.y0 + caixa.altura / 2 - altura / 2 }
  const quadros: QuadroDoMapa[] = []
  // With canto.x at 300 and a width of 1000, columns 1 to 5 are taken, and the first is placed at
  // x = -44.
  for (let linha = Math.floor(canto.y / LADO); linha * LADO < canto.y + altura; linha++)
    for (let coluna = Math.floor(canto.x / LADO); coluna * LADO < canto.x + largura; coluna++)
      quadros.push({ coluna, linha, x: coluna * LADO - canto.x, y: linha * LADO - canto.y })
  const projetar = (lugar: Posicao): PontoNoDesenho => {
    const { x, y } = noMundo(lugar, zoom)
    return { x: x - canto.x, y: y - canto.y }
  }
  return { zoom, quadros, projetar }
}

/** A imagem vai dentro do papel: guardado em PDF, ele continua com o mapa. */
async function imagemEmDados(endereco: string, sinal: AbortSignal): Promise<string> {
  const resposta = await fetch(endereco, { signal: sinal })
  if (!resposta.ok) throw new Error(`O mapa respondeu ${resposta.status}.`)
  const imagem = await resposta.blob()
  return new Promise((resolver, recusar) => {
    const leitor = new FileReader()
    leitor.onload = () => resolver(String(leitor.result))
    leitor.onerror = () => recusar(leitor.error)
    leitor.readAsDataURL(imagem)
  })
}

interface TrajetoNoMapa {
  pontos: readonly LeituraDePosicao[]
  paradas: readonly ParadaDaArea[]
  rota?: readonly Posicao[] | null
}

/** O trajeto sobre o mapa de ruas; nulo quando ele não vem inteiro e a tempo. */
export async function trajetoNasRuas(
  { pontos, paradas, rota }: TrajetoNoMapa,
  largura: number,
  altura: number,
  buscar = imagemEmDados,
): Promise<string | null> {
  const leituras = leiturasEmOrdem(pontos)
  const primeira = leituras[0]
  const ultima = leituras.at(-1)
  if (!primeira || !ultima) return null
  const caminho = rota && rota.length > 1 ? rota : leituras
  // Readings are framed along with the route because the markers sit on the readings, which may
  // lie off the streets.
  const { zoom, quadros, projetar } = enquadrar([...leituras, ...caminho], largura, altura)
  const { endereco, credito } = enderecoDoQuadro('Ruas')
  // One signal serves all the downloads, so the limit covers the whole map and not each tile.
  const sinal = AbortSignal.timeout(PRAZO_MS)
  let imagens: string[]
  try {
    imagens = await Promise.all(quadros.map(({ coluna, linha }) => buscar(endereco(zoom, coluna, linha), sinal)))
  } catch {
    return null
  }

  return [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${largura} ${altura}" font-family="sans-serif" role="img" aria-label="Mapa do trajeto">`,
    ...quadros.map(
      ({ x, y }, i) =>
        `<image href="${escaparHtml(imagens[i])}" x="${x.toFixed(1)}" y="${y.toFixed(1)}" width="${LADO + 0.5}" height="${LADO + 0.5}"/>`,
    ),
    linhaSvg(caminho.map(projetar)),
    marcasDoTrajeto(leituras, paradas, projetar),
    letreiroSvg({ x: largura - 6 - credito.length * 2.6, y: altura - 18 }, credito, CORES.texto, 10),
    '</svg>',
  ].join('')
}
