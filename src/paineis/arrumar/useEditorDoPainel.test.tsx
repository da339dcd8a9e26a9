// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { ConfigDoPainel, PecaDoPainel } from '../quadro/tipos'
import { comALista, semPainelProprio } from './pecas'
import { useEditorDoPainel } from './useEditorDoPainel'
import { useHistorico } from './useHistorico'

/**
 * One server serves the whole file, so the setup before each test has to put its records back.
 */
const servidor = await abrirServidorDosTestes()
const PAINEL = 'orgs/alfa/config/painel'
const VERSOES = 'orgs/alfa/config/painel_versoes'
const guardado = () => servidor.banco.ler<ConfigDoPainel>(PAINEL)
const versoes = async () => (await servidor.banco.ler<{ versoes: { arranjo: unknown }[] }>(VERSOES))?.versoes ?? []

const peca = (id: string): PecaDoPainel => ({ id, largura: 'metade', altura: 'auto' })
const GERAL = { geral: [peca('presenca-agora'), peca('saldo-em-caixa')], papeis: {} }

/**
 * The hook loads its data asynchronously; acting on it before pronto would edit a draft that is
 * not loaded yet. The returned ref is read through current, which follows each render.
 */
async function abrir() {
  const { result } = renderHook(useEditorDoPainel, { wrapper: AuthProvider })
  await waitFor(() => expect(result.current.pronto).toBe(true))
  return result
}

// Clears stored drafts as well as records, since a copy left by one test would be offered for
// recovery in the next.
beforeEach(async () => {
  localStorage.clear()
  await servidor.banco.gravar(PAINEL, { arranjo: GERAL, cores: { marca: '#112233' } })
  await servidor.banco.gravar(VERSOES, { versoes: [] })
  await entrarNoTeste(servidor, 'Admin')
})
afterEach(cleanup)

test('o painel próprio que se tira de um papel não volta, e cada mudança do arranjo deixa uma versão', async () => {
  const editor = await abrir()
  act(() => editor.current.mudarArranjo(comALista(GERAL, 'RH', [peca('ferias')])))
  expect(editor.current.sujo).toBe(true)
  await act(async () => expect(await editor.current.salvar()).toBeNull())
  // The colour edits later in this test must not disturb the arrangement, so each save is checked
  // against the stored record.
  expect((await guardado())?.arranjo?.papeis).toEqual({ RH: [peca('ferias')] })

  act(() => editor.current.mudarArranjo(semPainelProprio(editor.current.rascunho.arranjo, 'RH')))
  await act(() => editor.current.salvar())
  // Equality with GERAL shows that the RH key is gone from the record and was not merged back in
  // from the earlier one.
  expect((await guardado())?.arranjo).toEqual(GERAL)

  act(() => editor.current.mudarCores({ marca: '#445566' }))
  await act(() => editor.current.salvar())
  act(() => editor.current.voltarAoPadrao())
  await act(() => editor.current.salvar())
  expect(await guardado()).toMatchObject({ arranjo: null, cores: { marca: '#445566' } })
  // Four saves but three versions, newest first: the one that changed just a colour leaves none.
  // Returning to the default is stored as null.
  expect((await versoes()).map(({ arranjo }) => arranjo)).toEqual([
    null,
    GERAL,
    { ...GERAL, papeis: { RH: [peca('ferias')] } },
  ])
  expect([editor.current.sujo, editor.current.hist.podeDesfazer]).toEqual([false, false])
})

test('a cor que outro Admin salva enquanto se arruma fica, e quem não mexeu em nada a recebe sem pergunta', async () => {
  const editor = await abrir()
  await act(() => servidor.banco.mesclar(PAINEL, { cores: { marca: '#000001' } }))
  // With no edits pending, a change from elsewhere enters the draft directly and raises no
  // conflict.
  await waitFor(() => expect(editor.current.rascunho.cores.marca).toBe('#000001'))
  expect(editor.current.conflito).toBe(false)

  const um = { geral: [peca('ferias')], papeis: {} }
  act(() => editor.current.mudarArranjo(um))
  await act(() => servidor.banco.mesclar(PAINEL, { cores: { marca: '#000002' } }))
  await waitFor(() => expect(editor.current.conflito).toBe(true))
  // Dismisses the question without saving: the draft stays dirty and keeps the arrangement. The
  // next outside change must raise the conflict again.
  act(() => editor.current.manterAMinha())
  expect(editor.current).toMatchObject({ conflito: false, sujo: true, rascunho: { arranjo: um } })
  await act(() => servidor.banco.mesclar(PAINEL, { cores: { marca: '#000003' } }))
  await waitFor(() => expect(editor.current.conflito).toBe(true))
  await act(() => editor.current.salvar())
  // Saved without answering the conflict. The two sides touched different parts, so my arrangement
  // and the other person's latest colour both survive.
  expect(await guardado()).toMatchObject({ arranjo: um, cores: { marca: '#000003' } })
  await waitFor(() => expect(editor.current.rascunho.cores.marca).toBe('#000003'))
  expect(editor.current.sujo).toBe(false)
})

test('dois Admins mexem no arranjo: fica o painel que um deu ao RH e o que o outro fez no geral', async () => {
  const editor = await abrir()
  // Swaps saldo-em-caixa for ferias, while the colleague appends quem-cobrar to the original list
  // and gives RH its own.
  const semCaixa = { geral: [peca('presenca-agora'), peca('ferias')], papeis: {} }
  act(() => editor.current.mudarArranjo(semCaixa))
  const doColega = { geral: [...GERAL.geral, peca('quem-cobrar')], papeis: { RH: [peca('prazos-do-dp')] } }
  await act(() => servidor.banco.mesclar(PAINEL, { arranjo: doColega }))
  await waitFor(() => expect(editor.current.conflito).toBe(true))
  await act(() => editor.current.salvar())
  // A merge within the same list: my swap and the colleague's addition both hold, giving
  // presenca-agora, ferias, quem-cobrar. The RH list comes through whole.
  expect((await guardado())?.arranjo).toEqual({
    geral: [...semCaixa.geral, peca('quem-cobrar')],
    papeis: doColega.papeis,
  })
  expect(editor.current).toMatchObject({ sujo: false, conflito: false })
})

test('o que não se salvou é oferecido de novo, sobre o que mudou enquanto isso', async () => {
  const antes = await abrir()
  act(() => antes.current.mudarPapeis('saldo-em-caixa', ['Admin']))
  // The local copy is written some time after the edit, so unmounting before it exists would leave
  // nothing to recover.
  await waitFor(() => expect(localStorage).toHaveLength(1))
  // Unmounting stands for closing the page; the colour then changes while no editor is open.
  cleanup()
  await servidor.banco.mesclar(PAINEL, { cores: { marca: '#000009' } })

  const editor = await abrir()
  expect(editor.current.recuperavel?.rascunho.blocos).toEqual([
    { id: 'saldo-em-caixa', papeis: ['Admin'], visivel: true },
  ])
  act(() => editor.current.recuperar())
  expect(editor.current).toMatchObject({ sujo: true, recuperavel: null })
  await act(() => editor.current.salvar())
  // The recovered edit is applied over the newer record, so the colour saved in between is not
  // overwritten by the old copy.
  expect(await guardado()).toMatchObject({ blocos: [{ id: 'saldo-em-caixa' }], cores: { marca: '#000009' } })
  // A successful save removes the local copy, so it is not offered again.
  expect(localStorage).toHaveLength(0)
})

test('sem registro parte-se do padrão, e uma cópia estragada não se oferece', async () => {
  await servidor.banco.apagar(PAINEL)
  // The key must match the one chaveDoRascunho builds for this organisation and user. The copy is
  // valid JSON, but its base is a number where a string is required, so it reads as null.
  localStorage.setItem('painelInicial:rascunho:alfa:admin', '{"base":3}')
  const editor = await abrir()
  expect(editor.current).toMatchObject({ sujo: false, recuperavel: null, rascunho: { montado: false, blocos: [] } })
  act(() => editor.current.mudarCores({ bom: '#00ff00' }))
  await act(() => editor.current.salvar())
  expect(await guardado()).toMatchObject({ cores: { bom: '#00ff00' } })
  // The arrangement was never customised, so saving a colour adds no version.
  expect(await versoes()).toEqual([])
})

test('desfaz até cem passos; um gesto e uma cor arrastada contam um só', () => {
  const { result } = renderHook(() => useHistorico(0))
  const historico = () => result.current
  // From 0, 101 entries exceed the limit of one hundred steps, so the oldest is dropped. The 101
  // undos below therefore stop at 1, not 0.
  for (let n = 1; n <= 101; n++) act(() => historico().registrar(n))
  for (let n = 1; n <= 101; n++) act(() => historico().desfazer())
  expect([historico().atual, historico().podeDesfazer]).toEqual([1, false])
  // Registering the value already current is not a new step, so the redo entries are kept.
  act(() => historico().registrar(1))
  expect(historico().podeRefazer).toBe(true)

  act(() => historico().reiniciar(0))
  // Moves the value to 5 without a step, as during a gesture. The next call closes the gesture
  // with 7 and names 0 as its start, so one undo skips the 5.
  act(() => historico().registrar(5, { comPasso: false }))
  act(() => historico().registrar(7, { de: 0 }))
  act(() => historico().registrar(8, { chave: 'cores' }))
  // Same key as the entry before, so 8 and 9 share one step and a single undo returns to 7.
  act(() => historico().registrar(9, { chave: 'cores' }))
  act(() => historico().desfazer())
  expect(historico().atual).toBe(7)
  act(() => historico().desfazer())
  expect(historico().atual).toBe(0)
  act(() => historico().refazer())
  expect(historico().atual).toBe(7)
})
