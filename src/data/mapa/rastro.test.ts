/*
 * Covers the trail from raw readings to what is shown: dropping impossible jumps, summing the
 * distance, finding stops, grouping points and deciding which readings to record. Readings are
 * built from metres east and minutes after a fixed start, so expected results can be written in
 * metres and minutes. The summary and the drawn line both pass through semSaltos first, which is
 * why its rules are also tested alone.
 */
import { expect, test } from 'vitest'
import { minutosParadoDaPosicao } from './posicao'
import {
  deveGravarNoRastro,
  formatarDistancia,
  formatarMinutosDoRastro,
  kmDaTrilha,
  limparTrilha,
  podeTerIdo,
  resumoDoRastro,
  semSaltos,
} from './rastro'

/** Uma leitura de 10 m de erro, a tantos metros para leste do posto e tantos minutos depois das dez. */
const em = (minutos: number) => new Date(Date.parse('2026-03-02T10:00:00Z') + minutos * 60_000).toISOString()
const leitura = (metros: number, minutos: number, resto = {}) => ({
  lat: -22.9,
  lng: -43.2 + metros / 102_550,
  em: em(minutos),
  precisaoM: 10,
  ...resto,
})
/**
 * Undoes the conversion in leitura, so results can be compared in whole metres.
 */
const metrosDe = ({ lng }: { lng: number }) => Math.round((lng + 43.2) * 102_550)

test('o resumo soma o caminho na ordem do tempo e conta só as paradas de cinco minutos ou mais', () => {
  // Out of order on purpose. Sorted, 0 and 30 m form a six-minute stop within 40 m, while 500 and
  // 510 m last only two minutes and are dropped. The 30 m and 10 m steps add no distance, being
  // under 25 + 10 + 10 = 45 m; the two 500 m legs do.
  const trilha = [leitura(500, 14), leitura(0, 0), leitura(30, 6), leitura(1000, 17), leitura(510, 16)]
  const resumo = resumoDoRastro(trilha)
  expect(resumo).toMatchObject({ pontos: 5, inicioISO: em(0), fimISO: em(17), duracaoMin: 17 })
  expect(Math.abs(resumo.distanciaM - 1000)).toBeLessThan(3)
  expect(resumo.paradas).toEqual([{ lat: -22.9, lng: -43.2, deISO: em(0), ateISO: em(6), minutos: 6 }])
  expect(resumoDoRastro([])).toMatchObject({ pontos: 0, distanciaM: 0, inicioISO: null, duracaoMin: 0, paradas: [] })
})

// The function gives metres east and north at a given second; the last two numbers bound the
// accepted total, lower end included and upper end excluded.
test.each<[string, number, (segundo: number) => [number, number], number, number]>([
  ['quem ficou sentado doze horas', 12 * 3_600, () => [0, 0], 0, 500],
  [
    'quem deu oito voltas a um quarteirão de 400 m',
    8 * 400,
    s => [64 * Math.cos((s * 2 * Math.PI) / 400), 64 * Math.sin((s * 2 * Math.PI) / 400)],
    2_700,
    3_500,
  ],
  ['quem dirigiu 30 km', 1_800, s => [s * 16.67, 0], 29_800, 30_300],
])('%s não anda mais do que andou', (_, segundos, onde, deM, ateM) => {
  // One reading each 30 s, wobbling up to 15 m on both axes. One in ten claims 600 m of error and
  // sits 280 m off, and good neighbours 30 s away dispense with it. For the seated person two
  // wobbles differ by at most about 42 m, under the 25 + 15 + 15 = 55 m needed to count as
  // movement.
  const trilha = Array.from({ length: Math.floor(segundos / 30) + 1 }, (_lida, i) => {
    const [leste, norte] = onde(i * 30)
    const lida = leitura(leste + 15 * Math.sin(i * 2.3), i / 2, { precisaoM: i % 10 === 5 ? 600 : 15 })
    return { ...lida, lat: lida.lat + (norte + 15 * Math.cos(i * 3.1) + (i % 10 === 5 ? 280 : 0)) / 111_195 }
  })
  const { distanciaM } = resumoDoRastro(trilha)
  expect(distanciaM).toBeGreaterThanOrEqual(deM)
  expect(distanciaM).toBeLessThan(ateM)
})

// Columns are the readings, the metres where line points remain, and the minutes of each stop.
// With 10 m of error the radius is 12 m, so 20 m may be a stray if the next reading returns, but
// 50 m is a new place. In the two-reading jump, the groups around it merge: the mean of 0, 0, 2
// and 2 is 1 m.
test.each([
  ['quem anda deixa um ponto em cada lugar', [leitura(0, 0), leitura(50, 1), leitura(100, 2)], [0, 50, 100], []],
  ['quem fica deixa um só, e a parada', [leitura(0, 0), leitura(6, 5), leitura(0, 9)], [2], [9]],
  ['uma leitura perdida não tira ninguém do lugar', [leitura(0, 0), leitura(20, 1), leitura(4, 2)], [2], [2]],
  ['em velocidade, ela conta', [leitura(0, 0), leitura(20, 1, { velocidadeMs: 9 }), leitura(4, 2)], [0, 20, 4], []],
  [
    'um salto de duas leituras que volta para onde estava some',
    [leitura(0, 0), leitura(0, 1), leitura(22, 2), leitura(23, 3), leitura(2, 4), leitura(2, 5)],
    [1],
    [5],
  ],
  ['sem sinal, em 0,0, não é lugar nenhum', [leitura(0, 0), { lat: 0, lng: 0, em: em(1) }], [0], []],
])('%s', (_, leituras, lugares, minutosParado) => {
  // Reversed input shows that the order of arrival does not matter, since the readings are sorted
  // by time first.
  const { linha, paradas } = limparTrilha(leituras.toReversed())
  expect(linha.map(metrosDe)).toEqual(lugares)
  expect(paradas.map(({ minutos }) => minutos)).toEqual(minutosParado)
})

// Half a minute at 55 m/s gives 1,650 m, plus 100 m of slack and both errors: 1,770 m with 10 m
// each, so 1,740 passes and 1,800 does not. With 50 m each the limit is 1,850 m.
test.each([
  ['200 km/h, e mais cem metros', 1_740, 0.5, 10, true],
  ['mais depressa do que isso', 1_800, 0.5, 10, false],
  ['o erro das duas explica a distância', 1_800, 0.5, 50, true],
  ['com tempo, chega-se a outra cidade', 42_900, 15, 10, true],
])('%s: %i m em %d min', (_, metros, minutos, precisaoM, chega) => {
  const [de, ate] = [leitura(0, 0, { precisaoM }), leitura(metros, minutos, { precisaoM })]
  // Direction makes no difference, and without one of the times the trip cannot be ruled out.
  expect([podeTerIdo(de, ate), podeTerIdo(ate, de), podeTerIdo({ ...de, em: undefined }, ate)]).toEqual([
    chega,
    chega,
    true,
  ])
})

// The longest reachable chain wins: three readings at home beat two far away, and a lone first one
// loses to the pair after it. The imprecise reading at minute 4 goes because a good one lies
// within five minutes; the one at minute 6 has none that near and stays.
test.each([
  [
    'a de outro bairro, e de volta',
    [
      [0, 0],
      [0, 1],
      [42_900, 1.5],
      [42_910, 2],
      [0, 2.5],
    ],
    [0, 0, 0],
  ],
  [
    'a primeira, de onde o telefone esteve ontem',
    [
      [42_900, 0],
      [0, 0.5],
      [50, 1],
    ],
    [0, 50],
  ],
  [
    'a imprecisa, se uma boa de há pouco já diz onde a pessoa está',
    [
      [0, 0],
      [800, 4, 700],
      [900, 6, 700],
      [0, 20],
    ],
    [0, 900, 0],
  ],
] as [string, [number, number, number?][], number[]][])('do caminho sai %s', (_, lidas, ficam) => {
  const leituras = lidas.map(([metros, minutos, precisaoM = 26]) => leitura(metros, minutos, { precisaoM }))
  expect(semSaltos(leituras).map(metrosDe)).toEqual(ficam)
})

test('quem foi de avião não perde o dia de antes, nem o de depois', () => {
  // Sixty readings two minutes apart span 118 minutes. The 182 minutes between stays allow only
  // about 600 km at the top speed, so the 2,000 km can't be linked by reach; the second stay joins
  // the first because a chain longer than 40 readings may be continued at a cost of 40.
  const estada = (metros: number, deMin: number) => Array.from({ length: 60 }, (_, i) => leitura(metros, deMin + i * 2))
  const { paradas, pontos } = resumoDoRastro([...estada(0, 0), ...estada(2_000_000, 300)])
  // The 120 counts the readings given, not those kept, so the two stops are what show that neither
  // stay was lost.
  expect([paradas.map(({ minutos }) => minutos), pontos]).toEqual([[118, 118], 120])
})

test('o rastro ganha um ponto quando a pessoa sai do lugar, e de dois em dois minutos enquanto não sai', () => {
  const grava = (metros: number, minutos: number, precisaoM = 10) =>
    deveGravarNoRastro(leitura(0, 0), leitura(metros, minutos, { precisaoM }), em(minutos))
  // In turn: 5 m is within the 12 m radius; 15 m is outside it; 35 m is within the 40 m cap that
  // an 80 m error reaches; and at two minutes a point is due even without movement.
  expect([grava(5, 1), grava(15, 1), grava(35, 1, 80), grava(5, 2)]).toEqual([false, true, false, true])
  expect(deveGravarNoRastro(null, leitura(0, 0), em(0))).toBe(true)
})

test('parado há quanto tempo, na última leitura; andando, zero', () => {
  const posicao = { paradoDesde: em(0), em: em(12) }
  expect(minutosParadoDaPosicao({ ...posicao, parado: true })).toBe(12)
  expect(minutosParadoDaPosicao({ ...posicao, parado: false })).toBe(0)
})

test('distâncias e tempos como se leem', () => {
  // The unit is chosen after rounding, so 999.7 becomes "1 km" rather than "1000 m"; 59.6 minutes
  // likewise turns into an hour.
  expect([850.4, 999.7, 1234].map(formatarDistancia)).toEqual(['850 m', '1 km', '1,2 km'])
  expect([0, 45, 59.6, 125].map(formatarMinutosDoRastro)).toEqual(['0 min', '45 min', '1h00', '2h05'])
  // Out and back adds up to 2 km: kmDaTrilha sums the legs in the order given, without sorting or
  // removing jumps.
  expect(kmDaTrilha([leitura(0, 0), leitura(1000, 1), leitura(0, 2)])).toBeCloseTo(2, 2)
})
