/*
 * Checks that events money reaches the company's books once, in the right month and at the right
 * amount. Most tests take the shared REGISTROS, change a few fields, turn them into invoices and
 * expenses with `titulosDosEventos`, and feed those to the finance reports, the cash flow forecast
 * or the double-count warning. Two tests stop earlier, at the searches of `buscasDosEventos`, and
 * check which stored records a period would bring. The amounts are chosen to be told apart, so a
 * wrong total shows which part went missing.
 */
import { passaNosFiltros } from '@nuvem/comum/consulta'
import { planejar } from '@nuvem/servidor/armazem/plano'
import { expect, test } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { mesesSemFolha } from '@/financeiro/custoDaFolha/mesesSemFolha'
import { LINHA_DO_NAO_EXPLICADO } from '@/financeiro/demonstrativos/motor/linhasDeSaldo'
import { montarDemonstrativo } from '@/financeiro/demonstrativos/motor/montarDemonstrativo'
import { lerFiltros } from '@/financeiro/demonstrativos/quadro/filtros'
import { montarDfc } from '@/financeiro/demonstrativos/resumos/montarDfc'
import { montarDre } from '@/financeiro/demonstrativos/resumos/montarDre'
import { fluxoDasDespesas, fluxoDasFaturas } from '@/financeiro/projecao/movimentos'
import { tributosEstimados } from '@/financeiro/projecao/tributos/tributosEstimados'
import { acesso } from '../acesso'
import { faturaDeEventoComoFatura } from '../faturas/faturaDeEventoComoFatura'
import type { EventoEmLista } from '../tipos'
import type { DiariaDeEvento, FaturaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import { buscasDosEventos } from './buscasDosEventos'
import { contadosDuasVezes } from './contadosDuasVezes'
import { type RegistrosDosEventos, titulosDosEventos } from './titulosDosEventos'

/**
 * One day after the night of the 28th and still inside December, so the night is past while the
 * invoice, due on 2027-01-10, is not.
 */
const HOJE = '2026-12-29'
const BANCO = { fitid: 'x', memo: '', em: '2026-12-29', contaId: 'c' }

/**
 * `mais` comes last and so overrides the defaults; with no `pagamento` or `remessaId`, a diária is
 * still to be paid.
 */
const diaria = (n: number, diariaCentavos: number, mais: Partial<DiariaDeEvento> = {}): DiariaDeEvento => ({
  id: `p${n}`,
  eventoId: 'n',
  localId: 'l',
  localNome: 'Arena',
  data: '2026-12-28',
  prestadorNome: `Ana ${n}`,
  diariaCentavos,
  ...mais,
})
/**
 * 17,335 gross less 1,907 withheld leaves 15,428, the amount that leaves the bank.
 */
const noRecibo = (brutoCentavos: number) => ({ brutoCentavos, descontoCentavos: 1_907, competencia: '2026-12' })
/**
 * Two kinds of key meet here: `noExtrato` goes by the label (a1), `porPresenca` by the diária's id
 * (p3), and `vinculos` ties one to the other. Only p3 and p4 have a receipt entry, so p1 and p2
 * are paid in full.
 */
const REMESSA = {
  id: 'r',
  data: '2026-12-28',
  cnpjPagador: '11222333000181',
  vinculos: { a1: 'p1', a2: 'p2', a3: 'p3', a4: 'p4' },
  recibo: { porPresenca: { p3: noRecibo(17_335), p4: noRecibo(17_335) } },
  noExtrato: { a1: BANCO, a2: BANCO, a3: BANCO, a4: BANCO },
} as unknown as RemessaDeEvento
const FATURA = {
  id: 'f',
  numero: 'EV-2026/0001',
  clienteId: 'casa',
  status: 'emitida',
  competencia: '2026-12',
  totalCentavos: 133_630,
  dataEmissao: '2026-12-28',
  dataVencimento: '2027-01-10',
  emissor: { nome: 'Alfa', id: 'e1' },
} as unknown as FaturaDeEvento
/**
 * The four diárias add up to 76,770 (2 × 21,050 + 2 × 17,335), against an invoice of 133,630.
 */
const REGISTROS: RegistrosDosEventos = {
  faturas: [FATURA],
  diarias: [diaria(1, 21_050), diaria(2, 21_050), diaria(3, 17_335), diaria(4, 17_335)],
  remessas: [],
  noites: [{ id: 'n', status: 'Encerrado' } as EventoEmLista],
  empresas: [{ id: 'e1', nome: 'Alfa', cnpj: '11.222.333/0001-81' } as Empresa],
}
const DEZEMBRO = { de: '2026-12', ate: '2026-12' }

test('a noite encerrada entra no resultado do mês, com a equipe ainda por pagar', () => {
  // No remessa exists yet, so the cost comes from the night being closed, not from any payment.
  const titulos = titulosDosEventos(REGISTROS, HOJE)
  // The result uses gross diárias: 133,630 − 76,770 = 56,860. What is withheld for INSS is still a
  // cost of the company.
  expect(montarDre({ ...titulos, ...DEZEMBRO, empresaId: 'e1' })).toMatchObject({
    receitaBrutaCentavos: 133_630,
    custosPorCategoria: [{ nome: 'Salários e adicionais', valorCentavos: 76_770 }],
    resultadoCentavos: 56_860,
    // Nem estrutura, nem o aviso de quem ficou sem centro de custo.
    estrutura: { custosCentavos: 0 },
    avisos: [],
  })
  // 6% of 133,630 is 8,017.8, rounded to 8,018 centavos.
  const noSimples = { ...REGISTROS.empresas[0]!, regimeTributario: 'simples', simplesPct: 6 } as const
  expect(tributosEstimados({ ...titulos, ...DEZEMBRO, empresas: [noSimples], contratos: [] }).totalCentavos).toBe(8_018)
  // A real payroll expense, but of November. The events' expenses fall in December under the
  // salary category, and still must not pass for December's payroll, so that month stays on the
  // list.
  const folha = { ...titulos.despesas[0]!, origem: ORIGEM_DA_PONTE, dataCompetencia: '2026-11-30' }
  expect(
    mesesSemFolha({ empresas: [], despesas: [folha, ...titulos.despesas], meses: ['2026-12'], hoje: HOJE }),
  ).toEqual(['2026-12'])
  // The night was on the 28th and nobody has paid it, so the forecast puts all four diárias on
  // today rather than on a day already gone.
  expect(fluxoDasDespesas(titulos.despesas, HOJE).map(({ data, situacao }) => `${data} ${situacao}`)).toEqual(
    Array(4).fill(`${HOJE} previsto`),
  )
})

test('paga e recebida pelo extrato, explica o saldo da conta', () => {
  // Marked as paid only in January, on purpose: the extract lines of 2026-12-29 must win, or
  // December's cash would lack these payments.
  const paga = { pagamento: 'pago', pagoEm: '2027-01-03T12:00:00Z', remessaId: 'r' } as const
  const titulos = titulosDosEventos(
    {
      ...REGISTROS,
      faturas: [
        {
          ...FATURA,
          status: 'paga',
          pagoEm: '2026-12-29',
          recebimentos: [{ em: '2026-12-29', valorCentavos: 133_630, contaBancariaId: 'c' }],
        },
      ],
      diarias: REGISTROS.diarias.map(uma => ({ ...uma, ...paga })),
      remessas: [REMESSA],
    },
    HOJE,
  )
  // Cash goes by the net amounts: 2 × 21,050 + 2 × 15,428 = 72,956, and 133,630 − 72,956 = 60,674.
  // The withheld 2 × 1,907 does not leave with the diárias.
  expect(montarDfc({ ...titulos, meses: ['2026-12'], hoje: HOJE }).totais).toMatchObject({
    recebidoCentavos: 133_630,
    pagoOperacionalCentavos: 72_956,
    variacaoCentavos: 60_674,
  })
  // The account goes from 0 on the 27th to 60,674 today, the same as the movements, so nothing may
  // be left in the unexplained line.
  const { linhas, avisos } = montarDemonstrativo(
    'dfc',
    lerFiltros(new URLSearchParams('de=2026-12&ate=2026-12&passo=periodo'), 'dfc', HOJE),
    [],
    HOJE,
    {
      ...titulos,
      contas: [{ id: 'c', apelido: 'Banco' } as ContaFinanceira],
      pontos: [
        { contaId: 'c', em: '2026-12-27', valorCentavos: 0 },
        { contaId: 'c', em: HOJE, valorCentavos: 60_674 },
      ],
      transferencias: [],
      contratos: [],
    },
  )
  const valorDe = (id: string) => linhas.find(uma => uma.id === id)!.celulas[0]!.valorCentavos
  expect([valorDe('variacao'), valorDe(LINHA_DO_NAO_EXPLICADO)]).toEqual([60_674, 0])
  expect(avisos).toEqual([expect.stringContaining('Saldo conferido')])
})

// From the strongest source to the weakest: the extract line, then the date the bank reported,
// then the day the diária was marked as paid. Each case removes one more source.
test.each([
  ['do extrato', { noExtrato: { a1: BANCO } }, '2026-12-29'],
  ['que o banco disse', { noExtrato: {} }, '2026-12-30'],
  ['da baixa', { noExtrato: {}, conciliacao: {} }, '2027-01-03'],
])('a diária saiu no dia %s', (_, mais, dia) => {
  // `mais` is spread last, so the third case can empty the `conciliacao` set just above it; the
  // first keeps both dates and shows that the extract wins.
  const remessa = {
    ...REMESSA,
    conciliacao: { a1: { dataRealISO: '2026-12-30' } },
    ...mais,
  } as unknown as RemessaDeEvento
  const paga = diaria(1, 21_050, { pagamento: 'pago', pagoEm: '2027-01-03T12:00:00Z', remessaId: 'r' })
  const { despesas } = titulosDosEventos({ ...REGISTROS, diarias: [paga], remessas: [remessa] }, HOJE)
  expect(despesas[0]!.dataPagamento).toBe(dia)
})

// Older invoices carry only the sum and the last date, newer ones also list each receipt. Both
// forms must give the same forecast.
test.each([
  ['antiga, só com a soma', { valorPagoCentavos: 50_000, ultimoRecebimentoEm: '2026-12-20' }],
  [
    'com cada recebimento',
    {
      valorPagoCentavos: 50_000,
      ultimoRecebimentoEm: '2026-12-20',
      recebimentos: [{ em: '2026-12-20', valorCentavos: 50_000 }],
    },
  ],
])('o que falta receber de uma fatura recebida em parte não some: %s', (_, mais) => {
  const { faturas } = titulosDosEventos({ ...REGISTROS, faturas: [{ ...FATURA, ...mais }] }, HOJE)
  // 133,630 − 50,000 = 83,630 stays expected on the due date, while the part received keeps its
  // own day.
  expect(fluxoDasFaturas(faturas, HOJE).map(um => `${um.data} ${um.valorCentavos}`)).toEqual([
    '2026-12-20 50000',
    '2027-01-10 83630',
  ])
})

test('o sinal que a casa pagou antes do mês da noite está no caixa do mês em que entrou', () => {
  // The invoice belongs to December, but 50,000 came in on 20 November: a cash search by the
  // invoice's month alone would miss it in November.
  const comSinal = { ...FATURA, valorPagoCentavos: 50_000, ultimoRecebimentoEm: '2026-11-20' }
  const vem = (de: string) =>
    buscasDosEventos({ de, ate: de, caixa: true })!.faturas.some(
      filtros => filtros && passaNosFiltros(filtros, { id: 'f', dados: comSinal }),
    )
  // The search may bring more than the month needs, as October shows, but never less; by January
  // both the last receipt and the invoice's month are past.
  expect(['2026-10', '2026-11', '2026-12', '2027-01'].map(vem)).toEqual([true, true, true, false])
})

test('as diárias pagas no período procuram-se por quando se pagaram, e as das noites seguintes não vêm', () => {
  const indices = acesso.eventos_diarias!.indices!.map((campos, numero) => ({ numero, campos }))
  // The second search is the one by payment date; the first is skipped here.
  const [, pagas] = buscasDosEventos({ de: '2026-12', ate: '2026-12', caixa: true })!.diarias
  const filtros = pagas || []
  // Asks the storage planner which declared index these filters would use, so that a change to
  // them that no longer fits the `pagoEm` index fails here.
  const { indice } = planejar({ colecao: 'orgs/a/eventos_diarias', filtros, ordem: [] }, indices)
  expect(indices[indice!]?.campos).toEqual(['pagoEm'])
  const vem = (data: string, pagoEm: string) => passaNosFiltros(filtros, { id: 'd', dados: { data, pagoEm } })
  // In order: an October night paid on the last day of November, just before the period, still
  // comes; one paid a month earlier does not. A December night is left out of this search even
  // though it was paid in December, and so is a January night paid ahead.
  const casos = [
    vem('2026-10-30', '2026-11-30T12:00:00Z'),
    vem('2026-10-30', '2026-10-31T12:00:00Z'),
    vem('2026-12-01', '2026-12-02T12:00:00Z'),
    vem('2027-01-05', '2026-12-02T12:00:00Z'),
  ]
  expect(casos).toEqual([true, false, false, false])
})

// Cancelling an invoice does not undo money already received: cash keeps the 50,000, and revenue
// is 50,000 + 83,630 = 133,630. The third invoice, cancelled with nothing received, must add
// nothing.
test('o que entrou por uma fatura depois cancelada continua no caixa, e com a seguinte soma o que se cobrou', () => {
  const recebida = { valorPagoCentavos: 50_000, ultimoRecebimentoEm: '2026-12-20' }
  const cancelada = { ...FATURA, ...recebida, status: 'cancelada' } as const
  const seguinte = { ...FATURA, id: 'g', totalCentavos: 83_630 }
  const semNada = { ...FATURA, id: 'h', status: 'cancelada' } as const
  const { faturas } = titulosDosEventos({ ...REGISTROS, diarias: [], faturas: [cancelada, seguinte, semNada] }, HOJE)
  expect(montarDfc({ faturas, despesas: [], meses: ['2026-12'], hoje: HOJE }).totais.recebidoCentavos).toBe(50_000)
  expect(montarDre({ faturas, despesas: [], ...DEZEMBRO }).receitaBrutaCentavos).toBe(133_630)
})

test('o que a conciliação criou antes de casar com os eventos diz-se contado duas vezes', () => {
  const aoBanco = { pagamento: 'pago', pagoEm: '2026-12-28T12:00:00Z', remessaId: 'r' } as const
  // With no extract line tied to the diárias, the expenses created from the bank's lines may be
  // the same payments seen again.
  const remessas = [{ ...REMESSA, noExtrato: {} } as RemessaDeEvento]
  const diarias = REGISTROS.diarias.map(uma => ({ ...uma, ...aoBanco }))
  const { faturas, despesas } = titulosDosEventos({ ...REGISTROS, diarias, remessas }, HOJE)
  const daLinha = { criadoPelaLinha: 'x', dataPagamento: HOJE }
  const criado = { id: 'c', clienteId: 'c', status: 'Paga', valorCentavos: 133_630, ...daLinha } as const
  // 21,050 matches p1 or p2 in full; 15,428 matches p3 or p4 net of INSS. Together they make the
  // R$ 364,78 of the warning.
  const pagas = [21_050, 15_428].map((valor, i) => ({
    id: `d${i}`,
    status: 'Pago',
    valorCentavos: valor,
    ...daLinha,
  })) as Despesa[]
  // Adds the records made in the conciliation to the events' own titles, as both sit side by side
  // in the books.
  const avisos = (recebimento: Fatura, pagamentos: Despesa[] = []) =>
    contadosDuasVezes({ faturas: [...faturas, recebimento], despesas: [...despesas, ...pagamentos] })
  expect(avisos(criado, pagas)).toEqual([
    'R$ 1.336,30 podem estar contados duas vezes: um recebimento criado na conciliação e a fatura EV-2026/0001. Na conciliação, desfaça a linha e case-a com a fatura.',
    expect.stringMatching(/^R\$ 364,78 podem estar contados duas vezes: 2 despesas criadas/),
  ])
  // The same amount two days earlier is not taken for this invoice.
  expect(avisos({ ...criado, dataPagamento: '2026-12-27' })).toEqual([])
  // One centavo of difference is enough for no warning.
  expect(avisos({ ...criado, valorCentavos: 133_629 })).toEqual([])
  // A que ainda espera na fila, e alguém pagou pelo celular.
  const naFila = titulosDosEventos(REGISTROS, HOJE).despesas
  // A diária still in the queue has no payment to compare with, so the amount alone is not enough:
  // the description must also point to the person. Both cases carry the same 21,050; only the one
  // naming ANA 1 warns.
  const daFila = (descricao: string) =>
    contadosDuasVezes({ faturas: [], despesas: [...naFila, { ...pagas[0]!, descricao }] })
  expect(daFila('PIX ENVIADO ANA 1')).toEqual([expect.stringContaining('e diárias de eventos por pagar.')])
  expect(daFila('POSTO DE GASOLINA')).toEqual([])
  // A cancelled invoice that received nothing has no money to count twice, even when the amounts
  // are equal.
  const cancelada = faturaDeEventoComoFatura({ ...FATURA, status: 'cancelada' })
  expect(contadosDuasVezes({ faturas: [cancelada, criado], despesas: [] })).toEqual([])
})

test('a noite aberta ou cancelada não custa nada, a não ser o que já foi ao banco', () => {
  const despesas = (status: EventoEmLista['status'], mais: Partial<DiariaDeEvento> = {}) =>
    titulosDosEventos(
      {
        ...REGISTROS,
        diarias: [diaria(1, 21_050, mais)],
        remessas: [REMESSA],
        noites: [{ id: 'n', status, encerradoEm: status === 'Cancelado' ? 'x' : undefined } as EventoEmLista],
      },
      HOJE,
    ).despesas.length
  // The same cancelled night costs nothing while the diária is unpaid, and one expense once it is
  // in a remessa: money sent to the bank stays in the books whatever becomes of the night.
  expect([despesas('Cancelado'), despesas('Cancelado', { pagamento: 'em_remessa', remessaId: 'r' })]).toEqual([0, 1])
})

test('quem só alcança uma empresa não soma o dinheiro das outras', () => {
  // The diárias go in a remessa so that each has a paying company, found by the CNPJ of the
  // remessa; the invoice has its own through `emissor`.
  const pagas = REGISTROS.diarias.map(uma => ({ ...uma, pagamento: 'em_remessa' as const, remessaId: 'r' }))
  const registros = { ...REGISTROS, diarias: pagas, remessas: [REMESSA], soEstasEmpresas: true }
  const quantos = (empresas: Empresa[]) => {
    const { faturas, despesas } = titulosDosEventos({ ...registros, empresas }, HOJE)
    return [faturas.length, despesas.length]
  }
  // Neither issues the invoice nor pays the remessa, so with `soEstasEmpresas` its reader gets
  // nothing, while Alfa's gets the invoice and the four diárias.
  const outra = { id: 'e2', nome: 'Beta', cnpj: '45.723.174/0001-10' } as Empresa
  expect([quantos([...REGISTROS.empresas]), quantos([outra])]).toEqual([
    [1, 4],
    [0, 0],
  ])
})
