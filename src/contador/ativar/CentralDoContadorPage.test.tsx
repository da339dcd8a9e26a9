// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { CentralDoContadorPage } from './CentralDoContadorPage'

// Starts on the contadores tab with the Central still off and goes through the real page, session
// and test server. It covers the way from the link in one tab to the confirmation field in
// another.
test('a empresa sem e-mail sabe-o antes de ativar, e de "Contadores e permissões" vai-se ao campo que ativa', async () => {
  const servidor = await abrirServidorDosTestes()
  await entrarNoTeste(servidor, 'Admin')
  render(
    <MemoryRouter initialEntries={['/app/central-contador?aba=contadores']}>
      <AuthProvider>
        <ProvedorDeAvisos>
          <CentralDoContadorPage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  // Waiting for the notice first proves that it shows before activation.
  await screen.findByText('O convite do contador vai por e-mail, e a empresa ainda não tem um.')
  fireEvent.click(await screen.findByRole('link', { name: 'Ative a Central para convidar.' }))
  // The field belongs to a panel loaded after the tab changes, so focus is awaited and not checked
  // at once.
  await waitFor(() => expect(screen.getByLabelText(/Digite ATIVAR/)).toBe(document.activeElement))
})
