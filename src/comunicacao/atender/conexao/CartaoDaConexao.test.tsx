// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { CartaoDaConexao } from './CartaoDaConexao'

const servidor = await abrirServidorDosTestes()

test('quem administra só uma empresa não preenche credenciais que o servidor vai recusar', async () => {
  const eu = `orgs/alfa/usuarios/${servidor.uids.Admin}`
  // Restricted before signing in, so the card first renders for an Admin limited to one company.
  await servidor.banco.atualizar(eu, { permissoes: { empresasPermitidas: ['sul'] } })
  await entrarNoTeste(servidor, 'Admin')
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <CartaoDaConexao orgId="alfa" />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // Waits for the status to arrive; otherwise the missing field below could merely mean that the
  // card was still loading.
  await screen.findByText('Não conectado')
  expect(screen.queryByLabelText(/Token de acesso/)).toBeNull()
  // Lifting the restriction must bring the fields into the card already on screen, with no new
  // render call or sign-in.
  await servidor.banco.atualizar(eu, { permissoes: {} })
  await screen.findByLabelText(/Token de acesso/)
})
