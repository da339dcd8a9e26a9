// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useEscoltas } from './useEscoltas'

/**
 * The await at module level finishes the setup before the test below is registered; the test then
 * writes its mission through servidor.banco.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const Dentro = ({ children }: { children: ReactNode }) => <AuthProvider>{children}</AuthProvider>

test('quem vê as missões de um mês que passou ainda sabe de que missão é o alerta de agora', async () => {
  // Leaves today, so it falls outside 2020-01 and can reach the hook only through the query by
  // status.
  const naRua = { codigo: 'ESC-9', status: 'em_rota', saidaPrevista: `${hoje()}T08:00` }
  await servidor.banco.gravar('orgs/alfa/escoltas/e9', naRua)
  const { result, unmount } = renderHook(() => useEscoltas('2020-01'), { wrapper: Dentro })
  // Waiting for the code first gives the next line its weight: the list is also empty before
  // anything has been read.
  await vi.waitFor(() => expect(result.current.codigoDe('e9')).toBe('ESC-9'))
  expect(result.current.escoltas).toEqual([])
  unmount()
})
