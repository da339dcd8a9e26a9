// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { regrasDoPatrimonio } from '../patrimonio/regrasDoPatrimonio'
import type { Ativo, EventoDoAtivo } from '../tipos'
import { MovimentoEmLote } from './MovimentoEmLote'
import { linhaDoLote } from './moverEmLote'
import { useMovimentoEmLote } from './useMovimentoEmLote'

/**
 * Entering the environment has to finish before the next lines run, because RAIZ is built from the
 * current organisation id.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
afterEach(cleanup)

/**
 * The default is an available asset kept in the almoxarifado, which a delivery accepts; each test
 * overrides only what should get in the way.
 */
const bem = (id: string, campos: Partial<Ativo> = {}): Ativo => ({
  id,
  patrimonio: `PAT-${id}`,
  categoria: 'Rádio HT',
  estado: 'disponivel',
  posseTipo: 'almoxarifado',
  ...campos,
})
const ATIVOS = [
  bem('1'),
  bem('2', { categoria: 'Arma de fogo' }),
  bem('3', { posseTipo: 'pessoa', posseId: 'bia', posseNome: 'Bia' }),
]
// O terceiro está no servidor com outro número: a gravação dele é recusada.
await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana' })
// The id is taken out of the document because the path already carries it. Asset 4 is stored with
// patrimonio outro while the screen shows PAT-4.
for (const { id, ...dados } of [...ATIVOS, bem('4')])
  await banco.gravar(`${RAIZ}/ativos/${id}`, id === '4' ? { ...dados, patrimonio: 'outro' } : dados)

const aoGravar = vi.fn()

function Tela({ ativos }: { ativos: Ativo[] }) {
  // The lines live in state here because the component edits them through setLinhas; the initial
  // value is read on the first render only.
  const [linhas, setLinhas] = useState(ativos.map(linhaDoLote))
  return (
    <MovimentoEmLote
      ativos={ativos}
      linhas={linhas}
      setLinhas={setLinhas}
      aoGravar={aoGravar}
      pessoas={[{ id: 'ana', nome: 'Ana' }]}
      postos={[]}
      regras={regrasDoPatrimonio(null)}
      aoAbrir={() => {}}
    />
  )
}

/**
 * Buttons are found by their full name, so a count inside the label is checked by every press that
 * uses it.
 */
const tocar = (nome: string) => fireEvent.click(screen.getByRole('button', { name: nome }))
const aviso = () => screen.getByRole('alert').textContent

test('a entrega pede quem recebe, a foto da arma e a assinatura; o que não vai fica na lista com o motivo', async () => {
  render(<Tela ativos={[...ATIVOS, bem('4')]} />)
  expect(screen.getByText('Está com Bia. Registre a devolução antes de entregar a outra pessoa.')).toBeTruthy()
  // Four assets are listed but the label says 3: asset 3 is with Bia and is refused before
  // anything is sent.
  tocar('Entregar 3 bens')
  expect(aviso()).toContain('Escolha quem recebe.')
  const campo = screen.getByRole('combobox', { name: 'Quem recebe' })
  fireEvent.change(campo, { target: { value: 'ana' } })
  fireEvent.keyDown(campo, { key: 'Enter' })
  tocar('Entregar 3 bens')
  expect(aviso()).toContain('pede a foto do momento')

  // Asset 2 is the firearm that asks for the photo. With it off the list, the next press moves on
  // to the signature.
  tocar('Tirar PAT-2 da lista')
  tocar('Entregar 2 bens')
  expect(screen.getByText('Assinatura de quem recebe')).toBeTruthy()
  // O termo vai trazer esta declaração acima da assinatura.
  expect(screen.getByText(/^Ana recebe PAT-1 .*PAT-4.*Comprometo-me a guardá-lo/)).toBeTruthy()
  // The second press saves. Asset 1 is written and leaves the list, while asset 4 is refused and
  // stays with its reason, so aoGravar reports quantos 1 and ids with 1 alone.
  tocar('Entregar 2 bens')
  await waitFor(() => expect(aviso()).toContain('1 bem não foi gravado.'))
  expect(aoGravar).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      quantos: 1,
      op: 'entregar',
      ids: ['1'],
      termo: expect.objectContaining({ pessoaId: 'ana' }),
    }),
  )
  expect(screen.queryByText('PAT-1 · Rádio HT')).toBeNull()
  expect(screen.getByText(/O servidor recusou gravar este bem/)).toBeTruthy()
  // A single event in the collection shows that the refused asset left no trace in the history.
  const [evento, ...outros] = await banco.buscar<EventoDoAtivo>(`${RAIZ}/ativos_eventos`)
  expect(evento).toMatchObject({ ativoId: '1', tipo: 'entrega', condicaoDepois: 'bom', loteId: expect.any(String) })
  expect(outros).toEqual([])
})

test('quem assinou por um bem não assinou pelo que se leu depois', () => {
  const dados = {
    setLinhas: () => {},
    aoGravar,
    pessoas: [{ id: 'ana', nome: 'Ana' }],
    postos: [],
    regras: regrasDoPatrimonio(null),
  }
  // Assets and lines both come from the hook's argument, so a rerender with a longer array is
  // enough to change the list.
  const { result, rerender } = renderHook(
    (ativos: Ativo[]) => useMovimentoEmLote({ ...dados, ativos, linhas: ativos.map(linhaDoLote) }),
    { initialProps: [bem('5')] },
  )
  const assinatura = { dataUrl: 'data:image/png;base64,QW5h', nome: 'Ana', documento: null }
  // The person is set in its own act, so the signature is given on a state that already has a
  // receiver.
  act(() => result.current.mudar({ pessoaId: 'ana', assinando: true }))
  act(() => result.current.provar({ assinatura }))
  expect(result.current.form.assinatura).toEqual(assinatura)
  // The signature was given for asset 5 alone. Adding asset 6 changes what is being signed for, so
  // the signature is dropped and the capture closes.
  rerender([bem('5'), bem('6')])
  expect(result.current.form).toMatchObject({ assinatura: null, assinando: false })
})
