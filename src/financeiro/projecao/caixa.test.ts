/*
 * Checks the cash projection from single movements up to the finished board, with today pinned at
 * 2026-03-16 so that lateness does not depend on the clock. The first tests turn invoices,
 * expenses and fixed bills into movements; later ones feed movements to projetarCaixa,
 * simularPagamentos and quadroDoCaixa, or whole records to montarProjecao. Small factories build
 * minimal records, so a test names just the fields that matter to it.
 */
import { expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Empresa } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { PADRAO_DOS_TRIBUTOS } from '@/data/calendario/vencimentos'
import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import { itemSobre } from '@/faturamento/retencoes/calcularRetencoes'
import { retencoesDosItens } from '@/faturamento/retencoes/contas'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { projetarContasFixas } from '../recorrentes/projetarContasFixas'
import { emailsDoTexto } from './ajustesDoCaixa'
import { fraseDoEnsaio, simularPagamentos } from './ensaio'
import { montarProjecao } from './montarProjecao'
import {
  atrasoTipicoPorCliente,
  fluxoDasContasAPagar,
  fluxoDasDespesas,
  fluxoDasFaturas,
  type MovimentoDeCaixa,
} from './movimentos'
import { faltaContar, gravidadeDoAperto, mesesDosContratos } from './porFaturar'
import { agruparPorPeriodo, projetarCaixa } from './projetarCaixa'
import { quadroDoCaixa } from './quadroDoCaixa'

const HOJE = '2026-03-16'
const fatura = (mais: object) =>
  ({ id: 'f', status: 'Emitida', clienteId: 'c', valorCentavos: 1000, dataVencimento: '2026-03-15', ...mais }) as Fatura
/**
 * Keeps id, month and day, centavos and status. The year is cut off, so 02-18 in an expected line
 * may belong to 2027.
 */
const resumo = (movimentos: MovimentoDeCaixa[]) =>
  movimentos.map(um => `${um.id} ${um.data.slice(5)} ${um.valorCentavos} ${um.situacao}`)

/**
 * The middle receipt has no readable date: it yields no movement and takes no index, yet its 100
 * still comes off the open amount, 1000 - 300 = 700.
 */
const recebimentos = ['2026-03-01', 'ontem', '2026-03-02'].map(em => ({ em, valorCentavos: 100 }))
// A payment date replaces the partial receipts with one movement, even when the paid value is 0.
// Paid without a date yields nothing, and so does cancelled, receipts or not.
test.each([
  [{ recebimentos }, ['fat-f-r0 03-01 100 realizado', 'fat-f-r1 03-02 100 realizado', 'fat-f 03-15 700 atrasado']],
  [{ recebimentos, dataPagamento: '2026-03-10', valorPagoCentavos: 0 }, ['fat-f 03-10 0 realizado']],
  [{ status: 'Prevista', dataVencimento: HOJE }, ['fat-f 03-16 1000 previsto']],
  [{ status: 'Paga' }, []],
  [{ status: 'Cancelada', recebimentos }, []],
])('os movimentos da fatura %#', (mais, esperados) =>
  expect(resumo(fluxoDasFaturas([fatura(mais)], HOJE))).toEqual(esperados),
)

// The due date is 15 March. In the first case the delays are 1, 4, 6, 31 and 365 days; without the
// 365 the median is (4 + 6) / 2 = 5, hence 20 March. With all five it would be 6. Two samples
// leave the due date alone, and a negative delay counts as zero.
test.each([
  [
    'a mediana, sem o atraso de um ano',
    ['2026-03-16', '2026-03-19', '2026-03-21', '2026-04-15', '2027-03-15'],
    '03-20',
  ],
  ['duas amostras não bastam', ['2026-03-25', '2026-03-25'], '03-15'],
  ['quem paga adiantado não adianta nada', ['2026-03-10', '2026-03-10', '2026-03-10'], '03-15'],
])('atraso típico: %s', (_, pagas, dia) => {
  const atrasos = atrasoTipicoPorCliente(pagas.map(dataPagamento => fatura({ dataPagamento })))
  expect(resumo(fluxoDasFaturas([fatura({})], HOJE, atrasos))).toEqual([`fat-f ${dia} 1000 atrasado`])
})

// Here 970 of 1000 arrive one day late and 30 arrive sixty days late. The last date would give 60
// and a weighted mean 2.77, but the expected delay is 1. The invoice is repeated three times
// because two samples are too few.
test('quem paga quase tudo a tempo não passa a atrasado pelo resto, que vem dois meses depois', () => {
  const partes = [
    { em: '2026-05-14', valorCentavos: 30 },
    { em: '2026-03-16', valorCentavos: 970 },
  ]
  const paga = fatura({ status: 'Paga', dataPagamento: '2026-05-14', recebimentos: partes })
  expect(atrasoTipicoPorCliente([paga, paga, paga]).get('c')?.diasTipicos).toBe(1)
})

// Withholding is 4.65% of 100,000, or 4,650. Ten days after 20 November is still 2026, so 95,350
// is expected; ninety days after is 18 February 2027, and the full 100,000 is.
test('de quem paga noventa dias depois, conta-se a retenção do ano em que paga', () => {
  const retencoes = retencoesDosItens(100_000, [itemSobre('pcc', 'PIS/COFINS/CSLL (4,65%)', 100_000, 4.65)])
  const aberta = fatura({ valorCentavos: 100_000, dataVencimento: '2026-11-20', retencoes })
  // The typical delay is handed in directly, so this test does not depend on how
  // atrasoTipicoPorCliente measures it.
  const movimentos = (diasTipicos: number) =>
    fluxoDasFaturas([aberta], HOJE, new Map([['c', { clienteId: 'c', diasTipicos, amostras: 3 }]]))
  expect(resumo([10, 90].flatMap(movimentos))).toEqual(['fat-f 11-30 95350 previsto', 'fat-f 02-18 100000 previsto'])
})

// A promise moves the date, not the status: the invoice fell due on 15 March, so it stays late
// even when expected on 11 April. A promise dated before today is ignored.
test('quem prometeu pagar conta no dia que prometeu; depois dele, volta a contar no vencimento', () => {
  const movimentos = (dia: string) => fluxoDasFaturas([fatura({})], HOJE, undefined, new Map([['f', dia]]))
  expect(movimentos('2026-04-11')).toMatchObject([
    { data: '2026-04-11', situacao: 'atrasado', nota: 'prometeu pagar em 11/04/2026' },
  ])
  expect(resumo(movimentos('2026-03-15'))).toEqual(['fat-f 03-15 1000 atrasado'])
})

// Interest and fine add, discount subtracts: 1000 + 50 + 20 - 100 = 970. In the partial case 700
// stays open on the planned day, but is late because the due date of 10 March has passed. A
// termoSemEfeito drops the open 700 and keeps the 300 that already left.
test.each<[Partial<Despesa>, string[]]>([
  [{ dataPagamento: HOJE, jurosCentavos: 50, multaCentavos: 20, descontoCentavos: 100 }, ['des-d 03-16 970 realizado']],
  [
    { previstoPara: '2026-03-20', pagamentos: [{ em: HOJE, valorCentavos: 300 }] },
    ['des-d-p0 03-16 300 realizado', 'des-d 03-20 700 atrasado'],
  ],
  [{ origem: ORIGEM_DA_PONTE }, []],
  [{ termoSemEfeito: '2026-03-05', pagamentos: [{ em: HOJE, valorCentavos: 300 }] }, ['des-d-p0 03-16 300 realizado']],
])('os movimentos da conta %#', (mais, esperados) => {
  const despesa: Despesa = { id: 'd', status: 'Pendente', valorCentavos: 1000, dataVencimento: '2026-03-10', ...mais }
  expect(resumo(fluxoDasDespesas([despesa], HOJE))).toEqual(esperados)
})

// fluxoDasDespesas skips this origin in the test above, while fluxoDasContasAPagar must let it
// through. With no due date, previstoPara gives the day; the category alone tells the provision
// from the payroll.
test('a folha lançada é uma conta a pagar; a provisão dela não sai do banco', () => {
  const folha: Despesa = {
    id: 'f',
    origem: ORIGEM_DA_PONTE,
    status: 'Pendente',
    valorCentavos: 1000,
    previstoPara: HOJE,
  }
  const provisao = { ...folha, id: 'p', categoriaId: 'cus-provisoes' }
  expect(resumo(fluxoDasContasAPagar([folha, provisao], HOJE))).toEqual(['des-f 03-16 1000 previsto'])
})

// The window runs from 16 March to 10 May. March's bill, due on the 10th, is moved to the first
// day as late; April's is in jaLancadas and is counted in materializadas instead. 10 May 2026 is a
// Sunday, and the May bill is expected to fall past the end. January and February are in force but
// are not brought forward.
test('a conta fixa vencida entra no primeiro dia; a lançada e a que vence depois do fim, não', () => {
  const conta = { id: 'm', descricao: 'Luz', valorCentavos: 100, diaVencimento: 10, vigenciaInicio: '2026-01' }
  const { movimentos, materializadas } = projetarContasFixas({
    contas: [conta],
    empresaDe: () => null,
    de: HOJE,
    ate: '2026-05-10',
    jaLancadas: new Set(['m::2026-04']),
  })
  expect([resumo(movimentos), materializadas]).toEqual([['fixa-m-2026-03 03-16 100 atrasado'], 1])
})

/**
 * The sign of centavos picks the direction and the origin, while the stored value is positive, as
 * the movement keeps direction in entrada.
 */
const movimento = (id: string, data: string, centavos: number): MovimentoDeCaixa => ({
  id,
  data,
  descricao: id,
  valorCentavos: Math.abs(centavos),
  entrada: centavos > 0,
  origem: centavos > 0 ? 'fatura' : 'despesa',
  situacao: data < HOJE ? 'atrasado' : 'previsto',
})
/**
 * Shared by the projection and the simulation: 60.00 out and overdue, 70.00 out on 24 March, 50.00
 * in on 1 April.
 */
const movimentos = [
  movimento('a', '2026-03-01', -60_00),
  movimento('b', '2026-03-24', -70_00),
  movimento('c', '2026-04-01', 50_00),
]

// Starting from 100.00, overdue on the first day gives 40.00, then -30.00 on the 24th, then 20.00.
// Left on its own day, before the window, the overdue bill does not touch the balance: 30.00, then
// 80.00. Either way the low point is the 24th and 60.00 is reported as overdue.
test.each([
  ['no-primeiro-dia', { diaDoAperto: '2026-03-24', faltaNoApertoCentavos: 30_00, saldoFinalCentavos: 20_00 }],
  ['no-proprio-dia', { diaDoAperto: null, faltaNoApertoCentavos: 0, saldoFinalCentavos: 80_00 }],
] as const)('a projeção com o vencido %s', (atrasadosEm, esperado) => {
  const projecao = projetarCaixa({ movimentos, atrasadosEm, de: HOJE, ate: '2026-04-02', saldoInicialCentavos: 100_00 })
  expect(projecao).toMatchObject({ ...esperado, menorSaldoEm: '2026-03-24', aPagarAtrasadoCentavos: 60_00 })
  // The last week starts on Monday 30 March and is cut at the end of the window, 2 April, so its
  // closing balance must equal the final one.
  expect(agruparPorPeriodo(projecao.pontos, 'semana').at(-1)).toMatchObject({
    rotulo: '2026-03-30',
    ate: '2026-04-02',
    resultadoCentavos: 50_00,
    saldoCentavos: esperado.saldoFinalCentavos,
  })
})

const contrato = (id: string, mais: Partial<Contrato> = {}) =>
  ({
    id,
    clienteId: 'c',
    empresaId: 'e',
    status: 'Ativo',
    valorMensalCentavos: 100_00,
    vigenciaInicio: '2026-01-01',
    ...mais,
  }) as Contrato
/** Confirmar o encerramento não muda o status nem a vigência do contrato. */
const encerramentos = [{ contratoId: 'encerrado', tipo: 'concluido', quando: '2026-03-10T15:00:00.000Z' }] as const
/**
 * Ties an invoice to contract k for March, which takes that month out of what is still to be
 * billed.
 */
const DE_MARCO = { contratoId: 'k', competencia: '2026-03' }

// Contract k still has March, April and May to bill, 3 x 100.00, so a gap of 300.00 is just
// covered and one centavo more is not. Billing March leaves 200.00; an extra invoice for March
// leaves the 300.00 intact. In the case of many contracts just k and m make up the 105.00: the
// others are suspended, past their end, closed or of another company.
test.each<[string, Contrato[], Fatura[], number, string, string]>([
  ['cabe no que se fatura até lá', [contrato('k')], [], 300_00, 'atencao', '100,00'],
  ['é mais do que isso', [contrato('k')], [], 300_01, 'impede', '100,00'],
  ['um dos meses já se faturou, e está na conta', [contrato('k')], [fatura(DE_MARCO)], 300_00, 'impede', '100,00'],
  ['o que saiu foi um extra', [contrato('k')], [fatura({ ...DE_MARCO, adicional: true })], 300_00, 'atencao', '100,00'],
  [
    'contam só os contratos da empresa que valem no mês',
    [
      contrato('k'),
      contrato('m', { valorMensalCentavos: 5_00 }),
      contrato('parado', { status: 'Suspenso' }),
      contrato('findo', { vigenciaFim: '2026-04-30' }),
      contrato('encerrado'),
      contrato('de outra', { empresaId: 'x' }),
    ],
    [],
    300_00,
    'atencao',
    '105,00',
  ],
  ['sem contratos', [], [], 1, 'impede', ''],
])('o caixa fica negativo em maio, e %s', (_, contratos, faturas, faltaNoApertoCentavos, gravidade, porMes) => {
  const diaDoAperto = '2026-05-05'
  const meses = mesesDosContratos(
    { contratos, encerramentos, faturas },
    { de: HOJE, ate: '2026-05-15', empresaId: 'e' },
  )
  expect(gravidadeDoAperto({ diaDoAperto, faltaNoApertoCentavos }, meses)).toBe(gravidade)
  // An empty porMes short-circuits to an empty string, so with no contracts the expected sentence
  // is empty too.
  expect(faltaContar(meses, diaDoAperto)).toBe(
    porMes && `Falta contar o que os contratos ainda vão faturar: R$ ${porMes} por mês.`,
  )
})

/**
 * Empty input for montarProjecao. A test spreads it and overrides what it studies, so a new
 * required collection needs its empty value here.
 */
const nada = {
  ...{ faturas: [], despesas: [], contratos: [], clientes: [], contas: [], pontos: [], transferencias: [] },
  ...{
    funcionarios: [],
    ferias: [],
    escalas: [],
    zeradas: [],
    postos: [],
    riscos: [],
    lancamentos: [],
    contasFixas: [],
    acordos: [],
  },
  ...{
    encerramentos: [],
    folhas: [],
    folhasFechadas: [],
    adiantamentos: [],
    fiscal: lerServicosFiscais(null),
    diasDosTributos: PADRAO_DOS_TRIBUTOS,
  },
}

// The typed balance belongs to the whole group, so 500.00 counts when the selection covers the
// group: its sole company, or no company picked. It becomes 0 for one of two, and also whenever
// soUmaParte says that other companies exist out of view.
test.each([
  ['a única que há', ['a'], 'a', false, 500_00],
  ['uma de duas', ['a', 'b'], 'a', false, 0],
  ['todas', ['a', 'b'], '', false, 500_00],
  ['a única que se vê, havendo outras', ['a'], 'a', true, 0],
  ['as duas que se veem, havendo outras', ['a', 'b'], '', true, 0],
])('o saldo digitado é do grupo; de %s, %#', (_, ids, empresaId, soUmaParte, saldo) => {
  const empresas = ids.map(id => ({ id, nome: id }) as Empresa)
  const config = { ...PARAMETROS_DO_DP_PADRAO, saldoDeCaixa: { valorCentavos: 500_00, em: HOJE } }
  const pedido = { de: HOJE, ate: HOJE, empresaId, soUmaParte, comAtrasos: false }
  const { projecao } = montarProjecao({ ...nada, empresas, config }, pedido, fonteDaBase())
  expect(projecao.saldoInicialCentavos).toBe(saldo)
})

// Both due dates fit the window, so just the year differs: 2026 brings no notice, 2027 brings one
// about the 10.00. The federal flag sits on the contract, reached through contratoId.
test.each([
  ['2026-12-20', []],
  ['2027-01-20', [expect.stringMatching(/^Os R\$\s10,00 que se esperam de órgãos federais .* podem ser outros/)]],
])('a fatura de um órgão federal que vence em %s', (dataVencimento, ditos) => {
  const contratos = [{ id: 'k', clienteId: 'c', retencoes: { orgaoFederal: true } }] as Contrato[]
  const registros = { ...nada, contratos, faturas: [fatura({ contratoId: 'k', dataVencimento })], empresas: [] }
  const pedido = { de: '2026-12-01', ate: '2027-02-01', comAtrasos: false }
  const { avisos } = montarProjecao({ ...registros, config: PARAMETROS_DO_DP_PADRAO }, pedido, fonteDaBase())
  // Other notices may appear for such bare records; filtering keeps them out of the comparison.
  expect(avisos.filter(aviso => aviso.includes('federais'))).toEqual(ditos)
})

test('no ensaio, o pagamento de fora fica como adiado, e o recebimento de fora some do quadro', () => {
  const pedido = { movimentos, saldoInicialCentavos: 100_00, reservaCentavos: 50_00 }
  // All three are counted: 100.00 - 60.00 - 70.00 + 50.00 = 20.00, passing through -30.00 on the
  // 24th. The reserve of 50.00 is broken too, but the sentence names just the negative.
  expect(fraseDoEnsaio(simularPagamentos(pedido))).toBe(
    'Pagando 2 conta(s) de R$ 130,00 e recebendo R$ 50,00, o caixa termina em R$ 20,00 e fica NEGATIVO a partir de 24/03/2026.',
  )
  // With the receipt alone the balance rises to 150.00 and never goes under its start, so there is
  // no day of lowest balance.
  expect(simularPagamentos({ ...pedido, marcados: new Set(['c']) }).menorSaldoEm).toBeNull()
  // Paying just b leaves 30.00, under the reserve but not negative. The two left out are a bill
  // and a receipt: adiados counts both.
  const ensaio = simularPagamentos({ ...pedido, marcados: new Set(['b']) })
  expect(ensaio).toMatchObject({ primeiroDiaNegativo: null, primeiroDiaAbaixoDaReserva: '2026-03-24', adiados: 2 })
  const quadro = quadroDoCaixa({
    ...ensaio,
    passo: 'dia',
    dias: [HOJE, '2026-03-17'],
    hoje: HOJE,
    esconderVazias: true,
  })
  // Today at index 1 means a column for earlier days comes before it, and the worst at index 2 is
  // the later days, since the empty 17th is the column hidden. The postponed 60.00 is shown apart
  // from the 70.00 total, while the excluded receipt leaves no trace.
  expect(quadro).toMatchObject({
    colunasEscondidas: 1,
    indiceDeHoje: 1,
    piorColuna: 2,
    totalEntradasCentavos: 0,
    saldoFinalCentavos: 30_00,
    saidas: [{ totalCentavos: 70_00, adiadoCentavos: 60_00, participacaoPct: 100 }],
    entradas: [{ totalCentavos: 0, adiadoCentavos: 0 }],
  })
})

// Splits at the semicolon, the comma and the line break, trims, and drops the pieces without an at
// sign.
test('os e-mails do aviso', () => expect(emailsDoTexto('ninguém; a@x.br,\n b@x.br')).toEqual(['a@x.br', 'b@x.br']))
