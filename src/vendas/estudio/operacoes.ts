import { novoId } from '@nuvem/comum/caminhos'
import { caixaQueEnvolve } from '@/documentos/editor/geometria'
import { MAX_ELEMENTOS_DO_SLIDE, MAX_SLIDES } from '../apresentacao/normalizarDeck'
import { normalizarGeometria } from '../apresentacao/normalizarElemento'
import type {
  ChaveDoFormato,
  DeckDaApresentacao,
  ElementoLivre,
  GeometriaDoElemento,
  SlideDoDeck,
} from '../apresentacao/tipos'

/*
 * Tudo o que o estúdio muda num deck. Cada operação devolve outro deck e deixa o que recebeu como estava; os slides em que
 * não mexeu continuam os mesmos objetos, e por isso só se desenha de novo o que mudou.
 */

export const novoIdDeElemento = (): string => `l${novoId(12)}`
export const novoIdDeSlide = (): string => `s${novoId(12)}`

export function trocarSlide(
  deck: DeckDaApresentacao,
  slideId: string,
  trocar: (slide: SlideDoDeck) => SlideDoDeck,
): DeckDaApresentacao {
  const lugar = deck.slides.findIndex(({ id }) => id === slideId)
  const slide = deck.slides[lugar]
  if (!slide) return deck
  const novo = trocar(slide)
  return novo === slide ? deck : { ...deck, slides: deck.slides.with(lugar, novo) }
}

export const mudarSlide = (deck: DeckDaApresentacao, slideId: string, mudanca: Partial<SlideDoDeck>) =>
  trocarSlide(deck, slideId, slide => ({ ...slide, ...mudanca }))

export const geometriaNoFormato = (elemento: ElementoLivre, formato: ChaveDoFormato): GeometriaDoElemento =>
  elemento.geoPorFormato?.[formato] ?? elemento.geo

/** Escreve onde se lê: no lugar próprio do formato, se o elemento tem um. */
function comGeometria<E extends ElementoLivre>(elemento: E, formato: ChaveDoFormato, nova: GeometriaDoElemento): E {
  const geo = normalizarGeometria(nova)
  return elemento.geoPorFormato?.[formato]
    ? { ...elemento, geoPorFormato: { ...elemento.geoPorFormato, [formato]: geo } }
    : { ...elemento, geo }
}

export function mudarElementos(
  deck: DeckDaApresentacao,
  slideId: string,
  ids: readonly string[],
  mudar: (elemento: ElementoLivre) => ElementoLivre,
): DeckDaApresentacao {
  return trocarSlide(deck, slideId, slide => {
    if (!slide.livres.some(({ id }) => ids.includes(id))) return slide
    return { ...slide, livres: slide.livres.map(elemento => (ids.includes(elemento.id) ? mudar(elemento) : elemento)) }
  })
}

export const mudarGeometria = (
  deck: DeckDaApresentacao,
  slideId: string,
  elementoId: string,
  geo: GeometriaDoElemento,
): DeckDaApresentacao =>
  mudarElementos(deck, slideId, [elementoId], elemento => comGeometria(elemento, deck.formato, geo))

export const cabemNoSlide = ({ livres }: SlideDoDeck, quantos: number): boolean =>
  livres.length + quantos <= MAX_ELEMENTOS_DO_SLIDE

/** Na frente dos que já estão; o slide cheio fica como está. */
export const acrescentarElementos = (
  deck: DeckDaApresentacao,
  slideId: string,
  novos: readonly ElementoLivre[],
): DeckDaApresentacao =>
  trocarSlide(deck, slideId, slide =>
    novos.length && cabemNoSlide(slide, novos.length) ? { ...slide, livres: [...slide.livres, ...novos] } : slide,
  )

/** Quem se põe agora fica por cima de todos. */
export const alturaDaFrente = ({ livres }: SlideDoDeck): number =>
  Math.min(500, Math.max(-1, ...livres.map(({ z }) => z)) + 1)

const PASSO_DA_COPIA = 20

/** As cópias ficam um pouco ao lado, soltas, e as que eram de um grupo formam outro. */
export function duplicarElementos(
  deck: DeckDaApresentacao,
  slideId: string,
  ids: readonly string[],
): { deck: DeckDaApresentacao; ids: string[] } {
  const slide = deck.slides.find(({ id }) => id === slideId)
  const grupos = new Map<string, string>()
  const copias = (slide?.livres ?? [])
    .filter(({ id }) => ids.includes(id))
    .map(elemento => {
      const { grupo } = elemento
      if (grupo && !grupos.has(grupo)) grupos.set(grupo, novoIdDeElemento())
      const geo = geometriaNoFormato(elemento, deck.formato)
      const copia = comGeometria(structuredClone(elemento), deck.formato, {
        ...geo,
        x: geo.x + PASSO_DA_COPIA,
        y: geo.y + PASSO_DA_COPIA,
      })
      return { ...copia, id: novoIdDeElemento(), travado: false, grupo: grupo && grupos.get(grupo)! }
    })
  const novo = acrescentarElementos(deck, slideId, copias)
  return { deck: novo, ids: novo === deck ? [] : copias.map(({ id }) => id) }
}

/** No mesmo lugar dos copiados, inteiros e destravados. */
export const colados = (copiados: readonly ElementoLivre[]): ElementoLivre[] =>
  copiados.map(elemento => ({ ...structuredClone(elemento), id: novoIdDeElemento(), travado: false }))

export const apagarElementos = (
  deck: DeckDaApresentacao,
  slideId: string,
  ids: readonly string[],
): DeckDaApresentacao =>
  trocarSlide(deck, slideId, slide => {
    const livres = slide.livres.filter(({ id }) => !ids.includes(id))
    return livres.length === slide.livres.length ? slide : { ...slide, livres }
  })

/** Logo depois de `depoisDe`; nada, se o deck já tem todos os slides que pode ter. */
export function inserirSlide(deck: DeckDaApresentacao, slide: SlideDoDeck, depoisDe: string): DeckDaApresentacao {
  if (deck.slides.length >= MAX_SLIDES) return deck
  const lugar = deck.slides.findIndex(({ id }) => id === depoisDe)
  return { ...deck, slides: deck.slides.toSpliced(lugar < 0 ? deck.slides.length : lugar + 1, 0, slide) }
}

export function duplicarSlide(deck: DeckDaApresentacao, slideId: string): { deck: DeckDaApresentacao; id: string } {
  const original = deck.slides.find(({ id }) => id === slideId)
  const copia = original && { ...structuredClone(original), id: novoIdDeSlide() }
  const novo = copia ? inserirSlide(deck, copia, slideId) : deck
  return { deck: novo, id: copia && novo !== deck ? copia.id : slideId }
}

/** Para antes ou depois de outro slide. */
export function levarSlide(
  deck: DeckDaApresentacao,
  slideId: string,
  alvoId: string,
  depois: boolean,
): DeckDaApresentacao {
  const levado = deck.slides.find(({ id }) => id === slideId)
  const outros = deck.slides.filter(({ id }) => id !== slideId)
  const alvo = outros.findIndex(({ id }) => id === alvoId)
  if (!levado || alvo < 0) return deck
  const slides = outros.toSpliced(depois ? alvo + 1 : alvo, 0, levado)
  return slides.every((slide, i) => slide === deck.slides[i]) ? deck : { ...deck, slides }
}

/** O último que resta não se apaga. */
export const apagarSlide = (deck: DeckDaApresentacao, slideId: string): DeckDaApresentacao => {
  const slides = deck.slides.filter(({ id }) => id !== slideId)
  return slides.length && slides.length < deck.slides.length ? { ...deck, slides } : deck
}

export type DirecaoNaPilha = 'frente' | 'tras' | 'subir' | 'descer'

/** Depois de mudar a ordem, `z` é o lugar de cada um na pilha, a partir do fundo. */
export function mudarOrdem(
  deck: DeckDaApresentacao,
  slideId: string,
  elementoId: string,
  direcao: DirecaoNaPilha,
): DeckDaApresentacao {
  return trocarSlide(deck, slideId, slide => {
    const pilha = slide.livres.toSorted((a, b) => a.z - b.z)
    const lugar = pilha.findIndex(({ id }) => id === elementoId)
    if (lugar < 0) return slide
    const ultimo = pilha.length - 1
    const destino = {
      frente: ultimo,
      tras: 0,
      subir: Math.min(ultimo, lugar + 1),
      descer: Math.max(0, lugar - 1),
    }[direcao]
    const [elemento] = pilha.splice(lugar, 1)
    pilha.splice(destino, 0, elemento!)
    const lugares = new Map(pilha.map(({ id }, z) => [id, z]))
    return { ...slide, livres: slide.livres.map(este => ({ ...este, z: lugares.get(este.id)! })) }
  })
}

export type ModoDeAlinharNoSlide = 'esq' | 'centroH' | 'dir' | 'topo' | 'centroV' | 'base'

const O_SLIDE = { x: 0, y: 0, w: 1000, h: 1000 }

/** Um elemento só se alinha com o slide; vários, entre si. Os travados ficam onde estão e não contam. */
export function alinharElementos(
  deck: DeckDaApresentacao,
  slideId: string,
  ids: readonly string[],
  modo: ModoDeAlinharNoSlide,
): DeckDaApresentacao {
  const slide = deck.slides.find(({ id }) => id === slideId)
  const soltos = (slide?.livres ?? []).filter(({ id, travado }) => ids.includes(id) && !travado)
  if (!soltos.length) return deck
  const caixas = soltos.map(elemento => geometriaNoFormato(elemento, deck.formato))
  const alvo = soltos.length === 1 ? O_SLIDE : caixaQueEnvolve(caixas)
  const lugares: Record<ModoDeAlinharNoSlide, (geo: GeometriaDoElemento) => Partial<GeometriaDoElemento>> = {
    esq: () => ({ x: Math.round(alvo.x) }),
    dir: ({ w }) => ({ x: Math.round(alvo.x + alvo.w - w) }),
    centroH: ({ w }) => ({ x: Math.round(alvo.x + (alvo.w - w) / 2) }),
    topo: () => ({ y: Math.round(alvo.y) }),
    base: ({ h }) => ({ y: Math.round(alvo.y + alvo.h - h) }),
    centroV: ({ h }) => ({ y: Math.round(alvo.y + (alvo.h - h) / 2) }),
  }
  const idsDosSoltos = soltos.map(({ id }) => id)
  return mudarElementos(deck, slideId, idsDosSoltos, elemento => {
    const geo = geometriaNoFormato(elemento, deck.formato)
    return comGeometria(elemento, deck.formato, { ...geo, ...lugares[modo](geo) })
  })
}

/** Anda com os que não estão travados. */
export const andarComElementos = (
  deck: DeckDaApresentacao,
  slideId: string,
  ids: readonly string[],
  dx: number,
  dy: number,
): DeckDaApresentacao =>
  mudarElementos(deck, slideId, ids, elemento => {
    if (elemento.travado) return elemento
    const geo = geometriaNoFormato(elemento, deck.formato)
    return comGeometria(elemento, deck.formato, { ...geo, x: geo.x + dx, y: geo.y + dy })
  })
