/*
 * Runs when an existing expense tied to an order changes between cancelled and not cancelled, and
 * brings the order into line in one transaction.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { abrirMesaDoServidor, mudarComData } from '@/data/servidor/mesa'
import type { Despesa } from '../../despesa'
import { comAContaDoEstornado, compraDaConta, contaCancelada } from '../receberCompra'
import type { Compra } from '../tipos'

/** O material não chegou, e o financeiro cancelou a conta dele: se afinal chegar, deve-se. */
export default gatilho<Despesa>({
  colecao: 'despesas',
  // A newly created expense has no earlier state, so it never passes.
  quando: ({ antes, depois }) =>
    !!antes && !!compraDaConta(antes.id) && contaCancelada(antes) !== contaCancelada(depois),
  executar: ({ ambiente, id }, { banco }) =>
    banco.transacao(async t => {
      const mesa = abrirMesaDoServidor(t, ambiente)
      const compra = await t.ler<Compra>(`${mesa.raiz}/compras/${compraDaConta(id)}`)
      // Read again here, so the decision rests on the expense as the transaction finds it, not as
      // the event carried it.
      const conta = await t.ler<Despesa>(`${mesa.raiz}/despesas/${id}`)
      const mudanca = compra && comAContaDoEstornado(compra, id, contaCancelada(conta))
      if (mudanca) mudarComData(mesa, 'compras', compra, mudanca)
    }),
})
