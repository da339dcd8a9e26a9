// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { enderecoNoSite } from './site'

test('o caminho vira um endereço que se pode mandar a alguém', () => {
  // The path and query are there to be dropped: a path starting with "/" replaces both.
  vi.stubGlobal('location', new URL('https://sistema.exemplo.com.br/app/painel?aba=1'))
  expect(enderecoNoSite('/parear')).toBe('https://sistema.exemplo.com.br/parear')
})
