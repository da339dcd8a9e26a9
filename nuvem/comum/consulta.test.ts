/*
 * Exercises the query rules on plain data, with no database: filters run directly against
 * in-memory documents, and whole queries go through the check that a page's question must pass.
 * One test also bounds the thread's processor time, since matching blocks everything else.
 */
import { expect, test } from 'vitest'
import { processadorDaLinha } from '../../ferramentas/base/processadorDaLinha'
import { conferirConsulta, type Filtro, passaNosFiltros } from './consulta'

test('uma lista enorme confere-se com mil valores sem parar o servidor', () => {
  const dados = { lista: Array.from({ length: 400_000 }, (_, i) => i % 7) }
  const valores = Array.from({ length: 999 }, (_, i) => `x${i}`)
  // Each call builds a new list, so the lookup set, cached per list, is built again. With 999
  // texts plus one extra the filter holds exactly the 1,000 values allowed; pairwise matching
  // would take 400 million comparisons.
  const tem = (...mais: unknown[]) =>
    passaNosFiltros([['lista', 'array-contains-any', [...valores, ...mais]] satisfies Filtro], { id: 'a', dados })
  const desde = processadorDaLinha()
  // No item is null, so the first call walks all 400,000 items; 6 is found at index 6.
  expect([tem(null), tem(6)]).toEqual([false, true])
  expect(processadorDaLinha() - desde).toBeLessThan(2_000)
})

test('mapas e instantes comparam-se pelo que têm, e não pela ordem dos campos', () => {
  const dados = { lista: [{ b: 1, a: [null] }, { $i: 5 }], em: { $i: 5 } }
  const passa = (...filtro: Filtro) => passaNosFiltros([filtro], { id: 'a', dados })
  expect(passa('lista', 'array-contains-any', [{ a: [null], b: 1 }])).toBe(true)
  // A map missing a field is a different map, and instants match only on the same number.
  expect(passa('lista', 'array-contains-any', [{ a: [null] }, { $i: 6 }])).toBe(false)
  expect([passa('em', 'in', [{ $i: 5 }]), passa('em', 'not-in', [{ $i: 5 }])]).toEqual([true, false])
})

test.each<[string, unknown[], object?]>([
  ['um mapa', ['a', '==', { b: 1 }]],
  ['uma lista', ['a', 'array-contains', [1]]],
  ['um mapa numa lista de valores', ['a', 'in', [1, { b: 1 }]]],
  ['uma lista numa das pontas', ['a', 'not-between', [1, []]]],
  ['um caminho com partes demais', [Array(21).fill('a').join('.'), '==', 1]],
  ['um caminho comprido demais', [`a.${'b'.repeat(1_500)}`, '==', 1]],
  ['um mapa no ponto de partida', ['a', '==', 1], { depoisDe: { valores: [{ b: 1 }], id: 'x' } }],
])('uma página não pergunta por %s', (_, filtro, mais) => {
  // The order has one field, so a starting point with one value passes the length check and is
  // refused for the map itself.
  const consulta = { colecao: 'orgs/a/x', filtros: [filtro], ordem: [['c', 'asc']], ...mais }
  expect(() => conferirConsulta(consulta)).toThrow('Consulta inválida')
})

test('pergunta por textos, números, instantes e nada, e por dentro de mapas', () => {
  const valores = ['x', 1, true, { $i: 5 }, null]
  const filtros = [
    ['a.b', 'in', valores],
    ['c', '>=', { $i: 5 }],
  ]
  const consulta = { colecao: 'orgs/a/x', filtros, ordem: [['c', 'asc']], depoisDe: { valores: [{ $i: 5 }], id: 'x' } }
  expect(conferirConsulta(consulta)).toEqual(consulta)
})
