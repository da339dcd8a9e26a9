/*
 * Applies single writes to plain documents at a fixed time of 0 and checks the result, the
 * untouched input and the processor time spent.
 */
import { expect, test } from 'vitest'
import { processadorDaLinha } from '../../ferramentas/base/processadorDaLinha'
import { aplicarEscrita } from './escrita'
import type { DadosCrus } from './valores'

const atualizar = (antes: DadosCrus, dados: DadosCrus) =>
  aplicarEscrita(antes, { op: 'atualizar', caminho: 'notas/n', dados }, 0)

test('os campos com pontos valem em ordem, sem mexer no documento de antes', () => {
  const antes = { a: { b: 1, c: 2 }, quando: { $i: 5 } }
  // Entries apply in sequence: `a.b` becomes 1 + 1 = 2, `quando.x` replaces the instant because an
  // instant is not a map to descend into, and `n.q` extends the `n` set just before it.
  const dados = { 'a.b': { $m: 'somar', v: 1 }, 'a.c': { $m: 'apagar' }, 'quando.x': 1, n: { p: 1 }, 'n.q': 2 }
  expect(atualizar(antes, dados)).toEqual({ a: { b: 2 }, quando: { x: 1 }, n: { p: 1, q: 2 } })
  expect([antes, dados.n]).toEqual([{ a: { b: 1, c: 2 }, quando: { $i: 5 } }, { p: 1 }])
})

test('a troca só vale sobre o valor que esperava, venha ele do banco em que ordem vier', () => {
  const dados = { 'a.lista': { $m: 'trocar', de: [{ x: 1, y: { $i: 5 } }], v: ['nova'] } }
  expect(atualizar({ a: { lista: [{ y: { $i: 5 }, x: 1 }] } }, dados)).toEqual({ a: { lista: ['nova'] } })
  expect(() => atualizar({ a: { lista: [] } }, dados)).toThrow('Outra pessoa mudou a mesma lista')
  // A missing field counts as null, so a swap expecting null can create the list.
  expect(atualizar({}, { lista: { $m: 'trocar', de: null, v: [1] } })).toEqual({ lista: [1] })
})

test('milhares de campos de uma vez não param o servidor', () => {
  const dados = Object.fromEntries(Array.from({ length: 16_000 }, (_, n) => [n % 2 ? `c${n}` : `mapa.c${n}`, n]))
  const inicio = processadorDaLinha()
  // The 8,000 odd numbers become top-level fields and the 8,000 even ones share `mapa`, giving
  // 8,001 keys. Copying `mapa` for every field would make the cost quadratic.
  expect(Object.keys(atualizar({}, dados)!)).toHaveLength(8_001)
  expect(processadorDaLinha() - inicio).toBeLessThan(2_000)
})
