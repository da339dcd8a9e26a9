import type { Filtro } from '@nuvem/comum/consulta'
import { type Ator, montarAtor } from '@/sessao/permissoes/ator'
import { papeisDaEquipe, papelSuprimentos } from '@/sessao/permissoes/papeis'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'

export type Usuario = PerfilDeUsuario & { id: string }

/** Um usuário como as regras de acesso o veriam, se fosse ele a pedir. */
export const pessoaDoAmbiente = (perfil: Usuario, grupos: readonly Grupo[], orgId: string): Ator =>
  montarAtor({
    conta: { uid: perfil.id, email: perfil.email ?? null, tipo: 'pessoa', daEquipe: false, funcionarioId: null },
    orgId,
    perfil,
    grupos,
  })

/** As leituras que, juntas, trazem quem decide. Os colaboradores são milhares: deles só se lê quem cuida das compras. */
export function ondeHaQuemDecida(grupos: readonly Grupo[]): [doPapel: Filtro, doExtra: Filtro, doGrupo: Filtro] {
  const deCompras = grupos.filter(({ permissoes }) => permissoes?.papeisExtras?.includes(papelSuprimentos))
  return [
    ['role', 'in', papeisDaEquipe],
    ['permissoes.papeisExtras', 'array-contains', papelSuprimentos],
    ['gruposIds', 'array-contains-any', deCompras.map(({ id }) => id)],
  ]
}

/** Quem pode vir a decidir alguma coisa, por uid. */
export function quemPodeDecidir(
  usuarios: readonly Usuario[],
  grupos: readonly Grupo[],
  orgId: string,
): ReadonlyMap<string, Ator> {
  const ativos = usuarios.filter(({ ativo }) => ativo === true).map(um => pessoaDoAmbiente(um, grupos, orgId))
  return new Map(ativos.flatMap(um => (um.soOlha ? [] : [[um.uid, um] as const])))
}
