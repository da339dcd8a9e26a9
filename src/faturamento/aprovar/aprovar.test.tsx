// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import { executarPedidoAprovado } from './executarPedidoAprovado'
import { pedirAprovacaoDoFaturamento, recusarPedidoDoFaturamento } from './pedidos'

const servidor = await abrirServidorDosTestes()
const FATURA = `orgs/${AMBIENTE_DE_TESTE}/faturas/f`
afterEach(cleanup)

async function controlesDe(papel: PapelDeTeste) {
  cleanup()
  await entrarNoTeste(servidor, papel)
  const { result } = renderHook(() => useControlesDoFaturamento(), { wrapper: AuthProvider })
  await waitFor(() => expect(result.current.quem.uid).toBe(servidor.uids[papel]))
  return result
}

test('a liberação só sai pelo valor pedido, e recusá-la pede um motivo', async () => {
  await servidor.banco.gravar(FATURA, { status: 'Prevista', valorCentavos: 1200_00 })
  const id = await pedirAprovacaoDoFaturamento(
    {
      acao: 'liberar-triagem',
      alvoId: 'fatura:f',
      faturaId: 'f',
      valorCentavos: 1000_00,
      descricao: 'Aurora',
      motivo: 'Posto novo',
      dados: { origem: 'fatura', faturaId: 'f' },
    },
    (await controlesDe('Financeiro')).current.quem,
  )
  const admin = await controlesDe('Admin')
  await waitFor(() => expect(admin.current.pedidos).toHaveLength(1))
  const { quem, pedidos } = admin.current
  const contexto = { emitirTriagem: async () => 'emitida' }
  await expect(executarPedidoAprovado(pedidos[0]!, quem, contexto)).rejects.toThrow('(R$ 1.000,00 → R$ 1.200,00)')
  await servidor.banco.atualizar(FATURA, { valorCentavos: 1000_00 })
  const comVencimento = { ...pedidos[0]!, dados: { ...pedidos[0]!.dados, dataVencimento: '2025-01-10' } }
  await expect(executarPedidoAprovado(comVencimento, quem, contexto)).rejects.toThrow('(10/01/2025) já passou')
  await waitFor(async () => expect(await executarPedidoAprovado(pedidos[0]!, quem, contexto)).toBe('emitida'))
  await waitFor(() => expect(admin.current.pedidos[0]?.status).toBe('aprovado'))

  await expect(recusarPedidoDoFaturamento(id, '  no  ', quem)).rejects.toThrow('pelo menos 5 letras')
  await recusarPedidoDoFaturamento(id, 'Cliente desistiu', quem)
  await waitFor(() => expect(admin.current.pedidos).toEqual([]))
})
