/*
 * Runs pedirProvaDeVida with the real rules of provaDeVida over scripted frames, with no camera or
 * model. The mocks pass the numbers of each frame straight to the code, and fake timers run the
 * waits between frames. What is checked is the outcome and the phrases said to the person. Many
 * values sit just to one side of a limit, so moving a threshold breaks a case here.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pedirProvaDeVida } from './pedirProvaDeVida'

interface Quadro {
  /** O descritor de quem lá está: um número só. */
  quem: number
  abertura: number | undefined
  virada: number
  x: number
  largura: number
}

const RITA = 0
const OUTRO = 9
/**
 * The largest opening is 0.25, so below 0.15 (0.6 of it) the eyes are closed and above 0.2 (0.8 of
 * it) they are open again: 0.14 closes, 0.19 does not reopen.
 */
const ABERTOS: Quadro = { quem: RITA, abertura: 0.25, virada: 0.1, x: 200, largura: 200 }
const FECHADOS = { ...ABERTOS, abertura: 0.14 }
const ENTREABERTOS = { ...ABERTOS, abertura: 0.19 }
/**
 * Stays under the 0.15 that counts as open eyes, so not even a drop to 0.04 begins a blink.
 */
const SEM_OS_VER = { ...ABERTOS, abertura: 0.1 }
/**
 * Turned 0.21 away from ABERTOS, just over the 0.2 that counts as a turn.
 */
const VIRADA = { ...ABERTOS, virada: 0.31 }

/**
 * vi.mock is hoisted above the imports, so its factories may read these two variables only inside
 * functions that run later.
 */
let quadros: (Quadro | null)[] = []
let temPalpebras = true
// The last frame is never taken out: a short list lasts until the deadline.
vi.mock('./quadro', () => ({ congelar: () => (quadros.length > 1 ? quadros.shift() : quadros[0]) }))
vi.mock('./face', () => ({
  // The frame serves as its own landmarks, which is how the mocks of marcos and palpebras find
  // virada and abertura.
  getFaceLandmarks: async (quadro: Quadro | null) =>
    quadro && { box: { x: quadro.x, y: 100, width: quadro.largura, height: quadro.largura }, landmarks: quadro },
  getFaceDescriptor: async (quadro: Quadro) => ({ descriptor: [quadro.quem] }),
}))
vi.mock('./marcos', () => ({ viradaDaCabeca: ({ virada }: Quadro) => virada }))
vi.mock('./palpebras', () => ({
  prepararPalpebras: () => {},
  palpebrasProntas: () => temPalpebras,
  aberturaDosOlhos: async (_: unknown, { abertura }: Quadro) => (temPalpebras ? abertura : undefined),
}))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  temPalpebras = true
})

async function provar(vistos: (Quadro | null)[]) {
  quadros = [...vistos]
  const ditos: string[] = []
  const prova = pedirProvaDeVida({} as HTMLVideoElement, [RITA], dito => ditos.push(dito), new AbortController().signal)
  // Goes past the 12 s deadline, so the await below ends even when nothing was proved.
  await vi.advanceTimersByTimeAsync(13_000)
  return { desfecho: await prova, ditos }
}

const vezes = (quantas: number, quadro: Quadro | null) => Array<typeof quadro>(quantas).fill(quadro)
const sumiu = (quadros: number) => vezes(quadros, null)
/**
 * The centre moves 51, over the 50 allowed (a quarter of the width of 200), so the proof starts
 * again and forgets the closed eyes. In maisPerto it is the width that grows by 51.
 */
const noutroLugar = { ...ABERTOS, x: 251 }
const maisPerto = { ...ABERTOS, x: 174, largura: 251 }

test.each([
  ['pisca', [ABERTOS, FECHADOS, ABERTOS], 'provou'],
  ['já estava de olhos fechados', [FECHADOS, ABERTOS, FECHADOS, ABERTOS], 'provou'],
  ['fecha os olhos e não os abre', [ABERTOS, FECHADOS, ENTREABERTOS], 'expirou'],
  ['só os entrefecha', [ABERTOS, { ...ABERTOS, abertura: 0.16 }, ABERTOS], 'expirou'],
  ['é uma fotografia de olhos fechados', [SEM_OS_VER, { ...SEM_OS_VER, abertura: 0.04 }, SEM_OS_VER], 'expirou'],
  ['vira a cabeça', [ABERTOS, VIRADA], 'provou'],
  ['vira a cabeça, e de lado se reconhece pior', [ABERTOS, { ...VIRADA, quem: 0.54 }], 'provou'],
  ['só anda para o lado', [ABERTOS, { ...ABERTOS, x: 249, virada: 0.29 }], 'expirou'],
  ['salta entre fechar os olhos e abri-los', [ABERTOS, FECHADOS, noutroLugar], 'expirou'],
  ['cresce de repente', [ABERTOS, FECHADOS, maisPerto], 'expirou'],
  ['sai da frente por oito imagens, duas vezes', [...sumiu(8), ABERTOS, ...sumiu(8), ABERTOS], 'expirou'],
  ['sai por nove', [ABERTOS, ...sumiu(9), ABERTOS], 'recomecar'],
  ['mostrou uma fotografia e pisca por ela', [ABERTOS, { ...FECHADOS, quem: OUTRO }, ABERTOS], 'recomecar'],
  ['mostrou uma fotografia de lado e pisca por ela', [VIRADA, { ...FECHADOS, quem: OUTRO }, VIRADA], 'expirou'],
  ['fecha os olhos e põe a fotografia de outro', [ABERTOS, FECHADOS, { ...ABERTOS, quem: OUTRO }], 'recomecar'],
  ['mostrou uma fotografia e vira a cabeça por ela', [ABERTOS, { ...VIRADA, quem: OUTRO }], 'expirou'],
  [
    'tira a fotografia, vira a cabeça, e volta a mostrá-la',
    [ABERTOS, { ...VIRADA, x: 251, quem: OUTRO }, noutroLugar],
    'expirou',
  ],
  ['se vira tanto que mal se reconhece, e volta', [ABERTOS, { ...VIRADA, quem: OUTRO }, VIRADA, ABERTOS], 'provou'],
])('a prova de vida de quem %s', async (_, vistos, desfecho) => expect((await provar(vistos)).desfecho).toBe(desfecho))

const [PISQUE, VIRE] = ['Pisque os olhos devagar', 'Vire o rosto para o lado e volte']

// Twenty frames take about 2.6 s: past the 2 s allowed without seeing open eyes, but short of the
// 5 s allowed without a blink. That is why only SEM_OS_VER gets the second request, and a turn
// nobody asked for still counts.
test('a quem não se vê piscar pede-se que vire o rosto; sem o modelo, logo', async () => {
  expect((await provar([ABERTOS])).ditos).toEqual([PISQUE, VIRE])
  expect((await provar([...vezes(20, SEM_OS_VER), VIRADA])).ditos).toEqual([PISQUE, VIRE])
  expect((await provar([...vezes(20, ABERTOS), VIRADA])).ditos).toEqual([PISQUE])
  temPalpebras = false
  expect(await provar([ABERTOS, VIRADA])).toMatchObject({ desfecho: 'provou', ditos: [VIRE] })
})
