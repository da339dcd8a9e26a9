/*
 * Answers whether someone holds at least one of two month-closing rights, billing's or finance's.
 */
import { fechaOMes } from '@/faturamento/direitos'
import { fechaOFinanceiro } from '@/financeiro/fechamento/fechamentoDoMes'
import type { Ator } from '@/sessao/permissoes/ator'

export const fechaAlgumMes = (quem: Ator): boolean => fechaOMes(quem) || fechaOFinanceiro(quem)
