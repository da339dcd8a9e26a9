// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { ConfigDoPainel, PainelTv } from '../../quadro/tipos'
import { useConfigDoPainel } from '../../quadro/useConfigDoPainel'
import { normalizarPaineisTv, paineisTvParaGravar } from '../paineisTv'
import { useEditorDaTv } from './useEditorDaTv'

/**
 * Both tests share this server and the same document, which is why the second one deletes it
 * before opening the editor.
 */
const servidor = await abrirServidorDosTestes()
const PAINEL = 'orgs/alfa/config/painel'
/**
 * Reads the database directly, so the assertions see what was really stored and not the state of
 * the hook.
 */
const guardados = async () => (await servidor.banco.ler<ConfigDoPainel>(PAINEL))?.paineisTv ?? []
afterEach(cleanup)

/**
 * Names and screens are left out on purpose for normalizarPaineisTv to fill in: the first panel
 * becomes "Painel 1" and the second gets one screen, as the first test expects.
 */
const doisPaineis = (nome: string) =>
  normalizarPaineisTv([
    { id: 'sala', telas: [{ id: 'a', layout: [{ id: 'presenca-agora', x: 0, y: 0, w: 4, h: 3 }] }, { id: 'b' }] },
    { id: 'portaria', nome },
  ])!

async function abrir() {
  await entrarNoTeste(servidor, 'Admin')
  // Config and editor run in the same hook, so a write to the server reaches the editor as a new
  // config.
  const { result } = renderHook(
    () => {
      const { config, carregando } = useConfigDoPainel()
      return { ...useEditorDaTv(config), config, carregando }
    },
    { wrapper: AuthProvider },
  )
  await waitFor(() => expect(result.current.carregando).toBe(false))
  return result
}

test('o que um colega muda noutro painel fica, e a tela que se tirou não volta', async () => {
  await servidor.banco.gravar(PAINEL, paineisTvParaGravar(doisPaineis('Portaria')))
  const editor = await abrir()
  // The edit below must start from the two stored panels, not from what the editor held before
  // they arrived.
  await waitFor(() => expect(editor.current.historico.atual.paineis).toHaveLength(2))
  const { paineis, cores } = editor.current.historico.atual
  const semAOutraTela = paineis.map((um): PainelTv => (um.id === 'sala' ? { ...um, telas: [um.telas[0]!] } : um))
  // Leaves the editor with unsaved changes, so the colleague's write that follows cannot restart
  // its history.
  act(() => editor.current.historico.registrar({ paineis: semAOutraTela, cores }))
  await act(() => servidor.banco.mesclar(PAINEL, { paineisTv: doisPaineis('Guarita') }))
  // The colleague's version has to arrive before saving; otherwise the test would not cover a save
  // made over a newer config.
  await waitFor(() => expect(editor.current.config?.paineisTv?.[1]?.nome).toBe('Guarita'))
  await act(() => editor.current.salvar())
  // The colleague's write still had both screens of the first panel, yet the removal wins there,
  // while the new name survives in the panel left untouched here.
  expect((await guardados()).map(({ nome, telas }) => [nome, telas.length])).toEqual([
    ['Painel 1', 1],
    ['Guarita', 1],
  ])
  // With the save done nothing is pending, so the editor takes in the merged config.
  await waitFor(() => expect(editor.current.historico.atual.paineis[1]!.nome).toBe('Guarita'))
  expect(editor.current.sujo).toBe(false)
})

test('sem nenhum guardado, o painel de partida ainda está por salvar', async () => {
  await servidor.banco.apagar(PAINEL)
  const editor = await abrir()
  // Nothing was edited, so it is not dirty, but the panel on display exists only in the editor.
  expect(editor.current).toMatchObject({ sujo: false, porGuardar: true })
  await act(() => editor.current.salvar())
  expect(editor.current.porGuardar).toBe(false)
  expect(await guardados()).toHaveLength(1)
})
