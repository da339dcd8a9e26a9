// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { CentralDoContadorPage } from '../../ativar/CentralDoContadorPage'
import { idDaLinhaDeBase, novoRascunho } from '../../valores/lote'
import { LOTES } from '../../valores/tipos'

/**
 * Opened once for the whole file, so the second case runs over the data left by the first. This
 * works because each case writes the same two paths again before rendering.
 */
const servidor = await abrirServidorDosTestes()

afterEach(cleanup)

// The last column is how many times the warning must appear on the screen.
test.each([
  ['a primeira linha de base liga a trava', null, 1],
  ['com a trava à espera do contador, a de outra empresa já não a liga', '2026-05-04T12:00:00.000Z', 0],
])('%s', async (_, linhaDeBaseEm, vezes) => {
  const raiz = `orgs/${AMBIENTE_DE_TESTE}`
  const ativadaEm = '2026-05-01T12:00:00.000Z'
  // The lock is off in both cases and only `linhaDeBaseEm` differs, so the warning depends on that
  // date alone.
  await servidor.banco.mesclar(raiz, { centralContador: { acesso: true, trava: false, ativadaEm, linhaDeBaseEm } })
  const lote = novoRascunho({ empresaId: 'sul', titulo: 'Linha de base', origem: 'linha_de_base' }, 'c', ativadaEm)
  // The id is built by the same helper as real baseline batches because the screen passes the id,
  // along with the batch, when deciding whether it is a baseline.
  await servidor.banco.gravar(`${raiz}/${LOTES}/${idDaLinhaDeBase('sul', 1)}`, {
    ...lote,
    situacao: 'aguardando_aprovacao',
  })
  await entrarNoTeste(servidor, 'Admin')
  render(
    <MemoryRouter initialEntries={['/app/central-contador?aba=pedidos']}>
      <AuthProvider>
        <ProvedorDeAvisos>
          <CentralDoContadorPage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  // Waits for the batch to be on screen first. The query on the next line does not wait, so
  // without this the case expecting zero could pass on a page still loading.
  await screen.findByRole('heading', { name: 'Linha de base' })
  expect(screen.queryAllByText(/^Aprovar liga a trava/)).toHaveLength(vezes)
})
