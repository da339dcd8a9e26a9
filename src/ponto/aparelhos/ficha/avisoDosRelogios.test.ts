/*
 * Checks the exact wording of the previous-post warning and the split of devices into groups.
 */
import { expect, test } from 'vitest'
import { avisoDeRelogiosDoPostoAnterior, relogiosParaEscolher } from './avisoDosRelogios'

/**
 * Two devices belong to the previous post; the other two have neither post nor client, so they do
 * not serve it.
 */
const aparelhos = [
  { id: 'a', postoId: 'antigo' },
  { id: 'b', postoId: 'antigo' },
  { id: 'e1' },
  { id: 'e2', postoId: null },
]

// Covers singular, plural, both phrases joined, the second phrase alone, and no marks, which must
// give an empty text.
test.each([
  [
    ['a'],
    '1 relógio marcado é do posto anterior (Portaria) — no posto novo a pessoa não conseguiria bater ponto por ele.',
  ],
  [
    ['a', 'b', 'e1'],
    '2 relógios marcados são do posto anterior (Portaria) e 1 marcado é quiosque de eventos — no posto novo a pessoa não conseguiria bater ponto por eles.',
  ],
  [['e1', 'e2'], '2 marcados são quiosques de eventos — no posto novo a pessoa não conseguiria bater ponto por eles.'],
  [[], ''],
])('%j', (marcados, frase) =>
  expect(avisoDeRelogiosDoPostoAnterior(marcados, aparelhos, { id: 'antigo', clienteId: 'c', nome: 'Portaria' })).toBe(
    frase,
  ),
)

test('o relógio de vários postos, ou do cliente inteiro, é de cada um deles; quiosque é só o dos eventos', () => {
  // One device for each rule: main post, second post in the list, whole client, marked from
  // another client, events, and inactive. The last is unmarked, so it must appear in no group.
  const cadastrados = [
    { id: 'doPosto', postoId: 'a', postosIds: ['a'], clienteId: 'c' },
    { id: 'deDois', postoId: 'b', postosIds: ['b', 'a'], clienteId: 'c' },
    { id: 'doCliente', postoId: null, clienteId: 'c' },
    { id: 'marcado', postoId: null, clienteId: 'outro' },
    { id: 'porta', tipo: 'eventos' as const },
    { id: 'parado', postoId: 'a', clienteId: 'c', ativo: false },
  ]
  // The comparison takes the groups by position, so it also depends on the order in which the
  // function returns them.
  const grupos = relogiosParaEscolher(cadastrados, ['marcado'], { id: 'a', clienteId: 'c' })
  expect(Object.values(grupos).map(grupo => grupo.map(({ id }) => id))).toEqual([
    ['doPosto', 'deDois', 'doCliente'],
    ['marcado'],
    ['porta'],
  ])
})
