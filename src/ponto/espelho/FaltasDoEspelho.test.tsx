// @vitest-environment happy-dom

import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { FaltasDoEspelho } from './FaltasDoEspelho'
import type { LinhaDoEspelho } from './linhasDoEspelho'

/**
 * vi.mock is moved above the imports, so its factory needs an object that vi.hoisted has already
 * created. The cases change this same object in place.
 */
const turnos = vi.hoisted(() => ({ data: [] as object[], carregando: false, erro: null as Error | null }))
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  // Only 'turnos' follows the case; other collections answer as read and empty.
  useColecaoConferida: (colecao: string) =>
    colecao === 'turnos' ? turnos : { data: [], carregando: false, erro: null },
}))
afterEach(cleanup)

/**
 * The month is taken from this date too, so the test also holds on the first day of a month.
 */
const ONTEM = somarDias(hoje(), -1)
const LINHA = {
  func: { id: 'ana', nome: 'Ana' },
  freq: { apuravel: true, dias: [{ data: ONTEM, status: 'falta' }] },
} as LinhaDoEspelho

test.each([
  ['enquanto os turnos não chegam', { carregando: true }, ''],
  ['se a leitura deles falha', { erro: new Error('caiu') }, 'alert'],
  ['lidos os turnos', {}, 'falta'],
])('%s, só se acusa de faltar quem se sabe que podia ser visto', (_, como, mostra) => {
  // Resets first, because the shared object still carries the previous case's values.
  Object.assign(turnos, { carregando: false, erro: null, ...como })
  render(<FaltasDoEspelho linhas={[LINHA]} mes={ONTEM.slice(0, 7)} />)
  expect([!!screen.queryByText('Ana'), !!screen.queryByRole('alert')]).toEqual([mostra === 'falta', mostra === 'alert'])
})
