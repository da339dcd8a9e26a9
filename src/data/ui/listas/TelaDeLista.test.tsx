// @vitest-environment happy-dom

import { cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { Inbox } from 'lucide-react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import type { Leitura } from '../../leituras/estado'
import { useLeitura } from '../../leituras/useLeitura'
import { TelaDeLista } from './TelaDeLista'
import { useListaFiltrada } from './useListaFiltrada'

// `screen` searches the whole document, so a tree left over from one test would upset the counts
// of the next.
afterEach(cleanup)

interface Casa {
  id: string
  nome: string
  cidade: string
}

/**
 * Two in Santos and one in Rio, so a filter by city leaves a part of the list that is neither
 * empty nor whole.
 */
const CASAS: Casa[] = [
  { id: 'a', nome: 'Arena Lagoa', cidade: 'Rio' },
  { id: 'b', nome: 'Píer Sul', cidade: 'Santos' },
  { id: 'c', nome: 'Terraço', cidade: 'Santos' },
]
const LIDA = { carregando: false, erro: null }
/**
 * Shared by the tests and not reset between them: `toHaveBeenCalledOnce` holds because a single
 * test clicks the button.
 */
const criar = vi.fn()

/**
 * Joins the hook and the screen as a real page does, so the tests cover the path from the address
 * through the filters to the table.
 */
function Casas({ casas, leitura }: { casas: Casa[]; leitura: Leitura }) {
  const lista = useListaFiltrada(casas, {
    nomeDoItem: ['casa', 'casas'],
    busca: 'Casa ou cidade…',
    nomeDe: ({ nome }) => nome,
    extraDe: ({ cidade }) => cidade,
    filtros: [{ campo: 'cidade', rotulo: 'Cidade', de: ({ cidade }) => cidade }],
  })
  return (
    <TelaDeLista
      titulo="Casas"
      novo={{ texto: 'Nova casa', aoClicar: criar }}
      leitura={leitura}
      oQue="as casas"
      vazio={{ icone: <Inbox />, titulo: 'Nenhuma casa ainda', dica: 'Cadastre a primeira.' }}
      antes={<p>Resumo das casas</p>}
      lista={lista}
      semAchados="Nenhuma casa com esses filtros."
      columns={[{ key: 'nome', header: 'Casa', accessor: ({ nome }) => nome }]}
      getRowId={({ id }) => id}
    />
  )
}

/**
 * The memory router supplies the address from which the filters are read; a test that starts
 * filtered passes its own query string.
 */
function abrir(casas: Casa[], leitura: Leitura, endereco = '/casas') {
  const rotas = [{ path: '/casas', element: <Casas casas={casas} leitura={leitura} /> }]
  return render(<RouterProvider router={createMemoryRouter(rotas, { initialEntries: [endereco] })} />)
}
/**
 * The table has one column, so there is one cell for each row shown.
 */
const nomes = () => screen.queryAllByRole('cell').map(celula => celula.textContent)
/**
 * Returns a list and not one element, because the tests also check that the button is not drawn
 * twice, at the top and in the empty state.
 */
const botaoDeNova = () => screen.queryAllByRole('button', { name: 'Nova casa' })

test('o que ainda não se leu, ou falhou, não passa por uma lista vazia', () => {
  const { unmount } = abrir([], { carregando: true, erro: null })
  expect(screen.getByRole('status', { name: 'Carregando' })).toBeTruthy()
  expect(screen.queryByText('Nenhuma casa ainda')).toBeNull()
  // Quem veio criar uma não espera pelas outras.
  expect(botaoDeNova()).toHaveLength(1)
  // Cleanup runs only after the test, and a second screen is opened within this one.
  unmount()

  // The houses are passed along with the error on purpose: the rows and the summary must stay
  // hidden even when there is data.
  abrir(CASAS, { carregando: false, erro: new Error('permission-denied') })
  expect(screen.getByRole('alert').textContent).toContain('O servidor recusou ler as casas')
  // Nada há que repetir: o botão não faria nada.
  expect(screen.queryByRole('button', { name: 'Tentar de novo' })).toBeNull()
  expect(nomes()).toEqual([])
  expect(screen.queryByText('Resumo das casas')).toBeNull()
  expect(botaoDeNova()).toHaveLength(1)
})

test('sem nada ainda, a tela ensina o primeiro passo, uma vez só', () => {
  abrir([], LIDA)
  expect(screen.getByText('Nenhuma casa ainda')).toBeTruthy()
  expect(screen.queryByRole('textbox')).toBeNull()
  expect(botaoDeNova()).toHaveLength(1)
  fireEvent.click(botaoDeNova()[0]!)
  expect(criar).toHaveBeenCalledOnce()
})

test('os filtros vêm do endereço, e o que nada acha oferece limpá-los', async () => {
  abrir(CASAS, LIDA, '/casas?cidade=Santos')
  expect(nomes()).toEqual(['Píer Sul', 'Terraço'])
  expect(screen.getByText('Mostrando 2 de 3 casas (filtrado)')).toBeTruthy()
  // "lagoa" matches only Arena Lagoa, which is in Rio, so together with the Santos filter nothing
  // is left. Clearing must drop both the text and the city for all three to return.
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'lagoa' } })
  await screen.findByText('Nenhuma casa com esses filtros.')
  fireEvent.click(screen.getByRole('button', { name: 'Limpar' }))
  await waitFor(() => expect(nomes()).toHaveLength(3))
})

test('"Tentar de novo" repete só a leitura que falhou', async () => {
  const boa = vi.fn(async () => 'lida')
  // Fails on the first call and answers on the next, so a second call is the only way to reach
  // "agora sim".
  const ma = vi.fn(async () => 'agora sim').mockRejectedValueOnce(new Error('unavailable'))
  const { result } = renderHook(() => [useLeitura('boa', boa).atual, useLeitura('ma', ma).atual] as const)
  await waitFor(() => expect(result.current[1]?.erro).toBeTruthy())
  // The screen receives just the error object that the failed read produced, with no callback for
  // repeating. The button has to find the right read from that error.
  abrir([], { carregando: false, erro: result.current[1]!.erro! })
  fireEvent.click(screen.getByRole('button', { name: 'Tentar de novo' }))
  // The failed result is dropped at once on the click, before the new answer arrives.
  expect(result.current[1]).toBeUndefined()
  await waitFor(() => expect(result.current[1]?.valor).toBe('agora sim'))
  expect(boa).toHaveBeenCalledOnce()
})
