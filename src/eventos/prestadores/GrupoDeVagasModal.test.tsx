// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { GrupoDeVagasModal } from './GrupoDeVagasModal'

// Top-level await makes Vitest finish signing in before it registers or runs the test, so
// AuthProvider already finds an 'Admin' session on first render.
await entrarNoAmbienteDeTeste('Admin')
afterEach(cleanup)

test('o grupo de vagas só conta quem pode receber o convite', async () => {
  // Ana is the one person invited. Bia's eight-digit number is not a valid mobile, and Caio is
  // dropped for his status although his number has the same shape as Ana's. The cast lets each
  // record carry just the fields this count reads.
  const prestadores = [
    { id: 'ana', telefone: '(11) 98765-4321' },
    { id: 'bia', telefone: '3333-4444' },
    { id: 'caio', telefone: '(11) 98765-4322', status: 'Bloqueado' },
  ] as Prestador[]
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <GrupoDeVagasModal prestadores={prestadores} aoFechar={() => {}} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // The first query waits for the asynchronous render; once it resolves, the second can read
  // synchronously.
  expect(await screen.findByText('Convida 1 pessoa, cada uma na sua vez')).toBeTruthy()
  expect(screen.getByText(/ficam de fora: 1 sem celular válido e 1 inativa ou bloqueada/)).toBeTruthy()
})
