/*
 * Narrows a list of records to the prestadores who can go into a group, counting what is dropped
 * at each step.
 */
import { celularValido } from '../../conversas/telefone'

interface PrestadorDaLista {
  id: string
  origem?: string
  status?: string
  telefone?: string
}

/** Quem, de uma lista já filtrada do cadastro de prestadores, pode ir para um grupo. */
export function publicoDePrestadores(lista: readonly PrestadorDaLista[] | null | undefined) {
  // The first record of a repeated id wins, and records without id are in none of the counts.
  const porId = new Map<string, PrestadorDaLista>()
  for (const item of lista ?? []) if (item?.id && !porId.has(item.id)) porId.set(item.id, item)
  const todos = [...porId.values()]
  const prestadores = todos.filter(({ origem }) => origem === 'prestador')
  // Works by exclusion, so a missing status counts as active.
  const ativos = prestadores.filter(({ status }) => status !== 'Bloqueado' && status !== 'Inativo')
  const comTelefone = ativos.filter(({ telefone }) => celularValido(telefone)).length
  // Someone without a valid mobile stays in ids and is merely counted apart.
  return {
    ids: ativos.map(({ id }) => id),
    comTelefone,
    semTelefone: ativos.length - comTelefone,
    descartadosColaboradores: todos.length - prestadores.length,
    descartadosInativos: prestadores.length - ativos.length,
  }
}
