/*
 * Decides who may handle purchases and who may post the bill of a delivery, which takes both
 * financial access and the right to insert.
 */
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { temAcessoAoFinanceiro } from '@/sessao/permissoes/direitos'
import { ehDoFinanceiro } from '../direitos'

export const cuidaDasCompras = (quem: Ator): boolean => ehDoFinanceiro(quem) || temPapel(quem, 'Suprimentos')

export const lancaAContaDaCompra = (quem: Ator): boolean =>
  temAcessoAoFinanceiro(quem.role, quem.permissoes, quem.isSuperAdmin) && atorPode(quem, 'inserir')
