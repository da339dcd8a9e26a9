/*
 * Checks which post a punch is attributed to, one table row per situation. The helpers build Ana's
 * allocations and published shifts around a single Tuesday, and each row adds only what its case
 * needs to an otherwise empty schedule. Together the rows fix the precedence between what was told
 * to the clock, the open shift, the fence and the expected hours.
 */
import { expect, test } from 'vitest'
import type { Lotacao, Turno } from '@/escalas/tipos'
import { escalado, lotado } from '../bater/relogio/paraTestes'
import type { TipoDeBatida } from '../tipos'
import { type BatidaSemPosto, ondeBateu, type QuemBate } from './ondeBateu'

// Uma terça-feira.
const DIA = '2026-11-10'
/**
 * The offset is written out so that the instant does not depend on the time zone of the machine
 * running the tests.
 */
const as = (hora: string) => Date.parse(`${DIA}T${hora}:00-03:00`)
/**
 * The post's id doubles as its name; `campos` comes last so that a case can override anything,
 * such as the days off.
 */
const noPosto = (postoId: string, horaEntrada: string, horaSaida: string, campos: Partial<Lotacao> = {}) =>
  lotado('ana', postoId, { postoNome: postoId, tipoJornada: '5x2', horaEntrada, horaSaida, ...campos })
const publicado = (postoId: string, horario: string, campos: Partial<Turno> = {}) =>
  escalado('ana', DIA, { id: postoId, postoId, horario, origem: 'avulso', ...campos })

/**
 * The distance to the expected time decides between these two: an entry at 12:40 is 280 minutes
 * from 08:00 but 20 from 13:00, hence 'b'; an exit at 12:05 is 5 minutes from 12:00 and 295 from
 * 17:00, hence 'a'.
 */
const MANHA_E_TARDE = [noPosto('a', '08:00', '12:00'), noPosto('b', '13:00', '17:00')]
const SO_A = [noPosto('a', '08:00', '17:00')]
const COBRE_B = [publicado('b', '07:00–19:00')]

// Columns: situation, type, time, who punches, what the punch carries, expected post. The night
// cover from 19:00 loses at 08:00 because the four-hour margin only opens it at 15:00.
test.each<[string, TipoDeBatida, string, Partial<QuemBate>, Partial<BatidaSemPosto>, string | null]>([
  ['a entrada da manhã', 'Entrada', '07:50', { lotacoes: MANHA_E_TARDE }, {}, 'a'],
  ['a da tarde, também a quem chega cedo', 'Entrada', '12:40', { lotacoes: MANHA_E_TARDE }, {}, 'b'],
  ['a saída da manhã, sem a entrada', 'Saída', '12:05', { lotacoes: MANHA_E_TARDE }, {}, 'a'],
  ['a saída de um turno aberto', 'Saída', '17:00', { lotacoes: MANHA_E_TARDE }, { entrada: { postoId: 'a' } }, 'a'],
  [
    'a saída no segundo posto, de quem não a bateu no primeiro',
    'Saída',
    '17:00',
    { lotacoes: MANHA_E_TARDE, estaEm: id => id === 'b' },
    { entrada: { postoId: 'a' } },
    'b',
  ],
  [
    'a saída longe dos dois',
    'Saída',
    '17:00',
    { lotacoes: MANHA_E_TARDE, estaEm: () => false },
    { entrada: { postoId: 'a' } },
    'a',
  ],
  ['a cobertura no lugar do seu dia', 'Entrada', '07:55', { lotacoes: SO_A, turnos: COBRE_B }, {}, 'b'],
  [
    'o seu dia, antes da cobertura da noite',
    'Entrada',
    '08:00',
    { lotacoes: SO_A, turnos: [publicado('b', '19:00–23:00')] },
    {},
    'a',
  ],
  [
    'a cobertura recusada',
    'Entrada',
    '08:00',
    { lotacoes: SO_A, turnos: [publicado('b', '08:00–17:00', { estado: 'recusado' })] },
    {},
    'a',
  ],
  [
    'a folga, no posto de sempre',
    'Entrada',
    '08:00',
    { lotacoes: [noPosto('a', '08:00', '17:00', { diasFolga: [2] })] },
    {},
    'a',
  ],
  ['o posto em cuja cerca está', 'Entrada', '08:00', { lotacoes: MANHA_E_TARDE, estaEm: id => id === 'b' }, {}, 'b'],
  [
    'o relógio que não atende a cobertura',
    'Entrada',
    '08:00',
    { lotacoes: SO_A, turnos: COBRE_B, postos: ['a'] },
    {},
    'a',
  ],
  ['o que disse ao relógio', 'Entrada', '08:00', { lotacoes: SO_A }, { postoCoberto: 'c' }, 'c'],
  [
    'a corrigida de uma cobertura',
    'Entrada',
    '08:00',
    { lotacoes: SO_A },
    {
      noLugarDe: {
        postoId: 'a',
        cobertura: { origem: 'relogio', postoId: 'c', dia: DIA, noLugarDeId: null, noLugarDeNome: null },
      },
    },
    'c',
  ],
  ['quem não tem posto', 'Entrada', '08:00', {}, {}, null],
])('onde se bateu: %s', (_, tipo, hora, quem, batida, esperado) =>
  expect(ondeBateu({ tipo, ms: as(hora), ...batida }, { lotacoes: [], turnos: [], ...quem })).toBe(esperado),
)
