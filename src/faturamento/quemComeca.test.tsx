// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, within } from '@testing-library/react'
import type { ReactNode } from 'react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { AFaturarPage } from './central/aFaturar/AFaturarPage'
import { PainelDoFaturamentoPage } from './central/painel/PainelDoFaturamentoPage'
import { CartaoFiscalDaEmpresa } from './fiscal/empresa/CartaoFiscalDaEmpresa'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * The previous month, so the contract's first billing falls before the current one and the screens
 * report it as outside the list.
 */
const MES = mesAnterior(hoje().slice(0, 7))
/**
 * One server is shared by all tests here, so whatever a test writes remains for the next ones. The
 * order of the tests therefore matters.
 */
const servidor = await abrirServidorDosTestes()

beforeAll(async () => {
  await servidor.banco.gravar(`${RAIZ}/empresas/e`, { nome: 'Alfa', ativo: true })
  await servidor.banco.gravar(`${RAIZ}/clientes/c`, { nome: 'Beta' })
  await servidor.banco.gravar(`${RAIZ}/contratos/k`, {
    numero: 'CT-1',
    clienteId: 'c',
    empresaId: 'e',
    status: 'Ativo',
    valorMensalCentavos: 3_000_00,
    vigenciaInicio: `${MES}-01`,
    diaVencimento: 10,
  })
})
// Each test starts signed in as Financeiro; a test needing another role signs in again before
// rendering.
beforeEach(() => entrarNoTeste(servidor, 'Financeiro'))
afterEach(cleanup)

/**
 * Screens are mounted inside session, notice and router providers, with a catch-all path so any
 * address shows the same screen.
 */
function abrir(tela: ReactNode) {
  const rotas = createMemoryRouter([
    {
      path: '*',
      element: (
        <AuthProvider>
          <ProvedorDeAvisos>{tela}</ProvedorDeAvisos>
        </AuthProvider>
      ),
    },
  ])
  render(<RouterProvider router={rotas} />)
}

// The starting button is found inside the dialog but not clicked, so the month is still hidden
// when the next test needs it.
test('quem começa pelo painel acha o mês escondido também na janela que o emitiria', async () => {
  abrir(<PainelDoFaturamentoPage />)
  await screen.findByText(/^Fora da lista em .*1 item/)
  fireEvent.click(await screen.findByRole('button', { name: 'Emitir o mês' }))
  await within(await screen.findByRole('dialog')).findByRole('button', { name: /^Começar a faturar em / })
})

test('a primeira fatura aparece com o valor dela, e um botão começa o faturamento no mês dela', async () => {
  abrir(<AFaturarPage />)
  // \s also matches the non-breaking space that currency formatting may put after R$. The 300000
  // centavos of the contract must read as 3.000,00.
  await screen.findByText(/^Fora da lista em .*1 item · R\$\s3\.000,00$/)
  // queryByText looks once without waiting, so the awaited line above must come first; otherwise
  // the absence could be seen before the data loads.
  expect(screen.queryByText(/Nada a faturar/)).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: `Começar a faturar em ${mesBr(MES)}` }))
  expect((await screen.findByRole('list', { name: 'A faturar' })).textContent).toContain('Beta')
  expect(screen.queryByText(/Fora da lista/)).toBeNull()
})

// Passing ehAdmin as false shows that the profile opens without administrator rights.
test('o Financeiro abre o perfil da EFD-Reinf na configuração fiscal', async () => {
  const empresa = { id: 'e', nome: 'Alfa', cnpj: '' }
  abrir(<CartaoFiscalDaEmpresa empresa={empresa} ehAdmin={false} rascunho={undefined} aoRascunhar={() => {}} />)
  fireEvent.click(await screen.findByRole('button', { name: 'Perfil da EFD-Reinf' }))
  await screen.findByLabelText('Nome do contato')
})

test('o município emissor em branco começa no da empresa, e salvar grava-o', async () => {
  await entrarNoTeste(servidor, 'Admin')
  // City and state are enough for the card to show the IBGE code 3509502. The cast allows a
  // partial address holding just the fields this test uses.
  const enderecoPartes = { municipio: 'Campinas', uf: 'SP', ibge: '' } as Empresa['enderecoPartes']
  const empresa = { id: 'e', nome: 'Alfa', cnpj: '', enderecoPartes }
  abrir(<CartaoFiscalDaEmpresa empresa={empresa} ehAdmin rascunho={undefined} aoRascunhar={() => {}} />)
  await screen.findByText('IBGE 3509502')
  fireEvent.click(screen.getByRole('button', { name: 'Salvar dados fiscais' }))
  await screen.findByText('Dados fiscais salvos.')
  // Reads the company back from the database, so the test depends on the stored value and not on
  // the success message alone. toMatchObject ignores the other fields of the record.
  expect(await servidor.banco.ler(`${RAIZ}/empresas/e`)).toMatchObject({ fiscal: { municipioIbge: '3509502' } })
})
