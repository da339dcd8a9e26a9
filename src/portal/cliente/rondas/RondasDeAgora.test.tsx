// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { RondasDeAgora } from './RondasDeAgora'

// Awaited at the top level so that the session exists before the component, which reads through
// it, is rendered.
await entrarNoAmbienteDeTeste('Cliente')

test('da base que fechou neste período o cliente ainda lê as noites', async () => {
  // Builds a base point that is now inactive, with a pause starting at `de` and no end. The cast
  // lets the test give only the fields that matter here.
  const fechada = (nome: string, de: string) =>
    ({
      ...{ id: nome, nome, tipo: 'permanencia', clienteId: 'cliente-1', checkpoints: [], janelasBase: [] },
      ...{ status: 'Inativo', pausas: [{ de, ate: null }] },
    }) as never
  // Guarita closed on 4 March, inside the period below, and Doca on 20 February, before it began.
  const rondas = [fechada('Guarita', '2024-03-04T15:00:00Z'), fechada('Doca', '2024-02-20T15:00:00Z')]
  const periodo = { de: '2024-03-01', ate: '2024-03-07' }
  render(
    <AuthProvider>
      <RondasDeAgora clienteId="cliente-1" postoId="" rondas={rondas} periodo={periodo} agora={Date.now()} />
    </AuthProvider>,
  )
  // Comparing the whole list of headings also proves that Doca is absent, not merely that Guarita
  // is there.
  expect((await screen.findAllByRole('heading')).map(({ textContent }) => textContent)).toEqual([
    'Ponto base — Guarita',
  ])
})
