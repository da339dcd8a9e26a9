/*
 * Checks the pure functions behind the route form, with no screen or database. `posto` and
 * `juntar` build the stop lists through `comOPosto` itself, so the ordering cases start from lists
 * the form can produce. The cases of `errosDaRota` compare against the real `hoje()`, hence a
 * first of January as the past and a day in 2999 as the future.
 */
import { expect, test } from 'vitest'
import { lerRotaDeVisita } from '../../visitar/leitura'
import {
  comOPosto,
  copiaDaRota,
  errosDaRota,
  minimoDigitado,
  paradasComMenosKm,
  rotaEmBranco,
  seguinteA,
} from './formularioDaRota'

/**
 * The latitude is fixed, so longitude alone decides which post is nearer.
 */
const posto = (id: string, lng: number) => ({
  id,
  nome: id,
  clienteId: 'c1',
  geo: { lat: -22.9, lng, raioM: 80, bloquearFora: false },
})
const juntar = (...postos: ReturnType<typeof posto>[]) =>
  postos.reduce((paradas, novo) => {
    const resultado = comOPosto(paradas, novo, 'Cliente')
    if ('erro' in resultado) throw new Error(resultado.erro)
    return resultado.paradas
  }, rotaEmBranco('2026-11-10').paradas)

test('só entra na rota um posto com cerca, e uma vez', () => {
  const paradas = juntar(posto('A', -43.2))
  expect(paradas).toEqual([
    {
      postoId: 'A',
      postoNome: 'A',
      clienteId: 'c1',
      clienteNome: 'Cliente',
      lat: -22.9,
      lng: -43.2,
      raioM: 80,
      ordem: 1,
    },
  ])
  expect(comOPosto(paradas, posto('A', -43.2), null)).toEqual({ erro: 'Este posto já está na rota.' })
  expect(comOPosto(paradas, { ...posto('B', 0), geo: null }, null)).toHaveProperty('erro')
})

test('a ordem com menos km vai de cada posto ao vizinho mais próximo', () => {
  // Added as A, C, B. From A at -43.2, B is 0.1 degree away and C 0.2, so B comes second and
  // `ordem` is rewritten to match.
  const resultado = paradasComMenosKm(juntar(posto('A', -43.2), posto('C', -43.0), posto('B', -43.1)))
  expect(resultado).toMatchObject({
    paradas: [
      { postoId: 'A', ordem: 1 },
      { postoId: 'B', ordem: 2 },
      { postoId: 'C', ordem: 3 },
    ],
  })
  expect(paradasComMenosKm(juntar(posto('A', 0), posto('B', 1)))).toEqual({
    erro: 'Com menos de 3 postos não há o que otimizar.',
  })
})

// "2,6" is read as 2.6 and rounds to 3; "dez" is not a number and falls to 1, as zero and
// negatives do.
test.each([
  ['', null],
  ['0', 1],
  ['-5', 1],
  ['dez', 1],
  ['2,6', 3],
  ['15', 15],
])('o tempo mínimo digitado "%s" vale %s', (digitado, minutos) => expect(minimoDigitado(digitado)).toBe(minutos))

test('a cópia é de hoje, e a rota seguinte guarda a pessoa e a hora', () => {
  const copia = copiaDaRota(
    lerRotaDeVisita({ data: '2026-01-01', supervisorId: 'f1', horaInicio: '08:00' }),
    '2026-11-10',
  )
  expect(copia).toMatchObject({ nome: 'Rota (cópia)', data: '2026-11-10' })
  // The three empty objects check only how many obligations there are, because their ids are
  // random.
  expect(seguinteA(copia, '2026-11-11')).toMatchObject({
    nome: '',
    supervisorId: 'f1',
    horaInicio: '08:00',
    data: '2026-11-10',
    paradas: [],
    obrigacoes: [{}, {}, {}],
  })
})

test.each([
  ['nova, de ontem', '2026-01-01', [], null, true],
  ['nova, que se repete', '2026-01-01', [1], null, false],
  ['de sempre, a que se tiraram os dias', '2026-01-01', [], [1], true],
  ['antiga, que só se corrige', '2026-01-01', [], [], false],
  ['nova, de amanhã', '2999-01-01', [], null, false],
])('a rota %s: some do telefone de todos?', (_, data, diasSemana, diasDeAntes, some) => {
  // A null stays null and means a new route, while an empty array is truthy and builds a saved
  // route without weekdays.
  const guardada = diasDeAntes && { ...rotaEmBranco(data), diasSemana: diasDeAntes }
  expect(!!errosDaRota({ ...rotaEmBranco(data), diasSemana }, [], guardada).data).toBe(some)
})
