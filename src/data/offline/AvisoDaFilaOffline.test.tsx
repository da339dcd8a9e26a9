// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { AvisoDaFilaOffline } from './AvisoDaFilaOffline'
import { concluirPendencia, recusarPendencia, registrarPendencia } from './pendencias'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('a recusa aparece na hora; a espera, só depois de 15 segundos; cada uma sai por onde deve', async () => {
  vi.useFakeTimers()
  const recusada = registrarPendencia('Rádio 014: entregar')
  const esperando = registrarPendencia('Visita')
  render(<AvisoDaFilaOffline />)
  act(() => recusarPendencia(recusada, 'Seu acesso não permite isto. (/documents/orgs/alfa/ativos/1)'))
  expect(screen.getByRole('alert').textContent).toContain('O servidor recusou 1 registro(s)')
  expect(screen.getByText('Seu acesso não permite isto.')).toBeTruthy()
  expect(screen.queryByRole('status')).toBeNull()

  await act(() => vi.advanceTimersByTimeAsync(20_000))
  expect(screen.getByRole('status').textContent).toContain('1 registro(s) esperando a internet')
  act(() => concluirPendencia(esperando))
  expect(screen.queryByRole('status')).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: 'Dispensar este aviso' }))
  expect(screen.queryByRole('alert')).toBeNull()
})
