import { expect, test } from 'vitest'
import { lerJsonDeFora } from './json'

const aninhado = (niveis: number) => '['.repeat(niveis) + ']'.repeat(niveis)

test.each([
  ['os níveis de um registro, na mensagem que o leva', aninhado(27), true],
  ['colchetes dentro de um texto, depois de aspas escapadas', JSON.stringify([`"${'['.repeat(99)}`]), true],
  ['níveis demais', aninhado(1_000), false],
  ['níveis demais depois de um texto que acaba em barra', `["\\\\",${aninhado(1_000)}]`, false],
  ['listas demais', `[${'[],'.repeat(300_000)}0]`, false],
  ['o que não é JSON', '{', false],
])('%s', (_, texto, abre) => expect(lerJsonDeFora(texto) !== null).toBe(abre))

test('metade de um emoji não entra; os inteiros ficam como vieram', () => {
  const lido = lerJsonDeFora('{"nome":"Ana \\ud83d","lista":["\\ud83d\\ude00","\\\\ud83d"]}')
  expect(lido).toEqual({ nome: 'Ana \ufffd', lista: ['😀', '\\ud83d'] })
})
