/*
 * Exercises the pure functions of geometry and history, with no screen involved. Several cases
 * come in pairs, one value just inside a limit and another just outside it. Elements with a shape
 * are made by el, and area is the band they lie on.
 */
import { describe, expect, test } from 'vitest'
import {
  alinharElementos,
  distribuirElementos,
  type ElementoNaFaixa,
  elementoNoPonto,
  encaixeNasGuias,
  ordenarCamadas,
  redimensionar,
} from './geometria'
import { editar, historicoVazio } from './historicoDeEdicao'

const area = { w: 1000, h: 300 }
/**
 * mais is spread last, so it can replace any default.
 */
const el = (id: string, x: number, y: number, w: number, h: number, mais: Partial<ElementoNaFaixa> = {}) => ({
  id,
  x,
  y,
  w,
  h,
  tipo: 'forma',
  rot: 0,
  travado: false,
  ...mais,
})

describe('apontar', () => {
  test.each([
    ['o da frente', [el('a', 0, 0, 100, 100), el('b', 50, 50, 100, 100)], 60, 60, 'b'],
    ['a linha fina, 23 acima', [el('l', 0, 100, 100, 4, { tipo: 'linha' })], 50, 77, 'l'],
    ['nada, 26 acima dela', [el('l', 0, 100, 100, 4, { tipo: 'linha' })], 50, 74, undefined],
    ['o girado, onde se vê', [el('g', 0, 40, 100, 20, { rot: 90 })], 50, 5, 'g'],
    ['nada, onde o girado não está', [el('g', 0, 40, 100, 20, { rot: 90 })], 5, 50, undefined],
  ])('acha %s', (_, elementos, x, y, id) => expect(elementoNoPonto(elementos, x, y)?.id).toBe(id))
})

test('encaixa no mais próximo, e mostra todas as guias que coincidem', () => {
  // The middle of the box is at 498, 2 short of the band's middle; its left edge is 3 away from
  // the neighbour's right edge at 450. The shorter distance wins.
  const caixa = { x: 453, y: 100, w: 90, h: 20 }
  const outro = el('o', 350, 0, 100, 20)
  const { dx, guias } = encaixeNasGuias(caixa, [outro], area, 4)
  expect(dx).toBe(2)
  expect(guias.filter(g => g.eixo === 'v')).toMatchObject([{ pos: 500, centro: true }])
  // The threshold is inclusive: 4 away still snaps, 4.5 does not.
  expect(encaixeNasGuias({ x: 4, y: 90, w: 31, h: 33 }, [], area, 4).dx).toBe(-4)
  expect(encaixeNasGuias({ x: 4.5, y: 90, w: 31, h: 33 }, [], area, 4).dx).toBe(0)
})

test('alinha um com a faixa, e dois entre si; o travado fica, mas conta', () => {
  const a = el('a', 10, 0, 100, 10)
  const b = el('b', 300, 0, 50, 10, { travado: true })
  expect(alinharElementos([a, b], ['a'], 'direita', area)[0]!.x).toBe(900)
  // The common box runs from 10 to 350, its right side given by the locked element, so the other
  // goes to 350 - 100 = 250.
  expect(alinharElementos([a, b], ['a', 'b'], 'direita', area).map(e => e.x)).toEqual([250, 300])
})

test('distribui com vãos iguais, também quando se sobrepõem', () => {
  // The span is 150 and the widths add up to 300, so each gap is (150 - 300) / 2 = -75.
  const tres = [el('a', 0, 0, 100, 10), el('b', 20, 0, 100, 10), el('c', 50, 0, 100, 10)]
  expect(distribuirElementos(tres, ['a', 'b', 'c'], 'h').map(e => e.x)).toEqual([0, 25, 50])
  expect(distribuirElementos(tres, ['a', 'b'], 'h')).toEqual(tres)
})

// Letters run from back to front. Chosen neighbours move as a block, and those already in front
// stay.
test.each([
  ['subir', ['b', 'c'], 'adbc'],
  ['subir', ['c', 'd'], 'abcd'],
  ['descer', ['b', 'c'], 'bcad'],
  ['frente', ['a'], 'bcda'],
  ['tras', ['c'], 'cabd'],
] as const)('%s %j', (modo, ids, ordem) => {
  const elementos = [...'abcd'].map(id => ({ id }))
  expect(
    ordenarCamadas(elementos, ids, modo)
      .map(e => e.id)
      .join(''),
  ).toBe(ordem)
})

// In the first case the width would be 50 - 60 = -10; it stops at 10, and x becomes 40 so that the
// right edge stays at 50. In the others the width grows by 1.5 and leads the height.
test.each([
  ['w', 60, 0, false, { x: 40, y: 0, w: 10, h: 100 }, 50],
  ['se', 100, 10, true, { x: 0, y: 0, w: 300, h: 150 }, 200],
  ['nw', -100, 0, true, { x: -100, y: -50, w: 300, h: 150 }, 200],
] as const)('a alça %s', (alca, dx, dy, proporcional, caixa, w) =>
  expect(redimensionar({ x: 0, y: 0, w, h: 100 }, alca, dx, dy, proporcional)).toEqual(caixa),
)

test('um arrasto se desfaz de uma vez; a pausa começa outro passo', () => {
  let h = historicoVazio(0)
  const somar = (n: number, em: number, grupo?: string) => {
    h = editar(h, { tipo: 'mudar', mudanca: v => v + n, em, grupo })
  }
  // The second call joins the first; the third comes 4900 ms later and opens a step. Adding 0
  // returns the same number, so it leaves no step.
  somar(1, 0, 'mover-a')
  somar(1, 100, 'mover-a')
  somar(1, 5000, 'mover-a')
  somar(0, 5001)
  expect([h.estado, h.antes]).toEqual([3, [0, 2]])
  h = editar(editar(h, { tipo: 'desfazer' }), { tipo: 'desfazer' })
  expect([h.estado, editar(h, { tipo: 'refazer' }).estado]).toEqual([0, 2])
})
