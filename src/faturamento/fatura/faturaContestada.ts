/*
 * Disputed means still open, with a dispute not yet marked as resolved.
 */
import { faturaEmAberto } from '@/data/empresa/faturas'
import type { Fatura } from '../tipos'

export const faturaContestada = (fatura: Fatura): boolean =>
  faturaEmAberto(fatura) && !!fatura.contestacao && !fatura.contestacao.resolvidaEm
