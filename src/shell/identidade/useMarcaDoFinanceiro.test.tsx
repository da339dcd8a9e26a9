// @vitest-environment happy-dom
import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { EmpresaProvider } from '../empresa/EmpresaProvider'
import { useMarcaDoFinanceiro } from './useMarcaDoFinanceiro'

const CLARA = { id: 'clara', nome: 'Maré Clara Limpeza', cnpj: '11222333000181' }
const ATALAIA = { id: 'atalaia', nome: 'Atalaia Vigilância', cnpj: '11444777000161' }
const PORTO = { id: 'porto', nome: 'Porto Eventos' }
const TODAS = [CLARA, ATALAIA, PORTO]

/**
 * vi.mock is hoisted above the imports, so the state it reads has to be hoisted too. The cases
 * change this object in place, and the mocks read it at each call.
 */
const tela = vi.hoisted(() => ({ empresas: [] as object[], permissoes: {}, nomeExibicao: '', nomeDaEmpresa: '' }))
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  // Both mocks ignore their arguments: any collection gives the companies and any document gives
  // the two names.
  useCollection: () => ({ data: tela.empresas, carregando: false }),
  useDoc: () => ({ data: { nomeExibicao: tela.nomeExibicao, nomeDaEmpresa: tela.nomeDaEmpresa }, carregando: false }),
}))
vi.mock('@/sessao/contexto', async original => ({
  ...(await original<object>()),
  useAuth: () => ({ role: 'Financeiro', permissoes: tela.permissoes, ator: tela }),
}))
// Unmounts the provider, so that each case mounts a new one.
afterEach(cleanup)

const DE_CLARA = ['Maré Clara Limpeza', 'CNPJ 11.222.333/0001-81']
const DE_ATALAIA = ['Atalaia Vigilância', 'CNPJ 11.444.777/0001-61']
const DO_GRUPO = ['Grupo Maré', null]
/**
 * The mocked collection filters nothing, so the companies this person can see are listed by hand
 * to match the permission.
 */
const SO_ATALAIA = { empresas: [ATALAIA], permissoes: { empresasPermitidas: ['atalaia'] } }
const SO_DUAS = { empresas: [ATALAIA, PORTO], permissoes: { empresasPermitidas: ['atalaia', 'porto'] } }

// A typed name serves for the group only if it isn't that of one of its companies: ATALAIA
// VIGILANCIA matches Atalaia Vigilância despite capitals and accent, and gives way to the general
// wording.
test.each([
  ['a soma de todas, com o nome do grupo', { nomeExibicao: 'Grupo Maré' }, DO_GRUPO],
  ['a soma de todas, sem que ninguém digitasse um nome', {}, ['Todas as empresas do grupo', null]],
  [
    'a soma de todas, com o nome de uma delas',
    { nomeExibicao: 'ATALAIA VIGILANCIA' },
    ['Todas as empresas do grupo', null],
  ],
  ['a soma de todas, antes de haver nome nenhum', { nomeDaEmpresa: '' }, ['Todas as empresas do grupo', null]],
  ['o que se vê com uma escolhida no topo', { noTopo: 'atalaia' }, DE_ATALAIA],
  ['o que é de outra do que a do topo', { noTopo: 'atalaia', empresaId: 'clara' }, DE_CLARA],
  [
    'o que é de todas, esteja qual estiver no topo',
    { noTopo: 'atalaia', empresaId: '', nomeExibicao: 'Grupo Maré' },
    DO_GRUPO,
  ],
  ['a soma de quem só tem uma', { empresas: [CLARA] }, DE_CLARA],
  ['o que é de todas, de quem só tem uma', { empresas: [CLARA], empresaId: '' }, DE_CLARA],
  ['a soma de quem só pode ver uma', { ...SO_ATALAIA, empresaId: '' }, DE_ATALAIA],
  [
    'o que é do grupo inteiro, por quem só pode ver uma',
    { ...SO_ATALAIA, empresaId: null },
    ['Todas as empresas do grupo', null],
  ],
  ['o que é do grupo inteiro, que é uma só', { empresas: [CLARA], empresaId: null }, DE_CLARA],
  ['a soma de duas, por quem não vê a terceira, que dá o nome', SO_DUAS, ['Uma parte do grupo', null]],
])('%s', (_, { noTopo = '', empresaId, ...resto }: Caso, marca) => {
  // Every field is reset before the case's own values go in, so nothing carries over.
  // nomeDaEmpresa starts as CLARA's name, the only sign in SO_DUAS of a company outside the
  // visible list.
  Object.assign(tela, { empresas: TODAS, permissoes: {}, nomeExibicao: '', nomeDaEmpresa: CLARA.nome, ...resto })
  // Has to be in place before the provider is rendered; an empty string means that no company is
  // chosen.
  sessionStorage.setItem('tarvo.empresa', noTopo)
  const { empresa, sublinha } = renderHook(() => useMarcaDoFinanceiro(empresaId), { wrapper: EmpresaProvider }).result
    .current
  expect([empresa, sublinha]).toEqual(marca)
})

interface Caso {
  noTopo?: string
  /**
   * Absent, it follows the company chosen at the top; empty, it means all those the person can
   * see; null, the entire group. With SO_ATALAIA, empty gives Atalaia's own name and CNPJ, while
   * null gives the general wording.
   */
  empresaId?: string | null
  empresas?: object[]
  permissoes?: object
  nomeExibicao?: string
  nomeDaEmpresa?: string
}
