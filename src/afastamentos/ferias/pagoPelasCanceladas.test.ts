import { expect, test } from 'vitest'
import type { Ferias } from '../tipos'
import { pagoPelasCanceladas } from './pagoPelasCanceladas'

const umas = (id: string, criadoEm: string, resto: object) =>
  ({ id, aquisitivoDe: '2025-01-01', status: 'Programada', criadoEm, ...resto }) as unknown as Ferias

const cancelada = (id: string, atualizadoEm: string) =>
  umas(id, '2026-01-10T12:00:00Z', { status: 'Cancelada', previaFoiPaga: true, previa: {}, atualizadoEm })

test('só as férias que tomaram o lugar das canceladas contam com o dinheiro delas, e uma vez', () => {
  const [primeira, segunda] = [
    cancelada('primeira', '2026-03-01T12:00:00Z'),
    cancelada('segunda', '2026-04-01T12:00:00Z'),
  ]
  const nova = umas('nova', '2026-04-01T12:05:00Z', {})
  const outraParte = umas('outra-parte', '2026-01-10T12:00:00Z', {})
  const depois = umas('depois', '2026-06-01T12:00:00Z', {})
  const todas = [primeira, segunda, nova, outraParte]
  expect(pagoPelasCanceladas(nova, todas)?.id).toBe('segunda')
  expect(pagoPelasCanceladas(outraParte, todas)).toBeNull()
  const pagas = [primeira, segunda, { ...nova, status: 'Paga' as const }, depois]
  expect(pagoPelasCanceladas(depois, pagas)).toBeNull()
})
