// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { PeloNumero } from './PeloNumero'

test('o CPF que alguém começou a digitar não fica na porta: sem ninguém a tocar, ela volta ao descanso', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const aoDescansar = vi.fn()
  render(<PeloNumero aviso="" aoProcurar={vi.fn()} aoVoltar={vi.fn()} aoDescansar={aoDescansar} />)
  const passar = (segundos: number) => act(() => vi.advanceTimersByTime(segundos * 1_000))
  passar(50)
  fireEvent.change(screen.getByRole('textbox'), { target: { value: '529' } })
  // Now 100 s have passed since the render but only 50 s since the typing, so the wait must have
  // restarted. The next 20 s make 70 s without a touch, and the rest fires exactly once.
  passar(50)
  expect(aoDescansar).not.toHaveBeenCalled()
  passar(20)
  expect(aoDescansar).toHaveBeenCalledOnce()
})
