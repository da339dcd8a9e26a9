/*
 * Pins down how a reading's distance, radius and declared error turn into here, away or doubt, and
 * how a run of such verdicts settles the doubtful ones. The table calls julgarDistancia with the
 * real TOLERANCIAS, so changing a tolerance moves these borders. The later tests go through
 * julgarLugar and then feed hand-made verdicts to oQueSeProvou, where no distance is measured.
 */
import { expect, test } from 'vitest'
import { julgarDistancia, julgarLugar, type OndeEsta, oQueSeProvou, TOLERANCIAS } from './lugar'

// An error above 50 m counts double before anyone is called away: 1,651 − 1,600 = 51, just past
// the 50 m radius, while 971 − 1,600 proves nothing. For a visit the border is radius plus 50: 161
// − 10 = 151 is away.
test.each([
  ['batida', 140, 50, 90, 'aqui'],
  ['batida', 900, 50, 20, 'longe'],
  ['batida', 900, 50, 3_000, 'duvida'],
  // O erro que o telefone declara só com uma antena é curto: quem está no posto lê-se a 971 m, com ±800 m.
  ['batida', 971, 50, 800, 'duvida'],
  ['batida', 1_651, 50, 800, 'longe'],
  // Uma leitura de antena não alarga a cerca mais do que cem metros.
  ['batida', 151, 50, 3_000, 'duvida'],
  ['visita', 130, 100, 30, 'aqui'],
  ['visita', 130, 100, 10, 'duvida'],
  ['visita', 161, 100, 10, 'longe'],
  ['visita', 222, 100, 64, 'duvida'],
  ['baseamento', 80, 50, 0, 'aqui'],
  ['baseamento', 110, 50, 15, 'duvida'],
  ['baseamento', 116, 50, 15, 'longe'],
  ['baseamento', 280, 50, 600, 'duvida'],
  ['corredor', 500, 500, 0, 'aqui'],
  ['corredor', 510, 500, 15, 'duvida'],
  ['corredor', 516, 500, 15, 'longe'],
] as const)('%s: a %i m de um raio de %i m, com ±%i m, está %s', (quem, distanciaM, raioM, precisaoM, onde) =>
  expect(julgarDistancia(distanciaM, raioM, precisaoM, TOLERANCIAS[quem])).toBe(onde),
)

test('uma leitura sem posição não prova nada', () => {
  const posto = { lat: -22.9, lng: -43.2, raioM: 50 }
  const semNada = { onde: 'duvida', distanciaM: null }
  expect(julgarLugar(posto, null, TOLERANCIAS.batida)).toEqual(semNada)
  expect(julgarLugar(posto, { lat: 0, lng: 0, precisaoM: 5 }, TOLERANCIAS.batida)).toEqual(semNada)
  // A missing precision counts as zero error, not as an unusable reading.
  expect(julgarLugar(posto, { lat: -22.9, lng: -43.2 }, TOLERANCIAS.batida)).toEqual({ onde: 'aqui', distanciaM: 0 })
})

test('na beirada continua-se onde se estava; a leitura imprecisa não diz nada', () => {
  // The 90 m default fills in only an omitted distance; an explicit null stays null and means
  // nothing was measured.
  const lidas = (...leituras: [minuto: number, onde: OndeEsta, precisaoM: number, distanciaM?: number | null][]) =>
    oQueSeProvou(
      leituras.map(([minuto, onde, precisaoM, distanciaM = 90]) => ({
        ms: minuto * 60_000,
        precisaoM,
        julgamento: { onde, distanciaM },
      })),
    ).map(({ julgamento }) => julgamento.onde)
  // Doubt with no earlier proof becomes away. Each settled doubt serves as proof for the next, so
  // minute 21 leans on minute 11, exactly ten minutes back; minute 32 is eleven minutes on, and
  // the proof has lapsed. An error of exactly 50 m still counts as a good reading.
  expect(lidas([0, 'duvida', 15], [1, 'aqui', 15], [11, 'duvida', 50], [21, 'duvida', 15], [32, 'duvida', 15])).toEqual(
    ['longe', 'aqui', 'aqui', 'aqui', 'longe'],
  )
  expect(lidas([0, 'aqui', 15], [1, 'duvida', 600], [2, 'duvida', 5, null], [3, 'longe', 15])).toEqual([
    'aqui',
    'duvida',
    'duvida',
    'longe',
  ])
})
