// @vitest-environment happy-dom

import { onde } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useCollection } from '@/data/leituras/ganchos'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useMesAoAbrir } from './useMesAoAbrir'

const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)

// One test covers both rules of the hook: the month it proposes depends on what is still to be
// closed, and a month already open does not move forward.
test('fechada a última empresa, quem a fechou fica no mês dela, e quem chega abre no de agora', async () => {
  vi.setSystemTime('2026-12-02T12:00:00-03:00')
  for (const id of ['a', 'b']) await gravar(`empresas/${id}`, { nome: id, cnpj: '11222333000181' })
  await gravar('funcionarios/ana', { nome: 'Ana', status: 'Ativo', empresaId: 'a', pontoDesde: '2026-08-03' })
  // Only `a` is closed at this point, so `b` still holds the proposal at 2026-11.
  await gravar('folhas_fechadas/2026-11__a', { competencia: '2026-11', empresaId: 'a' })
  await entrarNoTeste(servidor, 'RH')
  const abrir = () => renderHook(useMesAoAbrir, { wrapper: AuthProvider }).result
  const deQuemFecha = abrir()
  await waitFor(() => expect(deQuemFecha.current).toBe('2026-11'))
  await gravar('folhas_fechadas/2026-11__b', { competencia: '2026-11', empresaId: 'b' })
  // Quem chega abre outra página, que lê tudo; nesta, a notícia ainda vem a caminho.
  const fechadas = renderHook(() => useCollection('folhas_fechadas', onde('competencia', '==', '2026-11')), {
    wrapper: AuthProvider,
  }).result
  // The next hook must mount with both closings already read. If it first saw only one, it would
  // open on 2026-11 and stay there, because the hook replaces an open month only with an earlier
  // one.
  await waitFor(() => expect(fechadas.current.data).toHaveLength(2))
  const deQuemChega = abrir()
  await waitFor(() => expect(deQuemChega.current).toBe('2026-12'))
  // The first hook is proposed 2026-12 too, but that is later than its 2026-11, so it keeps it.
  expect(deQuemFecha.current).toBe('2026-11')
})
