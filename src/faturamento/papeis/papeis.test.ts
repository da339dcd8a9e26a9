/*
 * Checks the financial papers by rendering them to HTML and reading the result as plain text,
 * along with the functions that prepare their labels, lines and situations. One shared invoice of
 * R$ 10.000,00 and one client name serve most cases, and each test spreads its own fields over
 * them. Expected texts follow the order in which the paper shows them, so moving a block can break
 * a test even when its values are right.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { marcaDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import type { Compra } from '@/financeiro/comprar/tipos'
import { entradasDaFatura } from '@/financeiro/demonstrativos/dinheiroDosTitulos'
import { contaDasBaixas } from '@/financeiro/papeis/contaDasBaixas'
import { papelOrdemDeCompra } from '@/financeiro/papeis/papelOrdemDeCompra'
import type { ItemAFaturar } from '../emitir/tipos'
import { registrarRecebimento } from '../receber/registrarRecebimento'
import { retencoesDoContrato } from '../retencoes/calcularRetencoes'
import { retencoesNaBaixa } from '../retencoes/retencoesNaBaixa'
import type { Fatura, NotaDeCredito } from '../tipos'
import { comSaldoParaCliente, linhasDaFatura, rotuloDaRetencao, situacaoDaFaturaParaCliente } from './faturaParaCliente'
import { papelAFaturar } from './papelAFaturar'
import { papelCartaDeReajuste } from './papelCartaDeReajuste'
import { papelContasAReceber } from './papelContasAReceber'
import { papelDaFaturaParaCliente } from './papelDaFaturaParaCliente'
import { papelReciboDeRecebimento } from './papelReciboDeRecebimento'

const marca = marcaDoPapelFinanceiro({ nome: 'Vigia Ltda' })
/**
 * Holds a tag and an ampersand on purpose, so the papers must escape it.
 */
const clienteNome = '<i>Sol</i> & Mar'
/**
 * PIS/COFINS/CSLL at 4.65% of 1,000,000 cents is 46,500, which leaves the net of 953,500 expected
 * further down.
 */
const retencoes = retencoesDoContrato(1_000_000, { retencoes: { pccRetido: true } }).gravadas!
const FATURA: Fatura = {
  id: 'f',
  status: 'Emitida',
  clienteId: 'c',
  valorCentavos: 1_000_000,
  dataVencimento: '2026-12-10',
}

/**
 * Tags go first and spaces are collapsed next. Only the escaped form of the name turns into
 * CLIENTE: a name printed raw would lose its <i> as a tag and fail the tests that look for
 * CLIENTE.
 */
const lido = (html: string) =>
  html
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ')
    .replace('&lt;i&gt;Sol&lt;/i&gt; &amp; Mar', 'CLIENTE')

// Covers a name with both the word and the rate, with only one of them, with neither, and a blank
// name with a zero rate, which falls back to "Retenção".
test.each([
  ['PIS retida (0,65%)', 0.65, 'PIS retida (0,65%)'],
  ['CSLL retida', 1, 'CSLL retida (1%)'],
  ['INSS (11%)', 11, 'INSS retido (11%)'],
  ['ISS', 2.5, 'ISS retido (2,5%)'],
  [' ', 0, 'Retenção retido'],
])('a retenção "%s"', (rotulo, pct, esperado) => expect(rotuloDaRetencao(rotulo, pct)).toBe(esperado))

// The cases check, in order: deductions with the paid part derived, a discount larger than the
// invoice, withholdings with zero gross being ignored, and withholdings leading to the net.
test.each<[Partial<Parameters<typeof linhasDaFatura>[0]>, string]>([
  [
    { descontoCentavos: 30_000, creditoCentavos: 20_000, saldoCentavos: 900_000 },
    'Valor da fatura 10000; Desconto -300; Abatimentos (notas de crédito) -200; Já pago -500; Total a pagar 9000',
  ],
  [{ descontoCentavos: 2_000_000, creditoCentavos: 100 }, 'Valor da fatura 10000; Desconto -10000; Saldo 0'],
  [{ retencoes: { ...retencoes, brutoCentavos: 0 } }, 'Valor da fatura 10000; Já pago -10000; Saldo 0'],
  [
    { retencoes, saldoCentavos: 953_500 },
    'Valor dos serviços 10000; PIS/COFINS/CSLL retido (4,65%) — recolhido por você -465; Valor líquido da nota 9535; Total a pagar 9535',
  ],
])('a composição %#', (campos, esperado) => {
  // A case without its own balance is taken as settled, because saldoCentavos starts at 0. Values
  // are divided by 100 to compare in reais.
  const linhas = linhasDaFatura({ valorCentavos: 1_000_000, saldoCentavos: 0, ...campos })
  expect(linhas.map(({ rotulo, valorCentavos }) => `${rotulo} ${valorCentavos / 100}`).join('; ')).toBe(esperado)
})

/**
 * The date is already five days past on the day used by the tests, so showing the rule proves that
 * an estimate does not count as overdue.
 */
const POR_ATESTAR: Partial<Fatura> = {
  dataVencimento: '2026-12-05',
  vencimentoPor: { condicao: { tipo: 'apos-atesto', dias: 30 }, regra: '30 dias após o atesto', estimado: true },
}
/**
 * With a grouping added, the same estimated invoice goes by its date again and becomes overdue by
 * five days.
 */
const agrupamento = { id: 'g', numero: 'CB000001', pagadorClienteId: 'c' }

// The day is fixed at 2026-12-10 and the balance at one cent unless the case changes it. The 15th
// and 16th test both sides of the five-day limit.
test.each([
  [{ saldoCentavos: 0, dataPagamento: '2026-12-01' }, 'Paga em 01/12/2026', 'ok'],
  [{ saldoCentavos: 0 }, 'Quitada', 'ok'],
  [{ contestada: true, dataVencimento: '2026-01-01' }, 'Em análise', 'neutro'],
  [{}, 'Em aberto', 'neutro'],
  [{ dataVencimento: '2026-12-16' }, 'Vence em 6 dias', 'neutro'],
  [{ dataVencimento: '2026-12-15' }, 'Vence em 5 dias', 'atencao'],
  [{ dataVencimento: '2026-12-11' }, 'Vence amanhã', 'atencao'],
  [{ dataVencimento: '2026-12-10' }, 'Vence hoje', 'atencao'],
  [{ dataVencimento: '2026-12-09' }, 'Vencida há 1 dia', 'perigo'],
  [POR_ATESTAR, 'Vence 30 dias após o atesto', 'neutro'],
  [{ ...POR_ATESTAR, agrupamento }, 'Vencida há 5 dias', 'perigo'],
])('para o cliente, %j é "%s"', (campos, rotulo, tom) =>
  expect(situacaoDaFaturaParaCliente({ saldoCentavos: 1, ...campos }, '2026-12-10')).toEqual({ rotulo, tom }),
)

test('a fatura leva o Pix do saldo, a não ser que se pague pela cobrança agrupada', () => {
  const fatura = comSaldoParaCliente({ ...FATURA, retencoes })
  // Each call changes one thing: the group charge, the Pix data or the due-date fields. Passing {}
  // for the Pix leaves out the default code.
  const papel = (cobrancaAgrupada: string | null, pix: object = { copiaECola: '000201PIX' }, prazo = {}) =>
    lido(
      papelDaFaturaParaCliente({
        fatura: { ...fatura, ...prazo },
        clienteNome,
        cobrancaAgrupada,
        pagamento: { saldoCentavos: fatura.saldoCentavos, ...pix },
        composicao: linhasDaFatura(fatura),
        situacao: situacaoDaFaturaParaCliente(fatura, '2026-12-10'),
        marca,
      }),
    )
  expect(papel(null)).toMatch(/CLIENTE.*Total a pagar R\$ 9\.535,00 .*000201PIX/)
  expect(papel(null)).toContain('Vencimento 10/12/2026')
  expect(papel(null, {}, POR_ATESTAR)).toContain('Vencimento 30 dias após o atesto')
  expect(papel('AG-7')).toContain('AG-7')
  expect(papel('AG-7')).not.toContain('000201PIX')
  // The negative lookahead makes sure the internal reason for the missing Pix does not follow the
  // sentence meant for the client.
  expect(papel(null, { motivo: 'Cadastre em Contas & Saldos.' })).toMatch(/Peça os dados de pagamento(?!.*Cadastre)/)
})

test('o recibo mostra a retenção do dia do pagamento e os encargos', () => {
  // In January 2027 only CSLL at 1% is withheld: 1,000,000 − 10,000 gives a net of 990,000, and
  // 1,000 of interest brings the amount received to 991,000.
  const retencoesNoPagamento = retencoesNaBaixa(retencoes, '2027-01-05').retencoes
  const fatura = { ...FATURA, retencoes, retencoesNoPagamento, valorPagoCentavos: 991_000, jurosCentavos: 1_000 }
  expect(lido(papelReciboDeRecebimento({ fatura, clienteNome, marca }))).toMatch(
    /Juros de mora R\$ 10,00 Total recebido \(com encargos\) R\$ 9\.910,00 .* Líquido a receber R\$ 9\.900,00/,
  )
})

test('o recibo de uma parte não diz que a fatura está paga, e traz o dia em que a parte entrou', () => {
  const { patch } = registrarRecebimento(FATURA, { em: '2026-12-05', valorCentavos: 400_000 })
  const recibo = (fatura: Fatura) => lido(papelReciboDeRecebimento({ fatura, clienteNome, marca }))
  expect(recibo({ ...FATURA, ...patch })).toMatch(
    / Recebida em parte Valor recebido R\$ 4\.000,00 Data do recebimento 05\/12\/2026 /,
  )
  // The second receipt starts from the invoice already changed by the first, so that 400,000 and
  // 600,000 add up to the full value and the paper shows the later date.
  const { patch: resto } = registrarRecebimento({ ...FATURA, ...patch }, { em: '2026-12-09', valorCentavos: 600_000 })
  expect(recibo({ ...FATURA, ...resto })).toMatch(
    / Paga Valor recebido R\$ 10\.000,00 Data do recebimento 09\/12\/2026 /,
  )
})

// A repeated account is named once. A single receipt without an account empties the whole text,
// even though the invoice itself has 'itau'.
test.each([
  [['itau', 'itau'], 'Itaú'],
  [['itau', 'caixa'], 'Itaú e Caixa'],
  [['itau', undefined], ''],
])('o que passou pelas contas %j diz "%s"', (ids, nome) => {
  const contas = [
    { id: 'itau', apelido: 'Itaú' },
    { id: 'caixa', apelido: 'Caixa' },
  ]
  const recebimentos = ids.map(contaBancariaId => ({ em: '2026-12-05', valorCentavos: 1, contaBancariaId }))
  expect(contaDasBaixas(entradasDaFatura({ ...FATURA, contaBancariaId: 'itau', recebimentos }), contas)).toBe(nome)
})

test('a quitada só por nota de crédito não recebeu nada; a antiga sem valor pago, o valor dela', () => {
  // Registered before the clock is faked, so the real one comes back even if an expectation fails.
  onTestFinished(() => void vi.useRealTimers())
  vi.useFakeTimers({ now: new Date('2026-12-10T12:00:00-03:00') })
  const notasCredito = [{ valorCentavos: 1_000_000 } as NotaDeCredito]
  const abatida: Fatura = { ...FATURA, status: 'Paga', notasCredito }
  // Three invoices: one settled by credit alone, which received 0; one paid with no recorded
  // amount, which counts its own 500 cents; and an open one with a net of 953,500. That explains
  // R$ 5,00 received over two invoices.
  const faturas: Fatura[] = [abatida, { ...FATURA, status: 'Paga', valorCentavos: 500 }, { ...FATURA, retencoes }]
  const papel = lido(
    papelContasAReceber({ faturas, nomeDoCliente: () => 'Sol', aging: [], filtros: [clienteNome], marca }),
  )
  expect(papel).toContain(
    'Em aberto R$ 9.535,00 1 fatura(s) Recebido R$ 5,00 2 fatura(s) Recorte deste relatório: CLIENTE',
  )
  // With an empty aging list the section is left out, title included.
  expect(papel).not.toContain('Aging')
  expect(lido(papelReciboDeRecebimento({ fatura: abatida, clienteNome, marca }))).toMatch(
    /Valor recebido R\$ 0,00 .* \(notas de crédito\) -R\$ 10\.000,00 Total recebido R\$ 0,00/,
  )
})

// Both orders have an approver, so the second case shows that a cancelled state wins over the
// approval in the badge.
test.each([
  ['pedido', 'Aprovada'],
  ['cancelado', 'Cancelada'],
] as const)('a ordem de compra aprovada, em "%s", diz "%s"', (estado, selo) => {
  const pedido = { id: 'abcdefgh', estado, itens: [], cotacoes: [], aprovadoPor: 'Ana' } as unknown as Compra
  // The paper shows the first six characters of the id in capitals: 'abcdefgh' becomes ABCDEF.
  expect(lido(papelOrdemDeCompra({ pedido, marca }))).toContain(` ABCDEF ${selo} Fornecedor`)
})

test('a carta dá os doze meses anteriores ao aniversário e a diferença', () => {
  const carta = {
    clienteNome,
    contratoNumero: 'CT-1',
    indice: 'IPCA',
    percentual12m: 4.62,
    marca,
  }
  // 4.62% of 100,000 cents is 4,620, the R$ 46,20 of difference the letter must show.
  const escrita = (aPartirDe: string) =>
    lido(papelCartaDeReajuste({ ...carta, aPartirDe, valorAtualCentavos: 100_000, valorNovoCentavos: 104_620 }))
  // Starting on 31/01/2025, the twelve months run from 01/2024 to 12/2024, and the letter warns
  // that January is billed in full at the new value. Starting on the first of a month needs no
  // such warning.
  expect(escrita('2025-01-31')).toMatch(
    /CLIENTE.*01\/2024 a 12\/2024.*Reajuste \(IPCA · 4,62%\) R\$ 46,20 Novo valor mensal, a partir de 31\/01\/2025 R\$ 1\.046,20 A fatura de 01\/2025 já vem inteira com o novo valor\./,
  )
  expect(escrita('2025-02-01')).not.toContain('já vem inteira')
})

test('o que falta faturar sai somado e por idade', () => {
  // The same item goes in twice, so the totals double: a net of 890 gives R$ 17,80 and a gross of
  // 1,000 gives R$ 20,00, while the row keeps the single values.
  const item = {
    competencia: '2026-09',
    brutoCentavos: 1_000,
    retidoCentavos: 110,
    liquidoCentavos: 890,
    situacao: 'atrasado',
  } as ItemAFaturar
  const nomes = { nomeDoCliente: () => 'Sol', nomeDoContrato: () => '', nomeDaEmpresa: () => 'Vigia' }
  expect(lido(papelAFaturar({ itens: [item, item], hoje: '2026-12-10', filtros: [], marca, ...nomes }))).toMatch(
    /Líquido esperado R\$ 17,80 .* 0 itens R\$ 20,00 2 itens .* Sol Vigia 09\/2026 R\$ 10,00 R\$ 1,10 R\$ 8,90 — Atrasado/,
  )
})
