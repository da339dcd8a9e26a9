// @vitest-environment happy-dom

import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { DocumentoDePagamento } from '../documento'
import { useMesmosEnquantoValem } from './useMesmosEnquantoValem'

/**
 * Builds a new array on each call, so an unchanged identity can come just from the hook comparing
 * contents. The cast allows a document with few fields.
 */
const daAna = (horaExtra: number, noturno: number) => [
  {
    pessoa: { nome: 'Ana' },
    verbas: [
      { descricao: 'Hora extra', provento: horaExtra },
      { descricao: 'Adicional noturno', provento: noturno },
    ],
    totalProventos: horaExtra + noturno,
  } as DocumentoDePagamento,
]

test('refeita sem mudar nada, a lista é a mesma; duas verbas que dão a mesma soma são outro papel', () => {
  const impressa = daAna(100_00, 50_00)
  const { result, rerender } = renderHook(useMesmosEnquantoValem, { initialProps: impressa })
  rerender(daAna(100_00, 50_00))
  expect(result.current).toBe(impressa)
  // 80 plus 70 equals 100 plus 50: the total stays at 150.00 and just the items differ.
  rerender(daAna(80_00, 70_00))
  expect(result.current).not.toBe(impressa)
})
