// @vitest-environment happy-dom

import { usarNuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { criarConta } from '@/contador/paraTestes'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { rotasDe } from '@/shell/inicio/rotas'
import { ContextoDasSalas } from '@/shell/inicio/salas'
import { salas } from '@/telas'

// Replaces one call and keeps the module's other exports. With the connection status failing in
// every test here, the last one can check how an unread status looks.
vi.mock(import('@/comunicacao/atender/chamadas'), async original => ({
  ...(await original()),
  statusDosAmbientes: () => Promise.reject(new Error('sem resposta')),
}))

/**
 * Server and staff account are created once and shared by the tests; only the page is new each
 * time.
 */
const servidor = await abrirServidorDosTestes()
const daEquipe = await criarConta(servidor, 'dona@plataforma.example', { equipe: true })
let pagina: PaginaDeTeste
// The tree is unmounted before its page is closed, so no mounted component is left using it. Every
// test has to call abrirEm, since that is where pagina is assigned.
afterEach(async () => {
  cleanup()
  await pagina.fechar()
})

/**
 * The cloud client is set and signed in before render, so AuthProvider mounts with the login
 * already done. The app's own routes are mounted in memory, and the router is returned for checks
 * on the address.
 */
async function abrirEm(endereco: string, { email, senha }: { email: string; senha: string }) {
  pagina = new PaginaDeTeste(servidor.endereco)
  usarNuvem(pagina.nuvem)
  await pagina.nuvem.autenticacao.entrar(email, senha)
  const roteador = createMemoryRouter(rotasDe(salas), { initialEntries: [endereco] })
  render(
    <ContextoDasSalas value={salas}>
      <AuthProvider>
        <ProvedorDeAvisos>
          <RouterProvider router={roteador} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </ContextoDasSalas>,
  )
  return roteador
}

test('o painel abre na visão geral, e cada seção diz para que serve e tem o seu endereço', async () => {
  const roteador = await abrirEm('/console', daEquipe)
  await screen.findByRole('heading', { name: 'Visão geral' })
  // The overview is the one section whose purpose line is left out.
  expect(screen.queryByText('Para que serve:')).toBeNull()
  const telas = within(screen.getByRole('navigation', { name: 'Telas do console' }))
  expect(telas.getByTitle('Painel do Dono').getAttribute('aria-current')).toBe('page')

  fireEvent.click(screen.getByText('Inteligência artificial'))
  await screen.findByText(/^Desligado\. Para ligar, ponha os ajustes/)
  expect(screen.getByText('Para que serve:')).toBeTruthy()
  expect(roteador.state.location.search).toBe('?secao=ia')
  fireEvent.click(screen.getByText('Apresentar'))
  await screen.findByText(/^Este servidor não tem um ambiente de demonstração/)
})

test('quem não é da equipe da plataforma não vê o console', async () => {
  const roteador = await abrirEm('/console', { email: servidor.emailDe('Admin'), senha: SENHA_DE_TESTE })
  // Matches only the start of the path, as /app may lead on to another screen.
  await waitFor(() => expect(roteador.state.location.pathname).toMatch(/^\/app/))
  expect(screen.queryByText('Painel do Dono')).toBeNull()
})

test('o WhatsApp dos clientes que não se leu não passa por desligado', async () => {
  await abrirEm('/console?secao=whatsapp', daEquipe)
  await screen.findByText('Tentar de novo')
  expect(screen.queryByText('Desligado')).toBeNull()
  // 'Clientes' is also the label of a menu group, which is a plain paragraph; the selector picks
  // the text inside a button.
  fireEvent.click(screen.getByText('Clientes', { selector: 'button *' }))
  const celula = await screen.findByTitle('Conectar ou trocar o WhatsApp deste cliente')
  expect(celula.textContent).toBe('…')
})
