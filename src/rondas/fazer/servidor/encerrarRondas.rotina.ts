import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { fechoNoServidor } from '../encerrarExecucao'

/** A volta de um telefone que parou não fica aberta: prenderia o início automático da seguinte. */
export default rotinaPorAmbiente({
  quando: '* * * * *',
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const abertas = await banco.buscar<ExecucaoRonda>(`${raiz}/rondas_execucoes`, {
      filtros: [['status', '==', 'em_andamento']],
    })
    const fecho = (ronda: Ronda | null, execucao: ExecucaoRonda | null) =>
      ronda && execucao && fechoNoServidor(ronda, execucao, Date.now())
    for (const { id, rondaId } of abertas)
      await banco.transacao(async t => {
        const caminho = `${raiz}/rondas_execucoes/${id}`
        const fechada = fecho(await t.ler<Ronda>(`${raiz}/rondas/${rondaId}`), await t.ler<ExecucaoRonda>(caminho))
        if (fechada) t.atualizar(caminho, fechada)
      })
  },
})
