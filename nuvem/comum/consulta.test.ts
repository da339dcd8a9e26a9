import { expect, test } from 'vitest'
import { type Filtro, passaNosFiltros } from './consulta'

test('uma lista enorme confere-se com mil valores sem parar o servidor', () => {
  const dados = { lista: Array.from({ length: 400_000 }, (_, i) => i % 7) }
  const valores = Array.from({ length: 999 }, (_, i) => `x${i}`)
  const tem = (...mais: unknown[]) =>
    passaNosFiltros([['lista', 'array-contains-any', [...valores, ...mais]] satisfies Filtro], { id: 'a', dados })
  const desde = performance.now()
  expect([tem(null), tem(6)]).toEqual([false, true])
  expect(performance.now() - desde).toBeLessThan(2_000)
})

test('mapas e instantes comparam-se pelo que têm, e não pela ordem dos campos', () => {
  const dados = { lista: [{ b: 1, a: [null] }, { $i: 5 }], em: { $i: 5 } }
  const passa = (...filtro: Filtro) => passaNosFiltros([filtro], { id: 'a', dados })
  expect(passa('lista', 'array-contains-any', [{ a: [null], b: 1 }])).toBe(true)
  expect(passa('lista', 'array-contains-any', [{ a: [null] }, { $i: 6 }])).toBe(false)
  expect([passa('em', 'in', [{ $i: 5 }]), passa('em', 'not-in', [{ $i: 5 }])]).toEqual([true, false])
})
