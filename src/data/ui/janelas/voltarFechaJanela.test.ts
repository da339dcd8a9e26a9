// @vitest-environment happy-dom
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { ouvirOVoltar, voltarFecha } from './voltarFechaJanela'

/**
 * Drives the back-button handling by hand, with history.back replaced by a stub that goes nowhere.
 * Each arrival is imitated by writing the address through History.prototype, which bypasses the
 * replacements set on history itself, and then dispatching popstate. The tests share the module's
 * state and the listeners that the first one installs, so their order matters.
 */
const voltar = vi.spyOn(history, 'back').mockReturnValue()
beforeAll(() => void vi.useFakeTimers())
afterAll(() => void vi.useRealTimers())

test('quem muda de tela enquanto a janela fechada ainda sai do histórico fica na tela nova', () => {
  const roteador = vi.fn<() => void>()
  // Has to come before the router's listener: stopImmediatePropagation silences just the listeners
  // added later.
  ouvirOVoltar()
  addEventListener('popstate', roteador)
  history.replaceState({ idx: 0 }, '', '/agenda')

  for (const tela of ['/painel', '/folha']) {
    const antes = { estado: history.state, endereco: location.pathname }
    const fechou = voltarFecha(() => {})
    fechou()
    vi.advanceTimersByTime(0)
    expect(voltar).toHaveBeenCalledOnce()
    voltar.mockClear()
    // A tela nova ainda acerta o seu endereço, e o roteador conta os lugares a partir do que lê no histórico.
    history.pushState({ idx: history.state.idx + 1 }, '', '/')
    // Both calls wait in a queue until popstate, yet history.state already reads the queued idx.
    // From idx 0, the push asks for 1 and this line reads 1 back.
    history.replaceState({ idx: history.state.idx }, '', tela)
    // O navegador chega à entrada de antes da janela.
    History.prototype.replaceState.call(history, antes.estado, '', antes.endereco)
    dispatchEvent(new PopStateEvent('popstate'))
    expect([location.pathname, history.state]).toEqual([tela, { idx: antes.estado.idx + 1 }])
  }
  expect(roteador).not.toHaveBeenCalled()
})

test('onde não há aonde voltar, o endereço não fica à espera para sempre', () => {
  voltarFecha(() => {})()
  vi.advanceTimersByTime(0)
  history.pushState({ idx: 9 }, '', '/ponto')
  // No popstate comes, so the 2000 ms wait runs out and the queued address is applied.
  vi.advanceTimersByTime(2_000)
  expect([location.pathname, history.state]).toEqual(['/ponto', { idx: 9 }])
})

test('quem volta e responde que fica na janela continua a fechá-la com o voltar, sem sair da tela', () => {
  const fechar = vi.fn<() => void>()
  voltarFecha(fechar)
  for (const vez of [1, 2]) {
    expect(history.state.janelaDoApp).toBe(true)
    // The open window's entry keeps janelaDoApp through this call, and the plain { idx: 9 } is
    // written back on the return. Without it, the check at the top of the second round would pass
    // on a leftover state.
    history.replaceState({ idx: 9 }, '')
    dispatchEvent(new PopStateEvent('popstate', { state: { idx: 9 } }))
    expect(fechar).toHaveBeenCalledTimes(vez)
    dispatchEvent(new Event('click'))
  }
})

test('quem salta para outra tela enquanto a janela ainda se fecha chega a ela', () => {
  const roteador = vi.fn<(evento: PopStateEvent) => void>()
  addEventListener('popstate', roteador)
  history.replaceState({ idx: 4 }, '', '/eventos')
  const fechar = vi.fn<() => void>()
  const fechou = voltarFecha(fechar)
  History.prototype.replaceState.call(history, { idx: 2 }, '', '/agenda')
  // idx 2 is not the place where the window's entry was made, so the event goes on to the router
  // and fechar is not called.
  dispatchEvent(new PopStateEvent('popstate', { state: { idx: 2 } }))
  expect(roteador).toHaveBeenCalledOnce()
  expect(fechar).not.toHaveBeenCalled()
  fechou()
  vi.advanceTimersByTime(0)
  expect([location.pathname, history.state]).toEqual(['/agenda', { idx: 2 }])
})
