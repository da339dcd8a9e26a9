/*
 * Checks oQueSeBateAgora against a table of situations at the time clock. Each row turns a short
 * text of punches, a day and an hour into arguments, and the single test body compares the
 * proposed punch and the enabled ones with the row's expectation. The current instant is passed in
 * as a number, so no clock is faked and rows share nothing but constants. Rows come in near pairs,
 * where one hour, one punch or one schedule changes the answer.
 */
import { expect, test } from 'vitest'
import type { Lotacao, Turno } from '@/escalas/tipos'
import { batidasDoTexto } from '../frequencia/paraTestes'
import { escalado, lotado } from './relogio/paraTestes'
import { oQueSeBateAgora } from './turnoDeQuemBate'

/**
 * Consecutive days. Punches are read as SEGUNDA's in every row, so a row set on TERCA is about a
 * shift left open the day before.
 */
const [SEGUNDA, TERCA] = ['2026-11-09', '2026-11-10']
/**
 * Its midpoint is 12:30 and its end less two hours is 15:00. Without an entry, 09:30 allows only
 * Entrada, 13:00 adds Saída but still proposes Entrada, and 15:00 already proposes Saída.
 */
const DAS_8_AS_17 = lotado('ana', 'a', { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' })
const DE_DIA = lotado('ana', 'a', { tipoJornada: '5x2', horaEntrada: '07:00', horaSaida: '19:00' })
/**
 * Works on SEGUNDA and is off on TERCA, so no start lies near 07:05 on TERCA and an open entry can
 * mean a doubled shift. DE_DIA starts again that morning, and there the same open entry means a
 * forgotten exit.
 */
const PLANTAO = lotado('ana', 'a', {
  ...{ tipoJornada: '12x36', diaBase: SEGUNDA, horaEntrada: '07:00', horaSaida: '19:00' },
})
/**
 * Puts a start at 07:00 on the day off, which is enough to turn the 07:05 punch from Saída into
 * Entrada.
 */
const COBRE_NA_FOLGA = escalado('ana', TERCA!, { postoId: 'b', horario: '07:00–19:00', origem: 'avulso' })
/**
 * Begins the minute DE_DIA ends. At 19:00 both are zero minutes away, and the tie goes to the
 * shift that starts.
 */
const A_NOITE = escalado('ana', SEGUNDA!, { postoId: 'b', horario: '19:00–07:00', origem: 'avulso' })
/**
 * Lasts 24 hours, so the open-shift ceiling must stretch to it: E06:55 still counts at 07:00 the
 * next day, 24h05 later, but no longer at 07:40.
 */
const DIA_E_NOITE = escalado('ana', SEGUNDA!, { postoId: 'b', horario: '07:00–07:00', origem: 'avulso' })
/**
 * With E08:00, noon is the end of the first stretch, so Saída is proposed; under DAS_8_AS_17 the
 * same noon proposes Saída Almoço.
 */
const MANHA_E_TARDE = [
  lotado('ana', 'a', { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '12:00' }),
  lotado('ana', 'b', { tipoJornada: '5x2', horaEntrada: '13:00', horaSaida: '17:00' }),
]

// Columns: description, punches, day, hour, assignments, published shifts, proposed punch, enabled
// punches. The order of the last list matters, because a type added by a correction goes to the
// end of the set, as Entrada does after E17:00.
test.each<[string, string, string, string, Lotacao[], Turno[], string, string[]]>([
  ['não bateu a entrada, e sai', '', SEGUNDA!, '17:00', [DAS_8_AS_17], [], 'Saída', ['Entrada', 'Saída']],
  ['vem do médico a meio do dia', '', SEGUNDA!, '13:00', [DAS_8_AS_17], [], 'Entrada', ['Entrada', 'Saída']],
  [
    'sai duas horas mais cedo, sem ter batido a entrada',
    '',
    SEGUNDA!,
    '15:00',
    [DAS_8_AS_17],
    [],
    'Saída',
    ['Entrada', 'Saída'],
  ],
  ['chega atrasado', '', SEGUNDA!, '09:30', [DAS_8_AS_17], [], 'Entrada', ['Entrada']],
  ['sai, e entra logo noutro turno', '', SEGUNDA!, '19:00', [DE_DIA], [A_NOITE], 'Entrada', ['Entrada']],
  ['já saiu', 'E08:00 S16:00', SEGUNDA!, '17:00', [DAS_8_AS_17], [], 'Entrada', ['Entrada']],
  [
    'acaba a manhã num posto, e segue para outro',
    'E08:00',
    SEGUNDA!,
    '12:00',
    MANHA_E_TARDE,
    [],
    'Saída',
    ['Saída Almoço', 'Saída'],
  ],
  ['sai para almoçar', 'E08:00', SEGUNDA!, '12:00', [DAS_8_AS_17], [], 'Saída Almoço', ['Saída Almoço', 'Saída']],
  [
    'não bateu a entrada da tarde',
    'E08:00 S12:00',
    SEGUNDA!,
    '17:00',
    MANHA_E_TARDE,
    [],
    'Saída',
    ['Entrada', 'Saída'],
  ],
  [
    'entrou ao sair, e volta no dia seguinte',
    'E17:00',
    TERCA!,
    '07:55',
    [DAS_8_AS_17],
    [],
    'Entrada',
    ['Saída Almoço', 'Saída', 'Entrada'],
  ],
  ['fica além da hora', 'E08:00', SEGUNDA!, '22:30', [DAS_8_AS_17], [], 'Saída', ['Saída Almoço', 'Saída']],
  ['acaba a noite que cobriu', 'E18:55', TERCA!, '06:55', [DE_DIA], [A_NOITE], 'Saída', ['Saída Almoço', 'Saída']],
  [
    'acaba o dia e a noite que cobriu',
    'E06:55',
    TERCA!,
    '07:00',
    [DE_DIA],
    [DIA_E_NOITE],
    'Saída',
    ['Saída Almoço', 'Saída'],
  ],
  [
    'esqueceu a saída da dobra, e chega ao seu posto',
    'E06:55',
    TERCA!,
    '07:40',
    [DE_DIA],
    [DIA_E_NOITE],
    'Entrada',
    ['Entrada'],
  ],
  [
    'não foi rendido, e ficou até de manhã',
    'E06:55 A12:00 R13:00',
    TERCA!,
    '07:05',
    [PLANTAO],
    [],
    'Saída',
    ['Entrada', 'Saída'],
  ],
  [
    'esqueceu a saída, e cobre na sua folga',
    'E06:55',
    TERCA!,
    '07:05',
    [PLANTAO],
    [COBRE_NA_FOLGA],
    'Entrada',
    ['Entrada'],
  ],
  [
    'esqueceu a saída do que cobriu na véspera, e chega ao seu posto, que não tem horas',
    'E06:55',
    TERCA!,
    '07:05',
    [{ ...PLANTAO, diaBase: TERCA, horaEntrada: '', horaSaida: '' }],
    [{ ...COBRE_NA_FOLGA, data: SEGUNDA! }],
    'Entrada',
    ['Entrada'],
  ],
  ['esqueceu a saída, e volta no dia seguinte', 'E06:55', TERCA!, '06:55', [DE_DIA], [], 'Entrada', ['Entrada']],
  [
    'esqueceu a saída, e vem no sábado',
    'E08:00',
    TERCA!,
    '08:00',
    [{ ...DAS_8_AS_17, diasFolga: [2] }],
    [],
    'Entrada',
    ['Entrada'],
  ],
  [
    'sai para almoçar, num dia que era de folga',
    'E08:00',
    SEGUNDA!,
    '12:00',
    [{ ...DAS_8_AS_17, tipoJornada: '6x1', diasFolga: [1] }],
    [],
    'Saída Almoço',
    ['Saída Almoço', 'Saída'],
  ],
  ['volta do almoço', 'E08:00 A12:00', SEGUNDA!, '13:50', [DAS_8_AS_17], [], 'Retorno Almoço', ['Retorno Almoço']],
  [
    'não bateu a volta do almoço, e sai',
    'E08:00 A12:00',
    SEGUNDA!,
    '17:00',
    [DAS_8_AS_17],
    [],
    'Saída',
    ['Retorno Almoço', 'Saída'],
  ],
  ['não tem horas conhecidas', '', SEGUNDA!, '17:00', [lotado('ana', 'a')], [], 'Entrada', ['Entrada']],
])('o relógio propõe, a quem %s', (_, feitas, dia, hora, lotacoes, turnos, proximo, habilitados) => {
  const batidas = feitas ? batidasDoTexto(feitas, SEGUNDA!) : []
  // The explicit offset keeps the instant the same whatever the time zone of the machine running
  // the tests.
  const turno = oQueSeBateAgora(batidas, { lotacoes, turnos }, Date.parse(`${dia}T${hora}:00-03:00`))
  expect([turno.proximo, ...turno.habilitados]).toEqual([proximo, ...habilitados])
})
