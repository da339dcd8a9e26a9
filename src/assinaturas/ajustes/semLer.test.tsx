// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { CertificadoDigitalConfig } from './CertificadoDigitalConfig'
import { configParaEdicao } from './config'
import { SetoresEResponsaveis } from './SetoresEResponsaveis'

/**
 * The state sits in vi.hoisted because vi.mock is moved above the imports and its factory could
 * not reach an ordinary const. The mocked hooks spread this one object at each call, so a test
 * changes what they return by writing into it before rendering.
 */
const leitura = vi.hoisted(() => ({ carregando: false, erro: null as Error | null }))
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  useCollection: () => ({ data: [], ...leitura }),
  useDoc: () => ({ data: null, ...leitura }),
}))
afterEach(cleanup)

/**
 * Rosana's uid u1 is never found, since the mocked collection is empty in each case; only the
 * loading and error flags differ.
 */
const setores = [{ id: 'dp', nome: 'DP', responsaveis: [{ uid: 'u1', nome: 'Rosana', email: 'rosana@empresa.com' }] }]
const FORM = configParaEdicao({ setores })

test.each([
  ['enquanto os usuários não chegam', { carregando: true, erro: null }, false],
  ['se a leitura deles falha', { carregando: false, erro: new Error('caiu') }, false],
  ['lidos, sem ela entre eles', { carregando: false, erro: null }, true],
])('%s, o responsável só aparece como desativado quando se sabe que o está', (_, como, desativada) => {
  // Both keys are overwritten because the object is shared and nothing resets it between tests.
  Object.assign(leitura, como)
  render(<SetoresEResponsaveis form={FORM} mudar={() => {}} erros={{}} />)
  expect(screen.getByText(/^Rosana/).textContent!.includes('desativado')).toBe(desativada)
  expect(!!screen.queryByRole('alert')).toBe(!!como.erro)
})

test('as formas de assinar que não se conseguiram ler não aparecem todas ligadas', () => {
  Object.assign(leitura, { carregando: false, erro: new Error('caiu') })
  render(<CertificadoDigitalConfig />, { wrapper: ProvedorDeAvisos })
  // The mocked document is null, so default choices could be drawn as if they had been read; the
  // failure must leave no checkbox at all.
  expect(screen.queryAllByRole('checkbox')).toEqual([])
  expect(screen.getByRole('alert')).toBeTruthy()
})
