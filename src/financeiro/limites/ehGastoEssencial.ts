/*
 * Decides whether an expense is essential, by origin, by category id or by words in the category's
 * name; one match is enough. The text test is the last resort, for categories whose id is not in
 * the set.
 */
import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'

const CATEGORIAS_ESSENCIAIS = new Set([
  'cus-salario',
  'cus-encargos',
  'cus-provisoes',
  'cus-vt',
  'cus-vr',
  'cus-saude',
  'des-admin',
  'des-tributos',
  'des-utilidades',
  'des-bancarias',
])

// `\b` não conhece as letras acentuadas.
const palavra = (formas: string) => `(?:^|[^\\p{L}\\d])(?:${formas})(?![\\p{L}\\d])`

/**
 * Long stems may match inside a word, but short ones such as "pis" and "luz" must stand alone, or
 * "Piso" and "luzes" would count.
 */
const NOME_ESSENCIAL = new RegExp(
  [
    'sal[aá]ri|encarg|fgts|inss|irrf|\\b13|d[eé]cimo|f[eé]rias|rescis|provis|vale[\\s-]*(?:transp|refei|alim)',
    'assist[eê]ncia m[eé]d|plano de sa[uú]de|tribut|imposto|cofins|energia|[aá]gua|tarifa|pr[oó]-?labore',
    palavra('vt|vr|iss|pis|luz'),
  ].join('|'),
  'iu',
)

/** Salário, imposto e conta de luz não esperam por um limite. */
export const ehGastoEssencial = (
  { origem, categoriaId = '', categoria = '' }: Pick<Despesa, 'origem' | 'categoriaId' | 'categoria'>,
  nomeDaCategoria = '',
): boolean =>
  origem === ORIGEM_DA_PONTE ||
  CATEGORIAS_ESSENCIAIS.has(categoriaId) ||
  NOME_ESSENCIAL.test(`${nomeDaCategoria} ${categoria}`)
