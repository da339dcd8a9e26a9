// @vitest-environment happy-dom
import { act, render, renderHook, screen, within } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { clienteDeAssinaturas } from '../../cliente'
import type { Envelope } from '../../tipos'
import { AvisoDoLote } from './AvisoDoLote'
import { useAcaoEmLote } from './useAcaoEmLote'

test('parar a meio diz que documentos ficaram por fazer', async () => {
  const { result } = renderHook(() => useAcaoEmLote())
  // Stops the batch from inside the first call: the signal is aborted before the loop reaches 'b',
  // while 'a', already under way, still counts as done.
  const agir = vi.spyOn(clienteDeAssinaturas, 'agir').mockImplementation(async () => {
    result.current.parar()
    return { ok: true } as never
  })
  // None has `arquivadoEm`, so all three qualify and none is skipped by the selection.
  const envelopes = ['a', 'b', 'c'].map(id => ({ id, titulo: id, situacao: 'concluido' }) as Envelope)
  // Waiting inside `act` lets the state updates settle before the checks read `result.current`.
  await act(() => result.current.agir('arquivar', envelopes))
  expect(agir).toHaveBeenCalledTimes(1)
  expect(result.current.resultado).toMatchObject({
    feito: '1 documento arquivado.',
    pulados: [{ id: 'b' }, { id: 'c' }],
  })

  // The notice has links, which need a router around them.
  render(<AvisoDoLote resultado={result.current.resultado!} aoFechar={() => {}} />, { wrapper: MemoryRouter })
  const dito = screen.getByRole('status')
  expect(dito.textContent).toBe('1 documento arquivado. 2 não mudaram.')
  // Um leitor de tela cala o que aparece com links dentro.
  expect(within(dito).queryAllByRole('link', { hidden: true })).toEqual([])
  // The links sit inside closed `details`, hence `hidden: true`; there is one for 'b' and one for
  // 'c'.
  expect(screen.getAllByRole('link', { hidden: true })).toHaveLength(2)
})
