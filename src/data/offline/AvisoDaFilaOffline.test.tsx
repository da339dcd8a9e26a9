// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { AvisoDaFilaOffline } from './AvisoDaFilaOffline'
import { avisarRecusa, concluirPendencia, recusarPendencia, registrarPendencia } from './pendencias'

afterEach(() => {
  // Unmounting comes before the real clock returns, so the component clears its interval on the
  // same clock that created it.
  cleanup()
  vi.useRealTimers()
})

test('a recusa aparece na hora; a espera, só depois de 15 segundos; cada uma sai por onde deve', async () => {
  vi.useFakeTimers()
  const recusada = registrarPendencia('Rádio 014: entregar')
  const esperando = registrarPendencia('Visita')
  render(<AvisoDaFilaOffline />)
  // The reason ends in a document path, which semCaminho cuts; the exact text searched for below
  // would not match with it.
  act(() => recusarPendencia(recusada, 'Seu acesso não permite isto. (/documents/orgs/alfa/ativos/1)'))
  expect(screen.getByRole('alert').textContent).toContain('O servidor recusou 1 registro(s)')
  expect(screen.getByText('Seu acesso não permite isto.')).toBeTruthy()
  expect(screen.queryByRole('status')).toBeNull()

  // The list does not change during the wait, so the 5-second timer must redraw it. At 15 seconds
  // the age is not yet above the limit; the redraw at 20 seconds shows it.
  await act(() => vi.advanceTimersByTimeAsync(20_000))
  expect(screen.getByRole('status').textContent).toContain('1 registro(s) esperando a internet')
  act(() => concluirPendencia(esperando))
  expect(screen.queryByRole('status')).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: 'Dispensar este aviso' }))
  expect(screen.queryByRole('alert')).toBeNull()
})

test('o que ainda se pode mandar de novo só se apaga deste aparelho depois de perguntar', async () => {
  const esquecer = vi.fn()
  render(<AvisoDaFilaOffline />)
  // Having repetir is what makes the X ask before it deletes.
  act(() => void avisarRecusa(new Error('Sem direito.'), 'Visita "Torre Sul"', { esquecer, repetir: vi.fn() }))
  const dispensarE = async (resposta: string) => {
    fireEvent.click(screen.getByRole('button', { name: 'Dispensar este aviso' }))
    // The dialog is imported on the click, so the question has to be awaited.
    const pergunta = await screen.findByText('Visita "Torre Sul" não entrou no sistema, e não há outra cópia.')
    fireEvent.click(screen.getByRole('button', { name: resposta }))
    // A seguinte diz o mesmo: com esta ainda na tela, respondia-se à que já não conta.
    await waitFor(() => expect(pergunta.isConnected).toBe(false))
  }
  await dispensarE('Cancelar')
  // Cancelling must leave both the stored copy and the entry on screen.
  expect(esquecer).not.toHaveBeenCalled()
  expect(screen.getByText('Visita "Torre Sul"')).toBeTruthy()
  await dispensarE('Apagar')
  expect(esquecer).toHaveBeenCalledOnce()
  expect(screen.queryByRole('alert')).toBeNull()
})
