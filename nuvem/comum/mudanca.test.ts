/*
 * Runs the words used in write rules against pairs of before and after states and compares their
 * answers. The first table tries one word per row, the second uses histories of past values that
 * may disagree with today's, and the last test takes its history from registrarAnterior instead of
 * writing it by hand.
 */
import { expect, test } from 'vitest'
import type { MudancaDeDocumento } from './acesso'
import { registrarAnterior, type ValorAnterior } from './anteriores'
import { camposMudados, naoMudou, passadosMudados, soCresce, soMudou, umaVezSo } from './mudanca'
import type { DadosCrus } from './valores'

/**
 * The fields are fixed here so that a row needs only its two states. naoMudou watches the nested
 * path 'a.b', which is why adding 'a.c' beside it still counts as unchanged.
 */
const PALAVRAS = {
  soCresce: (m: MudancaDeDocumento) => soCresce(m, 'a'),
  soMudou: (m: MudancaDeDocumento) => soMudou(m, ['a']),
  umaVezSo: (m: MudancaDeDocumento) => umaVezSo(m, ['a']),
  naoMudou: (m: MudancaDeDocumento) => naoMudou(m, ['a.b']),
}

// A null state is a missing document: null first is a creation, null last a deletion. soCresce
// needs the old items in order, so [1, 1] to [1, 2] matches one of two and fails. For umaVezSo,
// null is free to fill but 0 is already a value.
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

const ate = (dia: string, valor: unknown, campo = 'a'): ValorAnterior => ({ campo, ate: dia, valor })

// The two expected lists keep different forms: passadosMudados gives the full path 'a.b',
// camposMudados only its first part, 'a'. In the first row the added entry repeats the 1 that was
// valid until then, so no past day changes.
test.each<[string, DadosCrus, DadosCrus, string[], string[]]>([
  ['muda de um dia em diante', { a: 1 }, { a: 2, anteriores: [ate('2026-11-30', 1)] }, [], ['a']],
  [
    'fica igual hoje, e é outro desde março',
    { a: 2, b: 1, anteriores: [ate('2026-11-30', 1)] },
    { a: 2, b: 1, anteriores: [ate('2026-02-28', 1)] },
    ['a'],
    ['a'],
  ],
  ['o passado some', { a: 2, anteriores: [ate('2026-11-30', 1)] }, { a: 2 }, ['a'], ['a']],
  [
    'está por dentro de um mapa',
    { a: { b: 2 }, anteriores: [ate('2026-11-30', 1, 'a.b')] },
    { a: { b: 2 }, anteriores: [ate('2026-11-30', 3, 'a.b')] },
    ['a.b'],
    ['a'],
  ],
])('um campo que %s', (_, antes, depois, passados, mudados) => {
  const mudanca = { id: 'x', antes, depois }
  expect([passadosMudados(mudanca), camposMudados(mudanca)]).toEqual([passados, mudados])
  expect([naoMudou(mudanca, ['a']), naoMudou(mudanca, ['b']), soMudou(mudanca, ['a'])]).toEqual([false, true, true])
})

test('o que cai do fim de uma lista cheia não foi quem gravou que o mudou', () => {
  const dia = (n: number) => new Date(Date.UTC(2026, 0, n)).toISOString().slice(0, 10)
  const anteriores = [ate(dia(1), 1, 'b'), ...Array.from({ length: 99 }, (_, n) => ate(dia(n + 2), n))]
  const hoje = dia(200)
  const ficam = registrarAnterior(anteriores, { campo: 'a', era: 'x', agora: 'y', hoje })
  const mudanca = { id: 'x', antes: { a: 'x', b: 2, anteriores }, depois: { a: 'y', b: 2, anteriores: ficam } }
  // Confirms the premise: unless the entry of b really fell out, the next expectation would prove
  // nothing.
  expect(ficam.some(({ campo }) => campo === 'b')).toBe(false)
  expect(camposMudados(mudanca)).toEqual(['a'])
})
