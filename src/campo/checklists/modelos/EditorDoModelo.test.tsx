// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { lerModelo } from '../checklistMotor'
import { EditorDoModelo } from './EditorDoModelo'

/**
 * One server serves both tests, opened once through top-level await before either of them runs.
 */
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

test('o que se muda enquanto o salvar espera pelos dados ainda se confere', async () => {
  await entrarNoTeste(servidor, 'Admin')
  const aoFechar = vi.fn()
  // The model is only passed as a prop and never stored, so the checklists collection stays empty
  // until a save succeeds.
  const modelo = lerModelo({ id: 'abertura', nome: 'Abertura', itens: [{ id: 'a', titulo: 'Luzes acesas' }] })
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <EditorDoModelo modelo={modelo} duplicar aoFechar={aoFechar} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  const gravados = () => servidor.banco.buscar('orgs/alfa/checklists')
  const escrever = (value: string) => fireEvent.change(screen.getByLabelText(/^Nome/), { target: { value } })
  const salvar = () => fireEvent.click(screen.getByRole('button', { name: 'Salvar modelo' }))
  // Postos, clientes e equipe ainda não chegaram.
  salvar()
  escrever('')
  await waitFor(() => expect(screen.getByLabelText(/^Nome/).getAttribute('aria-invalid')).toBe('true'))
  // The first click was made with a valid name, yet nothing may be stored: the check has to see
  // the name emptied afterwards.
  expect(await gravados()).toEqual([])

  escrever('Abertura da loja')
  await waitFor(() => {
    // Clicks again on each retry until the editor has asked to close, since a single click might
    // come too early to count.
    if (!aoFechar.mock.lastCall) salvar()
    expect(aoFechar).toHaveBeenCalled()
  })
  // toMatchObject also compares the length of the array, so a second copy stored by the repeated
  // clicks would fail here.
  expect(await gravados()).toMatchObject([{ nome: 'Abertura da loja' }])
})

test('quem escolheu um modelo pronto ainda pode começar em branco', async () => {
  await entrarNoTeste(servidor, 'Admin')
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <EditorDoModelo modelo={null} aoFechar={() => {}} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  const escolher = async (nome: string) => {
    fireEvent.click(screen.getByLabelText('Partir de um modelo pronto'))
    fireEvent.click(await screen.findByRole('option', { name: nome }))
  }
  await escolher('Supervisão do posto')
  // There is one "Tirar" button per item, so counting them counts the items. No question had to be
  // answered, because no item had a name yet.
  expect((await screen.findAllByRole('button', { name: /^Tirar: / })).length).toBeGreaterThan(3)
  await escolher('Começar em branco')
  // Now there are named items to lose, so going back to blank waits for this confirmation.
  fireEvent.click(await screen.findByRole('button', { name: 'Tirar os itens' }))
  await waitFor(() => expect(screen.queryAllByRole('button', { name: /^Tirar: / })).toEqual([]))
  expect(screen.getByLabelText('Partir de um modelo pronto').textContent).toBe('Começar em branco')
})
