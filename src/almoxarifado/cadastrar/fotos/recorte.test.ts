/*
 * Checks the crop arithmetic on plain sizes, without a canvas: which rectangle a corte gives, and
 * how a drag moves it and stops at the edge.
 */
import { expect, test } from 'vitest'
import { arrastarCorte, CORTE_INTEIRO, retanguloDoCorte } from './recorte'

const FOTO = { largura: 400, altura: 200 }

test.each([
  ['inteira', CORTE_INTEIRO, { x: 0, y: 0, largura: 400, altura: 200 }],
  ['girada', { ...CORTE_INTEIRO, giro: 90 }, { x: 0, y: 0, largura: 200, altura: 400 }],
  ['quadrada', { ...CORTE_INTEIRO, proporcao: 'quadrada' as const }, { x: 100, y: 0, largura: 200, altura: 200 }],
  [
    'aproximada num canto',
    { ...CORTE_INTEIRO, proporcao: 'quadrada' as const, zoom: 2, cx: 1, cy: 0 },
    { x: 300, y: 0, largura: 100, altura: 100 },
  ],
])('o pedaço de uma foto %s', (_, corte, pedaco) => expect(retanguloDoCorte(FOTO, corte)).toEqual(pedaco))

test('arrastar a foto para a direita mostra o que está à esquerda, sem sair dela', () => {
  const corte = { ...CORTE_INTEIRO, proporcao: 'quadrada' as const }
  // The square starts at x 100 with side 200; 0.25 of it is 50, so x falls to 50. Downwards there
  // is no slack, and y stays at 0.
  const movido = arrastarCorte(FOTO, corte, 0.25, 0.5)
  expect(retanguloDoCorte(FOTO, movido)).toMatchObject({ x: 50, y: 0 })
  // Quem arrasta além da borda volta na primeira puxada.
  const naBorda = arrastarCorte(FOTO, corte, 9, 0)
  // naBorda stopped at x 0, so -0.1 of 200 gives 20 at once.
  expect(retanguloDoCorte(FOTO, arrastarCorte(FOTO, naBorda, -0.1, 0)).x).toBeCloseTo(20)
})
