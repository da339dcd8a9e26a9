// @vitest-environment happy-dom

import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter, useNavigate } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { LugarDaFaixa } from './LugarDaFaixa'

/**
 * These two ids are part of the storage key, so both renderings of the test find the same
 * remembered place.
 */
const ator = { orgId: 'casa', uid: 'marta' }

const OutraTela = () => {
  const navegar = useNavigate()
  return (
    <button type="button" onClick={() => navegar('/app/clientes')}>
      Clientes
    </button>
  )
}
/**
 * Leaving ha out stands for data still being read. OutraTela shares the router, so its click
 * changes the screen the strip sees.
 */
const naTela = (ha?: boolean) => (
  <ContextoDeQuemEntrou value={{ ator } as ContextoDaPagina}>
    <MemoryRouter initialEntries={['/app/despesas']}>
      <LugarDaFaixa ha={ha}>atrasado</LugarDaFaixa>
      <OutraTela />
    </MemoryRouter>
  </ContextoDeQuemEntrou>
)
/**
 * Wrapped in act because a timer that fires sets state.
 */
const passar = (ms: number) => act(() => vi.advanceTimersByTime(ms))
const aVista = () => screen.queryByText('atrasado') !== null

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  cleanup()
  localStorage.clear()
  vi.useRealTimers()
})

test('a faixa que chega depois da tela espera pela calma, e da vez seguinte já tem o seu lugar', () => {
  const { rerender, container, unmount } = render(naTela())
  rerender(naTela(true))
  // 7500 ms pass in total, but each move restarts the 2000 ms wait after only 1500. The 2500 ms
  // that follow are undisturbed, so the strip opens.
  for (let i = 0; i < 5; i++) {
    passar(1500)
    fireEvent.pointerMove(document.body)
  }
  expect(aVista()).toBe(false)
  passar(2500)
  expect(aVista()).toBe(true)

  unmount()
  const lugares = () => container.ownerDocument.querySelectorAll('.min-h-8').length
  const deNovo = render(naTela())
  // The place opens from localStorage, without its text, since ha is still unknown.
  expect([lugares(), aVista()]).toEqual([1, false])
  // No time passes after this answer, so the place stays until the screen changes.
  deNovo.rerender(naTela(false))
  expect(lugares()).toBe(1)
  fireEvent.click(screen.getByText('Clientes'))
  expect(lugares()).toBe(0)
})
