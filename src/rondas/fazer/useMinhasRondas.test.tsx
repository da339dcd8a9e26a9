// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useMinhasRondas } from './useMinhasRondas'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
const Dentro = ({ children }: { children: ReactNode }) => <AuthProvider>{children}</AuthProvider>

test('sem sinal depois da meia-noite, o telefone ainda sabe que voltas se fizeram antes dela', async () => {
  const feita = { rondaId: 'r1', visivelA: ['p1'], data: hoje(), status: 'concluida', passagens: [] }
  await servidor.banco.gravar('orgs/alfa/rondas_execucoes/e1', feita)
  const abrir = () => renderHook(() => useMinhasRondas('p1'), { wrapper: Dentro })
  const feitas = ({ result }: ReturnType<typeof abrir>) => result.current.execucoes.map(({ id }) => id)

  const antes = abrir()
  await vi.waitFor(() => expect(feitas(antes)).toEqual(['e1']))
  pagina.semRede()
  antes.unmount()
  vi.setSystemTime(Date.now() + 86_400_000)
  const depois = abrir()
  await vi.waitFor(() => expect(depois.result.current.carregando).toBe(false))
  expect(feitas(depois)).toEqual(['e1'])
  vi.useRealTimers()
})
