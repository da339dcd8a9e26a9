/*
 * Checks the CID-10 search against a tiny invented table, then the download rules of
 * `carregarTabelaCid10` against faked responses. The download test runs failures before the
 * success, because a success is kept by the module and would be handed to later calls.
 */
import { expect, test, vi } from 'vitest'
import { buscarTabela, type TabelaCid10 } from '@/data/tabelas/carregadas'
import { buscarNaCid10, capituloDoCid, descricaoDoCid } from './cid10'
import { carregarTabelaCid10 } from './useTabelaCid10'

vi.mock('@/data/tabelas/carregadas', () => ({ buscarTabela: vi.fn() }))

const TABELA: TabelaCid10 = {
  fonte: 'inventada',
  sistema: 'CID10',
  capitulos: [[10, 'J00', 'J99', 'Respiratórias']],
  codigos: [
    ['J11', 'Influenza (gripe) de vírus incerto'],
    ['J11.0', 'Gripe com pneumonia'],
    ['J11.1', 'Gripe com tosse'],
    ['M51', 'Hérnia de disco lombar'],
    ['M54.5', 'Dor lombar baixa'],
  ],
}

// "gripe" shows the ranking: J11.1 and J11.0 start with the word, the shorter description goes
// first, and J11 has it only in second place. "ombar" starts no word, so it falls back to a piece
// of the description.
test.each([
  ['j11', ['J11', 'J11.0', 'J11.1']],
  ['m 54,5', ['M54.5']],
  ['gripe', ['J11.1', 'J11.0', 'J11']],
  ['HERNIA lomb', ['M51']],
  ['ombar', ['M51', 'M54.5']],
  ['p', ['J11.0']],
  ['?!', []],
])('buscar "%s"', (busca, codigos) => expect(buscarNaCid10(TABELA, busca).map(a => a.codigo)).toEqual(codigos))

test('o preferido passa à frente, e o código se lê sem pontuação', () => {
  expect(buscarNaCid10(TABELA, 'gripe', 1, new Set(['J11']))).toMatchObject([
    { codigo: 'J11', capitulo: 'Respiratórias' },
  ])
  expect([descricaoDoCid(TABELA, 'm545'), capituloDoCid(TABELA, 'M54.5')]).toEqual(['Dor lombar baixa', null])
})

test('a tabela que falha é pedida de novo; a que vem, uma vez só', async () => {
  const com = (n: number) => Response.json({ ...TABELA, codigos: Array(n).fill(['A00', 'x']) })
  for (const [resposta, erro] of [
    [new Response(null, { status: 204 }), 'não foi carregada neste servidor'],
    [new Response(null, { status: 503 }), 'não carregou (503)'],
    [com(13_999), 'veio incompleta'],
  ] as const) {
    vi.mocked(buscarTabela).mockResolvedValueOnce(resposta)
    await expect(carregarTabelaCid10()).rejects.toThrow(erro)
  }
  vi.mocked(buscarTabela).mockResolvedValueOnce(com(14_000))
  // Only one good response was queued, so the same object twice proves that the second call
  // downloaded nothing.
  expect(await carregarTabelaCid10()).toBe(await carregarTabelaCid10())
})
