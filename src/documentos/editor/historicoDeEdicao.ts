/*
 * Keeps the undo history of a single value: editar is a pure reducer, and the hook runs it in
 * React. antes and depois are stacks with the nearest step at the end, and undo and redo carry
 * estado from one to the other. A new change empties depois. While estado is null, only definir
 * has an effect.
 */
import { useReducer } from 'react'

const PASSOS_GUARDADOS = 100
/** Mudanças do mesmo grupo que chegam antes disto são um passo só: um arrasto, uma palavra escrita. */
const JANELA_DO_GRUPO_MS = 900

export interface HistoricoDeEdicao<T> {
  estado: T | null
  antes: readonly T[]
  depois: readonly T[]
  grupo: { chave: string; em: number } | null
}

export type AcaoDeEdicao<T> =
  | { tipo: 'definir'; estado: T | null }
  | { tipo: 'mudar'; mudanca: (atual: T) => T; grupo?: string; em: number }
  | { tipo: 'desfazer' }
  | { tipo: 'refazer' }

export const historicoVazio = <T>(estado: T | null = null): HistoricoDeEdicao<T> => ({
  estado,
  antes: [],
  depois: [],
  grupo: null,
})

export function editar<T>(h: HistoricoDeEdicao<T>, acao: AcaoDeEdicao<T>): HistoricoDeEdicao<T> {
  // Setting a state from outside discards every step, both ways.
  if (acao.tipo === 'definir') return historicoVazio(acao.estado)
  const { estado, antes, depois } = h
  if (estado === null) return h
  if (acao.tipo === 'desfazer')
    return antes.length
      ? { estado: antes.at(-1)!, antes: antes.slice(0, -1), depois: [...depois, estado], grupo: null }
      : h
  if (acao.tipo === 'refazer')
    return depois.length
      ? { estado: depois.at(-1)!, antes: [...antes, estado], depois: depois.slice(0, -1), grupo: null }
      : h
  const novo = acao.mudanca(estado)
  // Compared by identity: a mudanca that alters the object in place and returns it is taken as no
  // change.
  if (novo === estado) return h
  // The time runs from the last change of the group, not the first, so a long drag remains one
  // step while its pauses last up to 900 ms. Undo and redo clear grupo, so the next change opens a
  // step.
  const continua =
    !!acao.grupo && h.grupo?.chave === acao.grupo && acao.em - h.grupo.em <= JANELA_DO_GRUPO_MS && antes.length > 0
  return {
    estado: novo,
    antes: continua ? antes : [...antes, estado].slice(-PASSOS_GUARDADOS),
    depois: [],
    grupo: acao.grupo ? { chave: acao.grupo, em: acao.em } : null,
  }
}

/** O que se desenha, com desfazer e refazer: o mesmo para modelos de documento, papéis e crachás. */
export function useHistoricoDeEdicao<T>(inicial: T | null = null) {
  const [h, agir] = useReducer(editar<T>, inicial, historicoVazio<T>)
  return {
    estado: h.estado,
    definir: (estado: T | null) => agir({ tipo: 'definir', estado }),
    mudar: (mudanca: (atual: T) => T, grupo?: string) => agir({ tipo: 'mudar', mudanca, grupo, em: Date.now() }),
    desfazer: () => agir({ tipo: 'desfazer' }),
    refazer: () => agir({ tipo: 'refazer' }),
    podeDesfazer: h.antes.length > 0,
    podeRefazer: h.depois.length > 0,
  }
}
