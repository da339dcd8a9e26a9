/*
 * Runs `entregarTexto` on a simulated phone, with sharing and the confirmation window mocked. The
 * two deliveries share the same mocks, so call counts add up.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { entregarTexto } from './entregarTexto'

/**
 * `vi.mock` is lifted above the imports, so the mock its factory uses must be hoisted as well.
 */
const pedirConfirmacao = vi.hoisted(() => vi.fn())
vi.mock('../ui/janelas/perguntas', () => ({ pedirConfirmacao }))
afterEach(() => vi.unstubAllGlobals())

test('o link que demorou pede outro toque, e quem desiste de compartilhar não o recebe copiado', async () => {
  const share = vi.fn().mockRejectedValueOnce(new DOMException('', 'NotAllowedError')).mockResolvedValueOnce(undefined)
  vi.stubGlobal('navigator', { userAgent: 'iPhone', maxTouchPoints: 5, share })
  pedirConfirmacao.mockResolvedValue(true)
  await expect(entregarTexto(Promise.resolve('o link'), 'Termo')).resolves.toBe('compartilhado')
  expect(share).toHaveBeenLastCalledWith({ title: 'Termo', text: 'o link' })

  share.mockRejectedValueOnce(new DOMException('', 'AbortError'))
  await expect(entregarTexto(Promise.resolve('o link'), 'Termo')).resolves.toBeNull()
  // Still the one question from the first delivery: an `AbortError` ends the second without
  // asking.
  expect(pedirConfirmacao).toHaveBeenCalledOnce()
})
