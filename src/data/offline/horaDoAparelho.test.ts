/*
 * Checks, against a fixed present, when a stated hour counts as late and which hour is kept.
 */
import { expect, test } from 'vitest'
import { chegouTarde, horaAceita } from './horaDoAparelho'

const AGORA = Date.parse('2026-12-28T12:00:00Z')

// A row without a fourth value expects the stated hour itself back.
test.each([
  ['2026-12-28T11:55:00Z', false, 'ainda com sinal'],
  ['2026-12-27T09:00:00-03:00', true, 'sem sinal desde ontem'],
  ['2026-12-28T12:03:00Z', false, 'relógio adiantado', AGORA],
  ['2026-11-20T12:00:00Z', true, 'relógio de mais de 30 dias', AGORA],
  [undefined, false, 'sem hora', AGORA],
])('%s: tarde %s (%s)', (dita, tarde, _, aceita = Date.parse(String(dita))) => {
  expect(chegouTarde(dita, AGORA)).toBe(tarde)
  expect(+horaAceita(dita, AGORA)).toBe(aceita)
})
