/*
 * Pins the wording, the validity and the shortcuts of a period against a fixed today, so the
 * results don't depend on the day the tests run.
 */
import { expect, test } from 'vitest'
import {
  atalhoDeDiasDoPeriodo,
  atalhoDeMesDoPeriodo,
  atalhosDeDias,
  descreverPeriodo,
  periodoDoAtalhoDeMes,
  periodoDosUltimosDias,
  periodoValido,
} from './periodo'

const HOJE = '2024-03-15'

// 30 February has the right shape but is no real day, so it counts as incomplete. From the 9th to
// the 15th is seven days because both ends count.
test.each([
  ['', HOJE, 'período incompleto — escolha as duas datas'],
  ['2024-02-30', HOJE, 'período incompleto — escolha as duas datas'],
  [HOJE, '2024-03-01', 'período ao contrário — a data inicial é depois da final'],
  [HOJE, HOJE, 'hoje (15/03/2024)'],
  ['2024-03-14', '2024-03-14', 'o dia 14/03/2024'],
  ['2024-03-09', HOJE, 'últimos 7 dias (09/03/2024 a 15/03/2024)'],
  ['2024-03-01', '2024-03-31', 'de 01/03/2024 a 31/03/2024'],
])('de %j a %j: %s', (de, ate, texto) => {
  expect(descreverPeriodo({ de, ate }, HOJE)).toBe(texto)
  // The two messages for an unusable period are the ones that start with 'período', which ties the
  // wording to the validity check.
  expect(periodoValido({ de, ate })).toBe(!texto.startsWith('período'))
})

test('o atalho usado fica marcado', () => {
  for (const dias of atalhosDeDias) expect(atalhoDeDiasDoPeriodo(periodoDosUltimosDias(dias, HOJE), HOJE)).toBe(dias)
  for (const mes of ['este-mes', 'mes-passado'] as const)
    expect(atalhoDeMesDoPeriodo(periodoDoAtalhoDeMes(mes, HOJE), HOJE)).toBe(mes)
  expect(periodoDoAtalhoDeMes('mes-passado', HOJE)).toEqual({ de: '2024-02-01', ate: '2024-02-29' })
  expect(periodoDoAtalhoDeMes('mes-passado', '2024-01-31').de).toBe('2023-12-01')
  // Fourteen days that end yesterday are not "the last 14 days".
  expect(atalhoDeDiasDoPeriodo({ de: '2024-03-01', ate: '2024-03-14' }, HOJE)).toBeNull()
})
