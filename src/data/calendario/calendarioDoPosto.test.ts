/*
 * Checks which holidays a posto follows: the place it declares, the fallback when it declares
 * none, and the change of place or closing rule over time. The dated cases share one set of
 * calendars built from three postos, one of which has a past.
 */
import { expect, test } from 'vitest'
import { calendarioDoPosto, calendariosDosPostos, fechaNoFeriado } from './calendarioDoPosto'
import { calendarioDoMes, feriadosDoAno } from './feriados'

/**
 * The state is in lower case on purpose: the expected RJ shows that the fallback is normalised as
 * well.
 */
const PARAMETROS = { localPadrao: { uf: 'rj', municipio: 'Niterói' }, feriadosExtras: ['2024-12-24'] }

// An invalid state discards the whole place: Bauru is not kept beside the default state, and
// Niterói comes with RJ.
test.each([
  [{ uf: 'sp ', municipio: ' Bauru ' }, { uf: 'SP', municipio: 'Bauru' }, 'posto'],
  [{ uf: 'XX', municipio: 'Bauru' }, { uf: 'RJ', municipio: 'Niterói' }, 'ambiente'],
  [null, { uf: 'RJ', municipio: 'Niterói' }, 'ambiente'],
])('o calendário de %o', (posto, local, origemDoLocal) =>
  expect(calendarioDoPosto(posto, PARAMETROS)).toEqual({
    feriadosExtras: ['2024-12-24'],
    feriadosLocais: [],
    local,
    origemDoLocal,
  }),
)

test('sem lugar nenhum, só os feriados nacionais e os da empresa', () =>
  expect(calendarioDoPosto({ fechaNoFeriado: true }, null)).toMatchObject({
    local: null,
    origemDoLocal: 'nenhuma',
    postoFechaNoFeriado: true,
  }))

/**
 * The value held up to and including the day in ate; the next day the following one applies.
 */
const era = (campo: string, ate: string, valor: unknown) => ({ campo, ate, valor })
const RIO = { id: 'rio', uf: 'RJ', municipio: 'Rio de Janeiro' }
const SAO_PAULO = { id: 'sp', uf: 'SP', municipio: 'São Paulo', fechaNoFeriado: true }
/** Era no Rio até 31 de janeiro, e fechava nos feriados até 14 de fevereiro. */
const MUDOU = {
  ...SAO_PAULO,
  id: 'mudou',
  fechaNoFeriado: false,
  anteriores: [
    era('uf', '2026-01-31', 'RJ'),
    era('municipio', '2026-01-31', 'Rio de Janeiro'),
    era('fechaNoFeriado', '2026-02-14', true),
  ],
}
/**
 * With null parameters there is no default place or company holiday to blur the results.
 */
const { doPosto, vivido } = calendariosDosPostos([RIO, SAO_PAULO, MUDOU], null)

// The same expectations serve a person who changes posto, given as a function of the day, and a
// posto that moves, given by its id.
test.each([
  ['quem mudou de posto em fevereiro', (dia: string) => (dia < '2026-02-01' ? 'rio' : 'sp')],
  ['o posto que mudou de lugar em fevereiro', 'mudou'],
])('%s tem em cada dia os feriados do posto de então', (_, posto) => {
  const calendario = vivido(posto)
  // São Sebastião, do Rio; e o aniversário da cidade de São Paulo.
  expect([...calendarioDoMes('2026-01', calendario).feriados]).toEqual(['2026-01-01', '2026-01-20'])
  const doAno = feriadosDoAno(2026, calendario)
  // January 20 is still Rio's. January 25 is São Paulo's but falls before the move, and April 23
  // is Rio's but falls after it; July 9 belongs to the new state.
  expect(['2026-01-20', '2026-01-25', '2026-04-23', '2026-07-09'].map(dia => doAno.has(dia))).toEqual([
    true,
    false,
    false,
    true,
  ])
})

test('o posto fecha nos feriados até o dia em que deixou de fechar', () => {
  // Two neighbouring days on either side of the change, so an error of one day shows up.
  const dias = ['2026-02-14', '2026-02-15']
  expect(dias.map(dia => fechaNoFeriado(vivido('mudou'), dia))).toEqual([true, false])
  expect(dias.map(dia => !!doPosto('mudou', dia).postoFechaNoFeriado)).toEqual([true, false])
  expect(fechaNoFeriado(vivido('sp'), '2026-02-14')).toBe(true)
})

// Compares by identity, not by content: months are kept per calendar object, so an equal copy
// would lose that sharing.
test('o posto que nunca mudou tem um calendário só, para toda a gente dele', () =>
  expect(vivido('rio') === doPosto('rio') && doPosto('rio', '2026-01-20') === doPosto('rio')).toBe(true))
