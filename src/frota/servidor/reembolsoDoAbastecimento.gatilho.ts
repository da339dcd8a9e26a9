/*
 * Keeps on each refuelling a copy of how its reimbursement request stands. A change in the field
 * expense or in the despesas entry born from it leads to the same gastoId, and the rest is read
 * from the database in one transaction, so the outcome does not depend on which of the two
 * changed.
 */
import { isDeepStrictEqual } from 'node:util'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { DespesaDeCampo } from '@/financeiro/reembolsar/tipos'
import { pedidoDeReembolso } from '../abastecer/pedidoDeReembolso'
import type { Abastecimento } from '../tipos'

export default gatilho<Partial<DespesaDeCampo & Despesa>>({
  colecao: ['despesas_campo', 'despesas'],
  // On a deletion only antes exists, so the origin is looked up there.
  quando: ({ colecao, antes, depois }) =>
    colecao === 'despesas' ? !!(depois ?? antes)?.origemCampo : antes?.situacao !== depois?.situacao,
  executar: ({ ambiente, colecao, id, antes, depois }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const gastoId = colecao === 'despesas' ? (depois ?? antes)?.origemCampo?.despesaCampoId : id
      if (!gastoId) return
      const abastecimentos = await t.buscar<Abastecimento>(`${raiz}/abastecimentos`, {
        filtros: [['despesaCampoId', '==', gastoId]],
      })
      if (!abastecimentos.length) return
      const gasto = await t.ler<DespesaDeCampo>(`${raiz}/despesas_campo/${gastoId}`)
      const conta = gasto?.despesaId ? await t.ler<Despesa>(`${raiz}/despesas/${gasto.despesaId}`) : null
      // When the field expense is gone there is no author left to compare, and every refuelling
      // citing it loses its copy.
      const pedido = gasto && pedidoDeReembolso(gasto, conta)
      // Só quem gastou o cita: um abastecimento não mostra o reembolso de outra pessoa.
      for (const abastecimento of abastecimentos)
        if (!gasto || abastecimento.criadoPorUid === gasto.porUid)
          if (!isDeepStrictEqual(abastecimento.pedidoDeReembolso ?? null, pedido))
            t.atualizar(`${raiz}/abastecimentos/${abastecimento.id}`, { pedidoDeReembolso: pedido })
    }),
})
