// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useMarcaDosEventos } from './useMarcaDosEventos'

/**
 * Vitest lifts the vi.mock factories above the imports, so the state they read has to be hoisted
 * with them.
 */
const tela = vi.hoisted(() => ({ empresaEmissoraId: '' }))
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  useCollection: () => ({
    data: [
      { id: 'clara', nome: 'Maré Clara Limpeza', cnpj: '11222333000181' },
      { id: 'atalaia', nome: 'Atalaia Vigilância', cnpj: '11444777000161' },
    ],
  }),
  // The same document answers for any path. It is spread at call time, so it carries the id the
  // current case has set.
  useDoc: () => ({ data: { nomeExibicao: 'Grupo Maré', ...tela } }),
}))
vi.mock('@/sessao/contexto', async original => ({ ...(await original<object>()), useAuth: () => ({ ator: null }) }))

test.each([
  ['atalaia', 'Atalaia Vigilância', 'CNPJ 11.444.777/0001-61'],
  ['', 'Grupo Maré', null],
])(
  'os papéis dos eventos saem em nome da empresa que se escolheu para eles (%j), e não da primeira',
  (id, ...marca) => {
    // Must come before the render, which reads it through useDoc.
    tela.empresaEmissoraId = id
    const { empresa, sublinha } = renderHook(useMarcaDosEventos).result.current.marca
    expect([empresa, sublinha]).toEqual(marca)
  },
)
