/*
 * Tells whether an invoice has a dispute with no resolution recorded.
 */
import type { Fatura } from '../tipos'

export const faturaContestada = ({ contestacao }: Pick<Fatura, 'contestacao'>): boolean =>
  !!contestacao && !contestacao.resolvidaEm
