/*
 * Checks the tax projection from the monthly split of withholdings up to the DRE estimate and the
 * cash commitments. The cases share one invoice builder, one presumed-profit company and one first
 * quarter of 2026, so the same amounts recur at different levels. The DRE cases expect tax before
 * withholding, while the cash cases expect what is left to pay. Amounts are in cents, with the
 * separator placed before the last two digits.
 */
import { expect, test } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Posto } from '@/escalas/tipos'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import type { Fatura, ItemDeRetencao } from '@/faturamento/tipos'
import { compromissosTributos } from './compromissosTributos'
import { issPeloMunicipioDoPosto } from './guiasDoIss'
import { projetarTributos, resumoDosTributos } from './projetarTributos'
import { retencoesPorCompetencia } from './retencoesPorCompetencia'
import { tributosEstimados } from './tributosEstimados'

/**
 * `mais` is spread last, so it can replace a default, `retencoes` included. The default invoice is
 * worth R$ 100.000,00, which lets a rate be read straight from the expected value: 5% is 5_000_00.
 */
function fatura(competencia: string, retido: Partial<Record<ItemDeRetencao['id'], number>> = {}, mais = {}): Fatura {
  const itens = Object.entries(retido).map(([id, valorCentavos]) => ({ id, valorCentavos }))
  const comum = { id: competencia, status: 'Emitida', empresaId: 'a', valorCentavos: 100_000_00 }
  return { ...comum, competencia, retencoes: { itens }, ...mais } as Fatura
}
const empresas = [{ id: 'a', nome: 'Alfa', regimeTributario: 'presumido', issPct: 5 }] as Empresa[]
const lancado = (mes: string): Despesa => ({
  id: mes,
  status: 'Pendente',
  empresaId: 'a',
  valorCentavos: 1,
  categoria: 'Impostos',
  dataCompetencia: `${mes}-01`,
})
/**
 * The 4.650,00 of PCC splits into 1.000,00 of CSLL and 3.650,00 of PIS/COFINS a month, so the
 * quarter carries 3.000,00 of withheld CSLL, as much as its IRRF.
 */
const trimestre = ['2026-01', '2026-02', '2026-03'].map(mes =>
  fatura(mes, { iss: 2_000_00, pcc: 4_650_00, irrf: 1_000_00 }),
)
const registros = { faturas: trimestre, despesas: [], empresas, contratos: [] }

// The cancelled invoice would raise `faturas` to 2 if it weren't filtered out.
test('a retenção de 4,65% se divide entre a CSLL e o PIS/COFINS', () =>
  expect(
    retencoesPorCompetencia([fatura('2026-01', { pcc: 465 }), fatura('2026-01', {}, { status: 'Cancelada' })]),
  ).toMatchObject([{ csllRetidoCentavos: 100, pccRetidoCentavos: 365, faturas: 1 }]))

test('no presumido, cada guia vence no seu dia e abate o que o cliente reteve', () => {
  const projecao = projetarTributos({
    faturas: trimestre,
    regime: 'presumido',
    aliquotas: () => ({ issPct: 5 }),
    // March alone is wanted, yet IRPJ and CSLL below are worked out on the 300.000,00 of the whole
    // quarter.
    interessa: mes => mes === '2026-03',
  })
  // A 32% presumption on 300.000,00 gives a base of 96.000,00. IRPJ is 15% of it, 14.400,00, plus
  // 10% of the 36.000,00 above 60.000,00, in all 18.000,00; CSLL is 9%, 8.640,00. ISS and
  // PIS/COFINS cover March alone.
  expect(projecao.guias.map(guia => [guia.id, guia.vencimento, guia.devidoCentavos, guia.retidoCentavos])).toEqual([
    ['iss-?', '2026-04-10', 5_000_00, 2_000_00],
    ['pis-cofins', '2026-04-24', 3_650_00, 3_650_00],
    ['irpj', '2026-04-30', 18_000_00, 3_000_00],
    ['csll', '2026-04-30', 8_640_00, 3_000_00],
  ])
  // The guides add up to 35.290,00 due and 11.650,00 withheld, which leaves 23.640,00.
  expect(resumoDosTributos(projecao)).toBe(
    'Sai R$ 23.640,00 de tributo no período — R$ 11.650,00 o cliente já reteve na fonte.',
  )
  expect(resumoDosTributos(projecao, ['2025-12'])).toMatch(
    /^Sai R\$ 23\.640,00 de tributo no período, além do que já está em Contas a Pagar/,
  )
})

// On 100.000,00 the rows expect 9% for the DAS, 9.25% for non-cumulative PIS/COFINS and 3.65% for
// the cumulative kind, which `vigilancia` gets even under `real`. The last row expects no federal
// guide at all, just a warning.
test.each([
  ['o DAS passa para o dia útil seguinte', { regime: 'simples' }, '2026-05', [['das', '2026-06-22', 9_000_00]], null],
  ['o real não estima o lucro', { regime: 'real' }, '2026-06', [['pis-cofins', '2026-07-24', 9_250_00]], 'Lucro Real'],
  [
    'a vigilância é cumulativa',
    { regime: 'real', familia: 'vigilancia' },
    '2026-06',
    [['pis-cofins', '2026-07-24', 3_650_00]],
    null,
  ],
  ['a CBS sem alíquota avisa', { regime: 'real' }, '2027-01', [], 'CBS NÃO foi estimada'],
] as const)('%s', (_, empresa, mes, federais, aviso) => {
  const { guias, avisos } = projetarTributos({
    faturas: [fatura(mes)],
    aliquotas: () => ({ issPct: 5, simplesPct: 9 }),
    ...empresa,
  })
  // Outside Simples an ISS guide comes along too; it is set aside to compare the federal ones
  // alone.
  expect(
    guias.filter(({ tipo }) => tipo !== 'iss').map(guia => [guia.id, guia.vencimento, guia.devidoCentavos]),
  ).toEqual(federais)
  if (aviso) expect(avisos.join()).toContain(aviso)
})

// The city's general rate is 5 and its rate for the service is 2. The service writes the item as
// '07.10' and the city as '7.10', so the two spellings have to match for 2 to come out.
test('o ISS projetado é o do serviço do contrato, e não a alíquota geral da cidade', () => {
  const config = lerServicosFiscais({
    baseFiscalAplicada: 4,
    servicos: [{ id: 'limpeza', nome: 'Limpeza', itemLc116: '07.10' }],
    municipios: [{ ibge: '3303302', nome: 'Niterói', uf: 'RJ', issPct: 5, issPorItem: { '7.10': 2 } }],
  })
  // O segundo é do cliente a quem o contrato passou depois, com os postos.
  for (const clienteId of ['c', 'novo']) {
    const issDe = issPeloMunicipioDoPosto({
      config,
      clientes: [],
      postos: [{ id: 'p', clienteId, contratoId: 'k', municipio: 'Niterói', uf: 'RJ' } as Posto],
      contratos: [{ id: 'k', numero: '1', clienteId, fiscal: { servicoId: 'limpeza' } }],
    })
    // Without `postoId` the post must be found through clients. In the 'novo' round the invoice
    // still names 'c', so the post is reached through the contract's current client.
    for (const postoId of ['p', undefined])
      expect(issDe({ ...fatura('2026-03'), clienteId: 'c', contratoId: 'k', postoId })?.issPct).toBe(2)
  }
})

// The two invoices with an empty `postoId` share one guide at the company's 5%, 10.000,00 in
// total, while the placed ones use the city's 2%.
test('uma guia de ISS por município, com um aviso só para as faturas sem ele', () => {
  const cidades: Record<string, string> = { 1: 'Óbidos', 2: 'Resende', 3: 'Areal' }
  const { guias, avisos } = projetarTributos({
    regime: 'presumido',
    aliquotas: () => ({ issPct: 5 }),
    faturas: ['1', '2', '3', '', ''].map(postoId => fatura('2026-01', {}, { postoId })),
    issPorMunicipio: ({ postoId: ibge }) => (ibge ? { ibge, nome: cidades[ibge]!, issPct: 2 } : null),
  })
  // Guides come in order of city name: Areal, município não identificado, Óbidos, Resende. The
  // accent matters here, since comparing raw character codes would put Óbidos last. The slice
  // works because ISS guides precede the others of the month.
  expect(guias.slice(0, 4).map(({ id, devidoCentavos }) => [id, devidoCentavos])).toEqual([
    ['iss-3', 2_000_00],
    ['iss-?', 10_000_00],
    ['iss-1', 2_000_00],
    ['iss-2', 2_000_00],
  ])
  expect(avisos.filter(aviso => aviso.includes('sem o município'))).toHaveLength(1)
})

test('a DRE não estima o mês já lançado, a fatura prevista nem a sem empresa, e o trimestre soma janeiro', () => {
  const faturas = [
    ...trimestre,
    fatura('2026-03', {}, { status: 'Prevista' }),
    fatura('2026-03', {}, { empresaId: '' }),
  ]
  // `de` is a full date and `ate` a month; both forms are accepted.
  const { itens, totalCentavos, avisos } = tributosEstimados({
    ...registros,
    faturas,
    despesas: [lancado('2026-02')],
    de: '2026-02-01',
    ate: '2026-03',
  })
  expect(new Set(itens.map(({ competencia }) => competencia))).toEqual(new Set(['2026-03']))
  // Same sum as the full quarter: 5.000,00 + 3.650,00 + 18.000,00 + 8.640,00. Posting February
  // removes that month's own guides but leaves its revenue in the quarter.
  expect(totalCentavos).toBe(35_290_00)
  // February has an ISS and a PIS/COFINS guide, so the warning arises twice and must be
  // deduplicated to one.
  expect(avisos.filter(aviso => aviso.startsWith('Alfa, 02/2026: já há tributo'))).toHaveLength(1)
  expect(avisos[0]).toContain('1 fatura(s) sem empresa')
  // A start later than the end gets the same answer as an unreadable period.
  expect(tributosEstimados({ ...registros, de: '2025-07', ate: '2025-03' }).avisos).toEqual([
    expect.stringContaining('ilegível'),
  ])
})

test('o tributo lançado sem empresa é da única que há; entre várias, ainda que só se veja uma, de nenhuma', () => {
  const mesesEstimados = (dela: Empresa[], soUmaParte = false) => {
    const despesas = [{ ...lancado('2026-02'), empresaId: '' }]
    const pedido = { ...registros, despesas, empresas: dela, soUmaParte, de: '2026-01', ate: '2026-02' }
    const { itens } = tributosEstimados(pedido)
    return [...new Set(itens.map(({ competencia }) => competencia))]
  }
  // A missing 2026-02 means the expense was credited to the company. That happens with a single
  // company on the list, but not with two, nor when `soUmaParte` says the list is partial.
  expect(mesesEstimados(empresas)).toEqual(['2026-01'])
  expect(mesesEstimados([...empresas, { ...empresas[0]!, id: 'b' }])).toEqual(['2026-01', '2026-02'])
  expect(mesesEstimados(empresas, true)).toEqual(['2026-01', '2026-02'])
})

// The company was in Simples until the end of February and is in presumed profit from March on.
test('cada mês deve pelo regime em que a empresa estava nele, tenha a mudança chegado ou não', () => {
  const anteriores = [{ campo: 'regimeTributario', ate: '2026-02-28', valor: 'simples' }]
  const { itens, avisos } = tributosEstimados({
    ...registros,
    empresas: [{ ...empresas[0]!, simplesPct: 9, anteriores }],
    de: '2026-01',
    ate: '2026-03',
  })
  // The quarter counts March alone: 32% of 100.000,00 is 32.000,00, under the 60.000,00 where the
  // surcharge starts, so IRPJ is 15%, 4.800,00, and CSLL 9%, 2.880,00.
  expect(itens.map(({ competencia, tipo, devidoCentavos }) => [competencia, tipo, devidoCentavos])).toEqual([
    ['2026-01', 'das', 9_000_00],
    ['2026-02', 'das', 9_000_00],
    ['2026-03', 'iss', 5_000_00],
    ['2026-03', 'pis-cofins', 3_650_00],
    // Do trimestre, só o mês em que já estava no presumido.
    ['2026-03', 'irpj', 4_800_00],
    ['2026-03', 'csll', 2_880_00],
  ])
  expect(avisos.join()).not.toContain('sem regime')
})

// The old rate ends on 2026-02-28, so January and February owe 6% or 2% and March owes the current
// 9% or 5%.
test.each([
  ['simplesPct', 'das', { regimeTributario: 'simples', simplesPct: 9 }, 6, [6_000_00, 6_000_00, 9_000_00]],
  ['issPct', 'iss', { issPct: 5 }, 2, [2_000_00, 2_000_00, 5_000_00]],
] as const)('cada mês deve pela alíquota que a empresa tinha nele: %s', (campo, tipo, agora, valor, devidos) => {
  const anteriores = [{ campo, ate: '2026-02-28', valor }]
  const { itens } = tributosEstimados({
    ...registros,
    empresas: [{ ...empresas[0]!, ...agora, anteriores }],
    de: '2026-01',
    ate: '2026-03',
  })
  expect(itens.filter(item => item.tipo === tipo).map(({ devidoCentavos }) => devidoCentavos)).toEqual(devidos)
})

// A December 2026 invoice owes 3.650,00 of PIS/COFINS, and its 4.650,00 withholding holds that
// same amount. Received on 2026-12-30, it leaves 0 to pay; with no receipt recorded, the full
// 3.650,00 is expected in January.
test.each([
  [{}, 3_650_00],
  [{ recebimentos: [{ em: '2026-12-30', valorCentavos: 1 }] }, 0],
])('o PIS e a COFINS que o cliente já não vai reter saem do caixa da empresa: %j', (mais, esperado) => {
  const pcc = { id: 'pcc', pct: 4.65, baseCentavos: 100_000_00, valorCentavos: 4_650_00 }
  const retencoes = { brutoCentavos: 100_000_00, itens: [pcc] }
  const faturas = [fatura('2026-12', {}, { dataVencimento: '2026-12-30', retencoes, ...mais })]
  const { movimentos } = compromissosTributos(
    { ...registros, faturas },
    { de: '2027-01-04', ate: '2027-01-31' },
    fonteDaBase(),
  )
  // A missing movement would give undefined and fail against 0, so the fully abated guide must
  // still be listed.
  expect(movimentos.find(({ id }) => id.includes('pis-cofins'))?.valorCentavos).toBe(esperado)
})

test('o caixa não recebe a guia já vencida, nem a do mês lançado', () => {
  const projetar = (despesas: Despesa[]) =>
    compromissosTributos({ ...registros, despesas }, { de: '2026-04-13', ate: '2026-05-13' }, fonteDaBase())
  // The window opens on 2026-04-13, after the ISS due date of 2026-04-10. What remains is
  // PIS/COFINS fully withheld, IRPJ of 18.000,00 less 3.000,00 and CSLL of 8.640,00 less 3.000,00.
  expect(projetar([]).movimentos.map(({ valorCentavos }) => valorCentavos)).toEqual([0, 15_000_00, 5_640_00])
  // Posting March empties the quarterly guides too, because their competence is the quarter's last
  // month.
  expect(projetar([lancado('2026-03')])).toMatchObject({
    movimentos: [],
    resumo: 'Os tributos do período já estão em Contas a Pagar (03/2026).',
    avisos: expect.arrayContaining([expect.stringContaining('Alfa, 03/2026')]),
  })
})
