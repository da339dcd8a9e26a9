import type { PapelBase, PerfilDeUsuario } from '../tipos'

/** Do perfil, o que diz o que a pessoa pode, e de quem ela é; falta-lhe só se entra. */
export const O_QUE_DA_ACESSO = [
  'role',
  'permissoes',
  'permissoesModelo',
  'grupoId',
  'gruposIds',
  'funcionarioId',
  'clienteId',
  'postoId',
] as const satisfies readonly (keyof PerfilDeUsuario)[]

type EmGrupos = Pick<PerfilDeUsuario, 'grupoId' | 'gruposIds'> | null

/** Os grupos da pessoa; o primeiro é o principal. */
export function idsDosGrupos(perfil?: EmGrupos): string[] {
  const varios = perfil?.gruposIds
  if (varios?.length) return varios.filter(Boolean)
  return perfil?.grupoId ? [perfil.grupoId] : []
}

export const GRUPO_EXCLUIDO = 'Este grupo foi excluído. Escolha outro.'

/** Os grupos em que a pessoa entra. Num que já não existe ficaria sem os limites dele, a ver todas as empresas. */
export function gruposEmQueEntra(era: EmGrupos, agora: EmGrupos): string[] {
  const tinha = idsDosGrupos(era)
  return idsDosGrupos(agora).filter(id => !tinha.includes(id))
}

/** Nulo para quem está bloqueado. Perfil antigo, de antes de existirem papéis, é de colaborador. */
export const papelDoPerfil = (perfil?: Pick<PerfilDeUsuario, 'ativo' | 'role'> | null): PapelBase | null =>
  usuarioAtivo(perfil) ? (perfil!.role ?? 'Colaborador') : null

export const usuarioAtivo = (perfil?: Pick<PerfilDeUsuario, 'ativo'> | null): boolean => perfil?.ativo === true

/** Um tablet só é alguém enquanto o registro dele, na central, o tem ligado. */
export const tabletLigado = (registro: { ativo?: unknown } | null | undefined): boolean =>
  !!registro && registro.ativo !== false

/** O telefone que fica no posto: é de todos os que lá trabalham, e não tem ficha. */
export const ehContaDoPosto = (perfil?: Pick<PerfilDeUsuario, 'postoId' | 'funcionarioId'> | null): boolean =>
  !!perfil?.postoId && !perfil.funcionarioId

export const SEM_CLIENTE = 'Diga de que cliente é: sem ele a pessoa entra e não vê nada.'

interface EntradaNoPortal {
  role?: unknown
  clienteId?: unknown
}

const semCliente = ({ role, clienteId }: EntradaNoPortal): boolean => role === 'Cliente' && !clienteId

/** Quem já estava por ligar ainda se pode mudar, ou bloquear, sem o ligar. */
export const ficariaSemCliente = (era: EntradaNoPortal | null, agora: EntradaNoPortal): boolean =>
  semCliente(agora) && !(era && semCliente(era))
