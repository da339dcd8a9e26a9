/*
 * Runs the benefit reports over a small in-memory base and compares rows, totals, warnings and
 * written output with figures worked out by hand. Most tests go through `montar`, which lays
 * overrides over the shared base and filters, prepares the base, derives the period's facts and
 * asks for one report; a few call the statement or budget functions directly. Building an order
 * also stores its lines in a map that the base shares, so an order has to be built before a report
 * reads it. Amounts are integer cents and percentages are tenths of a point.
 */
import { expect, test } from 'vitest'
import type { PlanilhaDeCusto } from '@/vendas/planilhas/tipos'
import type { Retrato } from '../contaCorrente/tipos'
import type { LinhaDoPedido, LinhasDoPedido, PedidoBeneficio } from '../pedidos/tipos'
import { acertosDoPedido, valorNoCartao } from '../pedidos/valorDaLinha'
import { prepararBase } from './base'
import { comAsFichas, linhasDoExtrato, noProximoPedido, reservadoDe } from './conta/linhasDoExtrato'
import { fatosDoPeriodo } from './fatos'
import { SEM_FILTROS, textoDoRecorte } from './filtros'
import { papelDosBeneficios } from './papel'
import { orcadoPorPosto } from './porPosto'
import { relatorioDoFiltro } from './relatoriosBeneficio'
import { formatarValor, linhasDaPlanilha, linhasDoCsv } from './saidas'
import type { BaseDosRelatorios, FiltrosDoRelatorio } from './tipos'

const FILTROS: FiltrosDoRelatorio = { ...SEM_FILTROS, de: '2026-03', ate: '2026-04', agrupar: 'empresa' }
const EMPRESA = { empresaId: 'e', empresaNome: 'Alfa' }

/**
 * `resto` is spread last, so a test can replace any default, including `postoId` and `ficha`. The
 * default salary of 100_000 makes percentages easy to check: 35_000 of transport is 35.0%, held as
 * 350.
 */
const linha = (nome: string, carregarCentavos: number, resto: object = {}) =>
  ({
    funcionarioId: nome,
    nome,
    carregarCentavos,
    dias: 20,
    postoId: 'a',
    descontoCentavos: 0,
    ajuste: null,
    ficha: { salarioCentavos: 100_000 },
    ...resto,
  }) as LinhaDoPedido

/**
 * Filled by `pedido` as a side effect and handed to the reports through BASE. Orders built inside
 * later tests are appended to the same map, so ids must stay distinct or one test would overwrite
 * another's lines.
 */
const linhasPorPedido = new Map<string, LinhasDoPedido>()

/**
 * The totals and adjustments are derived from the lines, so an order cannot disagree with its own
 * rows. The fee is kept apart from `totalCentavos`: 'mar' holds 50_000 of load plus a fee of 101.
 */
function pedido(id: string, competencia: string, linhas: LinhaDoPedido[], resto: object = {}, taxaCentavos = 0) {
  linhasPorPedido.set(id, { linhas } as LinhasDoPedido)
  const totalCentavos = linhas.reduce((soma, l) => soma + valorNoCartao(l), 0)
  return {
    ...EMPRESA,
    id,
    competencia,
    beneficio: 'VT',
    operadora: 'jae',
    operadoraNome: 'Jaé',
    sequencia: 1,
    estado: 'aprovado',
    linhasVersao: 1,
    acertos: acertosDoPedido(linhas),
    totais: { totalCentavos, taxaCentavos, pessoas: linhas.length },
    ...resto,
  } as PedidoBeneficio
}

/**
 * The total and its single workplace share are the same number, which keeps the adjustment fully
 * allocated.
 */
const acerto = (postoId: string, centavos: number) => ({ acerto: { centavos, porPosto: [{ postoId, centavos }] } })
/**
 * Ana's month over both cards: 20_000 on Jaé plus 15_000 on Riocard. The same object goes on both
 * of her March lines, so a report that added it once per card would double the amount and the
 * days.
 */
const DOIS_CARTOES = {
  vtPessoa: { carregarCentavos: 35_000 },
  descontosDoMes: [
    { rotulo: 'férias', n: 2 },
    { rotulo: 'feriado', n: 1 },
  ],
}

/**
 * Approved orders come to 50_101 + 15_000 + 40_000 = 105_101, where 'abr' includes Bia's
 * adjustment of 1_000. 'fila' adds 20_000 − 500 = 19_500 only when unpaid orders are included.
 * 'cancelado' and 'estranho', whose benefit code is 'XX', enter neither total. The first two
 * entries must remain 'mar' and 'mar2', because later tests pick them by position.
 */
const PEDIDOS = [
  pedido(
    'mar',
    '2026-03',
    [linha('Ana', 20_000, { ...DOIS_CARTOES, descontoCentavos: 6_000 }), linha('Bia', 30_000)],
    {},
    101,
  ),
  pedido('mar2', '2026-03', [linha('Ana', 15_000, DOIS_CARTOES)], { operadora: 'riocard', operadoraNome: 'Riocard' }),
  pedido('abr', '2026-04', [linha('Bia', 30_000, acerto('b', 1_000)), linha('Caio', 9_000, { postoId: 'c' })]),
  pedido('fila', '2026-04', [linha('Ana', 20_000, acerto('a', -500))], { estado: 'conferencia', sequencia: 2 }),
  pedido('cancelado', '2026-04', [linha('Ana', 7_000)], { estado: 'cancelado' }),
  pedido('estranho', '2026-04', [linha('Ana', 7_000)], { beneficio: 'XX' }),
]

/**
 * The whole forecast is charged to workplace 'a', so the shares still add up to the difference.
 * For Bia, 'a' gives 30_000 − 30_000 = 0 and 'b' gives 1_000, a difference of 1_000. The balance
 * starts equal to the difference because no order has settled it yet.
 */
function conta(previstoCentavos: number, realizadoPorPosto: { a: number; b?: number }, diasRealizados: number) {
  const realizadoCentavos = realizadoPorPosto.a + (realizadoPorPosto.b ?? 0)
  const diferenca = realizadoCentavos - previstoCentavos
  const porPosto = { ...realizadoPorPosto, a: realizadoPorPosto.a - previstoCentavos }
  return {
    previstoCentavos,
    realizadoCentavos,
    realizadoPorPosto,
    diasPrevistos: 20,
    diasRealizados,
    diferencaCentavos: diferenca,
    saldoCentavos: diferenca,
    diferencaPorPosto: porPosto,
    saldoPorPosto: porPosto,
  }
}

/**
 * Serves as both header and full snapshot in BASE, which works because the two are paired by `id`
 * and `versao`. Workplace 'a' realized 18_000 + 30_000 = 48_000; Bia's other 1_000 belongs to 'b'.
 */
const MARCO = {
  ...EMPRESA,
  id: 'marco',
  competencia: '2026-03',
  versao: 1,
  porPosto: { a: { VT: { previstoCentavos: 50_000, realizadoCentavos: 48_000 } } },
  pessoas: {
    Ana: { nome: 'Ana', contas: { 'VT:jae': conta(20_000, { a: 18_000 }, 18) } },
    Bia: { nome: 'Bia', contas: { 'VT:jae': conta(30_000, { a: 30_000, b: 1_000 }, 21) } },
  },
} as unknown as Retrato

/**
 * Each employee covers a case: Ana is active, Bia joins and leaves within March, Caio has no
 * `usaVT`, and Davi is a freelancer, who is expected to be absent from the movement report.
 */
const BASE = {
  pedidos: PEDIDOS,
  linhas: linhasPorPedido,
  cabecalhos: [MARCO],
  apuracoes: [MARCO],
  funcionarios: [
    { id: 'Ana', nome: 'Ana', usaVT: true, salarioCentavos: 100_000, empresaId: 'e' },
    { id: 'Bia', nome: 'Bia', usaVT: true, admissao: '2026-03-02', desligamentoEm: '2026-03-30' },
    { id: 'Caio', nome: 'Caio', admissao: '2026-04-10' },
    { id: 'Davi', nome: 'Davi', usaVT: true, admissao: '2026-04-10', vinculo: 'Freelancer' },
  ],
  postos: ['a', 'b', 'c'].map(id => ({ id, nome: id.toUpperCase() })),
  clientes: [],
  contratos: [],
  escalas: [],
  config: {},
  hoje: '2026-05-10',
  envios: new Map(),
} as unknown as BaseDosRelatorios

/**
 * Both overrides are shallow: passing `funcionarios` or `pedidos` replaces the whole list. The
 * facts and the report must receive the same prepared base and the same filters, otherwise rows
 * and balances would describe different periods.
 */
function montar(id: string, mudanca: Partial<FiltrosDoRelatorio> = {}, naBase: Partial<BaseDosRelatorios> = {}) {
  const base = prepararBase({ ...BASE, ...naBase })
  const filtros = { ...FILTROS, ...mudanca }
  return relatorioDoFiltro(id, base, filtros, fatosDoPeriodo(base, filtros))
}

// Two reports compute the total by separate routes and must agree to the cent. Regrouping must not
// change it; including unpaid orders raises it by the 19_500 of 'fila', and the Riocard filter
// leaves only 'mar2'.
test.each([
  [{}, 105_101],
  [{ agrupar: 'pessoa' }, 105_101],
  [{ incluirNaoPagos: true }, 124_601],
  [{ operadora: 'riocard' }, 15_000],
] as const)('o custo é o total dos pedidos, ao centavo: %o', (filtros, total) => {
  expect([montar('custo', filtros).totais?.bruto, montar('pedidos', filtros).totais?.comprado]).toEqual([total, total])
})

// An unknown id falls back to the cost report. There, workplace A costs 95_000 of load − 6_000
// discounted + 101 of fee = 89_101. Ana's month-to-month change is −1000, or −100.0%, since her
// April order is not approved. Her statement shows 18_000 − 20_000 = −2_000, then +500 because the
// waiting order's −500 is subtracted, leaving −1_500. Bia's 1_000 was settled in April, so her
// balance is 0. Removed days stay at 1 and 2 although both of Ana's cards carry them.
test.each<[string, Partial<FiltrosDoRelatorio>, object[]]>([
  [
    'qualquer',
    { agrupar: 'posto' },
    [{ grupo: 'A', taxa: 101, custo: 89_101 }, { grupo: 'B', acerto: 1_000, dias: 0 }, { grupo: 'C' }],
  ],
  [
    'custo',
    { agrupar: 'pessoa', divergencia: true },
    [
      { grupo: 'Ana', carga: 20_000 },
      { grupo: 'Bia', carga: 30_000 },
    ],
  ],
  [
    'mes-a-mes',
    { agrupar: 'pessoa' },
    [{ variacaoPct: -1000, alerta: 'passou de 15%' }, { alerta: '' }, { variacaoPct: null, alerta: 'novo no mês' }],
  ],
  [
    'pedidos',
    { de: '2026-04' },
    [
      { envio: 'aprovado, ainda não enviado' },
      { beneficio: 'Vale-transporte · Jaé (compl. 2)', valor: 19_500, comprado: 0 },
      { estado: 'Cancelado', comprado: 0 },
    ],
  ],
  [
    'extrato',
    { busca: 'aná' },
    [
      { tipo: 'Diferença apurada', valor: -2_000 },
      { tipo: 'Acerto reservado', valor: 500 },
    ],
  ],
  [
    'divergencias',
    {},
    [
      { pessoa: 'Ana', diferenca: -2_000, saldo: -1_500 },
      { pessoa: 'Bia', diferenca: 1_000, saldo: 0 },
    ],
  ],
  [
    'movimentacao',
    {},
    [
      {
        tipo: 'Admitido e desligado',
        data: '2026-03-30',
        efeito: 'Atenção: comprado para 04/2026 depois de sair — R$ 310,00.',
      },
      { cartao: 'não usa VT', efeito: 'Admitido em 10/04/2026; entrou no pedido de 04/2026.' },
    ],
  ],
  [
    'pendencias',
    {},
    [
      { pessoa: 'Ana', pendencia: 'Sem cartão de transporte' },
      { pessoa: 'Ana', pendencia: 'Sem rota de VT' },
    ],
  ],
  ['pendencias', { empresa: 'outra' }, []],
  ['vt-salario', {}, [{ pessoa: 'Ana', vt: 35_000, pct: 350 }]],
  [
    'falta-teto',
    { operadora: 'riocard' },
    [{ dias: 2, parado: 2_000, desconto: 6_000, volta: expect.stringMatching(/^Volta/) }],
  ],
  ['coberturas', {}, [{ pessoa: 'Bia', lotacao: 'A', coberto: 'B', valor: 1_000 }]],
  ['coberturas', { posto: 'a' }, []],
  [
    'dias-retirados',
    {},
    [
      { motivo: 'feriado', dias: 1 },
      { motivo: 'férias', dias: 2 },
    ],
  ],
])('as linhas de %s com %o', (id, filtros, linhas) => {
  // `toMatchObject` ignores extra keys in a row but requires the same number of rows in the same
  // order, so each list also proves that nobody else appears and an empty list proves the filter
  // removed everything.
  expect(montar(id, filtros).linhas).toMatchObject(linhas)
})

// The March purchase of 30_000 falls under the contract that ended on 20/03, and April's 30_000 +
// 1_000 under the one begun on 06/04. Crediting both orders to either contract would show 61_000.
test('de quem foi readmitido, cada contrato só conta o que se comprou nele', () => {
  const contratosAnteriores = [{ admissao: '2025-01-10', desligamentoEm: '2026-03-20' }]
  const funcionarios = [{ id: 'Bia', nome: 'Bia', usaVT: true, admissao: '2026-04-06', contratosAnteriores }]
  const { linhas } = montar('movimentacao', {}, { funcionarios } as never)
  expect(linhas).toMatchObject([
    { tipo: 'Desligado', comprado: 30_000, efeito: expect.stringMatching(/^Saiu em 20\/03\/2026; nos pedidos até 03/) },
    { tipo: 'Admitido', comprado: 31_000 },
  ])
})

const READMITIDA = {
  admissao: '2026-04-06',
  contratosAnteriores: [{ admissao: '2025-01-10', desligamentoEm: '2026-03-31' }],
}
// Ana's March difference leaves 20_000 − 18_000 = 2_000 on the card. It is reported as not
// returning in both cases, but the reason differs: her current company is not the one that loaded
// the card, or the contract it belonged to has ended.
test.each([
  ['foi para outra empresa do grupo', { empresaId: 'outra' }, 'já saiu da empresa'],
  ['foi readmitida depois', READMITIDA, 'do contrato que acabou'],
])('o que sobrou no cartão de quem %s não volta', (_, ficha, porque) => {
  const funcionarios = [{ id: 'Ana', nome: 'Ana', empresaId: 'e', ...ficha }]
  const { linhas, destaques } = montar('falta-teto', {}, { funcionarios } as never)
  expect(linhas).toMatchObject([{ volta: `Não volta — ${porque}` }])
  expect(destaques).toContainEqual(expect.objectContaining({ rotulo: 'Que não volta', valor: 2_000 }))
})

// One person has a row per company and month, and each row must answer for its own company. March
// at Alfa stays unreturned while April at Beta reads as settled; mixing the balances would give
// both rows the same answer.
test('o que sobrou na empresa de antes não se diz da de agora, que já acertou o seu', () => {
  const agora = { empresaId: 'outra', empresaNome: 'Beta' }
  // The difference remains −2_000 while the balance is zero, which is what separates a settled
  // month from one with nothing left over.
  const acertada = { ...conta(20_000, { a: 18_000 }, 18), saldoCentavos: 0, saldoPorPosto: {} }
  const abril = { ...MARCO, ...agora, id: 'abril', competencia: '2026-04' }
  const apuracoes = [MARCO, { ...abril, pessoas: { Ana: { nome: 'Ana', contas: { 'VT:jae': acertada } } } }]
  const pedidos = [PEDIDOS[0]!, pedido('beta', '2026-04', [linha('Ana', 20_000, { descontoCentavos: 6_000 })], agora)]
  const funcionarios = [{ id: 'Ana', nome: 'Ana', empresaId: 'outra' }]
  const base = { pedidos, apuracoes, cabecalhos: apuracoes, funcionarios }
  expect(montar('falta-teto', {}, base as never).linhas).toMatchObject([
    { competencia: '2026-03', volta: 'Não volta — já saiu da empresa' },
    { competencia: '2026-04', volta: expect.stringMatching(/^Já acertado/) },
  ])
})

// `vtPessoa` already covers both cards of a fortnight and is repeated on each, so it counts once
// per fortnight: 18_000 + 16_000 = 34_000, or 34.0% of the salary. Adding all four orders would
// give 68_000.
test('de quem recebe o vale em duas quinzenas, o do mês são as duas, e cada cartão conta o mesmo', () => {
  const quinzena = (id: string, carregarCentavos: number, resto = {}) =>
    pedido(id, '2026-04', [linha('Caio', 9_000, { vtPessoa: { carregarCentavos }, ...acerto('b', 100) })], resto)
  const pedidos = [
    quinzena('q1', 18_000),
    quinzena('q1-riocard', 18_000, { operadora: 'riocard' }),
    quinzena('q2', 16_000, { sequencia: 2 }),
    quinzena('q2-riocard', 16_000, { operadora: 'riocard', sequencia: 2 }),
  ]
  expect(montar('vt-salario', {}, { pedidos }).linhas).toMatchObject([{ pessoa: 'Caio', vt: 34_000, pct: 340 }])
})

// The order carries −1_000 of its own and −3_000 for March. With March closed the April row shows
// only 1_000; without a closed month the March part joins it, 1_000 − 3_000 = −2_000.
test('no extrato que começa depois de um mês já apurado, o que o pedido tirou dele continua a contar', () => {
  const mesCorrente = { competencia: '2026-03', centavos: -3_000, dias: 0, postoId: 'a' }
  const acertos = [{ funcionarioId: 'Bia', centavos: -1_000, porPosto: [], mesCorrente }]
  const pedidos = [pedido('abril', '2026-04', [linha('Bia', 29_000)], { acertos })]
  const valores = (naBase: object) => montar('extrato', { de: '2026-04' }, { pedidos, ...naBase }).linhas
  expect(valores({})).toMatchObject([{ pessoa: 'Bia', competencia: '2026-04', valor: 1_000 }])
  expect(valores({ cabecalhos: [] })).toMatchObject([{ valor: -2_000 }])
})

// The slice keeps the lines of 'mar' and 'mar2', so 'abr' is the approved order left without
// lines. The header stays while its snapshot is gone, which makes the balances unknown instead of
// zero. The `s` flag lets the pattern run across the joined warnings.
test('o que não se conseguiu ler é dito, e não passa por zero', () => {
  const { avisos } = montar('extrato', {}, { apuracoes: [], linhas: new Map([...linhasPorPedido].slice(0, 2)) })
  expect(avisos.join('\n')).toMatch(/linhas de 1 pedido.*não confere.*3 conta\(s\) sem o saldo de hoje.*\(Alfa\)/s)
})

// The expected minus is the typographic sign, not a hyphen, and it precedes the currency symbol.
// Text that is no date comes back unchanged, and null becomes an empty string.
test.each([
  [-12_345, 'centavos', '−R$ 123,45'],
  [-35, 'pct', '−3,5%'],
  [1_234_567, 'numero', '1.234.567'],
  ['ontem', 'data', 'ontem'],
  [null, 'centavos', ''],
] as const)('%s como %s', (valor, tipo, texto) => expect(formatarValor(valor, tipo)).toBe(texto))

// Only the month's transport column is summable, so salary and percentage stay blank in the total
// row. The spreadsheet gets real numbers, 100_000 / 100 = 1000 and 350 / 10 = 35, while the CSV
// gets text with a decimal comma.
test('as saídas só totalizam o que se soma, e o papel escapa o que veio de fora', () => {
  const relatorio = montar('vt-salario')
  const [primeira, total] = linhasDoCsv(relatorio)
  expect(primeira).toMatchObject({ Competência: '03/2026', 'Salário-base': '1000,00', '% do salário (%)': '35,0' })
  expect(Object.values(total!)).toEqual(['Total', '', '', '', '', '350,00', '', ''])
  expect(linhasDaPlanilha(relatorio).map(celulas => celulas.slice(4, 7))).toEqual([
    ['Salário-base (R$)', 'VT do mês (R$)', '% do salário (%)'],
    [1000, 350, 35],
    ['', 350, ''],
  ])
  // The filter text keeps the markup as typed, so escaping is the printed page's job. It is
  // checked for all three entry points: the filter text, a warning and a row.
  const recorte = textoDoRecorte({ ...FILTROS, posto: 'a', busca: '<i>' }, { posto: 'A' })
  expect(recorte).toBe('Período: 03/2026 a 04/2026 · Posto: A · Busca: "<i>"')
  const comMarcacao = { ...relatorio, avisos: ['<i>'], linhas: [{ pessoa: '<i>' }] }
  const papel = papelDosBeneficios(comMarcacao, { marca: { empresa: 'Grupo' }, recorte, agora: 0 })
  expect(papel.corpo).not.toContain('<i>')
})

// Transport is per person: 1_000 × 22 days × 3 people = 66_000. The meal item is per workplace, so
// 50_000 × 2 = 100_000 is not multiplied by the headcount. Approved beats draft, and between two
// approved sheets the first one, 'p1', wins.
test('o orçado vem da planilha mais firme do posto, e some para quem não as lê', () => {
  const insumos = [
    { nome: 'Vale-transporte', valorDiaCentavos: 1_000, dias: 22 },
    { nome: 'VR', por: 'posto', mensalCentavos: 50_000, quantidade: 2 },
    { nome: 'Luva', mensalCentavos: 900 },
  ]
  const planilhas = ['Rascunho', 'Aprovada', 'Aprovada'].map(
    (status, i) =>
      ({ titulo: `p${i}`, postoId: 'a', status, insumos, funcoes: [{ quantidade: 3 }] }) as PlanilhaDeCusto,
  )
  expect(orcadoPorPosto(planilhas).get('a')).toMatchObject({
    vtCentavos: 66_000,
    alimentacaoCentavos: 100_000,
    planilha: 'p1',
  })
  expect(montar('orcado', {}, { planilhas }).linhas).toMatchObject([{ vtReal: 48_000, orcVT: 66_000 }])
  // Without sheets the budget columns themselves must vanish, since blank cells under a budget
  // title would still reveal that a budget exists.
  expect(JSON.stringify(linhasDoCsv(montar('orcado')))).not.toMatch(/orçado/i)
})

// Caio has no account in the snapshot, so his forecast is 0 and the balance comes from the May
// adjustment alone: 0 − 300 = −300. Ana's 500 is reserved because its order is still in
// 'conferencia'; Caio's order is approved, so nothing is reserved for him.
test('quem só tem acerto num pedido de depois da apuração também tem saldo', () => {
  const depois = pedido('maio', '2026-05', [linha('Caio', 9_000, acerto('c', 300))])
  const linhas = linhasDoExtrato([MARCO], [...PEDIDOS, depois])
  expect(linhas.map(({ nome, previsto, extrato }) => [nome, previsto, extrato.saldo, reservadoDe(extrato)])).toEqual([
    ['Ana', 20_000, -1_500, 500],
    ['Bia', 30_000, 0, 0],
    ['Caio', 0, -300, 0],
  ])
})

// All four hold the same −2_000, so the final 2_000, rather than 8_000, proves that only Ana's
// balance reaches the next order.
test('o saldo de quem saiu, foi para outra empresa ou foi readmitido depois não se conta no próximo pedido', () => {
  const contas = { 'VT:jae': conta(20_000, { a: 18_000 }, 18) }
  const pessoas = Object.fromEntries(['Ana', 'Bia', 'Caio', 'Davi'].map(nome => [nome, { nome, contas }]))
  const contratosAnteriores = [{ admissao: '2025-01-02', desligamentoEm: '2026-03-30' }]
  const fichas = [
    { id: 'Ana', empresaId: 'e' },
    { id: 'Bia', empresaId: 'e', desligamentoEm: '2026-03-30' },
    { id: 'Caio', empresaId: 'outra' },
    { id: 'Davi', empresaId: 'e', admissao: '2026-05-04', contratosAnteriores },
  ]
  const linhas = comAsFichas(linhasDoExtrato([{ ...MARCO, pessoas } as unknown as Retrato], []), fichas as never)
  expect(linhas.map(({ foraDoPedido }) => foraDoPedido)).toEqual([
    '',
    'já saiu da empresa',
    'já saiu da empresa',
    'do contrato que acabou',
  ])
  expect(noProximoPedido(linhas)).toEqual({ devidoCentavos: 0, sobrouCentavos: 2_000 })
})

// The balances are netted across companies: −20_00 + 15_00 = −5_00, so 5_00 is left over. Each row
// has to know that sum, because a list showing one company must give the same answer.
test('de quem se transferiu, o próximo pedido acerta o que sobra da soma das duas empresas', () => {
  const empresasAnteriores = [{ transferenciaId: 't', empresaId: 'e', ate: '2026-02', ultimoDia: '2026-03-20' }]
  const fichas = [{ id: 'Ana', nome: 'Ana', empresaId: 'outra', empresasAnteriores }]
  const saldo = (saldoCentavos: number) => ({ Ana: { nome: 'Ana', contas: { 'VT:jae': { saldoCentavos } } } })
  const matriz = { ...MARCO, pessoas: saldo(-20_00) } as unknown as Retrato
  const filial = { ...MARCO, id: 'f', empresaId: 'outra', pessoas: saldo(15_00) } as unknown as Retrato
  const linhasDe = (retratos: Retrato[], ficha: object = fichas[0]!) =>
    comAsFichas(linhasDoExtrato(retratos, []), [ficha] as never)
  const nada = { devidoCentavos: 0, sobrouCentavos: 0 }
  expect(noProximoPedido(linhasDe([matriz, filial]))).toEqual({ ...nada, sobrouCentavos: 5_00 })
  // O filtro da lista pode deixar só uma delas.
  for (const linha of linhasDe([matriz, filial]))
    expect(noProximoPedido([linha])).toEqual({ ...nada, sobrouCentavos: 5_00 })
  // With the previous company's snapshot absent, its 15_00 alone must not be reported as owed.
  expect(noProximoPedido(linhasDe([filial]))).toEqual(nada)
  const desfeita = { ...fichas[0], empresaId: 'e', empresasAnteriores: [] }
  expect(noProximoPedido(linhasDe([matriz, filial], desfeita))).toEqual({ ...nada, sobrouCentavos: 5_00 })
  // The recorded transfer is what makes the money return here; the earlier test with only a
  // different `empresaId` expects the opposite.
  const { linhas } = montar('falta-teto', {}, { funcionarios: fichas } as never)
  expect(linhas).toMatchObject([{ volta: expect.stringMatching(/^Volta/) }])
})
