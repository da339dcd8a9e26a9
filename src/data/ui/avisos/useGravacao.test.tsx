// @vitest-environment happy-dom
import { act, cleanup, renderHook, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from './toasts'
import { useGravacao } from './useGravacao'

afterEach(cleanup)

const montar = (como?: Parameters<typeof useGravacao>[0]) =>
  renderHook(() => useGravacao(como), { wrapper: ProvedorDeAvisos })
const usar = (...como: Parameters<typeof montar>) => montar(...como).result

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
    const { gravar } = atual.current
    expect(await Promise.all([gravar(fazer), gravar(fazer)])).toEqual([true, false])
  })
  expect(fazer).toHaveBeenCalledOnce()
})

test('a janela que já se largou não ouve que deu certo, e não fecha a seguinte', async () => {
  const { result, unmount } = montar()
  const gravando = result.current.gravar(async () => '')
  unmount()
  expect(await gravando).toBe(false)
})

test('o erro se mostra na janela, nas palavras dela, até se tentar de novo', async () => {
  const mostrarErro = vi.fn()
  const atual = usar({ frase: () => 'O governo recusou.', mostrarErro })
  await act(() => atual.current.gravar(() => Promise.reject(new Error())))
  expect(screen.queryByRole('alert')).toBeNull()
  expect(mostrarErro.mock.calls.flat()).toEqual(['', 'O governo recusou.'])
})
