// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { mesDaJanela } from './janelaDasFaturas'
import { useFaturasDaJanela } from './useFaturasDaJanela'

const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

test('a janela recua para alcançar a competência e o período pedidos', () => {
  // From March 2025, 26 months back is 2023-01. June 2024 less 14 is 2023-04, which is later and
  // changes nothing; June 2023 gives 2022-04, and a period from December 2022 less 2 months gives
  // 2022-10.
  const meses = [
    mesDaJanela('2025-03-31', '2024-06'),
    mesDaJanela('2025-03-31', '2023-06'),
    mesDaJanela('2025-03-31', '', '2022-12-05'),
  ]
  expect(meses).toEqual(['2023-01', '2022-04', '2022-10'])
})

test('a antiga em aberto vem; a antiga paga só se conta, até pedirem o histórico', async () => {
  // 'c' falls on the window's first day and must be loaded; 'a' and 'b' are equally old and differ
  // only in status.
  const faturas = { a: ['Emitida', '2020-01-10'], b: ['Paga', '2020-01-10'], c: ['Emitida', '2025-01-01'] }
  for (const [id, [status, dataVencimento]] of Object.entries(faturas))
    await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/faturas/${id}`, { status, dataVencimento })
  await entrarNoTeste(servidor, 'Financeiro')
  const { result, rerender } = renderHook(inteira => useFaturasDaJanela('2025-01', inteira), {
    wrapper: AuthProvider,
    initialProps: false,
  })
  // Ids are sorted so that the order of loading does not matter.
  const visto = () => [result.current.faturas.map(({ id }) => id).sort(), result.current.fora]
  await waitFor(() => expect(visto()).toEqual([['a', 'c'], 1]))
  rerender(true)
  // With the full history nothing is left out, so fora is undefined.
  await waitFor(() => expect(visto()).toEqual([['a', 'b', 'c'], undefined]))
})
