// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { guardarCodigoPedido, lerCodigoPedido, porMandarDoLink, type RespostaPorMandar } from './guardadosNoAparelho'

// The order matters: one test replaces localStorage with an object that has no clear, so the real
// one must be back before it is emptied.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
  localStorage.clear()
  sessionStorage.clear()
})

const RESPOSTA: RespostaPorMandar = {
  rascunho: { forma: 'unica', valores: { nome: 'Rui' } },
  naoSei: false,
  nota: '',
  versao: 3,
  sobre: { rascunho: { forma: 'unica', valores: { nome: 'Davi' } }, naoSei: false, nota: '' },
  envio: 'e1',
  saiu: true,
}

test('a resposta por mandar espera no aparelho, e não para sempre', () => {
  vi.useFakeTimers({ now: new Date('2026-01-01') })
  localStorage.setItem('outra-coisa', '1')
  porMandarDoLink('l1').guardar('contador', RESPOSTA)
  // Day 89 after saving, when the answer must still be there; the later date, 2 April, is day 91.
  vi.setSystemTime(new Date('2026-03-31'))
  // Another link does not see the answer, even for the same question.
  expect(porMandarDoLink('l2').ler('contador')).toBeNull()
  expect(porMandarDoLink('l1').ler('contador')).toMatchObject(RESPOSTA)
  vi.setSystemTime(new Date('2026-04-02'))
  // Just opening the storage of any link sweeps out what has expired, including what belongs to
  // l1. The key that is not its own must survive.
  porMandarDoLink('l2')
  expect(Object.keys(localStorage)).toEqual(['outra-coisa'])
})

test('quem vai ao e-mail buscar o código, e volta com a página recarregada, ainda o pode escrever', () => {
  vi.useFakeTimers({ now: new Date('2026-01-01T12:00:00Z') })
  guardarCodigoPedido('t1', 'ana@x.com', 'O código chega.')
  // Nine minutes after the request the message is still returned; at eleven it is gone.
  vi.setSystemTime(new Date('2026-01-01T12:09:00Z'))
  expect(lerCodigoPedido('t1', 'ana@x.com')).toBe('O código chega.')
  // Both the first argument and the e-mail must match.
  expect([lerCodigoPedido('t1', 'bia@x.com'), lerCodigoPedido('t2', 'ana@x.com')]).toEqual(['', ''])
  vi.setSystemTime(new Date('2026-01-01T12:11:00Z'))
  expect(lerCodigoPedido('t1', 'ana@x.com')).toBe('')
})

test('o aparelho sem onde guardar diz que não guardou', () => {
  // Throws as a browser does when storage is full; guardar must answer false instead of letting it
  // through.
  const cheia = () => {
    throw new DOMException('cheio', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { setItem: cheia })
  expect(porMandarDoLink('l1').guardar('contador', RESPOSTA)).toBe(false)
})
