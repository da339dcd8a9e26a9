// @vitest-environment happy-dom
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { JanelaDosModelos } from './JanelaDosModelos'

/**
 * This runs at module level and is awaited, so the test session and its `servidor` are in place
 * before the test body reads `banco`.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')

test('o modelo que se desativou volta à escolha, com o texto que a empresa lhe tinha dado', async () => {
  const { banco } = servidor
  const modelo = 'orgs/alfa/ordens_servico_modelos/jardinagem'
  // `nome` is stored beside `desativado`, so the record is both edited and switched off.
  await banco.gravar(modelo, { nome: 'Jardins', desativado: true })
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <JanelaDosModelos aoFechar={() => {}} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  fireEvent.click(await screen.findByRole('button', { name: 'Reativar Jardins' }))
  // The pattern needs the company's own name at the start and the "Editado" seal at the end, so a
  // return to the system's text would not match.
  await waitFor(() => expect(screen.getByRole('button', { name: /^Jardins.*Editado$/ })).toBeTruthy())
  // The screen may change before the record does, so the stored document is awaited separately.
  await waitFor(async () => expect(await banco.ler(modelo)).toMatchObject({ nome: 'Jardins', desativado: false }))
})
