// @vitest-environment happy-dom

import { renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { EstadoDaLeitura } from './estado'
import { useDepoisDeLer } from './useDepoisDeLer'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

const LENDO = { carregando: true, erro: null }
const LIDO = { carregando: false, erro: null }

/** A tela que grava, de um pedido, o que tiver lido nessa hora. */
function abrir(leitura: EstadoDaLeitura) {
  // The result carries the number of records known to the render whose function ran, so it tells a
  // fresh call from a stale one.
  const gravar = vi.fn((pedido: string, lidos: number) => `${pedido}: ${lidos}`)
  const tela = renderHook(({ leitura, lidos }) => useDepoisDeLer(leitura, (pedido: string) => gravar(pedido, lidos)), {
    initialProps: { leitura, lidos: 0 },
  })
  return { ...tela, gravar, chegou: (leitura: EstadoDaLeitura, lidos = 0) => tela.rerender({ leitura, lidos }) }
}

test.each([
  ['antes de os dados chegarem', LENDO],
  ['enquanto falta atualizá-los', { ...LIDO, porAtualizar: true as const }],
])('o que se pede %s faz-se com eles, uma vez só', async (_, lendo) => {
  const { result, gravar, chegou } = abrir(lendo)
  const feito = result.current('salvar')
  // Stays under the ten-second limit, so the request is still queued and has not been refused.
  await vi.advanceTimersByTimeAsync(9_000)
  expect(gravar).not.toHaveBeenCalled()
  // The new render stores its own function before releasing the queue, which is why the result
  // says 7 and not the 0 of the render where the request was made.
  chegou(LIDO, 7)
  expect(await feito).toBe('salvar: 7')
  chegou(LIDO, 8)
  // Goes well past the limit to show that neither the old timer nor the later render runs the
  // action a second time.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(gravar).toHaveBeenCalledOnce()
  expect(await result.current('de novo')).toBe('de novo: 8')
})

test.each([
  [
    'falha',
    'Sem acesso aos clientes.',
    (tela: ReturnType<typeof abrir>) => tela.chegou({ carregando: false, erro: 'Sem acesso aos clientes.' }),
  ],
  [
    'passa de dez segundos',
    'Ainda carregando — tente de novo em instantes.',
    () => vi.advanceTimersByTimeAsync(10_000),
  ],
  [
    'se larga com a tela',
    'Ainda carregando — tente de novo em instantes.',
    (tela: ReturnType<typeof abrir>) => tela.unmount(),
  ],
])('a leitura que %s recusa o pedido, e nada se faz', async (_, frase, acontece) => {
  // A failure releases the request through a new render, the limit through its timer, and leaving
  // through the unmount cleanup. In the last two the stored reading is still loading, hence the
  // same sentence.
  const tela = abrir(LENDO)
  // The expectation is attached before the event, because the promise may reject while acontece
  // runs and would then have no handler.
  const recusado = expect(tela.result.current('salvar')).rejects.toThrow(frase)
  await acontece(tela)
  await recusado
  expect(tela.gravar).not.toHaveBeenCalled()
})
