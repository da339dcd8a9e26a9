// @vitest-environment happy-dom

import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Ativo } from '../tipos'
import { bensSemEndereco } from './semEndereco'
import { useAcervo } from './useAcervo'

/**
 * Vitest lifts vi.mock above the ordinary declarations, so the object shared with the mock is
 * created in vi.hoisted. The test changes it in place.
 */
const quadro = vi.hoisted(() => ({ data: [], carregando: false, erro: null as Error | null }))
const LIDA = { data: [], carregando: false, erro: null }
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  useCollection: (colecao: string) => (colecao === 'funcionarios_quadro' ? quadro : LIDA),
  useDoc: () => ({ ...LIDA, data: null }),
}))
vi.mock('@/sessao/contexto', async original => ({
  ...(await original<object>()),
  useAuth: () => ({ ator: null }),
}))
afterEach(cleanup)

// The radio's holder is missing from the team in all three rows, but only a finished reading may
// say so: until then `pessoas` is null and nothing is reported.
test.each([
  ['enquanto a equipe não chega', { carregando: true }, 0],
  ['se a leitura dela falha', { erro: new Error('caiu') }, 0],
  ['lida a equipe, sem ele', {}, 1],
])('%s, de quem tem o rádio só se diz que já não está no cadastro se se sabe', (_, como, semDono) => {
  // Both fields are reset before each row, or the error of the second would leak into the third.
  Object.assign(quadro, { carregando: false, erro: null, ...como })
  const { result } = renderHook(() => useAcervo())
  const radio = { id: 'r', posseTipo: 'pessoa', posseId: 'jose', posseNome: 'José' } as Ativo
  expect(bensSemEndereco([radio], result.current.quemTemBens)).toHaveLength(semDono)
})
