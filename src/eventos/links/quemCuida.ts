import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { OPERACAO } from '@/sessao/permissoes/conjuntos'

export const cuidaDosLinks = (ator: Ator): boolean => temPapel(ator, ...OPERACAO) && atorPode(ator, 'editar')
export const QUEM_CUIDA_DOS_LINKS = 'Gerar e revogar links é da operação ou do Admin.'

const PAPEIS_QUE_VEEM = ['Admin', 'RH', 'Operacional', 'Financeiro']

/** Só o papel de base conta aqui. */
export const veOLinkDeAtualizacao = ({ role, isSuperAdmin }: Pick<Ator, 'role' | 'isSuperAdmin'>): boolean =>
  isSuperAdmin || PAPEIS_QUE_VEEM.includes(role ?? '')
export const liberaOLinkDeAtualizacao = ({ role, isSuperAdmin }: Pick<Ator, 'role' | 'isSuperAdmin'>): boolean =>
  isSuperAdmin || role === 'Admin'
