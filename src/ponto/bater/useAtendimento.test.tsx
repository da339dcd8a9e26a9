// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { haTrabalhoEmAndamento } from '@/data/trabalho/trabalhoEmAndamento'
import { useAtendimento } from './useAtendimento'

const camera = vi.hoisted(() => ({ videoRef: { current: { readyState: 4 } }, ready: true, error: null }))
vi.mock('@/shell/aparelho/horaDoRelogio')
vi.mock('@/data/rosto/useWebcam', () => ({ useWebcam: () => camera }))
vi.mock('@/data/rosto/quadro', () => ({ congelar: () => ({}) }))
vi.mock('@/data/rosto/qualidadeFoto', () => ({ aceiteDaCaptura: () => ({ ok: true }) }))
vi.mock('@/data/rosto/marcos', () => ({ eyeAspectRatio: () => 0.3, noseTipX: () => 0 }))
vi.mock('@/data/rosto/face', () => ({ getFaceDescriptor: async () => ({ box: { width: 200 }, descriptor: [0] }) }))

test('quem se identifica e vai embora não deixa os botões para o próximo; a batida em curso não é interrompida', async () => {
  vi.useFakeTimers()
  const passar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
  const quem = { daqui: [{ funcionarioId: 'ana', descriptor: [0] }], recentes: new Map() }
  const aoDesistir = vi.fn()
  const { result, unmount } = renderHook(() => useAtendimento({ quem, comProvaDeVida: false, aoDesistir }))
  await passar(300)
  expect(haTrabalhoEmAndamento()).toBe(true)
  await passar(24_000)
  act(() => expect([result.current.comecarABatida(), result.current.comecarABatida()]).toEqual([true, false]))
  await passar(30_000)
  act(() => result.current.mudar({ estado: 'confirm' }))
  await passar(24_999)
  expect(aoDesistir).not.toHaveBeenCalled()
  await passar(1)
  expect(aoDesistir.mock.calls).toEqual([['O ponto NÃO foi batido.']])
  unmount()
  expect(haTrabalhoEmAndamento()).toBe(false)
  vi.useRealTimers()
})

test.each([
  ['não reconhece ninguém', 9, [], 'Não achei o seu rosto: o ponto NÃO foi batido. Tente de novo.'],
  ['só vê quem acabou de bater', 0, ['ana'], 'O ponto que você bateu há pouco já está registrado.'],
])('a câmera que %s desiste, e diz se o ponto contou', async (_, rosto, bateram, frase) => {
  vi.useFakeTimers()
  const quem = {
    daqui: [{ funcionarioId: 'ana', descriptor: [rosto] }],
    recentes: new Map(bateram.map(id => [id, performance.now()])),
  }
  const aoDesistir = vi.fn()
  renderHook(() => useAtendimento({ quem, comProvaDeVida: false, aoDesistir }))
  await act(() => vi.advanceTimersByTimeAsync(26_000))
  expect(aoDesistir.mock.calls).toEqual([[frase]])
  vi.useRealTimers()
})
