// @vitest-environment happy-dom

import { onde } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { MemoryRouter, useLocation } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { LOTES } from '../valores/tipos'
import { useListaPaginada } from './leituras'
import { useFiltrosDaUrl } from './useFiltrosDaUrl'

/**
 * Opened once, before the tests are registered.
 */
const servidor = await abrirServidorDosTestes()

// Unmounts the hooks after each test, so that they stop listening before the next one.
afterEach(cleanup)

// Follows the limit through a whole cycle: first page, load more, and back to the first page when
// the filter changes.
test('a lista só diz que há mais quando há, e volta à primeira página com outro filtro', async () => {
  await entrarNoTeste(servidor, 'Admin')
  const { result, rerender } = renderHook(
    minimo =>
      useListaPaginada(LOTES, lerOrgIdAtual(), 'sul', {
        pagina: 2,
        ordem: ['seq', 'desc'],
        filtros: [onde('seq', '>=', minimo)],
      }),
    { wrapper: AuthProvider, initialProps: 1 },
  )
  // Each character is an id, so '43' expects exactly two rows, 4 and then 3.
  const mostra = (ids: string, temMais: boolean) =>
    waitFor(() => {
      expect(result.current).toMatchObject({ temMais, carregando: false, dados: [...ids].map(id => ({ id })) })
    })
  // The paths written below contain the org id, which exists just after the login has settled.
  await waitFor(() => expect(lerOrgIdAtual()).toBeTruthy())
  for (const seq of [1, 2, 3, 4, 5])
    await servidor.banco.gravar(`orgs/${lerOrgIdAtual()}/${LOTES}/${seq}`, {
      seq,
      empresaId: seq < 5 ? 'sul' : 'norte',
    })
  // Row 5 belongs to norte, so the first page starts at 4. Three rows were asked for and three
  // came, hence temMais.
  await mostra('43', true)
  act(() => result.current.carregarMais())
  // The limit is now 4 and five rows were asked for, but sul has just four.
  await mostra('4321', false)
  // Raising the minimum to 2 changes the question and resets the limit to 2; rows 4, 3 and 2 still
  // leave one to load.
  rerender(2)
  await mostra('43', true)
})

test('o link de uma empresa alheia abre a própria, sem filtros e com aviso', async () => {
  const { result } = renderHook(() => ({ ...useFiltrosDaUrl('historico', ['sul']), em: useLocation().search }), {
    wrapper: props => <MemoryRouter initialEntries={['/?empresa=norte&busca=iss']} {...props} />,
  })
  // The address is replaced by an effect, so it has to be waited for. The search text of the
  // foreign link goes away with it.
  await waitFor(() => expect(result.current.em).toBe('?empresa=sul'))
  expect(result.current.aviso).toContain('empresa que você não atende')
  // The empty situacao does not reach the address, and empresa is kept without being passed.
  act(() => result.current.mudar({ busca: 'pis', situacao: '' }))
  act(() => result.current.fecharAviso())
  expect(result.current).toMatchObject({ em: '?empresa=sul&busca=pis', filtros: { busca: 'pis' }, aviso: null })
})
