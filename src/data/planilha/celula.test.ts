/*
 * Fixes how cells become centavos: "1.510" is thousands, 151000, but "1510.416" has four digits
 * before the point, so 416 are decimals.
 */
import { expect, test } from 'vitest'
import { centavosDaCelula } from './celula'

test.each([
  [1412 * 1.0697, 151_042],
  [510.416, 51_042],
  [1.005, 101],
  [-1.005, -101],
  ['1510,4164', 151_042],
  ['R$ 1.510,416', 151_042],
  ['1510.416', 151_042],
  ['1.510', 151_000],
  ['1.510.416', 151_041_600],
  ['1.510,42', 151_042],
  ['a combinar', 0],
])('a célula %j vale %i centavos', (celula, centavos) => expect(centavosDaCelula(celula)).toBe(centavos))
