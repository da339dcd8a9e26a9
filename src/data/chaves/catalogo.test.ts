/*
 * Checks normalizarChave against a table of raw values and the key each should give, where an
 * empty string means no valid key, then times it on one huge input.
 */
import { expect, test } from 'vitest'
import { normalizarChave } from './catalogo'

// "celular" is not a listed type, so it falls back to the telephone rule, where eight digits miss
// the minimum of ten.
test.each([
  ['documento', '529.982.247-25', '52998224725'],
  ['documento', 'CPF 529.982.247-25', '52998224725'],
  ['documento', 52998224725, '52998224725'],
  ['documento', '5299822472', ''],
  ['documento', '12.345.678/0001-95', '12345678000195'],
  ['documento', 'RG 529.982.247-25 SSP', '52998224725'],
  ['documento', '12.abc.345/01de-35', '12ABC34501DE35'],
  // Catorze caracteres com três letras deixariam onze dígitos: o CPF de alguém.
  ['documento', '12.ABC.345/0001-3', ''],
  ['documento', 'ABC.529982247-2X5', ''],
  ['placa', 'abc-1d23', 'ABC1D23'],
  ['placa', 'ab-12', ''],
  ['email', ' \tAna.Silva@Exemplo.com.br\n', 'ana.silva@exemplo.com.br'],
  ['email', 'ana.silva', ''],
  ['telefone', '(21) 98765-4321', '21987654321'],
  ['celular', '98765-432', ''],
  ['documento', null, ''],
  ['documento', ['52998224725'], ''],
])('chave %s de %j', (tipo, valor, chave) => expect(normalizarChave(tipo, valor)).toBe(chave))

// A digit at each end makes the first-to-last-digit pattern span the letters between; heavy
// backtracking would overrun the limit.
test('um documento de letras sem fim lê-se num instante', { timeout: 5_000 }, () => {
  expect(normalizarChave('documento', `1${'a'.repeat(400_000)}1`)).toBe('')
})
