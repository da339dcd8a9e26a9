import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { ExecucaoVisita } from '../tipos'
import { comNovoPedido, situacaoDaExecucaoVisita } from '../visitaEstado'

/**
 * A rota que chega como concluída sem estar volta para a base decidir. Recusar a gravação perderia o que o supervisor
 * fez por último.
 */
export default gatilho<ExecucaoVisita>({
  colecao: 'visitas_execucoes',
  quando: ({ antes, depois }) =>
    antes?.status !== 'concluida' && !!depois && situacaoDaExecucaoVisita(depois) === 'concluida_sem_completar',
  executar: ({ ambiente, id }, { banco }) =>
    banco.transacao(async t => {
      const caminho = `orgs/${ambiente}/visitas_execucoes/${id}` as const
      const execucao = await t.ler(caminho)
      if (!execucao || situacaoDaExecucaoVisita(execucao) !== 'concluida_sem_completar') return
      const pedido = {
        pedidoEm: execucao.finalizadaEm || agoraEmISO(),
        porUid: '',
        porNome: execucao.supervisorNome,
        motivo: null,
        justificativa: '',
        origem: 'servidor' as const,
      }
      t.atualizar(caminho, comNovoPedido(execucao, pedido))
    }),
})
