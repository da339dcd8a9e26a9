/*
 * Runs the real monthly calculation on small schedules and compares the sentences derived from it.
 * One test covers the days without an assignment, the other a person at two posts whose hours
 * change at only one of them.
 */
import { expect, test } from 'vitest'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Lotacao } from '@/escalas/tipos'
import { frequenciaDaPessoa } from '../frequencia/frequenciaDaPessoa'
import { notasDaEscala } from './notasDaEscala'

/**
 * Defaults come before the spread, so a case can override them. The clock is fixed at 25 March,
 * inside the month under test.
 */
const frequenciaDe = (escalas: Partial<Lotacao>[], ficha: object) =>
  frequenciaDaPessoa(
    {
      mes: '2026-03',
      escalas: escalas.map(
        (lotacao, i) => ({ id: `l${i}`, funcionarioId: 'ana', status: 'Ativo', ...lotacao }) as Lotacao,
      ),
      calendarios: calendariosDosPostos([], null),
      pontos: [],
      ocorrencias: [],
      ajustes: [],
      ferias: [],
    },
    { id: 'ana', ...ficha },
    new Date('2026-03-25T12:00:00-03:00'),
  )

// The gap runs from the first of the month to the eve of `noPostoDesde`, but not before the
// admission or `pontoDesde`. Admitted on the 11th and assigned on the 12th leaves one day, 11/03;
// admitted on the 12th leaves none.
test.each([
  ['já trabalhava na empresa', { admissao: '2024-03-04' }, '2026-03-12', ['Sem lotação de 01/03 a 11/03']],
  ['entrou na véspera', { admissao: '2026-03-11' }, '2026-03-12', ['Sem lotação em 11/03']],
  ['entrou nesse dia', { admissao: '2026-03-12' }, '2026-03-12', []],
  ['só então começou a usar o relógio', { admissao: '2024-03-04', pontoDesde: '2026-03-12' }, '2026-03-12', []],
  ['já lá estava', { admissao: '2024-03-04' }, '2025-01-10', []],
])('a ficha diz em que dias a falta de batidas não é falta: quem %s', (_, ficha, noPostoDesde, notas) => {
  const frequencia = frequenciaDe([{ postoId: 'p', tipoJornada: '5x2', noPostoDesde }], ficha)
  // Other notes are dropped here, so that these cases depend only on the gap.
  const achadas = notasDaEscala(frequencia, '2026-03').filter(nota => nota.startsWith('Sem lotação'))
  expect(achadas).toEqual(notas.map(nota => `${nota}: um dia sem batidas só é falta se alguém a lançar.`))
})

test('de quem está em vários postos, a ficha diz o horário de cada um, e só o que neles mudou', () => {
  const tardes = { tipoJornada: 'Escala Especial', horaSaida: '17:00' }
  const frequencia = frequenciaDe(
    [
      { postoId: 'a', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '12:00' },
      {
        ...{ ...tardes, postoId: 'b', horaEntrada: '13:00', diasFolga: [0, 2, 4, 6] },
        jornadasAnteriores: [{ ...tardes, ate: '2026-03-15', horaEntrada: '14:00', diasFolga: [0, 2, 4, 6] }],
      },
    ],
    { admissao: '2024-03-04' },
  )
  // The old hours hold until 15/03, so the change is dated 16/03. Post `a` did not change, yet its
  // hours are repeated, because each sentence describes the whole day.
  expect(notasDaEscala(frequencia, '2026-03')).toEqual([
    'Escala: 5x2, das 08:00 às 12:00, e Escala Especial, das 14:00 às 17:00.',
    'A partir de 16/03: 5x2, das 08:00 às 12:00, e Escala Especial, das 13:00 às 17:00.',
  ])
})
