/*
 * Checks how one person's days are split between the absences to launch and the days already
 * excused. A table runs the same two consecutive days against different occurrences and manual
 * adjustments, and a separate test covers vacations.
 */
import { expect, test } from 'vitest'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { AjusteDeFrequencia } from '../../tipos'
import { faltasALancar } from './faltasALancar'

const [DIA, SEGUINTE] = ['2026-11-18', '2026-11-19']

// Columns: what the person has, the occurrences, the status of the manual adjustment if there is
// one, and the days still to launch. A record falls on the first day, so the second stays to
// launch unless `dataFim` reaches it.
test.each<[string, Partial<Ocorrencia>[], AjusteDeFrequencia['status'] | null, string[]]>([
  ['não tem nada', [], null, [DIA, SEGUINTE]],
  ['tem um atestado aceito', [{ status: 'Atestado', aprovacao: 'aprovada' }], null, [SEGUINTE]],
  ['tem um de dois dias', [{ status: 'Atestado', dataFim: SEGUINTE }], null, []],
  ['tem um recusado', [{ status: 'Atestado', aprovacao: 'recusada' }], null, [DIA, SEGUINTE]],
  ['foi a uma consulta', [{ status: 'Atestado', horaInicio: '08:00', horaFim: '10:00' }], null, [DIA, SEGUINTE]],
  ['já tem a falta da agenda', [{ status: 'Falta' }], null, [DIA, SEGUINTE]],
  ['tem o dia abonado à mão', [], 'abono', [SEGUINTE]],
  ['tem a presença lançada à mão', [], 'presente', [DIA, SEGUINTE]],
])('a quem %s, as faltas do lote são só as dos dias por abonar', (_, ausencias, lancado, dias) => {
  const dela = { id: 'x', funcionarioId: 'ana', data: DIA }
  const { aLancar, abonadas } = faltasALancar([{ id: 'ana', nome: 'Ana' }], [DIA, SEGUINTE], {
    ocorrencias: new Map([['ana', ausencias.map(uma => ({ ...dela, ...uma }) as Ocorrencia)]]),
    ajustes: new Map([['ana', lancado ? [{ ...dela, status: lancado } as AjusteDeFrequencia] : []]]),
    ferias: new Map(),
  })
  expect(aLancar.flatMap(uma => uma.dias)).toEqual(dias)
  // The two lists must complete each other: with a certificate on the 18th, the 19th is launched
  // and the 18th is excused.
  expect(abonadas.flatMap(uma => uma.dias)).toEqual([DIA, SEGUINTE].filter(dia => !dias.includes(dia)))
})

test('quem está de férias fica de fora das faltas do lote', () => {
  // The vacation ends on the first of the two days and its last day still counts, so just the 19th
  // is left.
  const ferias = { id: 'f', funcionarioId: 'ana', inicio: '2026-11-01', fim: DIA } as Ferias
  const registros = { ocorrencias: new Map(), ajustes: new Map(), ferias: new Map([['ana', [ferias]]]) }
  const { aLancar } = faltasALancar([{ id: 'ana', nome: 'Ana' }], [DIA, SEGUINTE], registros)
  expect(aLancar).toMatchObject([{ dias: [SEGUINTE] }])
})
