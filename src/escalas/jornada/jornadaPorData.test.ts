/*
 * Checks that a change of jornada leaves earlier days as they were: which jornada holds on a day,
 * what history a change records, how the change is worded, and which legal limits apply by date.
 */
import { expect, test } from 'vitest'
import { divisorDeHorasNaData, excessoDiario, horasSemanaisLegais } from './jornadaLegal'
import { historicoDaJornada, type JornadaComHistorico, jornadaNaData } from './jornadaPorData'
import { efeitoDaTroca, mudancasDeEscalaNoMes } from './trocaDeEscala'

/**
 * The history is out of order and has one unreadable date on purpose: reading it must sort the
 * entries and drop "ontem".
 */
const lotacao: JornadaComHistorico = {
  tipoJornada: '5x2',
  horaEntrada: '08:00',
  horaSaida: '17:00',
  intervaloMin: 60,
  diasFolga: [0, 6],
  jornadasAnteriores: [
    { ate: '2027-03-10', tipoJornada: '6x1' },
    { ate: '2027-01-31', tipoJornada: '12x36' },
    { ate: 'ontem', tipoJornada: '4x2' },
  ],
}

test('uma jornada antiga vale até o último dia dela, sem emprestar campos da de hoje', () => {
  const dias = ['2027-01-31', '2027-02-01', '2027-03-10', '2027-03-11']
  expect(dias.map(dia => jornadaNaData(lotacao, dia).tipoJornada)).toEqual(['12x36', '6x1', '6x1', '5x2'])
  expect(jornadaNaData(lotacao, '2027-03-10').diasFolga).toBeUndefined()
})

// The entry that held on the eve is cut to end there, and later ones go. Changing on 2027-01-20
// ends the 12x36 on the 19th and discards the 6x1; changing on 2027-03-11 adds nothing, as the 6x1
// already ends on the 10th.
test.each([
  ['depois de todas', '2027-04-01', ['12x36 2027-01-31', '6x1 2027-03-10', '5x2 2027-03-31']],
  ['no mesmo dia da última', '2027-03-11', ['12x36 2027-01-31', '6x1 2027-03-10']],
  ['no meio de uma antiga', '2027-01-20', ['12x36 2027-01-19']],
])('mudar %s', (_, dia, historico) => {
  const { jornadasAnteriores } = historicoDaJornada(lotacao, { tipoJornada: '4x3' }, dia)
  expect(jornadasAnteriores?.map(({ tipoJornada, ate }) => `${tipoJornada} ${ate}`)).toEqual(historico)
})

test('a mesma jornada escrita de outro jeito não é mudança', () => {
  // Order of days off, a number given as text, outer spaces and an empty base date are all evened
  // out before comparing.
  const igual = { diasFolga: [6, 0], intervaloMin: '60' as never, horaEntrada: ' 08:00', diaBase: '' }
  expect(historicoDaJornada(lotacao, igual, '2027-04-01')).toEqual({})
  // Null is a real change here, since it clears the 60 minutes; only undefined means the field was
  // not sent.
  expect(historicoDaJornada(lotacao, { intervaloMin: null }, '2027-04-01')).toHaveProperty('jornadasAnteriores')
})

test('a troca por extenso', () => {
  expect(mudancasDeEscalaNoMes(lotacao, '2027-03')).toEqual([
    'Escala mudou em 11/03: antes, 6x1; depois, 5x2 08:00–17:00.',
  ])
  expect(efeitoDaTroca({ antes: {}, depois: lotacao, aPartirDe: '2027-03-15', hoje: '2027-03-15' })).toBe(
    'Os dias de 01/03 a 14/03 continuam sem escala; de 15/03 em diante, 5x2 08:00–17:00 (frequência, espelho, Prévia e vale).',
  )
  // On the eve, 4 March, the 6x1 still held, so the text must name it and not today's 5x2.
  const deAntes = { antes: lotacao, depois: { tipoJornada: '4x3' }, aPartirDe: '2027-03-05', hoje: '2027-03-15' }
  expect(efeitoDaTroca(deAntes)).toMatch(/^Os dias de 01\/03 a 04\/03 continuam 6x1; de 05\/03 em diante, 4x3/)
})

// "2028-01" is not a full date, so it falls back to the first limit, 44 hours.
test.each([
  ['2026-12-15', 44, 220, 0],
  ['2026-12-16', 42, 210, 24],
  ['2027-12-16', 40, 200, 48],
  ['2028-01', 44, 220, 0],
])('a lei em %s', (dia, horas, divisor, excesso) => {
  expect(horasSemanaisLegais(dia)).toBe(horas)
  expect([220, 180, 'x'].map(combinado => divisorDeHorasNaData(combinado, dia))).toEqual([divisor, 180, divisor])
  expect(excessoDiario('5x2', 528, dia).excedeMinPorDia).toBe(excesso)
})
