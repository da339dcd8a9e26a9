/*
 * Checks the time limit with a Worker that takes the message and never answers.
 */
import { expect, test, vi } from 'vitest'
import { lerPlanilha } from './lerPlanilha'

test('a planilha estragada que nunca acaba de se ler diz que não se lê, e larga o trabalhador', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  const terminate = vi.fn()
  vi.stubGlobal(
    'Worker',
    class {
      postMessage() {}
      terminate = terminate
    },
  )
  // The expectation is attached before the clock moves, so the rejection already has someone
  // waiting for it.
  const leitura = expect(lerPlanilha(new Blob(['estragada']))).rejects.toThrow('Não consegui ler este arquivo')
  await vi.advanceTimersByTimeAsync(120_000)
  await leitura
  expect(terminate).toHaveBeenCalledOnce()
})
