/*
 * Tests the checks made before someone is scheduled: work periods, rest between shifts, absences,
 * return to a post, the legal limits and the weekly-hours summary. Most cases start from one night
 * schedule at post A and add a shift elsewhere, so the expected result follows from the hours.
 * Dates are fixed in January 2027, where the 4th is a Monday, and the functions under test receive
 * their day as an argument, so results do not depend on the clock. Blocks are compared by id and
 * messages by their text.
 */
import { describe, expect, test } from 'vitest'
import type { Ausencia } from '../jornada/ausenciasPorDia'
import { ausenciasParaEscalar, diasAusentes } from './ausencias'
import { conferirTurno, descansoDoTurno, descansosCurtos } from './conflitoDaNoite'
import { conferirVolta } from './diasDeVolta'
import { type LotacaoConferida, periodosDeTrabalho, type TurnoConferido } from './periodosDeTrabalho'
import { type PedidoDaRegua, reguaDaLei } from './reguaDaLei'
import { resumoDaJornadaLegal } from './resumoDaJornadaLegal'

/**
 * Twelve hours on and 36 off, counted from the 4th: the nights start on the 4th, 6th, 8th and so
 * on, and each ends at 07:00 the day after.
 */
const NOITE: LotacaoConferida = {
  postoId: 'A',
  tipoJornada: '12x36',
  diaBase: '2027-01-04',
  horaEntrada: '19:00',
  horaSaida: '07:00',
}
const agenda = { escalas: [NOITE], turnos: [], nomeDoPosto: (id: string) => `Posto ${id}` }
/**
 * A shift at post B for someone who already has the night at A; most conflicts below come from
 * this pair.
 */
const emB = (dataISO: string, horario: string) => ({ ...agenda, postoId: 'B', dataISO, horario })

describe('períodos de trabalho', () => {
  const turno = { data: '2027-01-04', horario: '08:00-20:00', postoId: 'A' }
  // Within the 4th and 5th the schedule yields a single night, the 4th's, so one "jornada" at most
  // can appear. The last row shows that a refused shift has no effect even when it carries a
  // reassignment.
  test.each([
    ['o turno publicado toma o lugar da jornada no posto', turno, ['turno']],
    ['em outro posto, soma-se a ela', { ...turno, postoId: 'B' }, ['turno', 'jornada']],
    ['um remanejo tira a jornada do dia', { ...turno, postoId: 'B', remanejoId: 'r' }, ['turno']],
    ['o recusado não conta', { ...turno, estado: 'recusado' as const, remanejoId: 'r' }, ['jornada']],
  ])('%s', (_, publicado, origens) => {
    const periodos = periodosDeTrabalho({ ...agenda, turnos: [publicado], deISO: '2027-01-04', ateISO: '2027-01-05' })
    expect(periodos.map(({ origem }) => origem)).toEqual(origens)
  })

  test('cada dia tem o horário da jornada que valia nele, e o período pára em 63 dias', () => {
    // The earlier hours apply up to and including the 5th. So the night of the 4th becomes a day
    // shift, 07:00–19:00, and the next work day, the 6th, already uses the current hours.
    const jornadasAnteriores = [{ ...NOITE, ate: '2027-01-05', horaEntrada: '07:00', horaSaida: '19:00' }]
    const escalas = [{ ...NOITE, jornadasAnteriores }]
    const periodos = periodosDeTrabalho({ escalas, turnos: [], deISO: '2027-01-04', ateISO: '2027-12-31' })
    expect(periodos.slice(0, 2).map(({ horario }) => horario)).toEqual(['07:00–19:00', '19:00–07:00'])
    // The range asks for almost a year but stops at 63 days. With work every other day from the
    // first, that makes 32 periods.
    expect(periodos).toHaveLength(32)
  })
})

test('remanejada do posto da manhã, quem também é da tarde noutro não volta a ele no dia em que cobre um terceiro', () => {
  const tarde = { postoId: 'B', tipoJornada: '5x2', horaEntrada: '13:00', horaSaida: '17:00' }
  // The move takes the person out of A, not out of B. Its 08:00–12:00 ends before the afternoon at
  // B begins, so by itself it bars nothing; the cover at D occupies 13:00–17:00, the very hours of
  // B.
  const remanejo = { data: '2027-01-04', horario: '08:00–12:00', postoId: 'C', remanejoId: 'r', remanejadaDe: 'A' }
  const cobertura = { data: '2027-01-04', horario: '13:00–17:00', postoId: 'D' }
  const travas = (...turnos: TurnoConferido[]) =>
    conferirVolta(tarde, '2027-01-04', turnos).bloqueiosDetalhados.map(({ id }) => id)
  expect([travas(remanejo), travas(remanejo, cobertura)]).toEqual([[], ['conflito-da-noite']])
})

// The night of the 4th ends at 07:00 on the 5th and the next starts at 19:00 on the 6th. Starting
// at 18:00 leaves exactly 11 hours, which is enough; leaving at 08:30 on the 6th leaves 10h30,
// which is not. Equal start and end, or a text without hours, give no rest message.
test.each([
  ['08:00–20:00', 'só 1h de descanso (sai de Posto A às 07:00)'],
  ['07:00–12:00', 'emenda: sai de Posto A às 07:00'],
  ['18:00–23:00', undefined],
  ['23:00–08:30', 'só 10h30 até entrar em Posto A (19:00)'],
  ['07:00–07:00', undefined],
  ['sem hora', undefined],
])('descanso de quem sai às 07:00 e pega %s', (horario, texto) =>
  expect(descansoDoTurno(emB('2027-01-05', horario))?.texto).toBe(texto),
)

// The second line is an overlap, not a short rest: on the 6th the shift at B runs from 20:00 to
// 22:00, inside the night at A that began at 19:00. The 23 hours between B on the 5th and A on the
// 6th produce no line.
test('os descansos curtos de um período dizem de onde para onde', () => {
  const turnos = [
    { data: '2027-01-05', horario: '08:00–20:00', postoId: 'B' },
    { data: '2027-01-06', horario: '20:00–22:00', postoId: 'B' },
  ]
  expect(descansosCurtos({ ...agenda, turnos, deISO: '2027-01-04', ateISO: '2027-01-08' }).map(l => l.texto)).toEqual([
    '05/01: só 1h entre Posto A (até 07:00) e Posto B (08:00)',
    '06/01: Posto B (20:00–22:00) cruza com Posto A (19:00–07:00)',
  ])
})

describe('conferir um turno', () => {
  const travas = (turno: Parameters<typeof conferirTurno>[0]) => conferirTurno(turno).bloqueiosDetalhados.map(b => b.id)
  // By default an absence with the status "Atestado" and no motive, which is what someone without
  // access to the reason sees.
  const ausencia = (campos: Partial<Ausencia>): Ausencia => ({
    id: 'o',
    funcionarioId: 'ana',
    data: '2027-01-05',
    status: 'Atestado',
    ...campos,
  })
  // Twelve hours after the night ends and 20 before the next, so the hours raise no block and any
  // id found comes from the absence.
  const LIVRE = emB('2027-01-05', '19:00–23:00')

  test('a madrugada de um plantão da véspera barra outro posto, e não o mesmo', () => {
    // From 06:00 to 07:00 the person would be in two places. At the same post, the next line, that
    // overlap does not bar.
    expect(travas(emB('2027-01-05', '06:00–14:00'))).toEqual(['conflito-da-noite'])
    expect(travas({ ...emB('2027-01-05', '06:00–14:00'), postoId: 'A' })).toEqual([])
    // Without hours there is no way to prove an overlap, so it comes out as a warning instead of a
    // block.
    expect(conferirTurno(emB('2027-01-04', '')).avisos[0]).toMatch(
      /nesse dia ela já trabalha em Posto A \(19:00–07:00\)/,
    )
    // O dia inteiro também apanha a noite, mas a hora de sair não o diz.
    expect(conferirTurno(emB('2027-01-04', '12:00–12:00')).avisos.join()).toMatch(
      'nesse dia ela já trabalha em Posto A',
    )
  })

  // An absence takes the whole day even when pending or lasting two hours; a refused one does not
  // count. The exception is a statutory leave entered in hours, as with the morning in court.
  // Bereavement shares the id of the medical certificate, and a suspension or an unknown motive
  // does not bar.
  test.each<[string, Partial<Ausencia>, string[]]>([
    ['atestado de que não se lê o motivo', {}, ['escalado-em-atestado']],
    ['atestado de vários dias', { data: '2027-01-01', dataFim: '2027-01-05' }, ['escalado-em-atestado']],
    [
      'atestado pendente, de duas horas',
      { aprovacao: 'pendente', horaInicio: '08:00', horaFim: '10:00' },
      ['escalado-em-atestado'],
    ],
    ['atestado recusado', { aprovacao: 'recusada' }, []],
    ['atestado que acabou na véspera', { data: '2027-01-01', dataFim: '2027-01-04' }, []],
    ['dia de férias', { motivo: 'ferias' }, ['escalado-de-ferias']],
    ['luto', { motivo: 'licenca-luto' }, ['escalado-em-atestado']],
    ['manhã na Justiça', { motivo: 'licenca-juizo', horaInicio: '08:00', horaFim: '11:00' }, []],
    ['motivo que não se conhece', { motivo: 'greve' }, []],
    ['suspensão', { motivo: 'Suspensao', status: 'Falta' }, []],
  ])('%s', (_, campos, ids) => expect(travas({ ...LIVRE, ocorrencias: [ausencia(campos)] })).toEqual(ids))

  test('férias barram e saem da soma da semana, menos as canceladas', () => {
    const ferias = { funcionarioId: 'ana', inicio: '2027-01-04', fim: '2027-01-05', status: 'Programada' as const }
    expect(conferirTurno({ ...LIVRE, ferias: [ferias] }).bloqueios[0]).toMatch(
      /^Está de FÉRIAS em 05\/01 \(04\/01 a 05\/01\)/,
    )
    expect(travas({ ...LIVRE, ferias: [{ ...ferias, status: 'Cancelada' }] })).toEqual([])
    // The absence of "bia" must stay out of the days of "ana". The one starting on the 8th covers
    // two days, and both enter the set.
    const ocorrencias = [
      ausencia({ data: '2027-01-08', dataFim: '2027-01-09' }),
      ausencia({ data: '2027-01-12', motivo: 'licenca-casamento' }),
      ausencia({ funcionarioId: 'bia', data: '2027-01-20' }),
    ]
    // The order matters in this comparison: vacation days are added first, then those of the
    // occurrences.
    expect([...diasAusentes('ana', [ferias], ocorrencias)]).toEqual([
      '2027-01-04',
      '2027-01-05',
      '2027-01-08',
      '2027-01-09',
      '2027-01-12',
    ])
    const { ausenciaNoDia } = ausenciasParaEscalar([ferias], ocorrencias)
    // One day for each outcome: vacation, certificate recognised by its status, statutory leave
    // under a generic name, and a free day.
    expect(['05', '08', '12', '13'].map(dia => ausenciaNoDia('ana', `2027-01-${dia}`))).toEqual([
      'férias',
      'atestado',
      'licença',
      null,
    ])
  })
})

const DE_DIA = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
// The columns are the case, what changes in the request, the expected blocks and the number of
// warnings. Against 2027-01-04, a birth on 2009-01-05 is one day short of 18 and one on 2009-01-04
// turns 18 that day. The card expired the day before bars a guard but not a doorman.
test.each<[string, Partial<PedidoDaRegua>, string[], number]>([
  ['17 anos, de dia', { pessoa: { dataNasc: '2009-01-05' } }, [], 0],
  ['17 anos, à noite', { pessoa: { dataNasc: '2009-01-05' }, jornada: NOITE }, ['menor-de-18'], 0],
  ['18 anos hoje, à noite', { pessoa: { dataNasc: '2009-01-04' }, jornada: NOITE }, [], 0],
  ['17 anos, vigilante', { pessoa: { dataNasc: '2009-01-05', cargo: 'Vigilante' } }, ['menor-de-18'], 0],
  [
    'vigilante com a carteira vencida',
    { pessoa: { cargo: 'Vigilante', cnvValidade: '2027-01-03' } },
    ['documento-vencido'],
    0,
  ],
  ['porteiro com a carteira vencida', { pessoa: { cargo: 'Porteiro', cnvValidade: '2027-01-03' } }, [], 0],
  [
    '11 horas por dia, sem domingo e em dois postos',
    { jornada: { ...DE_DIA, horaSaida: '20:00', diasFolga: [1, 2] }, outrosPostos: ['B'] },
    [],
    3,
  ],
])('régua da lei: %s', (_, pedido, travas, avisos) => {
  // The case replaces whole fields of the base request, without merging inside them; that is why
  // the last row spreads DE_DIA to change just the exit and the days off.
  const veredicto = reguaDaLei({ jornada: DE_DIA, pessoa: null, hojeISO: '2027-01-04', ...pedido })
  expect(veredicto.bloqueiosDetalhados.map(({ id }) => id)).toEqual(travas)
  expect(veredicto.avisos).toHaveLength(avisos)
})

test('o limite que vem é anunciado 60 dias antes', () => {
  // From 08:00 to 17:48, less a one-hour break, is 528 minutes a day, or 44 hours over five days.
  // The limit of 42 hours gives 504 a day, so the excess is 24. The second schedule, at 40 hours,
  // stays under it.
  const lotacoes = [{ ...DE_DIA, horaSaida: '17:48', funcionarioId: 'ana' }, DE_DIA, NOITE]
  // Sixty days after 2026-10-17 is 2026-12-16; the day before is 61 days away, still too early to
  // announce.
  expect(resumoDaJornadaLegal(lotacoes, '2026-10-16').mostrar).toBe(false)
  expect(resumoDaJornadaLegal(lotacoes, '2026-10-17')).toMatchObject({
    mostrar: true,
    jaValendo: false,
    limiteSemanalHoras: 42,
    escalasAcima: 1,
    maiorExcessoMin: 24,
    limiteDiarioMin: 504,
  })
})
