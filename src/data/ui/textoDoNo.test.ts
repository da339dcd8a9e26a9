/*
 * Checks that the sign, the "R$" and the number are joined by no-break spaces, while the other
 * spaces stay as they were.
 */
import { expect, test } from 'vitest'
import { comValoresInteiros } from './textoDoNo'

// `_` marks where a no-break space is expected, since it would look like a common one. In the last
// row no digit follows "R$", so nothing changes.
test.each([
  ['bruto R$ 1.235,59', 'bruto R$_1.235,59'],
  ['84 lançamentos · + R$ 3.960,00 já vencido', '84 lançamentos · +_R$_3.960,00 já vencido'],
  ['INSS − R$ 42,00', 'INSS −_R$_42,00'],
  ['3 + 4 faturas, em R$', '3 + 4 faturas, em R$'],
])('"%s" só quebra fora do valor', (texto, inteiro) => {
  expect(comValoresInteiros(texto)).toBe(inteiro.replaceAll('_', '\u00a0'))
})
