// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { EventosClientesPage } from './EventosClientesPage'
import { EventosLocaisPage } from './EventosLocaisPage'

/**
 * One server serves both cases. The records use fixed ids, so the second case writes over the same
 * two documents instead of adding more.
 */
const servidor = await abrirServidorDosTestes()
// Without unmounting, buttons left from one role would be counted in the next.
afterEach(cleanup)

// The second value is how many buttons of each name the role should find.
test.each([
  ['Financeiro', 0],
  ['Operacional', 1],
] as const)('as casas e os contratantes só se mudam na tela de quem o servidor deixa: %s', async (papel, quantos) => {
  await servidor.banco.gravar('orgs/alfa/eventos_locais/clube', { nome: 'Clube', status: 'Ativo' })
  await servidor.banco.gravar('orgs/alfa/eventos_clientes/baile', { nome: 'Baile', status: 'Ativo' })
  await entrarNoTeste(servidor, papel)
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <EventosLocaisPage />
          <EventosClientesPage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  // Both names must be on screen before counting; otherwise the case expecting zero would pass on
  // a page that had not loaded yet.
  await screen.findByText('Clube')
  await screen.findByText('Baile')
  for (const name of ['Nova casa', 'Editar Clube', 'Apagar Clube', 'Novo contratante', 'Editar Baile', 'Excluir Baile'])
    expect(screen.queryAllByRole('button', { name }), name).toHaveLength(quantos)
})
