// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { InicioDoColaborador } from './InicioDoColaborador'

/**
 * The environment and session are prepared once, when the module loads.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Colaborador')
const { banco, uids } = servidor

test('a batida que o DP desconsiderou não aparece ao lado da que ficou no lugar dela', async () => {
  // Links the signed-in user to the employee; without it the page shows no punch card at all.
  await banco.atualizar(`orgs/alfa/usuarios/${uids.Colaborador}`, { funcionarioId: 'ana' })
  const entrada = { funcionarioId: 'ana', tipo: 'Entrada' }
  const desconsiderada = { por: 'Rui', em: `${hoje()}T15:00:00.000Z` }
  // Both punches fall today and share the same tipo, so only the mark separates them. At UTC-3,
  // 11:00Z reads 08:00:00; if the marked one were let through, 08:10:00 would appear as a second
  // entry.
  await banco.gravar('orgs/alfa/pontos/batida', { ...entrada, data: `${hoje()}T11:10:00.000Z`, desconsiderada })
  await banco.gravar('orgs/alfa/pontos/acertada', { ...entrada, data: `${hoje()}T11:00:00.000Z` })
  render(
    <MemoryRouter>
      <AuthProvider>
        <InicioDoColaborador />
      </AuthProvider>
    </MemoryRouter>,
  )
  expect((await screen.findAllByText(/^Entrada · /)).map(({ textContent }) => textContent)).toEqual([
    'Entrada · 08:00:00',
  ])
})
