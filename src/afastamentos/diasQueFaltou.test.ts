/*
 * Checks which days count as absences for holiday entitlement, combining recorded absences, manual
 * adjustments and days deducted by payroll. The cases cover two rules: a recorded absence counts
 * only on a scheduled working day, and a deducted day stops counting once something explains it.
 * The dates fall in October 2026, and each case overrides only the records it needs.
 */
import { expect, test } from 'vitest'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import type { Lotacao } from '@/escalas/tipos'
import type { AjusteDeFrequencia, Batida } from '@/ponto/tipos'
import { diasQueFaltou } from './diasQueFaltou'
import { saldosDosAquisitivos } from './ferias/lancamento'
import type { Ferias, Ocorrencia } from './tipos'

type Registros = Parameters<typeof diasQueFaltou>[0]

const lotacao = (jornada: Partial<Lotacao>) =>
  ({ id: 'l', funcionarioId: 'ana', postoId: 'p', status: 'Ativo', ...jornada }) as Lotacao
// 5 de outubro de 2026 é segunda-feira.
const NA_SEMANA = lotacao({ tipoJornada: '5x2' })
/**
 * With 5 October as the base day, this schedule works every other day: 5, 7, 9, 11, 13 and so on.
 */
const DIA_SIM = lotacao({ tipoJornada: '12x36', diaBase: '2026-10-05' })

/**
 * Creates one record per day, both ends included, all sharing the first day as their group.
 * Without an end date it covers a single day.
 */
const ausencias = (de: string, ate = de, status = 'Falta') =>
  datasDoPeriodo(de, ate).map((data): Ocorrencia => ({ id: data, funcionarioId: 'ana', data, status, grupoId: de }))
const lancado = (data: string, status: AjusteDeFrequencia['status']): AjusteDeFrequencia => ({
  id: data,
  funcionarioId: 'ana',
  data,
  status,
})
/**
 * 11:00 UTC is 08:00 in Brasília, so the punch falls on the same calendar day in both.
 */
const batida = (data: string, resto: Partial<Batida> = {}): Batida => ({
  id: data,
  funcionarioId: 'ana',
  tipo: 'Entrada',
  data: `${data}T11:00:00.000Z`,
  ...resto,
})

/**
 * Starts from an employee on a weekday schedule with nothing recorded; the spread comes last so
 * that a case can replace any of these values.
 */
const faltas = (registros: Partial<Registros>) =>
  diasQueFaltou({
    ausencias: [],
    ajustes: [],
    ferias: [],
    lotacoes: [NA_SEMANA],
    postos: [],
    config: null,
    descontados: [],
    batidas: [],
    ...registros,
  })

/**
 * Seven weekdays: 5 to 9 October, then 13 and 14. The gap skips the weekend and Monday the 12th, a
 * national holiday in Brazil.
 */
const SETE_DIAS = [...datasDoPeriodo('2026-10-05', '2026-10-09'), '2026-10-13', '2026-10-14']

// Both suspensions cover 6 calendar days with the extra absence, but only 4 working ones. On 12x36
// those are 5, 7, 9 and 13; on 5x2, Friday 16, Monday 19, Tuesday 20 and Friday 23. Four absences
// keep 30 days of holiday, while seven leave 24.
test.each<[string, Partial<Registros>, faltas: number, direito: number]>([
  [
    '12x36, suspenso cinco dias e com outra falta',
    { lotacoes: [DIA_SIM], ausencias: [...ausencias('2026-10-05', '2026-10-09'), ...ausencias('2026-10-13')] },
    4,
    30,
  ],
  [
    '5x2, suspenso de sexta a terça e com outra falta',
    { ausencias: [...ausencias('2026-10-16', '2026-10-20'), ...ausencias('2026-10-23')] },
    4,
    30,
  ],
  ['5x2, sete dias sem bater o ponto, que só a folha descontou', { descontados: SETE_DIAS }, 7, 24],
])('%s: as férias contam as faltas que a folha descontou', (_, registros, quantas, direito) => {
  const dias = faltas(registros)
  expect(dias).toHaveLength(quantas)
  expect(saldosDosAquisitivos('2026-01-05', [], '2027-02-01', dias)[0]?.direito).toBe(direito)
})

// Payroll deducted 5 and 6 October in each case. A medical note, a 'presente' adjustment, holidays
// ending on the 5th or a valid entry punch removes the 5th. A disregarded punch, or an exit with
// no entry that day, removes nothing.
test.each<[string, Partial<Registros>, string[]]>([
  ['o atestado chegou depois', { ausencias: ausencias('2026-10-05', '2026-10-05', 'Atestado') }, ['2026-10-06']],
  ['o DP disse que trabalhou', { ajustes: [lancado('2026-10-05', 'presente')] }, ['2026-10-06']],
  [
    'as férias lançaram-se depois',
    { ferias: [{ id: 'f', inicio: '2026-09-07', fim: '2026-10-05', status: 'Paga' } as Ferias] },
    ['2026-10-06'],
  ],
  ['a batida chegou depois', { batidas: [batida('2026-10-05')] }, ['2026-10-06']],
  [
    'a batida que chegou não conta, e a saída é do turno da véspera',
    {
      batidas: [
        batida('2026-10-05', { desconsiderada: { por: 'x', em: 'x' } }),
        batida('2026-10-06', { tipo: 'Saída' }),
      ],
    },
    ['2026-10-05', '2026-10-06'],
  ],
])('do que a folha descontou, sai o dia que se explicou: %s', (_, registros, dias) =>
  expect(faltas({ descontados: ['2026-10-05', '2026-10-06'], ...registros })).toEqual(dias),
)

// 9 October is a Friday and the 10th a Saturday. The weekday schedule drops the Saturday, but with
// no posting there is no schedule to compare with, so both days count.
test('a falta lançada no dia vale como a outra; sem escala nesse dia, conta todo dia lançado', () => {
  const ajustes = [lancado('2026-10-09', 'falta'), lancado('2026-10-10', 'falta')]
  expect(faltas({ ajustes })).toEqual(['2026-10-09'])
  expect(faltas({ ajustes, lotacoes: [] })).toEqual(['2026-10-09', '2026-10-10'])
})
