/*
 * Covers the sorting of rows, the limit for pinning a column and the sharing out of missing width.
 */
import { expect, test } from 'vitest'
import { colunaFicaPresa, larguraDasQueCedem, ordenarLinhas } from './tabela'

test('quem não tem valor fica no fim nas duas direções', () => {
  const linhas = [3, null, 10, undefined, Number.NaN, 2]
  expect(ordenarLinhas(linhas, n => n).slice(0, 3)).toEqual([2, 3, 10])
  expect(ordenarLinhas(linhas, n => n, 'decrescente').slice(0, 3)).toEqual([10, 3, 2])
  expect(ordenarLinhas(['b', '', 'Á', 'a'], t => t, 'decrescente')).toEqual(['b', 'Á', 'a', ''])
})

// The limit is 35% of the table, inclusive. A width of 0 or NaN counts as not measured, and the
// column stays pinned.
test.each([
  [35, 100, true],
  [50, 100, false],
  [0, 100, true],
  [50, Number.NaN, true],
])('coluna de %s numa tabela de %s fica presa: %s', (coluna, tabela, presa) =>
  expect(colunaFicaPresa(coluna, tabela)).toBe(presa),
)

test('o que falta de espaço sai pelos pesos, e quem chega ao mínimo passa a conta adiante', () => {
  const colunas = [
    { largura: 200, peso: 1, minimoPx: 180 },
    { largura: 300, peso: 1, minimoPx: 100 },
  ]
  expect(larguraDasQueCedem(colunas, 30)).toEqual([185, 285])
  // Equal weights ask 50 of each, but the first can give 20 before its minimum; the other 30 come
  // from the second: 300 - 50 - 30 = 220.
  expect(larguraDasQueCedem(colunas, 100)).toEqual([180, 220])
  expect(larguraDasQueCedem(colunas, 900)).toEqual([180, 100])
})
