/*
 * Holds one unpaid invoice against the places that show what is owed on it, and demands the same
 * amount from all of them. The invoice was issued and fell due in 2026 but is still open in
 * January 2027, when less tax is withheld, so the amount to pay differs from the net printed on
 * the note. The last test checks that the client's paper and the Pix code ask for that same amount
 * and explain the difference.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import { vencidoPorSituacao } from '@/faturamento/central/andamentoDaCobranca'
import { diferencaNoPagamento } from '@/faturamento/central/detalhe/diferencaNoPagamento'
import { cartoesDaCompetencia } from '@/faturamento/central/painel/cartoesDaCompetencia'
import { dinheiroNaLista } from '@/faturamento/central/totaisDaLista'
import { papelDaFaturaParaEnvio } from '@/faturamento/cobrar/envio/papeis'
import { colunasDaFatura } from '@/faturamento/cobrar/lista/colunas'
import { lerContratos } from '@/faturamento/contratos/leituraDosContratos'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { retencoesDoContrato } from '@/faturamento/retencoes/calcularRetencoes'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { montarCheckupFinanceiro } from '@/financeiro/checkup/montarCheckupFinanceiro'
import { fluxoDasFaturas } from '@/financeiro/projecao/movimentos'
import { separarPorVencimento } from './cartoes/financeiro/lancamentos'
import { vencidoPorCliente } from './cartoes/financeiro/vencidoPorCliente'
import { linhasAReceber, totalDoModo } from './resultado/receber'

const HOJE = '2027-01-06'
const empresa = { id: 'e', nome: 'Vigia Ltda', cnpj: '11222333000181', chavePix: '11222333000181', pixCidade: 'NATAL' }
/**
 * Computed for a December 2026 due date, so the invoice stores the old 4.65% withholding: 972,78
 * on 20.920,00. The tests depend on this staying behind while the clock moves on.
 */
const retencoes = retencoesDoContrato(
  20_920_00,
  { retencoes: { inssRetido: true, pccRetido: true, issRetido: true, issPct: 5 } },
  { vencimento: '2026-12-10' },
).gravadas!
const fatura: Fatura = {
  id: '414',
  numero: '414',
  clienteId: 'c',
  contratoId: 'k',
  empresaId: 'e',
  status: 'Emitida',
  valorCentavos: 20_920_00,
  competencia: '2026-11',
  dataEmissao: '2026-11-30',
  dataVencimento: '2026-12-10',
  retencoes,
}

// Only Date is replaced; real timers keep running, so the asynchronous test is not left waiting.
beforeAll(() => void vi.useFakeTimers({ now: new Date(`${HOJE}T12:00:00-03:00`), toFake: ['Date'] }))
afterAll(() => void vi.useRealTimers())

const painel = { competencia: '2026-11', hoje: HOJE, faturas: [fatura], resultado: { itens: [], porCompetencia: [] } }
const contrato = { id: 'k', clienteId: 'c', status: 'Ativo' } as Contrato
/**
 * A function, like the entries of the table below: the table is built before beforeAll runs, and
 * the calculation has to happen under the fixed clock.
 */
const contratos = () =>
  lerContratos({
    hoje: HOJE,
    indices: null,
    documentos: null,
    encerramentos: [],
    contratos: [contrato],
    postos: [],
    escalas: [],
    pessoas: [],
    faturas: [fatura],
  })

// The stored withholdings are 2.301,20 of INSS, 1.046,00 of ISS and 972,78 of PIS/COFINS/CSLL,
// which leaves 16.600,02. Paid in January, the last one falls to 209,20 of CSLL, so 763,58 comes
// back and the balance is 17.363,60. Calls that take a list read its first entry, which is enough
// with a single invoice.
test.each<[string, () => unknown]>([
  [
    'Contas a Receber',
    () =>
      colunasDaFatura(HOJE)
        .find(({ key }) => key === 'saldo')
        ?.accessor?.(fatura),
  ],
  ['Faturas emitidas', () => dinheiroNaLista(fatura, HOJE).saldoCentavos],
  ['a gaveta dela', () => saldoDaFatura(fatura) + diferencaNoPagamento(fatura, HOJE)!.centavos],
  ['o painel do faturamento', () => cartoesDaCompetencia(painel).find(({ id }) => id === 'vencido')?.centavos],
  ['a cobrança', () => vencidoPorSituacao([fatura], new Map(), HOJE).vencidoCentavos],
  ['o contrato', () => contratos()[0]?.vencidoCentavos],
  ['"Vencido", no Início', () => separarPorVencimento(fluxoDasFaturas([fatura], HOJE), HOJE).vencido.totalCentavos],
  ['"Vencido por cliente"', () => vencidoPorCliente([fatura], HOJE)[0]?.vencidoCentavos],
  ['o BI', () => totalDoModo(linhasAReceber([fatura], [], HOJE), 'vencido', { de: HOJE, ate: HOJE })],
  ['o Fluxo de caixa', () => fluxoDasFaturas([fatura], HOJE)[0]?.valorCentavos],
  [
    'o check-up',
    () =>
      montarCheckupFinanceiro({ faturas: [fatura], hoje: HOJE, empresas: [], categorias: [] }).itens[0]?.valorCentavos,
  ],
])('a fatura de dezembro por pagar em janeiro vale o mesmo em toda parte: %s', (_, quanto) =>
  expect(quanto()).toBe(17_363_60),
)

test('e é o que o papel do cliente e o Pix pedem, dizendo por que não é o líquido da nota', async () => {
  const { html } = await papelDaFaturaParaEnvio(fatura, {
    hoje: HOJE,
    clientes: [],
    contas: [],
    empresas: [empresa as Empresa],
  })
  // Tags become spaces and runs of whitespace, non-breaking ones included, become one, so a
  // sentence can be matched across elements.
  const papel = html.replace(/<[^>]+>/g, ' ').replace(/\s+/g, ' ')
  expect(papel).toMatch(/Valor líquido no pagamento R\$ 17\.363,60 Total a pagar R\$ 17\.363,60/)
  expect(papel).toContain(
    'A nota destaca R$ 972,78 de PIS/COFINS/CSLL. Em pagamentos desde 01/01/2027 só se retém CSLL 1%.',
  )
  // In the Pix code, 54 is the field of the amount and 08 its length: "17363.60" has eight
  // characters. Spaces are removed so that a code split for display still matches.
  expect(papel.replaceAll(' ', '')).toContain('540817363.60')
})
