// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { render, screen } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { NotasFiscaisPage } from './NotasFiscaisPage'
import { FATURA, notaDeTeste } from './paraTestes'

/**
 * Opened at the top level, so the server exists before the test starts writing to it.
 */
const servidor = await abrirServidorDosTestes()

test('o aviso das rejeitadas abre a nota de que fala, ainda que seja antiga', async () => {
  // Writes under the test organisation with the triggers off, so the records stay exactly as the
  // test sets them.
  const gravar = (caminho: string, dados: object) =>
    servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
  // Dates from 2020 put the fatura and its nota far in the past, which is the point of the test:
  // age must not hide the nota the alert counts.
  await gravar(`faturas/${FATURA.id}`, { ...FATURA, dataEmissao: '2020-01-10', dataVencimento: '2020-02-10' })
  // A distinctive name, so that finding it on screen proves this nota is listed.
  const tomador = { ...notaDeTeste().tomador, nome: 'Condomínio Aurora' }
  await gravar('notas_fiscais/a', notaDeTeste({ tomador, situacao: 'rejeitada', criadaEm: '2020-01-10T12:00:00Z' }))
  await entrarNoTeste(servidor, 'Financeiro')
  // The catch-all path renders the page at whatever address; what matters is the ver=rejeitadas
  // query, the same one the alert links to.
  const rotas = createMemoryRouter([{ path: '*', element: <NotasFiscaisPage /> }], {
    initialEntries: ['/app/notas-fiscais?ver=rejeitadas'],
  })
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <RouterProvider router={rotas} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // First the alert with its count, then the nota: both must appear from the same data.
  await screen.findByText('1 nota(s) rejeitada(s) sem nova emissão')
  await screen.findByText('Condomínio Aurora')
})
