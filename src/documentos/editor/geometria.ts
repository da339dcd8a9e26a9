/**
 * Works out where elements on a band of paper are and where they go: picking, snapping, aligning,
 * spacing, layer order and resizing. The functions are pure and leave the arrays and elements they
 * receive unchanged. An element's x, y, w and h describe its box before rotation, and caixaVisivel
 * gives the extent it takes up once turned. Array order is layer order, with the last element in
 * front. NO_EIXO names the fields for each direction, so the same code serves both.
 */
export interface Caixa {
  x: number
  y: number
  w: number
  h: number
}

/** O que se arrasta numa faixa do papel: em décimos de milímetro, do fundo para a frente. */
export interface ElementoNaFaixa extends Caixa {
  id: string
  tipo: string
  /** Em graus, no sentido do relógio, em torno do centro. */
  rot: number
  travado: boolean
}

export interface Area {
  w: number
  h: number
}

/**
 * A 'v' guide is a vertical line at x = pos, and de and ate are its ends along y; for 'h' the axes
 * swap. centro marks only the middle of the band.
 */
export interface GuiaDeEncaixe {
  eixo: 'v' | 'h'
  pos: number
  de: number
  ate: number
  centro?: true
}

const MEIA_FAIXA_DO_TOQUE = 25
const MENOR_LADO = 10

const meio = (inicio: number, tamanho: number) => inicio + tamanho / 2
const emRadianos = (graus: number) => (graus * Math.PI) / 180

/** O elemento da frente sob o ponto; uma linha fina também se pega por perto. */
export function elementoNoPonto<E extends ElementoNaFaixa>(elementos: readonly E[], x: number, y: number): E | null {
  return (
    elementos.findLast(e => {
      // The slack completes 25 on each side of the line's middle: a height of 4 gains 23 above and
      // below, and one of 50 or more gains nothing.
      const folga = e.tipo === 'linha' ? Math.max(0, MEIA_FAIXA_DO_TOQUE - e.h / 2) : 0
      const cx = meio(e.x, e.w)
      const cy = meio(e.y, e.h)
      // Instead of turning the box, it turns the point back around the box's centre, so that an
      // ordinary rectangle test is enough.
      const volta = emRadianos(-e.rot)
      const px = cx + (x - cx) * Math.cos(volta) - (y - cy) * Math.sin(volta)
      const py = cy + (x - cx) * Math.sin(volta) + (y - cy) * Math.cos(volta)
      // The slack applies to the height alone, so a line is not caught beyond its ends. Points on
      // the edge count as inside.
      return px >= e.x && px <= e.x + e.w && py >= e.y - folga && py <= e.y + e.h + folga
    }) ?? null
  )
}

/**
 * Needs at least one box: Math.min and Math.max over nothing give infinities. The callers here
 * check that first.
 */
export function caixaQueEnvolve(caixas: readonly Caixa[]): Caixa {
  const x = Math.min(...caixas.map(c => c.x))
  const y = Math.min(...caixas.map(c => c.y))
  const direita = Math.max(...caixas.map(c => c.x + c.w))
  const base = Math.max(...caixas.map(c => c.y + c.h))
  return { x, y, w: direita - x, h: base - y }
}

/** O retângulo que o elemento ocupa como se vê, também quando está girado. */
export function caixaVisivel({ x, y, w, h, rot }: Caixa & { rot: number }): Caixa {
  // Half turns return the box exactly as it is, without the tiny remainders that sine and cosine
  // would leave.
  if (rot % 180 === 0) return { x, y, w, h }
  const seno = Math.abs(Math.sin(emRadianos(rot)))
  const cosseno = Math.abs(Math.cos(emRadianos(rot)))
  // The centre stays and the sides are projected: 100 by 20 at x 0, y 40, turned 90 degrees,
  // becomes 20 by 100 at x 40, y 0.
  const largura = w * cosseno + h * seno
  const altura = w * seno + h * cosseno
  return { x: meio(x, w) - largura / 2, y: meio(y, h) - altura / 2, w: largura, h: altura }
}

type Eixo = 'v' | 'h'
/**
 * Keyed by the direction of the guide line: a vertical one fixes x and w, and runs along y and h.
 */
const NO_EIXO = {
  v: { pos: 'x', tam: 'w', outra: 'y', outroTam: 'h' },
  h: { pos: 'y', tam: 'h', outra: 'x', outroTam: 'w' },
} as const

/**
 * Start, middle and end: x 453 with w 90 gives 453, 498 and 543.
 */
const referencias = (caixa: Caixa, eixo: Eixo): number[] => {
  const { pos, tam } = NO_EIXO[eixo]
  return [caixa[pos], meio(caixa[pos], caixa[tam]), caixa[pos] + caixa[tam]]
}

/**
 * Guides of the band cross it from side to side; those of a neighbour stretch far enough to touch
 * both boxes. The moving box must not be among outros, or it would match itself at distance zero.
 */
function guiasPossiveis(caixa: Caixa, outros: readonly Caixa[], area: Area, eixo: Eixo): GuiaDeEncaixe[] {
  const { tam, outra, outroTam } = NO_EIXO[eixo]
  const daFaixa = { eixo, de: 0, ate: area[outroTam] }
  return [
    { ...daFaixa, pos: 0 },
    { ...daFaixa, pos: area[tam] / 2, centro: true },
    { ...daFaixa, pos: area[tam] },
    ...outros.flatMap(e =>
      referencias(e, eixo).map(pos => ({
        eixo,
        pos,
        de: Math.min(e[outra], caixa[outra]),
        ate: Math.max(e[outra] + e[outroTam], caixa[outra] + caixa[outroTam]),
      })),
    ),
  ]
}

function encaixarNoEixo(caixa: Caixa, outros: readonly Caixa[], area: Area, limiar: number, eixo: Eixo) {
  const guias = guiasPossiveis(caixa, outros, area, eixo)
  const pontos = referencias(caixa, eixo)
  // Keeps the shortest signed distance from any of the three points to any guide. The comparison
  // is strict, so on a tie the first one found stays.
  let desvio = Number.POSITIVE_INFINITY
  for (const ponto of pontos)
    for (const { pos } of guias) if (Math.abs(pos - ponto) < Math.abs(desvio)) desvio = pos - ponto
  if (Math.abs(desvio) > limiar) return { desvio: 0, guias: [] }
  // After the shift, several guides may coincide with the box, and all are returned. Half a unit
  // of tolerance absorbs middles that do not fall on whole numbers.
  return { desvio, guias: guias.filter(g => pontos.some(ponto => Math.abs(ponto + desvio - g.pos) <= 0.5)) }
}

/** Quanto a seleção arrastada anda para se alinhar com o que está perto, e as linhas que mostram com o quê. */
export function encaixeNasGuias(caixa: Caixa, outros: readonly Caixa[], area: Area, limiar: number) {
  // Each direction is settled by itself, so the box may snap in one and stay free in the other.
  const vertical = encaixarNoEixo(caixa, outros, area, limiar, 'v')
  const horizontal = encaixarNoEixo(caixa, outros, area, limiar, 'h')
  return { dx: vertical.desvio, dy: horizontal.desvio, guias: [...vertical.guias, ...horizontal.guias] }
}

export type ModoDeAlinhar = 'esquerda' | 'centro-h' | 'direita' | 'topo' | 'meio-v' | 'base'

/**
 * parte is the share of the leftover space that goes before the element: none, half or all of it.
 */
const ONDE_ALINHAR: Record<ModoDeAlinhar, { eixo: Eixo; parte: 0 | 0.5 | 1 }> = {
  esquerda: { eixo: 'v', parte: 0 },
  'centro-h': { eixo: 'v', parte: 0.5 },
  direita: { eixo: 'v', parte: 1 },
  topo: { eixo: 'h', parte: 0 },
  'meio-v': { eixo: 'h', parte: 0.5 },
  base: { eixo: 'h', parte: 1 },
}

/** Um elemento só se alinha com a faixa; vários, entre si. */
export function alinharElementos<E extends ElementoNaFaixa>(
  elementos: readonly E[],
  ids: readonly string[],
  modo: ModoDeAlinhar,
  area: Area,
): E[] {
  const escolhidos = elementos.filter(e => ids.includes(e.id))
  // An empty selection or an unknown modo gives back a copy with nothing moved.
  if (!escolhidos.length || !Object.hasOwn(ONDE_ALINHAR, modo)) return [...elementos]
  const { eixo, parte } = ONDE_ALINHAR[modo]
  const { pos, tam } = NO_EIXO[eixo]
  // Locked elements count in the common box, though they do not move below.
  const alvo = escolhidos.length === 1 ? { x: 0, y: 0, ...area } : caixaQueEnvolve(escolhidos.map(caixaVisivel))
  return elementos.map(e => {
    if (e.travado || !ids.includes(e.id)) return e
    const visivel = caixaVisivel(e)
    const novo = alvo[pos] + (alvo[tam] - visivel[tam]) * parte
    // Moves x or y by the distance the visible box has to travel, because on a turned element they
    // are not the edge that is seen.
    return { ...e, [pos]: Math.round(e[pos] + novo - visivel[pos]) }
  })
}

/** Deixa o mesmo vão entre vizinhos; o primeiro e o último ficam onde estão. */
export function distribuirElementos<E extends ElementoNaFaixa>(
  elementos: readonly E[],
  ids: readonly string[],
  eixo: 'h' | 'v',
): E[] {
  // Here eixo is the direction of the spacing, while NO_EIXO is keyed by the guide line, hence the
  // swap: 'h' needs x and w.
  const { pos, tam } = NO_EIXO[eixo === 'h' ? 'v' : 'h']
  // Locked elements neither move nor count here. filter has already made a new array, so sort does
  // not disturb elementos.
  const soltos = elementos.filter(e => ids.includes(e.id) && !e.travado).sort((a, b) => a[pos] - b[pos])
  if (soltos.length < 3) return [...elementos]
  const tudo = caixaQueEnvolve(soltos)
  // The gap turns negative when the elements do not fit in the span, and they then overlap by
  // equal amounts.
  const vao = (tudo[tam] - soltos.reduce((soma, e) => soma + e[tam], 0)) / (soltos.length - 1)
  const posicoes = new Map<string, number>()
  let aqui = tudo[pos]
  for (const e of soltos) {
    // Only the stored position is rounded; aqui keeps its fraction, so the errors do not add up
    // along the row.
    posicoes.set(e.id, Math.round(aqui))
    aqui += e[tam] + vao
  }
  return elementos.map(e => (posicoes.has(e.id) ? { ...e, [pos]: posicoes.get(e.id) } : e))
}

export type ModoDaCamada = 'frente' | 'tras' | 'subir' | 'descer'

function umPassoParaAFrente<E extends { id: string }>(elementos: readonly E[], ids: readonly string[]): E[] {
  const ordem = [...elementos]
  // Going from front to back, each chosen element advances one place at most, and a chosen
  // neighbour is not overtaken. With b and c chosen, abcd becomes abdc and then adbc.
  for (let i = ordem.length - 2; i >= 0; i--) {
    const este = ordem[i]!
    const vizinho = ordem[i + 1]!
    if (ids.includes(este.id) && !ids.includes(vizinho.id)) {
      ordem[i] = vizinho
      ordem[i + 1] = este
    }
  }
  return ordem
}

export function ordenarCamadas<E extends { id: string }>(
  elementos: readonly E[],
  ids: readonly string[],
  modo: ModoDaCamada,
): E[] {
  const escolhidos = elementos.filter(e => ids.includes(e.id))
  const outros = elementos.filter(e => !ids.includes(e.id))
  if (modo === 'frente') return [...outros, ...escolhidos]
  if (modo === 'tras') return [...escolhidos, ...outros]
  if (modo === 'subir') return umPassoParaAFrente(elementos, ids)
  // Going down is going up in the reversed list; the result is then turned back.
  return umPassoParaAFrente(elementos.toReversed(), ids).reverse()
}

/** As letras das bordas que a alça leva: "n", "s", "e", "w", ou duas num canto. */
export type Alca = 'n' | 's' | 'e' | 'w' | 'ne' | 'nw' | 'se' | 'sw'

/**
 * dx and dy are counted from the start of the drag, always over inicio, and not from the previous
 * movement.
 */
export function redimensionar(inicio: Caixa, alca: Alca, dx: number, dy: number, proporcional = false): Caixa {
  const leva = (borda: string) => alca.includes(borda)
  let w = inicio.w + (leva('e') ? dx : 0) - (leva('w') ? dx : 0)
  let h = inicio.h + (leva('s') ? dy : 0) - (leva('n') ? dy : 0)
  // Proportion applies only to corners, and the sides must be above zero because they divide. The
  // side that changed more leads: 200 by 100 taken to 300 by 110 becomes 300 by 150.
  if (proporcional && alca.length === 2 && inicio.w > 0 && inicio.h > 0) {
    const razao = inicio.w / inicio.h
    if (Math.abs(w / inicio.w) > Math.abs(h / inicio.h)) h = w / razao
    else w = h * razao
  }
  // The minimum comes before x and y are worked out, since both depend on the final size.
  w = Math.max(MENOR_LADO, w)
  h = Math.max(MENOR_LADO, h)
  // A borda oposta à que se arrasta não sai do lugar.
  const x = leva('w') ? inicio.x + inicio.w - w : inicio.x
  const y = leva('n') ? inicio.y + inicio.h - h : inicio.y
  return { x: Math.round(x), y: Math.round(y), w: Math.round(w), h: Math.round(h) }
}
