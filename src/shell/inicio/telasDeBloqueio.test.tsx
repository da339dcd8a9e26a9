// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { Esperando } from './telasDeBloqueio'

// The steps straddle the ten-second limit: 9,900 ms shows just the text, and 200 ms more, at
// 10,100, adds the explanation.
test('quem espera dez segundos sem o servidor lê porquê, até ele responder', () => {
  vi.useFakeTimers()
  const rede = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const espera = () => screen.getByRole('status').textContent
  render(<Esperando texto="Inicializando..." />)
  act(() => vi.advanceTimersByTime(9_900))
  expect(espera()).toBe('Inicializando...')
  act(() => vi.advanceTimersByTime(200))
  expect(espera()).toMatch(/^Inicializando\.\.\.Não consigo ligar ao servidor, e continuo tentando\./)
  rede.mockReturnValue(true)
  // Changing the mocked getter renders nothing by itself; the event is what makes the component
  // look again and drop the explanation.
  act(() => void dispatchEvent(new Event('online')))
  expect(espera()).toBe('Inicializando...')
})
