// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { avisoDoEnderecoLocal } from './ajustes'

test.each([
  ['http://localhost:3000', true],
  ['http://127.0.0.1:3000', true],
  ['http://[::1]:3000', true],
  ['http://192.168.0.7:3000', false],
  ['https://localhost.exemplo.com.br', false],
])('quem recebe um link de %s é avisado de que ele não abre: %s', (origem, avisa) => {
  // The address is read when the function is called, so replacing `location` first is enough. A
  // `VITE_ENDERECO_PUBLICO` set at build time would win over it.
  vi.stubGlobal('location', new URL(origem))
  expect(!!avisoDoEnderecoLocal()).toBe(avisa)
})
