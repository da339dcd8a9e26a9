// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import type { Ronda } from '@/rondas/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { BotaoDasAlteracoes } from './BotaoDasAlteracoes'

/**
 * vi.mock is lifted above the imports, so the stub its factory uses has to be created through
 * vi.hoisted to exist by then.
 */
const { relatorioDeAlteracoes } = vi.hoisted(() => ({ relatorioDeAlteracoes: vi.fn((_: object) => '') }))
vi.mock('../../fazer/rondaAlteracaoRelatorio', () => ({ relatorioDeAlteracoes }))

/**
 * Awaited at module level so that the session and the test server exist before the test runs.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')

test('o papel de uma noite é para quem era cliente nela, e não para quem ficou com a ronda', async () => {
  // Each record's name equals its id, so the names received by the report reveal which ids were
  // looked up.
  for (const colecao of ['clientes', 'postos'])
    for (const id of ['antigo', 'novo']) await servidor.banco.gravar(`orgs/alfa/${colecao}/${id}`, { nome: id })
  // The limit falls on the very night requested, so this also checks that ate is inclusive.
  const anteriores = ['clienteId', 'postoId'].map(campo => ({ campo, ate: '2026-03-09', valor: 'antigo' }))
  const ronda = { id: 'r', nome: 'Norte', clienteId: 'novo', postoId: 'novo', anteriores } as unknown as Ronda
  render(
    <ProvedorDeAvisos>
      <AuthProvider>
        <BotaoDasAlteracoes ronda={ronda} data="2026-03-09" execucoes={[]} />
      </AuthProvider>
    </ProvedorDeAvisos>,
  )
  // Aqui a tela abre antes de se saber quem entrou.
  await vi.waitFor(() => {
    // The click is repeated on each attempt, as early ones may come before the session and names
    // load; hence lastCall.
    fireEvent.click(screen.getByRole('button'))
    expect(relatorioDeAlteracoes.mock.lastCall).toMatchObject([{ clienteNome: 'antigo', postoNome: 'antigo' }])
  })
})
