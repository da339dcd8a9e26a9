// @vitest-environment happy-dom
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { act, render, screen, waitFor } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { FaturamentoPage } from './FaturamentoPage'

/**
 * Signing in happens before the test, and the same servidor is used to seed the data the page will
 * read.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')

test('quem chega pelo link de uma fatura vê só ela; o link de outra, e o menu, abrem o que pedem', async () => {
  const gravar = (caminho: string, dados: object) =>
    servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
  // Customer and invoice share the id, so ?id=a points at Aurora's invoice and ?id=b at Brisa's.
  for (const [id, nome] of Object.entries({ a: 'Aurora', b: 'Brisa' })) {
    await gravar(`clientes/${id}`, { nome })
    // Dates follow the current day, which keeps both invoices inside the page's month window
    // whenever the test runs.
    const fatura = { clienteId: id, numero: id, status: 'Emitida', valorCentavos: 1000_00, dataVencimento: hoje() }
    await gravar(`faturas/${id}`, { ...fatura, competencia: hoje().slice(0, 7) })
  }
  const rotas = createMemoryRouter([{ path: '*', element: <FaturamentoPage /> }], {
    initialEntries: ['/app/faturas?id=a'],
  })
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <RouterProvider router={rotas} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // Looks only inside table rows and returns names in a fixed order, so neither text elsewhere on
  // the page nor the sorting affects the result.
  const naTabela = () =>
    ['Aurora', 'Brisa'].filter(nome => screen.queryAllByRole('row').some(linha => linha.textContent!.includes(nome)))
  const irPara = (lugar: string) => act(() => rotas.navigate(lugar))
  await waitFor(() => expect(naTabela()).toEqual(['Aurora']))
  // The router stays mounted between steps: this proves that a new link replaces the earlier
  // filter, and the next step that a bare address removes it.
  await irPara('/app/faturas?id=b')
  await waitFor(() => expect(naTabela()).toEqual(['Brisa']))
  await irPara('/app/faturas')
  await waitFor(() => expect(naTabela()).toEqual(['Aurora', 'Brisa']))
})
