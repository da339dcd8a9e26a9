// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pedirConfirmacao } from './perguntas'
import { ouvirOVoltar, useTelaDeCelular, voltarFecha } from './voltarFechaJanela'

/**
 * Runs the window and back-button code against a small imitation of browser history: a list of
 * entries and a current position. Pushes and replacements change the list at once, while back and
 * forward move on a timer and then dispatch popstate. Each test starts on /ronda with /inicio
 * behind it, so reaching /inicio means the screen was left. The module's own state outlives each
 * test, so a window left open would carry over.
 */
interface Entrada {
  state: unknown
  url: string
}

/** O histórico de um navegador, que anda um instante depois de se lho pedir. */
function abrirNavegador() {
  const mostrar = History.prototype.replaceState
  const entradas: Entrada[] = []
  let aqui = -1
  // With 1 it moves ahead and drops whatever lay in front; with 0 it swaps the current entry. At
  // position 0 of three entries, a push leaves two.
  const guardar = (onde: number) => (state: unknown, _: string, url?: string | URL | null) => {
    mostrar.call(history, state, '', url)
    aqui += onde
    entradas.splice(aqui, onde ? entradas.length : 1, { state, url: location.pathname + location.search })
  }
  // These go on the prototype because the module puts its own pushState and replaceState on
  // history and later deletes them, which would take a spy set there with them.
  vi.spyOn(History.prototype, 'pushState').mockImplementation(guardar(1))
  vi.spyOn(History.prototype, 'replaceState').mockImplementation(guardar(0))
  const andar = (passos: number) => () =>
    void setTimeout(() => {
      // Looked up when the timer fires. With no entry there, no popstate comes, as in a browser
      // with nothing behind.
      const destino = entradas[aqui + passos]
      if (!destino) return
      aqui += passos
      mostrar.call(history, destino.state, '', destino.url)
      dispatchEvent(new PopStateEvent('popstate', { state: destino.state }))
    })
  vi.spyOn(history, 'back').mockImplementation(andar(-1))
  vi.spyOn(history, 'forward').mockImplementation(andar(1))
}

const onde = () => location.pathname + location.search
/**
 * Long enough for the chained zero-delay timers and the move forward, and well short of the
 * module's 2000 ms wait.
 */
const passar = () => vi.advanceTimersByTime(50)
function voltar() {
  history.back()
  passar()
}
function abrir(nome: string, fechadas: string[], aoFechar = () => {}) {
  const fechar = () => {
    fechadas.push(nome)
    aoFechar()
    soltar()
  }
  const soltar = voltarFecha(fechar)
  return fechar
}

beforeEach(() => {
  vi.useFakeTimers()
  abrirNavegador()
  history.pushState({ idx: 0 }, '', '/inicio')
  history.pushState({ idx: 1 }, '', '/ronda')
  ouvirOVoltar()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test('cada voltar fecha só a janela de cima, sem um toque entre um e outro; o último sai da tela', () => {
  const fechadas: string[] = []
  abrir('alteração', fechadas)
  abrir('câmera', fechadas)
  voltar()
  expect([fechadas, onde()]).toEqual([['câmera'], '/ronda'])
  voltar()
  expect([fechadas, onde()]).toEqual([['câmera', 'alteração'], '/ronda'])
  voltar()
  expect(onde()).toBe('/inicio')
})

test('a pergunta que o voltar abre conta com a entrada que já havia: uma nova, sem um toque, o navegador saltava-a', () => {
  const fechadas: string[] = []
  const soltar = voltarFecha(() => abrir('pergunta', fechadas))
  vi.mocked(History.prototype.pushState).mockClear()
  voltar()
  voltar()
  expect([fechadas, onde()]).toEqual([['pergunta'], '/ronda'])
  expect(History.prototype.pushState).not.toHaveBeenCalled()
  // The first window is still open and holds its history entry; releasing it and letting the
  // timers run gives the entry back before the next test.
  soltar()
  passar()
})

test('numa tela de celular, o voltar diz "não" à pergunta que ela fez, e só o seguinte sai dela', async () => {
  renderHook(() => useTelaDeCelular(true))
  const responder = vi.fn<(sim: boolean) => void>()
  // An earlier return can leave toque null, which abriuPeloEndereco reads as a window that the
  // back button already closes. A click records a touch on this screen.
  document.body.click()
  await act(async () => void pedirConfirmacao('Aprovar o pedido?').then(responder))
  await act(async () => voltar())
  expect([responder.mock.calls, onde()]).toEqual([[[false]], '/ronda'])
  voltar()
  expect(onde()).toBe('/inicio')
})

test('o endereço que a janela troca ao fechar-se é o da tela, e não fica outro atrás dele', () => {
  const fechadas: string[] = []
  history.replaceState({ idx: 1 }, '', '/ronda?carro=1')
  // The new address is written on the window's entry, while the one beneath still has ?carro=1
  // until the return copies /ronda onto it.
  abrir('carro', fechadas, () => history.replaceState({ idx: 1 }, '', '/ronda'))()
  passar()
  expect(onde()).toBe('/ronda')
  voltar()
  expect(onde()).toBe('/inicio')
})

test('de volta da tela a que uma janela levou, um só voltar sai desta', () => {
  const fechar = abrir('menu', [])
  history.pushState({ idx: 2 }, '', '/mensagens')
  fechar()
  passar()
  // This lands on the entry the menu left behind, still /ronda. The next return finds no window to
  // close there and goes back once more by itself, to /inicio.
  voltar()
  expect(onde()).toBe('/ronda')
  voltar()
  expect(onde()).toBe('/inicio')
})
