/*
 * Checks the suggested lunch times, including night shifts, default breaks and days without lunch.
 */
import { expect, test } from 'vitest'
import { horariosSugeridosDoDia } from './horariosSugeridosDoDia'

// In the second case the shift lasts 720 minutes: 1140 + (720 - 60) / 2 is 1470, which wraps past
// midnight to 00:30.
test.each([
  ['07:00', '19:00', 60, ['07:00', '12:30', '13:30', '19:00']],
  ['19:00', '07:00', 60, ['19:00', '00:30', '01:30', '07:00']],
  ['08:00', '08:00', 60, ['08:00', '19:30', '20:30', '08:00']],
  ['08:00', '17:48', null, ['08:00', '12:25', '13:25', '17:48']],
  ['08:00', '14:00', undefined, ['08:00', '10:55', '11:10', '14:00']],
  ['07:00', '19:00', 0, ['07:00', '', '', '19:00']],
  ['07:00', '08:00', 60, ['07:00', '', '', '08:00']],
])('de %s às %s, com intervalo %s', (horaEntrada, horaSaida, intervaloMin, esperado) => {
  const dia = horariosSugeridosDoDia({ horaEntrada, horaSaida, intervaloMin })
  expect(dia && [dia.entrada, dia.saidaAlmoco, dia.retornoAlmoco, dia.saida]).toEqual(esperado)
})

// An empty end and an impossible hour are both refused.
test('sem uma das pontas não há sugestão', () => {
  expect(horariosSugeridosDoDia({ horaEntrada: '07:00', horaSaida: '' })).toBeNull()
  expect(horariosSugeridosDoDia({ horaEntrada: '25:00', horaSaida: '07:00' })).toBeNull()
})
