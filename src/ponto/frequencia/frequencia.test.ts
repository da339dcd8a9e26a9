/*
 * Pins down how punches, papers, manual entries and schedules become the situation of a day, the
 * balance of a month and the live state of today. The first tables judge a single day through
 * situacaoDo or situacaoDeHoje; the later ones go through apurarMes, and the last through
 * frequenciaDaPessoa, which also picks the lotação, the published shift and the posto. They share
 * a 6x1 schedule from 08:00 to 17:00 with one hour of break, thus 480 minutes a day. Clocks are
 * mostly passed in, because the same punches mean different things before and after a day ends.
 */
import { describe, expect, test } from 'vitest'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Dia } from '@/data/calendario/dias'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import {
  type JornadaDaFrequencia,
  jornadaParaFrequencia,
  toleranciasDoPonto,
} from '@/escalas/jornada/jornadaParaFrequencia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Lotacao } from '@/escalas/tipos'
import type { Batida, SituacaoLancada, TipoDeBatida } from '../tipos'
import { batidasDosTurnos, type OpcoesDaApuracao, situacaoDeHoje, turnosDaCompetencia } from './apurarMes'
import { frequenciaDaPessoa, frequenciaDoMes } from './frequenciaDaPessoa'
import { apurarMes, batidasDoTexto } from './paraTestes'
import { explicacaoDoDebito, rotuloDoDia } from './textos'

/**
 * The position of an hour in bater decides its type, so this order matters and a day takes four
 * hours at most. An empty string skips a punch without shifting the rest: '08:00', '', '', '17:00'
 * gives an Entrada and a Saída.
 */
const TIPOS: TipoDeBatida[] = ['Entrada', 'Saída Almoço', 'Retorno Almoço', 'Saída']
/**
 * Hours are written in local time at -03:00 and stored in UTC, so 23:00 on the 10th becomes 02:00
 * on the 11th. Code that cut the date out of the stored text would put late punches on the wrong
 * day.
 */
const instante = (dia: Dia, hora: string) => new Date(`${dia}T${hora}:00-03:00`).toISOString()
const bater = (dia: Dia, ...horas: string[]): Batida[] =>
  horas.flatMap((hora, i) =>
    hora ? [{ id: `${dia}${i}`, funcionarioId: 'ana', tipo: TIPOS[i]!, data: instante(dia, hora) }] : [],
  )

const calendarios = calendariosDosPostos([], { feriadosExtras: ['2026-03-20'] })
const opcoes: OpcoesDaApuracao = { calendario: calendarios.doPosto(null) }
const jornada: JornadaDaFrequencia = {
  tipoJornada: '6x1',
  horaEntrada: '08:00',
  horaSaida: '17:00',
  intervaloMin: 60,
  admissao: '2026-03-02',
}
const ausencia = (dados: Partial<Ausencia>): Ausencia => ({
  id: 'a',
  funcionarioId: 'ana',
  data: '2026-03-10',
  status: 'Atestado',
  ...dados,
})

// Terça-feira, dia de trabalho; o domingo é 8 e o feriado, 20.
const TERCA = '2026-03-10'
interface Caso {
  dia?: Dia
  horas?: string[]
  ausencias?: Ausencia[]
  jornada?: JornadaDaFrequencia
  lancada?: SituacaoLancada
  agora?: string
}
/**
 * Judges one day out of a whole month, seen by default from noon on the 25th, when the Tuesday is
 * long over. The fields given in jornada replace those of the common schedule one by one, so a
 * case states just what differs.
 */
function situacaoDo({ dia = TERCA, horas = [], ausencias = [], agora, lancada, ...outros }: Caso) {
  // With nothing entered by hand the argument is undefined, which gives an empty Map.
  const lancadas = new Map(lancada && [[dia, lancada]])
  const momento = new Date(agora ?? '2026-03-25T12:00:00-03:00')
  const { dias } = apurarMes({
    mes: '2026-03',
    batidas: bater(dia, ...horas),
    ausencias,
    jornada: { ...jornada, ...outros.jornada },
    opcoes,
    lancadas,
    agora: momento,
  })
  return dias.find(({ data }) => data === dia)?.status
}

// Limits are inclusive: 08:05 is still on time and 08:06 is late; a former schedule still rules on
// its own 'ate' day. A paper excuses the hours it covers, so one from 13:00 leaves the morning as
// an absence, and a refused one excuses nothing. Before the clock was in use punches are not
// judged, yet an absence entered by hand still stands. Of the entries for tomorrow, the 26th, the
// abono already counts and the presence does not.
test.each<[string, Caso, string]>([
  ['no limite da tolerância', { horas: ['08:05'] }, 'presente'],
  ['um minuto depois dela', { horas: ['08:06'] }, 'atraso'],
  [
    'atrasado com atestado de horas',
    { horas: ['08:06'], ausencias: [ausencia({ horaInicio: '07:30', horaFim: '09:00' })] },
    'presente',
  ],
  ['sem batida num dia que passou', {}, 'falta'],
  ['falta e atestado no mesmo dia', { ausencias: [ausencia({}), ausencia({ id: 'b', status: 'Falta' })] }, 'falta'],
  ['atestado recusado', { ausencias: [ausencia({ aprovacao: 'recusada' })] }, 'falta'],
  [
    'no meio de um atestado de vários dias',
    { ausencias: [ausencia({ data: '2026-03-09', dataFim: '2026-03-11' })] },
    'atestado',
  ],
  [
    'no tribunal a jornada inteira',
    { ausencias: [ausencia({ motivo: 'licenca-juizo', horaInicio: '08:30', horaFim: '17:30' })] },
    'atestado',
  ],
  ['no tribunal só à tarde', { ausencias: [ausencia({ horaInicio: '13:00', horaFim: '19:00' })] }, 'falta'],
  ['domingo em casa', { dia: '2026-03-08' }, 'folga'],
  ['domingo trabalhado', { dia: '2026-03-08', horas: ['08:00'] }, 'extra'],
  ['feriado da empresa', { dia: '2026-03-20' }, 'folga'],
  ['antes da admissão', { dia: '2026-03-01', horas: ['08:00'] }, 'neutro'],
  ['antes de usar o relógio', { horas: ['08:00'], jornada: { pontoDesde: '2026-03-11' } }, 'neutro'],
  ['falta lançada antes de usar o relógio', { lancada: 'falta', jornada: { pontoDesde: '2026-03-11' } }, 'falta'],
  [
    'falta da aba Ausências antes de usar o relógio',
    { horas: ['08:00'], ausencias: [ausencia({ status: 'Falta' })], jornada: { pontoDesde: '2026-03-11' } },
    'falta',
  ],
  ['com a escala zerada', { jornada: { escalaZerada: [{ id: 'z', inicio: '2026-03-09' }] } }, 'neutro'],
  ['batida num dia zerado', { horas: ['08:00'], jornada: { escalaZerada: [{ id: 'z', inicio: TERCA }] } }, 'presente'],
  [
    'sábado de quando a escala era 6x1',
    { dia: '2026-03-07', jornada: { tipoJornada: '5x2', jornadasAnteriores: [{ ate: TERCA, tipoJornada: '6x1' }] } },
    'falta',
  ],
  [
    'no horário de antes da troca',
    { horas: ['09:00'], jornada: { jornadasAnteriores: [{ ate: TERCA, tipoJornada: '6x1', horaEntrada: '09:00' }] } },
    'presente',
  ],
  [
    'feriado trabalhado no 4x2',
    { dia: '2026-03-20', horas: ['08:00'], jornada: { tipoJornada: '4x2', diaBase: '2026-03-20' } },
    'extra',
  ],
  ['registrado fora deste relógio', { jornada: { registroExterno: [{ inicio: TERCA, fim: TERCA }] } }, 'externo'],
  ['falta lançada na folga', { dia: '2026-03-08', lancada: 'falta' }, 'folga'],
  ['presença lançada na folga trabalhada', { dia: '2026-03-08', horas: ['08:00'], lancada: 'presente' }, 'extra'],
  ['presença lançada para amanhã', { dia: '2026-03-26', lancada: 'presente' }, 'neutro'],
  ['abono lançado para amanhã', { dia: '2026-03-26', lancada: 'abono' }, 'abono'],
  ['escala desconhecida', { horas: ['08:00'], jornada: { tipoJornada: 'Turnão' } }, 'neutro'],
])('o dia: %s', (_, caso, situacao) => expect(situacaoDo(caso)).toBe(situacao))

// Today is judged while it runs. Four minutes after 08:00 nothing is said, and the delay is
// reported as 0, not 4; seven minutes are a delay; at ten it becomes an absence, the limit
// included.
test.each([
  ['08:04', { status: 'neutro', atrasoMin: 0 }],
  ['08:07', { status: 'atraso', atrasoMin: 7 }],
  ['08:10', { status: 'falta', atrasoMin: 10 }],
])('às %s, sem batida', (hora, situacao) =>
  expect(
    situacaoDeHoje({ batidas: [], ausencias: [], jornada, opcoes, agora: new Date(instante(TERCA, hora)) }),
  ).toEqual(situacao),
)

// The paper moves the starting point of the count to its own end. At 10:59 the person is still
// excused, and at 11:10 ten minutes have passed since 11:00, enough for an absence; counted from
// 08:00, both would be absences.
test.each([
  ['10:59', 'neutro'],
  ['11:10', 'falta'],
])('às %s, com papel até às onze: %s', (hora, status) => {
  const ausencias = [ausencia({ horaInicio: '07:30', horaFim: '11:00' })]
  const agora = new Date(instante(TERCA, hora))
  expect(situacaoDeHoje({ batidas: [], ausencias, jornada, opcoes, agora }).status).toBe(status)
})

// A lone exit proves attendance only for the shift it closes. At 17:10 the 17:00 exit belongs to
// today's 08:00 shift; at 19:20 the 07:00 exit closes last night's, so it says nothing about the
// shift due at 19:00, already twenty minutes behind.
test.each([
  ['17:10', 'S17:00', '08:00', 'presente'],
  ['19:20', 'S07:00', '19:00', 'falta'],
])('às %s, só com %s e entrada às %s', (hora, texto, horaEntrada, status) => {
  const agora = new Date(instante(TERCA, hora))
  const situacao = situacaoDeHoje({
    batidas: batidasDoTexto(texto),
    ausencias: [],
    jornada: { ...jornada, horaEntrada },
    opcoes,
    agora,
  })
  expect(situacao.status).toBe(status)
})

// The tolerance has to stay below the absence limit: with an absence at 3 minutes, the usual 5
// drops to 2, or no minute would be left for a delay. Zero is read in two ways: as an absence
// limit it is ignored, as a tolerance it is kept.
test.each([
  ['a falta em três minutos encurta a tolerância', {}, { minutosParaFalta: 3 }, [2, 3]],
  ['zero na lotação não é um prazo', { minutosParaFalta: 0 }, { minutosParaFalta: 30 }, [5, 10]],
  ['zero de tolerância vale', { toleranciaAtrasoMin: 0 }, {}, [0, 10]],
])('%s', (_, daLotacao, doAmbiente, [toleranciaMin, faltaMin]) =>
  expect(toleranciasDoPonto(daLotacao, doAmbiente)).toEqual({ toleranciaMin, faltaMin }),
)

describe('o mês', () => {
  // Seen from 10:00 on the 5th: the 2nd is complete, the 3rd lacks its exit, the 4th has no punch
  // and the 5th is still running.
  const agora = new Date('2026-03-05T10:00:00-03:00')
  const batidas = [
    ...bater('2026-03-02', '08:00', '12:00', '13:00', '18:00'),
    ...bater('2026-03-03', '08:00', '12:00', '13:00'),
    // Já no almoço: nem as horas desta manhã contam ainda.
    ...bater('2026-03-05', '08:00', '09:30'),
  ]
  // Read by the tests on finished days and on the missing exit; the others work out a month of
  // their own, some under the same name.
  const mes = apurarMes({ mes: '2026-03', batidas, jornada, opcoes, agora })

  test('conta só os dias que acabaram: quem está trabalhando não deve a saída', () => {
    // The 2nd gives 4 + 5 hours, 540 minutes. The load is that of the 2nd, 3rd and 4th, 3 × 480,
    // while the 5th already counts among the present but owes nothing yet. The balance is
    // therefore 540 − 1440 = −900.
    expect(mes).toMatchObject({ presentes: 3, faltas: 1, horasTrabalhadasMin: 540, cargaEsperadaMin: 3 * 480 })
    expect(mes.saldoMin).toBe(540 - 3 * 480)
  })
  // Leaving by an exit and coming back by a second entry opens a new stretch without an exit.
  // While the day lasts that is no missing punch, even at 23:30, more than sixteen hours after the
  // first entry, so the balance stays at 0.
  test.each([
    ['14:00', 'E08:00 S12:00 E13:00'],
    ['23:30', 'E07:00 S12:00 E13:00'],
  ])('nem quem saiu e voltou: às %s ainda não falta nada a %s', (hora, texto) => {
    const agora = new Date(instante(TERCA, hora))
    const mes = apurarMes({ mes: '2026-03', batidas: batidasDoTexto(texto), jornada, opcoes, agora })
    expect([mes.diasComBatidaFaltando, mes.dias[9]!.saldoMin]).toEqual([[], 0])
  })
  test('um dia sem a saída conta zero, e o débito dele aparece à parte', () => {
    // The four hours of that morning are not credited either: the day counts as zero and its whole
    // load, 480 minutes, becomes debt. It is kept apart so that the text can say how much of the
    // month's debt comes from missing punches.
    expect(mes.diasComBatidaFaltando).toEqual([{ data: '2026-03-03', falta: 'saida' }])
    expect(mes.debitoDeBatidaFaltandoMin).toBe(480)
    expect(explicacaoDoDebito(mes, 'outro')).toBe(
      'Um dia está com batida faltando: 03/03 (sem a saída). Esse dia conta 0h, e 8h00 do débito do mês vêm dele. O horário que falta não é presumido.',
    )
  })
  test('bater o ponto num dia de atestado ou de férias só dá crédito do que passa da jornada', () => {
    const { dias, ...somas } = apurarMes({
      mes: '2026-03',
      batidas: [...bater('2026-03-02', '08:00', '', '', '11:00'), ...bater('2026-03-03', '08:00', '', '', '17:00')],
      ausencias: [ausencia({ data: '2026-03-02' })],
      jornada,
      opcoes: { ...opcoes, ferias: [{ inicio: '2026-03-03', fim: '2026-03-22' }] },
      agora,
    })
    // Hours worked are added in full, 180 + 540, but the balance gets just what exceeds the load:
    // 540 − 480 = 60 on the vacation day. The three hours on the day of the atestado neither earn
    // credit nor leave a debt of 300.
    expect(somas).toMatchObject({ horasTrabalhadasMin: 180 + 540, saldoMin: 60 })
    expect(dias.slice(1, 3).map(dia => rotuloDoDia(dia))).toEqual(['Atestado', 'Férias'])
  })
  test('cada dia deve a carga da sua jornada, e a sem horário segue o limite da lei', () => {
    const mudou = { tipoJornada: '5x2', jornadasAnteriores: [{ ate: '2026-12-14', tipoJornada: '6x1' }] }
    const desde = { ...mudou, admissao: '2026-12-14' }
    const dezembro = apurarMes({ mes: '2026-12', jornada: desde, opcoes, agora: new Date('2026-12-17T15:00Z') })
    // At noon on the 17th three days are over, the 14th to the 16th. The 14th is the last of the
    // 6x1, where 44 weekly hours over six days give 440 minutes; over five days they give 528. The
    // three loads differ, so the month has to add them day by day and cannot multiply one of them.
    expect(dezembro.cargaEsperadaMin).toBe(440 + 528 + 504)
  })
  test('a saída do plantão da noite do dia 31 é do mês em que ele começou', () => {
    const plantao = [
      ...bater('2026-03-31', '19:00'),
      { ...bater('2026-04-01', '07:00')[0]!, tipo: 'Saída' as const },
      ...bater('2026-04-02', '19:00'),
    ]
    // March gets the entry on the 31st and the exit on April 1st; April keeps just the entry of
    // the 2nd. Cutting by the date of the punch would leave March without an exit and April with
    // an orphan one.
    const batidasDe = (mes: string) => batidasDosTurnos(turnosDaCompetencia(plantao, mes, jornada))
    expect(batidasDe('2026-03')).toHaveLength(2)
    expect(batidasDe('2026-04')).toHaveLength(1)
  })
})

// In these texts a plus sign marks an hour of the following day. Arriving at 23:57 on the 9th is
// three minutes early for the midnight shift of the 10th; arriving at 00:10 on the 11th is seventy
// minutes late for the 23:00 shift, also of the 10th.
test.each([
  ['00:00', '08:00', 'E23:57 +S08:00', '2026-03-09', 'presente'],
  ['23:00', '07:00', '+E00:10 +S07:00', '2026-03-10', 'atraso'],
])(
  'quem entra perto da meia-noite para a jornada das %s cumpre o dia dela',
  (horaEntrada, horaSaida, texto, dia, status) => {
    const { dias } = apurarMes({
      mes: '2026-03',
      batidas: batidasDoTexto(texto, dia),
      jornada: { tipoJornada: '5x2', horaEntrada, horaSaida, intervaloMin: 0 },
      opcoes,
      agora: new Date('2026-03-12T12:00Z'),
    })
    // Matching a list also checks its length, so the hours must fall on the 10th alone and not be
    // split by midnight.
    expect(dias.filter(({ trabalhadoMin }) => trabalhadoMin)).toMatchObject([{ data: '2026-03-10', status }])
  },
)

// A shift without an entry is dated by the schedule: an exit at 07:00 on the 11th belongs to the
// 19:00 shift of the 10th, and the 11th remains a day off. The day counts as present but lists its
// entry as missing. A disregarded punch proves nothing, so that day is an absence with no punch
// reported as missing.
test.each([
  ['de dia', '08:00', '17:00', 'S17:00', 'presente'],
  ['de noite', '19:00', '07:00', '+S07:00', 'presente'],
  ['de noite, com o jantar batido', '19:00', '07:00', '+A00:30 +R01:30 +S07:00', 'presente'],
  ['de noite, com o jantar antes da meia-noite', '19:00', '07:00', 'A23:30 +R00:30 +S07:00', 'presente'],
  ['só com uma batida desconsiderada', '08:00', '17:00', '', 'falta'],
])('quem só bateu a saída esteve lá: %s', (_, horaEntrada, horaSaida, texto, status) => {
  const escala = { tipoJornada: '12x36', diaBase: TERCA, horaEntrada, horaSaida, admissao: TERCA }
  const anulada = { ...batidasDoTexto('S17:00', TERCA)[0]!, desconsiderada: { por: 'RH', em: '' } }
  const batidas = texto ? batidasDoTexto(texto, TERCA) : [anulada]
  const agora = new Date('2026-03-12T10:00Z')
  const mes = apurarMes({ mes: '2026-03', batidas, jornada: escala, opcoes, agora })
  expect(mes.dias.slice(9, 11).map(dia => dia.status)).toEqual([status, 'folga'])
  expect(mes.diasComBatidaFaltando).toEqual(texto ? [{ data: TERCA, falta: 'entrada' }] : [])
})

// Half a break is a lunch exit with no return in a stretch that was closed. With automatic lunch
// there is nothing to warn about; a second stretch is checked too, as in A19:00 before S22:00; and
// without any exit, as in the last row, the warning is not given.
test.each([
  ['E08:00 A12:00 S17:00', false, true],
  ['E08:00 A12:00 S17:00', true, false],
  ['E08:00 A12:00 R13:00 S17:00 E18:00 A19:00 S22:00', false, true],
  ['E08:00 A12:00 R13:00 S17:00 E18:00 S22:00', false, false],
  ['E08:00 A12:00', false, false],
])(
  'de %s, com o almoço automático em %s, diz que só se bateu metade de um intervalo: %s',
  (texto, almocoAutomatico, diz) => {
    const batidas = batidasDoTexto(texto, TERCA)
    const { diasDeMeioIntervalo } = apurarMes({ mes: '2026-03', batidas, jornada, opcoes: { almocoAutomatico } })
    expect(diasDeMeioIntervalo).toEqual(diz ? [TERCA] : [])
  },
)

// An exit and a new entry make two stretches, each with its own day. Returning at 00:50 or 01:30
// is still within the 19:00 to 07:00 shift, so both keep the day of the first entry, even from
// March 31st into April. Returning at 07:30, once that shift has ended, opens the next day's.
test('quem bate a saída para jantar e volta depois da meia-noite continua no plantão em que entrou', () => {
  const escala = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', diaBase: '2026-03-01' }
  const dias = (texto: string, dia: string) =>
    turnosDaCompetencia(batidasDoTexto(texto, dia), '2026-03', escala).map(turno => turno.dia)
  expect(dias('E19:00 S23:50 +E00:50 +S07:00', '2026-03-31')).toEqual(['2026-03-31', '2026-03-31'])
  expect(dias('E19:00 +S00:30 +E01:30 +S07:00', '2026-03-09')).toEqual(['2026-03-09', '2026-03-09'])
  expect(dias('E19:00 +S07:00 +E07:30 +S12:00', '2026-03-09')).toEqual(['2026-03-09', '2026-03-10'])
  // Saiu para jantar por "Saída" e voltou por "Retorno": o que já se contou na véspera fica como estava.
  expect(dias('E19:00 +S00:30 +R01:30 +S07:00', '2026-03-09')).toEqual(['2026-03-09', '2026-03-10', '2026-03-10'])
})

test('quem foi readmitido tem os dias do contrato anterior julgados como antes', () => {
  const contratosAnteriores = [{ admissao: '2026-01-05', desligamentoEm: '2026-03-05', matricula: '1' }]
  const readmitido = { ...jornada, admissao: '2026-03-20', contratosAnteriores }
  const { dias } = apurarMes({ mes: '2026-03', jornada: readmitido, opcoes })
  // The last day of the old contract, the 5th, still belongs to it, and the 20th already belongs
  // to the new one. The days between, checked at both edges, are outside any contract. Days of the
  // month are 1-based, hence the −1.
  expect([5, 6, 19, 20].map(dia => dias[dia - 1]!.foraDoVinculo)).toEqual([false, true, true, false])
})

// The list mixes two people on purpose: if bia's 07:00 punch leaked into ana's day, ana would not
// be twenty minutes late. Bia has a punch but no schedule, so the answer is null and not an
// absence.
test('de cada pessoa, só o que é dela; sem escala, nada', () => {
  const escala: Lotacao = { id: 'l', funcionarioId: 'ana', postoId: 'p', status: 'Ativo', ...jornada, diaBase: '' }
  const contexto = {
    mes: '2026-03',
    escalas: [escala],
    calendarios,
    pontos: [...bater(TERCA, '08:20'), { ...bater(TERCA, '07:00')[0]!, funcionarioId: 'bia' }],
    ocorrencias: [],
    ajustes: [],
    ferias: [],
  }
  const agora = new Date(instante(TERCA, '09:00'))
  const ana = { id: 'ana', admissao: '2026-03-02', pontoDesde: '2026-03-02' }
  expect(frequenciaDoMes(contexto, ana, agora)?.hoje).toEqual({ status: 'atraso', atrasoMin: 20, horaEntrada: '08:20' })
  expect(frequenciaDoMes(contexto, { ...ana, id: 'bia' }, agora)).toBeNull()
  // A saída desta manhã é do turno de ontem.
  const pontos = batidasDoTexto('E20:00 +S08:40', '2026-03-09')
  expect(frequenciaDoMes({ ...contexto, pontos }, ana, agora)?.hoje.status).toBe('falta')
})

/**
 * Nine hours with no break punched, so 540 minutes against a load of 480.
 */
const INTEIRO = ['08:00', '', '', '17:00']
// A manual entry replaces what the punches say: an abono clears hours and debt, an absence wipes
// 540 worked minutes and leaves −480, and a delay without punches is credited with the full 480.
// Before the clock was valid the hours still show, but the extra 60 do not enter the balance.
test.each<[string, string[], SituacaoLancada | undefined, JornadaDaFrequencia, [horas: number, saldo: number]]>([
  ['abono sobre as batidas', INTEIRO, 'abono', {}, [0, 0]],
  ['falta sobre as batidas', INTEIRO, 'falta', {}, [0, -480]],
  ['atestado sobre um dia sem saída', ['08:00'], 'atestado', {}, [0, 0]],
  ['atraso sem batidas', [], 'atraso', {}, [480, 0]],
  ['batidas de antes de o relógio valer', INTEIRO, undefined, { pontoDesde: '2026-03-11' }, [540, 0]],
])('as horas do dia: %s', (_, horas, lancada, outra, [horasTrabalhadasMin, saldoMin]) => {
  // Admission and dismissal on the same day reduce the month to the Tuesday, so the totals of the
  // month are those of that day.
  const soATerca = { ...jornada, admissao: TERCA, desligamento: TERCA, ...outra }
  const lancadas = new Map(lancada && [[TERCA, lancada]])
  const mes = apurarMes({ mes: '2026-03', batidas: bater(TERCA, ...horas), jornada: soATerca, lancadas })
  expect(mes).toMatchObject({ horasTrabalhadasMin, saldoMin, diasComBatidaFaltando: [] })
})

test('o mês de uma pessoa leva o turno publicado, o almoço automático e o horário do posto', () => {
  const linha = { funcao: 'Porteiro', quantidade: 1, escala: '6x1', horaInicio: '07:00', horaFim: '16:00', horario: '' }
  const dela = { funcionarioId: 'ana', postoId: 'p' }
  const { freq } = frequenciaDaPessoa(
    {
      mes: '2026-03',
      escalas: [{ ...dela, id: 'l', status: 'Ativo', tipoJornada: '6x1' }],
      postos: [{ id: 'p', nome: 'Portaria', clienteId: 'c', previstos: [linha] }],
      turnos: [
        { ...dela, id: 't', data: TERCA, horario: '7:00–16:00', estado: 'publicado' },
        { ...dela, id: 'u', data: '2026-03-11', horario: '07:00–16:00', estado: 'recusado' },
      ],
      pontos: [...bater(TERCA, ...INTEIRO), ...bater('2026-03-11', ...INTEIRO)],
      ajustes: [{ id: 'a', funcionarioId: 'ana', data: '2026-03-12', status: 'presente' }],
      calendarios,
      ocorrencias: [],
      ferias: [],
    },
    { id: 'ana', cargo: 'Porteiro', horaEntrada: '08:00', almocoAutomatico: true, almocoAutomaticoMin: '30' },
  )
  // On the 10th the published 07:00 makes an 08:00 arrival late, and the automatic lunch takes 30
  // from 540. On the 11th the refused shift is ignored, and 08:00 is on time. The 12th has no
  // published shift and shows the hours of the posto.
  expect(freq.dias.slice(9, 12)).toMatchObject([
    { status: 'atraso', trabalhadoMin: 510 },
    { status: 'presente' },
    { horarioDaEscala: { horaEntrada: '07:00', horaSaida: '16:00', rotulo: 'horário do posto (contrato)' } },
  ])
})

test('quem chega do médico mede-se pela hora do turno que se publicou', () => {
  const doMes = {
    mes: '2026-03',
    ausencias: [ausencia({ horaInicio: '13:30', horaFim: '16:00' })],
    jornada,
    opcoes,
    turnosPublicados: new Map([[TERCA, { horario: '14:00–23:00' }]]),
    agora: new Date('2026-03-25T12:00:00-03:00'),
  }
  const chegou = (hora: string) => apurarMes({ ...doMes, batidas: bater(TERCA, hora) }).dias[9]!.status
  // The paper ends at 16:00, two hours into the published 14:00 shift, so the delay is counted
  // from there. Measured by the usual 08:00, a paper starting at 13:30 would excuse nobody.
  expect([chegou('16:00'), chegou('16:10')]).toEqual(['presente', 'atraso'])
})

// Both shifts were published at the old posto, left on the 9th. On the 9th its 07:00 still rules
// and an 08:00 arrival is late; on the 10th that shift is dropped and the schedule's own 08:00
// applies.
test('transferida com data de trás, ninguém se atrasa pelas horas do posto de antes', () => {
  const dela = { funcionarioId: 'ana', horario: '07:00–16:00', estado: 'publicado' as const }
  const anteriores = [{ campo: 'postoId', ate: '2026-03-09', valor: 'antes' }]
  const { freq } = frequenciaDaPessoa(
    {
      mes: '2026-03',
      escalas: [{ ...jornada, id: 'l', funcionarioId: 'ana', postoId: 'p', status: 'Ativo', anteriores }],
      turnos: [
        { ...dela, id: 't', postoId: 'antes', data: '2026-03-09' },
        { ...dela, id: 'u', postoId: 'antes', data: TERCA },
      ],
      pontos: [...bater('2026-03-09', ...INTEIRO), ...bater(TERCA, ...INTEIRO)],
      ajustes: [],
      calendarios,
      ocorrencias: [],
      ferias: [],
    },
    { id: 'ana' },
  )
  expect(freq.dias.slice(8, 10).map(({ status }) => status)).toEqual(['atraso', 'presente'])
})

const DE_ANTES = { id: 'de-antes', criadoEm: new Date('2025-01-10T12:00:00Z') }
const acabouEm = (encerradaEm: string) => ({ status: 'Inativo', alteracaoDaEscala: { encerradaEm } })
// The number is how many absences fall before the 12th. The workdays are the 2nd to the 6th and
// the 9th to the 11th, so 8 is the most. A lotação ended on the 4th accounts for the 2nd and 3rd;
// one that is later known to start on the 10th adds the 10th and 11th, making 4. A first punch on
// the 10th leaves just the 11th, since from then on the person was known to be working.
test.each<[string, Batida[], object[], number]>([
  ['não batia o ponto, como quem é do escritório', [], [{}], 0],
  ['já o batia, e só se registrou tarde', bater('2026-03-10', '08:00', '', '', '17:00'), [{}], 1],
  ['estava noutro sem escala', [], [{ ...DE_ANTES, tipoJornada: '', horaEntrada: '' }, {}], 0],
  ['já tinha outro', [], [DE_ANTES, {}], 8],
  [
    'ficou com uma mudança datada de antes',
    [],
    [{ jornadasAnteriores: [{ ate: '2026-03-05', tipoJornada: '5x2' }] }],
    8,
  ],
  ['no mesmo dia mudou de horário', [], [{ jornadasAnteriores: [{ ate: '2026-03-11', tipoJornada: '5x2' }] }], 0],
  ['também trabalhava por diária', [], [{ ...DE_ANTES, tipoJornada: 'Freelancer' }, {}], 0],
  ['deixara outro em janeiro', [], [{ ...DE_ANTES, ...acabouEm('2026-01-20') }, {}], 0],
  [
    'deixara outro no dia 4, que ainda bateu',
    bater('2026-03-04', '08:00', '', '', '17:00'),
    [{ ...DE_ANTES, ...acabouEm('2026-03-04') }, {}],
    2,
  ],
  [
    'deixara outro no dia 4, e bateu noutro no dia 6',
    bater('2026-03-06', '08:00', '', '', '17:00'),
    [{ ...DE_ANTES, ...acabouEm('2026-03-04') }, {}],
    5,
  ],
  [
    'deixara outro no dia 4, e afinal estava neste desde o dia 10',
    [],
    [
      { ...DE_ANTES, ...acabouEm('2026-03-04') },
      { anteriores: [{ campo: 'postoId', ate: '2026-03-09', valor: 'engano' }] },
    ],
    4,
  ],
  [
    'deixara este em janeiro e outro no dia 4, e voltou a este',
    [],
    [
      { ...DE_ANTES, encerradaEntre: [{ de: '2026-01-20', ate: '2026-03-11' }] },
      { criadoEm: new Date('2026-01-20T12:00:00Z'), ...acabouEm('2026-03-04') },
    ],
    2,
  ],
])('antes de ir para o posto no dia 12, só falta quem se sabia que vinha: quem %s', (_, pontos, lotacoes, faltas) => {
  const noPosto = { ...jornada, funcionarioId: 'ana', status: 'Ativo', tipoJornada: '5x2', diasFolga: [0, 6] }
  const desde12 = { id: 'l', criadoEm: new Date('2026-03-12T12:00:00Z') }
  // Later spreads win: a case that carries DE_ANTES replaces the creation date of the 12th, and
  // one that sets jornadasAnteriores keeps that date.
  const escalas = lotacoes.map(lotacao => ({ ...noPosto, ...desde12, ...lotacao })) as unknown as Lotacao[]
  const { freq } = frequenciaDaPessoa(
    { mes: '2026-03', escalas, calendarios, pontos, ocorrencias: [], ajustes: [], ferias: [] },
    { id: 'ana', admissao: '2024-03-04' },
    new Date('2026-03-25T12:00:00-03:00'),
  )
  expect(freq.dias.filter(({ data, status }) => status === 'falta' && data < '2026-03-12')).toHaveLength(faltas)
  // Whatever came before, the 12th itself is due, so it must be an absence in each case.
  expect(freq.dias.find(({ data }) => data === '2026-03-12')?.status).toBe('falta')
})

test('onde a escala não diz a entrada, cada dia segue a que a ficha tinha nele', () => {
  const lotacao = {
    tipoJornada: '6x1',
    jornadasAnteriores: [
      { ate: '2026-03-04', tipoJornada: '5x2', horaEntrada: '06:00' },
      { ate: '2026-03-12', tipoJornada: '5x2' },
    ],
  }
  // Gives 07:00 up to the 2nd, 08:00 up to the 9th and 09:00 up to the 16th; after that the 10:00
  // of the ficha holds.
  const anteriores = ['2026-03-02', '2026-03-09', '2026-03-16'].map((ate, i) => ({
    campo: 'horaEntrada',
    ate,
    valor: `0${7 + i}:00`,
  }))
  const ficha = { horaEntrada: '10:00', anteriores }
  const jornadaEm = (dia: string) => jornadaNaData(jornadaParaFrequencia(lotacao, ficha), dia)
  // These are the last days of the periods in either history, plus the first day after them all.
  // On the 2nd the schedule's 06:00 beats the 07:00 of the ficha; on the 12th the schedule names
  // no entry, so the 09:00 of the ficha fills it in while the type stays 5x2.
  const dias = ['2026-03-02', '2026-03-04', '2026-03-09', '2026-03-12', '2026-03-16', '2026-03-17']
  expect(dias.map(dia => [jornadaEm(dia).tipoJornada, jornadaEm(dia).horaEntrada])).toEqual([
    ['5x2', '06:00'],
    ['5x2', '06:00'],
    ['5x2', '08:00'],
    ['5x2', '09:00'],
    ['6x1', '09:00'],
    ['6x1', '10:00'],
  ])
})
