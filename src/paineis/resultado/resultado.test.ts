/*
 * Checks the calculations behind the BI with fixed dates and amounts in cents: periods, invoice
 * lines and their totals, pie slices, grouping by house, the money of the nights and the printed
 * page. The invoice tests share LINHAS, built once from HOJE, and filter it by MARCO, so changing
 * one fixture invoice shifts several expected lists and totals. The other tests build their own
 * small inputs and compare exact results.
 */
import { expect, test } from 'vitest'
import type { NoiteDoPeriodo } from '@/eventos/resumo/papelDoPeriodo'
import type { FaturaDeEvento } from '@/eventos/tiposDaNoite'
import { lancarNotaDeCredito } from '@/faturamento/fatura/notaDeCredito'
import type { Fatura, NotaDeCredito } from '@/faturamento/tipos'
import { agruparPorCasa, conselhoDasNoites, dinheiroDasNoites, dinheiroDeCada } from './noites'
import { papelDoBi } from './papelDoBi'
import { fatiasDaPizza, pizzaEmHtml } from './pizza'
import { linhasAReceber, linhasDoModo, periodoDoBi, recebidoEmParte, totalDoModo } from './receber'

// Both ends of a period are included: seven days ending on 3 January start on 28 December, across
// the year. The previous month is taken whole, even when today is the 31st, while the current
// month stops at today rather than at its last day.
test.each([
  ['hoje', '2027-01-03', { de: '2027-01-03', ate: '2027-01-03', rotulo: 'hoje' }],
  ['semana', '2027-01-03', { de: '2026-12-28', ate: '2027-01-03', rotulo: 'nos últimos 7 dias' }],
  ['anterior', '2027-01-31', { de: '2026-12-01', ate: '2026-12-31', rotulo: 'em dezembro' }],
  ['mes', '2027-03-09', { de: '2027-03-01', ate: '2027-03-09', rotulo: 'em março' }],
])('o período "%s" em %s', (tipo, hoje, periodo) => expect(periodoDoBi(tipo, hoje)).toEqual(periodo))

/**
 * Makes MARCO run from 1 to 20 March, so a payment dated the 21st falls outside it.
 */
const HOJE = '2027-03-20'
const MARCO = periodoDoBi('mes', HOJE)
/**
 * Defaults to an issued invoice of 10,000 cents with no due date; the cases below override just
 * what they are about.
 */
const fatura = (id: string, dados: Partial<Fatura>) =>
  ({ id, status: 'Emitida', clienteId: 'c', competencia: '2027-03', valorCentavos: 10_000, ...dados }) as Fatura
/**
 * The lines cover the edges of each mode: paid with and without a payment date, paid after today,
 * overdue, partly paid, without a due date, and merely planned. The event invoice has a different
 * shape, with lowercase status and totalCentavos, and still ends up in the same list.
 */
const LINHAS = linhasAReceber(
  [
    fatura('paga', { status: 'Paga', dataPagamento: '2027-03-05', valorPagoCentavos: 9_000 }),
    fatura('paga-antiga', { status: 'Paga', dataVencimento: '2027-03-10' }),
    fatura('paga-amanha', { status: 'Paga', dataPagamento: '2027-03-21', valorPagoCentavos: 9_000 }),
    fatura('vencida', { dataVencimento: '2027-03-18' }),
    fatura('muito-vencida', { dataVencimento: '2027-02-01', valorPagoCentavos: 4_000, dataPagamento: '2027-02-10' }),
    fatura('sem-vencimento', {}),
    fatura('prevista', { status: 'Prevista', dataVencimento: '2027-03-01' }),
  ],
  [
    {
      id: 'casa',
      status: 'emitida',
      clienteId: 'k',
      totalCentavos: 500,
      dataVencimento: '2027-04-01',
    } as FaturaDeEvento,
  ],
  HOJE,
)

// Received is 9,000 actually paid plus 10,000 for paga-antiga, which lacks payment data and so
// counts at its due date and full value. Overdue is 10,000 plus the 6,000 left of muito-vencida,
// although that one fell due before March. Receivable adds the house's 500 and the undated 10,000
// to those 16,000, giving 26,500; prevista stays out.
test.each([
  ['recebido', ['paga-antiga', 'paga'], 19_000],
  ['vencido', ['muito-vencida', 'vencida'], 16_000],
  ['areceber', ['muito-vencida', 'vencida', 'casa', 'sem-vencimento'], 26_500],
] as const)('%s: a lista, em ordem, e o total dela', (modo, ids, total) => {
  // Order matters here: received lines run from the latest date back, open ones from the earliest
  // due date on, with the undated one last.
  expect(linhasDoModo(LINHAS, modo, MARCO).map(({ id }) => id)).toEqual(ids)
  expect(totalDoModo(LINHAS, modo, MARCO)).toBe(total)
})

test('a quitada só por nota de crédito não trouxe dinheiro', () => {
  const devida = fatura('f', { dataVencimento: '2027-03-10' })
  const nota = {
    id: 'n',
    valorCentavos: 10_000,
    motivo: 'outro',
    descricao: 'Erro',
    competencia: '2027-03',
  } as NotaDeCredito
  // The note covers the whole balance of 10,000, so the invoice is settled without a payment.
  // Applying the patch must therefore leave the received total at 0, not at the invoice's value.
  const { patch, quitou } = lancarNotaDeCredito({ fatura: devida, nota, saldoAntesCentavos: 10_000 })
  expect(quitou).toBe(true)
  expect(totalDoModo(linhasAReceber([{ ...devida, ...patch }], [], HOJE), 'recebido', MARCO)).toBe(0)
})

// Each invoice has 3,000 received in February and 3,000 in March. The open one contributes its
// March receipt plus the house's 200, making 3,200 in part; the paid one contributes 3,000 to the
// received total, since the February money belongs to another period.
test('o que entrou de uma fatura ainda em aberto diz-se à parte, só no período em que entrou', () => {
  const recebimentos = ['2027-02-28', '2027-03-01'].map(em => ({ em, valorCentavos: 3_000 }))
  const meioPaga = fatura('meio', { recebimentos } as Partial<Fatura>)
  const paga = { ...meioPaga, status: 'Paga', dataPagamento: '2027-03-01' } as const
  const casa = { status: 'emitida', totalCentavos: 500, valorPagoCentavos: 200, ultimoRecebimentoEm: '2027-03-02' }
  const linhas = linhasAReceber([meioPaga, paga], [casa as FaturaDeEvento], HOJE)
  expect([recebidoEmParte(linhas, MARCO), totalDoModo(linhas, 'recebido', MARCO)]).toEqual([3_200, 3_000])
})

test('a fatura de uma casa sem nome é só de eventos', () =>
  expect(LINHAS.find(({ id }) => id === 'casa')).toMatchObject({ origem: 'evento', descricao: 'Eventos' }))

// Three equal values give 33 each after rounding down, which adds up to 99, so the first gets the
// missing point. Negative values produce no slice, and a zero total yields an empty string instead
// of an empty chart.
test('as fatias somam cem, e o ponto que sobra vai à primeira das iguais', () => {
  const iguais = ['a', 'b', 'c'].map(rotulo => ({ rotulo, valor: 1 }))
  expect(fatiasDaPizza(iguais).map(({ pct }) => pct)).toEqual([34, 33, 33])
  expect(fatiasDaPizza([{ rotulo: 'a', valor: -1 }])).toEqual([])
  expect(pizzaEmHtml([{ rotulo: 'a', valor: 0 }], 'Nada')).toBe('')
})

// The two smallest houses, 20 and 10, merge into a last row of 30. With five houses the result
// still has five rows.
test('com seis casas, as quatro maiores e as outras juntas', () => {
  const casas = [1, 2, 3, 4, 5, 6].map(n => ({ localNome: `Casa ${n}`, receita: n * 10, margem: n }))
  expect(agruparPorCasa(casas).map(({ nome, receita }) => [nome, receita])).toEqual([
    ['Casa 6', 60],
    ['Casa 5', 50],
    ['Casa 4', 40],
    ['Casa 3', 30],
    ['Outras casas', 30],
  ])
  expect(agruparPorCasa(casas.slice(1))).toHaveLength(5)
})

/**
 * A delivered night that is not invoiced yet; the cases switch one flag at a time.
 */
const noite = { valorCentavos: 100, faturado: false, executado: true, assinado: false }
// Nights not carried out add nothing, so two nights of 100 give 200 or 100. The advice puts signed
// nights first, then delivered ones, and once everything is invoiced it mentions waiting just when
// something is still to fall due.
test.each([
  [[noite, { ...noite, assinado: true }], 200, /^1 noite\(s\) já assinada.*Emita\.$/],
  [[noite, { ...noite, executado: false }], 100, /^1 noite\(s\) entregue/],
  [[{ ...noite, faturado: true }], 100, /^Tudo o que foi entregue em março já virou fatura\. Agora é aguardar/],
  [[{ ...noite, faturado: true }], 100, /já virou fatura\.$/, false],
])('o dinheiro das noites e o que fazer com ele', (itens, jaESeuCentavos, conselho, aVencer = true) => {
  const dinheiro = dinheiroDasNoites(itens)
  expect(dinheiro.jaESeuCentavos).toBe(jaESeuCentavos)
  expect(conselhoDasNoites(dinheiro, 'em março', aVencer)).toMatch(conselho)
})

// The night is worth 50,000 now. Having paid 25,000 on the cancelled invoice leaves it still to be
// invoiced, while 50,000 makes it count as invoiced. If the night now answers to another client,
// the payment made by client k no longer covers it.
test.each([
  ['a metade do que vale hoje', 25_000, 'entregueAssinado'],
  ['tudo o que vale hoje', 50_000, 'faturado'],
  ['tudo, e hoje responde outro contratante', 50_000, 'entregueAssinado', 'outro'],
])(
  'da noite assinada de novo, a casa já pagou por uma fatura cancelada %s',
  (_, valorPagoCentavos, onde, clienteId = 'k') => {
    const assinada = { id: 'n', clienteId, status: 'Encerrado', assinaturaLocal: { nome: 'Rita' } }
    const noites = [{ evento: assinada, numeros: { receita: 50_000 } }] as unknown as NoiteDoPeriodo[]
    const fatura = { id: 'f', numero: '1', clienteId: 'k', eventoIds: ['n'], itens: [], descontoCentavos: 0 }
    const cancelada = { ...fatura, status: 'cancelada', valorPagoCentavos } as unknown as FaturaDeEvento
    expect(dinheiroDasNoites(dinheiroDeCada(noites, [cancelada]))).toMatchObject({ [onde]: { noites: 1 } })
  },
)

test('o papel mostra como texto o que veio do cadastro', () => {
  const mau = '<img src=x onerror=alert(1)>'
  const html = papelDoBi({
    marca: { empresa: 'Alfa' },
    periodoRotulo: 'hoje',
    geradoEm: '2027-03-20T12:00:00Z',
    dinheiro: { recebido: 0, aReceber: 1, vencido: 0, historico: [] },
    eventos: {
      qtd: 1,
      receita: 1,
      custo: 0,
      margem: 1,
      porCasa: [{ nome: mau, receita: 1, margem: 1 }],
      noites: [{ data: HOJE, nome: mau, pessoas: 1, receita: 1, margem: 1 }],
    },
    abertas: LINHAS.slice(0, 1).map(linha => ({ ...linha, numero: mau, clienteNome: mau })),
  })
  expect(html).not.toContain('<img src=x')
  // Six pieces mean five escaped occurrences. The hostile text goes into four fields, so a new
  // place that prints one of them changes this number.
  expect(html.split('&lt;img src=x')).toHaveLength(6)
})
