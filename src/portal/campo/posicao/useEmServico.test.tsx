// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useEmServico } from './useEmServico'

// Only Date is faked. Real timers keep waitFor polling, and the fake clock moves along with real
// time.
vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

const funcionarioId = 'pessoa-1'
/**
 * A shift that crosses midnight: 22:00 falls between 19:00 and 07:00, while 12:00 falls outside
 * it.
 */
const NOITE = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', diaBase: '2026-12-01' }
for (const [caminho, dados] of Object.entries({
  [`funcionarios/${funcionarioId}`]: { nome: 'Ana', status: 'Ativo', admissao: '2024-01-10' },
  'postos/p': { nome: 'Portaria', status: 'Ativo' },
  'escalas/e': { funcionarioId, postoId: 'p', status: 'Ativo', ...NOITE },
}))
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)

test.each([
  ['22:00', 'o seu turno'],
  ['12:00', null],
])('às %s, até se lerem a escala e as batidas não se diz se a pessoa está em serviço', async (hora, servico) => {
  vi.setSystemTime(`2026-12-01T${hora}:00-03:00`)
  await entrarNoTeste(servidor, 'Colaborador')
  // Collects the distinct values in the order in which the hook first returned them. A null shown
  // before 'o seu turno', while data was still loading, would be a third entry and fail the last
  // check, which looking at the final value alone would miss.
  const ditos = new Set<unknown>()
  const { result } = renderHook(
    () => {
      const dito = useEmServico()
      ditos.add(dito)
      return dito
    },
    { wrapper: AuthProvider },
  )
  await waitFor(() => expect(result.current).toBe(servico))
  expect([...ditos]).toEqual([undefined, servico])
})
