/*
 * Gives the rules of the lotação quick lookups over the lists of escalas, people, postos and
 * clients. montarCadastros indexes the lists once and returns them together with functions that
 * read those indexes, so new lists need a new call.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { ContextoDaMudanca } from '../conferir/liberacoes'
import type { Lotacao, Posto } from '../tipos'

export interface ListasDosCadastros {
  escalas: readonly Lotacao[]
  pessoas: readonly Funcionario[]
  postos: readonly Posto[]
  clientes: readonly { id: string; nome?: string }[]
}

/** O que as regras da lotação consultam, já achável por id. */
export interface Cadastros extends ListasDosCadastros {
  pessoaDe: (id: string) => Funcionario | undefined
  postoDe: (id: string) => Posto | undefined
  nomeDoPosto: (id: string) => string | undefined
  lotacoesDe: (funcionarioId: string) => readonly Lotacao[]
  contextoDe: (postoId: string) => ContextoDaMudanca
}

export function montarCadastros(listas: ListasDosCadastros): Cadastros {
  const pessoas = mapaPorId(listas.pessoas)
  const postos = mapaPorId(listas.postos)
  const clientes = mapaPorId(listas.clientes)
  const porPessoa = agruparPor(listas.escalas, ({ funcionarioId }) => funcionarioId)
  return {
    ...listas,
    pessoaDe: id => pessoas.get(id),
    postoDe: id => postos.get(id),
    nomeDoPosto: id => postos.get(id)?.nome,
    // Somebody without any lotação gets an empty list, so callers can go through it without a
    // check.
    lotacoesDe: id => porPessoa.get(id) ?? [],
    contextoDe(postoId) {
      // An unknown posto still gives a context, with no names and a blank clienteId, instead of
      // failing. A posto without a client gets the same blank id.
      const { nome, clienteId = '' } = postos.get(postoId) ?? {}
      return { postoId, postoNome: nome, clienteId, clienteNome: clientes.get(clienteId)?.nome }
    },
  }
}

/**
 * The name in the register wins over the copy in the lotação, which serves when the person is no
 * longer found. Using || also passes over blank names, so the answer is a real name or undefined
 * and callers can add their own fallback.
 */
export const nomeNaLotacao = (lotacao: Lotacao, { pessoaDe }: Pick<Cadastros, 'pessoaDe'>): string | undefined =>
  pessoaDe(lotacao.funcionarioId)?.nome || lotacao.funcionarioNome || undefined
