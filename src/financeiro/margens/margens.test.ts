/*
 * Checks the margins on one small month that can be followed by hand, from the split of shared
 * costs to the comparison of promise and result. Many tests take BASE, change a few fields and
 * state what must move or stay, so a new amount there alters expected numbers far below. Others
 * build histories in anteriores, to fix that a month is read as things stood then and not as they
 * stand today.
 */
import { expect, test } from 'vitest'
import { ratearPorPeso } from '@/data/empresa/ratearPorPeso'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { arvoreDasMargens } from './arvoreDasMargens'
import { margemClientes } from './margemClientes'
import { margemPorContrato } from './margemPorContrato'
import { avisosDaMargemDosPostos, margemPostos } from './margemPostos'
import { mesesDoPeriodo, valorMensalNaCompetencia } from './mesDoContrato'
import { confrontoPrevistoRealizado, leituraPrevistoRealizado } from './previstoRealizado'

const MES = '2025-03'
/**
 * The client is the first letter of the contract's id, a1 giving a; a contract whose id breaks
 * that pattern, such as novo, must pass clienteId in campos.
 */
const fatura = (contratoId: string, valorCentavos: number, campos: Partial<Fatura> = {}): Fatura => ({
  id: 'f',
  status: 'Emitida',
  competencia: MES,
  clienteId: contratoId[0]!,
  contratoId,
  valorCentavos,
  ...campos,
})
const despesa = (postoId: string, valorCentavos: number, campos: Partial<Despesa> = {}): Despesa => ({
  id: 'd',
  status: 'Pendente',
  dataCompetencia: `${MES}-10`,
  categoriaId: 'cus-salario',
  postoId,
  valorCentavos,
  ...campos,
})
const A1: Contrato = { id: 'a1', numero: '1', clienteId: 'a', empresaId: 'e1', valorMensalCentavos: 10_000 }
/**
 * Revenue is 10,000 for a and 20,000 for b. Structure takes 3,001: the 3,000 with no posto and the
 * 1 of a posto that is not registered. Client c has a cost of 700 and neither contract nor
 * invoice.
 */
const BASE = {
  de: MES,
  ate: MES,
  contratos: [A1, { id: 'b1', numero: '2', clienteId: 'b' }],
  postos: [
    { id: 'portaria', nome: 'Portaria', clienteId: 'a', contratoId: 'a1', status: 'Ativo' },
    { id: 'norte', nome: 'Norte', clienteId: 'b', contratoId: 'b1', status: 'Ativo' },
    { id: 'sul', nome: 'Sul', clienteId: 'b', contratoId: 'b1' },
    { id: 'obra', nome: 'Obra', clienteId: 'c' },
  ],
  faturas: [fatura('a1', 10_000), fatura('b1', 15_000), fatura('b1', 5_000, { postoId: 'norte' })],
  despesas: [
    despesa('portaria', 9_500),
    despesa('norte', 4_000),
    despesa('sul', 1_000, { categoriaId: 'cus-epi' }),
    despesa('obra', 700),
    despesa('', 3_000),
    despesa('apagado', 1),
  ],
}

// The expected shares are those of rounding down and giving the leftover cents to the heaviest
// weights: 1,001 by 3, 2 and 1 gives 500, 333 and 166, and the two cents left go to the first two.
// Weights that are zero, negative or not a number get nothing; with no valid weight, or a negative
// total, nothing is shared out.
test.each([
  [[3, 2, 1], 1_001, [501, 334, 166]],
  [[1, 1], 3, [2, 1]],
  [[1, 5], 4, [0, 4]],
  [[0, Number.NaN, -2, 2], 7, [0, 0, 0, 7]],
  [[0, 0], 7, [0, 0]],
  [[1, 2], -7, [0, 0]],
])('ratear por %j o total %i', (pesos, total, quinhoes) => {
  const partes = pesos.map(peso => ({ peso }))
  expect(ratearPorPeso(partes, total)).toEqual(quinhoes)
})

// The 3,001 of structure follows revenue, one third to a and two thirds to b: 1,000 and 2,001. So
// a ends at 10,000 − 9,500 − 1,000 = −500, while c, with no revenue, takes no share and keeps its
// own −700.
test('o cliente sem fatura vem primeiro, depois o pior; a estrutura segue a receita', () => {
  const { linhas, ...resto } = margemClientes(BASE)
  expect(
    linhas.map(l => [l.clienteId, l.margemDiretaPct, l.rateioCentavos, l.resultadoCentavos, l.resultadoPct]),
  ).toEqual([
    ['c', 0, 0, -700, 0],
    ['a', 5, 1_000, -500, -5],
    ['b', 75, 2_001, 12_999, 65],
  ])
  expect(resto).toEqual({
    estruturaCentavos: 3_001,
    receitaTotalCentavos: 30_000,
    avisos: [expect.stringMatching(/^1 lançamento.*não existe mais/), expect.stringMatching(/^1 cliente.*NENHUMA/)],
  })
})

// Each extra record is worth 99, so one that slipped through would change the totals.
test('não mudam a margem o cancelado, o previsto, o investimento, a provisão usada, outro mês e outra empresa', () => {
  const deFora: Partial<Despesa>[] = [
    { status: 'Cancelada' as const },
    { categoriaId: 'inv-bens' },
    { usoDaProvisao: true },
    { empresaId: 'e2' },
    { dataCompetencia: '2025-04-01' },
    { dataCompetencia: '' },
  ]
  const naoContam = [{ status: 'Prevista' }, { status: 'Cancelada' }, { empresaId: 'e2' }, { competencia: '2025-02' }]
  const faturas = [...BASE.faturas, ...naoContam.map(campos => fatura('a1', 99, campos as Partial<Fatura>))]
  const despesas = [...BASE.despesas, ...deFora.map(campos => despesa('portaria', 99, campos))]
  expect(margemClientes({ ...BASE, faturas, despesas, empresaId: 'e1' })).toEqual(margemClientes(BASE))
  // The invoice of a1 names no company and takes e1 from its contract, so e2 leaves it out; b1 has
  // no company at all and counts for both, which leaves 20,000.
  expect(margemClientes({ ...BASE, empresaId: 'e2' }).receitaTotalCentavos).toBe(20_000)
})

// A month is read on its last day and ate includes its own day, so on 2025-03-31 the posto still
// belongs to a and a1. Read as it is today, its 9,500 would move to b.
test('o posto que depois mudou de cliente pesa, em cada mês, no cliente de então', () => {
  const anteriores = [
    { campo: 'clienteId', ate: '2025-03-31', valor: 'a' },
    { campo: 'contratoId', ate: '2025-03-31', valor: 'a1' },
  ]
  const postos = [{ ...BASE.postos[0]!, clienteId: 'b', contratoId: 'b1', anteriores }, ...BASE.postos.slice(1)]
  for (const margem of [margemClientes, margemPostos, margemPorContrato])
    expect(margem({ ...BASE, postos })).toEqual(margem(BASE))
})

// Each month brings in 60,000_00 and costs 45,000_00, leaving 15,000_00: the old contract keeps
// two months of that and the new one a single month.
test.each([
  ['a', { a: 45_000_00 }],
  ['b', { a: 30_000_00, b: 15_000_00 }],
])('o contrato trocado no dia 1º, para o cliente "%s", fica com os meses que serviu', (clienteId, porCliente) => {
  const anteriores = [
    { campo: 'clienteId', ate: '2025-12-31', valor: 'a' },
    { campo: 'contratoId', ate: '2025-12-31', valor: 'antigo' },
  ]
  const postos = [{ ...BASE.postos[0]!, clienteId, contratoId: 'novo', anteriores }]
  const contratos = [
    { id: 'antigo', numero: '1', clienteId: 'a' },
    { id: 'novo', numero: '2', clienteId },
  ]
  const meses = ['2025-11', '2025-12', '2026-01']
  const pedido = {
    ...{ de: meses[0]!, ate: meses[2]!, postos, contratos },
    faturas: meses.map((competencia, i) => {
      const { id, clienteId } = contratos[i < 2 ? 0 : 1]!
      return fatura(id, 60_000_00, { competencia, clienteId })
    }),
    despesas: meses.map(mes => despesa('portaria', 45_000_00, { dataCompetencia: `${mes}-10` })),
  }
  const dosContratos = margemPorContrato(pedido).linhas.map(linha => [linha.contratoId, linha.resultadoCentavos])
  expect(Object.fromEntries(dosContratos)).toEqual({ antigo: 30_000_00, novo: 15_000_00 })
  const { linhas, receitaNaoAtribuidaCentavos } = margemPostos(pedido)
  const dosClientes = margemClientes(pedido).linhas
  // A repeated key in fromEntries keeps only its last line, so client a reaches 45,000_00 only if
  // the posto comes out as one line for both contracts, and not as 30,000_00 and 15,000_00.
  for (const margens of [linhas, dosClientes])
    expect(Object.fromEntries(margens.map(linha => [linha.clienteId, linha.resultadoCentavos]))).toEqual(porCliente)
  expect(receitaNaoAtribuidaCentavos).toBe(0)
})

test('o pedido de benefício pesa no cliente de cada posto', () => {
  // Gives 100 to portaria and 200 to norte, adding up to the 300 of an account that itself has no
  // posto.
  const rateio = ['portaria', 'norte'].map((postoId, i) => ({ postoId, centavos: 100 * (i + 1) }))
  const beneficioPedido = { competencia: MES, beneficio: 'vt', carregarCentavos: 300, taxaCentavos: 0, rateio }
  const { linhas } = margemClientes({ ...BASE, despesas: [despesa('', 300, { beneficioPedido })] })
  expect(Object.fromEntries(linhas.map(l => [l.clienteId, l.custoDiretoCentavos]))).toEqual({ a: 100, b: 200 })
})

// Contract a1 has one posto, which takes its 10,000. b1 has two, so only the 5,000 that names
// norte reaches a posto and the other 15,000 stays with the client.
test('a receita chega ao posto que a fatura diz, ou ao único do contrato; o resto fica no cliente', () => {
  const porPosto = margemPostos(BASE)
  expect(porPosto.linhas.map(l => [l.postoId, l.receitaCentavos, l.custoDeFolhaCentavos, l.resultadoCentavos])).toEqual(
    [
      ['sul', 0, 0, -1_000],
      ['obra', 0, 700, -700],
      ['portaria', 10_000, 9_500, -500],
      ['norte', 5_000, 4_000, 500],
    ],
  )
  expect(avisosDaMargemDosPostos(porPosto)).toBe(
    'R$ 150,00 de receita não entrou em posto nenhum · 1 posto está sem custo de folha',
  )
  // Skips c and a. Under b, norte has its own invoice; sul has none while the client does, so it
  // is marked, and with no status it counts as inactive. The 3,001 of structure closes the tree.
  expect(arvoreDasMargens(margemClientes(BASE), porPosto, BASE.postos, id => id).slice(2)).toMatchObject([
    {
      id: 'b',
      postos: [
        { receitaNoCliente: false, inativo: false },
        { receitaNoCliente: true, inativo: true },
      ],
    },
    { id: '__sem__', custoDiretoCentavos: 3_001 },
  ])
})

test.each([
  ['antes de ele abrir', '2025-01', 'Portaria'],
  ['enquanto esteve aberto, não se adivinha', '2025-02', undefined],
  ['depois de fechar', '2025-03', 'Portaria'],
])('o posto que só existiu duas semanas não tira ao outro a receita do contrato: %s', (_, mes, comReceita) => {
  // Open from 3 to 16 February: the creation date rules out January and the end of the earlier
  // status rules out March. Looked at only on the last day, February would find it closed, and
  // portaria would take the 60,000.
  const reforco = {
    ...{ id: 'reforco', nome: 'Reforço', clienteId: 'a', contratoId: 'a1', status: 'Inativo' },
    criadoEm: new Date('2025-02-03T12:00:00Z') as never,
    anteriores: [{ campo: 'status', ate: '2025-02-16', valor: 'Ativo' }],
  }
  const doMes = {
    ...{ ...BASE, de: mes, ate: mes, postos: [BASE.postos[0]!, reforco] },
    faturas: [fatura('a1', 60_000, { competencia: mes })],
    despesas: [despesa('portaria', 40_000, { dataCompetencia: `${mes}-10` })],
  }
  const { linhas, receitaNaoAtribuidaCentavos } = margemPostos(doMes)
  expect(linhas.find(({ receitaCentavos }) => receitaCentavos === 60_000)?.postoNome).toBe(comReceita)
  expect(receitaNaoAtribuidaCentavos).toBe(comReceita ? 0 : 60_000)

  // No trimestre, só fica por atribuir o mês em que os dois estiveram abertos.
  const faturas = ['2025-01', '2025-02', '2025-03'].map(competencia => fatura('a1', 60_000, { competencia }))
  // Of three invoices of 60,000 only February's stays out, so the posto is decided month by month
  // and not once for the period.
  const trimestre = margemPostos({ ...doMes, de: '2025-01', ate: '2025-03', faturas })
  expect(trimestre.receitaNaoAtribuidaCentavos).toBe(60_000)
})

const promessa = (contratoId: string) => ({
  contratoId,
  custoMensalCentavos: 8_750,
  precoMensalCentavos: 12_000,
  implantacaoCentavos: 30_000,
})

// Over the two months b1 leaves 12,999, about 6,500 a month, and 30,000 ÷ 6,500 rounds up to 5
// months. a1 loses money and would not pay it back, which is told as null and not as zero.
test('o contrato leva o custo dos seus postos, e só o que dá resultado paga a implantação', () => {
  expect(margemPorContrato({ ...BASE, de: '2025-02', planilhas: ['a1', 'b1'].map(promessa) })).toMatchObject({
    custoSemContratoCentavos: 700,
    postosSemContrato: ['Obra'],
    linhas: [
      { contratoId: 'a1', resultadoCentavos: -500, mesesParaPagarImplantacao: null },
      { contratoId: 'b1', custoDiretoCentavos: 5_000, resultadoCentavos: 12_999, mesesParaPagarImplantacao: 5 },
    ],
  })
  // Month 13 would otherwise pass for January 2026 and count 2 months; an invalid bound gives 1.
  expect([mesesDoPeriodo('2024-11', '2025-02'), mesesDoPeriodo('2025-13', '2026-02')]).toEqual([4, 1])
})

// Contract a1 is worth 10,000 and cost 9,500, a margin of 500 or 5%. Against a promised cost of
// 8,750 the margin was to be 1,250, so it falls short by 750, the R$ 7,50 of the first case. The
// last three can't be compared, and the reading gives the reason instead.
test.each<[Partial<Contrato>, number | null, string]>([
  [{}, 8_750, 'Margem R$ 7,50 abaixo do prometido (12,5% → 5%).'],
  [{}, 9_600, 'Margem R$ 1,00 acima do prometido (4% → 5%).'],
  [{}, 9_500, 'Entregou exatamente'],
  [{}, null, 'não tem formação de preço'],
  [{ vigenciaInicio: `${MES}-15` }, 8_750, '17 de 31 dias'],
  [{ vigenciaFim: '2025-02-28' }, 8_750, 'fora da vigência'],
])('o contrato %j, com %s de custo prometido: %s', (campos, custo, leitura) => {
  const planilhas = custo === null ? [] : [{ ...promessa('a1'), custoMensalCentavos: custo }]
  const { linhas } = confrontoPrevistoRealizado({
    ...BASE,
    competencia: MES,
    planilhas,
    contratos: [{ ...A1, ...campos }],
  })
  expect(leituraPrevistoRealizado(linhas[0]!)).toContain(leitura)
})

test('o mês que passou confronta-se com o cliente e a empresa que o contrato tinha nele', () => {
  const anteriores = [
    { campo: 'clienteId', ate: `${MES}-31`, valor: 'a' },
    { campo: 'empresaId', ate: `${MES}-31`, valor: 'e1' },
  ]
  const contratos = [{ ...A1, clienteId: 'novo', empresaId: 'e2', anteriores }]
  const pedido = { ...BASE, faturas: [], despesas: [], contratos }
  // With no invoices or costs, a line can only come from the contract being in force for the
  // company asked.
  const linhasDe = (empresaId: string, competencia = MES) =>
    confrontoPrevistoRealizado({ ...pedido, competencia, empresaId }).linhas.map(({ clienteId }) => clienteId)
  expect([linhasDe('e1'), linhasDe('e2'), linhasDe('e2', '2025-04')]).toEqual([['a'], [], ['novo']])
})

test('o contrato suspenso só aparece no mês em que faturou ou custou, e ninguém manda faturá-lo', () => {
  const contratos: Contrato[] = [{ ...A1, status: 'Suspenso' }]
  const linhas = (campos: Partial<typeof BASE>) =>
    confrontoPrevistoRealizado({ ...BASE, contratos, competencia: MES, ...campos }).linhas
  expect(linhas({ faturas: [], despesas: [] })).toEqual([])
  expect(linhas({ faturas: [] })[0]?.faltando).toContainEqual({
    chave: 'suspenso',
    texto: 'Nenhuma fatura emitida no mês.',
    acao: 'O contrato está suspenso.',
  })
})

// The promised cost is still returned, though it covers only part of the postos; what is withheld
// is the comparison.
test('com um posto sem planilha, o que se prometeu do contrato não se compara', () => {
  const planilhas = [{ ...promessa('a1'), postosSemPlanilha: 1 }]
  const { linhas } = confrontoPrevistoRealizado({ ...BASE, competencia: MES, planilhas, contratos: [A1] })
  expect(linhas).toMatchObject([{ comparavel: false, custoPrevistoCentavos: 8_750 }])
  expect(leituraPrevistoRealizado(linhas[0]!)).toContain('não conta 1 posto sem planilha')
})

// The adjustment of 20 March counts for all of March. February goes back to 9,000 and names no
// adjustment, and toEqual also demands that its fields other than em, indice and percentualPct are
// left out.
test('o reajuste vale desde o mês em que cai', () => {
  const reajuste = { em: '2025-03-20', indice: 'IPCA', percentualPct: 5 }
  const contrato = { ...A1, reajustes: [{ ...reajuste, deCentavos: 9_000, paraCentavos: 10_000, por: '' }] }
  expect(valorMensalNaCompetencia(contrato, '2025-02')).toEqual({ valorCentavos: 9_000 })
  expect(valorMensalNaCompetencia(contrato, MES)).toEqual({ valorCentavos: 10_000, reajusteAplicado: reajuste })
})
