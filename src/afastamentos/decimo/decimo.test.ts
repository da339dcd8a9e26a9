/*
 * Pins down the rules of the 13º salary: how many avos a person earns, how tax, advances and
 * balances split the money, which lines a company closes or reopens, and which deadlines and tasks
 * follow. The tests build people, closings and vacations as plain objects and pass them to the
 * calculation, so no database or screen takes part. They share one legal base, one standard input
 * and small builders that fill in the usual case. Expected amounts are in centavos and were worked
 * out by hand, so a changed tax table or rounding rule shows up here.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { type Ausencia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import type { PeriodoZerado } from '@/escalas/tipos'
import { avosDoDecimo, mesesSemAvoPorFaltas, periodoDaMediaDoDecimo } from '@/folha/decimo/avos'
import { calcularDecimo } from '@/folha/decimo/calcularDecimo'
import {
  adiantadoDoDecimoPorPessoa,
  type DecimoFechado,
  idDoDecimoFechado,
  linhaDoDecimoFechado,
  montarDecimoFechado,
  temDiferencaAPagar,
} from '@/folha/decimo/decimoFechado'
import { ehPensaoDoDecimo } from '@/folha/decimo/pensaoDoDecimo'
import {
  lancamentosDoSaldoDoDecimo,
  saldosDescontadosAMais,
  saldosDoDecimoADescontar,
} from '@/folha/decimo/saldosDoDecimo'
import type { FolhaFechada } from '@/folha/folhaFechada'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { Ferias } from '../tipos'
import { afastadaNoAno, frasesDoInssNoDecimo } from './afastadaNoAno'
import { temDecimoNoAno } from './apuracao'
import { csvDoDecimo } from './csvDoDecimo'
import { itensDoDecimo, linhasAFechar } from './itensDoDecimo'
import { parcelasDoDecimoAFechar } from './parcelasAFechar'
import { passoDaParcela } from './passoDaParcela'
import { anoDoDecimoEmCurso, avisoDaDataDoDecimo, diaSugeridoDoDecimo, prazosDoDecimo } from './prazosDoDecimo'

const base = fonteDaBase()
/**
 * The standard case earns all twelve avos of 2025 on R$ 2,000.00. Its figures come back in many
 * tests: gross 200,000, first parcel 100,000, INSS 15,723 (113.85 + 482.00 × 9%), no IRRF, and so
 * 184,277 net.
 */
const entrada = { ano: 2025, admissao: '2020-01-01', remuneracaoCentavos: 200_000 }
/**
 * Builds a closed line through the real calculation. The second argument is what the person has
 * already received, which the full parcel deducts; by default nothing was advanced.
 */
const linha = (parcela: DecimoFechado['parcela'], totalCentavos = 0) =>
  linhaDoDecimoFechado(
    { parcela, funcionarioId: 'ana', entrada, adiantado: { totalCentavos, deFeriasCentavos: 0 } },
    base,
  )
/**
 * The defaults describe a full parcel closed by "norte" and paid on 19 December 2025. The cast
 * hides absent fields, so a test must pass linhas, id or reabertaEm itself when the code it calls
 * reads them.
 */
const fechado = (parte: Partial<DecimoFechado>) =>
  ({
    ano: 2025,
    parcela: 'anual',
    empresaId: 'norte',
    situacao: 'fechada',
    pagamentoEm: '2025-12-19',
    ...parte,
  }) as DecimoFechado

// A month earns its avo with at least 15 days of contract, counting both ends. From 17 to 31
// January there are 15 days, so January counts; from the 18th there are 14, and it is lost.
// Likewise 10 to 24 May gives one avo and 10 to 23 May none. An admission after the year gives
// zero, not a negative number.
test.each([
  ['2025-01-17', null, 12],
  ['2025-01-18', null, 11],
  ['2025-02-14', null, 11],
  ['2025-02-15', null, 10],
  ['2020-01-01', '2025-03-15', 3],
  ['2020-01-01', '2025-03-14', 2],
  ['2025-05-10', '2025-05-24', 1],
  ['2025-05-10', '2025-05-23', 0],
  ['2026-01-05', null, 0],
])('de %s a %s: %i avos', (admissao, desligamento, avos) =>
  expect(avosDoDecimo({ ano: 2025, admissao, desligamento }).avos).toBe(avos),
)

// Fifteen unexcused whole-day absences cost March its avo, even though sixteen days of the month
// remain. Refused records, absences of an hour and excused ones do not count. Days are counted by
// distinct date, so fifteen records on 1 March are a single day.
test.each<[string, Partial<Ausencia>, number[]]>([
  ['inteiras', {}, [3]],
  ['recusadas', { aprovacao: 'recusada' }, []],
  ['de uma hora', { horaInicio: '08:00', horaFim: '09:00' }, []],
  ['todas no mesmo dia', { data: '2025-03-01' }, []],
  ['justificadas', { status: 'Atestado' }, []],
])('15 faltas %s', (_, como, meses) => {
  const faltas = datasDoPeriodo('2025-03-01', '2025-03-15').map(data => ({
    id: data,
    funcionarioId: 'ana',
    data,
    status: 'Falta',
    ...como,
  }))
  expect(mesesSemAvoPorFaltas(faltas, 2025)).toEqual(meses)
  expect(avosDoDecimo({ ...entrada, mesesSemAvo: meses }).avos).toBe(12 - meses.length)
})

// The second parcel is what remains of the gross after the first parcel and both taxes: 6,000.00 −
// 3,000.00 − 649.60 − 510.49 = 1,839.91. FGTS is 8% of the gross, 480.00, and is not taken from
// the person's payment.
test('a conta feita à mão: R$ 5.400 e R$ 600 de média, um dependente, em 2025', () => {
  // INSS: 113,85 + 114,8292 + 167,634 + 253,2838. IRRF: (6.000 − 649,60 − 189,59) × 27,5% − 908,73.
  const r = calcularDecimo(
    { ...entrada, remuneracaoCentavos: 540_000, mediaVariaveisCentavos: 60_000, dependentesIrrf: 1 },
    base,
  )
  expect(r).toMatchObject({
    brutoCentavos: 600_000,
    primeiraParcelaAPagarCentavos: 300_000,
    inssCentavos: 64_960,
    irrfCentavos: 51_049,
    segundaParcelaAPagarCentavos: 183_991,
    fgtsCentavos: 48_000,
    avisos: [],
  })
  expect(r.explicacao).toContain('deduz R$ 189,59')
})

// Alimony lowers the tax of the 13º without being deducted from it, so the result reports how much
// tax it spared. Once pensaoDescontada says the payroll took the alimony, the tax stays the same
// and only the reported figure drops to zero. The notice is compared with its whitespace
// normalised, because formatted amounts may carry a non-breaking space.
test('a pensão abate o imposto do 13º: diz-se quanto, até a folha descontar a dele', () => {
  const doPai = { ...entrada, ano: 2026, remuneracaoCentavos: 6200_00, pensaoAlimenticiaCentavos: 1500_00 }
  const r = calcularDecimo(doPai, base)
  expect(r.abatidoPelaPensaoCentavos).toBe(380_78)
  expect(r.avisos.at(-1)?.replace(/\s/g, ' ')).toBe(
    'A pensão alimentícia abate R$ 380,78 do imposto deste 13º, e não se tira dele. Se a decisão judicial o inclui, desconte-a na Pré-folha do mês, com o motivo "Pensão do 13º"; se não, acerte o imposto com a contabilidade.',
  )
  expect(calcularDecimo({ ...doPai, pensaoDescontada: true }, base)).toMatchObject({
    irrfCentavos: r.irrfCentavos,
    abatidoPelaPensaoCentavos: 0,
  })
})

// The vacation advance of 1,200.00 is more than the half of 1,000.00, so the first parcel pays
// nothing and the second deducts the whole advance: 2,000.00 − 1,200.00 − 157.23 = 642.77.
test('o que as férias adiantaram sai da 1ª parcela; o que passa do líquido vira saldo', () => {
  const r = calcularDecimo({ ...entrada, adiantadoNasFeriasCentavos: 120_000 }, base)
  expect(r).toMatchObject({ primeiraParcelaAPagarCentavos: 0, segundaParcelaCentavos: 80_000 - 15_723 })
  expect(r.avisos[0]).toContain('a 1ª parcela é uma só')
  expect(linha('primeira')).toMatchObject({
    primeiraParcelaCentavos: 100_000,
    inssCentavos: 0,
    segundaParcelaCentavos: 0,
  })
  expect(linha('anual')).toMatchObject({ primeiraParcelaCentavos: 0, segundaParcelaCentavos: 184_277 })
  // Here the full gross was already advanced while the net is only 1,842.77. The second parcel
  // stops at zero instead of going negative, and the 157.23 received in excess is kept as a
  // balance to deduct later.
  expect(linha('anual', 200_000)).toMatchObject({ segundaParcelaCentavos: 0, aDescontarDepoisCentavos: 15_723 })
})

// Maternity pay is counted by days inside the year, at gross ÷ 360. From 10 August to 7 December
// there are 120 days: 2,000.00 ÷ 360 × 120 = 666.67. The leave begun in November 2024 counts only
// its 78 days of 2025, which gives 433.33. Sick leave is counted by whole months instead: a leave
// open since 20 November passes only December to INSS, and one that ends on 5 September passes
// none, so no sentence appears.
test.each<[string, string, string | null, number, string]>([
  ['maternidade', '2025-08-10', '2025-12-07', 666_67, ''],
  ['maternidade', '2024-11-20', '2025-03-19', 433_33, ''],
  [
    'inss-doenca',
    '2025-08-10',
    '2025-11-30',
    0,
    'Esteve no INSS de 10/08 a 30/11/2025: o abono de 3 meses é do INSS, e não está aqui.',
  ],
  ['inss-doenca', '2025-11-20', null, 0, 'Está no INSS desde 20/11/2025: o abono de 1 mês é do INSS, e não está aqui.'],
  ['inss-doenca', '2025-08-10', '2025-09-05', 0, ''],
])('do 13º, o que também paga o INSS: %s de %s a %s', (motivo, inicio, fim, maternidadeCentavos, aviso) => {
  const periodo = { id: 'z', inicio, fim, motivo } as PeriodoZerado
  const { diasDeMaternidade, afastamentos } = afastadaNoAno({ periodos: [periodo], ausencias: [], ferias: [] }, entrada)
  const anual = linhaDoDecimoFechado(
    { parcela: 'anual', funcionarioId: 'ana', entrada: { ...entrada, diasDeMaternidade } },
    base,
  )
  expect(anual.maternidadeCentavos ?? 0).toBe(maternidadeCentavos)
  expect(frasesDoInssNoDecimo({ ...entrada, afastamentos }).join(' ')).toBe(aviso)
})

// Of the three first parcels, the reopened one and the one from 2024 are ignored; of the
// vacations, the one started in 2024 and the one merely scheduled. What remains is 100,000 from
// the parcel plus 7 from the vacation, with the vacation share also kept apart.
test('só adiantam a 1ª parcela fechada e as férias pagas do ano', () => {
  const ferias = (status: string, inicio: string) =>
    ({ funcionarioId: 'ana', status, inicio, valores: { adiantamento13Centavos: 7 } }) as Ferias
  const primeiras = [{}, { situacao: 'reaberta' as const }, { ano: 2024 }].map(parte =>
    fechado({ parcela: 'primeira', linhas: [linha('primeira')], ...parte }),
  )
  const todas = [ferias('Paga', '2025-07-01'), ferias('Paga', '2024-12-20'), ferias('Programada', '2025-09-01')]
  expect(adiantadoDoDecimoPorPessoa(2025, primeiras, todas).get('ana')).toEqual({
    totalCentavos: 100_007,
    deFeriasCentavos: 7,
  })
})

// The record now shows the 2027 contract, so each year has to be judged by the contract in force
// then. In 2025 the earlier contract was active and the company pays one line. In 2026 the person
// still has a 13º, but left in August, so linhasAFechar leaves it to the termination.
test('quem saiu e voltou noutro ano continua no 13º do ano que acabou no contrato anterior, e não no do ano em que saiu', () => {
  const anterior = { admissao: '2020-01-01', desligamentoEm: '2026-08-20', matricula: '1' }
  const ficha = { id: 'ana', vinculo: 'CLT - Prazo Indeterminado', status: 'Ativo', admissao: '2027-02-01' }
  const func = { ...ficha, contratosAnteriores: [anterior] } as Funcionario
  const pessoa = { func, funcionarioId: 'ana', empresaId: 'norte', entrada, avisos: [] }
  const pagas = (ano: number) =>
    linhasAFechar([pessoa], { ano, fechamentos: [], ferias: [], parcela: 'anual', empresaId: 'norte' }, base).length
  expect([2025, 2026].map(ano => [temDecimoNoAno(func, ano), pagas(ano)])).toEqual([
    [true, 1],
    [true, 0],
  ])
})

// A payment dated before the admission is not enough to tell whose contract it belongs to. Without
// an earlier contract, the 1,000.00 paid on 28 November is deducted from someone admitted on 3
// December. With one, whatever was paid up to 2 December belongs to the contract that ended, and
// nothing is deducted.
test.each<[string, Partial<Funcionario>, number]>([
  ['de quem foi cadastrado antes de entrar também se abate', {}, 100_000],
  [
    'do contrato anterior já saiu do acerto dele',
    { contratosAnteriores: [{ admissao: '2020-01-01', desligamentoEm: '2025-11-28', matricula: '1' }] },
    0,
  ],
])('a 1ª parcela paga antes da admissão: a %s', (_, ficha, abatida) => {
  const func = { id: 'ana', admissao: '2025-12-03', ...ficha } as Funcionario
  const doContrato = { ...entrada, admissao: func.admissao! }
  const pessoa = { func, funcionarioId: 'ana', empresaId: 'norte', entrada: doContrato, avisos: [] }
  const primeira = fechado({ parcela: 'primeira', pagamentoEm: '2025-11-28', linhas: [linha('primeira')] })
  const [item] = itensDoDecimo([pessoa], { ano: 2025, fechamentos: [primeira], ferias: [] }, base)
  expect(item!.r.primeiraParcelaCentavos).toBe(abatida)
})

const empregada = (id: string, remuneracaoCentavos: number, ficha = {}) => ({
  func: { id, nome: id, vinculo: 'CLT - Prazo Indeterminado', admissao: '2020-01-01', ...ficha } as Funcionario,
  funcionarioId: id,
  empresaId: 'norte',
  entrada: { ...entrada, remuneracaoCentavos },
  avisos: [],
})

// The closed line keeps its own maternity amount, while today's calculation sees 120 days of
// leave. The notice appears only when today's amount is higher, and it quotes the difference:
// 666.67 − 0. If the line already holds 666.67, nothing is left to claim and no notice is given.
test.each([
  ['antes de se saber da licença', undefined, 'R$ 666,67 voltam na guia'],
  ['com ela', 666_67, undefined],
])('o 13º fechado %s', (_, maternidadeCentavos, aviso) => {
  const ana = empregada('ana', 200_000)
  const deLicenca = { ...ana, entrada: { ...ana.entrada, diasDeMaternidade: 120 } }
  const fechamentos = [fechado({ linhas: [{ ...linha('anual'), maternidadeCentavos }] })]
  const [item] = itensDoDecimo([deLicenca], { ano: 2025, fechamentos, ferias: [] }, base)
  expect(item!.licencaTardia?.replace(/\s/g, ' ')).toEqual(aviso && expect.stringContaining(aviso))
})

// The payment went out on 28 November and the reopening came on 2 December, so the old lines stand
// for money already received. Since then ana's salary rose, which would make her half 1,300.00,
// and bia was never in the closing. Neither is recalculated or added unless someone marks her.
test('reaberta depois de paga, a parcela fica como foi paga, salvo para quem se marca', () => {
  const primeira = fechado({
    id: '2025_primeira_norte',
    parcela: 'primeira',
    situacao: 'reaberta',
    pagamentoEm: '2025-11-28',
    reabertaEm: '2025-12-02T12:00:00.000Z',
    linhas: [{ ...linha('primeira'), nome: 'ana' }],
  })
  const pessoas = [empregada('ana', 260_000), empregada('bia', 200_000)]
  const passo = (marcadas: string[], parte: Partial<DecimoFechado> = {}) =>
    passoDaParcela(
      pessoas,
      { ano: 2025, fechamentos: [{ ...primeira, ...parte }], ferias: [] },
      { empresaId: 'norte', parcela: 'primeira', escolha: { marcadas }, hoje: '2025-12-02' },
      base,
    )
  const pagas = (marcadas: string[]) => passo(marcadas).linhas.map(l => [l.nome, l.primeiraParcelaCentavos])
  // Both are reported as people whose payment would change, even when nobody is marked: ana
  // received 1,000.00 and would get 1,300.00 today, bia received nothing and would get 1,000.00.
  expect(passo([]).mudariam).toMatchObject([
    { nome: 'ana', pagoCentavos: 100_000, deHojeCentavos: 130_000 },
    { nome: 'bia', pagoCentavos: 0, deHojeCentavos: 100_000 },
  ])
  expect([pagas([]), pagas(['bia'])]).toEqual([
    [['ana', 100_000]],
    [
      ['ana', 100_000],
      ['bia', 100_000],
    ],
  ])
  expect(passo([], { situacao: 'fechada' }).fora).toEqual(['bia'])
  // Só então se pergunta em que dia.
  expect([[], ['ana']].map(marcadas => temDiferencaAPagar(passo(marcadas).linhas, primeira))).toEqual([false, true])
})

// The December closing is built by linhasAFechar without any variable pay. Later ana's average
// becomes 120.00 while bia's stays at zero, so only ana's line differs from what was paid. The
// comparison is offered in January alone: the same difference is left out on 29 December and again
// on 2 February.
test('em janeiro, o 13º fechado diz a quem as horas de dezembro mudam o que recebeu', () => {
  const comMedia = (id: string, mediaVariaveisCentavos: number) => {
    const pessoa = empregada(id, 200_000)
    return { ...pessoa, entrada: { ...pessoa.entrada, mediaVariaveisCentavos } }
  }
  const doAno = (fechamentos: DecimoFechado[]) => ({ ano: 2025, fechamentos, ferias: [] })
  const pedido = { parcela: 'anual', empresaId: 'norte' } as const
  const emDezembro = linhasAFechar([comMedia('ana', 0), comMedia('bia', 0)], { ...doAno([]), ...pedido }, base)
  const anual = fechado({ id: '2025_anual_norte', parcela: 'anual', pagamentoEm: '2025-12-18', linhas: emDezembro })
  const mudam = (hoje: string) =>
    passoDaParcela(
      [comMedia('ana', 12_000), comMedia('bia', 0)],
      doAno([anual]),
      { ...pedido, escolha: { marcadas: [] }, hoje },
      base,
    ).mudariam
  expect(mudam('2026-01-05')).toMatchObject([{ nome: 'ana' }])
  expect([mudam('2025-12-29'), mudam('2026-02-02')]).toEqual([[], []])
})

// A parcel that another company paid and then reopened still counts as closed for the company that
// now employs the person. So "norte" pays no first parcel, and its full one deducts it: 2,000.00 −
// 1,000.00 − 157.23 = 842.77.
test('a 1ª parcela que outra empresa pagou e reabriu não se paga de novo a quem se transferiu, e o completo abate-a', () => {
  const daOutra = fechado({
    id: '2025_primeira_sul',
    parcela: 'primeira',
    empresaId: 'sul',
    situacao: 'reaberta',
    pagamentoEm: '2025-11-28',
    reabertaEm: '2025-12-02T12:00:00.000Z',
    linhas: [linha('primeira')],
  })
  const linhas = (parcela: 'primeira' | 'anual', reabertaEm = daOutra.reabertaEm, dias = {}) =>
    linhasAFechar(
      [empregada('ana', 200_000)],
      { ano: 2025, fechamentos: [{ ...daOutra, reabertaEm, ...dias }], ferias: [], parcela, empresaId: 'norte' },
      base,
    )
  expect(linhas('primeira')).toEqual([])
  expect(linhas('anual')).toMatchObject([{ primeiraParcelaCentavos: 100_000, segundaParcelaCentavos: 84_277 }])
  // Reaberta antes do dia do pagamento, o dinheiro não saiu; da que já se tinha pago e se fechou com outro dia, saiu.
  expect(linhas('primeira', '2025-11-20T12:00:00.000Z')).toHaveLength(1)
  // Passing undefined keeps the reopening of 2 December, which falls before the new payment day,
  // the 10th. Judged by that day alone the money would seem not to have left; pagaDesde records
  // that it did on 28 November, so nothing is paid again.
  expect(linhas('primeira', undefined, { pagamentoEm: '2025-12-10', pagaDesde: '2025-11-28' })).toEqual([])

  // A lista diz o que se vai pagar.
  const daqui = fechado({ parcela: 'primeira', linhas: [] })
  const doAnoTodo = { ano: 2025, fechamentos: [daOutra, daqui], ferias: [] }
  // The company's own first parcel is closed without ana, yet the item shows the 1,000.00 she
  // received from "sul". The list has to agree with what linhasAFechar would pay.
  const [item] = itensDoDecimo([empregada('ana', 200_000)], doAnoTodo, base)
  expect(item!.r).toMatchObject({ primeiraParcelaCentavos: 100_000, segundaParcelaAPagarCentavos: 84_277 })

  // Entre a matriz e a filial, a empresa troca-se na ficha, e nada diz que a pessoa se transferiu.
  const { func } = empregada('ana', 200_000, { empresaId: 'norte' })
  const doAno = { ano: 2025, fechamentos: [daOutra], ferias: [], quadro: [func] }
  // The record now says "norte", so today's calculation for "sul" does not include her. As the
  // reopened parcel had already been paid, "sul" must keep her line untouched, or the record of
  // that payment would be lost.
  expect(linhasAFechar([], { ...doAno, parcela: 'primeira', empresaId: 'sul' }, base)).toEqual(daOutra.linhas)
})

// The parcel was reopened on 11 December, before its payment day of the 19th, so no money has left
// and the termination decides. The line stays if the term left the full 13º to this closing, or if
// it deducted at least what the first parcel advanced, here 100,000. It goes if the term paid the
// 13º itself or does not exist yet.
test.each([
  ['deixou o completo para o fechamento', 'anual', { decimoAnualJaFechado: true }, 1],
  ['pagou ele mesmo o 13º', 'anual', { decimoAnualJaFechado: false }, 0],
  ['abateu a 1ª parcela', 'primeira', { decimoJaPagoCentavos: 100_000 }, 1],
  ['ainda se vai fazer', 'anual', null, 0],
] as const)('saiu antes do pagamento, e o termo %s', (_, parcela, calculo, linhas) => {
  const saiu = empregada('ana', 200_000, { desligamentoEm: '2025-12-10' })
  const reaberta = fechado({
    id: `2025_${parcela}_norte`,
    parcela,
    situacao: 'reaberta',
    reabertaEm: '2025-12-11T12:00:00.000Z',
    linhas: [linha(parcela)],
  })
  const confirmada = { funcionarioId: 'ana', situacao: 'confirmada', dtDeslig: '2025-12-10', origem: { calculo } }
  const rescisoes = (calculo ? [confirmada] : []) as unknown as Rescisao[]
  const doAno = { ano: 2025, fechamentos: [reaberta], ferias: [], quadro: [saiu.func], rescisoes }
  expect(linhasAFechar([saiu], { ...doAno, parcela, empresaId: 'norte' }, base)).toHaveLength(linhas)

  // Sem termo, quem já recebeu fica com o que recebeu até alguém a marcar: o termo seguinte pagaria outra vez.
  const passo = (marcadas: string[]) =>
    passoDaParcela(
      [saiu],
      doAno,
      { empresaId: 'norte', parcela, escolha: { alcance: 'escolhidos', marcadas }, hoje: '2026-01-05' },
      base,
    )
  // The three counts are the lines with nobody marked, the people reported as changing, and the
  // lines once ana is marked. With a confirmed term, marking changes nothing. Without one, her
  // line is kept and reported until she is marked, and then it drops out.
  expect([passo([]).linhas, passo([]).mudariam, passo(['ana']).linhas].map(({ length }) => length)).toEqual(
    calculo ? [linhas, 0, linhas] : [1, 1, 0],
  )
})

// Only finished months enter the average. On 10 December that means January to November, and for
// someone who left on 31 March it stops there. Admitted on 20 October, a person has 12 days in
// that month and no avo for it, so on 10 November the two months that count, November and
// December, are both still open.
test.each([
  [
    '2020-01-01',
    null,
    '2025-12-10',
    {
      de: '2025-01-01',
      ate: '2025-11-30',
      meses: 11,
      aviso: expect.stringContaining('jan–nov (11 meses encerrados); dez ainda'),
    },
  ],
  ['2020-01-01', '2025-03-31', '2025-04-01', { ate: '2025-03-31', meses: 3, aviso: null }],
  ['2025-10-20', null, '2025-11-10', { meses: 0, mesesEmAberto: 2 }],
  ['2025-12-20', null, '2026-01-10', { meses: 0, aviso: 'Nenhum mês com avo neste ano.' }],
])('a média de quem ficou de %s a %s, em %s', (admissao, desligamento, hojeISO, periodo) =>
  expect(periodoDaMediaDoDecimo({ ano: 2025, admissao, desligamento, hojeISO })).toMatchObject(periodo),
)

// The reason is free text, so accents, case and wording vary. A bare 13 is not enough to recognise
// the 13º: it may be a day of the month or part of a court case number.
test.each([
  ['Pensão do 13º', true],
  ['Pensão alimentícia, décimo terceiro', true],
  ['PENSAO 13 SALARIO', true],
  ['Pensão alimentícia, todo dia 13', false],
  ['Pensão alimentícia, processo 5001234-56.2020.8.13.0024', false],
])('"%s" é a pensão do 13º: %s', (motivo, esperado) => expect(ehPensaoDoDecimo(motivo)).toBe(esperado))

// In 2025, 30 November is a Sunday and 20 December a Saturday, so both deadlines move back to the
// Friday before. In 2023 both fall on working days, nothing moves, and the notice does not mention
// working days.
test('o prazo em dia não útil se antecipa', () => {
  expect(prazosDoDecimo(2025)).toMatchObject({ primeiraPagarAteISO: '2025-11-28', segundaPagarAteISO: '2025-12-19' })
  expect(prazosDoDecimo(2023).aviso).not.toContain('dia útil')
})

test('sem dia marcado nos parâmetros, sugere-se um em que o banco abre', () =>
  expect([2026, 2027].map(ano => diaSugeridoDoDecimo({}, 'norte', ano, 'anual'))).toEqual(['2026-12-18', '2027-12-17']))

test('em janeiro, o 13º que se abre é o do ano que acabou', () =>
  expect(['2026-12-31', '2027-01-04', '2027-02-01'].map(anoDoDecimoEmCurso)).toEqual([2026, 2026, 2027]))

// Refusing and warning are separate checks. A full parcel may be paid in the following January
// with a warning, but not a year later. A first parcel dated in the following January is refused.
// A date that does not exist, such as 30 February, is refused without a warning about the
// deadline.
test.each([
  ['anual', '2025-12-20', true, false],
  ['anual', '2026-01-05', true, true],
  ['anual', '2027-01-05', false, true],
  ['primeira', '2026-01-05', false, true],
  ['primeira', '2025-02-30', false, false],
] as const)('%s paga em %s: fecha %s, avisa %s', (parcela, pagamentoEm, fecha, avisa) => {
  expect(montarDecimoFechado({ ...fechado({ parcela, pagamentoEm }), agoraIso: '', linhas: [linha(parcela)] }).ok).toBe(
    fecha,
  )
  expect(!!avisoDaDataDoDecimo(2025, parcela, pagamentoEm)).toBe(avisa)
})

// The underscore separates year, parcel and company in the id, so one inside the company's own id
// must go: "Emp_0 1" becomes "Emp01".
test('o id perde o que não é letra, número ou hífen', () =>
  expect(idDoDecimoFechado(2025, 'anual', 'Emp_0 1')).toBe('2025_anual_Emp01'))

// Of the two lines, only the one that was overpaid has a balance, so each month inside the window
// returns one entry. The window opens with the payment in December 2025 and closes after December
// 2026. Asking for another company returns nothing.
test('o saldo se cobra do mês do pagamento até dezembro do ano seguinte', () => {
  const fechamentos = [fechado({ linhas: [linha('anual', 200_000), linha('anual')] })]
  const meses = ['2025-11', '2025-12', '2026-12', '2027-01']
  expect(meses.map(mes => saldosDoDecimoADescontar(fechamentos, mes).length)).toEqual([0, 1, 1, 0])
  expect(saldosDoDecimoADescontar(fechamentos, '2025-12', 'sul')).toEqual([])
})

// Earlier charges are found in the closed payrolls through the entry's id, which names the year
// and the company. With 100.00 already charged, a balance corrected to 300.00 leaves 200.00 to
// deduct, and one of 100.00 leaves no entry at all. If the balance falls to zero, the 100.00 is
// reported as overcharged in February and no longer in March.
test('o saldo corrigido depois de cobrado: cobra-se o que falta, e diz-se o que foi a mais', () => {
  const cobrou = (competencia: string, pedidoCentavos: number) => {
    const lancamento = { id: 'saldo13-2025-norte', natureza: 'descontoSaldoDoDecimo', pedidoCentavos }
    return {
      competencia,
      linhas: [{ funcionarioId: 'ana', r: { lancamentos: [lancamento] } }],
    } as unknown as FolhaFechada
  }
  const saldo = (aDescontarDepoisCentavos: number) => [
    fechado({
      fechadaEm: '2026-01-20T12:00:00.000Z',
      linhas: [{ ...linha('anual'), aDescontarDepoisCentavos }],
    }),
  ]
  const folhas = [cobrou('2026-01', 100_00)]
  const falta = (centavos: number) => lancamentosDoSaldoDoDecimo(saldo(centavos), folhas, '2026-02').get('ana')
  expect([falta(300_00), falta(100_00)]).toMatchObject([[{ valorCentavos: 200_00 }], undefined])
  const aMais = (mes: string) => saldosDescontadosAMais(saldo(0), folhas, mes)
  expect([aMais('2026-02'), aMais('2026-03')]).toEqual([[{ funcionarioId: 'ana', centavos: 100_00 }], []])
})

test('no CSV, um nome não muda de coluna nem vira fórmula', () => {
  const itens = ['Ana', 'Bia; a outra', '=1+1'].map(nome => ({
    func: { nome } as Funcionario,
    r: calcularDecimo(entrada, base),
  }))
  const valores = ';;12;2000,00;1000,00;157,23;0,00;842,77;160,00'
  expect(csvDoDecimo(2025, itens).split('\n').slice(3)).toEqual([
    ...['Ana', '"Bia; a outra"', `"'=1+1"`].map(nome => nome + valores),
    ';TOTAL (3);;6000,00;3000,00;471,69;;2528,31;480,00',
  ])
})

// Both people began using the system after 30 November, so no first parcel is asked for. The one
// who began on 5 December still falls under the deadline of 18 December; the one who began on the
// 28th came after it and is not counted.
test('a empresa que chega em dezembro só deve a segunda parcela; a primeira pagou-a o sistema de antes', () => {
  const noQuadro = ['2026-12-05', '2026-12-28'].map(
    (pontoDesde): Funcionario => ({ id: pontoDesde, nome: pontoDesde, admissao: '2024-02-01', pontoDesde }),
  )
  expect(parcelasDoDecimoAFechar({ noQuadro, hoje: '2026-12-28' })).toMatchObject([
    { sobre: '1 colaborador', venceEm: '2026-12-18' },
  ])
})

// Ana's record already says "sul", but she worked for "norte" until 31 December, so the 2026
// parcels are owed by "norte". If "norte" has closed the full 13º, nothing is asked, not even the
// first parcel. The filter on the due date drops the tasks of 2027.
test.each([
  [
    'já pagou a todos',
    [{ ano: 2026, parcela: 'anual' as const, empresaId: 'norte', situacao: 'fechada' as const }],
    [],
  ],
  ['ninguém começou', [], ['Norte · 1 colaborador: 2026-11-30', 'Norte · 1 colaborador: 2026-12-18']],
])('em janeiro, o 13º de quem mudou de empresa no dia 1º é da de antes, que %s', (_, decimos, esperados) => {
  const empresas = ['Norte', 'Sul'].map(nome => ({ id: nome.toLowerCase(), nome, cnpj: '' }))
  const empresasAnteriores = [{ transferenciaId: 't', empresaId: 'norte', ate: '2026-12', ultimoDia: '2026-12-31' }]
  const ana: Funcionario = { id: 'ana', nome: 'Ana', admissao: '2024-02-01', empresaId: 'sul', empresasAnteriores }
  const folhasDoFimDoAno = empresas.map(({ id }) => ({ empresaId: id }))
  const base = { empresas, decimos, folhasDoFimDoAno, noQuadro: [ana], hoje: '2027-01-05' }
  const doAnoPassado = parcelasDoDecimoAFechar(base).filter(({ venceEm }) => venceEm < '2027-06')
  expect(doAnoPassado.map(({ sobre, venceEm }) => `${sobre}: ${venceEm}`)).toEqual(esperados)
})

// What matters is whether the reopening came after the payment of 18 December. Reopened on 4
// January, the money is already out and the only task is to close again by the 10th. Reopened on
// 15 December, nothing was paid, so both parcels are asked for with their original deadlines.
test.each([
  [
    'depois de pago, para lhe juntar as horas de dezembro',
    '2027-01-04',
    ['2027-01-10 O 13º completo foi reaberto: fechar de novo.'],
  ],
  [
    'antes de se pagar',
    '2026-12-15',
    ['2026-11-30 Fechar e pagar a primeira parcela, a metade do 13º.', '2026-12-18 Fechar e pagar a segunda parcela.'],
  ],
])('o 13º reaberto %s, em %s, pede-se só pelo que falta', (_, dia, esperados) => {
  const pago = { ano: 2026, parcela: 'anual' as const, empresaId: '', pagamentoEm: '2026-12-18' }
  const decimos = [{ ...pago, situacao: 'reaberta' as const, reabertaEm: `${dia}T15:00:00Z` }]
  const noQuadro: Funcionario[] = [{ id: 'ana', nome: 'Ana', admissao: '2024-02-01' }]
  const base = { decimos, folhasDoFimDoAno: [{ empresaId: null }], noQuadro, hoje: '2027-01-05' }
  const doAnoPassado = parcelasDoDecimoAFechar(base).filter(({ venceEm }) => venceEm < '2027-06')
  expect(doAnoPassado.map(({ venceEm, frase }) => `${venceEm} ${frase}`)).toEqual(esperados)
})
