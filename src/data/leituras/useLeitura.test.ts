// @vitest-environment happy-dom
import { recusa } from '@nuvem/comum/erros'
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useLeitura } from './useLeitura'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

const passar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
/**
 * Both events go out before act flushes, so their two increments land in one render and cause a
 * single question.
 */
const voltarAPagina = () =>
  act(async () => {
    document.dispatchEvent(new Event('visibilitychange'))
    dispatchEvent(new Event('focus'))
  })

test('quem segue uma função ouve-a a cada minuto e ao voltar, sem nunca ficar sem resposta à vista', async () => {
  // One answer per question: 1 on mount, 2 after a minute, 3 on returning, then one for each of
  // the last three minutes. The "unavailable" failure leaves 3 in view, while the refusal replaces
  // 4.
  const respostas: (number | Error)[] = [1, 2, 3, new Error('unavailable'), 4, recusa('Já não se pode ler.')]
  const ler = vi.fn(async () => {
    const resposta = respostas.shift()
    if (typeof resposta === 'number') return resposta
    throw resposta
  })
  const vistos: unknown[] = []
  const ver = () => {
    const { atual } = useLeitura('x', ler, { seguir: true })
    const visto = atual?.valor ?? atual?.erro?.message
    // Only changes are recorded, and a gap with no answer would be pushed as undefined, so the
    // exact lists also prove that nothing blinked between questions.
    if (vistos.at(-1) !== visto) vistos.push(visto)
  }
  renderHook(ver)
  await passar(0)
  await passar(60_000)
  await voltarAPagina()
  expect(vistos).toEqual([1, 2, 3])
  for (let minuto = 0; minuto < 3; minuto++) await passar(60_000)
  expect(vistos).toEqual([1, 2, 3, 4, 'Já não se pode ler.'])
  expect(ler).toHaveBeenCalledTimes(6)
})

test('a que ninguém pediu para seguir pergunta-se uma vez só, e a que demora não se corta a meio', async () => {
  const uma = vi.fn(async () => 1)
  // Takes 90 seconds, so the tick at 60 finds it still on its way and does not ask again; a new
  // question would discard this one's answer.
  const demorada = vi.fn(() => new Promise(pronto => setTimeout(pronto, 90_000, 'feita')))
  const { result } = renderHook(() => {
    useLeitura('x', uma)
    return useLeitura('x', demorada, { seguir: true }).atual?.valor
  })
  await passar(100_000)
  await voltarAPagina()
  expect(uma).toHaveBeenCalledTimes(1)
  expect(result.current).toBe('feita')
})

test('a resposta igual à de antes é a mesma: o que se fez com ela não se refaz', async () => {
  // Builds a new object on each call, so the identity check below passes only because an answer
  // with the same JSON text keeps the earlier one.
  const ler = vi.fn(async () => ({ nomes: ['Ana'] }))
  const { result } = renderHook(() => useLeitura('x', ler, { seguir: true }).atual?.valor)
  await passar(0)
  const primeira = result.current
  await passar(60_000)
  expect(ler).toHaveBeenCalledTimes(2)
  expect(result.current).toBe(primeira)
})
