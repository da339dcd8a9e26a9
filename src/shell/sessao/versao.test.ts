// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import { versaoNoTexto, vigiarNovaVersao } from './versao'

const pagina = (versao: string) =>
  `<!doctype html><script type="module" crossorigin src="/assets/${versao}.js"></script>`

// Only the file name counts, with or without a host before it. A page that names no such file,
// such as a maintenance notice, gives null.
test.each([
  ['no script', pagina('index-B_2-x'), 'index-B_2-x.js'],
  ['num endereço inteiro', '<link href="https://x/assets/index-C3.js">', 'index-C3.js'],
  ['em lugar nenhum', '<p>Em manutenção</p>', null],
])('a versão %s', (_, html, versao) => expect(versaoNoTexto(html)).toBe(versao))

const recarregar = vi.fn()
let publicada = 'index-A1'
/**
 * The page is built at each call, so assigning `publicada` is all a test needs to release another
 * version.
 */
const buscar = vi.fn(async () => new Response(pagina(publicada)))

beforeEach(() => {
  vi.useFakeTimers({ now: 1_800_000_000_000 })
  vi.stubGlobal('fetch', buscar)
  vi.spyOn(location, 'reload').mockImplementation(recarregar)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

test('recarrega quando sai versão nova, nunca por cima de um trabalho nem sem parar', async () => {
  const script = document.createElement('script')
  // An unknown type keeps the element from running as a script, while its address still names
  // index-A1 as the version in use.
  script.type = 'texto/inerte'
  script.src = '/assets/index-A1.js'
  document.head.append(script)
  vigiarNovaVersao()

  publicada = 'index-B2'
  window.dispatchEvent(new Event('online'))
  // Coming back online right after the start does not ask the server yet.
  expect(buscar).not.toHaveBeenCalled()

  // While the page is held, 90 seconds pass without even a request. Once it is released, the same
  // wait brings the reload.
  const soltar = segurarAPagina()
  await vi.advanceTimersByTimeAsync(90_000)
  expect(buscar).not.toHaveBeenCalled()
  soltar()

  await vi.advanceTimersByTimeAsync(90_000)
  expect(recarregar).toHaveBeenCalledOnce()

  // A página voltou na versão velha: a cópia do aparelho ainda não foi trocada.
  vigiarNovaVersao()
  // Ten minutes into the second watch the page has still not reloaded again, though the versions
  // differ. By twenty it has, so a stale copy slows the reloads without ending them.
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(recarregar).toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(recarregar).toHaveBeenCalledTimes(2)
})

test('numa linha fraca espera a versão nova inteira: recarregada antes, a página voltava na velha', async () => {
  // Stands for a worker still downloading; the test moves it by hand through its `state` and the
  // `statechange` event.
  const novo = Object.assign(new EventTarget(), { state: 'installing' })
  const mudar = (state: string) => {
    novo.state = state
    novo.dispatchEvent(new Event('statechange'))
  }
  const getRegistration = async () => ({ update: async () => {}, installing: novo })
  vi.stubGlobal('navigator', Object.assign(Object.create(navigator), { serviceWorker: { getRegistration } }))
  recarregar.mockClear()
  // Clears what earlier tests may have left in the session, so this one starts with no past
  // reload.
  sessionStorage.clear()
  publicada = 'index-C3'
  vigiarNovaVersao()
  await vi.advanceTimersByTimeAsync(3 * 60_000)
  expect(recarregar).not.toHaveBeenCalled()
  // An installed worker may still be waiting while the old one serves the page, so only
  // 'activated' may bring the reload.
  mudar('installed')
  await vi.advanceTimersByTimeAsync(0)
  expect(recarregar).not.toHaveBeenCalled()
  mudar('activated')
  await vi.advanceTimersByTimeAsync(0)
  expect(recarregar).toHaveBeenCalledOnce()
})

test('a página que se abriu com o relógio adiantado, num navegador que recusa o trabalhador, também se atualiza', async () => {
  // A refused lookup of the worker must not stop the update: the reload is expected even though
  // this rejects.
  const getRegistration = async () => {
    throw new DOMException('The user denied permission to use Service Worker.', 'NotSupportedError')
  }
  vi.stubGlobal('navigator', Object.assign(Object.create(navigator), { serviceWorker: { getRegistration } }))
  recarregar.mockClear()
  sessionStorage.clear()
  publicada = 'index-D4'
  vigiarNovaVersao()
  // The clock goes back a day after the watch began, so a time noted at the start now lies in the
  // future. A wait measured from it would last some 24 hours, yet the reload must come within
  // three minutes.
  vi.setSystemTime(Date.now() - 24 * 3_600_000)
  await vi.advanceTimersByTimeAsync(3 * 60_000)
  expect(recarregar).toHaveBeenCalled()
})
