/*
 * Following the eSocial takes a DP role; handling it also takes the right to 'editar'.
 */
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { DP } from '@/sessao/permissoes/conjuntos'

export const acompanhaOEsocial = (quem: Ator): boolean => temPapel(quem, ...DP)

export const cuidaDoEsocial = (quem: Ator): boolean => acompanhaOEsocial(quem) && atorPode(quem, 'editar')
