/*
 * Checks how schedules are put into words, how a tap moves a day off, how an absence is classified
 * from its text and which days get covered. The dates are fixed in January 2027, where the 4th is
 * a Monday and the 6th a Wednesday, so the results don't depend on the day of the run.
 */
import { expect, test } from 'vitest'
import type { Jornada } from '../tipos'
import { diasACobrir, tipoDaAusencia } from './coberturas'
import { alternarFolga, descricaoDoPadrao, resumoDaEscala } from './textosDaEscala'

const SEGUNDA = '2027-01-04'
const QUARTA = '2027-01-06'

test.each<[Jornada, string, string]>([
  [{ tipoJornada: '12x36', diaBase: '2027-01-03' }, 'Alterna (base 03/01)', 'Dia sim, dia não: próximo plantão amanhã'],
  [{ tipoJornada: '12x36' }, 'SEM DIA-BASE — trabalha todos os dias', 'Falta dizer o dia do plantão: sem isso'],
  [{ tipoJornada: '4x2', diaBase: SEGUNDA }, '(início 04/01)', 'a folga anda na semana: próxima folga sexta, 08/01'],
  [{ tipoJornada: '5x2', diasFolga: [3, 0] }, 'Folga: Dom, Qua', 'Folga quarta e domingo: próxima folga quarta'],
  [{ tipoJornada: '6x1' }, 'Seg a Sáb', 'Folga aos domingos'],
  [{ tipoJornada: 'Escala Especial' }, 'Escala Especial', 'Falta marcar as folgas'],
])('%o por extenso', (jornada, resumo, descricao) => {
  const { regra, proximo } = descricaoDoPadrao(jornada, SEGUNDA)
  expect(resumoDaEscala(jornada)).toContain(resumo)
  expect(`${regra}: ${proximo}`).toContain(descricao)
})

// A new day off goes in last and pushes out the first one at the limit: on 5x2, [0, 6] plus
// Wednesday is cut to [6, 3] and comes back as [3, 6].
test.each([
  ['6x1', [0], [3]],
  ['5x2', [0, 6], [3, 6]],
  ['5x2', [0, 3], [0]],
  ['5x2', [], [3]],
])('tocar numa quarta, no %s com folgas %j', (tipoJornada, diasFolga, depois) =>
  expect(alternarFolga({ tipoJornada, diasFolga }, QUARTA).diasFolga).toEqual(depois),
)

test('o tipo de uma ausência, pelo texto dela', () =>
  expect(['FÉRIAS', 'Licença INSS', 'Compensação', 'Curso', ''].map(texto => tipoDaAusencia(texto))).toEqual([
    'ferias',
    'atestado',
    'folga',
    'outro',
    'falta',
  ]))

// The 4th is a day off in a 12x36 based on the 5th, yet it is covered because the range starts
// there; the shifts of the 5th and 7th follow.
test('cobre-se o primeiro dia e os plantões seguintes, ainda que a escala do coberto esteja zerada', () => {
  const lotacaoDoCoberto = { tipoJornada: '12x36', diaBase: '2027-01-05', escalaZerada: [{ id: 'z', inicio: SEGUNDA }] }
  expect(diasACobrir({ deISO: SEGUNDA, ateISO: '2027-01-08', lotacaoDoCoberto })).toEqual({
    dias: [SEGUNDA, '2027-01-05', '2027-01-07'],
    cortado: false,
  })
  expect(diasACobrir({ deISO: SEGUNDA, ateISO: '2028-01-01' }).cortado).toBe(true)
})
