/*
 * Checks which newly scheduled vacations may count on money already paid for cancelled ones, and
 * how much of it is left. The helpers build partial records that share one aquisitivoDe, so they
 * fall into the same accrual period and only status, timestamps and amounts decide the result.
 */
import { expect, test } from 'vitest'
import { avisosDasFeriasCanceladas } from '../rescisao/jaPago'
import type { Ferias } from '../tipos'
import { pagoPelasCanceladas } from './pagoPelasCanceladas'

const umas = (id: string, criadoEm: string, resto: object) =>
  ({ id, aquisitivoDe: '2025-01-01', status: 'Programada', criadoEm, ...resto }) as unknown as Ferias

const pago = (liquidoCentavos: number) => ({ liquidoCentavos })

/**
 * Here atualizadoEm stands for the moment of cancellation, which is what the creation time of the
 * other records is compared with.
 */
const cancelada = (id: string, atualizadoEm: string) =>
  umas(id, '2026-01-10T12:00:00Z', { status: 'Cancelada', previaFoiPaga: true, previa: pago(3649_40), atualizadoEm })

test('só as férias que tomaram o lugar das canceladas contam com o dinheiro delas, e uma vez', () => {
  const [primeira, segunda] = [
    cancelada('primeira', '2026-03-01T12:00:00Z'),
    cancelada('segunda', '2026-04-01T12:00:00Z'),
  ]
  // Created five minutes after the second cancellation, so it takes the place of the latest
  // cancelled one, not of the first.
  const nova = umas('nova', '2026-04-01T12:05:00Z', {})
  // Already scheduled in January, before either cancellation, so it replaces neither and gets
  // null.
  const outraParte = umas('outra-parte', '2026-01-10T12:00:00Z', {})
  const depois = umas('depois', '2026-06-01T12:00:00Z', {})
  const todas = [primeira, segunda, nova, outraParte]
  expect(pagoPelasCanceladas(nova, todas)?.canceladas.id).toBe('segunda')
  expect(pagoPelasCanceladas(outraParte, todas)).toBeNull()
  // Once nova is paid 3,700.00, the 3,649.40 of the cancelled one is used up and nothing remains
  // for a later vacation.
  const pagas = [primeira, segunda, { ...nova, status: 'Paga', valores: pago(3700_00) } as Ferias, depois]
  expect(pagoPelasCanceladas(depois, pagas)).toBeNull()
})

test('trinta dias pagos e cancelados dão para as duas metades que tomam o lugar deles; quem sai ouve o que resta', () => {
  const dias30 = { ...cancelada('30 dias', '2026-03-01T12:00:00Z'), inicio: '2026-10-05' }
  const metade = { ...umas('metade', '2026-03-02T12:00:00Z', { status: 'Paga' }), valores: pago(1844_31) } as Ferias
  const outra = umas('outra', '2026-03-02T12:05:00Z', {})
  const resta = (todas: Ferias[]) => pagoPelasCanceladas(outra, todas)?.restaCentavos
  // With the first half paid, 3,649.40 - 1,844.31 leaves 1,805.09 for the other half.
  expect([resta([dias30, outra]), resta([dias30, metade, outra])]).toEqual([3649_40, 1805_09])
  expect(avisosDasFeriasCanceladas([dias30])).toEqual([
    expect.stringMatching(/^As férias de 05\/10\/2026, canceladas, .*, e restam R\$\s3\.649,40\. Se esse dinheiro/),
  ])
})
