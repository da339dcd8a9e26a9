/*
 * Pins the arithmetic done on plain day and month text: what counts as a day, how sums cross short
 * months and year ends, how age is counted and which months are refused. Dates are fixed, so no
 * result depends on today.
 */
import { expect, test } from 'vitest'
import { diasEntre, ehDiaIso, idade, proximaCompetencia, somarDias, somarMeses } from './dias'

test.each([
  ['2024-02-29', true],
  ['2023-02-29', false],
  ['2024-02-30', false],
  ['2024-13-01', false],
  ['2024-3-1', false],
  ['2024-03-01T10:00:00Z', false],
])('%s é um dia: %s', (texto, certo) => expect(ehDiaIso(texto)).toBe(certo))

// A day past the end of the target month is cut to its last day: 29 February 2024 plus 12 months
// gives 28 February 2025.
test.each([
  ['2024-01-31', 1, '2024-02-29'],
  ['2023-01-31', 1, '2023-02-28'],
  ['2024-03-31', -1, '2024-02-29'],
  ['2024-12-15', 1, '2025-01-15'],
  ['2024-01-15', -1, '2023-12-15'],
  ['2024-02-29', 12, '2025-02-28'],
  ['2024-02-30', 1, ''],
  ['2024-01-31', 0.5, ''],
])('%s mais %s meses', (dia, meses, esperado) => expect(somarMeses(dia, meses)).toBe(esperado))

test('dias somados atravessam o horário de verão e o ano sem pular nem repetir', () => {
  // Brazilian clocks skipped midnight on this 4 November; counting in UTC keeps the 23-hour day
  // from shifting the sum.
  expect(somarDias('2018-11-03', 1)).toBe('2018-11-04')
  expect(somarDias('2018-11-04', 1)).toBe('2018-11-05')
  expect(somarDias('2024-12-31', 1)).toBe('2025-01-01')
  expect(somarDias('2024-03-01', -1)).toBe('2024-02-29')
  expect(diasEntre('2025-01-31', '2025-03-01')).toBe(29)
  expect(diasEntre('', '2025-03-01')).toBeNull()
})

// For a 29 February birth, 28 February compares 228 with 229 and gives 22; 1 March compares 301
// and gives 23.
test.each([
  ['2000-02-29', new Date(2023, 1, 28), 22],
  ['2000-02-29', new Date(2023, 2, 1), 23],
  ['2000-06-10', new Date(2024, 5, 10), 24],
  ['2000-06-10', new Date(2024, 5, 9), 23],
  ['2025-01-01', new Date(2024, 5, 9), null],
  ['1890-01-01', new Date(2024, 5, 9), null],
  ['2000-00-10', new Date(2024, 5, 9), null],
  ['10/06/2000', new Date(2024, 5, 9), null],
])('idade de quem nasceu em %s', (nascimento, agora, anos) => expect(idade(nascimento, agora)).toBe(anos))

test('a competência seguinte a dezembro é janeiro, e um mês que não existe é recusado', () => {
  expect(proximaCompetencia('2024-12')).toBe('2025-01')
  expect(() => proximaCompetencia('2024-13')).toThrow('Competência inválida: mês 13 não existe.')
  expect(() => proximaCompetencia('12/2024')).toThrow('Competência inválida: "12/2024" (esperado aaaa-mm).')
})
