/*
 * Checks how long one answer is shared, with the server call mocked and the clock faked so that
 * calls can be counted. The loader keeps its last question in module state, which outlives each
 * test, so the two tests ask under different keys.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { carregarPrazosDoDp } from './carregarPrazosDoDp'
import { prazosDoDp } from './prazosDoDp'

vi.mock('./prazosDoDp', () => ({ prazosDoDp: vi.fn() }))

const RESPOSTA = { prazos: [], resumo: { vencidos: 0, vencendo: 0 }, hoje: '2026-03-10', lacunas: [] }
const servidor = vi.mocked(prazosDoDp)

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-03-10T12:00:00Z') })
  servidor.mockReset().mockResolvedValue(RESPOSTA)
})

test('uma pergunta serve a quem chega com ela ou logo depois, e a mais ninguém', async () => {
  await Promise.all([carregarPrazosDoDp('alfa/ana'), carregarPrazosDoDp('alfa/ana')])
  await carregarPrazosDoDp('alfa/ana')
  expect(servidor).toHaveBeenCalledTimes(1)
  // Just one question is kept: beta's takes the place of alfa's, so going back to alfa costs a
  // third call.
  await carregarPrazosDoDp('beta/ana')
  await carregarPrazosDoDp('alfa/ana')
  expect(servidor).toHaveBeenCalledTimes(3)
  await carregarPrazosDoDp('alfa/ana', { deNovo: true })
  // Six minutes exceed the five for which an answer serves.
  vi.advanceTimersByTime(6 * 60_000)
  await carregarPrazosDoDp('alfa/ana')
  expect(servidor).toHaveBeenCalledTimes(5)
})

test('a resposta sem o resumo é uma falha, e não fica guardada', async () => {
  servidor.mockResolvedValueOnce({} as never)
  await expect(carregarPrazosDoDp('alfa/bia')).rejects.toThrow('a conta não rodou')
  await expect(carregarPrazosDoDp('alfa/bia')).resolves.toBe(RESPOSTA)
})
