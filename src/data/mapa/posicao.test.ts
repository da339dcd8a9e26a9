/*
 * Exercises the distance formula and the way one new reading changes the marker's position. Most
 * cases start from the same first fix and add a reading some metres to the east, so the outcome
 * depends on distance, precision, speed and the count of readings outside the radius. No state
 * lives between calls: each result is the next call's input.
 */
import { expect, test } from 'vitest'
import { distanciaEmMetros, juntarLeitura, type PosicaoSuavizada } from './posicao'

const POSTO = { lat: -22.9, lng: -43.2 }
/**
 * Metres become degrees of longitude at this latitude, where a degree is about 111 km times the
 * cosine of 22.9°.
 */
const aLeste = (metros: number) => ({ lat: POSTO.lat, lng: POSTO.lng + metros / 102_550 })
/**
 * A first fix comes out with weight 1 and parado false; resting only begins when a second reading
 * confirms the place.
 */
const parada = (resto: Partial<PosicaoSuavizada> = {}) => {
  const primeira = juntarLeitura(null, { ...POSTO, em: '2024-03-01T10:00:00Z', precisaoM: 10 })
  return { ...(primeira as PosicaoSuavizada), ...resto }
}

test('um grau de latitude tem uns 111 km', () =>
  expect(distanciaEmMetros({ lat: 0, lng: 0 }, { lat: 1, lng: 0 })).toBeCloseTo(111_195, -1))

test.each([
  ['sem sinal, em 0,0', { lat: 0, lng: 0 }],
  ['fora do mundo', { lat: 91, lng: 0 }],
  ['sem coordenada', { lat: Number.NaN, lng: 0 }],
])('uma leitura %s não mexe no marcador', (_, leitura) => {
  expect(juntarLeitura(parada(), leitura)).toEqual(parada())
  expect(juntarLeitura(null, leitura)).toBeNull()
})

test('parado, o marcador assenta e guarda desde quando', () => {
  // 8 m is inside the 12 m minimum radius, and equal precisions weigh the same, so the mean lands
  // at 4 m. The rest is dated from the earlier fix.
  const depois = juntarLeitura(parada(), { ...aLeste(8), em: '2024-03-01T10:01:00Z', precisaoM: 10 })
  expect(depois).toMatchObject({ parado: true, paradoDesde: '2024-03-01T10:00:00Z', peso: 2 })
  expect(distanciaEmMetros(POSTO, depois as PosicaoSuavizada)).toBeCloseTo(4, 0)
})

// 18 m falls between the 12 m radius and its double, 24 m: one such reading only raises
// foraSeguidas, and the second in a row restarts the position there.
test('uma leitura perdida não arrasta o marcador; a segunda seguida o leva', () => {
  const leitura = { ...aLeste(18), em: '2024-03-01T10:01:00Z', precisaoM: 10 }
  const primeira = juntarLeitura(parada(), leitura)
  expect(primeira).toMatchObject(POSTO)
  expect(juntarLeitura({ ...parada(), foraSeguidas: 1 }, leitura)).toMatchObject(aLeste(18))
})

test('em velocidade o marcador segue o GPS, mesmo perto', () =>
  expect(juntarLeitura(parada(), { ...aLeste(8), precisaoM: 10, velocidadeMs: 9 })).toMatchObject({
    ...aLeste(8),
    parado: false,
  }))

// A numeric peso marks the position as already averaged: it replaces the old one, its precision
// rounded and foraSeguidas left out.
test('uma posição que já vem suavizada não é tirada da média de novo', () =>
  expect(juntarLeitura(parada(), { ...aLeste(8), em: 'x', precisaoM: 7.6, peso: 9, foraSeguidas: 3 })).toEqual({
    ...aLeste(8),
    em: 'x',
    precisaoM: 8,
    parado: false,
    peso: 9,
  }))
