// @vitest-environment happy-dom

import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Membro } from '../grupos/membros'
import { EditorDePessoa } from './EditorDePessoa'

const { servidor } = await entrarNoAmbienteDeTeste()

test('quem escolhe um grupo que um colega acabou de excluir ouve que foi excluído', async () => {
  const id = servidor.uids.RH
  const perfil = await servidor.banco.ler<Membro>(`orgs/${AMBIENTE_DE_TESTE}/usuarios/${id}`)
  const nada = () => {}
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <EditorDePessoa
            perfil={{ ...perfil!, id }}
            grupos={new Map([['sul', { id: 'sul', nome: 'Sul' }]])}
            aoFechar={nada}
            aoConvidar={nada}
            aoRedefinir={nada}
          />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  fireEvent.click(await screen.findByRole('combobox', { name: 'Grupo principal' }))
  fireEvent.click(screen.getByRole('option', { name: 'Sul' }))
  fireEvent.click(screen.getByRole('button', { name: 'Salvar permissões' }))
  expect(await screen.findByText('Este grupo foi excluído. Escolha outro.')).toBeTruthy()
})
