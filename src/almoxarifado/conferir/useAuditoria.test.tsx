// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { lerAtorAtual } from '@/sessao/atual'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Ativo, EventoDoAtivo } from '../tipos'
import { useAuditoria } from './useAuditoria'

/**
 * Must finish before the lines below, which read the organisation and the actor of the session it
 * sets up.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`

/**
 * Supplies only the actor, hence the cast; a hook that read another field of the page context
 * would find it undefined here.
 */
const wrapper = ({ children }: { children: ReactNode }) => (
  <ContextoDeQuemEntrou value={{ ator: lerAtorAtual() } as ContextoDaPagina}>{children}</ContextoDeQuemEntrou>
)
// The place where the tests open their audits, with the same name and client that they pass to
// abrir.
await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })

/** Lê-se o bem num posto que não é o dele, ele passa a estar como `depois`, e só então se diz que fica ali. */
async function trazerParaOPosto(bem: Ativo, depois: Partial<Ativo>) {
  const { id, ...dados } = bem
  await banco.gravar(`${RAIZ}/ativos/${id}`, dados)
  // The initial props are the hook's own argument, so [bem] is the list of goods it searches.
  const { result, rerender } = renderHook(useAuditoria, { wrapper, initialProps: [bem] })
  await act(() => result.current.abrir({ id: 'p1', nome: 'Portaria', clienteId: 'c1' }))
  await act(() => result.current.ler(bem.patrimonio!))
  expect(result.current.deFora).toMatchObject({ ativo: { id } })
  // Changes only the list handed to the hook, not the stored record. transferir compares that list
  // with the copy kept at reading time, which is how a colleague's change is simulated.
  rerender([{ ...bem, ...depois }])
  await act(() => result.current.transferir())
  expect(result.current.deFora).toBeNull()
  // The types are sorted below, so the expected list does not depend on the order in which the
  // query returns events.
  const eventos = await banco.buscar<EventoDoAtivo>(`${RAIZ}/ativos_eventos`, { filtros: [['ativoId', '==', id]] })
  return { recado: result.current.recado?.texto, tipos: eventos.map(({ tipo }) => tipo).sort() }
}

// The reading stays recorded, hence the single 'contagem', but no transfer is written, because the
// radio went from the store to Ana after it was read.
test('o bem que um colega entregou desde que se leu não passa a ser do posto', async () => {
  const radio: Ativo = { id: 'r1', patrimonio: 'PAT-1', categoria: 'Rádio HT', posseTipo: 'almoxarifado' }
  const comAna = { estado: 'em-uso', posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana' } as const
  expect(await trazerParaOPosto(radio, comAna)).toEqual({
    recado: 'Um colega mexeu em PAT-1 entretanto. Agora: Com Ana.',
    tipos: ['contagem'],
  })
})

// The change from 'extraviado' to 'em-uso' is the expected effect of the reading itself and must
// not be taken for a colleague's change. The owner is still p2, so the transfer goes ahead and
// both events exist.
test('o bem dado por perdido, que a própria leitura achou, passa a ser do posto em que apareceu', async () => {
  const perdido: Ativo = {
    ...{ id: 'r2', patrimonio: 'PAT-2', categoria: 'Rádio HT', estado: 'extraviado' },
    ...{ posseTipo: 'posto', posseId: 'p2', posseNome: 'Doca' },
  }
  expect(await trazerParaOPosto(perdido, { estado: 'em-uso' })).toEqual({
    recado: 'PAT-2 passou a responder por Portaria.',
    tipos: ['contagem', 'transferencia'],
  })
})

test('o bem que está na assistência volta pela ficha, com o que ela cobrou, apareça no posto dele ou noutro', async () => {
  const noConserto = (id: string, postoBaseId: string): Ativo => ({
    ...{ id, patrimonio: `PAT-${id}`, categoria: 'Rádio HT', estado: 'manutencao', postoBaseId },
    ...{ posseTipo: 'terceiro', posseId: null, posseNome: 'Oficina Sul' },
  })
  // One item is based at the audited place and the other at p2. Both must end with the same notice
  // and without an offer to transfer.
  const bens = [noConserto('r3', 'p1'), noConserto('r4', 'p2')]
  for (const { id, ...dados } of bens) await banco.gravar(`${RAIZ}/ativos/${id}`, dados)
  const { result } = renderHook(useAuditoria, { wrapper, initialProps: bens })
  await act(() => result.current.abrir({ id: 'p1', nome: 'Portaria', clienteId: 'c1' }))
  // Each reading is awaited before the next, so the notice checked belongs to the item just read.
  for (const { patrimonio } of bens) {
    await act(() => result.current.ler(patrimonio!))
    expect(result.current.recado?.texto).toBe(
      `${patrimonio} conferido. Está na assistência (Oficina Sul). Na ficha, use Voltou do conserto.`,
    )
    expect(result.current.deFora).toBeNull()
  }
})
