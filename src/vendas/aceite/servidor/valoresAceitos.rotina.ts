import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { valoresAceitosPorAno } from '../valoresAceitosPorAno'

/** Dá aos contratos que nasceram sem ele o que a proposta aceita diz de cada ano, antes de o mês ser faturado. */
export default rotinaPorAmbiente({
  quando: '10 5 * * *',
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const dePropostas = await banco.buscar(`${raiz}/contratos`, { filtros: [['propostaOrigemId', '>', '']] })
    for (const { id, propostaOrigemId } of dePropostas.filter(um => !um.valoresAceitosPorAno))
      await banco.transacao(async t => {
        const caminho = `${raiz}/contratos/${id}` as const
        if (!(await t.ler(caminho))) return
        const proposta = await t.ler(`${raiz}/propostas/${propostaOrigemId}`)
        t.atualizar(caminho, { valoresAceitosPorAno: valoresAceitosPorAno(proposta?.papelEnviado?.dados?.porAno) })
      })
  },
})
