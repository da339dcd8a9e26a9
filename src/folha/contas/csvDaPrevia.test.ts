// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { Previa } from '../previa/tipos'
import { useCsvDaPrevia } from './csvDaPrevia'

/**
 * Vitest lifts vi.mock above the imports, so the array its factory uses must be lifted too.
 */
const baixados = vi.hoisted((): string[] => [])
// The fake CSV is just the first person's net pay, which reveals whose numbers were written.
vi.mock('./exportacaoContador', () => ({
  baixarCsv: (texto: string) => baixados.push(texto),
  csvDaFolha: (linhas: { liquido: string }[]) => linhas[0]!.liquido,
  nomeDoCsvDaFolha: () => 'folha.csv',
}))
vi.mock('../previa/lista/linhasDaPrevia', () => ({
  linhasDaPrevia: ({ pessoas }: Previa) => ({ linhas: pessoas }),
}))

test('o arquivo do contador espera a conta que está sendo refeita, e leva os números dela', async () => {
  const previa = (liquido: string, carregando: boolean) =>
    ({ competencia: '2026-11', empresas: [], pessoas: [{ liquido }], carregando, erro: null }) as unknown as Previa
  const { result, rerender } = renderHook(useCsvDaPrevia, { initialProps: previa('o de antes', true) })
  // The request is made while the old numbers are loading; it must stay pending, then write those
  // of the later render.
  const pedido = result.current()
  expect(baixados).toEqual([])
  rerender(previa('o de agora', false))
  await pedido
  expect(baixados).toEqual(['o de agora'])
})
