/*
 * Holds the rules of dragging, free of React and of the page: what a press selects and starts,
 * what a movement yields, what a lasso takes and what a deletion leaves. The caller keeps the
 * `Arrasto` that `apertar` returns, passes it to `arrastar` on each move and stores the one that
 * comes back; a lasso ends in `soltarLaco`. Positions are tenths of a millimetre, and limits meant
 * for the screen are converted with `zoom`. Functions return new lists instead of changing the
 * ones they receive.
 */
import type { ElementoDoLayout } from '@/data/papel/desenho'
import {
  type Alca,
  type Area,
  type Caixa,
  caixaQueEnvolve,
  caixaVisivel,
  elementoNoPonto,
  encaixeNasGuias,
  type GuiaDeEncaixe,
  redimensionar,
} from '../../editor/geometria'

/** Onde está o ponteiro, em décimos de milímetro da faixa, e as teclas apertadas com ele. */
export interface Ponteiro {
  x: number
  y: number
  shift: boolean
  alt: boolean
}

type Ponto = Pick<Ponteiro, 'x' | 'y'>

/**
 * `de` is where the press happened and stays fixed, since distances are measured from it. `antes`
 * holds the starting positions of just the elements that may move. `andou` turns true once the
 * threshold is passed, and from then on small distances count too. `somaCom` is the selection a
 * lasso adds to.
 */
export type Arrasto =
  | { tipo: 'mover'; de: Ponto; antes: ReadonlyMap<string, Ponto>; andou: boolean }
  | { tipo: 'redimensionar'; de: Ponto; id: string; alca: Alca; caixa: Caixa; andou: boolean }
  | { tipo: 'laco'; de: Ponto; ate: Ponto; somaCom: readonly string[] }

/** Em pontos da tela: menos do que isto é um clique com a mão trêmula. */
const ANTES_DE_ANDAR = 3
/**
 * In screen points, like the threshold above; at zoom 2 a guide attracts from 2 tenths of a
 * millimetre.
 */
const PERTO_DA_GUIA = 4
/** Em décimos de milímetro: um laço menor do que isto, nos dois lados, é um clique no vazio. */
const MENOR_LACO = 5

/** Os elementos e todos os que estão nos grupos deles. */
export function comOsGrupos(elementos: readonly ElementoDoLayout[], ids: readonly string[]): string[] {
  const grupos = new Set(elementos.filter(({ id }) => ids.includes(id)).map(({ grupo }) => grupo))
  // Null means no group. Left in the set, it would make one ungrouped element bring along every
  // other ungrouped one.
  grupos.delete(null)
  // The result follows the order of `elementos`, not that of `ids`, and has no repeats even if
  // `ids` does.
  return elementos.filter(({ id, grupo }) => ids.includes(id) || grupos.has(grupo)).map(({ id }) => id)
}

export interface Toque {
  selecao: string[]
  arrasto: Arrasto
}

export function apertar(
  elementos: readonly ElementoDoLayout[],
  selecao: readonly string[],
  ponteiro: Ponteiro,
  alca: Alca | null = null,
): Toque {
  const { x, y, shift } = ponteiro
  const de = { x, y }
  const unico = selecao.length === 1 ? elementos.find(({ id }) => id === selecao[0]) : undefined
  if (alca && unico && !unico.travado) {
    // A copy of the box at the press: `arrastar` resizes from it with the full distance, not from
    // the previous preview.
    const caixa = { x: unico.x, y: unico.y, w: unico.w, h: unico.h }
    return { selecao: [...selecao], arrasto: { tipo: 'redimensionar', de, id: unico.id, alca, caixa, andou: false } }
  }
  const tocado = elementoNoPonto(elementos, x, y)
  if (!tocado) {
    // A press on empty space clears the selection unless Shift is held, and then the lasso adds to
    // what was there.
    const somaCom = shift ? [...selecao] : []
    return { selecao: somaCom, arrasto: { tipo: 'laco', de, ate: de, somaCom } }
  }
  const grupo = comOsGrupos(elementos, [tocado.id])
  const jaEstava = selecao.includes(tocado.id)
  const semEles = selecao.filter(id => !grupo.includes(id))
  // With Shift, a touched element toggles its whole group: ['c'] plus a press on 'a' gives ['c',
  // 'a', 'b'], and a second one gives ['c'] again. Without Shift, touching something already
  // selected keeps the selection, so several elements can be dragged together; touching anything
  // else replaces it with that element's group.
  const nova = shift ? (jaEstava ? semEles : [...semEles, ...grupo]) : jaEstava ? [...selecao] : grupo
  // Locked elements can be selected but do not enter `antes`, which is what holds them still in
  // `arrastar`.
  const soltos = elementos.filter(e => nova.includes(e.id) && !e.travado)
  return {
    selecao: nova,
    arrasto: { tipo: 'mover', de, antes: new Map(soltos.map(e => [e.id, { x: e.x, y: e.y }])), andou: false },
  }
}

interface AreaDeDesenho {
  area: Area
  /** Pontos da tela por décimo de milímetro. */
  zoom: number
  encaixar: boolean
}

export interface Passo {
  arrasto: Arrasto
  /** Ausente enquanto nada mudou. */
  elementos?: ElementoDoLayout[]
  guias: GuiaDeEncaixe[]
}

export function arrastar(
  elementos: readonly ElementoDoLayout[],
  arrasto: Arrasto,
  ponteiro: Ponteiro,
  { area, zoom, encaixar }: AreaDeDesenho,
): Passo {
  const { x, y, shift, alt } = ponteiro
  if (arrasto.tipo === 'laco') return { arrasto: { ...arrasto, ate: { x, y } }, guias: [] }
  let dx = x - arrasto.de.x
  let dy = y - arrasto.de.y
  // At zoom 2, a move of 1 tenth is 2 points and is ignored, while 2 tenths are 4 points and start
  // the drag. Once started, coming back near the origin still updates the position.
  if (!arrasto.andou && Math.hypot(dx, dy) * zoom < ANTES_DE_ANDAR) return { arrasto, guias: [] }
  const andando = { ...arrasto, andou: true }
  if (arrasto.tipo === 'redimensionar') {
    const caixa = redimensionar(arrasto.caixa, arrasto.alca, dx, dy, shift)
    return {
      arrasto: andando,
      elementos: elementos.map(e => (e.id === arrasto.id ? { ...e, ...caixa } : e)),
      guias: [],
    }
  }
  const { antes } = arrasto
  // Everything selected is locked: nothing moves, and no `elementos` means nothing to commit.
  if (!antes.size) return { arrasto, guias: [] }
  if (shift) {
    // On a tie the horizontal distance is dropped, so 30 by 30 moves 30 down.
    if (Math.abs(dx) > Math.abs(dy)) dy = 0
    else dx = 0
  }
  let guias: GuiaDeEncaixe[] = []
  if (encaixar && !alt) {
    // Elements go back to their starting positions before being enveloped, because `dx` and `dy`
    // are measured from there.
    const andam = elementos.filter(({ id }) => antes.has(id)).map(e => ({ ...e, ...antes.get(e.id)! }))
    const caixa = caixaQueEnvolve(andam)
    const parados = elementos.filter(({ id }) => !antes.has(id))
    // The moving elements snap as one box, against those that stay. The correction is added to the
    // distance of them all, which keeps their arrangement.
    const encaixe = encaixeNasGuias({ ...caixa, x: caixa.x + dx, y: caixa.y + dy }, parados, area, PERTO_DA_GUIA / zoom)
    dx += encaixe.dx
    dy += encaixe.dy
    guias = encaixe.guias
  }
  // Positions are rounded to whole tenths; elements outside `antes` pass through as the same
  // objects.
  const movidos = elementos.map(e => {
    const inicio = antes.get(e.id)
    return inicio ? { ...e, x: Math.round(inicio.x + dx), y: Math.round(inicio.y + dy) } : e
  })
  return { arrasto: andando, elementos: movidos, guias }
}

export const caixaDoLaco = ({ de, ate }: Extract<Arrasto, { tipo: 'laco' }>): Caixa => ({
  x: Math.min(de.x, ate.x),
  y: Math.min(de.y, ate.y),
  w: Math.abs(ate.x - de.x),
  h: Math.abs(ate.y - de.y),
})

/**
 * Edges that merely meet count as touching.
 */
const seTocam = (a: Caixa, b: Caixa) => a.x <= b.x + b.w && b.x <= a.x + a.w && a.y <= b.y + b.h && b.y <= a.y + a.h

/** O que fica selecionado ao soltar o laço; nulo quando foi só um clique no vazio. */
export function soltarLaco(
  elementos: readonly ElementoDoLayout[],
  laco: Extract<Arrasto, { tipo: 'laco' }>,
): string[] | null {
  const caixa = caixaDoLaco(laco)
  // Both sides must be small for a click: 4 by 4 is one, 4 by 30 is a thin lasso.
  if (caixa.w < MENOR_LACO && caixa.h < MENOR_LACO) return null
  const tocados = elementos.filter(e => seTocam(caixa, caixaVisivel(e))).map(({ id }) => id)
  // The earlier selection comes first, and the set removes elements that the lasso took again.
  return [...new Set([...laco.somaCom, ...comOsGrupos(elementos, tocados)])]
}

export interface Exclusao {
  elementos: ElementoDoLayout[]
  ficaram: ElementoDoLayout[]
  /** O que dizer dos que não saíram. */
  recado: string
}

/** Apaga o que pode sair; os campos do documento e os travados ficam, e continuam selecionados. */
export function apagarElementos(todos: readonly ElementoDoLayout[], ids: readonly string[]): Exclusao {
  // Only requested elements are listed here; the filter below uses this list to put them back
  // among the survivors.
  const ficaram = todos.filter(e => ids.includes(e.id) && (e.travado || e.obrigatorio))
  const campos = ficaram.filter(({ obrigatorio }) => obrigatorio).map(({ nome = 'Campo' }) => nome)
  const doDocumento = `${campos.join(', ')} ${campos.length === 1 ? 'é um campo' : 'são campos'} do documento: pode mover e formatar, mas não pode sair do papel.`
  // The sentence about fields wins when fields and locked elements are both held back; it is empty
  // when everything requested was deleted.
  return {
    elementos: todos.filter(e => !ids.includes(e.id) || ficaram.includes(e)),
    ficaram,
    recado: campos.length
      ? doDocumento
      : ficaram.length
        ? 'Elemento travado não se apaga — destrave antes (cadeado).'
        : '',
  }
}
