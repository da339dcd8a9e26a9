// @vitest-environment happy-dom

import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { render, screen } from '@testing-library/react'
import { MemoryRouter, Route, Routes } from 'react-router'
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { acaoDaCobrancaAgrupada } from '../agrupada/acoes'
import { PortalFinanceiroPage } from './PortalFinanceiroPage'

const servidor = await abrirServidorDosTestes()
/**
 * Paths are relative to the test organisation, so a test writes 'faturas/x' and the document lands
 * under orgs/ of AMBIENTE_DE_TESTE.
 */
const gravar = (caminho: string, dados: object) => servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const criarLink = noServidor<typeof import('../servidor/linkPortalFinanceiro.funcao')>('linkPortalFinanceiro')

/**
 * The number doubles as the document id, which lets the test group invoices by name. 700_00 is
 * 70000 centavos, R$ 700,00, and a negative venceEmDias means overdue. mais is spread last so that
 * it can override status.
 */
const emitida = (numero: string, venceEmDias: number, mais: object = {}) =>
  gravar(`faturas/${numero}`, {
    numero,
    clienteId: 'c',
    empresaId: 'e',
    status: 'Emitida',
    valorCentavos: 700_00,
    dataVencimento: somarDias(hoje(), venceEmDias),
    ...mais,
  })

test('a dívida mais antiga vem primeiro, seja de uma fatura ou de várias juntas; o que já se pagou, no fim', async () => {
  // The amount paid equals the amount due, so these invoices owe nothing and belong to the final
  // group.
  const paga = { status: 'Paga', valorPagoCentavos: 700_00 }
  await gravar('clientes/c', { nome: 'Aurora', email: 'sindico@aurora.example' })
  await gravar('empresas/e', { nome: 'Guarda', cnpj: '11222333000181', chavePix: '11222333000181', pixCidade: 'Rio' })
  await emitida('janeiro', 20)
  await emitida('outubro', -70, paga)
  await emitida('agosto', -130)
  await emitida('setembro', -100)
  await emitida('dezembro', -10)
  await emitida('novembro', -40, paga)
  await entrarNoTeste(servidor, 'Financeiro')
  // The charge falls due today, between dezembro (10 days late) and janeiro (20 days ahead), and
  // has to appear there. Its two invoices are still owed but move behind janeiro, since they are
  // paid through the charge.
  await acaoDaCobrancaAgrupada({ acao: 'criar', faturaIds: ['agosto', 'setembro'], vencimento: hoje() })
  const { token } = await criarLink({ clienteId: 'c' })

  const { container } = render(
    <ProvedorDeAvisos>
      <MemoryRouter initialEntries={[`/minhas-faturas/${token}`]}>
        <Routes>
          <Route path="/minhas-faturas/:token" element={<PortalFinanceiroPage />} />
        </Routes>
      </MemoryRouter>
    </ProvedorDeAvisos>,
  )
  // The list exists only after the server answers, so the summaries must not be read before this
  // text appears.
  await screen.findByText(/Fatura dezembro/)
  const nomes = [...container.querySelectorAll('summary')].map(({ textContent }) => textContent)
  // toEqual also fixes the count at seven. Partial matches are enough because a summary also
  // carries the due date and badge, and the charge's number comes from a server sequence.
  expect(nomes).toEqual(
    [
      'Fatura dezembro',
      'Cobrança ',
      'Fatura janeiro',
      'Fatura agosto',
      'Fatura setembro',
      'Fatura novembro',
      'Fatura outubro',
    ].map(nome => expect.stringContaining(nome)),
  )
})
