// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { normalizarEscolta } from '../escolta/normalizar'
import { BotaoDePanico } from './BotaoDePanico'

/**
 * vi.mock is moved above the imports, so the function it hands over has to be created there too,
 * through vi.hoisted.
 */
const gravar = vi.hoisted(() => vi.fn())
vi.mock('./eventoDeEscolta', () => ({ gravarEventoDeEscolta: gravar }))

beforeEach(() => {
  vi.useFakeTimers()
  gravar.mockReset().mockResolvedValue({ id: 'e', sincronizado: false, rejeitado: false })
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})
/**
 * The async advance also lets pending promises settle, and act applies the resulting state before
 * the next check.
 */
const passar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

test('o pânico só sai com o botão segurado até o fim, uma vez, e um ponto conta o que houve', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  render(<BotaoDePanico missao={normalizarEscolta({}, 'm')} autor={{ uid: 'u' }} />)
  const botao = screen.getByRole('button', { name: 'Segure 3 segundos para pânico' })
  const ponto = () => botao.querySelector('[data-desfecho]')?.getAttribute('data-desfecho')

  fireEvent.pointerDown(botao)
  // Released 300 ms short of the three seconds; the further five seconds prove that no timer was
  // left running.
  await passar(2_700)
  fireEvent.pointerUp(botao)
  await passar(5_000)
  expect(gravar).not.toHaveBeenCalled()

  fireEvent.keyDown(botao, { key: 'Enter' })
  // Far longer than the hold requires, so a second alert from the same press would show up in the
  // count.
  await passar(12_000)
  expect(gravar).toHaveBeenCalledTimes(1)
  const [campos, , , como] = gravar.mock.calls[0]!
  expect(campos).toMatchObject({ escoltaId: 'm', tipo: 'panico' })
  // Sem rótulo: não pode aparecer na lista do que espera sinal.
  expect(como.rotulo).toBeUndefined()
  expect(ponto()).toBe('guardado')
  // The save had already answered "guardado"; this later call, with or without an error, is what
  // moves the mark on.
  act(() => como.aoTerminar())
  expect(ponto()).toBe('chegou')
  act(() => como.aoTerminar(new Error('recusado')))
  expect(ponto()).toBe('falhou')
})
