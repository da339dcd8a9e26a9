// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { useEmpresa } from '@/sessao/empresa'
import { EmpresaProvider } from '@/shell/empresa/EmpresaProvider'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { FichaDoFornecedor } from './FichaDoFornecedor'
import type { Fornecedor } from './tipos'

/**
 * One server serves both cases, so the supplier saved by the first is still there when the second
 * runs.
 */
const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
// Two companies are needed because the form shows the Empresa field only when more than one is
// visible.
for (const id of ['matriz', 'filial']) await servidor.banco.gravar(`${RAIZ}/empresas/${id}`, { nome: id })
afterEach(cleanup)

const aoFechar = vi.fn()

/** A ficha de quem trabalha com a filial escolhida no alto da tela. */
function NaFilial() {
  // The button exists only while no company is chosen; clicking it makes the form mount with the
  // branch already selected.
  const { empresaSelecionada, setEmpresaSelecionada } = useEmpresa()
  if (empresaSelecionada) return <FichaDoFornecedor aoFechar={aoFechar} />
  return (
    <button type="button" onClick={() => setEmpresaSelecionada('filial')}>
      Filial
    </button>
  )
}

// The first column is both the case title and the supplier's name, which lets each case find its
// own record.
test.each([
  ['de todas', undefined, ''],
  ['só da matriz', 'matriz', 'matriz'],
])(
  'o fornecedor novo é de todas as empresas, seja qual for a escolhida, até alguém dizer outra coisa: %s',
  async (nome, escolhida, empresaId) => {
    // Clears what the previous case left in the session, since the test must start at the Filial
    // button.
    sessionStorage.clear()
    await entrarNoTeste(servidor, 'Financeiro')
    const rotas = createMemoryRouter([{ path: '*', element: <NaFilial /> }])
    render(
      <AuthProvider>
        <ProvedorDeAvisos>
          <EmpresaProvider>
            <RouterProvider router={rotas} />
          </EmpresaProvider>
        </ProvedorDeAvisos>
      </AuthProvider>,
    )
    fireEvent.click(await screen.findByRole('button', { name: 'Filial' }))
    fireEvent.change(await screen.findByLabelText(/^Razão social/), { target: { value: nome } })
    const empresa = await screen.findByRole('combobox', { name: 'Empresa' })
    // The branch is selected by now, so this proves that the selection does not leak into a new
    // supplier.
    expect(empresa.textContent).toBe('Todas')
    if (escolhida) {
      fireEvent.click(empresa)
      fireEvent.click(screen.getByRole('option', { name: escolhida }))
    }
    fireEvent.click(screen.getByRole('button', { name: 'Salvar o fornecedor' }))
    // The call to aoFechar is taken as the sign that saving ended; the database is read only
    // afterwards.
    await waitFor(() => expect(aoFechar).toHaveBeenCalled())
    // The mock is shared, and without this reset the second case's wait would pass at once on the
    // first case's call.
    aoFechar.mockClear()
    const gravados = await servidor.banco.buscar<Fornecedor>(`${RAIZ}/fornecedores`)
    expect(gravados.find(um => um.nome === nome)).toMatchObject({ empresaId })
  },
)
