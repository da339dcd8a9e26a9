/*
 * Builds a demonstration order together with its expense documents by running the real account
 * plan with no stored accounts, then marking past-due ones as paid.
 */
import type { Dia } from '@/data/calendario/dias'
import type { DocumentoDeExemplo } from '@/data/demonstracao/partes'
import { pedidoPaga } from '../../pedidos/estados'
import type { LinhasDoPedido, PedidoBeneficio } from '../../pedidos/tipos'
import { planoDaConta } from '../planoDaConta'

/** Paga, se o vencimento já passou. */
export function contaDeExemplo(pedido: PedidoBeneficio, linhas: LinhasDoPedido | null, hoje: Dia) {
  // An order that does not pay comes back unchanged, with no expenses.
  if (!pedidoPaga(pedido)) return { pedido, despesas: [] }
  const { escritas, contaAPagar } = planoDaConta({
    pedido,
    linhas: linhas?.linhas ?? [],
    guardadas: [],
    agora: pedido.aprovadoEm ?? '',
    revive: true,
  })
  const despesas = escritas.map(({ id, campos }): DocumentoDeExemplo => {
    const { dataVencimento: em, valorCentavos } = campos
    // Strictly earlier: an expense due today stays unpaid, and spreading false adds no fields.
    const paga = em! < hoje && {
      status: 'Pago',
      dataPagamento: em,
      valorPagoCentavos: valorCentavos,
      pagamentos: [{ em, valorCentavos }],
    }
    return { colecao: 'despesas', id, dados: { ...campos, previstoPara: em, ...paga } }
  })
  return { pedido: { ...pedido, contaAPagar }, despesas }
}
