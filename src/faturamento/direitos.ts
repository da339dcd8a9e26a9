import { type Ator, temPapel } from '@/sessao/permissoes/ator'

export const cuidaDoFaturamento = (quem: Ator): boolean => temPapel(quem, 'Admin', 'Financeiro')

/** Um papel extra não conta. */
export const ehAdminDoFaturamento = (quem: Ator): boolean => quem.role === 'Admin' || quem.isSuperAdmin
