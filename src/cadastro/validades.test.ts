/*
 * Checks the expiry status at its boundary days, and the guard test on job names.
 */
import { expect, test } from 'vitest'
import { ehVigilante, situacaoDaValidade } from './validades'

// With the default 30 days of warning, 10 March reaches 9 April, the last "vencendo" day;
// timestamps count by their first ten characters.
test.each([
  ['2026-03-09', 'vencido'],
  ['2026-03-10', 'vencendo'],
  ['2026-04-09', 'vencendo'],
  ['2026-04-10', 'ok'],
  ['2026-03-10T12:00:00Z', 'vencendo'],
  ['  ', 'sem-data'],
  [undefined, 'sem-data'],
])('em 10/03/2026, a validade %s está %s', (validade, situacao) =>
  expect(situacaoDaValidade(validade, '2026-03-10')).toBe(situacao),
)

test.each([
  [{ funcao: 'Vigilante Líder' }, true],
  [{ funcoes: ['Recepção', 'VIGILANTE DE EVENTOS'] }, true],
  [{ funcao: 'Porteiro', funcoes: null }, false],
])('%j é vigilante: %s', (pessoa, sim) => expect(ehVigilante(pessoa)).toBe(sim))
