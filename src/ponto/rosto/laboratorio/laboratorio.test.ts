/*
 * Pins down the arithmetic of the laboratory with tiny inputs worked out by hand: the reading of a
 * base, the floors, the two kinds of percentile and the mutirão. It calls the calculation modules
 * directly, without camera, worker or stored data.
 */
import { expect, test } from 'vitest'
import { resumirTempos } from './bancada'
import { filaDeRecomputo, recomputar } from './mutirao'
import { medirBase, medirLado, quantis } from './regua'
import { textoDaBase } from './relatorio'

/**
 * With one number that varies and 127 zeros, the distance between two faces is the gap between
 * their lugar values.
 */
const rosto = (funcionarioId: string, lugar: number, ativo = true) => ({
  funcionarioId,
  descriptor: [lugar, ...Array(127).fill(0)],
  ativo,
})

test('cada referência é lida contra a própria pessoa e contra a base sem ela', () => {
  // Ana's 0 repeats her 0.005, so they merge into one active reference; 0.305 stays apart,
  // retired. The blank id and the short descriptor are dropped, leaving three people.
  const medida = medirBase([
    rosto('ana', 0.005, false),
    rosto('ana', 0),
    rosto('ana', 0.305, false),
    rosto('bia', 0.705),
    rosto('caio', 2.005),
    rosto(' ', 0.1),
    { funcionarioId: 'davi', descriptor: [0.1] },
  ])
  expect(medida).toMatchObject({ pessoas: 3, pessoasComDuasOuMais: 1, legitimoAposentadas: { leituras: 1 } })
  // The one legitimate reading is 0.305 against 0.005, at 0.3. Bia, at 0.4, is the next candidate,
  // hence the margin of 0.1. The 0.005 gets no reading, because Ana's other reference is retired.
  expect(medida.legitimo).toMatchObject({ leituras: 1, distancia: { p50: 0.3 }, margem: { p50: 0.1 } })
  // The four distances are 0.4, 0.7, 0.7 and 1.3; just the first is within the limit.
  expect(medida.impostor).toMatchObject({ leituras: 4, distancia: { min: 0.4, max: 1.3 }, totemAceita: 1 })
  expect(textoDaBase('ponto', medida)).toContain(
    'IMPOSTOR: 4 leituras\n  distância p10/p25/p50/p75/p90: 0,490 / 0,625 / 0,700 / 0,850 / 1,120',
  )
})

test('sozinha na base, a pessoa tem margem 1 e nenhum impostor', () =>
  expect(medirBase([rosto('ana', 0), rosto('ana', 0.2)])).toMatchObject({
    legitimo: { leituras: 2, margem: { min: 1, max: 1 } },
    impostor: { leituras: 0, distancia: null },
  }))

test('os pisos só contam as leituras dentro do limiar', () => {
  const { totemAceita, porPiso } = medirLado([
    { d: 0.5, margem: 0.1 },
    { d: 0.5001, margem: 0.1 },
  ])
  // The second reading misses the limit by 0.0001, so it enters neither column below. The margin
  // of 0.1 passes the first three floors and fails 0.125 and 0.15.
  expect(totemAceita).toBe(1)
  expect(porPiso.map(piso => `${piso.legitimasRecusadas}/${piso.impostoresIdentificados}`)).toEqual([
    '0/1',
    '0/1',
    '0/1',
    '1/0',
    '1/0',
  ])
})

test('quantis interpolam; os tempos não', () => {
  expect(quantis([0.4, Infinity, 0.2])).toMatchObject({ n: 2, p10: 0.22, p50: 0.3 })
  expect(resumirTempos([40, null, 10, 100, 20])).toEqual({ mediana: 30, p90: 100 })
})

test('o mutirão segue depois de uma falha, para quando mandam e diz o que falta', async () => {
  const { fila, fora } = filaDeRecomputo([
    ...[...'gfedcba'].map(id => ({ id, fotoUrl: 'foto' })),
    { id: 'x', fotoUrl: 'foto', descriptorV2: [1] },
    { id: 'y', fotoUrl: 'foto', ativo: false },
    { id: 'z', fotoUrl: ' ' },
  ])
  expect(fora.map(({ motivo }) => motivo)).toEqual(['ja-tem-v2', 'inativo', 'sem-foto'])
  const gravados: string[] = []
  const { frase } = await recomputar({
    fila,
    // In id order, a rejects, b, c and d find no face, and e and f succeed. The stop then comes
    // before g: six processed, four failures, and five still without a descriptor out of seven.
    calcular: async ({ id }) => (id === 'a' ? Promise.reject(new Error('a foto não carregou')) : id < 'e' ? null : [1]),
    gravar: async ({ id }) => void gravados.push(id),
    parar: () => gravados.length === 2,
    pausaMs: 0,
  })
  expect(frase).toBe('2 de 6 recomputados. 4 não deu: a, b, c…. Faltam 5 — rodar de novo continua de onde parou.')
})
