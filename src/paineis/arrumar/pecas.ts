/*
 * Holds the editing operations on the panel's lists as pure functions: they take a list or an
 * arrangement and return a new one, so a caller can keep the old value for undo. An arrangement
 * has one general list and optional lists per role, and callers pick a list, change it and put it
 * back. Moves take the subject of the place where a piece lands, which keeps the pieces of a
 * subject together.
 */
import { noIntervalo } from '@/data/texto/numeros'
import type { PapelBase } from '@/sessao/tipos'
import { MAIOR_ASSUNTO, normalizarPeca } from '../quadro/arranjo/arranjo'
import { cartaoDoCatalogo } from '../quadro/arranjo/blocos'
import { idDoCartao } from '../quadro/arranjo/idDaPeca'
import { largurasDaPeca } from '../quadro/arranjo/larguras'
import { type AreaDoCartao, GrupoDeCartoes } from '../quadro/cartao'
import type { LarguraDaPeca, MontagemDoPainel, PecaDoPainel } from '../quadro/tipos'

type Pecas = readonly PecaDoPainel[]
export type Passo = 1 | -1

/** Vazio: a lista de todos os que não têm painel próprio. */
export type ListaDoArranjo = PapelBase | ''

/**
 * An own list that is empty still counts, since an empty array is truthy; the general list is used
 * when the role has no entry at all.
 */
export const pecasDaLista = ({ geral, papeis }: MontagemDoPainel, qual: ListaDoArranjo): Pecas =>
  (qual && papeis[qual]) || geral

export const comALista = (arranjo: MontagemDoPainel, qual: ListaDoArranjo, pecas: Pecas): MontagemDoPainel =>
  qual ? { ...arranjo, papeis: { ...arranjo.papeis, [qual]: [...pecas] } } : { ...arranjo, geral: [...pecas] }

/**
 * Drops the key instead of emptying the list, because an empty list would still be the role's own.
 */
export function semPainelProprio({ geral, papeis }: MontagemDoPainel, papel: PapelBase): MontagemDoPainel {
  const { [papel]: _, ...outros } = papeis
  return { geral, papeis: outros }
}

/**
 * Removes the old subject first, so that an empty or undefined one leaves the piece with no secao
 * key.
 */
const noAssunto = ({ secao: _, ...peca }: PecaDoPainel, secao: string | undefined): PecaDoPainel => ({
  ...peca,
  ...(secao && { secao }),
})

export type Lado = 'antes' | 'depois'

/** Ao lado da outra, e no assunto dela: um cartão no meio de outro assunto o partiria em dois. */
export function porAoLado(pecas: Pecas, id: string, alvoId: string, lado: Lado): PecaDoPainel[] {
  const peca = pecas.find(uma => uma.id === id)
  const alvo = pecas.find(uma => uma.id === alvoId)
  if (!peca || !alvo || peca === alvo) return [...pecas]
  const outras = pecas.filter(uma => uma !== peca)
  // The target is looked up after the piece is taken out, so the index is already shifted. Placing
  // a before c in a, b, c, d leaves b, c, d, finds c at 1 and gives b, a, c, d.
  return outras.toSpliced(outras.indexOf(alvo) + (lado === 'depois' ? 1 : 0), 0, noAssunto(peca, alvo.secao))
}

export function andarNaLista(pecas: Pecas, id: string, passo: Passo): PecaDoPainel[] {
  // Past either end this index reads undefined, and the list comes back as a plain copy.
  const vizinha = pecas[pecas.findIndex(peca => peca.id === id) + passo]
  return vizinha ? porAoLado(pecas, id, vizinha.id, passo > 0 ? 'depois' : 'antes') : [...pecas]
}

/**
 * Relies on the order of largurasDaPeca and stops at both ends: a step down from quarto stays at
 * quarto.
 */
export const larguraVizinha = (largura: LarguraDaPeca, passo: Passo): LarguraDaPeca =>
  largurasDaPeca[noIntervalo(largurasDaPeca.indexOf(largura) + passo, 0, largurasDaPeca.length - 1)]!

/** Outra peça no lugar dela; nula se a lista já tem a nova, presa à mesma empresa. */
export function trocarPeca(pecas: Pecas, id: string, nova: PecaDoPainel): PecaDoPainel[] | null {
  // The same id passes, so a piece can be replaced by an edited form of itself.
  if (nova.id !== id && pecas.some(peca => peca.id === nova.id)) return null
  return pecas.map(peca => (peca.id === id ? nova : peca))
}

/**
 * What is already in the list wins: an incoming piece with a known id is skipped, and the existing
 * one keeps its width and subject.
 */
export const acrescentarPecas = (pecas: Pecas, novas: Pecas): PecaDoPainel[] => [
  ...pecas,
  ...novas.filter(nova => !pecas.some(({ id }) => id === nova.id)),
]

export interface Assunto {
  /** Vazio: as peças sem assunto. */
  nome: string
  pecas: PecaDoPainel[]
}

/** Cada assunto uma vez, na ordem em que aparece. */
export function assuntosDe(pecas: Pecas): Assunto[] {
  // A Map keeps the order of first insertion, so scattered pieces of one subject gather where its
  // first piece stood.
  const assuntos = new Map<string, PecaDoPainel[]>()
  for (const peca of pecas) assuntos.set(peca.secao ?? '', [...(assuntos.get(peca.secao ?? '') ?? []), peca])
  return [...assuntos].map(([nome, dele]) => ({ nome, pecas: dele }))
}

export function moverAssunto(pecas: Pecas, nome: string, passo: Passo): PecaDoPainel[] {
  const assuntos = assuntosDe(pecas)
  const lugar = assuntos.findIndex(assunto => assunto.nome === nome)
  const destino = lugar + passo
  if (lugar < 0 || !assuntos[destino]) return [...pecas]
  // The same destino works after the removal: moving A forward in A, B, C leaves B, C and inserts
  // at 1, giving B, A, C. Flattening then writes each subject as one run, even if it was
  // scattered.
  return assuntos
    .toSpliced(lugar, 1)
    .toSpliced(destino, 0, assuntos[lugar]!)
    .flatMap(assunto => assunto.pecas)
}

export const renomearAssunto = (pecas: Pecas, nome: string, novo: string): PecaDoPainel[] => {
  // Trimmed again after the cut, which may end on a space. If nothing remains, noAssunto leaves
  // the pieces without a subject.
  const limpo = novo.trim().slice(0, MAIOR_ASSUNTO).trim()
  return pecas.map(peca => ((peca.secao ?? '') === nome ? noAssunto(peca, limpo) : peca))
}

/** Um assunto para cada grupo do catálogo. */
export function separarPorAssunto(pecas: Pecas): PecaDoPainel[] {
  // The key order of GrupoDeCartoes sets the order of the subjects; within one, pieces keep their
  // relative order.
  const areas = Object.keys(GrupoDeCartoes) as AreaDoCartao[]
  const areaDe = ({ id }: PecaDoPainel) => cartaoDoCatalogo(idDoCartao(id))?.area
  return areas.flatMap(area =>
    pecas.filter(peca => areaDe(peca) === area).map(peca => noAssunto(peca, GrupoDeCartoes[area])),
  )
}

export interface ModeloDePainel {
  id: string
  nome: string
  paraQuem: string
  pecas: readonly PecaDoPainel[]
}

export type ModoDoModelo = 'substituir' | 'acrescentar'

export const aplicarModelo = (pecas: Pecas, modelo: ModeloDePainel, modo: ModoDoModelo): PecaDoPainel[] =>
  modo === 'substituir' ? [...modelo.pecas] : acrescentarPecas(pecas, modelo.pecas)

/** A peça de um cartão do catálogo, no tamanho do formato dele. */
export const pecaDoCartao = (id: string, secao?: string): PecaDoPainel[] => {
  // A list of zero or one piece, so that callers can flatMap over ids and those without a valid
  // piece vanish.
  const peca = normalizarPeca({ id, secao })
  return peca ? [peca] : []
}
