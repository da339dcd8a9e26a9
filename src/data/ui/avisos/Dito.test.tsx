// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { Aviso } from './Aviso'
import { Dito } from './Dito'

// Real timers come back here because the first tests install fake ones, which would otherwise leak
// into the later tests.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/**
 * Looks for the attribute on the text or an ancestor; `getByText` still finds text hidden from
 * assistive technology.
 */
const calado = (texto: string) => screen.getByText(texto).closest('[aria-hidden]') !== null

test.each([
  ['uma frase', <Dito key="dito">Salvo.</Dito>],
  [
    'um aviso com botão',
    <Aviso key="aviso" papel="status" acoes={<button type="button">Desfazer</button>}>
      Salvo.
    </Aviso>,
  ],
])('%s que nasce com a região entra nela depois, uma vez, e o resto está sempre lá', (_, peca) => {
  // Must precede the render, so the delay is scheduled on the fake clock; 200 ms then passes its
  // 150.
  vi.useFakeTimers()
  const { rerender } = render(peca)
  expect(calado('Salvo.')).toBe(true)
  expect(screen.getByRole('status').textContent).toContain('Salvo.')
  // Role queries skip hidden elements, so equal counts prove the button stayed exposed.
  expect(screen.queryAllByRole('button')).toHaveLength(screen.queryAllByText('Desfazer').length)
  act(() => vi.advanceTimersByTime(200))
  expect(calado('Salvo.')).toBe(false)
  rerender(peca)
  expect(calado('Salvo.')).toBe(false)
})

test('um alerta diz-se logo', () => {
  render(<Aviso papel="alert">Sem sinal.</Aviso>)
  expect(calado('Sem sinal.')).toBe(false)
})

test('o aviso que passa a alerta antes de se ouvir não fica calado', () => {
  const { rerender } = render(<Aviso papel="status">Enviando…</Aviso>)
  // No time is advanced: only the ref's cleanup can lift the silence here.
  rerender(<Aviso papel="alert">Sem sinal.</Aviso>)
  expect(calado('Sem sinal.')).toBe(false)
})
