/*
 * Checks how typed money becomes centavos and how dates, counts and durations become Brazilian
 * text, including the fallbacks for values that can't be read.
 */
import { expect, test } from 'vitest'
import {
  centavosDoTexto,
  dataHoraBr,
  dataHoraBrAs,
  diaBr,
  duracaoEmHoras,
  formatarData,
  quantidadeComNome,
  textoSimplesDoValor,
} from './textos'

// The last separator marks decimals only when one or two digits end the text after it, so "1,234"
// is 1234 reais and "12,5" has 50 centavos. A lone minus must give plain 0, since toBe tells 0
// from -0.
test.each([
  ['R$ 1.234,56', 123_456],
  ['1.234', 123_400],
  ['1,234', 123_400],
  ['12,5', 1250],
  ['1234.56', 123_456],
  ['-3,00', -300],
  ['R$ -3,00', -300],
  ['', 0],
  ['-', 0],
  ['a combinar', 0],
])('"%s" em centavos', (texto, centavos) => expect(centavosDoTexto(texto)).toBe(centavos))

test('instantes escritos no relógio do negócio', () => {
  expect(dataHoraBr('2024-03-02T01:05:00Z')).toBe('01/03/2024, 22:05')
  expect(dataHoraBrAs({ seconds: Date.parse('2024-03-02T01:05:00Z') / 1000 })).toBe('01/03/2024 às 22:05')
  expect(dataHoraBr('ontem')).toBe('—')
  expect(diaBr({ seconds: Date.parse('2024-03-02T01:05:00Z') / 1000 })).toBe('01/03/2024')
  expect(diaBr(undefined)).toBe('')
})

// The Date is built at local midnight and formatted in the device's zone, so its case doesn't
// depend on where the test runs.
test.each([
  ['', '--/--/----'],
  ['2024-03-01', '01/03/2024'],
  [new Date(2024, 2, 1), '01/03/2024'],
  ['a combinar', 'a combinar'],
  [{ texto: 'x' }, ''],
  [true, 'true'],
])('a data de %s', (valor, texto) => expect(formatarData(valor)).toBe(texto))

test('contagens e durações', () => {
  expect(quantidadeComNome(1, 'pessoa', 'pessoas')).toBe('1 pessoa')
  expect(quantidadeComNome(1500, 'pessoa', 'pessoas')).toBe('1.500 pessoas')
  expect(duracaoEmHoras(95)).toBe('1h35')
  expect(duracaoEmHoras(-420)).toBe('-7h00')
  expect(textoSimplesDoValor(new Date('x'))).toBe('')
})
