import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Despesa } from '@/data/lancamentos/despesa'
import { abrirMesaDoServidor, mudarComData } from '@/data/servidor/mesa'
import { comAContaDoEstornado, comOValorDaConta, compraDaConta, contaCancelada } from '../receberCompra'
import type { Compra } from '../tipos'

/**
 * O pedido acompanha a conta de cada entrega. O financeiro cancelou a do material que não chegou: se afinal chegar, deve-se.
 * Corrigiu-a pela nota: a entrega seguinte só deve o que sobra.
 */
export default gatilho<Despesa>({
  colecao: 'despesas',
  quando: ({ antes, depois }) =>
    !!antes &&
    !!compraDaConta(antes.id) &&
    (contaCancelada(antes) !== contaCancelada(depois) || antes.valorCentavos !== depois?.valorCentavos),
  executar: ({ ambiente, id }, { banco }) =>
    banco.transacao(async t => {
      const mesa = abrirMesaDoServidor(t, ambiente)
      const compra = await t.ler<Compra>(`${mesa.raiz}/compras/${compraDaConta(id)}`)
      const conta = await t.ler<Despesa>(`${mesa.raiz}/despesas/${id}`)
      if (!compra) return
      const mudanca = comAContaDoEstornado(compra, id, contaCancelada(conta)) ?? comOValorDaConta(compra, id, conta)
      if (mudanca) mudarComData(mesa, 'compras', compra, mudanca)
    }),
})
