import type { Filtro } from '@nuvem/comum/consulta'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Ronda } from '../../tipos'
import { fechoNoServidor } from '../encerrarExecucao'

const EM_CURSO: Filtro[] = [['status', '==', 'em_andamento']]

/** A volta de um telefone que parou não fica aberta: prenderia o início automático da seguinte. */
export default rotinaPorAmbiente({
  quando: '* * * * *',
  ondeHaTrabalho: () => [{ colecao: 'rondas_sem_trilha', filtros: EM_CURSO }],
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const abertas = await banco.buscar(`${raiz}/rondas_sem_trilha`, { filtros: EM_CURSO })
    for (const aberta of abertas) {
      const daRonda = `${raiz}/rondas/${aberta.rondaId}` as const
      const ronda = await banco.ler<Ronda>(daRonda)
      if (ronda && !fechoNoServidor(ronda, aberta, Date.now())) continue
      await banco.transacao(async t => {
        const caminho = `${raiz}/rondas_execucoes/${aberta.id}` as const
        const execucao = await t.ler(caminho)
        // A ronda apagada com alguém a fazê-la acaba pela regra que a execução guardou: ninguém mais a fecharia.
        const regra = (await t.ler<Ronda>(daRonda)) ?? execucao?.regra
        const fecho = execucao && regra && fechoNoServidor(regra, execucao, Date.now())
        if (fecho) t.atualizar(caminho, fecho)
      })
    }
  },
})
