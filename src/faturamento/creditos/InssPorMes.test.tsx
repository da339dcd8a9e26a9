// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { EmpresaProvider } from '@/shell/empresa/EmpresaProvider'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Fatura } from '../tipos'
import { InssPorMes } from './InssPorMes'

/**
 * One server serves both cases, so what the first wrote is still there for the second, which
 * writes the same paths again.
 */
const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
afterEach(cleanup)

/**
 * Amounts are in cents: 110_00 is R$ 110,00 of INSS. The issue date puts it in 2026-11, the same
 * month as the closing event written below.
 */
const doCliente: Fatura = {
  id: 'f',
  clienteId: 'a',
  empresaId: 'e',
  status: 'Emitida',
  dataEmissao: '2026-11-10',
  valorCentavos: 1000_00,
  retencoes: {
    brutoCentavos: 1000_00,
    itens: [],
    totalRetidoCentavos: 110_00,
    liquidoCentavos: 890_00,
    creditoInssCentavos: 110_00,
  },
}

// An empty list sets no client limit, so the 500_00 from the closing event is compared with the
// 110_00 of the invoice and differs. Limited to client 'a', the screen skips the events and shows
// the invoice figure as a forecast.
test.each([
  [[], 'A Receita confirmou outro valor'],
  [['a'], 'Previsto pelas faturas'],
])('a Receita só se compara com as faturas de todos os clientes (%j)', async (clientesPermitidos, situacao) => {
  await servidor.banco.gravar(`${RAIZ}/empresas/e`, { nome: 'Guarda' })
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: { clientesPermitidos } })
  await servidor.banco.semGatilhos().gravar(`${RAIZ}/reinf_eventos/r`, {
    empresaId: 'e',
    ambiente: 'producao',
    tipo: 'R-2099',
    perApur: '2026-11',
    situacao: 'aceito',
    criadoEm: '2026-12-10T12:00:00.000Z',
    totalizador: {
      tipo: 'R-9011',
      ilegiveis: 0,
      prestados: [{ tomadorCnpj: '11222333000181', baseCentavos: 1, retPrincCentavos: 500_00, retAdicCentavos: 0 }],
    },
  })
  await entrarNoTeste(servidor, 'Financeiro')
  render(
    <MemoryRouter>
      <AuthProvider>
        <EmpresaProvider>
          <InssPorMes faturas={[doCliente]} contratos={[]} desde="" />
        </EmpresaProvider>
      </AuthProvider>
    </MemoryRouter>,
  )
  // The text appears only after asynchronous reads, so findByText waits for it.
  expect(await screen.findByText(situacao)).toBeTruthy()
})
