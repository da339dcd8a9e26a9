/*
 * Checks the walk to the nearest working day in both directions, the count between two days and
 * monthly due dates, under the default bank calendar and under a caller's own.
 */
import { expect, test } from 'vitest'
import { diaNoMes, diasUteisEntre, ehDiaUtil, proximoDiaUtil, ultimoDiaUtilAte } from './diasUteis'

test.each([
  ['sábado', '2024-11-30', '2024-12-02', '2024-11-29'],
  ['Sexta-Feira Santa', '2024-03-29', '2024-04-01', '2024-03-28'],
  ['segunda de Carnaval, com os bancos fechados até quarta', '2024-02-12', '2024-02-14', '2024-02-09'],
  ['um dia comum', '2024-03-27', '2024-03-27', '2024-03-27'],
  ['um texto que não é dia', '2024-02-30', '', ''],
])('%s', (_, dia, seguinte, anterior) => {
  expect(proximoDiaUtil(dia)).toBe(seguinte)
  expect(ultimoDiaUtilAte(dia)).toBe(anterior)
})

test('com o calendário do cliente valem os feriados nacionais e os extras dele', () => {
  const calendario = { feriadosExtras: ['2024-12-24'] }
  // Carnival Monday is a working day here because passing a calendar replaces the bank default,
  // and this one leaves bancario unset.
  expect(ehDiaUtil('2024-02-12', calendario)).toBe(true)
  expect(proximoDiaUtil('2024-12-24', calendario)).toBe('2024-12-26')
  // The start is excluded: the 23rd and 26th count, while the weekend, the extra 24th and
  // Christmas do not.
  expect(diasUteisEntre('2024-12-20', '2024-12-26', calendario)).toBe(2)
  expect(diasUteisEntre('2024-12-26', '2024-12-20', calendario)).toBe(0)
})

test.each([
  ['2024-04', 31, '2024-04-30'],
  ['2024-02', 30, '2024-02-29'],
  ['2024-08', 31, '2024-09-02'],
  ['2024-12', 25, '2024-12-26'],
])('em %s, o vencimento do dia %s', (mes, dia, vencimento) => expect(diaNoMes(mes, dia)).toBe(vencimento))
