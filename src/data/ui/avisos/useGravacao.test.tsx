// @vitest-environment happy-dom
import { act, cleanup, renderHook, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { largarEspera } from '../janelas/edicoes'
import { ProvedorDeAvisos } from './toasts'
import { useGravacao } from './useGravacao'

afterEach(cleanup)

/**
 * Returns the `result` holder and not its current value, so that `atual.current` shows the latest
 * render.
 */
const usar = (como?: Parameters<typeof useGravacao>[0]) =>
  renderHook(() => useGravacao(como), { wrapper: ProvedorDeAvisos }).result

// An empty phrase is a silent success, null is a withdrawal and also silent, and a rejection
// becomes an error phrase built from the name of the activity.
test.each([
  ['que deu certo', async () => 'Turno salvo.', true, 'Turno salvo.'],
  ['que não tem o que dizer', async () => '', true, ''],
  ['de que a pessoa desistiu', async () => null, false, ''],
  ['que falhou', () => Promise.reject(new Error()), false, 'Não consegui salvar o turno.'],
])('a gravação %s', async (_, fazer, deuCerto, aviso) => {
  const atual = usar()
  await act(async () => expect(await atual.current.gravar(fazer, 'salvar o turno')).toBe(deuCerto))
  expect(document.querySelector('[aria-live]')?.textContent).toBe(aviso)
  expect(atual.current.gravando).toBe(false)
})

test('o segundo clique não grava de novo, nem antes de a tela se redesenhar', async () => {
  const atual = usar()
  const fazer = vi.fn(async () => 'Turno salvo.')
  await act(async () => {
    // Both calls come from the same render, where `gravando` is still false for each; only the ref
    // inside the hook can stop the second.
    const { gravar } = atual.current
    expect(await Promise.all([gravar(fazer), gravar(fazer)])).toEqual([true, false])
  })
  expect(fazer).toHaveBeenCalledOnce()
})

test('o que se pede para outra linha não espera pela primeira, nem se perde', async () => {
  const atual = usar()
  let chegar = (_: string) => {}
  await act(async () => {
    // `gravar` calls its function before its first await, so `chegar` already holds the real
    // resolver when this line ends, and 'zoé' stays pending.
    const primeira = atual.current.gravar(() => new Promise<string>(resolver => (chegar = resolver)), '', 'zoé')
    expect(await atual.current.gravar(async () => 'Ana presente.', '', 'ana')).toBe(true)
    // The same act is refused while its first save is pending, although 'ana' has just gone
    // through.
    expect(await atual.current.gravar(async () => '', '', 'zoé')).toBe(false)
    chegar('Zoé presente.')
    expect(await primeira).toBe(true)
  })
  expect(atual.current.gravando).toBe(false)
})

test('quem fechou a janela sem esperar não ouve que deu certo: fecharia a seguinte', async () => {
  const atual = usar()
  await act(async () => {
    const gravando = atual.current.gravar(async () => '')
    // Falls between the reading `gravar` takes at its start and the one it takes after the save.
    // The two differ, so the answer is false even though the save went through.
    largarEspera()
    expect(await gravando).toBe(false)
  })
  // Each save takes a new starting reading, so an earlier abandonment does not spoil this one.
  await act(async () => expect(await atual.current.gravar(async () => '')).toBe(true))
})

test('o erro se mostra na janela, nas palavras dela, até se tentar de novo', async () => {
  const mostrarErro = vi.fn()
  const atual = usar({ frase: () => 'O governo recusou.', mostrarErro })
  await act(() => atual.current.gravar(() => Promise.reject(new Error())))
  expect(screen.queryByRole('alert')).toBeNull()
  // The empty phrase comes from the start of the attempt, where the previous error is cleared.
  expect(mostrarErro.mock.calls.flat()).toEqual(['', 'O governo recusou.'])
})
