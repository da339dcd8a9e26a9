/*
 * Checks the location seal, the rounded distance and the blocking for readings around a 100 m
 * fence.
 */
import { expect, test } from 'vitest'
import { seloDoGps } from './seloDoGps'

const CERCA = { lat: 0, lng: 0, raioM: 100, bloquearFora: true }
/**
 * Dividing by 111,195 metres per degree of latitude puts the point due north: 130 m is about
 * 0.00117°.
 */
const a = (metros: number, precisaoM = 0) => ({ lat: metros / 111_195, lng: 0, precisaoM })

// Errors of 40 and 60 m fall on either side of the 50 m precision limit. Blocking needs both "Fora
// do Raio" and `bloquearFora`.
test.each([
  ['Sem Cerca', null, null, false, null, false],
  ['Sem Cerca', a(900), { ...CERCA, lat: Number.NaN }, false, null, false],
  ['Sem Sinal GPS', null, CERCA, false, null, false],
  ['GPS Validado', a(130, 40), CERCA, false, 130, false],
  ['GPS Impreciso', a(130, 60), CERCA, false, 130, false],
  ['Em Trânsito', a(130), CERCA, true, 130, false],
  ['Fora do Raio', a(130), { ...CERCA, bloquearFora: false }, false, 130, false],
  ['Fora do Raio', a(900, 20), CERCA, false, 900, true],
  ['Sem Sinal GPS', a(971, 800), CERCA, false, null, false],
  ['Sem Sinal GPS', a(900, 3_000), CERCA, false, null, false],
  ['Sem Sinal GPS', { lat: 0, lng: 0 }, { ...CERCA, lat: 1 }, false, null, false],
])('%s: %j', (selo, posicao, cerca, livre, distanciaM, bloquear) =>
  expect(seloDoGps(posicao, cerca, livre)).toMatchObject({
    selo,
    distanciaM,
    bloquear,
    foraDoLocal: selo === 'Fora do Raio',
  }),
)
