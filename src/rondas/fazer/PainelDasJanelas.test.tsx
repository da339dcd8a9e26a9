// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Ronda } from '../tipos'
import { PainelDasJanelas } from './PainelDasJanelas'

// Both undo what a case leaves behind: a list still mounted would make getByRole find two items
// and throw, and the fake clock would run on.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

type Caso = Pick<Ronda, 'pausas'> & { semAVespera?: boolean }
/**
 * At UTC-3 this runs from 17:00 to midnight, so of the four hours since 22:00 only the two after
 * midnight are left.
 */
const ATE_MEIA_NOITE = [{ de: '2026-12-31T20:00:00Z', ate: '2027-01-01T03:00:00Z' }]
test.each([
  ['', {}, '22:00–06:00 (desde ontem)4h00 sem ninguém'],
  [', com a noite de 31 de outro cliente', { semAVespera: true }, '22:00–06:00Ainda não começou'],
  [', ligada à meia-noite', { pausas: ATE_MEIA_NOITE }, '22:00–06:00 (desde ontem)2h00 sem ninguém'],
])('às duas da manhã de 1º de janeiro%s: %s', (_, { semAVespera, pausas }: Caso, escrito) => {
  // Four hours into a window that opened the evening before, in another year.
  vi.useFakeTimers({ now: Date.parse('2027-01-01T02:00:00-03:00') })
  const janelasBase = [{ id: 'j', inicio: '22:00', fim: '06:00', pontoIds: ['p'], metaPct: 80 }]
  const ronda = { id: 'r', tipo: 'permanencia', nome: 'Guarita', janelasBase, checkpoints: [], pausas } as never
  render(<PainelDasJanelas ronda={ronda} execucaoAtiva={null} execucoes={[]} semAVespera={semAVespera} />)
  expect(screen.getByRole('listitem').textContent).toContain(escrito)
})
