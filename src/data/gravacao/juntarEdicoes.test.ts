/*
 * Table test of the three-way merge in `juntarEdicoes`: each row gives the starting value, this
 * person's version, the stored version and the expected result.
 */
import { expect, test } from 'vitest'
import { juntarEdicoes } from './juntarEdicoes'

const item = (id: string, mais: object = {}) => ({ id, nome: id, valor: 470, ...mais })
const [A, B, C, D, E] = [...'abcde'].map(id => item(id))

// In the second row `valor` goes 470 to 500 only in the stored copy, so 500 stays; `arquivado` is
// unchanged there but missing from hers, so it goes. `toStrictEqual` would also catch a key left
// as undefined.
test.each<[string, unknown, unknown, unknown, unknown]>([
  [
    'só sai o que esta pessoa removeu, e fica o que o colega criou, mudou e removeu',
    [A, B, C, D],
    [item('a', { nome: 'meu' }), B, D],
    [A, item('b', { nome: 'dele' }), C, E],
    [item('a', { nome: 'meu' }), item('b', { nome: 'dele' }), E],
  ],
  [
    'no mesmo item, o nome dela não desfaz o valor dele',
    [item('a', { arquivado: true })],
    [item('a', { nome: 'meu' })],
    [item('a', { arquivado: true, valor: 500 })],
    [item('a', { nome: 'meu', valor: 500 })],
  ],
  ['no mesmo campo, vale o dela', { dias: [1] }, { dias: [2] }, { dias: [3] }, { dias: [2] }],
  ['os dois começam a lista', undefined, [A], [B], [A, B]],
  ['o item que ela mudou não some', [A], [item('a', { valor: 1 })], [], [item('a', { valor: 1 })]],
])('%s', (_, aoComecar, meu, guardado, junto) => expect(juntarEdicoes(aoComecar, meu, guardado)).toStrictEqual(junto))
