import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Despesa } from '../../despesa'
import type { DespesaDeCampo } from '../tipos'

/** Quem gastou não lê o Contas a Pagar: sem isto, esperaria por um dinheiro que já não vem. */
export default gatilho<Despesa>({
  colecao: 'despesas',
  quando: ({ antes, depois }) =>
    !!antes?.origemCampo && (antes.status === 'Cancelada') !== (!depois || depois.status === 'Cancelada'),
  executar: ({ ambiente, id, antes }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const caminho = `${raiz}/despesas_campo/${antes!.origemCampo!.despesaCampoId}`
      const gasto = await t.ler<DespesaDeCampo>(caminho)
      if (gasto?.despesaId !== id) return
      const conta = await t.ler<Despesa>(`${raiz}/despesas/${id}`)
      const reembolsoCancelado = !conta || conta.status === 'Cancelada'
      if (!!gasto.reembolsoCancelado !== reembolsoCancelado) t.atualizar(caminho, { reembolsoCancelado })
    }),
})
