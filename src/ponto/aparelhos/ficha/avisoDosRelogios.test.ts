import { expect, test } from 'vitest'
import { avisoDeRelogiosDoPostoAnterior } from './avisoDosRelogios'

const aparelhos = [
  { id: 'a', postoId: 'antigo' },
  { id: 'b', postoId: 'antigo' },
  { id: 'e1' },
  { id: 'e2', postoId: null },
]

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
  expect(avisoDeRelogiosDoPostoAnterior(marcados, aparelhos, 'antigo', () => 'Portaria')).toBe(frase),
)
