// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { MemoryRouter, useLocation } from 'react-router'
import { expect, test } from 'vitest'
import { useNavegar, useParametrosDaUrl } from './navegar'

/**
 * The router starts at the last entry, which leaves `/antes` as the place to go back to.
 */
const naLista = ({ children }: { children: ReactNode }) => (
  <MemoryRouter initialEntries={['/antes', '/lista?aba=1']}>{children}</MemoryRouter>
)
/**
 * Changes the parameters it receives and keeps the others, so the result depends on which ones it
 * is given.
 */
const por = (nome: string, valor: string) => (atuais: URLSearchParams) => {
  atuais.set(nome, valor)
  return atuais
}

test('duas trocas seguidas se somam, e sem histórico voltar sai da tela', () => {
  const { result } = renderHook(
    () => ({ lugar: useLocation(), trocar: useParametrosDaUrl()[1], navegar: useNavegar() }),
    { wrapper: naLista },
  )
  // Both changes happen before a new render: if the second started from the rendered address,
  // `setor` would be lost. `replace` adds no entry, so one step back reaches `/antes`.
  act(() => {
    result.current.trocar(por('setor', 'RH'), { replace: true })
    result.current.trocar(por('mes', '2024-01'), { replace: true })
  })
  expect(result.current.lugar.search).toBe('?aba=1&setor=RH&mes=2024-01')
  act(() => void result.current.navegar(-1))
  expect(result.current.lugar.pathname).toBe('/antes')
})
