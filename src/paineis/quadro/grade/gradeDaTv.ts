/*
 * Keeps the television wall as a list of rectangles in grid cells and offers the operations on it:
 * restore, move, resize, add, arrange and fill holes. Saved data is first forced into the grid,
 * then checked for overlaps; what does not fit goes to the first free place. Moving and adding
 * push other pieces down instead of refusing. The functions return new pieces and leave the layout
 * they receive untouched, so callers must use the result.
 */
import { inteiroOuNulo, noIntervalo } from '@/data/texto/numeros'
import { idDoCartao } from '../arranjo/idDaPeca'
import { tamanhoDoFormato } from '../formatos'
import type { BlocoDoPainel, ConfigDoPainel, PosicaoNaParede } from '../tipos'

export const colunasDaGrade = 12
export const alturaMaximaDaPeca = 12
/** Um lugar guardado muito abaixo disto veio estragado. */
const ULTIMA_LINHA = 200

export type Layout = readonly PosicaoNaParede[]
type Bloco = Pick<BlocoDoPainel, 'id' | 'formato'>
type Lugar = Omit<PosicaoNaParede, 'id'>

/**
 * The first row below every piece; the 0 covers an empty layout, where Math.max alone would give
 * -Infinity.
 */
export const fundoDoLayout = (layout: readonly Lugar[]): number => Math.max(0, ...layout.map(({ y, h }) => y + h))

/**
 * Edges are half-open: pieces at columns 0 to 4 and 4 to 8 share a border but do not touch.
 */
const seTocam = (a: Lugar, b: Lugar): boolean =>
  a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h

/**
 * A piece does not block itself, so it can be tested while its old place is still in the layout.
 */
const livre = (layout: Layout, peca: PosicaoNaParede): boolean =>
  layout.every(outra => outra.id === peca.id || !seTocam(outra, peca))

const emOrdemDeLeitura = (layout: Layout): PosicaoNaParede[] => [...layout].sort((a, b) => a.y - b.y || a.x - b.x)

/**
 * The width is settled before the column, because the last valid column depends on it: a piece 9
 * wide at column 11 moves to column 3. Overlaps are not looked at here.
 */
function encaixar<P extends Lugar>(peca: P, colunas: number): P {
  const w = noIntervalo(inteiroOuNulo(peca.w) ?? 1, 1, colunas)
  return {
    ...peca,
    w,
    h: noIntervalo(inteiroOuNulo(peca.h) ?? 1, 1, alturaMaximaDaPeca),
    x: noIntervalo(inteiroOuNulo(peca.x) ?? 0, 0, colunas - w),
    y: noIntervalo(inteiroOuNulo(peca.y) ?? 0, 0, ULTIMA_LINHA),
  }
}

/** Linha a linha, da esquerda para a direita. */
function primeiroLugarLivre(
  layout: Layout,
  w: number,
  h: number,
  colunas: number,
  id: string,
): { x: number; y: number } {
  // There is no row limit, because a row below all pieces is free. This holds only if w fits in
  // colunas; a wider piece would never enter the inner loop and the search would not end.
  for (let y = 0; ; y++) for (let x = 0; x + w <= colunas; x++) if (livre(layout, { id, x, y, w, h })) return { x, y }
}

function porOndeCouber(layout: Layout, id: string, { w, h }: Pick<Lugar, 'w' | 'h'>, colunas: number): PosicaoNaParede {
  // Narrowing first is what lets the search below finish on a grid with fewer columns than the
  // format asks for.
  const largura = Math.min(w, colunas)
  return { id, w: largura, h, ...primeiroLugarLivre(layout, largura, h, colunas, id) }
}

/** O que se guardou continua no lugar enquanto couber; o cartão que sobra vai para o primeiro lugar livre. */
export function montarLayout(salvo: unknown, blocos: readonly Bloco[], colunas = colunasDaGrade): PosicaoNaParede[] {
  // Blocks still without a place. The Map keeps their order, so cards that were never saved are
  // added in the order of blocos.
  const faltam = new Map(blocos.flatMap(bloco => (typeof bloco.id === 'string' ? [[bloco.id, bloco]] : [])))
  const layout: PosicaoNaParede[] = []
  for (const item of Array.isArray(salvo) ? salvo : []) {
    const bloco = faltam.get(item?.id)
    if (!bloco) continue
    // Removing the block makes the first saved entry win; a second one with the same id is
    // skipped.
    faltam.delete(bloco.id)
    // Fields missing from the saved entry come from the card's format.
    const { x, y, w, h } = { ...tamanhoDoFormato(bloco.formato), ...item }
    const peca = encaixar({ id: bloco.id, x, y, w, h }, colunas)
    // Earlier entries have priority: on a collision the later one moves and keeps its size.
    layout.push(livre(layout, peca) ? peca : porOndeCouber(layout, peca.id, peca, colunas))
  }
  for (const { id, formato } of faltam.values())
    layout.push(porOndeCouber(layout, id, tamanhoDoFormato(formato), colunas))
  return layout
}

/** A peça fica onde foi posta, e o que estava debaixo dela desce. */
export function moverPeca(layout: Layout, id: string, novo: Lugar, colunas = colunasDaGrade): PosicaoNaParede[] {
  if (!layout.some(peca => peca.id === id)) return layout.map(peca => ({ ...peca }))
  // The moved piece is placed first, so the others give way to it. Going through them in reading
  // order keeps the upper ones above the lower.
  const postas = [encaixar({ ...novo, id }, colunas)]
  for (const outra of emOrdemDeLeitura(layout)) {
    if (outra.id === id) continue
    const peca = { ...outra }
    // Cada volta passa ao menos uma das que já têm lugar.
    for (let embaixo = postas.filter(posta => seTocam(posta, peca)); embaixo.length; ) {
      // Jumps below the lowest piece it touches. Since touching means that bottom lies under
      // peca.y, the row grows on each turn and the loop ends.
      peca.y = fundoDoLayout(embaixo)
      embaixo = postas.filter(posta => seTocam(posta, peca))
    }
    postas.push(peca)
  }
  // Pieces were placed in reading order; the Map gives them back in the order of the original
  // layout.
  const porId = new Map(postas.map(peca => [peca.id, peca]))
  return layout.map(peca => porId.get(peca.id)!)
}

export type BordasDaPeca = 'n' | 's' | 'e' | 'w' | 'ne' | 'nw' | 'se' | 'sw'

/** A borda do outro lado nunca se mexe. `dx` e `dy` são quanto se arrastou, em células. */
export function redimensionarPeca(
  { x, y, w, h }: Lugar,
  bordas: BordasDaPeca,
  dx: number,
  dy: number,
  colunas = colunasDaGrade,
): Lugar {
  const colunasArrastadas = inteiroOuNulo(dx) ?? 0
  const linhasArrastadas = inteiroOuNulo(dy) ?? 0
  const lugar = { x, y, w, h }
  if (bordas.includes('e')) lugar.w = noIntervalo(w + colunasArrastadas, 1, colunas - x)
  if (bordas.includes('w')) {
    // The left edge may come no nearer than one column to the right edge, and the width is then
    // derived from it, so x + w stays the same.
    lugar.x = noIntervalo(x + colunasArrastadas, 0, x + w - 1)
    lugar.w = x + w - lugar.x
  }
  if (bordas.includes('s')) lugar.h = noIntervalo(h + linhasArrastadas, 1, alturaMaximaDaPeca)
  if (bordas.includes('n')) {
    const topo = noIntervalo(y + linhasArrastadas, 0, y + h - 1)
    // The height is limited before the row is derived from it. With y 10 and h 12, pulling up by 5
    // asks for 17, gets 12, and y returns to 10; the bottom edge stays at 22.
    lugar.h = noIntervalo(y + h - topo, 1, alturaMaximaDaPeca)
    lugar.y = y + h - lugar.h
  }
  return lugar
}

/** Cada peça sobe até encostar na de cima; a presa fica onde está. */
function compactar(layout: Layout, presa: string): PosicaoNaParede[] {
  // The pinned piece is in place from the start, so the others stop against it on their way up.
  const postas = layout.filter(({ id }) => id === presa)
  for (const outra of emOrdemDeLeitura(layout)) {
    if (outra.id === presa) continue
    const peca = { ...outra }
    // Climbs one row at a time, so a piece stops at the first obstacle and does not jump over it
    // into a gap higher up.
    while (peca.y > 0 && livre(postas, { ...peca, y: peca.y - 1 })) peca.y--
    postas.push(peca)
  }
  const porId = new Map(postas.map(peca => [peca.id, peca]))
  return layout.map(({ id }) => porId.get(id)!)
}

/** Sem lugar, vai para o primeiro livre; com ele, o que lá estava desce. */
export function adicionarPeca(
  layout: Layout,
  { id, formato }: Bloco,
  pedido: Partial<Lugar> = {},
  compacta = false,
  colunas = colunasDaGrade,
): PosicaoNaParede[] {
  // A card already on the wall is not added twice; the caller gets an unchanged copy.
  if (layout.some(peca => peca.id === id)) return layout.map(peca => ({ ...peca }))
  const tamanho = { ...tamanhoDoFormato(formato), ...pedido }
  const { x, y } = pedido
  // Both coordinates are needed; with only one, the first free place is used.
  const semLugar = x === undefined || y === undefined
  const peca = semLugar ? porOndeCouber(layout, id, tamanho, colunas) : { ...tamanho, id, x, y }
  // The piece is appended first because moverPeca ignores an id that is not in the layout. It also
  // brings a requested place inside the grid.
  const junto = moverPeca([...layout, peca], id, peca, colunas)
  return compacta ? compactar(junto, id) : junto
}

const MOSAICO = [
  { w: 6, h: 3 },
  { w: 3, h: 3 },
  { w: 3, h: 3 },
  { w: 4, h: 2 },
  { w: 4, h: 2 },
  { w: 4, h: 2 },
]

type TamanhoNoArranjo = (bloco: Bloco, posicao: number) => Pick<Lugar, 'w' | 'h'>

const ARRANJOS = {
  destaque: (_, i) => (i === 0 ? { w: 8, h: 4 } : { w: 4, h: 2 }),
  // The pattern repeats, so the seventh block is 6x3 like the first.
  mosaico: (_, i) => MOSAICO[i % MOSAICO.length]!,
  uniforme: () => ({ w: 4, h: 2 }),
  'duas-colunas': () => ({ w: 6, h: 2 }),
  setor: ({ formato }) => ({ w: 4, h: formato === 'numero' ? 1 : 3 }),
  formato: ({ formato }) => tamanhoDoFormato(formato),
} satisfies Record<string, TamanhoNoArranjo>
export type ArranjoDoPainel = keyof typeof ARRANJOS

export function arranjoPronto(
  arranjo: ArranjoDoPainel,
  blocos: readonly Bloco[],
  colunas = colunasDaGrade,
): PosicaoNaParede[] {
  // The fallback serves a name that reaches this at run time without being in the type.
  const tamanho: TamanhoNoArranjo = ARRANJOS[arranjo] ?? ARRANJOS.formato
  const layout: PosicaoNaParede[] = []
  // The index is the position in blocos, so skipped duplicates still count towards the pattern.
  for (const [i, bloco] of blocos.entries())
    if (typeof bloco.id === 'string' && !layout.some(({ id }) => id === bloco.id))
      layout.push(porOndeCouber(layout, bloco.id, tamanho(bloco, i), colunas))
  return layout
}

/** A televisão de uma tela só: a que o cliente montou ou, antes disso, os cartões de sempre. */
export function layoutDaTv<B extends Bloco>(
  config: ConfigDoPainel | null | undefined,
  disponiveis: readonly B[],
  padrao: readonly B[],
  colunas = colunasDaGrade,
): { blocos: readonly B[]; layout: PosicaoNaParede[] } {
  const salvo: readonly unknown[] = Array.isArray(config?.layoutTv) ? config.layoutTv : []
  // Without a wall of its own, the saved list only lends positions and the default cards decide
  // what appears.
  if (!config?.layoutTvProprio) return { blocos: padrao, layout: montarLayout(salvo, padrao, colunas) }
  // A Set keeps the first of each repeated id, in saved order; the ?. lets null entries through as
  // undefined, dropped below.
  const ids = new Set(salvo.map(peca => (peca as PosicaoNaParede | null)?.id))
  const blocos = [...ids].flatMap(id => {
    // The card is looked up by the id that idDoCartao gives, but the block keeps the piece's id,
    // which montarLayout needs to match it with its saved place.
    const bloco = typeof id === 'string' && disponiveis.find(bloco => bloco.id === idDoCartao(id))
    return bloco ? [{ ...bloco, id }] : []
  })
  return { blocos, layout: montarLayout(salvo, blocos, colunas) }
}

const faixa = (quantas: number, celula: (i: number) => string): string[] =>
  Array.from({ length: quantas }, (_, i) => celula(i))

/** Por onde uma peça pode crescer, na ordem em que se tenta. */
const CRESCER: readonly { celulas: (peca: Lugar) => string[]; crescida: (peca: Lugar) => Partial<Lugar> }[] = [
  { celulas: ({ x, y, w, h }) => faixa(h, i => `${x + w},${y + i}`), crescida: ({ w }) => ({ w: w + 1 }) },
  { celulas: ({ x, y, w, h }) => faixa(w, i => `${x + i},${y + h}`), crescida: ({ h }) => ({ h: h + 1 }) },
  { celulas: ({ x, y, h }) => faixa(h, i => `${x - 1},${y + i}`), crescida: ({ x, w }) => ({ x: x - 1, w: w + 1 }) },
  { celulas: ({ x, y, w }) => faixa(w, i => `${x + i},${y - 1}`), crescida: ({ y, h }) => ({ y: y - 1, h: h + 1 }) },
]

/**
 * Counts the cells row by row: for a 2x2 piece at 3,1, index 3 gives '4,2'.
 */
const celulasDe = ({ x, y, w, h }: Lugar): string[] => faixa(w * h, i => `${x + (i % w)},${y + Math.floor(i / w)}`)

/** Os vizinhos crescem para o lugar de quem não tem novidade; o que nunca teve cartão continua vazio. */
export function preencherBuracos(layout: Layout, idsQuietos: readonly string[]): PosicaoNaParede[] {
  const quietos = new Set(idsQuietos)
  // Copies, because growing changes the pieces in place.
  const crescidas = new Map(layout.filter(({ id }) => !quietos.has(id)).map(peca => [peca.id, { ...peca }]))
  const livres = new Set(layout.filter(({ id }) => quietos.has(id)).flatMap(celulasDe))
  // A cell that a remaining piece also covers is not free, even if a quiet piece covered it too.
  for (const celula of [...crescidas.values()].flatMap(celulasDe)) livres.delete(celula)
  // Sorting copies the list but not the pieces, so growth made here shows in crescidas, which
  // keeps the layout's order for the result.
  const pecas = emOrdemDeLeitura([...crescidas.values()])
  // Each piece grows at most one step per round, so neighbours share a hole. Every growth uses up
  // free cells, which is why the rounds end.
  for (let cresceu = livres.size > 0; cresceu; ) {
    cresceu = false
    for (const peca of pecas) {
      // The whole edge must be free, which keeps the piece a rectangle. Cells outside the grid
      // need no check of their own, since only cells of quiet pieces are in livres.
      const lado = CRESCER.find(({ celulas }) => celulas(peca).every(celula => livres.has(celula)))
      if (!lado) continue
      // The cells must be taken before the piece grows, because celulas works from its current
      // size.
      for (const celula of lado.celulas(peca)) livres.delete(celula)
      Object.assign(peca, lado.crescida(peca))
      cresceu = true
    }
  }
  return [...crescidas.values()]
}
