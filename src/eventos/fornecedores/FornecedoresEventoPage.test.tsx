// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { FornecedoresEventoPage } from './FornecedoresEventoPage'

/**
 * One server serves both tests, so records written by the first are still there in the second;
 * `cleanup` only unmounts the rendered tree.
 */
const servidor = await abrirServidorDosTestes()
const RAIZ = 'orgs/alfa'
afterEach(cleanup)

async function abrir(acao: 'inserir' | 'editar') {
  // The computed key comes last and overrides its `false`: 'editar' gives inserir false, editar
  // true, excluir false.
  const acoes = { inserir: false, editar: false, excluir: false, [acao]: true }
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Operacional}`, { permissoes: { acoes } })
  await servidor.banco.gravar(`${RAIZ}/terceiros/som`, { nome: 'Som & Luz', ativo: true })
  await entrarNoTeste(servidor, 'Operacional')
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <FornecedoresEventoPage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  // Waiting for the company's name means the tests start with the readings already on screen.
  await screen.findByText('Som & Luz')
}

test('quem só cadastra põe gente na equipe de um fornecedor', async () => {
  await abrir('inserir')
  fireEvent.click(screen.getByRole('button', { name: '+ pessoa' }))
  fireEvent.change(await screen.findByLabelText(/^Nome/), { target: { value: 'Rui Lima' } })
  fireEvent.change(screen.getByLabelText(/^CPF/), { target: { value: '529.982.247-25' } })
  fireEvent.change(screen.getByLabelText(/^Função/), { target: { value: 'Som' } })
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  // The click returns before the write ends, so the check is repeated until it passes. The array
  // must hold exactly one person.
  await waitFor(async () =>
    expect(await servidor.banco.buscar(`${RAIZ}/terceiros_pessoas`)).toMatchObject([{ nome: 'Rui Lima' }]),
  )
})

test('a quem só edita não se oferece pôr gente nova, que o servidor recusa', async () => {
  await abrir('editar')
  // Finding 'Editar' first shows that the card has drawn with its permissions, so the missing '+
  // pessoa' below is a real absence and not a screen still loading.
  await screen.findByRole('button', { name: 'Editar' })
  expect(screen.queryByRole('button', { name: '+ pessoa' })).toBeNull()
})
