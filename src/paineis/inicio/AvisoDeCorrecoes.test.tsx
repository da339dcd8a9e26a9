// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { AvisoDeCorrecoes } from './AvisoDeCorrecoes'
import { PrimeiroPasso } from './PrimeiroPasso'

test('a quem ainda não cadastrou nenhuma empresa não se diz que os impostos dela saíam errados', async () => {
  const servidor = await abrirServidorDosTestes()
  await entrarNoTeste(servidor, 'Admin')
  render(
    <MemoryRouter>
      <AuthProvider>
        <PrimeiroPasso />
        <AvisoDeCorrecoes hoje="2026-12-29" />
      </AuthProvider>
    </MemoryRouter>,
  )
  await screen.findByText(/Ainda não há nenhuma empresa/)
  expect(screen.queryByText(/O sistema mudou/)).toBeNull()
  await servidor.banco.gravar('orgs/alfa/empresas/e', { nome: 'Sentinela Leste' })
  await screen.findByText(/O sistema mudou/)
  expect(screen.queryByText(/Ainda não há nenhuma empresa/)).toBeNull()
})
