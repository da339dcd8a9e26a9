/*
 * Checks the bank of hours from end to end: the sentence shown for a list of balances, the range
 * of months calculated, and the monthly balance that is left after contracts, holidays, daily-paid
 * work, payroll and days off are taken into account. Most scenarios shrink the contract to a day
 * or a few days, or excuse the other days, so that the expected minutes come from the few punches
 * written in the test. Punches are written as short texts and turned into records by a helper, and
 * a fixed instant in April 2026 decides which month is the last.
 */
import { expect, test } from 'vitest'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { diasDoMes } from '@/data/calendario/dias'
import type { Extra, Lotacao } from '@/escalas/tipos'
import type { SituacaoLancada } from '../tipos'
import { situacaoDoBanco } from './bancoDeHoras'
import { abrirDiarias, reunirDiarias } from './diariasReunidas'
import type { FolhasPagas } from './folhasPagas'
import { batidasDoTexto } from './paraTestes'
import { apurarMeses, saldosDaPessoa } from './saldosMensais'

/**
 * The first value is January, the second February and so on; the fixed zero in the month holds for
 * up to nine values.
 */
const desdeJaneiro = (minutos: number[]) => minutos.map((saldoMin, i) => ({ competencia: `2026-0${i + 1}`, saldoMin }))

// Balances go in newest first, yet the oldest hours are spent first: in [60, 60, -90] the debt
// takes January's 60 and 30 of February's, leaving 0h30 that first expire in 08/2026. January's
// hours are still valid on 10 May and overdue on 1 July. A debt does not eat later credit, so
// [-90, 60] keeps 1h00, while [30, -90] ends 1h00 negative. A NaN counts as nothing.
test.each([
  [[120], '2026-04-30', '2h00 guardados, todos dentro do prazo (banco de horas semestral).'],
  [[120], '2026-05-10', '2h00 vencem até 07/2026 — as primeiras em 07/2026.'],
  [
    [120, 60],
    '2026-07-01',
    '2h00 passaram do prazo de compensação e viraram HORA EXTRA DEVIDA — as mais antigas são de 01/2026',
  ],
  [[60, 60, -90], '2026-07-01', '0h30 vencem até 09/2026 — as primeiras em 08/2026.'],
  [[-90, 60], '2026-03-01', '1h00 guardados'],
  [[30, -90], '2026-03-01', '1h00 de saldo negativo.'],
  [[Number.NaN], '2026-03-01', 'Banco zerado.'],
])('com %j, em %s', (minutos, hoje, frase) =>
  expect(situacaoDoBanco({ saldos: desdeJaneiro(minutos).reverse(), hoje, regime: 'outro' }).frase).toContain(frase),
)

/**
 * Midday UTC is past, but it is still 15 April in Brazil, so April is the unfinished month that
 * closes each list of balances.
 */
const AGORA = new Date('2026-04-15T15:00:00Z')
const SEM_FOLHAS = { meses: [], extras: [] }
const SEM_NADA = { batidas: [], ausencias: [], jornada: {}, opcoes: {} }

// From 2011-01 to 2026-04 there would be 184 months, so the list is cut at 120. An impossible
// month and one still to come both fall back to 12, and 2026-03 gives just March and April.
test.each([
  ['2011-01', 120],
  ['2026-13', 12],
  ['2026-05', 12],
  ['2026-03', 2],
])('desde %s são %i saldos, até o deste mês', (primeiro, quantos) => {
  const meses = apurarMeses({ ...SEM_NADA, primeiro, agora: AGORA })
  expect([meses.length, meses.at(-1)?.mes]).toEqual([quantos, '2026-04'])
})

// From 22:00 to 07:00 there are 540 minutes against a shift of 480, which leaves 60. They belong
// to March, where the shift began; April gets 0 although the exit was punched on its first day.
test('a hora a mais da noite do dia 31 é de março', () => {
  const jornada = { tipoJornada: '6x1', horaEntrada: '22:00', horaSaida: '06:00', intervaloMin: 0 }
  const umaNoite = { ...jornada, admissao: '2026-03-31', desligamento: '2026-03-31' }
  const batidas = batidasDoTexto('E22:00 +S07:00', '2026-03-31')
  const meses = apurarMeses({ ...SEM_NADA, batidas, jornada: umaNoite, primeiro: '2026-03', agora: AGORA })
  expect(meses.map(({ freq }) => freq.saldoMin)).toEqual([60, 0])
})

const DAS_8_AS_16 = { tipoJornada: '6x1', horaEntrada: '08:00', horaSaida: '16:00', intervaloMin: 0 }
/**
 * Ten hours punched on 31 March against a shift of eight: 600 - 480 = 120 minutes, the figure the
 * tests below start from.
 */
const DUAS_HORAS_A_MAIS = {
  escalas: [{ id: 'l', funcionarioId: 'ana', postoId: 'p', status: 'Ativo', ...DAS_8_AS_16 } as Lotacao],
  ocorrencias: [],
  ajustes: [],
  ferias: [],
  calendarios: calendariosDosPostos([], null),
  diarias: new Map(),
  folhas: SEM_FOLHAS,
  pontos: batidasDoTexto('E08:00 S18:00', '2026-03-31').map(batida => ({ ...batida, funcionarioId: 'ana' })),
}
/**
 * The first balance is that of March, the month asked for; April follows it in the list.
 */
const saldoDeMarco = (ficha: object) =>
  saldosDaPessoa(DUAS_HORAS_A_MAIS, { id: 'ana', ...ficha }, '2026-03', AGORA)[0]?.saldoMin

// The contract's 07:00 to 19:00 less the lunch hour makes 11 hours, the same as was punched, hence
// 0. Owing the twelve hours of the 12x36 would give -60.
test('à lotação sem horas devem-se as do contrato, com o almoço fora, e não as doze do nome da escala', () => {
  const funcoes = [{ funcao: 'Vigia', horaInicio: '07:00', horaFim: '19:00' }]
  // The undefined values are deliberate: spread over the assignment, they erase the 08:00 to 16:00
  // it would otherwise keep.
  const plantao = { tipoJornada: '12x36', horaEntrada: undefined, horaSaida: undefined, intervaloMin: undefined }
  const escalas = DUAS_HORAS_A_MAIS.escalas.map(lotacao => ({ ...lotacao, ...plantao }))
  const pontos = batidasDoTexto('E07:00 A12:00 R13:00 S19:00', '2026-03-31')
  const postos = [{ id: 'p', nome: 'Doca', clienteId: 'c', contratoId: 'k' }]
  const contexto = { ...DUAS_HORAS_A_MAIS, escalas, pontos, postos, contratos: [{ id: 'k', funcoes } as never] }
  const ana = { id: 'ana', cargo: 'Vigia', admissao: '2026-03-31', desligamentoEm: '2026-03-31' }
  expect(saldosDaPessoa(contexto, ana, '2026-03', AGORA)[0]?.saldoMin).toBe(0)
})

test('o banco julga os meses de antes da primeira lotação como a folha de cada um, também de quem já batera o ponto noutro', () => {
  const escalas = DUAS_HORAS_A_MAIS.escalas.map(lotacao => ({ ...lotacao, noPostoDesde: '2026-04-10' }))
  const pontos = batidasDoTexto('E08:00 S16:00', '2026-01-31')
  const saldos = saldosDaPessoa({ ...DUAS_HORAS_A_MAIS, escalas, pontos }, { id: 'ana' }, '2026-01', AGORA)
  // Only April owes anything: the assignment starts on the 10th, the 12th is a Sunday, and the
  // 15th is still under way. That leaves the 10th, 11th, 13th and 14th, at 480 minutes each.
  expect(saldos.map(({ saldoMin }) => saldoMin)).toEqual([0, 0, 0, -4 * 8 * 60])
})

// The 06:00 exit on 1 February completes the shift of 31 January, so it is no sign of work in
// February. Taken as one, it would make the days without a post count as absences.
test('a saída, já em fevereiro, da última noite num posto não faz faltar em todo o mês quem não tinha outro', () => {
  const [lotacao] = DUAS_HORAS_A_MAIS.escalas
  const saldos = saldosDaPessoa(
    {
      ...DUAS_HORAS_A_MAIS,
      escalas: [
        {
          ...lotacao!,
          ...{ id: 'de-antes', noPostoDesde: '2025-01-10', horaEntrada: '22:00', horaSaida: '06:00' },
          ...{ status: 'Inativo', alteracaoDaEscala: { porUid: '', porNome: '', em: '', encerradaEm: '2026-01-31' } },
        },
        { ...lotacao!, noPostoDesde: '2026-04-10' },
      ],
      pontos: batidasDoTexto('E22:00 +S06:00', '2026-01-31').map(batida => ({ ...batida, funcionarioId: 'ana' })),
    },
    { id: 'ana' },
    '2026-02',
    AGORA,
  )
  expect(saldos.map(({ saldoMin }) => saldoMin)).toEqual([0, 0, -4 * 8 * 60])
})

// The same punches of 31 March are worth 120 to the contract that covers that day and 0 to the one
// begun on 1 April, even with the old contract listed in contratosAnteriores.
test('as horas do contrato anterior não passam para o de quem foi readmitido', () => {
  const contrato = { admissao: '2026-03-31', desligamentoEm: '2026-03-31', matricula: '1' }
  const readmitida = { admissao: '2026-04-01', contratosAnteriores: [contrato] }
  expect([saldoDeMarco(contrato), saldoDeMarco(readmitida)]).toEqual([120, 0])
})

// With automatic lunch an hour is taken off: 600 - 60 - 480 = 60. The history says the field was
// unset until 31 March, so the second case keeps the full 120 whatever the record says now.
test('quem deixa de bater o almoço em abril fica com as horas de março', () => {
  const ficha = { admissao: '2026-03-31', almocoAutomatico: true }
  const anteriores = [{ campo: 'almocoAutomatico', ate: '2026-03-31', valor: null }]
  expect([saldoDeMarco(ficha), saldoDeMarco({ ...ficha, anteriores })]).toEqual([60, 120])
})

// 20 January is a holiday in the city of Rio but not in São Paulo. The assignment now points to
// São Paulo and its history to Rio until the 31st; judged by the current post, this day without
// punches would be an absence.
test('o feriado do posto de que a pessoa já saiu não vira débito', () => {
  const dia = '2026-01-20'
  const rio = { id: 'rio', uf: 'RJ', municipio: 'Rio de Janeiro' }
  const escala = { id: 'l', funcionarioId: 'ana', postoId: 'sp', status: 'Ativo', tipoJornada: '6x1' } as Lotacao
  const contexto = {
    pontos: [],
    ocorrencias: [],
    ajustes: [],
    ferias: [],
    diarias: new Map(),
    folhas: SEM_FOLHAS,
    escalas: [{ ...escala, anteriores: [{ campo: 'postoId', ate: '2026-01-31', valor: 'rio' }] }],
    calendarios: calendariosDosPostos([rio, { id: 'sp', uf: 'SP', municipio: 'São Paulo' }], null),
  }
  const ana = { id: 'ana', admissao: dia, desligamentoEm: dia }
  expect(saldosDaPessoa(contexto, ana, '2026-01', AGORA)[0]).toEqual({ competencia: '2026-01', saldoMin: 0 })
})

// 5 April is a Sunday, the day off, and the 6th a Monday with 480 minutes due. In the fourth case
// 540 + 120 = 660 were worked, 180 beyond the shift; the daily-paid period covers only the 120
// after 20:00, so 60 stay. A cancelled one covers nothing and the whole 720 remain.
test.each([
  ['na folga', 'E08:00 S20:00', '2026-04-05', {}, 0],
  ['na folga, com uma hora a mais', 'E08:00 S21:00', '2026-04-05', {}, 60],
  ['depois da jornada', 'E08:00 S16:00 E20:00 S23:00', '2026-04-06', { horario: '20:00–23:00' }, 0],
  [
    'depois da jornada, que passou uma hora',
    'E08:00 S17:00 E20:00 S22:00',
    '2026-04-06',
    { horario: '20:00–23:00' },
    60,
  ],
  ['cancelada', 'E08:00 S20:00', '2026-04-05', { status: 'cancelado' as const }, 720],
])('a cobertura recebida como diária não fica no banco: %s', (_, texto, data, mudanca, saldoMin) => {
  const umDia = { tipoJornada: '6x1', horaEntrada: '08:00', horaSaida: '16:00', intervaloMin: 0 }
  const jornada = { ...umDia, diasFolga: [0], admissao: data, desligamento: data }
  const diaria = { id: 't', funcionarioId: 'ana', data, horario: '08:00–20:00', status: 'a_pagar', ...mudanca } as Extra
  const saldo = saldosDaPessoa(
    {
      escalas: [{ id: 'l', funcionarioId: 'ana', postoId: 'p', status: 'Ativo', ...jornada } as Lotacao],
      ocorrencias: [],
      ajustes: [],
      ferias: [],
      calendarios: calendariosDosPostos([], null),
      pontos: batidasDoTexto(texto, data).map(batida => ({ ...batida, funcionarioId: 'ana' })),
      folhas: SEM_FOLHAS,
      diarias: abrirDiarias(reunirDiarias([diaria])),
    },
    { id: 'ana', admissao: data, desligamentoEm: data },
    '2026-04',
    AGORA,
  )
  expect(saldo).toEqual([{ competencia: '2026-04', saldoMin }])
})

const FECHADO = { id: '2026-01', competencia: '2026-01' }
const lancadas = (competencia: string, quantidadeMinutos: number) => ({
  id: competencia,
  funcionarioId: 'ana',
  competencia,
  horas: [{ id: 'h', quantidadeMinutos }],
})
// Open, January adds up to 8: +120 on the 5th, +480 for the day off worked on the 11th, -120 for
// leaving early, -480 for the absence on the 12th, then +7, -4 and +5. Once paid, only 480 - 120 =
// 360 remains, and 300 minutes entered by hand lower it to 60; 999 stop at 0 instead of going
// negative. Paid up to the 6th, only the 120 of the 5th leave. A reopened month counts as open.
test.each<[string, Partial<FolhasPagas>, [janeiro: number, fevereiro: number]]>([
  ['com o mês aberto', {}, [120 + 480 - 120 - 480 + 7 - 4 + 5, 60]],
  ['com o mês pago', { meses: [FECHADO] }, [480 - 120, 60]],
  [
    'com o mês pago até o dia 6',
    { meses: [{ ...FECHADO, apuradoAte: '2026-01-06' }] },
    [480 - 120 - 480 + 7 - 4 + 5, 60],
  ],
  ['com a folha reaberta', { meses: [{ ...FECHADO, reabertaEm: 'ontem' }] }, [8, 60]],
  ['com horas lançadas no mês pago', { meses: [FECHADO], extras: [lancadas('2026-01', 300)] }, [60, 60]],
  ['com mais do que restava', { meses: [FECHADO], extras: [lancadas('2026-01', 999)] }, [0, 60]],
  ['com horas lançadas num mês aberto', { extras: [lancadas('2026-02', 300)] }, [8, 60]],
])('o que a folha já pagou ou descontou não fica no banco: %s', (_, folhas, esperado) => {
  const dias: [string, string][] = [
    ['2026-01-05', 'E08:00 S18:00'], // duas horas extras
    ['2026-01-06', 'E08:00 S14:00'], // saiu duas horas antes
    ['2026-01-07', 'E08:00 S16:07'], // os minutos que a lei não conta, para um lado e para o outro
    ['2026-01-08', 'E08:04 S16:00'],
    ['2026-01-11', 'E08:00 S16:00'], // a folga trabalhada dentro da jornada
    ['2026-01-18', 'E08:00 S20:05'], // e a que se recebeu como diária, com cinco minutos a mais
    ['2026-02-02', 'E08:00 S17:00'],
  ]
  const jornada = { tipoJornada: '6x1', horaEntrada: '08:00', horaSaida: '16:00', intervaloMin: 0, diasFolga: [0] }
  const trabalhados = new Set(dias.map(([dia]) => dia))
  const [de, ate] = ['2026-01-05', '2026-02-02']
  const diaria: Partial<Extra> = { id: 't', funcionarioId: 'ana', data: '2026-01-18', horario: '08:00–20:00' }
  // The other days without punches are excused and owe nothing. The 12th is left out on purpose,
  // to be the month's one absence.
  const abonados = diasDoMes('2026-01').filter(dia => !trabalhados.has(dia) && dia !== '2026-01-12')
  const contexto = {
    ferias: [],
    ocorrencias: [],
    diarias: abrirDiarias(reunirDiarias([diaria as Extra])),
    folhas: { ...SEM_FOLHAS, ...folhas },
    escalas: [{ id: 'l', funcionarioId: 'ana', postoId: 'p', status: 'Ativo', ...jornada } as Lotacao],
    calendarios: calendariosDosPostos([], null),
    ajustes: abonados.map(data => ({ id: data, funcionarioId: 'ana', data, status: 'abono' as const })),
    pontos: dias.flatMap(([dia, texto]) => batidasDoTexto(texto, dia).map(b => ({ ...b, id: dia + b.id }))),
  }
  const saldos = saldosDaPessoa(contexto, { id: 'ana', admissao: de, desligamentoEm: ate }, '2026-01', AGORA)
  // The list runs on to April, so only January and February are compared.
  expect(saldos.slice(0, 2).map(({ saldoMin }) => saldoMin)).toEqual(esperado)
})

const dada = { por: { uid: 'u', nome: 'Marta', em: '' } }
const folgaEm = (data: string) => ({ ajustes: { [data]: 'folga' as const } })
// Saturday the 4th earns 480 minutes, and only a day off that carries `por` spends them on Monday
// the 6th: 480 - 480 = 0. A swapped day, a day with no schedule and a holiday had no hours to give
// back, so the 480 stay. A day off on 31 March comes before the credit and leaves March at 0, not
// at -480.
test.each<[string, { ajustes?: Record<string, SituacaoLancada>; lotacao?: Partial<Lotacao>; veio?: string }, number]>([
  ['dada na agenda', { lotacao: { diasAjustados: [{ data: '2026-04-06', trabalha: false, ...dada }] } }, 0],
  ['trocada por outro dia', { lotacao: { diasAjustados: [{ data: '2026-04-06', trabalha: false }] } }, 480],
  [
    'dada na agenda a quem afinal veio',
    { lotacao: { diasAjustados: [{ data: '2026-04-06', trabalha: false, ...dada }] }, veio: 'E08:00 S16:00' },
    480,
  ],
  [
    'num dia sem escala',
    { ...folgaEm('2026-04-06'), lotacao: { escalaZerada: [{ id: 'z', inicio: '2026-04-06' }] } },
    480,
  ],
  ['num feriado', { ajustes: { '2026-04-03': 'folga', '2026-04-06': 'abono' } }, 480],
  ['antes das horas, que não ficam a dever-se', { ajustes: { '2026-03-31': 'folga', '2026-04-06': 'abono' } }, 480],
])('do sábado trabalhado sobra no banco, com a folga %s', (_, { ajustes, lotacao, veio = '' }, minutos) => {
  const jornada = { ...DAS_8_AS_16, tipoJornada: '5x2', ...lotacao }
  // The excused days keep the rest of the week from owing hours, and a scenario may replace any of
  // them by using the same date. 3 April is not listed because it is Good Friday.
  const situacoes = { '2026-03-31': 'abono', '2026-04-01': 'abono', '2026-04-02': 'abono', ...ajustes } as const
  const contexto = {
    ...DUAS_HORAS_A_MAIS,
    escalas: DUAS_HORAS_A_MAIS.escalas.map(l => ({ ...l, ...jornada })),
    ajustes: Object.entries(situacoes).map(([data, status]) => ({ id: data, funcionarioId: 'ana', data, status })),
    pontos: [...batidasDoTexto('E08:00 S16:00', '2026-04-04'), ...batidasDoTexto(veio, '2026-04-06')],
  }
  const ana = { id: 'ana', admissao: '2026-03-31', desligamentoEm: '2026-04-06' }
  const saldos = saldosDaPessoa(contexto, ana, '2026-03', AGORA)
  expect(saldos.map(({ saldoMin }) => saldoMin)).toEqual([0, minutos])
})
