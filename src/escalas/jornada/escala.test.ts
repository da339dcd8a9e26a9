/*
 * Checks how a schedule's name, base day, declared days off and hours decide which days are worked
 * and how many minutes they hold. Most cases are table rows, so a new rule can usually be pinned
 * with one more line. The dates matter: the expected answers depend on their weekday or on their
 * distance from the base day.
 */
import { expect, test } from 'vitest'
import { cargaDaEscala, escalaSemRegra, folgaPelaEscala, textoDaCarga } from './escala'
import { familiaDaEscala, trabalhaNoCiclo } from './familiaDaEscala'

// Surrounding spaces are forgiven but capitals are not. 12x12 does not fill two days, so it is
// read as days instead of hours.
test.each([
  [' 12x36 ', 'ciclo', [1, 1]],
  ['24x48', 'ciclo', [1, 2]],
  ['5x2', 'semanal', null],
  ['4x2', 'ciclo', [4, 2]],
  ['12x12', 'ciclo', [12, 12]],
  ['Ciclo 2-2-3', 'ciclo', [2, 2, 3]],
  ['ciclo 4-2', 'desconhecida', null],
  ['12X36', 'desconhecida', null],
  ['Freelancer', 'diarista', null],
  ['', 'vazia', null],
])('"%s" é %s', (nome, familia, corridas) => expect(familiaDaEscala(nome)).toMatchObject({ familia, corridas }))

// The day before the base is off and the base itself is worked. 30 February does not exist, so
// there is no base to count from and the answer is null.
test('o ciclo conta para trás e para a frente do dia em que começou', () => {
  const dias = ['2027-01-03', '2027-01-04', '2027-01-05', '2027-01-06']
  expect(dias.map(dia => trabalhaNoCiclo(dia, '12x36', '2027-01-04'))).toEqual([false, true, false, true])
  expect(trabalhaNoCiclo('2027-01-04', '12x36', '2027-02-30')).toBeNull()
})

// 6 June 2026 is a Saturday, the 7th a Sunday and the 8th a Monday. Declaring Wednesday off in a
// 6x1 therefore makes Sunday a work day.
test.each([
  ['folga do tipo', '2026-06-06', { tipoJornada: '5x2' }, true],
  ['folga declarada no lugar da do tipo', '2026-06-07', { tipoJornada: '6x1', diasFolga: [3] }, false],
  [
    'dia mudado à mão',
    '2026-06-07',
    { tipoJornada: '6x1', diasAjustados: [{ data: '2026-06-07', trabalha: true }] },
    false,
  ],
  ['sem saber quando o ciclo começou, todo dia é de trabalho', '2026-06-07', { tipoJornada: '12x36' }, false],
  ['nem os dias marcados são folga num ciclo', '2026-06-07', { tipoJornada: '4x2', diasFolga: [0] }, false],
  [
    'a escala zerada vale mais que o dia mudado',
    '2026-06-08',
    { diasAjustados: [{ data: '2026-06-08', trabalha: true }], escalaZerada: [{ id: 'z', inicio: '2026-06-08' }] },
    true,
  ],
  ['um nome que todo objeto tem', '2026-06-07', { tipoJornada: 'constructor' }, false],
])('%s', (_, dia, jornada, folga) => expect(folgaPelaEscala(dia, jornada)).toBe(folga))

test('plantão sem dia de começo não diz que dias se trabalha', () => {
  expect(escalaSemRegra({ tipoJornada: '12x36' })).toBe(true)
  expect(escalaSemRegra({ tipoJornada: '12x36', diaBase: '2026-01-01' })).toBe(false)
})

// 19:00 to 07:00 is 720 minutes less 60. Equal times mean a full day, not zero, and 24x48 takes
// its 24 hours from the name.
test.each([
  [{ horaEntrada: '19:00', horaSaida: '07:00', intervaloMin: 60 }, 660],
  [{ horaEntrada: '07:00', horaSaida: '07:00', intervaloMin: 0 }, 1440],
  [{ tipoJornada: '24x48' }, 1440],
])('%o dá %i minutos', (lotacao, minutos) => expect(cargaDaEscala(lotacao).minutos).toBe(minutos))

// A blank break counts as undeclared, so the legal one is presumed: 540 - 60 = 480. "7h" is not a
// readable time, and 4x2 carries no load of its own, hence the default eight hours.
test.each([
  [{ horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: '' as never }, '8h de trabalho por dia, presumindo'],
  [{ horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 30 }, '8h30 de trabalho por dia, já sem os 30 min'],
  [{ tipoJornada: '4x2', horaEntrada: '7h' }, 'Sem horário de entrada e saída: contam 8h'],
])('a carga de %o diz de onde veio', (lotacao, texto) => expect(textoDaCarga(cargaDaEscala(lotacao))).toContain(texto))
