// @vitest-environment happy-dom
import { act, cleanup, renderHook, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos, textoDoToast, useToast } from './toasts'

afterEach(() => {
  // Unmounting comes first: the provider's cleanup then clears its pending timers while the fake
  // clock that issued them is still installed.
  cleanup()
  vi.useRealTimers()
})

// On success an empty text is kept as it is, and only a value that yields no text gets the default
// phrase. On error a blank text counts as no text.
test.each([
  ['texto', 'Escala salva.', 'success', 'Escala salva.'],
  ['texto vazio', '', 'success', ''],
  ['nada', null, 'success', 'Ação concluída.'],
  ['número', 3, 'success', 'Ação concluída.'],
  ['erro', new Error('Sem sinal.'), 'error', 'Sem sinal.'],
  [
    'erro de classe conhecida',
    new Error('unauthenticated'),
    'error',
    'Sua sessão expirou. Entre de novo e repita a operação.',
  ],
  ['objeto', { codigo: 7 }, 'success', '{"codigo":7}'],
  ['falha sem texto', undefined, 'error', 'Não consegui concluir.'],
  ['falha de texto vazio', new Error(' '), 'error', 'Não consegui concluir.'],
] as const)('o que o aviso diz com %s', (_, mensagem, tipo, texto) => expect(textoDoToast(mensagem, tipo)).toBe(texto))

test('um aviso comprido fica o tempo de se ler', () => {
  vi.useFakeTimers()
  const { result } = renderHook(useToast, { wrapper: ProvedorDeAvisos })
  // 29 characters repeated 8 times make 232, and at 45 ms each that is 10,440 ms: still there
  // after 10 s, gone after 11 s.
  const comprido = 'Já há outra conta em aberto. '.repeat(8)
  act(() => result.current(comprido, 'error'))
  act(() => vi.advanceTimersByTime(10_000))
  expect(screen.queryByRole('alert')).not.toBeNull()
  act(() => vi.advanceTimersByTime(1_000))
  expect(screen.queryByRole('alert')).toBeNull()
})

test('cada aviso some 3,5 s depois de entrar, sem levar os outros', () => {
  vi.useFakeTimers()
  const { result } = renderHook(useToast, { wrapper: ProvedorDeAvisos })
  const notify = result.current
  act(() => notify('Primeiro'))
  act(() => vi.advanceTimersByTime(1000))
  act(() => notify('Segundo', 'error'))
  // The first notice is now 3.5 s old and gone, the second only 2.5 s old; one more second brings
  // it to its own limit.
  act(() => vi.advanceTimersByTime(2500))
  expect(screen.queryByText('Primeiro')).toBeNull()
  expect(screen.getByRole('alert').textContent).toBe('Segundo')
  act(() => vi.advanceTimersByTime(1000))
  expect(screen.queryByText('Segundo')).toBeNull()
})
