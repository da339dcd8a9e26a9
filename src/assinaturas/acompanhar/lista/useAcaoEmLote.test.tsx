// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { clienteDeAssinaturas } from '../../cliente'
import type { Envelope } from '../../tipos'
import { useAcaoEmLote } from './useAcaoEmLote'

test('parar a meio diz que documentos ficaram por fazer', async () => {
  const { result } = renderHook(() => useAcaoEmLote())
  const agir = vi.spyOn(clienteDeAssinaturas, 'agir').mockImplementation(async () => {
    result.current.parar()
    return { ok: true } as never
  })
  const envelopes = ['a', 'b', 'c'].map(id => ({ id, titulo: id, situacao: 'concluido' }) as Envelope)
  await act(() => result.current.agir('arquivar', envelopes))
  expect(agir).toHaveBeenCalledTimes(1)
  expect(result.current.resultado).toMatchObject({
    feito: '1 documento arquivado.',
    pulados: [{ id: 'b' }, { id: 'c' }],
  })
})
