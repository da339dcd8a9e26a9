/*
 * Runs the clock check against a fake server whose only answer is its `Date` header, or a failure,
 * and a device clock that the tests move by hand. Importing the module again after a reset plays
 * the part of a page reload: module state is lost, while the stubbed `localStorage` keeps what was
 * saved. Faking `performance` along with `Date` matters because `setSystemTime` shifts only the
 * date, whereas advancing the timers moves both, which is how a changed clock is told from time
 * going by.
 */
import { guardadorNaMemoria } from '@nuvem/cliente/nuvem'
import { afterEach, expect, test, vi } from 'vitest'

const AGORA = Date.UTC(2026, 2, 10, 12)
/**
 * The header carries whole seconds, and `AGORA` falls on one, so nothing is lost to rounding.
 */
const adiante = (segundos: number) => async () =>
  new Response(null, { headers: { date: new Date(AGORA + segundos * 1000).toUTCString() } })

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// Ten seconds is under the 15 s threshold and counts as no deviation, while twenty is applied in
// full. Both failures leave the deviation at 0 and give their reason.
test.each([
  ['20 s adiante', adiante(20), 20_000, null],
  ['uma hora atrás', adiante(-3600), -3_600_000, null],
  ['10 s adiante', adiante(10), 0, null],
  ['sem dizer a hora', async () => new Response(), 0, 'sem_cabecalho_date'],
  ['fora do ar', () => Promise.reject(new TypeError()), 0, 'TypeError'],
])('com o servidor %s', async (_, responder, desvio, falha) => {
  // The measurement in progress lives in a module variable, so without the reset the second case
  // would get the first one's answer.
  vi.resetModules()
  const { conferirRelogio } = await import('./horaDoRelogio')
  const { agoraEmMs } = await import('@/data/calendario/fuso')
  const pedir = vi.fn(responder)
  vi.stubGlobal('fetch', pedir)
  vi.useFakeTimers({ now: AGORA, toFake: ['Date'] })
  await Promise.all([conferirRelogio(), conferirRelogio()])
  // Three calls, two of them at once, must share a single request.
  expect([agoraEmMs() - AGORA, (await conferirRelogio()).falha, pedir.mock.calls.length]).toEqual([desvio, falha, 1])
})

test('recarregado sem rede, o aparelho com a hora errada continua acertado; o que acertaram no meio mede de novo', async () => {
  // `resetModules` returns `vi`, which is truthy, so the `&&` goes on to the import.
  const carregar = () => vi.resetModules() && import('./horaDoRelogio')
  vi.stubGlobal('localStorage', guardadorNaMemoria())
  vi.stubGlobal('fetch', adiante(-10_800))
  vi.useFakeTimers({ now: AGORA, toFake: ['Date', 'performance'] })
  await (await carregar()).conferirRelogio()

  vi.stubGlobal('fetch', () => Promise.reject(new TypeError()))
  const recarregado = await carregar()
  await recarregado.conferirRelogio()
  expect(recarregado.agoraDoRelogio()).toBe(AGORA - 10_800_000)

  vi.stubGlobal('fetch', adiante(7_200))
  const atrasado = await carregar()
  await atrasado.conferirRelogio()
  // The saved deviation of two hours now sits on top of a corrected clock: four hours ahead
  // against a floor of two, so it measures again and gets 0.
  vi.setSystemTime(AGORA + 7_200_000)
  vi.stubGlobal('fetch', adiante(7_200))
  await atrasado.reconferirRelogio()
  expect(atrasado.agoraDoRelogio()).toBe(AGORA + 7_200_000)
})

test('o aparelho que ligou quatro minutos atrasado, e depois se acertou, dá a hora certa', async () => {
  vi.resetModules()
  vi.stubGlobal('localStorage', guardadorNaMemoria())
  vi.stubGlobal('fetch', adiante(240))
  vi.useFakeTimers({ now: AGORA, toFake: ['Date', 'performance'] })
  const ligado = await import('./horaDoRelogio')
  await ligado.conferirRelogio()
  vi.setSystemTime(AGORA + 240_000)
  await ligado.reconferirRelogio()
  expect(ligado.agoraDoRelogio()).toBe(AGORA + 240_000)
})

test('o aparelho que volta no tempo não dá hora a uma batida, nem recarregado sem rede, até falar com o servidor', async () => {
  const carregar = () => vi.resetModules() && import('./horaDoRelogio')
  vi.stubGlobal('localStorage', guardadorNaMemoria())
  vi.stubGlobal('fetch', adiante(0))
  vi.useFakeTimers({ now: AGORA, toFake: ['Date', 'performance'] })
  const ligado = await carregar()
  await ligado.conferirRelogio()
  vi.advanceTimersByTime(7_200_000)
  expect(ligado.agoraDoRelogio()).toBe(AGORA + 7_200_000)
  // Back to one hour past `AGORA` while the floor stands at two: no time is given rather than a
  // wrong one.
  vi.setSystemTime(AGORA + 3_600_000)
  expect(ligado.agoraDoRelogio()).toBeNaN()

  vi.stubGlobal('fetch', () => Promise.reject(new TypeError()))
  const recarregado = await carregar()
  await recarregado.reconferirRelogio()
  expect(recarregado.agoraDoRelogio()).toBeNaN()
  vi.stubGlobal('fetch', adiante(7_200))
  // The failed measurement is still remembered, and `conferirRelogio` alone would return it; this
  // call discards it and asks again. The server is one hour ahead of the device, which brings
  // 3,600,000 up to 7,200,000.
  await recarregado.reconferirRelogio()
  expect(recarregado.agoraDoRelogio()).toBe(AGORA + 7_200_000)
})
