// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { ConfirmacaoDoEmail } from './ConfirmacaoDoEmail'

// Unmounting comes first, so the pending countdown is cleared while the fake clock that created it
// is still in place.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('só outro código depois de 30 segundos, e nada se confirma com menos de seis números', async () => {
  vi.useFakeTimers()
  const pedir = vi.fn(async () => '')
  const confirmar = vi.fn(async () => false)
  render(<ConfirmacaoDoEmail email="ana@cliente.example" pedir={pedir} confirmar={confirmar} />)
  // The async act waits for the promises started by the click, so the assertions see the state
  // after the request.
  const apertar = (nome: string | RegExp) =>
    act(async () => void fireEvent.click(screen.getByRole('button', { name: nome })))

  await apertar('Mandar o código')
  expect(screen.getByRole('status').textContent).toContain('O código vai para o seu e-mail.')
  const campo = screen.getByRole<HTMLInputElement>('textbox')
  // Without the space and the hyphen this leaves 12345, five digits, one short.
  fireEvent.change(campo, { target: { value: '12 34-5' } })
  await apertar('Confirmar')
  expect(screen.getByRole('alert').textContent).toBe('O código tem 6 números.')
  expect(confirmar).not.toHaveBeenCalled()

  fireEvent.change(campo, { target: { value: '123456789' } })
  await apertar('Confirmar')
  expect(confirmar).toHaveBeenCalledWith('123456')
  expect(screen.getByRole('alert').textContent).toBe('Não consegui confirmar. Peça outro código.')

  // The button is disabled during the wait, so this click must not reach pedir.
  await apertar('Mandar outro código em 30s')
  expect(pedir).toHaveBeenCalledOnce()
  // Each second is scheduled by an effect that runs after the previous render, so every tick needs
  // its own act.
  for (let i = 0; i < 30; i++) await act(() => vi.advanceTimersByTimeAsync(1_000))
  await apertar('Mandar outro código')
  expect(pedir).toHaveBeenCalledTimes(2)
})
