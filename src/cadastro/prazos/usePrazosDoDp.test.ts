// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { usePrazosDoDp } from './usePrazosDoDp'

/**
 * vi.mock calls are moved above the imports, so the mock function they use has to be hoisted as
 * well.
 */
const carregar = vi.hoisted(() => vi.fn())
vi.mock('./carregarPrazosDoDp', () => ({ carregarPrazosDoDp: carregar }))
vi.mock('@/data/leituras/ganchos', () => ({ useAmbiente: () => 'alfa' }))
vi.mock('@/sessao/contexto', () => ({ useAuth: () => ({ user: { uid: 'u' } }) }))

// Unmounting clears any retry interval still running before the real timers return.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('na parede ninguém aperta nada: o que falhou pergunta-se de novo sozinho, até vir', async () => {
  vi.useFakeTimers()
  const resposta = { resumo: {} }
  carregar.mockRejectedValueOnce(new Error('caiu')).mockRejectedValueOnce(new Error('caiu')).mockResolvedValue(resposta)
  const { result } = renderHook(() => usePrazosDoDp('2026-03-10'))
  const passarMinuto = () => act(() => vi.advanceTimersByTimeAsync(60_000))
  // Advancing by zero lets the first rejected promise settle without reaching the one-minute
  // retry.
  await act(() => vi.advanceTimersByTimeAsync(0))
  expect(result.current.erro).not.toBe('')
  await passarMinuto()
  expect(result.current.erro).not.toBe('')
  await passarMinuto()
  expect(result.current).toMatchObject({ resposta, erro: '' })
  await passarMinuto()
  // One call on opening and one in each of the first two minutes; the third minute adds none,
  // since success stops the interval.
  expect(carregar).toHaveBeenCalledTimes(3)
})
