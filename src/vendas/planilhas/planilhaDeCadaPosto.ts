/*
 * Picks one cost sheet for each posto, so that callers can sum postos without counting two
 * proposals for the same one.
 */
import type { PlanilhaDeCusto } from './tipos'

const PESO_DO_STATUS: Record<string, number> = { Aprovada: 3, Enviada: 2, Rascunho: 1 }

/** A mais firme de cada posto. */
export function planilhaDeCadaPosto(planilhas: readonly PlanilhaDeCusto[]): Map<string, PlanilhaDeCusto> {
  const peso = ({ status }: PlanilhaDeCusto) => PESO_DO_STATUS[status] ?? 0
  const escolhidas = new Map<string, PlanilhaDeCusto>()
  for (const planilha of planilhas) {
    if (!planilha.postoId) continue
    const atual = escolhidas.get(planilha.postoId)
    // Strictly greater, so between two of equal weight the first in the list stays.
    if (!atual || peso(planilha) > peso(atual)) escolhidas.set(planilha.postoId, planilha)
  }
  return escolhidas
}
