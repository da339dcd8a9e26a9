// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DEMOROU_A_CARREGAR } from './falhaDaCarga'
import { trazerModelo } from './motor'
import { useModelosDoRosto } from './useModelosDoRosto'

let chegaEmMs = 0
const rede = {
  loadFromUri: () => new Promise(pronto => setTimeout(pronto, chegaEmMs)),
  locateFaces: async () => [],
  detectLandmarks() {},
  computeFaceDescriptor() {},
}
const nets = { tinyFaceDetector: rede, faceLandmark68Net: rede, faceRecognitionNet: rede }
vi.mock('./motor', async original => ({
  ...(await original<typeof import('./motor')>()),
  ligarMotor: async () => ({ nets }),
}))
vi.mock('./quadro', () => ({ congelar: () => null, desenhar: () => ({}) }))

const PARTES = ['face_recognition_model.0.bin', 'face_recognition_model.1.bin', 'face_recognition_model.2.bin']
const guardados = new Map<string, Response>()
const pedidos: string[] = []
let cai = ''
let tipo = 'application/octet-stream'

beforeEach(() => {
  guardados.clear()
  const copia = {
    match: async (endereco: string) => guardados.get(endereco)?.clone(),
    put: async (endereco: string, resposta: Response) => void guardados.set(endereco, resposta),
  }
  vi.stubGlobal('caches', { open: async () => copia })
  vi.stubGlobal('fetch', async (endereco: string) => {
    const nome = endereco.split('/').at(-1)!
    pedidos.push(nome)
    if (nome === cai) throw new TypeError('Failed to fetch')
    return nome.endsWith('.json')
      ? Response.json([{ weights: [], paths: PARTES }])
      : new Response('pesos', { headers: { 'content-type': tipo } })
  })
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

test('o modelo que ficou a meio continua de onde ficou; a página de um proxy não fica no lugar de uma parte', async () => {
  cai = PARTES[1]!
  expect(await trazerModelo('face_recognition')).toBe(false)
  cai = ''
  pedidos.length = 0
  tipo = 'text/html; charset=utf-8'
  expect(await trazerModelo('face_recognition')).toBe(false)
  tipo = 'application/octet-stream'
  expect(await trazerModelo('face_recognition')).toBe(true)
  expect(pedidos).toEqual([PARTES[1], PARTES[1]])
})

test('numa linha fraca a tela diz que demorou, e abre sozinha quando os modelos chegam', async () => {
  vi.useFakeTimers()
  chegaEmMs = 100_000
  const { result } = renderHook(useModelosDoRosto)
  const passar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
  await passar(60_000)
  expect(result.current).toMatchObject({ prontos: false, erro: DEMOROU_A_CARREGAR })
  await passar(40_000)
  expect(result.current).toMatchObject({ prontos: true, erro: '' })
})

test('se a conexão cai a meio dos modelos, a tela tenta outra vez sozinha', async () => {
  vi.useFakeTimers()
  vi.resetModules()
  const deNovo = await import('./useModelosDoRosto')
  chegaEmMs = 0
  cai = PARTES[1]!
  vi.spyOn(rede, 'loadFromUri').mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const { result } = renderHook(deNovo.useModelosDoRosto)
  const passar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
  await passar(1_000)
  expect(result.current).toMatchObject({ prontos: false, erro: expect.stringContaining('Não consegui baixar') })
  cai = ''
  await passar(31_000)
  expect(result.current).toMatchObject({ prontos: true, erro: '' })
})
