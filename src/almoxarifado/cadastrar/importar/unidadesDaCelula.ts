import type { Celula } from '@/data/planilha/celula'

// "1.000" tanto pode ser mil como um.
const INTEIRO = /^(\d+)(?:[.,]0{1,2})?\s*(?:un|und|unid|unidades?|p[cç]s?)?\.?$/i

/** Quantos bens a célula diz; vazia, é um só. Nulo para o que não são unidades inteiras. */
export function unidadesDaCelula(celula: Celula): number | null {
  const texto = String(celula).trim()
  if (!texto) return 1
  const unidades = Number(INTEIRO.exec(texto)?.[1] ?? 0)
  return unidades > 0 ? unidades : null
}
