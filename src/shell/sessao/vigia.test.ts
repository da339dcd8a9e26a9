// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'

const AGORA = 1_800_000_000_000
const MINUTO = 60_000

type Vigia = typeof import('./vigia')

/** Cada página tem a sua memória: o módulo é carregado de novo; o armazenamento e o canal são do navegador. */
async function abrirPagina(): Promise<Vigia> {
  vi.resetModules()
  return import('./vigia')
}

function conferir({ vigiarSessaoDoNavegador }: Vigia) {
  const aoEncerrar = vi.fn()
  const aoSeguir = vi.fn()
  const parar = vigiarSessaoDoNavegador(aoEncerrar, { aoSeguir })
  paradas.push(parar)
  return { aoEncerrar, aoSeguir, parar }
}

const paradas: (() => void)[] = []
const ultimoSinal = () => Number(localStorage.getItem('tarvo:sessao:ultimoSinal'))
const sinalDe = (ms: number) => localStorage.setItem('tarvo:sessao:ultimoSinal', String(ms))

class CanalDeTeste extends EventTarget {
  static abertos = new Set<CanalDeTeste>()
  constructor() {
    super()
    CanalDeTeste.abertos.add(this)
  }
  postMessage(data: string) {
    for (const outro of CanalDeTeste.abertos)
      if (outro !== this) setTimeout(() => outro.dispatchEvent(new MessageEvent('message', { data })))
  }
  close() {
    CanalDeTeste.abertos.delete(this)
  }
}

beforeEach(() => {
  vi.useFakeTimers({ now: AGORA })
  vi.stubGlobal('BroadcastChannel', CanalDeTeste)
  localStorage.clear()
})

afterEach(() => {
  for (const parar of paradas.splice(0)) parar()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

describe('um navegador reaberto', () => {
  test.each([
    ['30 s depois continua', AGORA - MINUTO / 2, 'segue'],
    ['60 s depois acabou', AGORA - MINUTO, 'encerra'],
    ['com o relógio atrasado acabou', AGORA + MINUTO, 'encerra'],
    ['sem sinal nenhum continua', 0, 'segue'],
  ])('%s', async (_, sinal, desfecho) => {
    sinalDe(sinal)
    const pagina = await abrirPagina()
    // Só aparece antes da resposta a página que nenhuma resposta encerraria.
    expect(pagina.podeSeguirJa()).toBe(desfecho === 'segue')
    const { aoEncerrar, aoSeguir } = conferir(pagina)
    vi.advanceTimersByTime(399)
    expect(aoSeguir).not.toHaveBeenCalled()
    vi.advanceTimersByTime(1)
    expect([aoSeguir, aoEncerrar].map(f => f.mock.calls.length)).toEqual(desfecho === 'segue' ? [1, 0] : [0, 1])
  })

  test('a página que já se mostrou não se encerra por a decisão chegar tarde', async () => {
    sinalDe(AGORA - MINUTO / 2)
    const { aoSeguir, aoEncerrar } = conferir(await abrirPagina())
    vi.setSystemTime(AGORA + 9 * MINUTO)
    vi.advanceTimersByTime(400)
    expect([aoSeguir, aoEncerrar].map(f => f.mock.calls.length)).toEqual([1, 0])
  })

  test('sem rede, ninguém é posto para fora', async () => {
    sinalDe(AGORA - 9 * MINUTO)
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
    const { aoSeguir } = conferir(await abrirPagina())
    vi.advanceTimersByTime(400)
    expect(aoSeguir).toHaveBeenCalledOnce()
  })

  test('recarregar antes da decisão não ressuscita a sessão', async () => {
    sinalDe(AGORA - 9 * MINUTO)
    conferir(await abrirPagina())
    window.dispatchEvent(new Event('pagehide'))
    expect(ultimoSinal()).toBe(AGORA - 9 * MINUTO)
  })

  test('quem acabou de digitar a senha entra, por mais velho que seja o sinal', async () => {
    sinalDe(AGORA - 9 * MINUTO)
    const pagina = await abrirPagina()
    pagina.marcarSessaoViva(Date.now())
    const { aoSeguir } = conferir(pagina)
    vi.advanceTimersByTime(400)
    expect(aoSeguir).toHaveBeenCalledOnce()
  })
})

describe('várias abas', () => {
  test('a que está aberta responde pela nova, mesmo sem sinal recente', async () => {
    conferir(await abrirPagina())
    vi.advanceTimersByTime(400)
    const nova = await abrirPagina()
    sinalDe(AGORA - 9 * MINUTO)
    const { aoSeguir } = conferir(nova)
    vi.advanceTimersByTime(400)
    expect(aoSeguir).toHaveBeenCalledOnce()
  })

  test('duas restauradas juntas não mantêm uma à outra', async () => {
    sinalDe(AGORA - 9 * MINUTO)
    const abas = [conferir(await abrirPagina()), conferir(await abrirPagina())]
    vi.advanceTimersByTime(400)
    for (const { aoEncerrar } of abas) expect(aoEncerrar).toHaveBeenCalledOnce()
  })
})

test('quando a empresa deixa de conservar as sessões, quem está usando o sistema continua', async () => {
  sinalDe(AGORA - 9 * MINUTO)
  const pagina = await abrirPagina()
  pagina.confirmarSemConferir()
  vi.advanceTimersByTime(60 * MINUTO)
  expect(pagina.podeSeguirJa()).toBe(true)
  const { aoSeguir, aoEncerrar } = conferir(pagina)
  vi.advanceTimersByTime(400)
  expect([aoSeguir, aoEncerrar].map(f => f.mock.calls.length)).toEqual([1, 0])
})

test('página já conferida passa na hora, e dá sinal até parar', async () => {
  const pagina = await abrirPagina()
  conferir(pagina).parar()
  vi.advanceTimersByTime(400)
  const primeira = conferir(pagina)
  vi.advanceTimersByTime(400)
  primeira.parar()
  sinalDe(1)
  const { aoSeguir, parar } = conferir(pagina)
  expect(aoSeguir).toHaveBeenCalledOnce()
  vi.advanceTimersByTime(10_000)
  expect(ultimoSinal()).toBe(Date.now())
  parar()
  vi.advanceTimersByTime(30_000)
  expect(ultimoSinal()).toBe(Date.now() - 30_000)
})
