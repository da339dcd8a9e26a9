// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { guardarNoAparelho } from '@/shell/aparelho/guardados'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Ronda } from '../tipos'
import { useGuardas, useMinhasRondas } from './useMinhasRondas'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
const Dentro = ({ children }: { children: ReactNode }) => <AuthProvider>{children}</AuthProvider>

test('o telefone que esteve desligado uns dias sabe logo quem está de turno hoje', async () => {
  const { banco, uids } = servidor
  const pessoa = { funcionarioId: 'f1', nome: 'Ana', lotada: true }
  await banco.atualizar(`orgs/alfa/usuarios/${uids.Operacional}`, { postoId: 'p1' })
  await banco.gravar('orgs/alfa/postos/p1', { nome: 'Doca', regimeEscala: 'escala' })
  await banco.gravar('orgs/alfa/rondas_equipe/p1', { pessoas: [pessoa] })
  const turno = { funcionarioId: 'f1', funcionarioNome: 'Ana', postoId: 'p1', data: hoje(), status: 'Publicado' }
  await banco.gravar('orgs/alfa/turnos/t1', turno)
  // With a window that starts five days back, the 8 days `useGuardas` adds end at today + 3, so
  // today's shift falls inside; fewer than 5 would cut it off.
  guardarNoAparelho('tarvo.diaDosTurnos', somarDias(hoje(), -5))
  const { result, unmount } = renderHook(useGuardas, { wrapper: Dentro })
  const deTurno = () => result.current.guardasDe({ id: 'r1', postoId: 'p1' } as Ronda, Date.now()).escalados
  await vi.waitFor(() => expect(deTurno()).toMatchObject([{ nome: 'Ana' }]))
  unmount()
  // The next test runs in the same environment, so it must not inherit this old day.
  guardarNoAparelho('tarvo.diaDosTurnos', null)
})

test('sem sinal depois da meia-noite, o telefone ainda sabe que voltas se fizeram antes dela', async () => {
  // Being 'concluida', it can't come from the em_andamento query. Only the query by `data` brings
  // it, and that is the one the change of day could empty.
  const feita = { rondaId: 'r1', visivelA: ['p1'], data: hoje(), status: 'concluida', passagens: [] }
  await servidor.banco.gravar('orgs/alfa/rondas_execucoes/e1', feita)
  const abrir = () => renderHook(() => useMinhasRondas('p1'), { wrapper: Dentro })
  const feitas = ({ result }: ReturnType<typeof abrir>) => result.current.execucoes.map(({ id }) => id)

  const antes = abrir()
  await vi.waitFor(() => expect(feitas(antes)).toEqual(['e1']))
  // The network goes before the second mount, so whatever that mount shows has to come from what
  // the device kept.
  pagina.semRede()
  antes.unmount()
  // Moves only the date, by one day: the round now belongs to yesterday, while real timers keep
  // `waitFor` polling.
  vi.setSystemTime(Date.now() + 86_400_000)
  const depois = abrir()
  // The list may still be empty while loading, so the check waits for the reads to settle.
  await vi.waitFor(() => expect(depois.result.current.carregando).toBe(false))
  expect(feitas(depois)).toEqual(['e1'])
  vi.useRealTimers()
})
