import type { PerfilDeUsuario } from '../tipos'

/** Os grupos da pessoa; o primeiro é o principal. */
export function idsDosGrupos(perfil?: Pick<PerfilDeUsuario, 'grupoId' | 'gruposIds'> | null): string[] {
  const varios = perfil?.gruposIds
  if (varios?.length) return varios.filter(Boolean)
  return perfil?.grupoId ? [perfil.grupoId] : []
}

export const usuarioAtivo = (perfil?: Pick<PerfilDeUsuario, 'ativo'> | null): boolean => perfil?.ativo === true
