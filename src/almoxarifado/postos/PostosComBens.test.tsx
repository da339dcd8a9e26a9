// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Acervo } from '../patrimonio/useAcervo'
import { PostosComBens } from './PostosComBens'

await entrarNoAmbienteDeTeste('Operacional')
afterEach(cleanup)

test('os postos que não se leram não passam por nenhum', async () => {
  const acervo = { ativos: [], postos: [], clientePorId: new Map(), catalogo: {} }
  const comLeitura = (erro: string | null) => (
    <MemoryRouter>
      <AuthProvider>
        <PostosComBens
          acervo={{ ...acervo, leituraDosLugares: { carregando: false, erro } } as unknown as Acervo}
          aoAbrir={() => {}}
        />
      </AuthProvider>
    </MemoryRouter>
  )
  const { rerender } = render(comLeitura('sem internet'))
  expect((await screen.findByRole('alert')).textContent).toContain('sem internet')
  expect(screen.queryByText('Nenhum posto cadastrado ainda.')).toBeNull()
  rerender(comLeitura(null))
  await screen.findByText('Nenhum posto cadastrado ainda.')
})
