// @vitest-environment happy-dom

import { act, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { acertarPeloServidor } from '@/data/calendario/fuso'
import type { Ator } from '@/sessao/permissoes/ator'
import { AvisoDeConciliacao } from './AvisoDeConciliacao'
import { normalizarAlertaDeConciliacao } from './alertaDeConciliacao'

const UMA_HORA = 3_600_000

// Each row gives the error of the device clock in milliseconds. The snooze has to last the same
// real time in all three, because it is measured on the corrected clock and not on the raw device
// one.
test.each([
  ['certo', 0],
  ['uma hora adiantado', UMA_HORA],
  ['uma hora atrasado', -UMA_HORA],
])('no aparelho %s, o lembrete adiado volta ao fim de meia hora', (_, desvio) => {
  // The fake device clock starts off by `desvio` and the next line hands over the opposite
  // correction, so the app's time is 15:00 in every row. One hour ahead, for example, the device
  // says 16:00 and the correction takes the hour back.
  vi.useFakeTimers({ now: Date.parse('2026-11-30T15:00:00-03:00') + desvio })
  acertarPeloServidor(-desvio)
  // The uid changes with the row because the snooze is stored on the device under the user's uid;
  // with a shared one, a snooze left by one row could hide the window in the next.
  const ator = { uid: `ana${desvio}`, nome: 'Ana', role: 'Financeiro', permissoes: {} } as Ator
  const { unmount } = render(
    <MemoryRouter>
      <AvisoDeConciliacao lista={[]} alerta={normalizarAlertaDeConciliacao({})} ator={ator} />
    </MemoryRouter>,
  )
  // Time adds up from one call to the next. `act` lets React apply the updates set off by the
  // timers before the dialog is looked up.
  const depoisDe = (minutos: number) => {
    act(() => void vi.advanceTimersByTime(minutos * 60_000))
    return !!screen.queryByRole('dialog')
  }
  fireEvent.click(screen.getByRole('button', { name: 'Lembrar em 30 min' }))
  // The array is evaluated from left to right: the first call lands 20 minutes after the snooze,
  // still within the 30, and the second lands at 40, when the window must be back.
  expect([depoisDe(20), depoisDe(20)]).toEqual([false, true])
  // Empties the document before the next row, where a second button with the same name would make
  // `getByRole` throw.
  unmount()
})
