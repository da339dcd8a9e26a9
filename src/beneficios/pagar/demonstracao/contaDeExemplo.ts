import type { DocumentoDeExemplo } from '@/data/demonstracao/partes'
import { pedidoPaga, posicaoDoEstado } from '../../pedidos/estados'
import type { LinhasDoPedido, PedidoBeneficio } from '../../pedidos/tipos'
import { planoDaConta } from '../planoDaConta'

/** Paga, se o crédito já caiu. Com `fechadoAte` no mês do pedido, a conta não entra, e ele fica travado. */
export function contaDeExemplo(pedido: PedidoBeneficio, linhas?: LinhasDoPedido | null, fechadoAte?: string) {
  if (!pedidoPaga(pedido)) return { pedido, despesas: [] }
  const { escritas, contaAPagar } = planoDaConta({
    pedido,
    fechadoAte,
    linhas: linhas?.linhas ?? [],
    guardadas: [],
    agora: pedido.aprovadoEm ?? '',
    revive: true,
  })
  const despesas = escritas.map(({ id, campos }): DocumentoDeExemplo => {
    const { dataVencimento: em, valorCentavos } = campos
    const paga = posicaoDoEstado(pedido.estado) >= posicaoDoEstado('creditado') && {
      status: 'Pago',
      dataPagamento: em,
      valorPagoCentavos: valorCentavos,
      pagamentos: [{ em, valorCentavos }],
    }
    return { colecao: 'despesas', id, dados: { ...campos, previstoPara: em, ...paga } }
  })
  return { pedido: { ...pedido, contaAPagar }, despesas }
}
