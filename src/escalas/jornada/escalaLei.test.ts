/*
 * Checks the verdict on two weekly rests for several schedules, the summary and warning around the
 * effective date, and the count of night minutes.
 */
import { expect, test } from 'vitest'
import { avisoDosRepousos, repousosDaEscala, resumoDosRepousos } from './escalaLei'
import { minutosNoturnos } from './horas'

// The three numbers are the average rests per week, the fewest in seven days running and the
// longest run of work.
test.each([
  ['5x2', [], 'cabe', [2, 2, 5]],
  ['6x1', [], 'descumpre', [1, 1, 6]],
  ['6x1', [0, 3], 'cabe', [2, 2, 3]],
  ['12x36', [], 'cabe', [3.5, 3, 1]],
  ['6x2', [], 'descumpre', [1.75, 1, 6]],
  ['7x7', [], 'depende-da-convencao', [3.5, 0, 7]],
  ['Escala Especial', [], 'sem-dado', [null, null, null]],
  ['5x2', [0, 1, 2, 3, 4, 5, 6], 'sem-dado', [null, null, null]],
  ['Diarista', [], 'fora', [null, null, null]],
])('%s com folgas %j: %s', (tipoJornada, diasFolga, situacao, [repousosPorSemana, menorEmSeteDias, maiorSequencia]) =>
  expect(repousosDaEscala({ tipoJornada, diasFolga })).toMatchObject({
    situacao,
    repousosPorSemana,
    menorEmSeteDias,
    maiorSequencia,
  }),
)

test('o resumo aparece 60 dias antes da lei e conta só as lotações em vigor', () => {
  const de = (funcionarioId: string, tipoJornada: string) => ({ funcionarioId, tipoJornada })
  // Person a has two failing lotações and c is inactive, so three lotações count for two people.
  const lotacoes = [de('a', '5x1'), de('a', '6x1'), de('b', '6x1'), { ...de('c', '6x1'), status: 'Inativo' as const }]
  expect(resumoDosRepousos(lotacoes, '2026-10-16').mostrar).toBe(false)
  expect(resumoDosRepousos(lotacoes, '2026-10-17')).toMatchObject({
    mostrar: true,
    jaValendo: false,
    pessoasQueDescumprem: 2,
    porEscala: [
      { tipo: '6x1', lotacoes: 2 },
      { tipo: '5x1', lotacoes: 1 },
    ],
  })
  expect(avisoDosRepousos(repousosDaEscala(de('a', '6x1')), '2026-12-16')).toMatch(
    /^Desde 16\/12\/2026 .* dá 1 dia de repouso.*cabem: 5x2, 4x2, .*os plantões \(12x36, 24x48, 24x72\)/,
  )
})

// The expected values fit a night from 22:00 to 05:00: starting at 23:45 for 24.5 hours takes 315
// minutes up to 05:00 and 135 more from 22:00 to 00:15, 450 in all.
test.each([
  [19, 12, 420],
  [0, 6, 300],
  [5, 12, 0],
  [23.75, 24.5, 450],
  [23, 30, 780],
])('das %ih, por %i horas: %i minutos de noite', (inicio, horas, minutos) =>
  expect(minutosNoturnos(inicio * 60, horas * 60)).toBe(minutos),
)
