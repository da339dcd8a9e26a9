import type { Ator } from '@/sessao/permissoes/ator'

/** A conta é de contador, ainda que nenhum cliente a tenha admitido. */
export const ehContador = ({ tipo }: Ator): boolean => tipo === 'contador'

export const ehContadorAdmitido = ({ vinculo }: Ator): boolean => vinculo !== undefined

export const ehContadorResponsavel = ({ vinculo }: Ator): boolean => vinculo?.perfil === 'responsavel'

/** O suporte da plataforma vale por Admin no resto do sistema, mas aqui só olha. */
export const ehAdminDoAmbiente = ({ role }: Ator): boolean => role === 'Admin'
