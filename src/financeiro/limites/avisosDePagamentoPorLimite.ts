import type { Despesa } from '../despesa'

/** Por id da conta, por que ela precisa de aprovação. Ainda não há limites de gasto: nenhuma precisa. */
export const avisosDePagamentoPorLimite = (_dados: { despesas: readonly Despesa[] }): Map<string, string> => new Map()
