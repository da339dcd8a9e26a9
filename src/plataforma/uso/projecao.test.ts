/*
 * Checks how a month's usage is projected: which days make the average, how a partly elapsed day
 * counts and what comes out when the time is unknown. The instants are fixed, so the results do
 * not depend on the day the tests run.
 */
import { expect, test } from 'vitest'
import { projecaoDoMes, projetarMes } from './projecao'

/**
 * The offset is explicit so that the machine's own time zone does not matter: 22:00 on 30 November
 * is already 1 December in UTC.
 */
const as = (diaEHora: string) => Date.parse(`${diaEHora}:00-03:00`)

// In the second case one minute counts as a full hour, so 10 ÷ (1/24) = 240 a day. In the fourth,
// days 13 to 19 give 1,400 ÷ 7 = 200, and the 31st is ignored because November does not have it.
test.each([
  [
    'no dia 1º, o ritmo é o de hoje',
    '2026-11-01T06:00',
    { '2026-11-01': 1_000, '2026-10-31': 99_999 },
    { acumulado: 1_000, mediaDiaria: 4_000, projecao: 1_000 + 4_000 * 29.75, diasDeBase: 0 },
  ],
  [
    'os primeiros minutos do mês não viram milhões',
    '2026-11-01T00:01',
    { '2026-11-01': 10 },
    { acumulado: 10, mediaDiaria: 240, projecao: 7_210, diasDeBase: 0 },
  ],
  [
    'quem começou ontem tem um dia de base',
    '2026-11-20T12:00',
    { '2026-11-10': 0, '2026-11-19': 600, '2026-11-20': 100 },
    { acumulado: 700, mediaDiaria: 600, projecao: 700 + 600 * 10.5, diasDeBase: 1 },
  ],
  [
    'valem os sete últimos dias, também os parados',
    '2026-11-20T00:00',
    { '2026-11-02': 5_000, '2026-11-13': 700, '2026-11-19': 700, '2026-11-31': 9_999 },
    { acumulado: 6_400, mediaDiaria: 200, projecao: 6_400 + 200 * 11, diasDeBase: 7 },
  ],
  [
    'às 22h do último dia em Brasília ainda é o mesmo mês',
    '2026-11-30T22:00',
    { '2026-11-29': 240, '2026-11-30': 200 },
    { acumulado: 440, mediaDiaria: 240, projecao: 460, diasDeBase: 1 },
  ],
])('%s', (_, agora, porDia, projecao) => expect(projecaoDoMes(porDia, as(agora))).toEqual(projecao))

test('sem saber que dia é hoje não se projeta nada', () => {
  expect(projecaoDoMes({ '2026-11-01': 5 }, Number.NaN)).toMatchObject({ acumulado: 0, projecao: 0 })
  expect(projetarMes({ '2026-11-01': { 'fs-leitura': 5 } }, Number.NaN)).toEqual({})
})

test('o mês se completa com a média de cada tipo, e o que já passou fica como foi', () => {
  const porDia = {
    '2026-10-31': { 'fs-leitura': 9 },
    '2026-11-27': { 'fs-leitura': 100 },
    '2026-11-28': { 'fs-leitura': 30, 'fn-chamada': 8 },
  }
  // At noon half of the 28th is left: 30 + 100 × 0.5 = 80 reads. Calls have no earlier day, so
  // their average is 8 ÷ 0.5 = 16 and today becomes 8 + 16 × 0.5 = 16.
  expect(projetarMes(porDia, as('2026-11-28T12:00'))).toEqual({
    '2026-11-27': { 'fs-leitura': 100 },
    '2026-11-28': { 'fs-leitura': 80, 'fn-chamada': 16 },
    '2026-11-29': { 'fs-leitura': 100, 'fn-chamada': 16 },
    '2026-11-30': { 'fs-leitura': 100, 'fn-chamada': 16 },
  })
})
