// @vitest-environment happy-dom

import { entrarComo } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, beforeAll, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { PrazosDpPage } from './PrazosDpPage'

/**
 * One server serves both tests, so the record written below is visible to each of them.
 */
const servidor = await abrirServidorDosTestes()
beforeAll(async () => {
  // An exam date long past keeps this person on the list of deadlines whatever day the tests run.
  const ficha = { nome: 'Ana Lima', status: 'Ativo', asoValidade: '2020-01-01' }
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/funcionarios/ana`, ficha)
})
// Unmounts the page between tests, so the second does not query what the first rendered.
afterEach(cleanup)

async function abrirTela(papel: PapelDeTeste) {
  const pagina = await entrarComo(servidor, papel)
  render(
    <MemoryRouter>
      <AuthProvider>
        <PrazosDpPage />
      </AuthProvider>
    </MemoryRouter>,
  )
  return pagina
}

test('cada prazo leva aonde se resolve', async () => {
  const pagina = await abrirTela('RH')
  const linha = await screen.findByRole('link', { name: /Ana Lima/ })
  expect(linha.getAttribute('href')).toBe('/app/funcionarios?ficha=ana')
  await pagina.fechar()
})

test('uma conferência que falha não parece "nenhum prazo"', async () => {
  const pagina = await abrirTela('Financeiro')
  // Waiting for the refusal comes first: while the page is still loading, the empty-list message
  // could be absent anyway and the next check would prove nothing.
  await screen.findByText(/recusou/)
  expect(screen.queryByText('Nenhum prazo vencido nem vencendo')).toBeNull()
  await pagina.fechar()
})
