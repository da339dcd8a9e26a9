/*
 * Checks the holiday calculation from end to end: the average of overtime and night pay, the
 * months that average covers, the tax, the job title on the receipt and the notices. The cases
 * share one 30-day holiday and one employee and vary a few fields at a time, so an expected amount
 * can be worked out by hand from a salary of R$ 2.200,00. Amounts are in cents, and most averages
 * spread the year's extra pay over twelve months.
 */
import { expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { baseDosAdicionais } from '@/convencoes/regua/adicionais'
import { fonteDaBase } from '@/data/base/fonte'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Diaria } from '@/folha/adicionais/semAsDiarias'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import type { Ferias } from '../tipos'
import { calcularPeriodoDeFerias, dadosDoRecibo } from './calcularPeriodoDeFerias'
import { periodoDaMedia } from './mediaDasFerias'

/**
 * The work year matches the calendar year 2025, so the punches of March 2025 fall inside the
 * averaged months.
 */
const ferias = {
  inicio: '2026-06-01',
  diasGozados: 30,
  diasAbono: 0,
  aquisitivoDe: '2025-01-01',
  aquisitivoAte: '2025-12-31',
} as Ferias
const ficha = { id: 'ana', vinculo: 'CLT', cargo: 'Vigia', salarioCentavos: 220_000 } as Funcionario

// Um plantão das 19h às 7h, com 7 horas de relógio na faixa noturna: 8 de pagamento.
const batidas = batidasDoTexto('E19:00 +S07:00', '2025-03-10')
const PLANTAO = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', intervaloMin: 0 }
/**
 * Nine hours on the clock less a 60-minute break make the 8-hour day against which the 12-hour
 * night has 4 hours of overtime.
 */
const COMERCIAL = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
const DIARIA = { data: '2025-03-10', horario: '19:00–07:00' }
const em = (dia: string) => `${dia}T15:00:00.000Z`

// With the 30% risk pay the hour is worth R$ 13,00. Eight night hours at 20% make 20,80, and a
// twelfth of that is 173 cents; four extra hours at time and a half make 78,00, a twelfth being
// 650. At the convention's 30% the night share becomes 31,20 / 12, or 260.
test.each<[string, object[], number, object?, object[]?]>([
  ['o noturno, pela hora com a periculosidade do posto', [PLANTAO], 173],
  ['e as 4 horas de extra de quem tem jornada de 8', [COMERCIAL], 173 + 650],
  [
    'sem extra, se na época a jornada era o plantão',
    [{ ...COMERCIAL, jornadasAnteriores: [{ ...PLANTAO, ate: '2025-06-30' }] }],
    173,
  ],
  [
    'sem extra, se o plantão era de um posto de que a pessoa saiu',
    [
      { ...PLANTAO, status: 'Inativo', criadoEm: em('2024-01-01'), alteracaoDaEscala: { encerradaEm: '2025-07-01' } },
      { ...COMERCIAL, criadoEm: em('2025-07-01') },
    ],
    173,
  ],
  ['o noturno da convenção', [PLANTAO], 260, { noturno: { percentual: 30 } }],
  ['a extra que passa das horas do posto, se a lotação não tem as suas', [{ tipoJornada: '12x36', postoId: 'p' }], 498],
  ['sem extra, se não há jornada contra a qual medir', [], 173],
  ['nada da noite recebida como diária', [COMERCIAL], 0, undefined, [DIARIA]],
])('a média das férias traz %s', (_, escalas, media, convencao, diarias = []) => {
  // The row is spread last, so its own status replaces 'Ativo'; that is how the case of the post
  // the person left becomes inactive.
  const lotacoes = escalas.map(
    (escala, i) => ({ id: `l${i}`, funcionarioId: 'ana', status: 'Ativo', ...escala }) as Lotacao,
  )
  // Rows without a convention pass undefined, leaving the calculation on its default night rate.
  const adicionais = convencao && baseDosAdicionais(convencao)
  // The risk pay comes from riscoDoPosto, not from the employee, and lifts the base from 220.000
  // to the 286.000 expected below.
  const trabalho = {
    batidas,
    lotacoes,
    postos: [{ id: 'p', previstos: [{ funcao: 'Vigia', horaInicio: '19:00', horaFim: '06:00' }] } as Posto],
    contratos: [],
    diarias: diarias as Diaria[],
    adicionais,
    riscoDoPosto: { adicionalPericulosidade: true },
  }
  const conta = calcularPeriodoDeFerias({ ferias, ficha, parametros: { cargos: [] }, trabalho }, fonteDaBase())
  expect(conta).toMatchObject({ remuneracaoBaseCentavos: 286_000, mediaVariaveisCentavos: media })
  // All 30 days are taken and none sold, so the holiday pay is exactly the base plus the average.
  expect(conta.recibo.calculo.feriasCentavos).toBe(286_000 + media)
  expect(conta.avisos).toContain(semPontoEm(11))
})

const SEM_MEDIA = expect.stringContaining('não tem média de horas extras')
const semPontoEm = (meses: number) =>
  `Sem ponto neste sistema em ${meses} dos 12 meses do aquisitivo: na média, contam zero.`

// A hora vale R$ 10,00.
test.each<[string, Partial<LancamentoDaPrevia>, centavos: number, aviso?: unknown]>([
  ['doze horas num mês', {}, 15_00, semPontoEm(11)],
  ['doze horas de domingo', { natureza: 'horaExtraMesDomFer' }, 20_00, semPontoEm(11)],
  ['doze horas da noite', { natureza: 'adicionalNoturnoMes' }, 2_29, semPontoEm(11)],
  ['doze horas em cada mês, desde antes', { recorrente: true, competencia: '2024-10' }, 180_00],
  [
    'doze horas em cada mês, até setembro',
    { recorrente: true, competencia: '2025-07', ate: '2025-09' },
    45_00,
    semPontoEm(9),
  ],
  ['canceladas', { situacao: 'cancelado' }, 0, SEM_MEDIA],
  ['que ficaram noutra empresa', { empresaId: 'outra' }, 0, SEM_MEDIA],
  ['só uma gratificação', { natureza: 'gratificacao', quantidadeMinutos: undefined, valorCentavos: 1 }, 0, SEM_MEDIA],
])(
  'de quem não bate o ponto nem tem escala, a média das férias traz as horas lançadas: %s',
  (_, parte, media, aviso) => {
    // 720 minutes are 12 hours. At R$ 10,00 and time and a half they make 180,00, or 15,00 a month
    // over twelve; doubled on Sundays, 20,00. At night, 12 clock hours count as about 13,71 of
    // 52.5 minutes, and 20% of them gives 2,29. Repeated from July to September, 3 × 180,00 / 12
    // is 45,00, with nine months left empty.
    const doze = { natureza: 'horaExtraMes', competencia: '2025-03', situacao: 'ativo', quantidadeMinutos: 720 }
    // The company defaults to the employee's own, so the 'outra' row differs by that alone.
    const lancamentos = [{ ...doze, empresaId: 'sua', ...parte } as LancamentoDaPrevia]
    const trabalho = { batidas: [], lotacoes: [], postos: [], contratos: [], diarias: [], lancamentos }
    const pedido = { ferias, ficha: { ...ficha, empresaId: 'sua' }, parametros: { cargos: [] }, trabalho }
    const conta = calcularPeriodoDeFerias(pedido, fonteDaBase())
    expect(conta.mediaVariaveisCentavos).toBe(media)
    // Compares the whole list, so an unexpected extra notice fails the case too.
    expect(conta.avisos).toEqual(aviso ? [aviso] : [])
  },
)

// The window is twelve whole calendar months. A work year ending on 2026-03-14 takes April to
// March when the holidays start in June, but a start on 2026-03-20 falls in a March not yet over,
// and the window moves back to end in February.
test.each([
  ['2025-01-01', '2025-12-31', '2026-06-01', '2025-01-01', '2025-12-31'],
  ['2025-03-15', '2026-03-14', '2026-06-01', '2025-04-01', '2026-03-31'],
  ['2025-03-15', '2026-03-14', '2026-03-20', '2025-03-01', '2026-02-28'],
])('o aquisitivo de %s a %s, com férias em %s, tem a média de doze meses: %s a %s', (...datas) => {
  const [aquisitivoDe, aquisitivoAte, inicio, de, ate] = datas
  expect(periodoDaMedia({ ...ferias, aquisitivoDe, aquisitivoAte, inicio })).toEqual({ de, ate })
})

test('sem as tabelas do ano, o recibo leva a insalubridade e o imposto pelas últimas, e diz que a folha paga a diferença', () => {
  const conta = calcularPeriodoDeFerias(
    {
      ferias: { ...ferias, inicio: '2099-01-05' },
      ficha: { ...ficha, insalubridadePct: 20 },
      parametros: { cargos: [], risco: { baseInsalubridade: 'minimo-nacional' } },
    },
    fonteDaBase(),
  )
  // A floor rather than an equality, so a higher insalubrity base in later tables doesn't break
  // the test.
  expect(conta.remuneracaoBaseCentavos).toBeGreaterThanOrEqual(220_000 + 32_420)
  expect(conta.avisos.join()).toContain('paga a diferença')
  expect(conta.avisos.join()).toMatch(/tabela do INSS de 2099.*IRRF .* tabela de/)
})

test('o dependente que chegou depois do pagamento não muda o imposto das férias, registrem-se quando se registrarem', () => {
  // The record says there were no dependants up to 2026-06-30, so the payment date chooses: 29 May
  // uses 0, and 6 July uses the current 4.
  const anteriores = [{ campo: 'dependentesIrrf', ate: '2026-06-30', valor: 0 }]
  const irrf = (pagamento: string, pessoa: Partial<Funcionario>) =>
    calcularPeriodoDeFerias(
      { ferias, ficha: { ...ficha, salarioCentavos: 900_000, ...pessoa }, parametros: { cargos: [] }, pagamento },
      fonteDaBase(),
    ).recibo.irrfCentavos
  const desdeJulho = { dependentesIrrf: 4, anteriores }
  expect(irrf('2026-05-29', desdeJulho)).toBe(irrf('2026-05-29', {}))
  expect(irrf('2026-07-06', desdeJulho)).toBe(irrf('2026-07-06', { dependentesIrrf: 4 }))
  // Shows that four dependants do lower the tax at this salary; without it, the two equalities
  // above could hold even if dependants were ignored.
  expect(irrf('2026-07-06', desdeJulho)).toBeLessThan(irrf('2026-07-06', {}))
})

test('o recibo diz o cargo que a pessoa tinha quando as férias começaram, e não o de hoje', () => {
  // The promotion starts in December and the holidays in June, so the receipt must go back to the
  // title kept in antes.
  const promocao = { aPartirDe: '2026-12-01', motivo: 'promocao', em: 'x', antes: { cargo: 'Vigia' } }
  const vigenciasContratuais = [{ ...promocao, muda: { cargo: 'Encarregada' } }]
  const promovida = { ...ficha, cargo: 'Encarregada', vigenciasContratuais } as unknown as Funcionario
  const pedido = { ferias, ficha: promovida, empresa: null, parametros: { cargos: [] } }
  expect(dadosDoRecibo(pedido, fonteDaBase())).toMatchObject({ func: { cargo: 'Vigia' } })
})

// Thirty days from 1 June fill the month and leave no salary to take the pension from, hence the
// notice. A pension line already on the receipt removes it, and so do 20 days, which leave ten
// days of salary in June.
test.each([
  ['lançada na folha', 30, [], true],
  ['descontada no recibo', 30, [{ descricao: 'Pensão (mensal)', valorCentavos: 1, competencia: '2026-06' }], false],
  ['que ainda sai do salário do resto do mês', 20, [], false],
])('as férias dizem se ficam sem a pensão %s', (_, diasGozados, descontos, diz) => {
  const comPensao = { ...ficha, pensaoAlimenticiaCentavos: 500_00 }
  const pedido = {
    ferias: { ...ferias, diasGozados },
    ficha: comPensao,
    parametros: PARAMETROS_DO_DP_PADRAO,
    descontos,
  }
  const { avisos } = calcularPeriodoDeFerias(pedido, fonteDaBase())
  expect(avisos.some(texto => texto.includes('não tem salário de que a tirar'))).toBe(diz)
})
