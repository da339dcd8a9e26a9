// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useAgenda } from './useAgenda'

const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

test('quem passa a cuidar de outros postos nunca vê o quadro sumir, nem um posto que já não é seu', async () => {
  const postos = ['cais', 'doca', 'farol']
  await Promise.all(postos.map(nome => servidor.banco.gravar(`orgs/alfa/postos/${nome}`, { nome, status: 'Ativo' })))
  await entrarNoTeste(servidor, 'RH')
  const vistos: string[] = []
  const { result } = renderHook(
    () => {
      const { linhas, postoDe } = useAgenda('2026-12-28', 7, '2026-12-29')
      const ids = linhas?.map(({ posto }) => posto.id).sort()
      vistos.push(!ids ? 'sumiu' : ids.every(id => postoDe.has(id)) ? 'certo' : 'a mais')
      return ids
    },
    { wrapper: AuthProvider },
  )
  await waitFor(() => expect(result.current).toEqual(postos))
  vistos.length = 0
  for (const postosPermitidos of [['cais', 'doca'], ['cais']]) {
    const limites = { 'permissoes.postosPermitidos': postosPermitidos }
    await act(() => servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, limites))
    await waitFor(() => expect(result.current).toEqual(postosPermitidos))
  }
  expect(new Set(vistos)).toEqual(new Set(['certo']))
})
