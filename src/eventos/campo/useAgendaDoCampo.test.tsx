// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useAgendaDoCampo } from './useAgendaDoCampo'

/**
 * vi.mock is moved to the top of the module, ahead of ordinary constants, so the mock it uses must
 * be created in vi.hoisted.
 */
const { eventosAcao } = vi.hoisted(() => ({ eventosAcao: vi.fn() }))
vi.mock('./eventosAcao', () => ({ eventosAcao }))

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
const Dentro = ({ children }: { children: ReactNode }) => <AuthProvider>{children}</AuthProvider>

test('quem reabre o aplicativo sem sinal ainda chega à noite de hoje', async () => {
  const noite = {
    nome: '',
    localId: 'l',
    localNome: 'Arena',
    data: hoje(),
    vagas: [],
    escalados: [],
    status: 'Confirmado',
  }
  // Stored in the test database, where the collection read by the hook can find it.
  await servidor.banco.gravar('orgs/alfa/eventos/n', noite)
  const abrir = () => renderHook(() => useAgendaDoCampo(0), { wrapper: Dentro })
  const acha = (tela: ReturnType<typeof abrir>) =>
    vi.waitFor(() => expect(tela.result.current.eventos).toMatchObject([{ id: 'n', localNome: 'Arena' }]))

  // The server call fails from the first opening, so the night can only come from the collection.
  eventosAcao.mockRejectedValue(new Error('sem rede'))
  const antes = abrir()
  await acha(antes)
  // The connection drops only after the first screen has shown the night.
  pagina.semRede()
  antes.unmount()
  const depois = abrir()
  await acha(depois)
  // Showing the copy does not hide the failure: both come back together.
  expect(depois.result.current.erro).toBeDefined()
})
