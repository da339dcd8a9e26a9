// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Ronda } from '../tipos'
import { PainelDasJanelas } from './PainelDasJanelas'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test.each([
  [false, '22:00–06:00 (desde ontem)4h00 sem ninguém'],
  [true, '22:00–06:00Ainda não começou'],
])('às duas da manhã de 1º de janeiro, com a noite de 31 de outro cliente (%s): %s', (semAVespera, escrito) => {
  vi.useFakeTimers({ now: Date.parse('2027-01-01T02:00:00-03:00') })
  const janelasBase = [{ id: 'j', inicio: '22:00', fim: '06:00', pontoIds: ['p'], metaPct: 80 }]
  const ronda = { id: 'r', tipo: 'permanencia', nome: 'Guarita', janelasBase, checkpoints: [] } as unknown as Ronda
  render(<PainelDasJanelas ronda={ronda} execucaoAtiva={null} execucoes={[]} semAVespera={semAVespera} />)
  expect(screen.getByRole('listitem').textContent).toContain(escrito)
})
