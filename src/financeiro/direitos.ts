/*
 * Finance permission checks: a DINHEIRO role is required first, then the right to edit for
 * expenses or to insert for reports.
 */
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { DINHEIRO } from '@/sessao/permissoes/conjuntos'

export const ehDoFinanceiro = (quem: Ator): boolean => temPapel(quem, ...DINHEIRO)

export const lancaDespesas = (quem: Ator): boolean => ehDoFinanceiro(quem) && atorPode(quem, 'editar')

export const mandaRelatorios = (quem: Ator): boolean => ehDoFinanceiro(quem) && atorPode(quem, 'inserir')
