// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { AbasDoContasAPagar } from './AbasDoContasAPagar'

const servidor = await abrirServidorDosTestes()

// The address carries a filter and an id together, to check that closing the bill removes one and
// keeps the other.
test('o link de uma conta abre-a uma vez, e a quem só consulta sem o botão que o servidor recusa', async () => {
  const raiz = `orgs/${AMBIENTE_DE_TESTE}`
  const conta = { descricao: 'Luz da sede', valorCentavos: 100_00, status: 'Pendente', dataVencimento: hoje() }
  // The bill must be stored before the page renders, because the form opens only once the id finds
  // a document.
  await servidor.banco.semGatilhos().gravar(`${raiz}/despesas/luz`, conta)
  // Takes the three write actions away from this user before signing in, leaving one who can only
  // consult.
  await servidor.banco.mesclar(`${raiz}/usuarios/${servidor.uids.Financeiro}`, {
    permissoes: { acoes: { inserir: false, editar: false, excluir: false } },
  })
  await entrarNoTeste(servidor, 'Financeiro')
  const rotas = createMemoryRouter([{ path: '*', element: <AbasDoContasAPagar /> }], {
    initialEntries: ['/app/despesas?f=vencidas&id=luz'],
  })
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <RouterProvider router={rotas} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // Waiting for the form comes first: without it, the missing 'Salvar' below would also pass on a
  // page that had not rendered yet.
  await screen.findByDisplayValue('Luz da sede')
  expect(screen.queryByRole('button', { name: 'Salvar' })).toBeNull()
  // More than one button may be called 'Fechar'; the last in the document is the one clicked.
  fireEvent.click(screen.getAllByRole('button', { name: 'Fechar' }).at(-1)!)
  await waitFor(() => expect(rotas.state.location.search).toBe('?f=vencidas'))
  await waitFor(() => expect(screen.queryByDisplayValue('Luz da sede')).toBeNull())
})
