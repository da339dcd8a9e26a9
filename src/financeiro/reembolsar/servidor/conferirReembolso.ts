import type { Banco } from '@nuvem/servidor/banco'
import type { Despesa } from '@/data/lancamentos/despesa'
import { contaCancelada } from '../../comprar/receberCompra'
import type { DespesaDeCampo } from '../tipos'

/** Quem gastou não lê o Contas a Pagar: sem isto, esperaria por um dinheiro que já não vem. */
export const conferirReembolso = (banco: Banco, ambiente: string, gastoId: string): Promise<void> =>
  banco.transacao(async t => {
    const raiz = `orgs/${ambiente}`
    const caminho = `${raiz}/despesas_campo/${gastoId}` as const
    const gasto = await t.ler<DespesaDeCampo>(caminho)
    if (gasto?.situacao !== 'aprovada') return
    const { despesaId } = gasto
    const reembolsoCancelado = !!despesaId && contaCancelada(await t.ler<Despesa>(`${raiz}/despesas/${despesaId}`))
    if (gasto.reembolsoCancelado !== reembolsoCancelado) t.atualizar(caminho, { reembolsoCancelado })
  })
