// @vitest-environment happy-dom

import { render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import type { PropsDaAbaDoAlmox } from '../pagina/abas'
import { AbaRequisicoes } from './AbaRequisicoes'

// Replaces useCollection alone and keeps the rest of the module real. The read yields an empty
// list together with an error, the case where counting the list would give a believable but false
// 0.
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  useCollection: () => ({ data: [], carregando: false, erro: new Error('caiu') }),
}))

test('as requisições que não se conseguiram ler não se contam como zero', () => {
  render(
    <MemoryRouter>
      <AbaRequisicoes {...({ cadastro: {} } as PropsDaAbaDoAlmox)} />
    </MemoryRouter>,
  )
  expect(screen.getByRole('button', { name: /Para aprovar/ }).textContent).toContain('—')
})
