// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ContextoDeQuemEntrou } from '@/sessao/contexto'
import { useConferenciaDaSessao } from './useConferenciaDaSessao'

test('a sessão largada não escapa à conferência por antes passar onde ela se dispensa; a mudança da empresa não a acorda', () => {
  vi.useFakeTimers()
  localStorage.setItem('tarvo:sessao:ultimoSinal', String(Date.now() - 9 * 60_000))
  const signOut = vi.fn(async () => {})
  const abrir = (confere: boolean) =>
    renderHook(useConferenciaDaSessao, {
      initialProps: confere,
      wrapper: ({ children }) => <ContextoDeQuemEntrou value={{ signOut } as never}>{children}</ContextoDeQuemEntrou>,
    })
  const esperar = () => act(() => vi.advanceTimersByTime(1_000))

  const dispensada = abrir(false)
  esperar()
  expect([dispensada.result.current, signOut.mock.calls.length]).toEqual([true, 0])
  dispensada.unmount()

  const conferida = abrir(true)
  esperar()
  expect([conferida.result.current, signOut.mock.calls.length]).toEqual([false, 1])
  conferida.unmount()

  const emUso = abrir(false)
  esperar()
  emUso.rerender(true)
  expect(emUso.result.current).toBe(true)
  esperar()
  expect([emUso.result.current, signOut.mock.calls.length]).toEqual([true, 1])
  vi.useRealTimers()
})
