// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ContextoDeQuemEntrou } from '@/sessao/contexto'
import { CopiaParaBater } from './CopiaParaBater'

/**
 * Vitest lifts vi.mock above the imports, so a set its factory uses must be hoisted with it.
 */
const lidas = vi.hoisted(() => new Set<string>())
vi.mock('@/data/leituras/ganchos', () => {
  // Stands in for both reading hooks and notes which collections were asked for; the empty data
  // keeps the models from being fetched.
  const ler = (colecao: string) => {
    lidas.add(colecao)
    return { data: [], carregando: false, erro: null }
  }
  return { useCollection: ler, useDoc: ler }
})
vi.mock('../useUltimasBatidas', () => ({ useUltimasBatidas: () => new Map() }))

test.each([
  ['quem bate por si', { role: 'Colaborador', funcionarioId: 'ana' }, {}, true],
  ['quem ainda não tem ficha', { role: 'Colaborador' }, {}, false],
  ['quem não pode abrir a tela do ponto', { role: 'Colaborador', funcionarioId: 'ana' }, { modulos: ['campo'] }, false],
  ['quem bate pelos outros', { role: 'Operacional', funcionarioId: 'rui' }, {}, false],
])('%s: os rostos que o telefone guarda', (_, profile, permissoes, guarda) => {
  // The set is shared by all cases; without this, one case's readings would count for the next.
  lidas.clear()
  const quem = { profile, role: profile.role, permissoes, ator: { ...profile, perfil: profile, permissoes } }
  render(
    <ContextoDeQuemEntrou value={quem as never}>
      <CopiaParaBater />
    </ContextoDeQuemEntrou>,
  )
  expect(lidas.has('biometria')).toBe(guarda)
})
