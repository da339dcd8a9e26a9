/*
 * Pins the sentence shown for each kind of failed call, and which layout version applies on a date
 * in each environment.
 */
import { expect, test } from 'vitest'
import { versaoDoLeiauteNaData } from '@/esocial/eventos/leiaute'
import { mensagemDaFalhaDaChamada } from './pedirAoEsocial'

test.each([
  ['functions/not-found', '', 'ainda não está no ar'],
  ['internal', 'Not Found', 'ainda não está no ar'],
  ['internal', 'internal', 'não conseguiu responder'],
  ['permission-denied', 'Permission denied', 'só Admin e RH'],
  ['permission-denied', 'Seu acesso não alcança esta empresa.', 'não alcança'],
  ['', 'Failed to fetch', 'Nada foi perdido'],
])('a falha %s "%s" vira uma frase', (code, message, trecho) =>
  expect(mensagemDaFalhaDaChamada({ code, message })).toContain(trecho),
)

// On the same day, 2026-10-20, the two environments get different layouts. A date before the
// 2026-07-01 version still gets that one, and a full timestamp works like a plain day.
test.each([
  ['2026-10-20', 'restrita', '2026-10-26'],
  ['2026-10-20', 'producao', '2026-07-01'],
  ['2027-01-20T10:00:00Z', 'restrita', '2027-01-18'],
  ['2025-01-01', 'producao', '2026-07-01'],
])('o leiaute de %s em %s', (dia, ambiente, id) => expect(versaoDoLeiauteNaData(dia, ambiente).id).toBe(id))
