// @vitest-environment happy-dom

import { act, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { PortalPage } from './PortalPage'

test('a espera que a rede não deixa acabar diz o que fazer', () => {
  // The clock is faked before rendering, so that timers started by the page obey
  // advanceTimersByTime.
  vi.useFakeTimers()
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  render(
    <ContextoDeQuemEntrou value={{ carregando: true } as ContextoDaPagina}>
      <MemoryRouter initialEntries={['/portal/alfa']}>
        <PortalPage />
      </MemoryRouter>
    </ContextoDeQuemEntrou>,
  )
  const aviso = () => screen.queryByText('Esta rede não deixa abrir o portal. Tente com os dados do celular.')
  // The two steps bracket ten seconds: at 9,900 ms the notice must still be absent, and at 10,100
  // ms it must be there. queryByText gives null for a missing text, where getByText would throw.
  act(() => vi.advanceTimersByTime(9_900))
  expect(aviso()).toBeNull()
  act(() => vi.advanceTimersByTime(200))
  expect(aviso()).not.toBeNull()
})
