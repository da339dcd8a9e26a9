/*
 * Copies into the fuelling a short summary of its refund request, taken from the field expense and
 * the bill it led to.
 */
import type { Despesa } from '@/data/lancamentos/despesa'
import type { DespesaDeCampo } from '@/financeiro/reembolsar/tipos'
import type { PedidoDeReembolso } from '../tipos'

/** O que o abastecimento guarda do pedido, que é do financeiro e nem todos leem. */
export function pedidoDeReembolso(gasto: DespesaDeCampo, conta: Despesa | null): PedidoDeReembolso {
  const pagamento = conta?.pagamentos?.at(-1)
  // A bill that was created but can no longer be found counts as cancelled. Without `despesaId`
  // there was never a bill, and `reembolso` is null.
  const cancelado = !!gasto.despesaId && (!conta || conta.status === 'Cancelada')
  return {
    situacao: gasto.situacao,
    motivoRecusa: gasto.motivoRecusa ?? null,
    reembolso: gasto.despesaId
      ? {
          pago: conta?.status === 'Pago',
          em: conta?.dataPagamento ?? null,
          por: pagamento?.por ?? null,
          forma: conta?.formaPagamento ?? null,
          ...(cancelado && { cancelado }),
        }
      : null,
  }
}
