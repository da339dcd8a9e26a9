/*
 * Checks, with a fake engine, what face.ts hands to the detector and which of several faces it
 * picks.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { detectarRostosLeve, getFaceDescriptor, getFaceLandmarks } from './face'

const lidos: unknown[] = []
let achados: object[] = []
/**
 * Gives back the detection it received, so the chosen face can be read in the result.
 */
class DetectSingleFaceLandmarksTask {
  private readonly lido: Promise<object>
  constructor(lido: Promise<object>) {
    this.lido = lido
  }
  run = () => this.lido
}
/**
 * push returns the new length, which is never 0 here, so the expression records the frame and
 * yields achados.
 */
const nets = { tinyFaceDetector: { locateFaces: async (quadro: unknown) => lidos.push(quadro) && achados } }
vi.mock('./motor', () => ({
  cargaUnica: (carregar: unknown) => carregar,
  ligarMotor: async () => ({ nets, DetectSingleFaceLandmarksTask }),
}))
vi.mock('./quadro', () => ({ congelar: () => 'imagem parada' }))

const video = { videoWidth: 640, videoHeight: 480 } as HTMLVideoElement
beforeEach(() => {
  achados = []
})

test('o motor nunca recebe o vídeo, que pode estar à espera do quadro seguinte', async () => {
  await Promise.all([getFaceDescriptor(video), getFaceLandmarks(video), detectarRostosLeve(video)])
  expect(lidos).toEqual(['imagem parada', 'imagem parada', 'imagem parada'])
})

test('com uma fila atrás, lê-se quem está à frente, e não quem se vê melhor', async () => {
  const rosto = (score: number, width: number) => ({ score, box: { width, area: width ** 2 } })
  // Score times area decides: 0.95 × 14400 = 13680, 0.7 × 40000 = 28000 and 0.8 × 3600 = 2880, so
  // the widest wins despite its lowest score.
  achados = [rosto(0.95, 120), rosto(0.7, 200), rosto(0.8, 60)]
  expect(await getFaceLandmarks(video)).toMatchObject({ box: { width: 200 } })
})
