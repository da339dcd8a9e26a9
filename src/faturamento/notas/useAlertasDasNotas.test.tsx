// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { FATURA, notaDeTeste } from './paraTestes'
import { useAlertasDasNotas } from './useAlertasDasNotas'

/**
 * Awaited at module level, so the server is ready before the test is registered.
 */
const servidor = await abrirServidorDosTestes()

test('o crédito dado a uma fatura antiga, que ainda se cobra, deixa a nota dela diferente', async () => {
  // Far older than the three months the hook watches: the query by creation date cannot bring this
  // note, whose invoice is still open.
  const antiga = { dataEmissao: '2020-01-10', dataVencimento: '2020-02-10' }
  // 500_00 is 50,000 cents, that is R$ 500,00.
  const notasCredito = [{ em: '2020-05-04T12:00:00Z', valorCentavos: 500_00 }]
  const gravar = (caminho: string, dados: object) =>
    servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
  await gravar(`faturas/${FATURA.id}`, { ...FATURA, ...antiga, notasCredito })
  await gravar('notas_fiscais/a', notaDeTeste({ criadaEm: '2020-01-10T12:00:00Z' }))
  await entrarNoTeste(servidor, 'Financeiro')
  const { result } = renderHook(() => useAlertasDasNotas(), { wrapper: AuthProvider })
  // The hook gives no alerts while its readings load, so the expectation is retried until they
  // settle.
  await waitFor(() =>
    expect(result.current).toMatchObject({
      alertas: [{ id: 'divergencia', faturaIds: [FATURA.id] }],
      notas: [{ id: 'a' }],
    }),
  )
})
