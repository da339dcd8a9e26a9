// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { TravaDoContador } from './TravaDoContador'

/**
 * Hoisted because vi.mock factories run before ordinary constants exist; rede is an object so the
 * test can change ha between renders.
 */
const { baixada, rede } = vi.hoisted(() => ({ baixada: vi.fn(), rede: { ha: false } }))
vi.mock('@/data/offline/useTemServidor', () => ({ useTemServidor: () => rede.ha }))
// The factory runs when the module is first imported, so a call to baixada means the download
// happened.
vi.mock('@/data/contador/gravacaoComATrava', () => {
  baixada()
  return {}
})

test('com a trava ligada, a guarda vem para o aparelho antes de alguém salvar, quando houver conexão', async () => {
  const desenho = (trava: boolean) => (
    <ContextoDeQuemEntrou value={{ orgMeta: { centralContador: { trava } } } as ContextoDaPagina}>
      <TravaDoContador />
    </ContextoDeQuemEntrou>
  )
  const { rerender } = render(desenho(true))
  rede.ha = true
  rerender(desenho(false))
  // Leaves time for a wrong download to show: neither trava without a connection nor a connection
  // without trava may start one.
  await new Promise(pronto => setTimeout(pronto, 50))
  expect(baixada).not.toHaveBeenCalled()
  rerender(desenho(true))
  await vi.waitFor(() => expect(baixada).toHaveBeenCalledOnce())
})
