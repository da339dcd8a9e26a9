// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useComFolga } from './useComFolga'

afterEach(() => void vi.useRealTimers())

test('a primeira novidade aparece logo; as seguintes, uma por folga, e a última nunca se perde', () => {
  vi.useFakeTimers()
  const { result, rerender } = renderHook(({ valor }) => useComFolga(valor, 1_000), { initialProps: { valor: 0 } })
  const vistos: number[] = []
  for (let valor = 1; valor <= 25; valor++) {
    rerender({ valor })
    act(() => void vi.advanceTimersByTime(100))
    if (result.current !== vistos.at(-1)) vistos.push(result.current)
  }
  // Value 10 is rendered 900 ms after 1 was shown, so its timer has 100 ms left and fires within
  // that step; 20 repeats this one interval later.
  expect(vistos).toEqual([1, 10, 20])
  // No render follows 25, so only its pending timer can show it.
  act(() => void vi.advanceTimersByTime(1_000))
  expect(result.current).toBe(25)
})
