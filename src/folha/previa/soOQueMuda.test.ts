/*
 * Reduces a record to what differs from a common one, passes the result through JSON and checks
 * that the whole record comes back.
 */
import { expect, test } from 'vitest'
import { comOQueEComum, soOQueMuda } from './soOQueMuda'

const comum = { conta: { total: 5, dias: [], aviso: null, ferias: { dias: [1, 2], aviso: 'a' } } }

test.each([
  ['igual', { total: 5, dias: [], aviso: null, ferias: { dias: [1, 2], aviso: 'a' } }, {}],
  ['outro valor', { ...comum.conta, total: 6 }, { conta: { total: [6] } }],
  ['uma lista noutra', { ...comum.conta, dias: [[3]] }, { conta: { dias: [[[3]]] } }],
  [
    'outro valor mais dentro',
    { ...comum.conta, ferias: { dias: [1], aviso: 'a' } },
    { conta: { ferias: { dias: [[1]] } } },
  ],
  ['nada onde havia um objeto', { ...comum.conta, ferias: null }, { conta: { ferias: [null] } }],
  ['um objeto onde não havia nada', { ...comum.conta, aviso: { a: 1 } }, { conta: { aviso: [{ a: 1 }] } }],
  ['um campo a menos', { total: 5, dias: [], aviso: null }, undefined],
  ['um campo por outro', { ...comum.conta, ferias: { dias: [1, 2], outro: 'a' } }, undefined],
  ['um campo sem valor', { ...comum.conta, ferias: undefined }, undefined],
])('o que se guardou só com o que muda volta inteiro: %s', (_, conta, muda) => {
  const guardado = soOQueMuda({ conta }, comum)
  if (muda) expect(guardado).toEqual(muda)
  // Rows without an expected value rely on this check alone. With `ferias` missing or undefined
  // the fields no longer match, so the whole `conta` is kept inside a list; JSON then drops the
  // undefined field, which `toEqual` treats as absent.
  expect(comOQueEComum(JSON.parse(JSON.stringify(guardado)), comum)).toEqual({ conta })
})
