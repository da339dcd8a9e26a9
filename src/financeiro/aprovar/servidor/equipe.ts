import type { Filtro } from '@nuvem/comum/consulta'
import type { Dia } from '@/data/calendario/dias'
import type { Ator } from '@/sessao/permissoes/ator'
import { papeisDaEquipe, papelSuprimentos } from '@/sessao/permissoes/papeis'
import type { Grupo } from '@/sessao/tipos'
import { pessoaDoAmbiente, type Usuario } from '../pessoaDoAmbiente'
import { estaEmVigor, type SubstituicaoDeAprovador } from '../substituir/substituicao'
import type { Leitor } from './regrasDeHoje'

export interface Equipe {
  /** Quem pode vir a decidir alguma coisa, por uid. */
  pessoas: ReadonlyMap<string, Ator>
  /** Pelo uid de quem está fora hoje. */
  substitutos: ReadonlyMap<string, Ator>
}

export const lerSubstituicoes = (t: Leitor, ambiente: string, hoje: Dia) =>
  t.buscar<SubstituicaoDeAprovador>(`orgs/${ambiente}/aprovacoes_substituicoes`, { filtros: [['fim', '>=', hoje]] })

export async function lerEquipe(t: Leitor, ambiente: string, hoje: Dia): Promise<Equipe> {
  const grupos = await t.buscar<Grupo>(`orgs/${ambiente}/grupos`)
  const deCompras = grupos.filter(grupo => grupo.permissoes?.papeisExtras?.includes(papelSuprimentos))
  // Os colaboradores são milhares: deles só se lê quem cuida das compras.
  const filtros: Filtro[] = [
    ['role', 'in', papeisDaEquipe],
    ['permissoes.papeisExtras', 'array-contains', papelSuprimentos],
    ...deCompras.map(({ id }): Filtro => ['grupoId', '==', id]),
  ]
  const usuarios = await Promise.all(filtros.map(f => t.buscar<Usuario>(`orgs/${ambiente}/usuarios`, { filtros: [f] })))
  const ativos = usuarios.flat().filter(({ ativo }) => ativo === true)
  const pessoas = new Map(
    ativos.map(um => pessoaDoAmbiente(um, grupos, ambiente)).flatMap(um => (um.soOlha ? [] : [[um.uid, um] as const])),
  )
  const emVigor = (await lerSubstituicoes(t, ambiente, hoje)).filter(
    uma => estaEmVigor(uma, hoje) && pessoas.has(uma.deUid) && pessoas.has(uma.paraUid),
  )
  return { pessoas, substitutos: new Map(emVigor.map(({ deUid, paraUid }) => [deUid, pessoas.get(paraUid)!])) }
}
