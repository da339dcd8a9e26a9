/*
 * Exercises withholding from the contract rule to the settled invoice, with the amounts worked out
 * to the cent. Most cases go through `gravadas`, which calculates a contract's withholdings with a
 * due date in December 2026 unless other dates are given. The 2027 cases cover the move from the
 * 4.65% PCC to the 1% CSLL, seen from the due date, the actual payment and the outstanding
 * balance. The last tables compare the current rule with the one before 13/10/2026.
 */
import { expect, test } from 'vitest'
import { saldoDaFaturaEm } from '../fatura/faturaNoTempo'
import type { Fatura } from '../tipos'
import { baseDoInss } from './baseDoInss'
import { type DatasDaNota, retencoesDoContrato } from './calcularRetencoes'
import { comDeducoesDoMes, deducoesDaNota, lerDeducoesDaNota, textoDasDeducoesDoInss } from './deducoes'
import { mudancaDaRetencao, tituloDaMudancaDaRetencao } from './mudancaDaRetencao'
import { marcarRetencao, normalizarRegraDeRetencao, problemasDaRegraDeRetencao, resumoDaRegraDeRetencao } from './regra'
import { retencoesNaBaixa, retencoesParaVencerEm, saldoEmAbertoDaFatura, saldoSePagoEm } from './retencoesNaBaixa'
import type { RegraDeRetencao } from './tipos'

type Regra = Partial<RegraDeRetencao>

const EM_2026 = { vencimento: '2026-12-28' }
const EM_2027 = { emissao: '2026-12-20', vencimento: '2027-01-05' }
const INSS = { inssRetido: true }
const PCC = { pccRetido: true }
const PCC_DA_LEI: Regra = { ...PCC, pccPela: 'lei' }
const FEDERAL = { ...PCC, irrfRetido: true, orgaoFederal: true }
const material = (centavos: number) => ({ preveMaterial: true, materialDiscriminadoCentavos: centavos })
/**
 * The assertion relies on the calculation not being blocked; cases without a payment day call
 * `retencoesDoContrato` directly.
 */
const gravadas = (bruto: number, retencoes: Regra, datas: DatasDaNota = EM_2026) =>
  retencoesDoContrato(bruto, { retencoes }, datas).gravadas!

// The limits differ: INSS is exempt below R$ 10.00, so exactly 1_000 is withheld, while PCC and
// IRRF are exempt up to and including it. ISS at 2.01% of 1_005_000 is exactly 20_200.5 and must
// round up to 20_201. For a federal body outside Siafi, the limit looks at the whole withholding:
// 465 + 480 = 945 is exempt.
test.each<[string, number, Regra, string, DatasDaNota?]>([
  [
    'as quatro',
    1_000_005,
    { ...INSS, ...PCC, irrfRetido: true, issRetido: true },
    'inss 110000, pcc 46500, irrf 10000, iss 50000',
  ],
  ['sem o erro do ponto flutuante', 1_005_000, { issRetido: true, issPct: 2.01 }, 'iss 20201'],
  ['INSS de R$ 9,99', 9_090, INSS, ''],
  ['INSS de R$ 10,00', 9_091, INSS, 'inss 1000'],
  ['monitoramento', 1_000_000, { ...INSS, familia: 'monitoramento' }, ''],
  ['R$ 10,00 de PCC e de IRRF', 100_000, { ...PCC, pccPct: 1, irrfRetido: true }, ''],
  ['R$ 10,01 de PCC e de IRRF', 100_100, { ...PCC, pccPct: 1, irrfRetido: true }, 'pcc 1001, irrf 1001'],
  ['pela lei, a vencer em 2027', 1_000_000, PCC_DA_LEI, 'pcc 10000', EM_2027],
  ['marcada pelo contador', 1_000_000, { ...PCC, seguirLei: { pccPct: true } }, 'pcc 10000', EM_2027],
  ['pela lei, paga antes', 1_000_000, PCC_DA_LEI, 'pcc 46500', { ...EM_2027, pagamento: '2026-12-31' }],
  ['órgão federal: as partes fecham o total', 1_000_010, FEDERAL, 'pcc 46500, irrf 48001'],
  [
    'órgão federal com material',
    1_000_000,
    { ...FEDERAL, ...material(1), contratoDiscriminaMaterial: true },
    'pcc 46500, irrf 12000',
  ],
  ['órgão federal com material só na nota', 1_000_000, { ...FEDERAL, ...material(1) }, 'pcc 46500, irrf 48000'],
  [
    'órgão federal com material só no contrato',
    1_000_000,
    { ...FEDERAL, contratoDiscriminaMaterial: true },
    'pcc 46500, irrf 48000',
  ],
  ['órgão federal pelo Siafi', 10_000, FEDERAL, 'pcc 465, irrf 480'],
  ['órgão federal fora do Siafi', 10_000, { ...FEDERAL, pagaPeloSiafi: false }, ''],
])('retenção do contrato: %s', (_, bruto, regra, esperado, datas) => {
  const { itens, liquidoCentavos } = gravadas(bruto, regra, datas)
  expect(itens.map(item => `${item.id} ${item.valorCentavos}`).join(', ')).toBe(esperado)
  // Starting the sum from the net amount checks that net plus withholdings gives back the gross,
  // with no cent lost.
  expect(itens.reduce((soma, item) => soma + item.valorCentavos, liquidoCentavos)).toBe(bruto)
})

// The underscores set off the cents: 421_99 is R$ 421.99, 1% of R$ 42,199.48, and 1962_28 is 4.65%
// of it.
test.each<[string, Regra, boolean, number]>([
  ['passa a seguir a lei', {}, false, 421_99],
  ['fica com a alíquota que alguém fixou', { pccPela: 'campo' }, false, 1962_28],
  ['fica com a do contador', {}, true, 1962_28],
])('marcada em 2026 e paga em 2027, a retenção %s', (_, guardada, doContador, csll) => {
  const regra = (['inssRetido', 'pccRetido', 'irrfRetido'] as const).reduce(
    (lida, campo) => marcarRetencao(lida, campo, true, doContador),
    normalizarRegraDeRetencao(guardada),
  )
  const { itens, liquidoCentavos } = gravadas(42_199_48, regra, { emissao: '2026-12-28', vencimento: '2027-01-10' })
  // INSS of 4_641_94 and IRRF of 421_99 leave 37_135_55 before PCC, so just the PCC share varies
  // between cases.
  expect([itens[1]?.valorCentavos, liquidoCentavos]).toEqual([csll, 37_135_55 - csll])
})

test('sem dia a conta para; sem o percentual federal, segue e avisa', () => {
  // A rule that follows the law needs a date to choose the rate, so without one nothing is
  // calculated.
  expect(retencoesDoContrato(100_000, { retencoes: PCC_DA_LEI })).toMatchObject({
    gravadas: null,
    bloqueio: expect.any(String),
  })
  // A missing federal rate does not stop the rest: the 11_000 is the INSS alone.
  expect(retencoesDoContrato(100_000, { retencoes: { ...FEDERAL, ...INSS } }, EM_2027)).toMatchObject({
    gravadas: { totalRetidoCentavos: 11_000 },
    pendencias: [expect.stringContaining('01/01/2027')],
  })
  expect(retencoesDoContrato(100_000, {}).gravadas).toBeNull()
})

test.each<[Regra, number, string]>([
  [{ valeTransporteCentavos: 1_001 }, 1_001, 'não foram aplicadas'],
  [{ materialDiscriminadoCentavos: 300, alimentacaoCentavos: 100 }, 901, 'menos a alimentação'],
  [{ ...material(0), valeTransporteCentavos: 600 }, 401, 'nem piso presumido'],
  [{ ...material(900), contratoDiscriminaMaterial: true }, 101, 'sem piso'],
  [material(900), 501, 'piso de 50%'],
  [{ ...material(900), familia: 'limpeza' }, 801, 'piso de 80%'],
  [material(100), 901, 'é o mínimo'],
])('base do INSS de R$ 10,01 com %o', (regra, base, trecho) =>
  expect(baseDoInss(1_001, regra)).toMatchObject({ base, explicacao: expect.stringContaining(trecho) }),
)

test('o centavo que falta nas deduções vai para o maior resto; no empate, pela ordem', () => {
  // Each 10% is 100.5 and together they make 201. Rounding down gives 200, and on equal remainders
  // the spare cent goes to the transport voucher, which comes first.
  expect(Object.values(deducoesDaNota(1_005, { valeTransportePct: 10, alimentacaoPct: 10 }))).toEqual([0, 101, 100])
  // Here the parts are 100.3 and 200.6, so the spare cent goes to food, which has the larger
  // remainder.
  expect(Object.values(deducoesDaNota(1_003, { valeTransportePct: 10, alimentacaoPct: 20 }))).toEqual([0, 100, 201])
})

test.each([
  ['tudo o que se discrimina', 20_000, 'Fora da base do INSS: material R$ 200,00.'],
  [
    'mais do que a lei deixa',
    70_000,
    'Discriminado na nota: material R$ 700,00. A base do INSS fica em R$ 500,00, o mínimo da lei.',
  ],
  ['nada', 0, ''],
])('o que sai da base do INSS: %s', (_, centavos, texto) =>
  expect(textoDasDeducoesDoInss(gravadas(100_000, { ...INSS, ...material(centavos) })).replaceAll('\u00a0', ' ')).toBe(
    texto,
  ),
)

test('as deduções do mês trocam as do contrato, e o item só guarda as que foram aplicadas', () => {
  const deducoes = lerDeducoesDaNota({ alimentacaoCentavos: 20_000 })!
  const { retencoes } = comDeducoesDoMes({ retencoes: { ...INSS, valeTransportePct: 10 } }, deducoes)!
  // The base is 80_000, not 70_000: the contract's 10% transport voucher is replaced, not added.
  expect(gravadas(100_000, retencoes).itens).toMatchObject([{ baseCentavos: 80_000, deducoes }])
  // A deduction equal to the gross is not applied, so the item must not claim it.
  expect(gravadas(20_000, retencoes).itens[0]).not.toHaveProperty('deducoes')
  // Stricter than the contract reader: even numeric text such as '5' is refused.
  for (const ruim of [[], {}, { materialCentavos: -1 }, { materialCentavos: '5' }])
    expect(lerDeducoesDaNota(ruim)).toBeNull()
})

test('a regra ilegível cai no padrão e é apontada', () => {
  // IRRF marked with "sim" is not exactly true, so it is not withheld. The cast lets the stored
  // data break the type on purpose.
  const retencoes = {
    ...INSS,
    ...PCC,
    irrfRetido: 'sim',
    inssPct: 'onze',
    issPct: 101,
    familia: 'x',
  } as unknown as Regra
  expect(resumoDaRegraDeRetencao(normalizarRegraDeRetencao(retencoes))).toBe('INSS 11% + PIS/COFINS/CSLL 4,65%')
  expect(resumoDaRegraDeRetencao({ issRetido: true })).toBe('ISS pela alíquota da cidade')
  // The ISS rate is reported although ISS is not marked here, and the unknown `familia` is
  // replaced without being reported.
  expect(problemasDaRegraDeRetencao({ retencoes })).toEqual([
    'o percentual/valor "inssPct" das retenções do contrato está ilegível',
    'a alíquota "issPct" passa de 100%',
  ])
})

test('a baixa segue a lei do dia do pagamento, nos dois sentidos', () => {
  const nota = gravadas(1_000_000, { ...INSS, ...PCC })
  // The same object comes back when the payment day changes nothing.
  expect(retencoesNaBaixa(nota, '2026-12-15').retencoes).toBe(nota)
  const em2027 = retencoesNaBaixa(nota, '2027-01-10')
  expect(em2027.motivo).toContain('só CSLL 1%')
  // INSS of 110_000 and CSLL of 10_000 leave 880_000; in 2026 the PCC of 46_500 left 843_500.
  expect(em2027.retencoes).toMatchObject({
    liquidoCentavos: 880_000,
    itens: [{}, { rotulo: 'CSLL retida (1%)', soCsll: true }],
  })
  // Starting from the 2027 version, an earlier payment must restore the three taxes and drop the
  // CSLL mark.
  const antecipada = retencoesNaBaixa(em2027.retencoes, '2026-12-31').retencoes
  expect(antecipada.liquidoCentavos).toBe(nota.liquidoCentavos)
  expect(antecipada.itens[1]).not.toHaveProperty('soCsll')

  const fatura: Fatura = { id: 'f', clienteId: 'c', status: 'Emitida', valorCentavos: 1_000_000, retencoes: nota }
  expect(saldoSePagoEm(fatura, '2027-01-10')).toBe(880_000)
  // A first receipt in 2026 fixes that year's withholding: 1_000_000 - 156_500 - 500 = 843_000,
  // even when the balance is paid in 2027.
  expect(saldoSePagoEm({ ...fatura, recebimentos: [{ em: '2026-12-20', valorCentavos: 500 }] }, '2027-01-10')).toBe(
    843_000,
  )
})

// In January the 1% of R$ 1,000.00 is exactly R$ 10.00 and is exempt, hence zero. Moving the due
// date back to December restores the 46_50 only while December has not ended, as the third case
// shows.
test.each([
  ['a vencer em janeiro, não retém', ['2027-01-20'], '2026-12-15', 0],
  ['de volta a dezembro, retém outra vez', ['2027-01-20', '2026-12-20'], '2026-12-15', 46_50],
  ['de volta a dezembro depois de ele acabar, não', ['2027-01-20', '2026-12-20'], '2027-01-04', 0],
])('a nota por sair de uma fatura de R$ 1.000,00, %s', (_, vencimentos, dia, retido) => {
  const nota = vencimentos.reduce((uma, vence) => retencoesParaVencerEm(uma, vence, dia), gravadas(1_000_00, PCC))
  expect([nota.totalRetidoCentavos, nota.liquidoCentavos]).toEqual([retido, 1_000_00 - retido])
})

// On R$ 20,920.00, INSS of 2_301_20, PCC of 972_78 and ISS of 1_046_00 leave 16_600_02. With CSLL
// of 209_20 in place of PCC, 17_363_60 remains. An overdue invoice is judged by the day being
// asked about, and one not yet due by its due date.
test.each<[string, Partial<Fatura>, string, number]>([
  ['por vencer', {}, '2026-12-01', 16_600_02],
  ['vencida, ainda no ano da nota', {}, '2026-12-31', 16_600_02],
  ['vencida, já com a lei de 2027', {}, '2027-01-06', 17_363_60],
  ['que só vence em janeiro', { dataVencimento: '2027-01-08' }, '2026-12-01', 17_363_60],
  [
    'com a retenção presa ao 1º recebimento',
    { recebimentos: [{ em: '2026-12-10', valorCentavos: 600_02 }] },
    '2027-01-06',
    16_000_00,
  ],
  ['prevista', { status: 'Prevista' }, '2027-01-06', 0],
])('o que se espera receber da fatura %s', (_, campos, dia, esperado) => {
  const retencoes = gravadas(20_920_00, { ...INSS, ...PCC, issRetido: true, issPct: 5 })
  const fatura: Fatura = {
    id: '414',
    clienteId: 'c',
    status: 'Emitida',
    valorCentavos: 20_920_00,
    dataEmissao: '2026-11-30',
    dataVencimento: '2026-12-10',
    retencoes,
    ...campos,
  }
  // Two separate routes to the balance must agree in every case.
  expect([saldoEmAbertoDaFatura(fatura, dia), saldoDaFaturaEm(fatura, dia)]).toEqual([esperado, esperado])
})

// The 4.65% PCC moves to 1%, exempt at R$ 10.00, but a rate of 3.65% stays as it is. The federal
// case also stays, and leaves a pendency behind.
test.each<[Regra, object]>([
  [PCC, { mudou: true, retencoes: { itens: [], liquidoCentavos: 100_000 } }],
  [
    { ...PCC, pccPct: 3.65 },
    { mudou: false, pendencia: null },
  ],
  [FEDERAL, { mudou: false, pendencia: expect.stringContaining('comprovante') }],
])('R$ 1.000,00 com %o pagos em 2027', (regra, esperado) =>
  expect(retencoesNaBaixa(gravadas(100_000, regra), '2027-01-10')).toMatchObject(esperado),
)

// In the third case the base goes from the 50_000 floor to 90_000, so INSS rises from 5_500 to
// 9_900. In the fourth it falls from 50_000 to 20_000, a drop of 3_300. In the sixth, 550 of INSS
// and 50 of IRRF both become exempt.
test.each<[number, Regra, number, string[], string, DatasDaNota?]>([
  [100_005, INSS, -1, ['antes arredondava'], '13/10/2026'],
  [100_000, { ...INSS, familia: 'monitoramento', alimentacaoPct: 5 }, -11_000, ['Monitoramento'], '13/10/2026'],
  [100_000, { ...INSS, ...material(0), alimentacaoPct: 10 }, 4_400, ['piso de 50%', 'alimentação'], '13/10/2026'],
  [100_000, { ...INSS, ...material(80_000), contratoDiscriminaMaterial: true }, -3_300, ['sem o piso'], '13/10/2026'],
  [100_009, { ...INSS, ...material(80_000), familia: 'limpeza' }, -1, ['para CIMA'], '13/10/2026'],
  [5_000, { ...INSS, irrfRetido: true }, -600, ['abaixo de R$ 10,00', 'IRRF'], '13/10/2026'],
  [21_505, PCC, -1_000, ['exatamente R$ 10,00'], '13/10/2026'],
  [100_000, PCC_DA_LEI, -4_650, ['só de CSLL'], 'Pagamento a partir', EM_2027],
  [100_000, FEDERAL, -5_650, ['não foi publicado'], 'órgão federal', EM_2027],
])('a mudança de regra em %i com %o', (bruto, regra, diferenca, trechos, titulo, datas) => {
  const mudanca = mudancaDaRetencao(bruto, normalizarRegraDeRetencao(regra), datas ?? EM_2026)!
  expect(mudanca.diferencaCentavos).toBe(diferenca)
  // The comparison fixes the number and order of the reasons too, so an extra one fails the test.
  expect(mudanca.motivos.map(({ texto }) => texto)).toEqual(trechos.map(trecho => expect.stringContaining(trecho)))
  expect(tituloDaMudancaDaRetencao(mudanca.motivos).titulo).toContain(titulo)
})

test('sem diferença, ou sem conta, não há aviso de mudança', () => {
  // The two cases give null for different reasons: 11% of 100_000 has no fraction to truncate, and
  // the rule that follows the law has no date and is blocked.
  for (const regra of [INSS, PCC_DA_LEI])
    expect(mudancaDaRetencao(100_000, normalizarRegraDeRetencao(regra))).toBeNull()
})
