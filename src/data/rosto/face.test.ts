import { expect, test, vi } from 'vitest'
import { detectarRostosLeve, getFaceDescriptor, getFaceLandmarks } from './face'

const lidos: unknown[] = []
const nets = { tinyFaceDetector: { locateFaces: async (quadro: unknown) => lidos.push(quadro) && [] } }
vi.mock('./motor', () => ({ cargaUnica: (carregar: unknown) => carregar, ligarMotor: async () => ({ nets }) }))
vi.mock('./quadro', () => ({ congelar: () => 'imagem parada' }))

test('o motor nunca recebe o vídeo, que pode estar à espera do quadro seguinte', async () => {
  const video = { videoWidth: 640, videoHeight: 480 } as HTMLVideoElement
  await Promise.all([getFaceDescriptor(video), getFaceLandmarks(video), detectarRostosLeve(video)])
  expect(lidos).toEqual(['imagem parada', 'imagem parada', 'imagem parada'])
})
