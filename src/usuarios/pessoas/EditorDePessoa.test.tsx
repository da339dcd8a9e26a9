// @vitest-environment happy-dom

import { AMBIENTE_DE_TESTE, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Membro } from '../grupos/membros'
import { EditorDePessoa } from './EditorDePessoa'

/**
 * Both tests share this one server, so writes carry over: after the second test, the Admin account
 * has a different e-mail.
 */
const { servidor } = await entrarNoAmbienteDeTeste()
// Without unmounting, the second test would find two editors and its `getBy` queries would fail on
// duplicates.
afterEach(cleanup)

/**
 * Opens the editor on the stored profile, so `id` must belong to an existing user. The id is added
 * by hand because the editor compares it with the session's uid.
 */
async function abrirEditor(id: string, grupos = new Map()) {
  const perfil = await servidor.banco.ler<Membro>(`orgs/${AMBIENTE_DE_TESTE}/usuarios/${id}`)
  const nada = () => {}
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <EditorDePessoa
            perfil={{ ...perfil!, id }}
            grupos={grupos}
            aoFechar={nada}
            aoConvidar={nada}
            aoRedefinir={nada}
          />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
}

test('quem escolhe um grupo que um colega acabou de excluir ouve que foi excluído', async () => {
  // The group is given only to the editor's map and isn't written to the database here, as on a
  // screen that still lists a group already gone.
  await abrirEditor(servidor.uids.RH, new Map([['sul', { id: 'sul', nome: 'Sul' }]]))
  fireEvent.click(await screen.findByRole('combobox', { name: 'Grupo principal' }))
  fireEvent.click(screen.getByRole('option', { name: 'Sul' }))
  fireEvent.click(screen.getByRole('button', { name: 'Salvar permissões' }))
  expect(await screen.findByText('Este grupo foi excluído. Escolha outro.')).toBeTruthy()
})

test('o próprio e-mail de acesso só se troca com a senha atual', async () => {
  const { Admin } = servidor.uids
  await abrirEditor(Admin)
  const atualizar = (senha: string) => {
    fireEvent.change(screen.getByLabelText('Senha atual'), { target: { value: senha } })
    fireEvent.click(screen.getByRole('button', { name: 'Atualizar usuário e e-mail' }))
  }
  // This field appears only on one's own account. Waiting for it matters because the `getBy`
  // queries that follow don't wait.
  await screen.findByLabelText('Senha atual')
  fireEvent.change(screen.getByLabelText('E-mail'), { target: { value: 'novo@alfa.example' } })
  atualizar('')
  expect(await screen.findByText('Digite a sua senha atual.')).toBeTruthy()
  atualizar('outra-qualquer')
  expect(await screen.findByText('Senha atual incorreta.')).toBeTruthy()
  // The wrong password must fail before the account is touched, so the old e-mail has to be still
  // there.
  expect((await servidor.contas.ler(Admin))?.email).toBe(servidor.emailDe('Admin'))
  atualizar(SENHA_DE_TESTE)
  expect(await screen.findByText(/^Acesso atualizado!/)).toBeTruthy()
  expect((await servidor.contas.ler(Admin))?.email).toBe('novo@alfa.example')
})
