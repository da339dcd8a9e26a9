/*
 * Feeds JSON texts to the reader and checks which open and which come back as null, either for
 * costing too much or for not parsing, and how broken surrogates are replaced.
 */
import { expect, test } from 'vitest'
import { lerJsonDeFora } from './json'

/**
 * One object per row, with `campos` choosing that row's names and their order, which is what the
 * cost limits count.
 */
const tabela = (linhas: number, campos: (linha: number) => string[]) =>
  JSON.stringify(
    Array.from({ length: linhas }, (_, linha) => Object.fromEntries(campos(linha).map(campo => [campo, linha]))),
  )
const trintaCampos = Array.from({ length: 30 }, (_, i) => `campo${i}`)
const aninhado = (niveis: number) => '['.repeat(niveis) + ']'.repeat(niveis)

// In the big table only eight of the thirty fields can be absent, so at most 256 name sequences
// occur, well under the 100,000 forms allowed. The shuffled table has just 97 names, yet its many
// orders exceed that limit.
test.each([
  ['os níveis de um registro, na mensagem que o leva', aninhado(27), true],
  ['colchetes dentro de um texto, depois de aspas escapadas', JSON.stringify([`"${'['.repeat(99)}`]), true],
  ['níveis demais', aninhado(1_000), false],
  ['níveis demais depois de um texto que acaba em barra', `["\\\\",${aninhado(1_000)}]`, false],
  ['listas demais', `[${'[],'.repeat(300_000)}0]`, false],
  [
    'uma tabela grande, em que nem todas as linhas têm todos os campos',
    tabela(30_000, i => trintaCampos.filter((_, j) => j % 4 || i % (j + 2))),
    true,
  ],
  ['600 mil nomes diferentes', tabela(1, () => Array.from({ length: 600_000 }, (_, i) => `k${i}`)), false],
  [
    'os mesmos nomes, por outra ordem em cada linha',
    tabela(30_000, i => trintaCampos.map((_, j) => `campo${(Math.imul(i * 31 + j, 2_654_435_761) >>> 8) % 97}`)),
    false,
  ],
  ['o que não é JSON', '{', false],
])('%s', (_, texto, abre) => expect(lerJsonDeFora(texto) !== null).toBe(abre))

test('metade de um emoji não entra; os inteiros ficam como vieram', () => {
  // The last item is an escaped backslash followed by plain letters, not a surrogate, so it must
  // survive.
  const lido = lerJsonDeFora('{"nome":"Ana \\ud83d","lista":["\\ud83d\\ude00","\\\\ud83d"]}')
  expect(lido).toEqual({ nome: 'Ana \ufffd', lista: ['😀', '\\ud83d'] })
})
