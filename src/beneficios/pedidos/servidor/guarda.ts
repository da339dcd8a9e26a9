import { proximaTarefa } from '@nuvem/cliente/tarefas'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { CamposDe } from '@nuvem/comum/colecoes'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { documentosDoPedido, PEDIDOS, type PedidoComLinhas } from '../blocos'
import { leitorDePedidos } from '../leitor'

export const pedidosDoAmbiente = (de: Pick<Banco, 'buscar'>, ambiente: string) =>
  leitorDePedidos(leitorDeUmaVez(de, ambiente))

/** Sem `antes`, o pedido é novo, e o commit falha se o id já tem dono. */
export async function gravarPedido(
  t: Transacao,
  ambiente: string,
  depois: PedidoComLinhas,
  antes?: PedidoComLinhas,
): Promise<void> {
  const agora = new Date()
  for (const { colecao, id, dados } of documentosDoPedido(depois, antes)) {
    // São blocos grandes: entre um e outro, a vez é de quem espera pelo servidor.
    await proximaTarefa()
    const caminho = `${caminhoDaColecao(ambiente, colecao)}/${id}`
    if (!dados) t.apagar(caminho)
    else if (colecao !== PEDIDOS) t.gravar(caminho, dados)
    else if (antes) t.gravar(caminho, { ...dados, atualizadoEm: agora } satisfies CamposDe<typeof PEDIDOS>)
    else t.criar(caminho, { ...dados, criadoEm: agora, atualizadoEm: agora } satisfies CamposDe<typeof PEDIDOS>)
  }
}
