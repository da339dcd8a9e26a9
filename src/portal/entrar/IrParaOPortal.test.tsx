// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { IrParaOPortal } from './IrParaOPortal'

// Unmounts the previous case's page; otherwise getByText could find two copies of the same
// sentence and throw.
afterEach(cleanup)

const signOut = vi.fn(async () => {})

function abrir(endereco: string) {
  const roteador = createMemoryRouter([{ path: '*', element: <IrParaOPortal orgId="alfa" /> }], {
    initialEntries: [endereco],
  })
  render(
    <ContextoDeQuemEntrou value={{ signOut } as Partial<ContextoDaPagina> as ContextoDaPagina}>
      <RouterProvider router={roteador} />
    </ContextoDeQuemEntrou>,
  )
  // Hands back a reader instead of the path itself, because the location changes after the click
  // or the redirect and has to be looked up at that moment.
  return () => roteador.state.location.pathname
}

test.each(['/app/campo', '/app/ponto-celular?de=aviso', '/login?app=campo&empresa=alfa'])(
  'quem tem os dois acessos e abre %s lê por que não bate o ponto, e sai dali mesmo',
  endereco => {
    const onde = abrir(endereco)
    screen.getByText('Você está conectado ao Portal do Colaborador. Para bater o ponto, saia primeiro.')
    fireEvent.click(screen.getByRole('button', { name: 'Sair' }))
    expect(signOut).toHaveBeenCalledOnce()
    // The mock is shared by the three addresses: without clearing it, the second would count two
    // calls and toHaveBeenCalledOnce would fail.
    signOut.mockClear()
    fireEvent.click(screen.getByRole('link', { name: 'Voltar ao portal' }))
    expect(onde()).toBe('/portal/alfa')
  },
)

// Plain /login, with no app=campo in its query, is redirected like the other addresses.
test.each(['/app/meu-holerite', '/app/dashboard', '/login', '/relogio'])('%s leva ao portal', endereco =>
  expect(abrir(endereco)()).toBe('/portal/alfa'),
)
