/*
 * Fixes the wording of units, quantities and document dates as they appear on screen.
 */
import { expect, test } from 'vitest'
import { dataHoraDoAlmox, quantidadeComUnidade, unidadeNoPlural } from './textosDoItem'

// The sign is ignored, so -1 stays singular, while 0 and 1.5 take the plural.
test.each([
  ['par', 1, 'par'],
  ['par', 2, 'pares'],
  ['caixa', 3, 'caixas'],
  ['un', 2, 'un'],
  ['galão', 5, 'galões'],
  ['PCT', 2, 'PCT'],
  ['cartão', -1, 'cartão'],
  ['cartão', 0, 'cartões'],
  ['pacotinho', 1.5, 'pacotinhos'],
  ['', 3, ''],
])('a unidade "%s" com %d fica "%s"', (unidade, quantidade, escrita) =>
  expect(unidadeNoPlural(unidade, quantidade)).toBe(escrita),
)

test('a quantidade leva a unidade junto', () => {
  expect(quantidadeComUnidade(1234.5, 'kg')).toBe('1.234,5\u00A0kg')
  expect(quantidadeComUnidade(null, 'kg')).toBe('—')
})

// 22:05 at -03:00 is already 1 April in UTC, but the text must stay on 31 March.
test('o dia de um documento, com a hora se houver', () => {
  expect(dataHoraDoAlmox('2026-03-31T22:05:00.000-03:00')).toBe('31/03/2026 22:05')
  expect(dataHoraDoAlmox('2026-03-31')).toBe('31/03/2026')
  expect(dataHoraDoAlmox('ontem')).toBe('—')
})
