// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { createBrowserRouter, RouterProvider } from 'react-router'
import { expect, test, vi } from 'vitest'
import { useRegistroAberto } from './useRegistroAberto'

test('o que se terminou sai do endereço antes de o histórico andar: recarregar não abre outro em branco', async () => {
  history.replaceState(null, '', '/app/tarefas?aba=hoje')
  // With go stubbed the history never moves, so an empty query after finishing can come just from
  // the replaced entry.
  const andar = vi.spyOn(history, 'go').mockImplementation(() => {})
  const { result } = renderHook(() => useRegistroAberto('preencher'), {
    wrapper: ({ children }: { children: ReactNode }) => (
      <RouterProvider router={createBrowserRouter([{ path: '*', element: children }])} />
    ),
  })
  // Opening pushes one entry past the list, which is where the single step of -1 comes from; "aba"
  // disappears because no list parameters were given.
  await act(async () => result.current.abrir('ronda'))
  expect(location.search).toBe('?preencher=ronda')
  await act(async () => void result.current.terminar())
  expect(location.search).toBe('')
  expect(andar).toHaveBeenCalledExactlyOnceWith(-1)
})
