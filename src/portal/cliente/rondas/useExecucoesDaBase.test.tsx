// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useExecucoesDaBase } from './useExecucoesDaBase'

/**
 * The environment is shared with the hook, so what is written through `servidor` is what the hook
 * reads.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const Dentro = ({ children }: { children: ReactNode }) => <AuthProvider>{children}</AuthProvider>

test('quem está há dias num posto de 24 horas não deixa o cliente ler que o ponto está sem ninguém', async () => {
  // Counts back from today, so the cases keep their distance from the queried day whenever the
  // test runs.
  const ha = (dias: number) => somarDias(hoje(), -dias)
  // One case for each way in, plus one that must stay out: `aberta` is old but running,
  // `acabouHoje` is old but ended today, `deOntem` falls within the one-day margin, and
  // `acabouAntes` ended three days ago.
  const execucoes = {
    aberta: { data: ha(6), status: 'em_andamento', finalizadaEm: null },
    acabouHoje: { data: ha(5), status: 'concluida', finalizadaEm: `${hoje()}T12:00:00.000Z` },
    acabouAntes: { data: ha(5), status: 'concluida', finalizadaEm: `${ha(3)}T12:00:00.000Z` },
    deOntem: { data: ha(1), status: 'concluida', finalizadaEm: `${hoje()}T09:00:00.000Z` },
  }
  for (const [id, dados] of Object.entries(execucoes))
    await servidor.banco.gravar(`orgs/alfa/rondas_execucoes/${id}`, { rondaId: 'r1', clienteId: 'c1', ...dados })
  const { result, unmount } = renderHook(() => useExecucoesDaBase('r1', 'c1', { de: hoje(), ate: hoje() }), {
    wrapper: Dentro,
  })
  // The loading flag joins three reads, so waiting for it avoids checking a partial list.
  await vi.waitFor(() => expect(result.current.carregando).toBe(false))
  // Sorted because the order of the joined reads does not matter here.
  expect(result.current.data.map(({ id }) => id).sort()).toEqual(['aberta', 'acabouHoje', 'deOntem'])
  unmount()
})
