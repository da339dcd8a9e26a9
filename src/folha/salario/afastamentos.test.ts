/*
 * Tests how sick notes and zeroed schedule periods become leave facts, and how those facts decide
 * who pays each thirtieth of the month. Most salary cases run both steps in sequence, feeding the
 * facts of the first into the second. The expected numbers rest on three rules: the company pays
 * the first 15 days of an illness, earlier days may count towards them, and a month has 30
 * thirtieths whatever its length.
 */
import { expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import type { PeriodoZerado } from '@/escalas/tipos'
import { efeitoDaEscalaZeradaNoSalario, type MesComEscalaZerada } from './escalaZeradaSalario'
import { fatosDeAfastamento } from './fatosDeAfastamento'

/**
 * The start date doubles as id and group, so two notes in one test need different starts. The
 * extra fields come last and override the defaults.
 */
const atestado = (data: string, dataFim: string, mais = {}) => ({
  id: data,
  grupoId: data,
  funcionarioId: 'ana',
  status: 'Atestado',
  motivo: 'atestado',
  data,
  dataFim,
  ...mais,
})
/**
 * An INSS illness by default. The salary step finds the fact of a period by this id, so a test
 * with two live periods must give one of them another id.
 */
const zerado = (inicio: string, fim: string | null, mais: Partial<PeriodoZerado> = {}): PeriodoZerado => ({
  id: 'z',
  motivo: 'inss-doenca',
  inicio,
  fim,
  ...mais,
})
/**
 * Ten days already used, which leaves five of the fifteen if a later leave is for the same
 * illness.
 */
const DEZ_DIAS = atestado('2026-01-01', '2026-01-10')

// The note of 3 March touches the period launched on the 5th and pulls its start back. The absence
// of 1 and 2 March touches the note too, but it is no illness and the start stays on the 3rd. The
// answer given on the note brings in the ten days of February.
test('os atestados colados no período são o começo dele, e levam a resposta que tinham', () => {
  const ausencias = [
    atestado('2026-02-01', '2026-02-10'),
    atestado('2026-03-03', '2026-03-06', { mesmaDoenca: true }),
    atestado('2026-03-01', '2026-03-02', { motivo: 'falta' }),
  ]
  expect(fatosDeAfastamento({ ausencias, periodos: [zerado('2026-03-05', null)] })).toMatchObject([
    { origem: 'ausencia', fim: '2026-02-10' },
    { chave: 'z', inicio: '2026-03-03', inicioLancado: '2026-03-05', consumidoAntes: 10 },
  ])
})

// Without an answer, doubt arises only if it changes who pays: 10 + 10 days pass 15, while 10 + 5
// just fit. The first leave ends on 10 January, so 11 March is the 60th day after it and still
// counts, and 12 March no longer does.
test.each([
  ['sem resposta, e passaria dos 15', '2026-02-10', '2026-02-19', undefined, 0, 10],
  ['sem resposta, e cabe nos 15', '2026-02-10', '2026-02-14', undefined, 0, undefined],
  ['pela mesma doença', '2026-02-10', '2026-02-19', true, 10, undefined],
  ['por outra doença', '2026-02-10', '2026-02-19', false, 0, undefined],
  ['no 60º dia', '2026-03-11', '2026-03-20', true, 10, undefined],
  ['no 61º dia', '2026-03-12', '2026-03-20', true, 0, undefined],
])('um segundo afastamento %s', (_, de, ate, mesmaDoenca, consumidoAntes, consumiria) => {
  // The first fact is the January note itself; the second is the one under test.
  const [, fato] = fatosDeAfastamento({ ausencias: [DEZ_DIAS], periodos: [zerado(de, ate, { mesmaDoenca })] })
  expect([fato?.consumidoAntes, fato?.semResposta?.consumiria]).toEqual([consumidoAntes, consumiria])
})

const ACIDENTE = { id: 'acidente', motivo: 'inss-acidente' } as const
/**
 * Exactly fifteen days, so the INSS starts on 25 September: 6 days in that month and 19 in
 * October.
 */
const QUINZE_DIAS = atestado('2026-09-10', '2026-09-24')
/**
 * Overlaps the whole INSS period. The result must be the same as with the note that ends the day
 * before.
 */
const O_TEMPO_TODO = atestado('2026-09-10', '2026-10-19')

// O INSS concedeu como acidente, de 25 de setembro a 19 de outubro, o que começou como doença no dia 10.
test.each<[string, object[], PeriodoZerado[], [setembro: number, outubro: number]]>([
  ['com atestado até a véspera', [QUINZE_DIAS], [zerado('2026-09-25', '2026-10-19', ACIDENTE)], [6, 19]],
  ['com atestado até o fim', [O_TEMPO_TODO], [zerado('2026-09-25', '2026-10-19', ACIDENTE)], [6, 19]],
  [
    'corrigindo o período que já estava como doença',
    [O_TEMPO_TODO],
    [zerado('2026-09-25', '2026-10-19', { canceladoEm: 'x' }), zerado('2026-09-25', '2026-10-19', ACIDENTE)],
    [6, 19],
  ],
  [
    'a meio do benefício',
    [QUINZE_DIAS],
    [zerado('2026-09-25', '2026-10-04'), zerado('2026-10-05', '2026-10-19', ACIDENTE)],
    [6, 19],
  ],
  [
    'com um dia de trabalho no meio: são outros 15 dias',
    [atestado('2026-09-10', '2026-09-23')],
    [zerado('2026-09-25', '2026-10-19', ACIDENTE)],
    [0, 10],
  ],
])('os dias que a empresa não paga de uma doença que era acidente, %s', (_, ausencias, periodos, esperados) => {
  // The row with a working day on the 24th starts a new count on the 25th: six days in September
  // and nine in October are the company's, which leaves 10 to 19 October, ten days, unpaid by it.
  const fatos = fatosDeAfastamento({ ausencias: ausencias as never, periodos })
  const dias = ['2026-09', '2026-10'].map(
    competencia => efeitoDaEscalaZeradaNoSalario({ competencia, periodos, fatos }).avosNaoPagos,
  )
  expect(dias).toEqual(esperados)
  // Changing from illness to accident must not leave the last fact adding its days to an earlier
  // one.
  expect(fatos.at(-1)?.somaCom).toBeNull()
})

test.each([
  ['inss-acidente', 20],
  ['maternidade', 0],
] as const)(
  'de quem já estava no INSS por doença, só os dias do acidente mantêm o FGTS: %s',
  (motivo, avosDoAcidente) => {
    // In May the first ten days belong to the illness and the accident starts on the 11th, so it
    // holds thirtieths 11 to 30, twenty in all. The INSS pays the first ten as well, but they must
    // stay out of this count.
    const periodos = [zerado('2026-04-01', '2026-05-10'), zerado('2026-05-11', null, { id: 'outro', motivo })]
    const mes = { competencia: '2026-05', periodos, fatos: fatosDeAfastamento({ ausencias: [], periodos }) }
    expect(efeitoDaEscalaZeradaNoSalario(mes)).toMatchObject({ avosDoAcidente })
  },
)

// The note covers both periods, yet only the first is pulled back to 10 September. The extension
// carries 15 days used, not the 30 that passed, so the INSS pays from its first day.
test('a prorrogação pelo INSS começa no seu dia, ainda que o atestado cubra tudo, e é a mesma doença', () => {
  const periodos = [zerado('2026-09-25', '2026-10-09'), zerado('2026-10-10', '2026-10-30', { id: 'outro' })]
  expect(fatosDeAfastamento({ ausencias: [atestado('2026-09-10', '2026-10-30')], periodos })).toMatchObject([
    { chave: 'z', inicio: '2026-09-10' },
    { chave: 'outro', inicio: '2026-10-10', consumidoAntes: 15, somaCom: { inicio: '2026-09-10', colado: true } },
  ])
})

test('quem adoece nas férias tem os 15 dias da empresa a partir do fim delas', () => {
  const ferias = [{ inicio: '2026-05-01', fim: '2026-05-10', status: 'Paga' }] as Ferias[]
  const periodos = [zerado('2026-05-04', null)]
  // Here vacations go in with their start and end fields, while the salary step below takes the
  // same days as a from and to pair.
  const fatos = fatosDeAfastamento({ ausencias: [atestado('2026-05-02', '2026-05-03')], periodos, ferias })
  expect(fatos).toMatchObject([{ chave: 'z', inicio: '2026-05-11', inicioLancado: '2026-05-04' }])
  const deFerias = [{ de: '2026-05-01', ate: '2026-05-10' }]
  const mes = { competencia: '2026-05', periodos, fatos, ferias: deFerias }
  // The company pays 11 to 25 May. The INSS has 26 to 31, which are five thirtieths, because the
  // 30th and 31st share one.
  expect(efeitoDaEscalaZeradaNoSalario(mes)).toMatchObject({ avosPagosPelaEmpresa: 15, avosNaoPagos: 5 })
})

/**
 * Unpaid from the first day, so these cases test the counting of thirtieths without the
 * fifteen-day rule.
 */
const LICENCA = { motivo: 'licenca-nao-remunerada' } as const
const MARCO = { competencia: '2026-03' }

// In February the last day stands for the missing ones: a leave from the 20th to the 28th takes
// thirtieths 20 to 30, eleven. In a 31-day month the better paid of the last two days wins, so a
// return on the 31st leaves 29 unpaid. Maternity from 11 January completes 120 days on 10 May, and
// 11 May opens the extension. In the March relapse, five days surely fall to the company, ten
// await the answer and five are the INSS's.
test.each<[string, PeriodoZerado, Partial<MesComEscalaZerada>, object]>([
  [
    'doença desde o dia 11',
    zerado('2026-05-11', null),
    {},
    { avosPagosPelaEmpresa: 15, avosDoAcidente: 0, avosNaoPagos: 5 },
  ],
  ['acidente', zerado('2026-04-01', null, { motivo: 'inss-acidente' }), {}, { avosNaoPagos: 30, avosDoAcidente: 30 }],
  ['fevereiro inteiro', zerado('2026-02-01', '2026-02-28', LICENCA), { competencia: '2026-02' }, { avosNaoPagos: 30 }],
  [
    'saída no fim de fevereiro',
    zerado('2026-02-20', null, LICENCA),
    { competencia: '2026-02', desligamento: '2026-02-28' },
    { avosNaoPagos: 11 },
  ],
  ['só o dia 31', zerado('2026-05-31', null, LICENCA), {}, { avosNaoPagos: 0 }],
  ['volta no dia 31', zerado('2026-05-01', '2026-05-30', LICENCA), {}, { avosNaoPagos: 29 }],
  ['saída no dia 30', zerado('2026-05-01', null, LICENCA), { desligamento: '2026-05-30' }, { avosNaoPagos: 30 }],
  [
    'licença por cima das férias',
    zerado('2026-05-01', '2026-05-20', LICENCA),
    { ferias: [{ de: '2026-05-11', ate: '2026-05-25' }], diasComPonto: ['2026-05-02', '2026-05-28'] },
    { avosNaoPagos: 10, diasComPonto: ['2026-05-02'] },
  ],
  ['maternidade', zerado('2026-05-01', null, { motivo: 'maternidade' }), {}, { avosNaoPagos: 0, avosDoAcidente: 0 }],
  [
    'maternidade que começa nas férias',
    zerado('2026-05-11', '2026-09-07', { motivo: 'maternidade' }),
    { ferias: [{ de: '2026-05-01', ate: '2026-05-30' }] },
    { avosNaoPagos: 0, avisos: [expect.any(String), expect.stringContaining('20 dias delas ficam')] },
  ],
  [
    'maternidade que passa dos 120 dias',
    zerado('2026-01-11', null, { motivo: 'maternidade' }),
    {},
    {
      avosDeMaternidade: 10,
      avosDeProrrogacao: 20,
      avosNaoPagos: 0,
      avisos: [expect.any(String), expect.stringContaining('11/05/2026')],
    },
  ],
  [
    'recaída sem resposta',
    zerado('2026-03-01', '2026-03-20'),
    MARCO,
    { avosPagosPelaEmpresa: 5, avosADecidir: 10, avosNaoPagos: 5, pendencia: expect.stringContaining('10/01/2026') },
  ],
  [
    'motivo que não veio',
    zerado('2026-05-01', null, { motivo: undefined }),
    {},
    { avosNaoPagos: 0, pendencia: expect.stringContaining('falta dizer') },
  ],
  ['período cancelado', zerado('2026-05-01', null, { canceladoEm: 'x' }), {}, { avosNaoPagos: 0, avisos: [] }],
])('o salário do mês com %s', (_, periodo, mes, efeito) => {
  const periodos = [periodo]
  // The January note is present in each case, but only the March relapse is an illness close
  // enough to it to raise the question.
  const fatos = fatosDeAfastamento({ ausencias: [DEZ_DIAS], periodos })
  // The case comes last in the spread, so it can replace the default month of May.
  expect(efeitoDaEscalaZeradaNoSalario({ competencia: '2026-05', periodos, fatos, ...mes })).toMatchObject(efeito)
})
