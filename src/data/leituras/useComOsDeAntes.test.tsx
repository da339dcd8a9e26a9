// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { RespostaDaColecao } from './colecoes'
import { useCollection } from './ganchos'
import { useComOsDeAntes } from './useComOsDeAntes'

const servidor = await abrirServidorDosTestes()
const dentro = ({ children }: { children: ReactNode }) => <AuthProvider>{children}</AuthProvider>

test('sem sinal, quem só cuida de alguns continua a ver os de agora; os de antes voltam com ele, e cada um uma vez', async () => {
  for (const clienteId of ['a', 'b']) await servidor.banco.gravar(`orgs/alfa/rondas/${clienteId}`, { clienteId })
  // Limiting the person to client "a" is what makes the hook ask the server at all: someone
  // without row limits gets a null key and pedir is not called.
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.Operacional}`, {
    permissoes: { clientesPermitidos: ['a'] },
  })
  const pagina = await entrarNoTeste(servidor, 'Operacional')
  // Kept in a variable that ler reads at call time, so reassigning it changes the answer for
  // screens already mounted. The id "a" is also in the collection, to show that it is not listed
  // twice.
  let pedir = async () => [{ id: 'passou' }, { id: 'a' }]
  const ler = () => useComOsDeAntes('rondas', useCollection<{ id: string }>('rondas'), () => pedir())
  const { result } = renderHook(ler, { wrapper: dentro })
  const vistos = () => ({ ids: result.current.data.map(({ id }) => id), erro: result.current.erro })
  // Current records come first; "passou" is appended because its id is not among them.
  await waitFor(() => expect(vistos()).toEqual({ ids: ['a', 'passou'], erro: null }))

  const semSinal = async () => {
    throw new ErroDaNuvem('unavailable', 'Sem internet.')
  }
  const comSinal = pedir
  // Swapped before the network drops, because that change alters the reading's key and a new
  // question may go out at once.
  pedir = semSinal
  await act(async () => pagina.semRede())
  // Quem abre a tela agora, e quem já a tinha aberta.
  const outra = renderHook(ler, { wrapper: dentro })
  // This screen has no earlier answer to fall back on. Without a server the hook stops needing
  // one, so neither loading nor the failed call's error shows.
  await waitFor(() =>
    expect(outra.result.current).toMatchObject({ data: [{ id: 'a' }], carregando: false, erro: null }),
  )
  // The screen that was already open keeps "passou" through ultimoValor, which survives both a
  // change of key and a failed reading.
  expect(vistos()).toEqual({ ids: ['a', 'passou'], erro: null })

  // The working answer has to be back before the network is, since reconnecting changes the key
  // again and triggers the question.
  pedir = comSinal
  await act(async () => pagina.voltarRede())
  await waitFor(() => expect(outra.result.current.data.map(({ id }) => id)).toEqual(['a', 'passou']))

  // Quem imprime ou grava com isto tem de saber que a lista ainda não é a de agora.
  const deAgora: RespostaDaColecao<{ id: string }> = { data: [], carregando: false, erro: null, porAtualizar: true }
  const aindaVem = renderHook(() => useComOsDeAntes('rondas', deAgora, pedir), { wrapper: dentro })
  expect(aindaVem.result.current.porAtualizar).toBe(true)
})
