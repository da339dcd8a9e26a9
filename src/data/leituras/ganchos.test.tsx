// @vitest-environment happy-dom

import { gravarDocumento, onde, ordenarPor } from '@nuvem/cliente/banco'
import { entrarNoTeste, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { Vista } from '@nuvem/cliente/vista'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, expectTypeOf, test, vi } from 'vitest'
import { ligarAmbiente } from '@/sessao/ambiente'
import type { Grupo } from '@/sessao/tipos'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { addItem, updateItem } from '../gravacao/itens'
import { useColecaoConferida, useColecaoDoCliente, useCollection, useDoc, useDocumentosPorId } from './ganchos'
import { useLerDeNovo } from './lerDeNovo'
import { docDoAmbiente, semColecao } from './referencias'
import { lerUmaVez } from './umaVez'

interface ComNome {
  id: string
  nome: string
  clienteId?: string
}

const servidor = await abrirServidorDosTestes()
/**
 * Set by usar, or by the tests that sign in on their own, so that they can spy on the
 * subscriptions of the page in use.
 */
let pagina: PaginaDeTeste

afterEach(cleanup)

/**
 * The collection and document hooks learn who signed in through useAuth, so they need the provider
 * around them.
 */
const dentro = ({ children }: { children: ReactNode }) => <AuthProvider>{children}</AuthProvider>

/**
 * Signs in before drawing, so the provider finds a session. Without initialProps the spread adds
 * nothing, and the hook is drawn without props.
 */
async function usar<R, P>(papel: PapelDeTeste, gancho: (props: P) => R, initialProps?: P) {
  pagina = await entrarNoTeste(servidor, papel)
  return renderHook(gancho, { wrapper: dentro, ...(initialProps && { initialProps }) })
}

test('a lista acompanha o banco com uma escuta só, ainda que as restrições se refaçam a cada desenho', async () => {
  const { result, rerender } = await usar('Admin', () => useCollection<ComNome>('grupos', ordenarPor('nome')))
  expect(result.current).toEqual({ data: [], carregando: true, erro: null })
  await waitFor(() => expect(result.current.carregando).toBe(false))
  // The spy starts only after the first load, so the listening that opened the list is not
  // counted, and whatever it catches later is an extra one.
  const assinar = vi.spyOn(pagina.nuvem, 'assinar')
  const id = await act(() => addItem('grupos', { nome: 'Noite' }))
  await act(() => addItem('grupos', { nome: 'Dia' }))
  await waitFor(() => expect(result.current.data.map(g => g.nome)).toEqual(['Dia', 'Noite']))
  const [, noite] = result.current.data
  await act(() => addItem('grupos', { nome: 'Feriado' }))
  await waitFor(() => expect(result.current.data).toHaveLength(3))
  // Compares the object itself, not its content: comoRegistro keeps one record per unchanged
  // document. Feriado now sits between Dia and Noite, so the record is found by id and not by
  // position.
  expect(result.current.data.find(g => g.id === id)).toBe(noite)
  rerender()
  // Each drawing calls ordenarPor again and builds a new query, but useMesmasPerguntas keeps the
  // earlier one while mesmoAlvo finds them equal, so the effect does not run again.
  expect(assinar).not.toHaveBeenCalled()
})

test('quem recebe só as próprias linhas pede só por elas, e o servidor atende', async () => {
  // Both rows have the status the hook asks for, so that filter alone cannot explain why
  // falta-pessoa-2 is absent from the answer.
  await servidor.armazem.gravar({
    id: 'faltas-de-teste',
    escritas: ['pessoa-1', 'pessoa-2'].map(funcionarioId => ({
      op: 'gravar',
      caminho: `orgs/alfa/ocorrencias/falta-${funcionarioId}`,
      dados: { funcionarioId, status: 'Falta' },
    })),
  })
  const { result } = await usar('Colaborador', () => useCollection('ocorrencias', onde('status', '==', 'Falta')))
  await waitFor(() => expect(result.current.carregando).toBe(false))
  expect(result.current).toEqual({
    data: [{ id: 'falta-pessoa-1', funcionarioId: 'pessoa-1', status: 'Falta' }],
    carregando: false,
    erro: null,
  })
})

test('a coleção que o papel não recebe nem se pergunta, e o console diz uma vez só', async () => {
  const info = vi.spyOn(console, 'info').mockImplementation(() => {})
  const { result } = await usar('Cliente', () => [
    useCollection('funcionarios'),
    useCollection('funcionarios', ordenarPor('nome')),
    useCollection(semColecao),
  ])
  await waitFor(() => expect(result.current[0]!.carregando).toBe(false))
  const recusada = { data: [], carregando: false, erro: null, semAcesso: expect.stringContaining('(colaborador)') }
  // The third hook also gets an empty list, but without semAcesso: semColecao means that nothing
  // was asked for, not that reading was denied.
  expect(result.current).toEqual([recusada, recusada, { data: [], carregando: false, erro: null }])
  // Two hooks ask for funcionarios, yet jaAvisadas lets one notice through. That set lasts as long
  // as the module, so a later test here would not see the notice for funcionarios again.
  expect(info.mock.calls.filter(([texto]) => String(texto).startsWith('[useCollection]'))).toHaveLength(1)
  info.mockRestore()
})

test('quem passa a ver outros postos continua com a tela aberta, sem os que deixou de ver', async () => {
  const postos = ['cais', 'doca', 'farol']
  await Promise.all(postos.map(nome => servidor.banco.gravar(`orgs/alfa/postos/${nome}`, { nome })))
  const piscadas: unknown[] = []
  const { result } = await usar('RH', () => {
    const lidos = useCollection('postos', ordenarPor('nome'))
    // Keeps each drawing in which the person would have seen the list empty, loading or failed,
    // even if it lasted a single render that waitFor would miss.
    if (!lidos.data.length || lidos.carregando || lidos.erro) piscadas.push(lidos)
    return lidos.data.map(({ id }) => id)
  })
  await waitFor(() => expect(result.current).toEqual(postos))
  // The first load is rightly empty, so its drawings are thrown away before the rights start to
  // change.
  piscadas.length = 0
  // The steps narrow, widen and then swap the rights. In the last one, cais and doca are on
  // screen: aindaAoAlcance keeps doca at once, and farol joins when the new query answers.
  for (const postosPermitidos of [['cais'], ['cais', 'doca'], ['doca', 'farol']]) {
    const limites = { 'permissoes.postosPermitidos': postosPermitidos }
    await act(() => servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, limites))
    await waitFor(() => expect(result.current).toEqual(postosPermitidos))
  }
  expect(piscadas).toEqual([])
})

test('quem perde o acesso e o tem de volta com a página adormecida acorda com a tela como estava', async () => {
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {})
  await servidor.banco.gravar<string>('orgs/alfa/postos/mole', { nome: 'mole', lado: 'norte' })
  const { result } = await usar('RH', () => useCollection('postos', onde('lado', '==', 'norte')))
  const perfil = `orgs/alfa/usuarios/${servidor.uids.RH}`
  // An empty list does not limit the person here: the wait below ends only once mole has arrived.
  await act(() => servidor.banco.atualizar(perfil, { 'permissoes.postosPermitidos': [] }))
  await waitFor(() => expect(result.current.data).toHaveLength(1))
  // Tudo o que chega dentro de um ato se desenha de uma vez, como ao acordar.
  await act(async () => {
    // The rights go to cais, which leaves mole out, and back again. Drawn together, the two
    // changes leave the question as it was, so only the refusal handler in useConsulta can make it
    // ask again. The read after each change puts a round trip between them.
    for (const postosPermitidos of [['cais'], []]) {
      await servidor.banco.atualizar(perfil, { 'permissoes.postosPermitidos': postosPermitidos })
      await lerUmaVez('grupos')
    }
  })
  // Longer than the two seconds for which escutar holds a refusal back, so an error still on its
  // way would have reached the screen by now.
  await act(() => new Promise(pronto => setTimeout(pronto, 2_500)))
  expect(result.current).toMatchObject({ data: [{ id: 'mole' }], carregando: false, erro: null })
  registro.mockRestore()
})

test('quem conclui do que não veio ouve que o servidor falha: não espera para sempre, nem toma a cópia por resposta', async () => {
  pagina = await entrarNoTeste(servidor, 'Admin')
  // Keeps the real method before the spy replaces it, because subscriptions to anything but grupos
  // must still reach the server.
  const assinar = pagina.nuvem.assinar.bind(pagina.nuvem)
  let dizer = (_: Pick<Vista, 'daCopia' | 'atrasada'>) => {}
  vi.spyOn(pagina.nuvem, 'assinar').mockImplementation((consulta, assinante) => {
    if (!consulta.colecao.endsWith('/grupos')) return assinar(consulta, assinante)
    const docs: Vista['docs'] = []
    // When aoVer hands back a function, it runs inside the same act, so the expectation after each
    // call already sees the result.
    dizer = estado => act(() => assinante.aoVer({ docs, temPendencias: false, ...estado })?.())
    return () => {}
  })
  const { result } = renderHook(() => useColecaoConferida('grupos'), { wrapper: dentro })
  // Until the hook subscribes to grupos, dizer is still the empty function and the first state
  // would be lost.
  await waitFor(() =>
    expect(pagina.nuvem.assinar).toHaveBeenCalledWith(
      expect.objectContaining({ colecao: 'orgs/alfa/grupos' }),
      expect.anything(),
    ),
  )
  // A copy that is not late settles nothing: the hook has no confirmed answer yet and goes on
  // loading. Once the copy is late, the same silence becomes the unavailable error.
  dizer({ daCopia: true, atrasada: false })
  expect(result.current).toEqual({ data: [], carregando: true, erro: null })
  dizer({ daCopia: true, atrasada: true })
  expect(result.current).toMatchObject({ carregando: false, erro: { code: 'unavailable' } })
  dizer({ daCopia: false, atrasada: false })
  expect(result.current).toEqual({ data: [], carregando: false, erro: null })
  // O que o servidor já confirmou fica na tela, e quem faz contas com ele sabe que pode ter mudado.
  dizer({ daCopia: true, atrasada: true })
  expect(result.current).toEqual({ data: [], carregando: false, erro: null, porAtualizar: true })
})

test('um documento nunca aparece no lugar de outro, nem o de um ambiente no outro', async () => {
  const { result, rerender } = await usar(
    'Admin',
    ({ id }: { id: string }) =>
      [
        useDoc<ComNome>('grupos', id),
        useDocumentosPorId<ComNome>('grupos', ['a', id, id]),
        useColecaoDoCliente<ComNome>('grupos', id),
      ] as const,
    { id: 'a' },
  )
  // Antes de se saber quem entrou, ainda não se sabe se ele existe, nem o que há de um cliente.
  expect([result.current[0].carregando, result.current[2].carregando]).toEqual([true, true])
  await waitFor(() => expect(result.current[0].carregando).toBe(false))
  expect(result.current[0].data).toBeNull()
  await act(() => gravarDocumento(docDoAmbiente('grupos', 'a'), { nome: 'A' }))
  await act(() => gravarDocumento(docDoAmbiente('grupos', 'b'), { nome: 'B' }))
  await waitFor(() => expect(result.current[0].data).toEqual({ id: 'a', nome: 'A' }))

  // The stored state still belongs to the key ending in a, so the hook drops it in this very
  // drawing instead of showing A under the id b.
  rerender({ id: 'b' })
  expect(result.current[0]).toEqual({ data: null, carregando: true, erro: null })
  await waitFor(() => expect(result.current[0].data?.nome).toBe('B'))
  // The ids given are now a, b and b; the hook removes the repeat and listens to each document
  // once.
  await waitFor(() => expect(Object.keys(result.current[1])).toEqual(['a', 'b']))

  // The environment is part of the key, so the same ids stop matching what was read and both
  // answers empty at once.
  act(() => ligarAmbiente('outro-ambiente'))
  expect(result.current.slice(0, 2)).toEqual([{ data: null, carregando: true, erro: null }, {}])
  rerender({ id: '' })
  // An empty id asks for nothing, so there is nothing to wait for and carregando is false.
  expect(result.current[0]).toEqual({ data: null, carregando: false, erro: null })
})

test('a leitura que falhou recomeça quando se pede, e as outras nem se mexem', async () => {
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {})
  pagina = await entrarNoTeste(servidor, 'Admin')
  const assinar = pagina.nuvem.assinar.bind(pagina.nuvem)
  const pedidas: string[] = []
  let noAr = false
  vi.spyOn(pagina.nuvem, 'assinar').mockImplementation((consulta, assinante) => {
    const colecao = consulta.colecao.split('/').at(-1)!
    pedidas.push(colecao)
    if (colecao !== 'grupos' || noAr) return assinar(consulta, assinante)
    // Fails only after assinar has returned, so the subscriber already holds its stop function
    // when the error arrives.
    queueMicrotask(() => assinante.aoFalhar(new Error('unavailable')))
    return () => {}
  })
  const { result } = renderHook(() => [useCollection('grupos'), useCollection('postos')], { wrapper: dentro })
  await waitFor(() => expect(result.current.map(({ erro }) => erro?.message)).toEqual(['unavailable', undefined]))
  // postos must have settled before pedidas is emptied, or its first subscription could be taken
  // for a repeated one.
  await waitFor(() => expect(result.current[1]!.carregando).toBe(false))

  // Drawn apart from the lists and without the provider: what can be retried is shared outside the
  // component tree. It gives a function while a reading has failed, and undefined once none has.
  const { result: tentar } = renderHook(useLerDeNovo)
  // Must come before the retry, which would otherwise meet the same forced failure.
  noAr = true
  pedidas.length = 0
  act(tentar.current!)
  expect(result.current[0]).toEqual({ data: [], carregando: true, erro: null })
  await waitFor(() => expect(result.current[0]).toMatchObject({ carregando: false, erro: null }))
  expect(pedidas).toEqual(['grupos'])
  expect(tentar.current).toBeUndefined()
  registro.mockRestore()
})

test('o nome da coleção diz o que ela guarda, e um errado não compila', () => {
  // These checks are made by the type checker: the functions handed to expectTypeOf are not
  // called, so nothing is read or written. Each expected error must stay one, or compilation
  // complains.
  expectTypeOf(() => lerUmaVez('grupos')).returns.resolves.toEqualTypeOf<Grupo[]>()
  // @ts-expect-error
  expectTypeOf(() => lerUmaVez('gruppos')).returns.resolves.toEqualTypeOf<Grupo[]>()
  expectTypeOf(() => updateItem('grupos', 'g', { nome: 'Noite' })).returns.resolves.toBeVoid()
  // @ts-expect-error
  expectTypeOf(() => updateItem('gruppos', 'g', { nome: 'Noite' })).returns.resolves.toBeVoid()
  // @ts-expect-error
  expectTypeOf(() => updateItem('grupos', 'g', { nomme: 'Noite' })).returns.resolves.toBeVoid()
})
