/*
 * Finds who may decide in an environment and who replaces whom today. Groups are read first
 * because they determine which user queries to run; the users found become `pessoas`, and the
 * substitutions are then narrowed against that map. Both the box and the decision itself use this
 * result, so they agree on the substitutes.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Grupo } from '@/sessao/tipos'
import { ondeHaQuemDecida, quemPodeDecidir, type Usuario } from '../pessoaDoAmbiente'
import { estaEmVigor, type SubstituicaoDeAprovador } from '../substituir/substituicao'
import type { Leitor } from './regrasDeHoje'

export interface Equipe {
  /** Quem pode vir a decidir alguma coisa, por uid. */
  pessoas: ReadonlyMap<string, Ator>
  /** Pelo uid de quem está fora hoje. */
  substitutos: ReadonlyMap<string, Ator>
}

/**
 * The query drops only what has ended, so substitutions still to begin also come back;
 * `estaEmVigor` has to narrow them.
 */
export const lerSubstituicoes = (t: Leitor, ambiente: string, hoje: Dia) =>
  t.buscar<SubstituicaoDeAprovador>(`orgs/${ambiente}/aprovacoes_substituicoes`, { filtros: [['fim', '>=', hoje]] })

/** Quem saiu da empresa pode ainda entrar no sistema. */
async function quemSaiu(t: Leitor, ambiente: string, pessoas: readonly Ator[], hoje: Dia): Promise<readonly Ator[]> {
  const ids = pessoas.flatMap(({ perfil }) => perfil?.funcionarioId || [])
  // With no employee ids there is nothing to look up, and the query is spared an empty 'in' list.
  if (!ids.length) return []
  const fichas = await t.buscar<Funcionario>(`orgs/${ambiente}/funcionarios`, { filtros: [[CAMPO_ID, 'in', ids]] })
  const sairam = fichas.filter(ficha => !estaAtivaEm(ficha, hoje))
  // Only a record that was found and is inactive excludes someone. A person without an employee
  // id, or whose record is not found, stays.
  return pessoas.filter(({ perfil }) => sairam.some(({ id }) => id === perfil?.funcionarioId))
}

export async function lerEquipe(t: Leitor, ambiente: string, hoje: Dia): Promise<Equipe> {
  const grupos = await t.buscar<Grupo>(`orgs/${ambiente}/grupos`)
  const usuarios = await Promise.all(
    ondeHaQuemDecida(grupos).map(f => t.buscar<Usuario>(`orgs/${ambiente}/usuarios`, { filtros: [f] })),
  )
  const pessoas = quemPodeDecidir(usuarios.flat(), grupos, ambiente)
  // Both ends must be in `pessoas`; the non-null assertion in the next step depends on it.
  const emVigor = (await lerSubstituicoes(t, ambiente, hoje)).filter(
    uma => estaEmVigor(uma, hoje) && pessoas.has(uma.deUid) && pessoas.has(uma.paraUid),
  )
  const substitutos = emVigor.map(({ deUid, paraUid }) => [deUid, pessoas.get(paraUid)!] as const)
  const sairam = await quemSaiu(t, ambiente, [...new Set(substitutos.map(([, quem]) => quem))], hoje)
  // Chains are not followed: with A replaced by B and B by C, A's substitute is B. If one person
  // has two substitutions in force, the later in the list wins.
  return { pessoas, substitutos: new Map(substitutos.filter(([, quem]) => !sairam.includes(quem))) }
}
