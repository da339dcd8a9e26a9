// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ContextoDeQuemEntrou } from '@/sessao/contexto'
import { useConferenciaDaSessao } from './useConferenciaDaSessao'

test('a sessão largada não escapa à conferência por antes passar onde ela se dispensa; a mudança da empresa não a acorda', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async () => ({ ok: true }))
  // Nine minutes without a signal is the abandoned session that the first two renderings both
  // start from.
  localStorage.setItem('tarvo:sessao:ultimoSinal', String(Date.now() - 9 * 60_000))
  const signOut = vi.fn(async () => {})
  const abrir = (confere: boolean) =>
    renderHook(useConferenciaDaSessao, {
      initialProps: confere,
      wrapper: ({ children }) => <ContextoDeQuemEntrou value={{ signOut } as never}>{children}</ContextoDeQuemEntrou>,
    })
  const esperar = () => act(async () => void (await vi.advanceTimersByTimeAsync(1_000)))

  // Where the check is waived the page shows and nobody is signed out. It must also leave the old
  // signal as it was, or the next rendering would find a fresh one.
  const dispensada = abrir(false)
  await esperar()
  expect([dispensada.result.current, signOut.mock.calls.length]).toEqual([true, 0])
  dispensada.unmount()

  // The same old signal, now checked: the page stays hidden and `signOut` runs once.
  const conferida = abrir(true)
  await esperar()
  expect([conferida.result.current, signOut.mock.calls.length]).toEqual([false, 1])
  conferida.unmount()

  const emUso = abrir(false)
  await esperar()
  // The check is switched on in a page already in use. It must stay visible, and the count stays
  // at 1, the call made by the earlier rendering.
  emUso.rerender(true)
  expect(emUso.result.current).toBe(true)
  await esperar()
  expect([emUso.result.current, signOut.mock.calls.length]).toEqual([true, 1])
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
