// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useNoitesPorAcertar } from './useNoitesPorAcertar'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')

// The open night must show up first; otherwise the empty list at the end would prove nothing.
test('a noite que se acerta noutra tela já não segura o mês quando se volta a esta', async () => {
  const caminho = `orgs/${lerOrgIdAtual()}/eventos/n1`
  await servidor.banco.gravar(caminho, { localNome: 'Clube', data: '2026-10-20', escalados: [] })
  const { result } = renderHook(() => useNoitesPorAcertar('2026-10', '2026-10'), { wrapper: AuthProvider })
  await vi.waitFor(() => expect(result.current.noites.abertas).toEqual(['Clube, 20/10/2026']))
  // The change is made straight in the database, as another screen would do, so the hook isn't
  // told of it.
  await servidor.banco.atualizar(caminho, { status: 'Cancelado' })
  // Regaining focus is what makes the hook read again, and the cancelled night then leaves the
  // list.
  act(() => void dispatchEvent(new Event('focus')))
  await vi.waitFor(() => expect(result.current.noites.abertas).toEqual([]))
})
