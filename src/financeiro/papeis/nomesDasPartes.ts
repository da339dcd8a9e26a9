import { ratearContasDeBeneficio } from '@/beneficios/pagar/rateioDoBeneficio'
import type { Despesa } from '@/data/lancamentos/despesa'

/** Um pedido de vales pode ser de todos os postos da empresa, e não caberia na linha. */
const NOMES_A_VISTA = 5

/** Uma conta dividida diz os nomes das partes. */
export function nomesDasPartes(despesa: Despesa, nomeDe: (parte: Despesa) => string | undefined): string {
  const nomes = [...new Set(ratearContasDeBeneficio([despesa]).despesas.map(nomeDe))].filter(Boolean)
  const resto = nomes.length - NOMES_A_VISTA
  return nomes.slice(0, NOMES_A_VISTA).join(', ') + (resto > 0 ? ` e mais ${resto}` : '')
}
