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

// Each row gives a collection, the extra fields its document needs, the date field, a date on the
// corrected side and one just before it. The folha date 03:00Z is midnight at UTC-3, so one second
// earlier is still 26 December there; the fatura holds a plain day and steps back a whole one.
test.each([
  ['folhas_fechadas', {}, 'fechadaEm', '2026-12-27T03:00:00.000Z', '2026-12-27T02:59:59.000Z'],
  ['faturas', { status: 'Emitida' }, 'dataEmissao', '2026-12-27', '2026-12-26'],
])(
  'o roteiro fica à vista até haver uma conta em %s; só quem as fez antes da correção lê que saíam de outro jeito',
  async (colecao, feita, quando, jaCerta, deAntes) => {
    const servidor = await abrirServidorDosTestes()
    await entrarNoTeste(servidor, 'Admin')
    render(
      <MemoryRouter>
        <AuthProvider>
          <PrimeiroPasso />
          <AvisoDeCorrecoes hoje="2027-01-29" />
        </AuthProvider>
      </MemoryRouter>,
    )
    await screen.findByText(/Ainda não há nenhuma empresa/)
    await servidor.banco.gravar('orgs/alfa/empresas/e', { nome: 'Sentinela Leste' })
    // A 'Prevista' invoice must not count as a first calculation: the roteiro has to stay on
    // screen after it.
    await servidor.banco.gravar('orgs/alfa/faturas/prevista', { status: 'Prevista' })
    await screen.findByText(/até a primeira folha e a primeira fatura/)
    expect(screen.queryByText(/O sistema mudou/)).toBeNull()
    await servidor.banco.gravar(`orgs/alfa/${colecao}/ja-certa`, {
      ...feita,
      competencia: '2026-11',
      [quando]: jaCerta,
    })
    await waitForElementToBeRemoved(() => screen.queryByText(/O roteiro diz/))
    // Checked only after the roteiro has gone, when the page has already reacted to the new
    // document.
    expect(screen.queryByText(/O sistema mudou/)).toBeNull()
    // The earlier document joins the first one, and the notice must appear without a new render
    // call.
    await servidor.banco.gravar(`orgs/alfa/${colecao}/de-antes`, {
      ...feita,
      competencia: '2026-12',
      [quando]: deAntes,
    })
    await screen.findByText(/O sistema mudou/)
  },
)
