// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { DesfechoDaProva } from '@/data/rosto/pedirProvaDeVida'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { MeuEspelhoPage } from './MeuEspelhoPage'

/**
 * Vitest lifts the mocks above the imports, so the state they share has to be lifted with them.
 * Each case resets it before rendering.
 */
const cena = vi.hoisted(() => ({ quem: {}, desfechos: [] as DesfechoDaProva[], lidas: 0, pedidos: vi.fn() }))
vi.mock('@/sessao/contexto', () => ({ useAuth: () => cena.quem }))
vi.mock('@/shell/inicio/navegar', () => ({ useNavegar: () => () => {} }))
vi.mock('@nuvem/cliente/funcoes', async original => ({
  ...(await original<object>()),
  // Records each request and answers the same for any face, so a case is judged by what was sent,
  // not by whom the server recognised.
  noServidor: () => async (pedido: object) => {
    cena.pedidos(pedido)
    return { nome: 'Rita Lemos', ponto: { dias: [] }, avisos: [] }
  },
}))
vi.mock('@/data/rosto/face', () => ({ loadFaceModels: async () => {} }))
vi.mock('@/data/rosto/faceV2', () => ({ prepararMotorV2: () => {} }))
vi.mock('@/data/rosto/palpebras', () => ({ prepararPalpebras: () => {} }))
// Each capture yields the next number as its descriptor: the first is [1], the second [2]. The
// number in a request thus tells which capture it came from.
vi.mock('@/data/rosto/selfieGuiada', () => ({ guiarSelfie: async () => ({ descriptor: [++cena.lidas] }) }))
// Outcomes are handed out in the order the case lists them, one for each proof asked.
vi.mock('@/data/rosto/pedirProvaDeVida', () => ({
  pedirProvaDeVida: async () => cena.desfechos.shift(),
}))

beforeEach(() => {
  // Gives the page a camera it can open, with no tracks to stop, and a video that already reports
  // a width.
  const getUserMedia = async () => Object.assign(new MediaStream(), { getTracks: () => [] })
  Object.defineProperty(navigator, 'mediaDevices', { value: { getUserMedia }, configurable: true })
  Object.defineProperty(HTMLVideoElement.prototype, 'videoWidth', { value: 640, configurable: true })
})
afterEach(cleanup)

const RELOGIO = { role: 'Dispositivo' }
const RITA = { role: 'Colaborador', profile: { funcionarioId: 'rita' } }
const NAO_PISCOU = 'Não vi você piscar. Tente de novo.'

// The number is the capture expected in the request, and undefined means no request may be made.
// After 'recomecar' the face is taken again, so 'provou' goes with capture 2; sending 1 would pair
// one person's photograph with another's blink.
test.each<[string, object, DesfechoDaProva[], number | undefined, string]>([
  ['num relógio, a fotografia de um colega não abre o ponto dele', RELOGIO, ['expirou'], undefined, NAO_PISCOU],
  ['num relógio, abre-o a quem pisca', RELOGIO, ['provou'], 1, 'Olá, Rita'],
  ['quem tira a fotografia e pisca por ela recomeça do rosto dele', RELOGIO, ['recomecar', 'provou'], 2, 'Olá, Rita'],
  ['com a conta da pessoa, não se pede que pisque', RITA, [], 1, 'Olá, Rita'],
])('%s', async (_, quem, desfechos, rosto, diz) => {
  Object.assign(cena, { quem, desfechos, lidas: 0 })
  cena.pedidos.mockClear()
  render(<MeuEspelhoPage />, { wrapper: ProvedorDeAvisos })
  await screen.findByText(diz)
  // Comparing the whole list also fixes how many requests were made: one when a capture is
  // expected, none otherwise.
  expect(cena.pedidos.mock.calls.map(([{ descriptor }]) => descriptor[0])).toEqual(rosto ? [rosto] : [])
})
