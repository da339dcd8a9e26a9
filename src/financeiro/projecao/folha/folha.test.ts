/*
 * Checks the payroll cash projection against a small fixed cast: one company, one employee earning
 * 3,000.00, and a window from 2026-11-21 to 2026-12-21. `estimar` builds the monthly estimates
 * from whatever staff and records a test supplies, while `projetar` runs the shared `meses`,
 * computed once when the module loads, through the commitments together with accounts and
 * closings. Many expectations are differences from an unaltered run, so they don't depend on the
 * exact tax tables. The remaining tests call the vacation, severance, overdue payroll and benefit
 * functions directly.
 */
import { expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import { politica } from '@/beneficios/contaCorrente/servidor/paraTestes'
import { PARAMETROS_DO_DP_PADRAO as config } from '@/cadastro/parametros/padrao'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { PADRAO_DOS_COMPROMISSOS as dias } from '@/data/calendario/vencimentos'
import { type Despesa, ORIGEM_DA_PONTE, ORIGEM_DO_PEDIDO_DE_BENEFICIO } from '@/data/lancamentos/despesa'
import type { EscalaZerada, Lotacao, Posto } from '@/escalas/tipos'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { abaterInssRetido, previdenciaARecolher } from './abaterInssRetido'
import { compraDeBeneficiosDoMes } from './beneficiosDoMes'
import { projetarCompromissosDaFolha } from './compromissosFolha'
import { estimarMeses } from './estimarMeses'
import { feriasNoCaixa } from './feriasNoCaixa'
import { avisosDasFolhasVencidas } from './folhasVencidas'
import { quadroDePessoal } from './quadroDePessoal'
import { rescisoesAPagar } from './rescisoesAPagar'

/**
 * Amounts are integer cents with the underscore before the cents: 3_000_00 is 3,000.00.
 */
const ana = {
  id: 'ana',
  nome: 'Ana',
  status: 'Ativo',
  empresaId: 'a',
  admissao: '2020-01-01',
  salarioCentavos: 3_000_00,
} as Funcionario
const ferias = (mais: object) =>
  ({
    id: 'f',
    funcionarioId: 'ana',
    status: 'Programada',
    inicio: '2026-12-01',
    fim: '2026-12-30',
    diasGozados: 30,
    ...mais,
  }) as Ferias
/**
 * The start works as a divider: a payment on 11-19 or 11-20 is already past, one on 11-23 is still
 * to go out.
 */
const periodo = { de: '2026-11-21', ate: '2026-12-21' }
const estimar = (
  funcionarios: Funcionario[],
  marcadas: Ferias[] = [],
  daEmpresa: Partial<Empresa> = {},
  zeradas: EscalaZerada[] = [],
  lancamentos: LancamentoDaPrevia[] = [],
) => {
  const empresas = [{ id: 'a', nome: 'Alfa', regimeTributario: 'presumido', ...daEmpresa }] as Empresa[]
  const doQuadro = { empresas, funcionarios, ferias: marcadas, escalas: [], zeradas, postos: [], riscos: [] }
  const registros = { config, ...doQuadro, lancamentos }
  return estimarMeses(registros, { ...periodo, dias }, fonteDaBase())
}
/**
 * The freelancer is here to prove that they add nothing to the totals. The purchase is replaced by
 * fixed figures, so the benefit tests don't depend on the purchase calculation.
 */
const meses = (await estimar([ana, { ...ana, id: 'bia', vinculo: 'freelancer' } as Funcionario])).map(mes => ({
  ...mes,
  compra: { vt: 200_00, vr: 500_00, va: 100_00, taxaVT: 4_00 },
}))

/**
 * `fechamentos` is spread after the empty lists and before `meses`, `despesas` and `inssRetido`: a
 * test can replace the closings, but not those three.
 */
function projetar(contas: Partial<Despesa>[] = [], fechamentos: object = {}) {
  const despesas = contas.map(
    (mais): Despesa => ({ id: 'd', status: 'Pendente', valorCentavos: 1, dataCompetencia: '2026-11-01', ...mais }),
  )
  const inssRetido = { retido: new Map([['a|2026-11', 100_00]]), confirmados: new Set<string>() }
  const { movimentos, avisos } = projetarCompromissosDaFolha({
    ...periodo,
    folhasFechadas: [],
    adiantamentos: [],
    ...fechamentos,
    meses,
    despesas,
    inssRetido,
    nomeDaEmpresa: () => 'Alfa',
  })
  // Cutting the first 13 characters of the id leaves keys such as "11-salario", and cutting the
  // year leaves dates such as "12-04". Two movements with the same key would collapse into the
  // last one.
  return {
    avisos,
    saidas: Object.fromEntries(movimentos.map(um => [um.id.slice(13), [um.data.slice(5), um.valorCentavos]])),
  }
}

test('a 1ª parcela do 13º que sai com as férias não se prevê outra vez', async () => {
  // The vacation is in July but the answer is read in November, where the first installment would
  // otherwise be forecast: half of 3,000.00 when it was advanced, zero when it was not or the
  // vacation was cancelled.
  const nasFerias = async (mais: object) =>
    (await estimar([ana], [ferias({ inicio: '2026-07-01', fim: '2026-07-30', adiantar13: true, ...mais })])).find(
      ({ competencia }) => competencia === '2026-11',
    )!.decimo.nasFeriasCentavos
  expect(await Promise.all([{}, { adiantar13: false }, { status: 'Cancelada' }].map(nasFerias))).toEqual([
    1_500_00, 0, 0,
  ])
})

test('o sábado conta no quinto dia útil, as guias se antecipam, e o freelancer fica fora', () => {
  const { folha } = meses.find(({ competencia }) => competencia === '2026-11')!
  // In December 2026 the fifth working day, counting Saturday, is Saturday the 5th, so the salary
  // goes out on Friday the 4th; without Saturday it would be Monday the 7th. The 20th is a Sunday,
  // which brings the tax payments to Friday the 18th. FGTS is 8% of 3,000.00, the INSS loses the
  // 100.00 already withheld, and the VT is 200.00 plus its 4.00 fee.
  expect(projetar().saidas).toEqual({
    '11-salario': ['12-04', 3_000_00 - folha.inssDoEmpregadoCentavos],
    '11-fgts': ['12-18', 240_00],
    '11-inss': ['12-18', folha.inssPatronalCentavos + folha.inssDoEmpregadoCentavos - 100_00],
    '11-decimo-1': ['11-30', 1_500_00],
    '12-vt': ['11-25', 204_00],
    '12-vr': ['11-25', 500_00],
    '12-decimo-2': ['12-18', 1_500_00],
    '12-decimo-encargos': ['12-18', 240_00 + folha.inssPatronalCentavos],
  })
})

test('quem desistiu antes do primeiro dia não conta na folha prevista', async () => {
  // Leaving on the 5th comes before the admission on the 10th, so the whole estimate must equal
  // the one without this person.
  const desistiu = { ...ana, id: 'bia', admissao: '2026-11-10', desligamentoEm: '2026-11-05' }
  expect(await estimar([ana, desistiu])).toEqual(await estimar([ana]))
})

test('cada mês estima-se pelos encargos que a empresa tem nele', async () => {
  // The 10% holds until November 30 and the 20% only after it. November must give 10% of 3,000.00,
  // that is 300.00; the current rate would give 600.00.
  const anteriores = [{ campo: 'encargos', ate: '2026-11-30', valor: { inssPatronalPct: 10 } }]
  const estimados = await estimar([ana], [], { encargos: { inssPatronalPct: 20 }, anteriores })
  expect(estimados.find(({ competencia }) => competencia === '2026-11')?.folha.inssPatronalCentavos).toBe(300_00)
})

test('a guia projetada já vem sem o salário-maternidade que ela devolve', async () => {
  // The leave covers the whole of November, so no partial month disturbs the numbers.
  const licenca = { funcionarioId: 'ana', inicio: '2026-08-10', fim: '2026-12-07', motivo: 'maternidade' }
  const guiaDeNovembro = async (...zeradas: object[]) => {
    const estimados = await estimar([ana, { ...ana, id: 'bia' }], [], {}, zeradas as EscalaZerada[])
    const { folha } = estimados.find(({ competencia }) => competencia === '2026-11')!
    return [previdenciaARecolher(folha), folha.liquidoCentavos]
  }
  const [semLicenca, liquido] = await guiaDeNovembro()
  // In `meses` only one salary of 3,000.00 counts, so this is the employer's share for one person.
  const patronal = meses.find(({ competencia }) => competencia === '2026-11')!.folha.inssPatronalCentavos
  // The leave takes from the payment both the 3,000.00 of benefit and the employer's share on that
  // salary, with a floor of zero. The net stays the same, because the employee is still paid
  // through the payroll.
  expect(await guiaDeNovembro(licenca)).toEqual([Math.max(0, semLicenca! - 3_000_00 - patronal), liquido])
})

test('não se prevê o salário de quem o INSS paga, nem o 13º desses meses', async () => {
  // Without `fim` the leave stays open and reaches November.
  const noInss = { funcionarioId: 'ana', inicio: '2026-08-10', motivo: 'inss-doenca' } as EscalaZerada
  const novembroDe = async (...deQuem: Parameters<typeof estimar>) =>
    (await estimar(...deQuem)).find(({ competencia }) => competencia === '2026-11')!
  const bia = { ...ana, id: 'bia' }
  const [comAna, soBia] = [await novembroDe([ana, bia], [], {}, [noInss]), await novembroDe([bia])]
  expect(comAna.folha.liquidoCentavos).toBe(soBia.folha.liquidoCentavos)
  // The person on leave keeps 8/12 of the 13th: 3,000.00 × 8 / 12 = 2,000.00. The other person's
  // share cancels out in the subtraction.
  expect(comAna.decimo.brutoCentavos - soBia.decimo.brutoCentavos).toBe(2_000_00)
})

test('a gratificação de todo mês prevê-se como salário: na folha, no 13º e nas férias', async () => {
  const gratificacao = {
    funcionarioId: 'ana',
    natureza: 'gratificacao',
    valorCentavos: 600_00,
    competencia: '2026-03',
    recorrente: true,
    situacao: 'ativo',
  } as LancamentoDaPrevia
  // From December 10 to January 8 there are 30 days across two months. If the pay day fell outside
  // the window, both vacation totals would be zero and that part of the comparison would prove
  // nothing.
  const marcadas = [ferias({ inicio: '2026-12-10', fim: '2027-01-08' })]
  // The recurring entries reach the two calculations by different paths: through the records in
  // `estimar`, through a callback in `feriasNoCaixa`. Both must treat 3,000.00 plus 600.00 like a
  // salary of 3,600.00.
  const prever = async (salarioCentavos: number, ...lancamentos: LancamentoDaPrevia[]) => {
    const pessoa = { ...ana, salarioCentavos }
    const pedido = { ...periodo, config, funcionarios: [pessoa], ferias: marcadas }
    return [
      await estimar([pessoa], marcadas, {}, [], lancamentos),
      feriasNoCaixa({ ...pedido, lancamentosDaPessoa: () => lancamentos }, fonteDaBase()).totalCentavos,
    ]
  }
  expect(await prever(3_000_00, gratificacao)).toEqual(await prever(3_600_00))
})

test('o que já está no Contas a Pagar não sai duas vezes', () => {
  // One account entered by hand under a payroll category is enough to withdraw the month's
  // forecasts, and the warning says why.
  const aMao = projetar([{ categoriaId: 'cus-vr' }])
  expect(Object.keys(aMao.saidas).filter(chave => chave.startsWith('11'))).toEqual([])
  expect(aMao.avisos.join()).toContain('Alfa, 11/2026: já há folha lançada')
  // The 220.00 account matches the day rates already paid, so it does not pass for the payroll,
  // and the salary stays forecast.
  const diarias = [{ data: '2026-11-06', valorCentavos: 220_00, empresaDaPessoa: 'a' }]
  expect(projetar([{ categoriaId: 'cus-salario', valorCentavos: 220_00 }], { diarias }).saidas).toHaveProperty(
    '11-salario',
  )
  const daPonte = { origem: ORIGEM_DA_PONTE, categoriaId: 'cus-salario' }
  expect(projetar([daPonte]).saidas).toHaveProperty('11-salario')
  // With the posted payroll paid and nothing pending beside it, the salary leaves the forecast
  // whatever the amount: here it is a single cent.
  expect(projetar([{ ...daPonte, status: 'Pago' }]).saidas).not.toHaveProperty('11-salario')
  // `competenciaFolha` beats `dataCompetencia`: this account is dated November but settles
  // October, so November's salary remains.
  const deOutubro = { ...daPonte, status: 'Pago' as const, competenciaFolha: '2026-10' }
  expect(projetar([deOutubro]).saidas).toHaveProperty('11-salario')
  const aPagar = (contas: Partial<Despesa>[], fechamentos?: object) =>
    projetar(contas, fechamentos).saidas['11-salario']?.[1]
  const inteiro = aPagar([]) as number
  const emParte = {
    ...daPonte,
    valorCentavos: 3_000_00,
    pagamentos: [
      { em: '2026-11-19', valorCentavos: 500_00 },
      { em: '2026-11-21', valorCentavos: 700_00 },
    ],
  }
  // Both partial payments are deducted, 500.00 + 700.00, even the one made before the window. The
  // category makes no difference, as the next case shows.
  expect(aPagar([emParte])).toBe(inteiro - 1_200_00)
  expect(aPagar([{ ...emParte, categoriaId: 'des-admin' }])).toBe(inteiro - 1_200_00)
  const paga = { ...daPonte, status: 'Pago' as const, valorCentavos: 1_000_00 }
  // While another posted line is still pending, only what was paid comes off: 1,000.00.
  expect(aPagar([paga, { ...daPonte, categoriaId: 'des-admin' }])).toBe(inteiro - 1_000_00)
  const adiantamentos = [{ id: '2026-11__a', dataPagamento: '2026-11-19', totalCentavos: 500_00 }]
  // The 500.00 advance and the 500.00 payment of the same day are the same money: the deduction
  // stays at 1,200.00 instead of growing to 1,700.00.
  expect(aPagar([emParte], { adiantamentos })).toBe(inteiro - 1_200_00)
  const beneficioPedido = { competencia: '2026-12', beneficio: 'VR', carregarCentavos: 1, taxaCentavos: 0 }
  // Ordering only the VR brings the 500.00 down to 100.00, the figure `meses` has for the VA. The
  // one cent of the order is not what gets deducted.
  expect(projetar([{ origem: ORIGEM_DO_PEDIDO_DE_BENEFICIO, beneficioPedido }]).saidas['12-vr']).toEqual([
    '11-25',
    100_00,
  ])

  // Called with nothing, it projects without accounts and gives the reference value; called with
  // an object, even an empty one, it adds an account of 400.00.
  const decimo = (mais?: Partial<Despesa>) =>
    projetar(mais && [{ descricao: '1ª parcela do 13º', usoDaProvisao: true, valorCentavos: 400_00, ...mais }]).saidas[
      '11-decimo-1'
    ]?.[1]
  const estimado = decimo() as number
  expect(decimo({})).toBe(estimado - 400_00)
  expect(decimo({ status: 'Pago' })).toBe(estimado - 400_00)
  for (const descricao of ['13.º salário', 'Décimo-terceiro', '1a parcela do 13'])
    expect(decimo({ descricao })).toBe(estimado - 400_00)
  // An account that covers the whole installment removes the movement, instead of leaving one of
  // zero.
  expect(decimo({ valorCentavos: estimado })).toBe(undefined)
  // None of these may be deducted: a 13 that is a day of the month, a cancelled account, and an
  // accrual from October.
  for (const outra of [
    { descricao: 'Férias do Rui, pagas em 13 outubro' },
    { status: 'Cancelada' as const },
    { dataCompetencia: '2026-10-31' },
  ])
    expect(decimo(outra)).toBe(estimado)
  // The account names no company. When the projection covers just one part of them, it can't be
  // attributed to this one, and the estimate stays whole.
  const entreVarias = projetar([{ descricao: '13º salário', usoDaProvisao: true, valorCentavos: 9 }], {
    soUmaParte: true,
  })
  expect(entreVarias.saidas['11-decimo-1']?.[1]).toBe(estimado)
})

test('a folha lançada que venceu sem baixa é dita, mês a mês, só com o que ainda se deve em dinheiro', () => {
  const outubro = { dataCompetencia: '2026-10-01', dataVencimento: '2026-11-05', empresaId: 'a' }
  const linha = (valorCentavos: number, mais: Partial<Despesa> = {}): Despesa => ({
    id: 'd',
    status: 'Pendente',
    origem: ORIGEM_DA_PONTE,
    categoriaId: 'cus-salario',
    ...outubro,
    valorCentavos,
    ...mais,
  })
  // October owes 9,000.00 + (5,000.00 − 1,000.00) = 13,000.00. The lines of 1, 2 and 3 cents must
  // stay out, and a stray one would show in the total. September adds 70.00 and 30.00 with two due
  // dates, hence the range in its text.
  const despesas = [
    linha(9_000_00),
    linha(5_000_00, { pagamentos: [{ em: '2026-11-05', valorCentavos: 1_000_00 }] }),
    linha(1, { categoriaId: 'cus-provisoes' }),
    linha(2, { status: 'Pago' }),
    linha(3, { origem: 'eventos' }),
    linha(70_00, { dataCompetencia: '2026-09-01', dataVencimento: '2026-10-06' }),
    linha(30_00, { dataCompetencia: '2026-09-01', dataVencimento: '2026-10-20' }),
  ]
  // Only the beginning of each sentence is compared, and `\s` also turns non-breaking spaces into
  // plain ones.
  const avisos = (hoje: string) =>
    avisosDasFolhasVencidas(despesas, hoje, () => 'Alfa').map(aviso => aviso.split(' e estão')[0]!.replace(/\s/g, ' '))
  const setembro = 'Folha de 09/2026 (Alfa): R$ 100,00 venceram de 06/10/2026 a 20/10/2026'
  // On the due date itself October is not yet overdue; it appears the next day.
  expect(avisos('2026-11-05')).toEqual([setembro])
  expect(avisos('2026-11-06')).toEqual([setembro, 'Folha de 10/2026 (Alfa): R$ 13.000,00 venceram em 05/11/2026'])
})

test('o adiantamento sai uma vez só, e a folha fechada vale mais que a estimativa', () => {
  const estimado = projetar().saidas['11-salario']![1] as number
  // Returns the advance and the salary side by side, since each case is about how one changes the
  // other. Without `folha`, no payroll is closed.
  const saidas = (adiantamento: object, folha?: object) => {
    const { saidas } = projetar([], {
      adiantamentos: [{ id: '2026-11__a', dataPagamento: '2026-11-19', totalCentavos: 1_200_00, ...adiantamento }],
      folhasFechadas: folha ? [{ id: '2026-11__a', empresaId: 'a', totalLiquidoCentavos: 1_777_00, ...folha }] : [],
    })
    return [saidas['11-adiantamento'], saidas['11-salario']]
  }
  const oResto = ['12-04', estimado - 1_200_00]
  // An advance paid before the window no longer goes out but still reduces the salary. Inside the
  // window it does both, and once reopened it does neither.
  expect(saidas({})).toEqual([undefined, oResto])
  expect(saidas({ dataPagamento: '2026-11-23' })).toEqual([['11-23', 1_200_00], oResto])
  expect(saidas({ reabertoEm: '2026-11-20' })).toEqual([undefined, ['12-04', estimado]])
  // The closed net goes out as it is, on its own day: the 1,200.00 advance is not deducted from it
  // again. If the payroll is reopened, the estimate less the advance returns.
  expect(saidas({}, { pagamentoEm: '2026-12-02' })).toEqual([undefined, ['12-02', 1_777_00]])
  expect(saidas({}, { reabertaEm: '2026-11-20' })).toEqual([undefined, oResto])
  // O total de todas as empresas só é desta para quem sabe que não há outra.
  const deTodas = { id: '2026-11', competencia: '2026-11', empresaId: null, pagamentoEm: '2026-12-02' }
  const folhasFechadas = [{ ...deTodas, totalLiquidoCentavos: 9_999_00 }]
  expect(projetar([], { folhasFechadas }).saidas['11-salario']).toEqual(['12-02', 9_999_00])
  expect(projetar([], { folhasFechadas, soUmaParte: true }).saidas['11-salario']).toEqual(['12-04', estimado])
  // Fechada de novo depois de paga: só a diferença é do dia novo.
  const deNovo = { pagamentoEm: '2026-12-02', pagoNoutrosDias: [{ em: '2026-11-02', centavos: 1_277_00 }] }
  // Of the 1,777.00, 1,277.00 went out on 11-02, before the window. The rest has a key of its own,
  // so the salary key stays empty.
  expect(saidas({}, deNovo)).toEqual([undefined, undefined])
  const fechadaDeNovo = [{ ...deTodas, ...deNovo, totalLiquidoCentavos: 1_777_00 }]
  const paga = { origem: ORIGEM_DA_PONTE, categoriaId: 'cus-salario', status: 'Pago' as const, valorCentavos: 2_000_00 }
  const aDiferenca = (...contas: Partial<Despesa>[]) =>
    projetar(contas, { folhasFechadas: fechadaDeNovo }).saidas['11-diferenca-2026-12-02']
  // The first paid account does not cover the new closing, and 1,777.00 − 1,277.00 = 500.00 still
  // goes out. A second paid one, with the id `d_compl1`, settles it.
  expect(aDiferenca(paga)).toEqual(['12-02', 500_00])
  expect(aDiferenca(paga, { ...paga, id: 'd_compl1' })).toBe(undefined)
})

test('o IRRF das férias do começo do mês seguinte é retido neste', async () => {
  const retido = async (marcadas: Ferias[]) =>
    (await estimar([{ ...ana, salarioCentavos: 9_000_00 }], marcadas)).find(mes => mes.competencia === '2026-11')!.folha
      .retidoDoEmpregadoCentavos
  // The vacation starts on December 1 but is paid in November, so its tax is added to November's
  // withholdings. The salary is raised to 9,000.00 to give the tax something to act on.
  expect(await retido([ferias({})])).toBeGreaterThan(await retido([]))
})

// Of the 1,000 withheld from company a, a payment of 600 absorbs 600 and leaves 400 over; a
// payment of zero leaves it whole. Company b has no entry, so nothing is deducted or confirmed.
test.each([
  ['a', 600, { abatido: 600, sobra: 400, confirmado: true }],
  ['a', 0, { abatido: 0, sobra: 1000, confirmado: true }],
  ['b', 600, { abatido: 0, sobra: 0, confirmado: false }],
])('o INSS retido na empresa %s, com guia de %i', (empresaId, inssPatronalCentavos, esperado) => {
  const retido = { retido: new Map([['a|2026-11', 1000]]), confirmados: new Set(['a|2026-11']) }
  expect(abaterInssRetido(retido, '2026-11', empresaId, { inssPatronalCentavos, inssDoEmpregadoCentavos: 0 })).toEqual(
    esperado,
  )
})

// The default vacation is paid before its start on December 1, with an estimated value. A paid one
// uses its own date and stored net, without a warning, and 11-20 falls one day before the window.
// The last two can't be estimated and leave only their sentence.
test.each([
  [{}, ['2026-11-27'], 'ESTIMADAS'],
  [{ status: 'Paga', pagoEm: '2026-11-23', valores: { liquidoCentavos: 1 } }, ['2026-11-23'], ''],
  [{ status: 'Paga', pagoEm: '2026-11-20', valores: { liquidoCentavos: 1 } }, [], ''],
  [{ funcionarioId: 'saiu' }, [], 'sem cadastro ativo'],
  [{ diasGozados: 0 }, [], '(dias gozados)'],
])('as férias %j no caixa', (mais, datas, aviso) => {
  const { movimentos, avisos } = feriasNoCaixa(
    { ...periodo, config, funcionarios: [ana], ferias: [ferias(mais)] },
    fonteDaBase(),
  )
  expect(movimentos.map(({ data }) => data)).toEqual(datas)
  expect(avisos).toEqual(aviso ? [expect.stringContaining(aviso)] : [])
})

// The boolean says whether the vacation still goes out. "Mariana" contains "ana" but is a
// different word; someone else's CPF beats the right name in the description; a CNPJ decides
// nothing, so the name does.
test.each<[Partial<Despesa>, boolean, string?]>([
  [{}, false],
  [{ descricao: 'Férias', fornecedorNome: 'ANA', status: 'Pago' }, false],
  [{ descricao: 'Férias', fornecedorDocumento: '111.222.333-44' }, false],
  [{ descricao: 'Férias da Mariana' }, true],
  [{ descricao: 'Férias Ana Souza' }, false, 'Ana Paula de Souza'],
  [{ descricao: 'Férias de Ana Costa' }, true, 'Ana Paula de Souza'],
  [{ fornecedorDocumento: '999.888.777-66' }, true],
  [{ fornecedorDocumento: '11.222.333/0001-81' }, false],
  [{ dataVencimento: '2026-10-02' }, true],
  [{ status: 'Cancelada' }, true],
])('as férias já lançadas no Contas a Pagar não saem outra vez: %j, %s', (mais, saem, nome = 'Ana') => {
  const conta = { id: 'd', status: 'Pendente', valorCentavos: 1, categoriaId: 'cus-provisoes' } as const
  // The account is due two days before the forecast pay day of 11-27, well within the ten
  // accepted; the 2026-10-02 case is 56 days away.
  const despesas = [{ ...conta, descricao: 'Férias de Ana', dataVencimento: '2026-11-25', ...mais }]
  const pedido = {
    ...periodo,
    config,
    despesas,
    funcionarios: [{ ...ana, nome, cpf: '11122233344' }],
    ferias: [ferias({})],
  }
  expect(feriasNoCaixa(pedido, fonteDaBase()).movimentos).toHaveLength(Number(saem))
})

test('as rescisões sem cálculo dos últimos 60 dias, pelo prazo', () => {
  // Ten days after leaving gives 11-30 and 11-19, the latter already late on 11-21. September 21
  // is 61 days back and drops out, as does the one with a `rescisaoId`. The result comes in order
  // of deadline, not of input.
  const saidas = [{ desligamentoEm: '2026-11-20' }, { desligamentoEm: '2026-11-09' }, { desligamentoEm: '2026-09-21' }]
  const pessoas = [...saidas, { desligamentoEm: '2026-11-20', rescisaoId: 'r' }].map(saida => ({ ...ana, ...saida }))
  expect(rescisoesAPagar(pessoas, '2026-11-21').map(({ pagarAte, atrasada }) => [pagarAte, atrasada])).toEqual([
    ['2026-11-19', true],
    ['2026-11-30', false],
  ])
})

test('no mês em que se muda de posto, cada refeição prevê-se pelo acordo do seu dia', () => {
  // Alternating days from June 1 means working on the odd days, 15 of them in June.
  const jornada = { funcionarioId: 'ana', tipoJornada: '12x36', diaBase: '2026-06-01' }
  const escalas = [
    { id: '1', postoId: 'RJ', status: 'Inativo', alteracaoDaEscala: { encerradaEm: '2026-06-16' }, ...jornada },
    { id: '2', postoId: 'MG', status: 'Ativo', noPostoDesde: '2026-06-16', ...jornada },
  ] as Lotacao[]
  const postos = ['RJ', 'MG'].map(uf => ({ id: uf, uf, municipio: 'Centro' }) as Posto)
  const politicasBeneficio = [politica('RJ', 40_00), politica('MG', 30_00, { uf: 'MG' })] as never
  const comAcordos = { ...config, politicasBeneficio }
  const pessoa = { ...ana, cargo: 'Vigilante', usaVR: true, usaVA: false }
  const nada = { empresas: [], ferias: [], zeradas: [], riscos: [], lancamentos: [] }
  const quadro = quadroDePessoal(
    { ...nada, config: comAcordos, funcionarios: [pessoa], escalas, postos },
    fonteDaBase(),
  )
  const fontes = { config: comAcordos, compraDe: quadro.compraDe }
  const { vr } = compraDeBeneficiosDoMes([pessoa], fontes, '2026-06', fonteDaBase())
  // Eight odd days up to the 15th at the first post's 40.00, and seven from the 17th to the 29th
  // at the second's 30.00: 530.00. The 16th, when the post changes, is a day off.
  expect(vr).toBe(8 * 40_00 + 7 * 30_00)
})
