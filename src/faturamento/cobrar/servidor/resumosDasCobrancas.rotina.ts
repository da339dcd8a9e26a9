import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { CobrancaAgrupada } from '../agrupada/tipos'
import { refazerResumoDaCobranca } from './cobrancaNaMesa'

/** A retenção segue a lei do dia em que se paga: o saldo muda com o calendário, sem que fatura nenhuma mude. */
export default rotinaPorAmbiente({
  quando: '10 0 * * *',
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const ativas = await banco.buscar<CobrancaAgrupada>(`${raiz}/cobrancas_agrupadas`, {
      filtros: [['status', '==', 'ativa']],
    })
    for (const { id, resumo } of ativas) if (resumo?.estado !== 'paga') await refazerResumoDaCobranca(banco, raiz, id)
  },
})
