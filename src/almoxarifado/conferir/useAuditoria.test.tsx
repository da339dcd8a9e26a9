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

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`

test('o bem que um colega entregou desde que se leu não passa a ser do posto', async () => {
  const radio: Ativo = { id: 'r1', patrimonio: 'PAT-1', categoria: 'Rádio HT', posseTipo: 'almoxarifado' }
  const { id, ...dados } = radio
  await banco.gravar(`${RAIZ}/ativos/${id}`, dados)
  await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })
  const wrapper = ({ children }: { children: ReactNode }) => (
    <ContextoDeQuemEntrou value={{ ator: lerAtorAtual() } as ContextoDaPagina}>{children}</ContextoDeQuemEntrou>
  )
  const { result, rerender } = renderHook(useAuditoria, { wrapper, initialProps: [radio] })
  await act(() => result.current.abrir({ id: 'p1', nome: 'Portaria', clienteId: 'c1' }))
  await act(() => result.current.ler('PAT-1'))
  expect(result.current.deFora).toMatchObject({ ativo: { id } })
  rerender([{ ...radio, estado: 'em-uso', posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana' }])
  await act(() => result.current.transferir())
  expect(result.current).toMatchObject({
    deFora: null,
    recado: { texto: 'Um colega mexeu em PAT-1 entretanto. Agora: Com Ana.' },
  })
  expect((await banco.buscar<EventoDoAtivo>(`${RAIZ}/ativos_eventos`)).map(({ tipo }) => tipo)).toEqual(['contagem'])
})
