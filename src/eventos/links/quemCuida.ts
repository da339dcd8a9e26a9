/*
 * Decides from the actor alone who manages the event links, and who sees or releases a provider's
 * update link.
 */
import { type Ator, atorPode } from '@/sessao/permissoes/ator'

export const cuidaDosLinks = (ator: Ator): boolean => atorPode(ator, 'eventosLinksGerir')
export const QUEM_CUIDA_DOS_LINKS =
  'Quem gera e revoga é o Admin, ou quem recebeu a permissão de gerir os links de eventos.'

const PAPEIS_QUE_VEEM = ['Admin', 'RH', 'Operacional', 'Financeiro']

/** Só o papel de base conta aqui. */
export const veOLinkDeAtualizacao = ({ role, isSuperAdmin }: Pick<Ator, 'role' | 'isSuperAdmin'>): boolean =>
  isSuperAdmin || PAPEIS_QUE_VEEM.includes(role ?? '')
/**
 * Narrower than seeing: RH, for one, passes veOLinkDeAtualizacao but is stopped here.
 */
export const liberaOLinkDeAtualizacao = ({ role, isSuperAdmin }: Pick<Ator, 'role' | 'isSuperAdmin'>): boolean =>
  isSuperAdmin || role === 'Admin'
