/*
 * Checks when the trail cache asks again, what it keeps after a failure and how it limits its
 * size. A hand-moved clock and a queue of scripted answers replace real time and the paid service.
 */
import { expect, test, vi } from 'vitest'
import { comAPonta, criarTrilhasNasVias, MAX_CHAVES_NO_CACHE } from './trilhasNasVias'

const linha = (quantas: number) =>
  Array.from({ length: quantas }, (_, i) => ({
    lat: -22.9,
    lng: i / 1000,
    em: `2026-03-02T10:${10 + i}`,
    precisaoM: 10,
  }))
const CAMINHO = [
  { lat: -22.9, lng: 0 },
  { lat: -22.9, lng: 1 },
]

function abrir(respostas: (typeof CAMINHO | null)[]) {
  const relogio = { ms: 1_000_000 }
  // With the queue used up the answer is null, which counts as a failure.
  const encaixar = vi.fn(async () => respostas.shift() ?? null)
  const trilhas = criarTrilhasNasVias(encaixar, () => relogio.ms)
  const depoisDe = async (minutos: number, leituras: number) => {
    relogio.ms += minutos * 60_000
    await trilhas.atualizar('carro', linha(leituras))
    return encaixar.mock.calls.length
  }
  return { trilhas, encaixar, depoisDe }
}

test('encaixada uma vez, só se pergunta de novo com dois minutos e cinco leituras a mais', async () => {
  const { depoisDe } = abrir([CAMINHO, CAMINHO])
  // The fourth step is three minutes on but has only 6 − 2 = 4 new readings; the fifth has 5 and
  // asks.
  expect([
    await depoisDe(0, 1),
    await depoisDe(0, 2),
    await depoisDe(1, 20),
    await depoisDe(2, 6),
    await depoisDe(0, 7),
  ]).toEqual([0, 1, 1, 1, 2])
})

test('depois de uma falha bastam dois minutos, e o caminho que já havia fica', async () => {
  const { trilhas, depoisDe } = abrir([CAMINHO, null, null])
  await depoisDe(0, 2)
  expect([await depoisDe(2, 7), await depoisDe(1, 7), await depoisDe(1, 7)]).toEqual([2, 2, 3])
  // The kept path ends at the second reading, so the third and fourth follow it as measured.
  expect(comAPonta(trilhas.ler('carro'), linha(4))).toEqual([
    ...CAMINHO,
    { lat: -22.9, lng: 0.002 },
    { lat: -22.9, lng: 0.003 },
  ])
})

test('dois mapas da mesma trilha fazem uma pergunta só; a página não guarda trilhas sem fim', async () => {
  const { trilhas, encaixar } = abrir([CAMINHO])
  await Promise.all([trilhas.atualizar('carro', linha(3)), trilhas.atualizar('carro', linha(3))])
  expect(encaixar).toHaveBeenCalledOnce()
  // The last of these 200 keys exceeds the limit and pushes out 'carro', the oldest.
  for (let i = 0; i < MAX_CHAVES_NO_CACHE; i++) await trilhas.atualizar(`outra-${i}`, linha(2))
  expect([trilhas.ler('carro').ultimo, trilhas.ler('outra-0').ultimo?.ok]).toEqual([undefined, false])
})
