import { expect, test } from 'vitest'
import type { MudancaDeDocumento } from './acesso'
import { naoMudou, soCresce, soMudou, umaVezSo } from './mudanca'
import type { DadosCrus } from './valores'

const PALAVRAS = {
  soCresce: (m: MudancaDeDocumento) => soCresce(m, 'a'),
  soMudou: (m: MudancaDeDocumento) => soMudou(m, ['a']),
  umaVezSo: (m: MudancaDeDocumento) => umaVezSo(m, ['a']),
  naoMudou: (m: MudancaDeDocumento) => naoMudou(m, ['a.b']),
}

test.each<[keyof typeof PALAVRAS, DadosCrus | null, DadosCrus | null, boolean]>([
  ['soCresce', null, { a: [1] }, true],
  ['soCresce', { a: [{ n: 1 }] }, { a: [{ n: 0 }, { n: 1 }, { n: 2 }] }, true],
  ['soCresce', { a: [{ n: 1 }] }, { a: [{ n: 2 }] }, false],
  ['soCresce', { a: [1, 1] }, { a: [1, 2] }, false],
  ['soCresce', { a: [1] }, { a: 'x' }, false],
  ['soCresce', { a: [1] }, null, false],
  ['soMudou', { a: 1, b: null }, { a: 2 }, true],
  ['soMudou', { a: 1, b: 1 }, { a: 1 }, false],
  ['soMudou', { a: 1 }, { a: 1, b: 1 }, false],
  ['soMudou', null, { a: 1 }, false],
  ['soMudou', { a: 1 }, null, false],
  ['umaVezSo', { a: null }, { a: 1 }, true],
  ['umaVezSo', { a: 0 }, { a: 1 }, false],
  ['umaVezSo', { a: 1 }, {}, false],
  ['naoMudou', { a: { b: 1 } }, { a: { b: 1, c: 2 } }, true],
  ['naoMudou', null, { a: { b: 1 } }, false],
])('%s: de %j para %j', (palavra, antes, depois, vale) => {
  expect(PALAVRAS[palavra]({ id: 'x', antes, depois })).toBe(vale)
})
