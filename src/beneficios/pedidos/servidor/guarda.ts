import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco, Lote, Transacao } from '@nuvem/servidor/banco'
import { documentosDoPedido, PEDIDOS, type PedidoComLinhas } from '../blocos'
import { leitorDePedidos } from '../leitor'

export const pedidosDoAmbiente = (de: Banco | Transacao, ambiente: string) =>
  leitorDePedidos((colecao, filtros) => de.buscar(caminhoDaColecao(ambiente, colecao), { filtros }))

/** Sem `antes`, o pedido é novo, e o commit falha se o id já tem dono. */
export function gravarPedido(lote: Lote, ambiente: string, depois: PedidoComLinhas, antes?: PedidoComLinhas): void {
  const agora = new Date()
  for (const { colecao, id, dados } of documentosDoPedido(depois, antes)) {
    const caminho = `${caminhoDaColecao(ambiente, colecao)}/${id}`
    if (!dados) lote.apagar(caminho)
    else if (colecao !== PEDIDOS) lote.gravar(caminho, dados)
    else if (antes) lote.gravar(caminho, { ...dados, atualizadoEm: agora })
    else lote.criar(caminho, { ...dados, criadoEm: agora, atualizadoEm: agora })
  }
}
