// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { haTrabalhoEmAndamento } from '@/data/trabalho/trabalhoEmAndamento'
import { useAtendimento } from './useAtendimento'

/**
 * Hoisted because the mock factories run before the module body. It is one fixed object, so
 * videoRef keeps its identity between renders and the search effect is not restarted.
 */
const camera = vi.hoisted(() => ({ videoRef: { current: { readyState: 4 } }, ready: true, error: null }))
vi.mock('@/shell/aparelho/horaDoRelogio')
vi.mock('@/data/rosto/useWebcam', () => ({ useWebcam: () => camera }))
vi.mock('@/data/rosto/quadro', () => ({ congelar: () => ({}) }))
vi.mock('@/data/rosto/qualidadeFoto', () => ({ aceiteDaCaptura: () => ({ ok: true }) }))
// semNinguem is read at each call, not when the mock is built, so a test can set it just before
// rendering.
vi.mock('@/data/rosto/face', () => ({ getFaceDescriptor: async () => (semNinguem ? null : { descriptor: [0] }) }))
// A proof that runs out after 12 seconds lets two of them fit in the 25-second search.
vi.mock('@/data/rosto/pedirProvaDeVida', () => ({
  pedirProvaDeVida: () => new Promise(acabar => setTimeout(acabar, 12_000, 'expirou')),
}))
/**
 * Keeps only the codes. The mock holds this same array, so tests empty it in place instead of
 * replacing it.
 */
const falhas = vi.hoisted((): string[] => [])
vi.mock('../aparelhos/telemetria/telemetria', () => ({
  registrarFalhaDoRelogio: (_: string, { codigo }: { codigo: string }) => falhas.push(codigo),
}))
let semNinguem = false

test('quem se identifica e vai embora não deixa os botões para o próximo; a batida em curso não é interrompida', async () => {
  vi.useFakeTimers()
  const passar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
  const quem = { daqui: [{ funcionarioId: 'ana', descriptor: [0] }], recentes: new Map() }
  const aoDesistir = vi.fn()
  const { result, unmount } = renderHook(() => useAtendimento({ quem, comProvaDeVida: false, aoDesistir }))
  // Enough for one look; with no proof of life asked, recognition goes straight to confirm.
  await passar(300)
  expect(haTrabalhoEmAndamento()).toBe(true)
  await passar(24_000)
  // Both calls happen before a redraw, so the second is refused by the ref and not by the drawn
  // state.
  act(() => expect([result.current.comecarABatida(), result.current.comecarABatida()]).toEqual([true, false]))
  // Longer than the window, yet nothing gives up: success has cleared the timer.
  await passar(30_000)
  // Returning to confirm starts a full new window, which is why 24,999 ms stay quiet and one more
  // ends it.
  act(() => result.current.mudar({ estado: 'confirm' }))
  await passar(24_999)
  expect(aoDesistir).not.toHaveBeenCalled()
  await passar(1)
  expect(aoDesistir.mock.calls).toEqual([['O ponto NÃO foi batido.']])
  unmount()
  expect(haTrabalhoEmAndamento()).toBe(false)
  vi.useRealTimers()
})

const TIRE = 'Tire boné, óculos e máscara, e tente de novo.'
const EXPIROU = 'prova_de_vida_expirou'

// The second column is the number stored for ana, or null when nobody is in front of the camera;
// the third lists who punched a moment ago.
test.each([
  ['não vê ninguém', null, [], 'Não achei o seu rosto: o ponto NÃO foi batido. Tente de novo.', []],
  [
    'vê um rosto que ninguém tem',
    9,
    [],
    `Não reconheci o seu rosto: o ponto NÃO foi batido. ${TIRE}`,
    ['rosto_nao_reconhecido'],
  ],
  [
    'reconhece quem não pisca',
    0,
    [],
    'Reconheci você, mas não vi você piscar: o ponto NÃO foi batido. Tente de novo.',
    [EXPIROU, EXPIROU],
  ],
  ['só vê quem acabou de bater', 0, ['ana'], 'O ponto que você bateu há pouco já está registrado.', []],
])(
  'a câmera que %s desiste, diz porquê, e a central conta o que falhou',
  async (_, rosto, bateram, frase, contadas) => {
    vi.useFakeTimers()
    semNinguem = rosto === null
    falhas.length = 0
    // The camera reads 0 whenever there is a face, so a stored 9 is a stranger and a stored 0 is
    // ana.
    const quem = {
      daqui: [{ funcionarioId: 'ana', descriptor: [rosto ?? 0] }],
      recentes: new Map(bateram.map(id => [id, performance.now()])),
    }
    const aoDesistir = vi.fn()
    renderHook(() => useAtendimento({ quem, comProvaDeVida: true, aoDesistir }))
    // Just past the 25-second window. The assertion below also requires that giving up happened
    // exactly once.
    await act(() => vi.advanceTimersByTimeAsync(26_000))
    expect([aoDesistir.mock.calls, falhas]).toEqual([[[frase]], contadas])
    vi.useRealTimers()
  },
)
