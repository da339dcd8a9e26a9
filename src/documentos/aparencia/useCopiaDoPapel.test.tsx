// @vitest-environment happy-dom

import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { DesenhoDoLayout } from '@/data/papel/desenho'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { chaveDaCopia } from './copiaDeTrabalho'
import { layoutInicial } from './modelosDeLayout'
import { guardarRascunhoDoLayout, lerRascunhoDoLayout } from './rascunhoDoLayout'
import { useTextosDoPapel } from './textos/useTextosDoPapel'
import type { LayoutGuardado } from './tipos'
import { useCopiaDoPapel } from './useCopiaDoPapel'

/**
 * vi.mock calls are lifted above the imports, so the mocks they use have to be created in
 * vi.hoisted to exist by then.
 */
const gravacao = vi.hoisted(() => ({ salvarLayout: vi.fn(), salvarTextosDoPapel: vi.fn() }))
vi.mock('./salvarLayout', () => gravacao)
// Just the writing is replaced. The real textosAGravar has to stay, because useTextosDoPapel calls
// it to tell whether anything changed.
vi.mock('./textos/salvarTextosDoPapel', async original => ({ ...(await original<object>()), ...gravacao }))

const PAPEL = 'holerite'
const AUTOR = { uid: 'u1', nome: 'Helena', email: null }
/**
 * The height serves as a marker: it tells in each assertion whose drawing is on screen.
 */
const comAltura = (altura: number): DesenhoDoLayout => {
  const desenho = layoutInicial()
  return { ...desenho, topo: { ...desenho.topo, altura } }
}
const guardado = (altura: number): LayoutGuardado => ({ id: PAPEL, modo: 'proprio', layout: comAltura(altura) })

/**
 * The record is a prop of the rendered hook, so a rerender with another one plays the part of a
 * colleague's save arriving.
 */
const abrir = (altura: number) =>
  renderHook(({ registro }) => useCopiaDoPapel({ papel: PAPEL, registro, contexto: 'casa', autor: AUTOR }), {
    initialProps: { registro: guardado(altura) },
    wrapper: ProvedorDeAvisos,
  })
type Edicao = ReturnType<typeof abrir>
const emEdicao = ({ result: { current } }: Edicao) => [
  current.copia.layout?.topo.altura,
  current.alterada,
  current.deOutro,
]
const desenhar = ({ result }: Edicao, altura: number) => act(() => result.current.mudarDesenho(() => comAltura(altura)))

// Browser storage outlasts a single test; a leftover draft would be offered for recovery in the
// next one.
beforeEach(() => guardarRascunhoDoLayout('casa', PAPEL, null))
afterEach(cleanup)

test('um colega salva enquanto se desenha: diz-se, e nem desfazer nem descartar escondem o que ele salvou', () => {
  const edicao = abrir(200)
  desenhar(edicao, 210)
  edicao.rerender({ registro: guardado(300) })
  expect(emEdicao(edicao)).toEqual([210, true, true])
  // Back at 200, the drawing equals the version it started from, yet it still counts as changed:
  // with deOutro set, the comparison is against the saved 300.
  act(() => edicao.result.current.historico.desfazer())
  expect(emEdicao(edicao)).toEqual([200, true, true])
  act(() => edicao.result.current.descartar())
  expect(emEdicao(edicao)).toEqual([300, false, false])
})

test('o trabalho recuperado que partiu de uma versão antiga avisa que já há outra', () => {
  // The draft started from height 200 while the saved record has 300, so recovering it must raise
  // deOutro as well.
  const base = chaveDaCopia(PAPEL, { modo: 'proprio', layout: comAltura(200) })
  const rascunho = { modo: 'proprio', layout: comAltura(210) } as const
  guardarRascunhoDoLayout('casa', PAPEL, { base, em: '2026-10-01T10:00:00.000Z', rascunho })
  const edicao = abrir(300)
  act(() => edicao.result.current.recuperar())
  expect(emEdicao(edicao)).toEqual([210, true, true])
})

test('até o servidor responder, o desenho continua guardado neste navegador', async () => {
  const edicao = abrir(200)
  desenhar(edicao, 210)
  // The Promise constructor runs its callback at once, so responder is already the real resolve
  // when salvar gets the promise.
  let responder = (_: null) => {}
  gravacao.salvarLayout.mockReturnValue(new Promise(resolve => (responder = resolve)))
  // The promise from salvar is dropped with void; awaiting it here would hang, since the reply
  // comes further down.
  await act(async () => void edicao.result.current.salvar())
  expect(lerRascunhoDoLayout('casa', PAPEL)?.rascunho.layout?.topo.altura).toBe(210)
  await act(async () => responder(null))
  expect(lerRascunhoDoLayout('casa', PAPEL)).toBeNull()
})

test('dois reescrevem textos diferentes do mesmo papel: ficam os dois, e o que se escreve durante a espera', async () => {
  const textos = (titulo: string) => ({ id: 'aviso-ferias', textos: { titulo, rodape: 'Antigo' } })
  const edicao = renderHook(({ salvos }) => useTextosDoPapel('aviso-ferias', salvos, AUTOR), {
    initialProps: { salvos: textos('Antes') },
    wrapper: ProvedorDeAvisos,
  })
  act(() => edicao.result.current.mudarTexto('rodape', 'Meu rodapé'))
  // The colleague changes titulo alone. The draft holds just rodape, so the new titulo shows
  // through and both end up in the save.
  edicao.rerender({ salvos: textos('Do colega') })
  // Types into a third field while the save is in progress. That replaces the draft object, and
  // salvar clears the draft only if it is still the one it started with, so this text survives.
  gravacao.salvarTextosDoPapel.mockImplementation(async () => {
    act(() => edicao.result.current.mudarTexto('secaoPeriodo', 'Depois'))
  })
  await act(async () => void (await edicao.result.current.salvar()))
  expect(gravacao.salvarTextosDoPapel.mock.lastCall?.[2]).toMatchObject({
    textos: { titulo: 'Do colega', rodape: 'Meu rodapé' },
  })
  expect(edicao.result.current.textos.secaoPeriodo).toBe('Depois')
})
