// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, cleanup, render, waitFor } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { setItem } from '@/data/gravacao/itens'
import { LAYOUT_GERAL, marcaComIdentidade, origemDoLayout } from '@/data/papel/layouts'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { AuthProvider } from '../inicio/AuthProvider'
import { SincronizadorDosPapeis } from './SincronizadorDosPapeis'

const servidor = await abrirServidorDosTestes()

afterEach(cleanup)

test('o que a empresa salva vale no próximo papel, e só dentro da retaguarda', async () => {
  await entrarNoTeste(servidor, 'Admin')
  const rotas = createMemoryRouter([{ path: '*', element: <SincronizadorDosPapeis /> }], {
    initialEntries: ['/app/dashboard'],
  })
  render(
    <AuthProvider>
      <RouterProvider router={rotas} />
    </AuthProvider>,
  )
  await waitFor(() => expect(lerOrgIdAtual()).not.toBe(''))
  const titulo = () => textoDoPapel('recibo-recebimento', 'titulo')
  await act(() => setItem('layouts_documentos', LAYOUT_GERAL, { modo: 'proprio', layout: { topo: {} } }))
  await act(() => setItem('textos_documentos', 'recibo-recebimento', { textos: { titulo: 'Quitação' } }))
  await act(() => setItem('config', 'layout', { corPrimaria: '#0f766e' }))

  await waitFor(() => expect([origemDoLayout('recibo-recebimento'), titulo()]).toEqual(['geral', 'Quitação']))
  await waitFor(() => expect(marcaComIdentidade({ empresa: 'Ipê' }).cor).toBe('#0f766e'))

  await act(() => rotas.navigate('/portal'))
  expect([origemDoLayout('recibo-recebimento'), titulo()]).toEqual(['padrao', 'Recibo'])
  expect(marcaComIdentidade({ empresa: 'Ipê' }).cor).toBeUndefined()
})
