/*
 * Checks the date and hour rules behind absences: what counts as a day, how launches form periods,
 * the legal limits, form errors, and when a leave passes to the INSS or ends early. Most records
 * come from two helpers: one builds a bare absence, the other sends a form through the real launch
 * function, so many tests also depend on how launches split into days. Dates are passed in
 * explicitly and nothing here reads a clock. Unless a test says otherwise, a launch starts on
 * 2025-03-03.
 */
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import {
  type Ausencia,
  ausenciasPorDia,
  intervalosDasAusenciasParciais,
  minutosCobertos,
} from '@/escalas/jornada/ausenciasPorDia'
import type { EscalaZerada, PeriodoZerado } from '@/escalas/tipos'
import { afastamentosParaOInss, lancamentoDaPassagem, passadosTardeAoInss } from '../afastamentosParaOInss'
import { lerCid } from '../atestado'
import { agruparAusencias } from './agruparAusencias'
import { atestadoDepoisDaVolta, outroAtestadoDepoisDaVolta } from './atestadoDepoisDaVolta'
import { jaAbonadas } from './jaAbonadas'
import { diasDoLancamento, errosDoLancamento, LANCAMENTO_EM_BRANCO, type Lancamento } from './lancamento'
import { avisoDoLimiteLegal, inicioDosUltimos12Meses, usoDosLimitesLegais } from './limitesLegais'
import { daMaisRecente } from './ordemDaLista'
import { passagensAoInss } from './prazosDosAfastamentos'

/**
 * The id equals the date, so two records on the same day need an id of their own in resto wherever
 * ids matter.
 */
const dia = (data: string, resto: Partial<Ausencia> = {}): Ausencia => ({
  id: data,
  funcionarioId: 'ana',
  data,
  status: 'Atestado',
  ...resto,
})
const form = (resto: Partial<Lancamento>) => ({
  ...LANCAMENTO_EM_BRANCO,
  motivo: 'atestado',
  de: '2025-03-03',
  ...resto,
})
/**
 * Each call stands for one launch. A second launch in the same test takes another grupoId, 'h', or
 * both would merge into one period.
 */
const lancar = (resto: Partial<Lancamento>, grupoId = 'g') =>
  diasDoLancamento(form(resto), { funcionarioId: 'ana', grupoId })

/**
 * Reduces the errors by field to the first message, or null when the form is accepted; the
 * arguments follow the signature of errosDoLancamento.
 */
const primeiroProblema = (...lancamento: Parameters<typeof errosDoLancamento>) =>
  primeiroErro(errosDoLancamento(...lancamento))

// A lone record spreads to its dataFim but stops at 120 days. Inside a group, or when it comes
// from the automatic holidays, the record counts its own day alone. Pending, refused and
// impossible dates such as 30 February add nothing.
test.each<[string, Ausencia[], number]>([
  ['um registro só, até o máximo', [dia('2025-03-01', { dataFim: '2025-12-31' })], 120],
  [
    'um por dia ignora o fim',
    [dia('2025-03-01', { grupoId: 'g', dataFim: '2025-03-09' }), dia('2025-03-02', { grupoId: ' g' })],
    2,
  ],
  ['a das férias fica no seu dia', [dia('2025-03-01', { dataFim: '2025-03-09', origem: 'ferias-automatico' })], 1],
  [
    'pendente, recusada e dia que não existe',
    [dia('2025-03-01', { aprovacao: 'pendente' }), dia('2025-03-02', { aprovacao: 'recusada' }), dia('2025-02-30')],
    0,
  ],
])('dias que contam: %s', (_, ausencias, dias) => expect(ausenciasPorDia(ausencias).size).toBe(dias))

test('horas: passam da meia-noite, não contam duas vezes e cabem na janela', () => {
  const das = (horaInicio: string, horaFim: string, status = 'Atestado') =>
    dia('2025-03-01', { horaInicio, horaFim, status })
  // Minutes run from midnight and go past 1440: 22:00 is 1320, and 06:00 of the next day is 360 +
  // 1440 = 1800. The zero-length range and the Falta are dropped.
  expect(
    intervalosDasAusenciasParciais([das('22:00', '06:00'), das('08:00', '08:00'), das('08:00', '09:00', 'Falta')]),
  ).toEqual([[1320, 1800]])
  // 09:00–11:00 and 08:00–10:00 overlap, so together they cover 180 minutes, not 240. The window
  // from 600 (10:00) keeps 60 of them, and the one ending at 510 (08:30) keeps 30.
  const trechos = intervalosDasAusenciasParciais([das('09:00', '11:00'), das('08:00', '10:00')])
  expect([minutosCobertos(trechos), minutosCobertos(trechos, [600, 1440]), minutosCobertos(trechos, [0, 510])]).toEqual(
    [180, 60, 30],
  )
})

test('os dias de um lançamento fazem um período; sem o motivo, vale a palavra do status', () => {
  const solta = dia('2025-04-01', { status: 'Falta', dataFim: '2025-04-05' })
  // The launch goes in reversed to show that the limits do not depend on input order. The April
  // record comes out first, being newer, and its dataFim is ignored.
  expect(agruparAusencias([...lancar({ ate: '2025-03-05' }).reverse(), solta])).toMatchObject([
    { grupoId: 'solo-2025-04-01', rotulo: 'Falta', ate: '2025-04-01', dias: 1 },
    { grupoId: 'g', rotulo: 'Atestado médico', de: '2025-03-03', ate: '2025-03-05', dias: 3 },
  ])
})

test('entregue o atestado, ninguém espera que se decida a falta desse dia; a dos outros dias, e a dos colegas, sim', () => {
  const espera = (id: string, data: string, funcionarioId = 'ana') =>
    dia(data, { id, funcionarioId, status: 'Falta', aprovacao: 'pendente' })
  const doDia2 = dia('2025-03-02', { id: 'papel' })
  const recusado = dia('2025-03-03', { id: 'sem-valor', aprovacao: 'recusada' })
  // Only the first pending falta has a valid atestado for the same person and day. The second
  // meets a refused one, and the third belongs to a colleague.
  const ausencias = [
    espera('do-dia', '2025-03-02'),
    espera('do-outro', '2025-03-03'),
    espera('do-colega', '2025-03-02', 'rui'),
    doDia2,
    recusado,
  ]
  expect([...jaAbonadas(ausencias)]).toEqual([['do-dia', doDia2]])
})

// Each limit has its own window: per event, in total, per calendar year, or the last 12 months.
// From 31/12 to 02/01 just two days fall in 2025. For 2025-06-10 the 12 months open on 2024-06-11,
// so a donation on 2024-06-10 is outside, and a record already on the launched day is not counted
// twice.
test.each<[string, string, string, string[], string | null]>([
  [
    'licenca-casamento',
    '2025-03-03',
    '2025-03-06',
    [],
    'A lei dá 3 dias para casamento (CLT, art. 473, II); este lançamento tem 4 dias.',
  ],
  ['licenca-casamento', '2025-03-03', '2025-03-05', [], null],
  ['licenca-alistamento-eleitoral', '2025-03-03', '', ['2020-01-02', '2021-01-04'], '2 dias no total'],
  ['licenca-acompanhar-filho', '2024-12-31', '2025-01-02', [], 'com este, são 2 dias em 2025.'],
  ['licenca-doacao-sangue', '2025-06-10', '', ['2024-06-11'], 'são 2 dias nos últimos 12 meses.'],
  ['licenca-doacao-sangue', '2025-06-10', '', ['2024-06-10', '2025-06-10'], null],
  ['desconhecido', '2025-03-03', '2025-06-03', [], null],
])('limite de %s, de %s a %s', (motivo, de, ate, outros, aviso) =>
  expect(
    avisoDoLimiteLegal(
      motivo,
      de,
      ate,
      outros.map(data => dia(data, { motivo })),
    ),
  ).toEqual(aviso && expect.stringContaining(aviso)),
)

test('o uso dos limites só conta o que cai na janela', () => {
  const ausencias = [
    ...['2024-06-10', '2024-06-11', '2025-02-03'].map(data => dia(data, { motivo: 'licenca-exame-preventivo' })),
    ...['2024-12-30', '2025-01-06'].map(data => dia(data, { motivo: 'licenca-acompanhar-filho' })),
  ]
  // In the year, 2025-01-06 counts and 2024-12-30 does not. In the 12 months, 2024-06-10 falls one
  // day short and the other two remain.
  expect(usoDosLimitesLegais(ausencias, '2025-06-10')).toMatchObject([
    { texto: '1 de 1 dia em 2025', esgotado: true },
    { texto: '2 de 3 dias nos últimos 12 meses', esgotado: false },
  ])
  // The window opens the day after the same date a year earlier. 2023 has no 29 February, so that
  // date becomes 1 March and the window opens on the 2nd.
  expect(inicioDosUltimos12Meses('2024-02-29')).toBe('2023-03-02')
})

// From 03/03 to 30/06 there are 120 days, the longest accepted here; one more is refused, while
// maternity leave may go beyond. The existing launch on 2025-01-06 collides with the last case
// alone.
test.each<[Partial<Lancamento>, string | null]>([
  [{ ate: '2025-06-30' }, null],
  [{ ate: '2025-07-01' }, 'São 121 dias'],
  [{ ate: '2025-12-31', motivo: 'licenca', tipoDeLicenca: 'maternidade' }, null],
  [{ de: '2025-02-30' }, 'que exista'],
  [{ ate: '2025-03-02' }, 'antes do primeiro'],
  [{ motivo: 'atestado-horas' }, 'de que horas'],
  [{ motivo: 'licenca' }, 'tipo de licença'],
  [{ de: '2025-01-06' }, 'já está lançada'],
])('o lançamento %j', (campos, problema) =>
  expect(primeiroProblema(form(campos), lancar({ de: '2025-01-06' }))).toEqual(
    problema && expect.stringContaining(problema),
  ),
)

// A CAT from 04/03 is too early for a leave starting on 10/03, but 09/03, the eve, is accepted.
// With an earlier accident leave from 03/03 on record, the same CAT of 04/03 becomes valid.
test('a CAT só é anterior ao atestado na véspera dele, ou se ele prolonga um acidente', () => {
  const segundo = form({ motivo: 'acidente-trabalho', de: '2025-03-10', catEmitidaEm: '2025-03-04' })
  expect(primeiroProblema(segundo, [])).toContain('antes do acidente')
  expect(primeiroProblema({ ...segundo, catEmitidaEm: '2025-03-09' }, [])).toBeNull()
  expect(primeiroProblema(segundo, lancar({ motivo: 'acidente-trabalho', de: '2025-03-03' }))).toBeNull()
})

// Fields hidden by a change of motivo keep their values in the form, so the launch itself has to
// drop them.
test('o que ficou no formulário de outro motivo não vai para o registro', () => {
  const sobras = {
    ate: '2025-03-04',
    catEmitidaEm: '2025-03-04',
    mesmaDoenca: 'sim',
    horaInicio: '08:00',
    horaFim: '09:00',
  } as const
  // Two days make two records, and the CAT goes on the first alone. The hours disappear because
  // this leave takes whole days.
  expect(lancar({ ...sobras, motivo: 'acidente-trabalho' }).map(d => [d.catEmitidaEm, d.horaFim])).toEqual([
    ['2025-03-04', undefined],
    [undefined, undefined],
  ])
  // A partial falta keeps its hours and gives a single record, even though ate still holds the
  // next day.
  expect(
    lancar({ ...sobras, motivo: 'falta', parcial: true }).map(d => [
      d.status,
      d.horaFim,
      d.mesmaDoenca,
      d.catEmitidaEm,
    ]),
  ).toEqual([['Falta', '09:00', undefined, undefined]])
})

// The employer covers 15 days, so the sixteenth is the first of the INSS. From 03/03 that is
// 18/03; with 10 days in March and the same illness in April, it is the sixth of April.
test.each<[string, Ausencia[], string[]]>([
  ['15 dias', lancar({ ate: '2025-03-17' }), []],
  ['16 dias', lancar({ ate: '2025-03-18' }), ['2025-03-18']],
  [
    '10 e mais 6 da mesma doença',
    [...lancar({ ate: '2025-03-12' }), ...lancar({ de: '2025-04-01', ate: '2025-04-06', mesmaDoenca: 'sim' }, 'h')],
    ['2025-04-06'],
  ],
])('o primeiro dia do INSS com %s', (_, ausencias, dias) =>
  expect(afastamentosParaOInss({ ausencias, periodos: [] }).map(linha => linha.primeiroDoInss)).toEqual(dias),
)

// The question appears only while unanswered and when the answer would matter: 10 + 5 days stay
// within 15, 10 + 10 do not. In the cases with an INSS start, the leave of three days runs on into
// a zeroed period from 04/04, so it passes the limit as well.
test.each<['' | 'sim' | 'nao', number, string[], noInssDesde?: string]>([
  ['', 10, ['2025-04-06']],
  ['', 5, []],
  ['nao', 10, []],
  ['sim', 10, []],
  ['', 3, ['2025-04-06'], '2025-04-04'],
  ['nao', 3, [], '2025-04-04'],
])(
  'dez dias em março e, em abril, com a resposta "%s", mais %i: pergunta-se se é a mesma doença',
  (mesmaDoenca, dias, desde, inicio) => {
    const segundo = lancar({ de: '2025-04-01', ate: `2025-04-${String(dias).padStart(2, '0')}`, mesmaDoenca }, 'h')
    const zerados = inicio ? [{ id: 'z', funcionarioId: 'ana', motivo: 'inss-doenca', inicio } as EscalaZerada] : []
    const registros = { ausencias: [...lancar({ ate: '2025-03-12' }), ...segundo], zerados, acompanhamentos: [] }
    const perguntas = passagensAoInss({ ...registros, hoje: '2025-04-02' }).filter(({ frase }) =>
      frase.includes('diga na ficha se é a mesma doença do de 03/03/2025 a 12/03/2025'),
    )
    // The question falls due on the eve of the first INSS day; adding one day gives that first day
    // back.
    expect(perguntas.map(({ venceEm }) => somarDias(venceEm, 1))).toEqual(desde)
  },
)

// Alone, the April leave reaches the INSS on its sixteenth day, 16/04. Joined to the 10 days of
// March it should have done so on 06/04, so a start on 16/04 is late only when the answer is
// 'sim'.
test.each<['' | 'sim' | 'nao', string, string[]]>([
  ['sim', '2025-04-16', ['2025-04-06']],
  ['sim', '2025-04-06', []],
  ['nao', '2025-04-16', []],
  ['', '2025-04-16', []],
])('"%s" à mesma doença, com o INSS desde %s: diz-se se ele já pagava antes', (mesmaDoenca, inicio, desde) => {
  const segundo = lancar({ de: '2025-04-01', ate: '2025-04-30', mesmaDoenca }, 'h')
  const periodos = [{ id: 'z', funcionarioId: 'ana', motivo: 'inss-doenca', inicio } as EscalaZerada]
  const pedido = { ausencias: [...lancar({ ate: '2025-03-12' }), ...segundo], periodos }
  expect(passadosTardeAoInss(pedido).map(({ primeiroDoInss }) => primeiroDoInss)).toEqual(desde)
  expect(passadosTardeAoInss({ ...pedido, desde: '2025-05-01' })).toEqual([])
})

/**
 * The period that follows a leave begun on 03/03: it opens on the sixteenth day, 18/03, and ends
 * on the eve of the April leave used below.
 */
const NO_INSS = {
  id: 'z',
  funcionarioId: 'ana',
  motivo: 'inss-doenca',
  inicio: '2025-03-18',
  fim: '2025-03-31',
} as const
/**
 * Extending means moving the end of the existing period, not opening another: the new fim is the
 * last day of the second leave.
 */
const PROLONGA = { acao: 'encerrar', periodoId: 'z', fim: '2025-04-20' }

// Whether the old period is extended depends on the illness, on a known day of return and on the
// period not being cancelled. An accident after an illness opens a new period, whereas an illness
// after a period granted as an accident extends it.
test.each<[string, Partial<Lancamento>, Partial<PeriodoZerado>, string, object]>([
  ['prolonga o que acaba na véspera', {}, {}, '2025-04-21', PROLONGA],
  ['a doença prolonga o que se concedeu como acidente', {}, { motivo: 'inss-acidente' }, '2025-04-21', PROLONGA],
  [
    'o acidente que se segue a uma doença é outro afastamento',
    { motivo: 'acidente-trabalho' },
    {},
    '2025-04-21',
    { acao: 'zerar', pedido: { inicio: '2025-04-01', motivo: 'inss-acidente', mesmaDoenca: null } },
  ],
  ['sem dia de volta é um segundo período', {}, {}, '', { pedido: { inicio: '2025-04-01', mesmaDoenca: true } }],
  ['o do período cancelado começa do princípio', {}, { canceladoEm: 'x' }, '2025-04-21', { acao: 'zerar' }],
])('passar ao INSS o atestado seguinte: %s', (_, lancado, periodo, volta, acao) => {
  const ausencias = [
    ...lancar({ ate: '2025-03-31' }),
    ...lancar({ de: '2025-04-01', ate: '2025-04-20', ...lancado }, 'h'),
  ]
  // The last passage is the one of the April leave. Only its first action is compared, and only on
  // the fields listed in the case.
  const passagem = afastamentosParaOInss({ ausencias, periodos: [{ ...NO_INSS, ...periodo }] }).at(-1)!
  expect(lancamentoDaPassagem(passagem, volta, 'l')[0]).toMatchObject(acao)
})

// The two functions split the leaves by the day of return. On 25/03 the first leave is still
// running and is cut, while the April one starts later and is left to decide. On 01/04 the leave
// starting that very day counts as another. On 10/04 it is already running, so it is the one to
// cut.
test.each<[string, string | undefined, string | undefined]>([
  ['2025-03-25', '2025-03-31', '2025-04-01'],
  ['2025-04-01', undefined, '2025-04-01'],
  ['2025-04-10', '2025-04-20', undefined],
])('na volta em %s, o atestado que se encurta acaba em %s, e o que fica por decidir começa em %s', (volta, ate, de) => {
  const ausencias = [...lancar({ ate: '2025-03-31' }), ...lancar({ de: '2025-04-01', ate: '2025-04-20' }, 'h')]
  const periodo = { ...NO_INSS, fim: '2025-04-20' }
  expect(atestadoDepoisDaVolta(periodo, volta, ausencias)?.ate).toBe(ate)
  expect(outroAtestadoDepoisDaVolta(periodo, volta, ausencias)?.de).toBe(de)
})

// Spaces and case are tolerated and the dot is added when there is a fourth character. Empty text
// gives null without an error; text that is not a code gives null with one.
test('o CID se lê com ou sem ponto, e em branco não é erro', () =>
  expect([' m545', 'J11', '', 'lombar'].map(texto => lerCid(texto)).map(({ cid, erro }) => [cid, !!erro])).toEqual([
    ['M54.5', false],
    ['J11', false],
    [null, false],
    [null, true],
  ]))

// A record without criadoEm counts as the newest of its day, ahead of those with a time. The date
// still decides first, so 04/03 stays on top.
test('na lista, a que acabou de ser gravada fica acima das outras do dia', () => {
  const criada = (id: string, em?: string) => ({ ...dia('2025-03-03'), id, criadoEm: em }) as Ausencia
  const lista = [
    criada('velha', '2025-03-03T10:00Z'),
    criada('agora'),
    criada('nova', '2025-03-03T11:00Z'),
    dia('2025-03-04'),
  ]
  expect(lista.sort(daMaisRecente).map(({ id }) => id)).toEqual(['2025-03-04', 'agora', 'nova', 'velha'])
})
