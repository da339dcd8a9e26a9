// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { canalDoAparelho } from './canalDoAparelho'
import { novoLeitorDeBarras } from './codigoDeBarras'
import { LeitorContinuo } from './LeitorContinuo'
import { LeitorQR } from './LeitorQR'

// A câmera de verdade é conferida num navegador; aqui os quadros vêm da mão do teste.
const camera = vi.hoisted(() => ({
  // Placeholders until a component opens the camera; the mock below then swaps in the callbacks
  // that component passed.
  olhar: (_: { tela: unknown; qr: string | null }): unknown => true,
  falhar: (_: unknown) => {},
  desligar: vi.fn(),
  vezes: 0,
}))
// The factory is hoisted above the imports, so the object it uses has to come from vi.hoisted to
// exist in time.
vi.mock('./camera', () => ({
  olharPelaCamera: (_: unknown, olhar: typeof camera.olhar, falhar: typeof camera.falhar) => {
    // Keeps the callbacks of the latest opening, so a test can deliver a frame or a failure by
    // hand, and counts how often the camera was opened.
    Object.assign(camera, { olhar, falhar, vezes: camera.vezes + 1 })
    return camera.desligar
  },
}))

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  // The camera object is shared by the tests here, so a count left by one would spoil the next.
  camera.vezes = 0
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

/**
 * Waits for the reader's own handling of the frame inside act, so state changes are applied before
 * the assertions.
 */
const mostrar = (qr: string | null) => act(async () => void (await camera.olhar({ tela: null, qr })))
const passar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

test('um código parado na frente da câmera é lido uma vez; fora dela por 2,5 s, é lido de novo', async () => {
  const aoLer = vi.fn()
  render(<LeitorContinuo aoLer={aoLer} abrirCamera />)
  // The code shows up every second for ten seconds. The gaps of 1 s never reach 2.5 s, so it stays
  // a single reading.
  for (let s = 0; s < 10; s++) {
    await mostrar('A')
    await passar(1_000)
  }
  expect(aoLer.mock.calls).toEqual([['A']])
  await mostrar('B')
  // A counts again at once because B came in between; the last A has no other code before it and
  // needs the 2.5 s of absence. That makes A, B, A, A.
  await mostrar('A')
  await passar(2_500)
  await mostrar('A')
  expect(aoLer.mock.calls.flat()).toEqual(['A', 'B', 'A', 'A'])
})

test('quem pediu uma leitura só fica com a câmera desligada; sem permissão, a pessoa digita', async () => {
  const aoLer = vi.fn()
  render(<LeitorContinuo aoLer={aoLer} abrirCamera fecharAoLer />)
  await mostrar('A')
  expect(camera.desligar).toHaveBeenCalled()
  // The button to turn the camera on is found because the reading turned it off. The refusal is
  // then delivered to the camera opened by this click.
  act(() => screen.getByRole('button', { name: 'Ligar a câmera' }).click())
  act(() => camera.falhar(new DOMException('', 'NotAllowedError')))
  expect(screen.getByRole('alert').textContent).toBe(
    'Não consegui abrir a câmera (sem permissão). Digite o número ou use o leitor de mão.',
  )
})

test('o leitor de um QR só para no primeiro, e recomeça quando quem o abriu pede outro', async () => {
  const primeiro = vi.fn()
  const ver = (aoLer: (texto: string) => void) => <LeitorQR aoLer={aoLer} aoFechar={() => {}} />
  const { rerender } = render(ver(() => {}))
  // Swapping the callback before anything is read must not reopen the camera, and the reading has
  // to go to the newest callback, not to the one from the first render.
  rerender(ver(primeiro))
  expect(camera.vezes).toBe(1)
  await mostrar('A')
  expect(primeiro.mock.calls).toEqual([['A']])
  expect(camera.vezes).toBe(1)
  // After a reading, a new callback is the request for another one, so the camera opens a second
  // time.
  rerender(ver(() => {}))
  expect(camera.vezes).toBe(2)
})

test('o leitor de barras do aparelho olha um quadro em quatro, e não volta depois de falhar', async () => {
  // First look finds a code, every later one fails. Sixteen frames at one in four would give four
  // looks; the failure on the second ends them, so detect is called twice.
  const detect = vi
    .fn()
    .mockResolvedValueOnce([{ rawValue: '789' }])
    .mockRejectedValue(new Error('quebrou'))
  const formatos: string[][] = []
  class Detector {
    static getSupportedFormats = async () => ['ean_13', 'aztec', 'qr_code']
    detect = detect
    constructor({ formats }: { formats: string[] }) {
      formatos.push(formats)
    }
  }
  vi.stubGlobal('BarcodeDetector', Detector)
  const ler = novoLeitorDeBarras()
  // The supported formats arrive through a promise, so the detector is built a little after the
  // reader. The expected list also shows that aztec is left out and that qr_code moves ahead of
  // ean_13.
  await vi.waitFor(() => expect(formatos).toEqual([['qr_code', 'ean_13']]))
  const lidos = []
  for (let i = 0; i < 16; i++) lidos.push(await ler(document.createElement('canvas')))
  expect(lidos.filter(Boolean)).toEqual(['789'])
  expect(detect).toHaveBeenCalledTimes(2)
})

test.each([
  ['Mozilla/5.0 (Linux; Android 14) TarvoApp/3', 'app'],
  ['Mozilla/5.0 (Linux; Android 14) Mobile', 'web-celular'],
  ['Mozilla/5.0 (X11; Linux x86_64)', 'web-computador'],
])('quem decide de %s decide de "%s"', (userAgent, canal) => {
  // With no touch points reported, the user agent alone has to tell the three channels apart.
  vi.stubGlobal('navigator', { userAgent, maxTouchPoints: 0 })
  expect(canalDoAparelho()).toBe(canal)
})
