// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import type { PropsWithChildren } from 'react'
import { expect, test } from 'vitest'
import { periodoDosUltimosDias } from '@/data/ui/listas/periodo'
import { useAuth } from '@/sessao/contexto'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useConferencia } from './useConferencia'

const servidor = await abrirServidorDosTestes()
/**
 * The hook under test takes `ator` as present, so nothing below is mounted until the sign-in has
 * produced one.
 */
const SoDepoisDeEntrar = ({ children }: PropsWithChildren) => (useAuth().ator ? children : null)
const wrapper = ({ children }: PropsWithChildren) => (
  <AuthProvider>
    <SoDepoisDeEntrar>{children}</SoDepoisDeEntrar>
  </AuthProvider>
)

test('a saída antiga que ninguém confirmou não é a de um carro que não voltou', async () => {
  // 86,400,000 is the number of milliseconds in a day.
  const haDias = (dias: number) => new Date(Date.now() - dias * 86_400_000).toISOString()
  const vistoria = (id: string, dados: object) =>
    servidor.banco.criar(`orgs/alfa/vistorias/${id}`, { veiculoId: 'c1', motoristaUid: 'bia', ...dados })
  // Outside the 7 days asked for, this pickup can only arrive through the search for pending ones.
  await vistoria('r', { tipo: 'Retirada', em: haDias(40), status: 'Pendente', devolucaoId: 'd' })
  // Neither recent nor pending, the return is missed by both searches and has to be fetched
  // through the pickup's `devolucaoId`.
  await vistoria('d', { tipo: 'Devolução', em: haDias(39), status: 'Aprovada', retiradaId: 'r' })
  await entrarNoTeste(servidor, 'Operacional')
  const { result } = renderHook(() => useConferencia(periodoDosUltimosDias(7), useAuth().ator!), { wrapper })
  // The return arrives in a later read than the pickup, so the state is awaited. The array match
  // also requires exactly one use, not two loose halves.
  await waitFor(() => expect(result.current.resumos).toMatchObject([{ uso: { id: 'r', estado: 'baixa-dada' } }]))
})
