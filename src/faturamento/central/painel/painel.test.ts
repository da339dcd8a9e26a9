/*
 * Checks the panel's March 2026 figures with amounts small enough to trace by hand: cards,
 * twelve-month series, the bridge from forecast to net, aging, average collection time, collection
 * status and recurring revenue. The first tests share faturas, previsto and painel, and vary them
 * by spreading into new objects, so one test does not alter what the next reads. The later ones
 * build their own invoices or contracts. The reference day is passed in as text, which is how the
 * same data is seen on different days.
 */
import { expect, test } from 'vitest'
import type { Dia } from '@/data/calendario/dias'
import { montarDre } from '@/financeiro/demonstrativos/resumos/montarDre'
import type { TotaisDaCompetencia } from '../../emitir/tipos'
import type { Contrato } from '../../tipos'
import { acessoDepoisDaCobranca, vencidoPorSituacao } from '../andamentoDaCobranca'
import { ato, credito, fatura, linha, retendo } from '../paraTestes'
import { agingNaData, dsoNaData } from '../recebiveis'
import { cartoesDaCompetencia } from './cartoesDaCompetencia'
import {
  maioresClientes,
  type Painel,
  pontePrevistoFaturado,
  serieDeDozeMeses,
  textoDeNadaAFaturar,
} from './mesDoPainel'
import { carteiraContratada, movimentoDaReceitaRecorrente } from './receitaContratada'

/**
 * fevereiro still owes 60,000, because 200 of the 40,200 paid is charges and not principal. marco
 * owes 85,000 after 11,000 withheld and 4,000 credited. avulsa has neither contract nor due date,
 * and rascunho must stay out of the billed totals.
 */
const faturas = [
  fatura('fevereiro', { recebimentos: [{ em: '2026-03-15', valorCentavos: 40_200, encargosCentavos: 200 }] }),
  fatura('marco', {
    ...retendo(11_000),
    competencia: '2026-03',
    dataEmissao: '2026-04-01',
    dataVencimento: '2026-04-30',
    notasCredito: [credito('2026-03-31', 4_000)],
  }),
  fatura('avulsa', {
    contratoId: undefined,
    clienteId: 'b',
    competencia: '2026-03',
    dataVencimento: '',
    valorCentavos: 5_000,
  }),
  fatura('rascunho', { status: 'Prevista', competencia: '2026-03' }),
]
/**
 * Holds only part of TotaisDaCompetencia, hence the casts where it is used.
 */
const previsto = {
  competencia: '2026-03',
  previstoCentavos: 210_000,
  glosaCentavos: 3_000,
  fontes: 2,
  faturadoEventosCentavos: 0,
}
/**
 * With hoje in April, March is already over. The line antiga belongs to January and feeds the
 * "meses anteriores" note.
 */
const painel: Painel = {
  competencia: '2026-03',
  hoje: '2026-04-20',
  faturas,
  resultado: {
    itens: [
      linha('atual', { retidoCentavos: 1_000, situacao: 'atrasado' }),
      linha('antiga', { competencia: '2026-01' }),
    ],
    porCompetencia: [previsto as TotaisDaCompetencia],
  },
}

// Billed is 100,000 + 5,000 − 4,000 = 101,000, and 101,000 / 210,000 gives the 48.1%. Only
// fevereiro is overdue: marco falls due on 30 April and avulsa has no due date.
test('os cartões separam a competência do dia do pagamento, e a prevista não vence', () => {
  // Whitespace is normalised so that a non-breaking space inside a formatted amount still matches.
  expect(
    cartoesDaCompetencia(painel).map(({ centavos, apoio, tom }) => [centavos, apoio?.replace(/\s/g, ' '), tom]),
  ).toEqual([
    [210_000, 'realização 48,1%', 'neutro'],
    [100_000, '+ R$ 1.000,00 de meses anteriores (1)', 'atencao'],
    [101_000, 'bruto R$ 1.050,00 − créditos R$ 40,00', 'neutro'],
    [11_000, undefined, 'neutro'],
    [40_200, 'dos quais R$ 2,00 de juros e multa', 'bom'],
    [60_000, '1 cliente', 'ruim'],
  ])
  // Event revenue comes from the totals and not from the invoices: 101,000 + 50,000 = 151,000.
  const comNoites = [{ ...previsto, faturadoEventosCentavos: 50_000 } as TotaisDaCompetencia]
  const resultado = { ...painel.resultado, porCompetencia: comNoites }
  const { centavos, apoio } = cartoesDaCompetencia({ ...painel, resultado }).find(({ id }) => id === 'faturado')!
  expect([centavos, apoio?.replace(/\s/g, ' ')]).toEqual([
    151_000,
    'bruto R$ 1.050,00 − créditos R$ 40,00 + R$ 500,00 das casas de show',
  ])
  // The payment of 15 March counts in March, although the invoice it settles belongs to February.
  expect(serieDeDozeMeses(painel).slice(-2)).toMatchObject([
    { rotulo: 'fev/26', faturadoCentavos: 100_000, recebidoCentavos: 0 },
    { rotulo: 'mar/26', faturadoCentavos: 101_000, recebidoCentavos: 40_200 },
  ])
})

test('a ponte fecha do previsto ao líquido; no mês aberto, sem o que falta faturar', () => {
  // Gross 205,000 is the 105,000 billed plus the 100,000 of the line still to bill. The 12,000
  // withheld likewise joins 11,000 from marco and 1,000 from that line.
  expect(
    pontePrevistoFaturado(painel)
      .passos.map(({ curto, valorCentavos }) => `${curto} ${valorCentavos}`)
      .join(', '),
  ).toBe(
    'Previsto 210000, Glosas -3000, Dif. -7000, Adic. 5000, Bruto 205000, Créd. -4000, Ret. -12000, Líquido 189000',
  )
  // On 31 March the month is still open, so the line to bill is left out: 105,000 − 4,000 − 11,000
  // = 90,000.
  expect(pontePrevistoFaturado({ ...painel, hoje: '2026-03-31' })).toMatchObject({
    brutoCentavos: 105_000,
    liquidoCentavos: 90_000,
  })
})

test('o que o cliente pagou antes de faturado conta uma vez: está a faturar, e recebido', () => {
  // Paid while still a forecast: it has a receipt but no issue date.
  const paga = fatura('marco', {
    status: 'Paga',
    competencia: '2026-03',
    dataEmissao: undefined,
    recebimentos: [{ em: '2026-03-30', valorCentavos: 100_000 }],
    quitadaComoPrevista: true,
  })
  // faturaPrevistaId ties the line to that same invoice; counting both would double the amount.
  const resultado = {
    itens: [linha('marco', { faturaPrevistaId: 'marco' })],
    porCompetencia: [{ ...previsto, previstoCentavos: 100_000, glosaCentavos: 0 } as TotaisDaCompetencia],
  }
  const comEla = { ...painel, faturas: [paga], resultado }
  const cartoes = cartoesDaCompetencia(comEla).map(({ id, centavos, quantidade }) => [id, centavos, quantidade])
  expect(cartoes).toEqual([
    ['previsto', 100_000, 2],
    ['a_faturar', 100_000, 1],
    ['faturado', 0, 0],
    ['retido', 0, 0],
    ['recebido', 100_000, 1],
    ['vencido', 0, 0],
  ])
  // 100,000 and not 200,000: the line and the paid invoice are one sum.
  expect(pontePrevistoFaturado(comEla).brutoCentavos).toBe(100_000)
  // A DRE já o soma, e o cartão diz que sim.
  const dre = montarDre({ faturas: [paga], despesas: [], de: '2026-03', ate: '2026-03' })
  expect(dre.receitaBrutaCentavos).toBe(100_000)
  expect(cartoesDaCompetencia(comEla)[2]!.definicao).toContain('que soma também o que o cliente pagou antes de emitido')
  // Not being issued yet, it gives the client no place in the ranking.
  expect(maioresClientes([paga], '2026-03')).toEqual([])
  const semLinhas = textoDeNadaAFaturar({ ...comEla, faturas: [paga, fatura('avulsa', { competencia: '2026-03' })] })
  expect(semLinhas).toMatch(/1 fatura já emitida nesta competência\. 1 prevista ainda a emitir\.$/)
})

test('a idade e o prazo médio usam o saldo que havia no dia', () => {
  // The payment arrives on the 15th, so on the 14th fevereiro still owes the full 100,000, and
  // marco has not been issued.
  expect(agingNaData(faturas, '2026-03-14')).toMatchObject({
    vencidoCentavos: 100_000,
    semData: { faturas: 1, centavos: 5_000 },
  })
  expect(agingNaData(faturas, '2026-03-14').idades.at(-1)).toMatchObject({ id: 'sem_data', centavos: 5_000 })
  // fevereiro is 41 days late here and falls in the fourth band; marco is not yet due and stays in
  // the first.
  expect(agingNaData(faturas, '2026-04-20').faixas.map(({ centavos }) => centavos)).toEqual([85_000, 0, 0, 60_000, 0])
  // 150,000 / 201,000 × 90 days = 67.2, rounded to 67.
  expect(dsoNaData(faturas, '2026-03', '2026-04-20')).toMatchObject({
    abertoCentavos: 150_000,
    diasDoPeriodo: 90,
    dias: 67,
  })
  // 1 January to 10 March, both included, is 69 days. Nothing billed gives null rather than a
  // division by zero.
  expect(dsoNaData([], '2026-03', '2026-03-10')).toMatchObject({ diasDoPeriodo: 69, dias: null })
})

test('no prazo médio, a fatura que saiu depois do mês conta pelo que se devia ao sair', () => {
  const doMes = { competencia: '2026-03', dataEmissao: '2026-04-01', dataVencimento: '2026-04-15' }
  const paga = fatura('paga', { ...doMes, status: 'Paga', dataPagamento: '2026-04-15' })
  const cancelada = fatura('cancelada', { ...doMes, status: 'Cancelada', canceladaEm: '2026-04-03' })
  const doSeguinte = fatura('abril', { ...doMes, competencia: '2026-04' })
  const abertoEm = (hoje: Dia) => dsoNaData([paga, cancelada, doSeguinte], '2026-03', hoje).abertoCentavos
  // Only paga counts, at what it owed on 1 April. The cancelled one adds nothing, and the April
  // one belongs to a later month.
  expect(abertoEm('2026-04-20')).toBe(100_000)
  // On 31 March none of the three had been issued.
  expect(abertoEm('2026-03-31')).toBe(0)
})

test('a disputa vale mais que a promessa, e a promessa quebrada volta a ser cobrada', () => {
  const vencidas = [
    fatura('a', { contestacao: { ...ato('2026-04-01'), valorCentavos: null } }),
    fatura('b'),
    fatura('c'),
  ]
  // Seen on 20 April, a promise for that same day still holds and one for the 19th is broken.
  // Invoice a also has a promise, but its dispute wins.
  const promessas = { a: '2026-04-25', b: '2026-04-20', c: '2026-04-19' }
  const combinados = new Map(Object.entries(promessas).map(([id, promessaPara]) => [id, { promessaPara }]))
  const uma = { quantidade: 1, centavos: 100_000 }
  expect(vencidoPorSituacao(vencidas, combinados, '2026-04-20')).toEqual({
    vencidoCentavos: 300_000,
    emDisputa: uma,
    comPromessa: uma,
    aCobrar: uma,
  })
})

// In the first row, 08:05 at −03:00 is the same instant as the charge at 11:05Z, and a tie counts
// as after. An unreadable charge date is ignored, while an unreadable access date counts as never.
test.each([
  ['2026-04-10T08:05:00-03:00', ['2026-04-10T11:05:00.000Z', '2026-04-01T11:05:00.000Z'], 'depois-da-cobranca'],
  ['2026-04-09T12:00:00.000Z', ['2026-04-10T11:05:00.000Z', 'ilegível'], 'antes-da-cobranca'],
  ['2026-04-09T12:00:00.000Z', [], 'sem-cobranca'],
  ['ontem', ['2026-04-10T11:05:00.000Z'], 'nunca'],
])('o acesso de %s, com as cobranças %j', (ultimoAcessoEm, cobrancas, estado) =>
  expect(
    acessoDepoisDaCobranca(
      { ultimoAcessoEm },
      cobrancas.map(em => ({ em })),
    ).estado,
  ).toBe(estado),
)

const contrato = (id: string, campos: Partial<Contrato>): Contrato => ({
  id,
  numero: id,
  clienteId: 'a',
  valorMensalCentavos: 1_000,
  ...campos,
})

test('a receita recorrente muda pelo que entra, sai e é reajustado', () => {
  const reajuste = {
    em: '2026-03-10',
    indice: 'IPCA',
    percentualPct: 11,
    deCentavos: 900,
    paraCentavos: 1_000,
    por: '',
  }
  const contratos = [
    contrato('reajustado', { reajustes: [reajuste] }),
    contrato('novo', { vigenciaInicio: '2026-03-20', valorMensalCentavos: 5_000 }),
    contrato('saiu', { vigenciaFim: '2026-02-28', status: 'Encerrado' }),
  ]
  // March is 1,000 + 5,000 = 6,000 and February 900 + 1,000 = 1,900, so the change is 4,100, which
  // equals 5,000 in, 1,000 out and 100 of adjustment.
  expect(movimentoDaReceitaRecorrente(contratos, '2026-03')).toMatchObject({
    ativos: 2,
    novos: { contratoIds: ['novo'] },
    encerrados: { contratoIds: ['saiu'], centavos: 1_000 },
    reajusteCentavos: 100,
    variacaoCentavos: 4_100,
  })
  // An invalid month gives zeros instead of an error.
  expect(movimentoDaReceitaRecorrente(contratos, 'março')).toMatchObject({ ativos: 0, variacaoCentavos: 0 })
})

test('a carteira soma os meses por vir, até o teto, e avisa dos que vencem', () => {
  // 8 June is exactly 90 days after 10 March, the last day that still counts as expiring.
  const fins = { hoje: '2026-03-10', limite: '2026-06-08', longo: '2040-01-01', semFim: '' }
  const contratos = Object.entries(fins).map(([id, vigenciaFim]) => contrato(id, { vigenciaFim }))
  // limite adds April to June, 3,000, and longo stops at 60 months, 60,000. The contract ending
  // today has no month ahead and adds nothing.
  expect(carteiraContratada(contratos, '2026-03-10')).toMatchObject({
    contratadaCentavos: 63_000,
    semFim: { quantidade: 1 },
    vencendo: { contratos: [{ id: 'hoje' }, { id: 'limite' }] },
    alemDoHorizonte: 1,
  })
})
