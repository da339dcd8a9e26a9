/*
 * Sorts job titles and CNAE codes into the few service families that the tax rules distinguish.
 */
import { normalizarTexto, soDigitos } from '@/data/texto/basico'

/** Na ordem em que uma família manda numa proposta que tem várias. */
export const ROTULO_DA_FAMILIA = {
  vigilancia: 'vigilância',
  limpeza: 'limpeza',
  portaria: 'portaria',
  outro: 'demais funções',
} as const

export type FamiliaDoCargo = keyof typeof ROTULO_DA_FAMILIA

/**
 * The first match wins, so 'zelador e faxineiro' is portaria, not limpeza. Patterns are lowercase
 * and unaccented because they run on normalizarTexto's output.
 */
const CARGOS: readonly (readonly [FamiliaDoCargo, RegExp])[] = [
  ['vigilancia', /\bvigilante\b|seguranca patrimonial|\bvigilancia\b/],
  ['portaria', /porteir|zelador|recepcion|controlador de acesso/],
  ['limpeza', /servicos gerais|\basg\b|limpeza|conservacao|servente|faxin|jardin|copeir/],
]

export const familiaDoCargo = (cargo: unknown): FamiliaDoCargo =>
  CARGOS.find(([, padrao]) => padrao.test(normalizarTexto(cargo)))?.[0] ?? 'outro'

export function familiaDoCnae(cnae: unknown): 'vigilancia' | 'limpeza' | null {
  // Punctuation goes first, then the four-digit class is kept: '8011-1/01' gives '8011'.
  const classe = soDigitos(cnae).slice(0, 4)
  if (['8011', '8012', '8020'].includes(classe)) return 'vigilancia'
  return ['8111', '8121', '8122', '8129'].includes(classe) ? 'limpeza' : null
}
