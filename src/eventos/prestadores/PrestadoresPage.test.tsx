// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { PrestadoresPage } from './PrestadoresPage'

/**
 * One server serves all the cases, so what a case writes is still there for the next; that is why
 * each case writes its own permissions again.
 */
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

// Each row gives the role, whether it may edit, and how many of each face button to expect.
// Financeiro expects 0 even with editing on, so the edit permission alone is not enough.
test.each([
  ['Financeiro', true, 0],
  ['Operacional', true, 1],
  ['Operacional', false, 0],
] as const)('os gestos do rosto só se oferecem a quem o servidor deixa mudá-lo: %s, edita %s', async (...caso) => {
  const [papel, editar, quantos] = caso
  // Inserting stays on in every case because the test has to open the "Novo prestador" window.
  const acoes = { inserir: true, editar, excluir: false }
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids[papel]}`, { permissoes: { acoes } })
  await servidor.banco.gravar('orgs/alfa/prestadores/ana', { nome: 'Ana Lima', status: 'Ativo' })
  await entrarNoTeste(servidor, papel)
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <PrestadoresPage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  // Waiting for the row, and later for the form, keeps a count of 0 from passing merely because
  // nothing had been drawn yet.
  await screen.findByText('Ana Lima')
  fireEvent.click(screen.getByRole('button', { name: 'Novo prestador' }))
  await screen.findByText('Titular da chave')
  // With hidden on, the query also counts buttons outside the accessibility tree, as the page's
  // own may be while a window is open over it.
  for (const name of ['Conferir os rostos', 'Rosto de Ana Lima', 'Salvar e tirar a foto'])
    expect(screen.queryAllByRole('button', { name, hidden: true })).toHaveLength(quantos)
})
