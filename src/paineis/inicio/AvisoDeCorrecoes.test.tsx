// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen, waitForElementToBeRemoved } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { AvisoDeCorrecoes } from './AvisoDeCorrecoes'
import { PrimeiroPasso } from './PrimeiroPasso'

afterEach(cleanup)

test.each([
  ['folhas_fechadas', {}],
  ['faturas', { status: 'Emitida' }],
])(
  'o roteiro fica à vista até haver uma conta em %s; só quem tem as de outros meses lê que saíam de outro jeito',
  async (colecao, feita) => {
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
    await servidor.banco.gravar('orgs/alfa/empresas/e', { nome: 'Sentinela Leste' })
    await servidor.banco.gravar('orgs/alfa/faturas/prevista', { status: 'Prevista' })
    await screen.findByText(/até a primeira folha e a primeira fatura/)
    expect(screen.queryByText(/O sistema mudou/)).toBeNull()
    await servidor.banco.gravar(`orgs/alfa/${colecao}/deste-mes`, { ...feita, competencia: '2026-12' })
    await waitForElementToBeRemoved(() => screen.queryByText(/O roteiro diz/))
    expect(screen.queryByText(/O sistema mudou/)).toBeNull()
    await servidor.banco.gravar(`orgs/alfa/${colecao}/de-antes`, { ...feita, competencia: '2026-11' })
    await screen.findByText(/O sistema mudou/)
  },
)
