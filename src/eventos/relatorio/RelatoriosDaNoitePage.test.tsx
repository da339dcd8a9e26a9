// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { RelatoriosDaNoitePage } from './RelatoriosDaNoitePage'

// Covers a night far outside a recent period: it must be found when the address itself carries the
// dates.
test('acha-se o relatório de uma noite de há meses', async () => {
  const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
  const noite = { localNome: 'Clube Azul', data: '2026-03-20', status: 'Encerrado' }
  // Status and date both matter here, since the list drops cancelled and future nights.
  await servidor.banco.gravar(`orgs/${lerOrgIdAtual()}/eventos/n1`, {
    ...noite,
    localId: 'l',
    vagas: [],
    escalados: [],
  })
  // The March range in the address includes 2026-03-20, so the page queries that month on its
  // first render.
  render(
    <MemoryRouter initialEntries={['/?de=2026-03-01&ate=2026-03-31']}>
      <ProvedorDeAvisos>
        <AuthProvider>
          <RelatoriosDaNoitePage />
        </AuthProvider>
      </ProvedorDeAvisos>
    </MemoryRouter>,
  )
  // Accepts several matches, as the name may be drawn more than once.
  expect((await screen.findAllByText('Clube Azul')).length).toBeGreaterThan(0)
})
