// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { porMandarDoLink, type RespostaPorMandar } from './guardadosNoAparelho'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
  localStorage.clear()
})

const RESPOSTA: RespostaPorMandar = {
  rascunho: { forma: 'unica', valores: { nome: 'Rui' } },
  naoSei: false,
  nota: '',
  versao: 3,
  envio: 'e1',
  saiu: true,
}

test('a resposta por mandar espera no aparelho, e não para sempre', () => {
  vi.useFakeTimers({ now: new Date('2026-01-01') })
  localStorage.setItem('outra-coisa', '1')
  porMandarDoLink('l1').guardar('contador', RESPOSTA)
  vi.setSystemTime(new Date('2026-03-31'))
  expect(porMandarDoLink('l2').ler('contador')).toBeNull()
  expect(porMandarDoLink('l1').ler('contador')).toMatchObject(RESPOSTA)
  vi.setSystemTime(new Date('2026-04-02'))
  porMandarDoLink('l2')
  expect(Object.keys(localStorage)).toEqual(['outra-coisa'])
})

test('o aparelho sem onde guardar diz que não guardou', () => {
  const cheia = () => {
    throw new DOMException('cheio', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { setItem: cheia })
  expect(porMandarDoLink('l1').guardar('contador', RESPOSTA)).toBe(false)
})
