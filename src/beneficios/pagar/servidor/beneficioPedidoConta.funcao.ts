/*
 * Settles an order's payable account again on request, in one transaction: the order is opened,
 * the account brought into line, and the order saved with the outcome and a note. The answer is
 * the reason kept on the order's `contaAPagar`, or null.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { lancaDespesas } from '@/financeiro/direitos'
import { gravarPedido } from '../../pedidos/servidor/guarda'
import { abrirPedido, anotarNoPedido } from '../../pedidos/servidor/mover'
import { lancarContaDoPedido } from './lancarContaDoPedido'

/** Para a conta travada, depois que o financeiro reabriu o mês ou desfez a remessa. */
export default funcao({
  entrada: z.object({ pedidoId: umId }),
  quem: lancaDespesas,
  executar: ({ pedidoId }, contexto) =>
    contexto.banco.transacao(async t => {
      const { ator } = contexto
      const antes = await abrirPedido(contexto, t, pedidoId)
      // The explicit true sets `revive`, which bypasses the early return `lancarContaDoPedido`
      // takes when the order has not changed.
      const pedido = await lancarContaDoPedido(t, ator.orgId, antes.pedido, true)
      await gravarPedido(t, ator.orgId, { ...antes, pedido }, antes)
      anotarNoPedido(t, ator, pedidoId, `${ator.nome}: mandou acertar a conta a pagar do pedido`)
      return { motivo: pedido.contaAPagar?.motivo ?? null }
    }),
})
