// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import type { ModeloDeTextos } from '../propostas/camadas'
import { lerRascunhos } from './rascunhosDosTextos'
import { useTextosEmEdicao } from './useTextosEmEdicao'

/**
 * vi.mock is lifted above the imports, so the list its factory uses has to be hoisted as well. It
 * holds the functions that complete the pending writes.
 */
const { gravacoes } = vi.hoisted(() => ({ gravacoes: [] as (() => void)[] }))
/**
 * splice(0) empties the list while handing it over, so a later call finishes only the writes
 * started since.
 */
const acabarDeGravar = () => {
  for (const acabar of gravacoes.splice(0)) acabar()
}
// The fake writes stay pending until acabarDeGravar runs, which opens the interval in which the
// test goes on typing.
vi.mock('@/data/gravacao/itens', () => {
  const gravar = () => new Promise<string>(pronto => gravacoes.push(() => pronto('modelo-novo')))
  return { addItem: gravar, updateItem: gravar, criarComId: gravar }
})

afterEach(cleanup)

const autor = { uid: 'u', nome: 'Ana', email: '' }
/**
 * A single array for all renders keeps the memos that depend on guardados stable.
 */
const SEM_NADA: ModeloDeTextos[] = []
const usar = () =>
  renderHook(() => useTextosEmEdicao({ orgId: 'casa', guardados: SEM_NADA, autor }), { wrapper: ProvedorDeAvisos })
    .result
const camada = (texto: string) => ({ textos: { 'cond.vigencia': texto }, ocultos: null })

test('o que se escreve enquanto se grava continua por salvar', async () => {
  const central = usar()
  await act(async () => void (await central.current.abrirModelo()))
  act(() => void central.current.mudarModelo({ nome: 'Condomínio', camada: camada('Dois anos.') }))
  // The promise is not awaited: it cannot settle before acabarDeGravar, so waiting here would hang
  // the test.
  await act(async () => void central.current.salvarModelo())
  act(() => void central.current.mudarModelo({ camada: camada('Três anos.') }))
  await act(async () => acabarDeGravar())
  // Com o id do que acabou de nascer: salvar de novo não faz outro.
  expect(central.current.modelo).toMatchObject({ id: 'modelo-novo', camada: camada('Três anos.') })

  act(() => central.current.mudarEmpresa(camada('Um ano.')))
  await act(async () => void central.current.salvarEmpresa())
  act(() => central.current.mudarEmpresa(camada('Um ano e meio.')))
  await act(async () => acabarDeGravar())
  expect(central.current.camadaDaEmpresa).toEqual(camada('Um ano e meio.'))
})

test('duas abas abertas guardam cada uma o seu rascunho', async () => {
  localStorage.clear()
  // Both hooks start from empty storage, so the second one knows nothing of the draft the first is
  // about to write. Opening a model there must leave that draft in place.
  const uma = usar()
  const outra = usar()
  act(() => uma.current.mudarEmpresa(camada('Um ano.')))
  await act(async () => void (await outra.current.abrirModelo()))
  expect(lerRascunhos('casa')).toMatchObject({ empresa: { camada: camada('Um ano.') }, modelo: { id: null } })
})
