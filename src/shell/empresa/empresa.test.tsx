// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeAll, expect, test } from 'vitest'
import { useEmpresa } from '@/sessao/empresa'
import { AuthProvider } from '../inicio/AuthProvider'
import { EmpresaFixa, EmpresaProvider } from './EmpresaProvider'

/**
 * A company without `ativo` counts as active; just "Velha" is switched off.
 */
const EMPRESAS = [
  { id: 'a', nome: 'Alfa' },
  { id: 'b', nome: 'Beta' },
  { id: 'c', nome: 'Gama' },
  { id: 'velha', nome: 'Velha', ativo: false },
]
/**
 * One record per company plus one with no company, so filtering this list shows exactly what a
 * person would see.
 */
const REGISTROS = ['a', 'b', 'c', 'velha', null]

/**
 * One server serves the whole file, so data written by a test stays for the next ones unless it is
 * put back.
 */
const servidor = await abrirServidorDosTestes()
beforeAll(async () => {
  const lote = servidor.banco.lote()
  for (const { id, ...dados } of EMPRESAS) lote.gravar(`orgs/alfa/empresas/${id}`, dados)
  await servidor.banco.escrever(lote)
})
// The choice lives in `sessionStorage` and would otherwise carry over to the next test.
afterEach(() => {
  cleanup()
  sessionStorage.clear()
})

/**
 * The limit stays on the server after the test. RH is never limited here, which is why the tests
 * of someone who sees everything use it.
 */
const permitir = (papel: PapelDeTeste, ...empresasPermitidas: string[]) =>
  servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids[papel]}`, { permissoes: { empresasPermitidas } })

async function abrir(papel: PapelDeTeste, fixa?: string) {
  await entrarNoTeste(servidor, papel)
  return mostrar(fixa)
}

/**
 * Mounts without signing in, so a test can prepare the network or storage between the two steps.
 * An empty `fixa` still mounts `EmpresaFixa`; only undefined leaves it out.
 */
function mostrar(fixa?: string) {
  const dentro = ({ children }: { children: ReactNode }) => (
    <AuthProvider>
      <EmpresaProvider>
        {fixa === undefined ? children : <EmpresaFixa empresaId={fixa}>{children}</EmpresaFixa>}
      </EmpresaProvider>
    </AuthProvider>
  )
  const { result } = renderHook(useEmpresa, { wrapper: dentro })
  return result
}

const passam = ({ pertenceEmpresa }: ReturnType<typeof useEmpresa>) => REGISTROS.filter(pertenceEmpresa)

test('quem vê todas escolhe uma, e a escolha continua depois de recarregar', async () => {
  const filtro = await abrir('RH')
  await waitFor(() => expect(filtro.current.empresasVisiveis.map(e => e.nome)).toEqual(['Alfa', 'Beta', 'Gama']))
  // With no limit and no choice nothing is filtered, so even the inactive company's record passes
  // though the menu does not offer it.
  expect(passam(filtro.current)).toEqual(REGISTROS)
  act(() => filtro.current.setEmpresaSelecionada('b'))
  expect(passam(filtro.current)).toEqual(['b', null])
  // Unmounting without clearing the storage plays the part of a reload.
  cleanup()
  const deNovo = await abrir('RH')
  await waitFor(() => expect(deNovo.current.haEmpresas).toBe(true))
  expect(deNovo.current.empresaSelecionada).toBe('b')
})

test('a escolhida que a cópia do aparelho ainda não tem volta a sê-lo quando o servidor responde', async () => {
  const pagina = await entrarNoTeste(servidor, 'RH')
  const antes = mostrar()
  await waitFor(() => expect(antes.current.haEmpresas).toBe(true))
  cleanup()
  pagina.semRede()
  await servidor.banco.gravar('orgs/alfa/empresas/nova', { nome: 'Nova' })
  // Stored before mounting, because the provider reads the storage once, as its initial state.
  sessionStorage.setItem('tarvo.empresa', 'nova')
  const filtro = mostrar()
  // The device's copy lacks "nova", so the provider falls back to all companies but keeps the
  // stored id, which becomes valid again when the server answers.
  await waitFor(() => expect(filtro.current.haEmpresas).toBe(true))
  pagina.voltarRede()
  // No record in the list belongs to "nova", so just the one without a company passes.
  await waitFor(() => expect(passam(filtro.current)).toEqual([null]))
  expect(filtro.current.empresaSelecionada).toBe('nova')
  await servidor.banco.apagar('orgs/alfa/empresas/nova')
})

test('quem só vê duas nunca recebe a terceira, nem enquanto as empresas chegam', async () => {
  // The stored choice is a company outside the limit, so it must be ignored from the start.
  sessionStorage.setItem('tarvo.empresa', 'c')
  await permitir('Financeiro', 'a', 'b')
  const vistos: unknown[][] = []
  await entrarNoTeste(servidor, 'Financeiro')
  const anotar = () => {
    const filtro = useEmpresa()
    // Renders before the role is known are skipped, since the filter is not in use then. Those
    // after it are recorded even while companies are loading.
    if (filtro.usaFiltroDeEmpresa) vistos.push(passam(filtro))
    return filtro
  }
  const dentro = ({ children }: { children: ReactNode }) => (
    <AuthProvider>
      <EmpresaProvider>{children}</EmpresaProvider>
    </AuthProvider>
  )
  const { result } = renderHook(anotar, { wrapper: dentro })
  await waitFor(() => expect(result.current.podeVerTodas).toBe(true))
  expect(result.current.empresaSelecionada).toBe('')
  expect(vistos.flat()).not.toContain('c')
  expect(passam(result.current)).toEqual(['a', 'b', null])
})

test('uma empresa só é escolhida sozinha, e a segunda não nasce escondida', async () => {
  await permitir('Operacional', 'a')
  const filtro = await abrir('Operacional')
  // Being the only known company, "a" is selected without being stored. When "b" is allowed, the
  // selection therefore returns to all instead of sticking to "a".
  await waitFor(() => expect(filtro.current.empresaSelecionada).toBe('a'))
  expect(filtro.current.podeVerTodas).toBe(false)
  await permitir('Operacional', 'a', 'b')
  await waitFor(() => expect(filtro.current.podeVerTodas).toBe(true))
  expect(passam(filtro.current)).toEqual(['a', 'b', null])
})

test('a que se desativa continua à mão, no fim da lista: nada do que é dela some, e o que começa é da outra', async () => {
  await permitir('Financeiro', 'a', 'b')
  await servidor.banco.atualizar('orgs/alfa/empresas/a', { ativo: false })
  const filtro = await abrir('Financeiro')
  await waitFor(() => expect(filtro.current.empresasVisiveis.map(({ nome }) => nome)).toEqual(['Beta', 'Alfa']))
  expect(passam(filtro.current)).toEqual(['a', 'b', null])
  const nasce = () => [filtro.current.empresaDoQueComeca, filtro.current.empresaDoQueSeLanca]
  // With nothing selected, "b" is the only active company and serves both purposes.
  expect(nasce()).toEqual(['b', 'b'])
  act(() => filtro.current.setEmpresaSelecionada('a'))
  // Choosing the inactive "a" affects entries being posted, but something that starts still goes
  // to "b".
  expect(nasce()).toEqual(['b', 'a'])
  await servidor.banco.atualizar('orgs/alfa/empresas/a', { ativo: true })
})

test('quem não é do escritório não lê empresas, e nada é filtrado', async () => {
  const filtro = await abrir('Colaborador')
  await waitFor(() => expect(passam(filtro.current)).toEqual(REGISTROS))
  expect(filtro.current.empresasVisiveis).toEqual([])
})

// The id is trimmed, so " b " becomes "b". One outside the visible list refuses every record, even
// the one without a company. An empty id with three visible companies selects none and lets those
// three through, but not "velha".
test.each([
  ['a de dentro', ' b ', 'b', ['b', null]],
  ['uma que a pessoa não vê', 'velha', 'velha', []],
  ['nenhuma, havendo várias', '', '', ['a', 'b', 'c', null]],
])('presa a uma empresa: %s', async (_, fixa, escolhida, esperados) => {
  const filtro = await abrir('RH', fixa)
  await waitFor(() => expect(filtro.current.haEmpresas).toBe(true))
  // Inside `EmpresaFixa` the setter does nothing, so choosing "c" must leave the selection as it
  // was.
  act(() => filtro.current.setEmpresaSelecionada('c'))
  expect(filtro.current.empresaSelecionada).toBe(escolhida)
  expect(passam(filtro.current)).toEqual(esperados)
})
