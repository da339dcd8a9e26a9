// @vitest-environment happy-dom
import { act, cleanup, render, renderHook, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AutorizacaoFacial } from './AutorizacaoFacial'
import { useCapturaSelfie } from './useCapturaSelfie'
import { useWebcam } from './useWebcam'

// O motor de verdade é conferido no navegador; aqui o teste diz o que há em cada quadro.
const cena = vi.hoisted(() => ({ leitura: (): number | null => 0, medidas: {}, carga: async () => {} }))
// The number chosen by the scene becomes a one-element descriptor, so the distance between two
// readings is just their difference: 0 and 0.4 are 0.4 apart. Null stands for a frame with no
// face. The box is centred in the 640 by 480 frame and fills 0.375 of its width, so framing passes
// and the tests can concentrate on the other checks.
vi.mock('./face', () => {
  const rosto = (numero: number | null) =>
    numero === null
      ? null
      : { box: { x: 200, y: 120, width: 240, height: 240 }, landmarks: { positions: [] }, descriptor: [numero] }
  return {
    loadFaceModels: () => cena.carga(),
    esperarPelosModelos: () => cena.carga(),
    modelosProntos: () => true,
    getFaceLandmarks: async () => rosto(0),
    getFaceDescriptor: async () => rosto(cena.leitura()),
  }
})
// This promise never settles, which is how the selfie test proves that a capture is still
// delivered, with descriptorV2 null, when the second engine does not arrive.
vi.mock('./motor', async original => ({ ...(await original<object>()), ligarMotor: () => new Promise(() => {}) }))
vi.mock('./quadro', () => ({
  congelar: () => ({ width: 640, height: 480 }),
  desenhar: () => ({}),
  retratoDaSelfie: () => 'retrato',
  fotoDaAutorizacao: () => 'foto',
}))
vi.mock('./qualidadeFoto', async original => ({
  ...(await original<object>()),
  // The scene's measurements are spread last, so a test spoils one of them and keeps good values
  // for the rest.
  medirCaptura: () => ({ luz: 120, estouro: 0, nitidez: 99, yaw: 0.5, olhos: 0.3, ...cena.medidas }),
  aceiteDaCaptura: () => ({ ok: true }),
}))

const stop = vi.fn()
/**
 * Each stream hands out a track with the shared stop, so a test can see that the camera was turned
 * off.
 */
const getUserMedia = vi.fn(async () => Object.assign(new MediaStream(), { getTracks: () => [{ stop }] }))
const passar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
/**
 * Deals the readings in turn, one per call, and starts over at the end of the list.
 */
const emRodizio = (...leituras: number[]) => {
  let vez = 0
  return () => leituras[vez++ % leituras.length]!
}

// leitura is not reset here and carries over from the previous test, so a test that depends on a
// given reading sets its own.
beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  Object.defineProperty(navigator, 'mediaDevices', { value: { getUserMedia }, configurable: true })
  Object.assign(cena, { medidas: {}, carga: async () => {} })
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('a selfie diz o que corrigir, só entrega leituras que concordam e não fica à espera do segundo motor', async () => {
  const aoCapturar = vi.fn()
  const { result } = renderHook(() => useCapturaSelfie(aoCapturar))
  // renderHook draws no video element, so one is put in the ref by hand.
  result.current.videoRef.current = Object.defineProperty(document.createElement('video'), 'videoWidth', { value: 640 })
  cena.medidas = { luz: 10 }
  act(() => void result.current.iniciar())
  await passar(1000)
  expect(result.current).toMatchObject({ progresso: 0, mensagem: 'Está escuro — procure um lugar mais claro' })
  cena.medidas = {}
  await passar(300)
  expect(result.current.progresso).toBe(67)
  cena.medidas = { olhos: 0.1 }
  await passar(150)
  expect(result.current).toMatchObject({ progresso: 0, mensagem: 'Olhe para a câmera com os olhos bem abertos' })
  // Consecutive readings now differ by 0.4, too much to be accepted as the same face, so progress
  // goes back to 0.
  Object.assign(cena, { medidas: {}, leitura: emRodizio(0, 0.4) })
  await passar(450 + 1000)
  expect(result.current).toMatchObject({ progresso: 0, mensagem: 'Quase lá — melhore a luz e segure firme' })
  cena.leitura = emRodizio(0, 0.25)
  await passar(500 + 450 + 3500)
  // Readings of 0 and 0.25 do agree: the descriptor is their mean, 0.125, while both samples are
  // kept as they were read.
  expect(aoCapturar.mock.calls).toEqual([
    [{ descriptor: Float32Array.of(0.125), amostras: [[0], [0.25]], descriptorV2: null, retrato: 'retrato' }],
  ])
  expect(stop).toHaveBeenCalled()
})

test('sem a IA, a selfie diz o que falhou, e não que falta liberar a câmera', async () => {
  cena.carga = () => Promise.reject(new Error('Não consegui baixar a IA.'))
  const { result } = renderHook(() => useCapturaSelfie(() => {}))
  act(() => void result.current.iniciar())
  await passar(0)
  expect(result.current.erro).toBe('Não consegui baixar a IA.')
  expect(stop).toHaveBeenCalled()
})

test('a câmera que abre depois de a tela fechar é desligada; a negada diz por quê', async () => {
  // Unmounts before the getUserMedia promise has resolved, so the stream arrives with no screen
  // left to use it and still has to be stopped.
  renderHook(() => useWebcam()).unmount()
  await passar(0)
  expect(stop).toHaveBeenCalledOnce()
  getUserMedia.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'))
  const { result } = renderHook(() => useWebcam())
  await passar(0)
  expect(result.current).toMatchObject({
    ready: false,
    error: 'Permissão de câmera negada. Libere a câmera no navegador.',
  })
})

// The second column is the wait in milliseconds, and 0 selects the denied camera.
test.each([
  ['a câmera negada', 0, 'camera'],
  ['vinte segundos sem ser reconhecido', 20_000, 'rosto'],
])('quem não confirma o rosto tem a saída que a tela der, com o porquê: %s', async (_, esperou, porque) => {
  const aoSair = vi.fn()
  cena.leitura = () => null
  if (!esperou) getUserMedia.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'))
  const saida = { texto: 'Assinar', aoSair }
  const nada = () => {}
  render(<AutorizacaoFacial titulo="Rosto" autorizadores={[]} saida={saida} aoConfirmar={nada} aoCancelar={nada} />)
  await passar(0)
  if (esperou) {
    await passar(esperou - 1_000)
    // At 19 seconds the way out must still be hidden; the next step reaches 20.5 seconds, past the
    // limit.
    expect(screen.queryByRole('button', { name: 'Assinar' })).toBeNull()
    await passar(1_500)
  }
  screen.getByRole('button', { name: 'Assinar' }).click()
  expect(aoSair).toHaveBeenCalledExactlyOnceWith(porque)
})

test('só autoriza quem está na lista, em leituras seguidas, e uma vez', async () => {
  const aoConfirmar = vi.fn()
  const autorizadores = ['Ana', 'Bia'].map((nome, i) => ({ funcionarioId: nome.toLowerCase(), nome, descriptor: [i] }))
  cena.leitura = () => null
  render(
    <AutorizacaoFacial
      titulo="Rosto"
      comFoto
      autorizadores={autorizadores}
      aoConfirmar={aoConfirmar}
      aoCancelar={() => {}}
    />,
  )
  await passar(0)
  await passar(5000)
  // Five seconds without a face is past the 4-second mark at which dicaSemRosto replaces the plain
  // instruction.
  expect(screen.getByRole('status').textContent).toContain('Ainda não estou vendo seu rosto')
  // Three ways to be refused: 3 is far from both people, 0.5 lies exactly halfway between Ana (0)
  // and Bia (1), and alternating 0 and 1 matches a different person each time, so the run of equal
  // readings restarts at 1.
  for (const leitura of [emRodizio(3), emRodizio(0.5), emRodizio(0, 1)]) {
    cena.leitura = leitura
    await passar(2000)
  }
  expect(aoConfirmar).not.toHaveBeenCalled()
  cena.leitura = () => 0.25
  await passar(2000)
  // Two seconds leave room for several more readings, yet a single call is expected, because the
  // search ends at the first confirmation.
  expect(aoConfirmar.mock.calls).toEqual([
    [{ autorizadorId: 'ana', nome: 'Ana', distancia: 0.25, fotoDataUrl: 'foto' }],
  ])
})
