import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import type { ExecucaoVisita, VisitaAoPosto } from '../tipos'
import { comNovoPedido, osDe, situacaoDaExecucaoVisita, visitaCompleta, visitaEmCurso } from '../visitaEstado'

const semCompletar = (execucao: ExecucaoVisita | null): boolean =>
  !!execucao && situacaoDaExecucaoVisita(execucao) === 'concluida_sem_completar'

const aMeio = (visita: VisitaAoPosto): boolean => visitaEmCurso(visita) && !visitaCompleta(visita)

/**
 * A rota que chega como concluída sem estar volta para a base decidir. Recusar a gravação perderia o que o supervisor
 * fez por último. A que já se concluíra quando se soube que ele está noutro posto, que a base lhe tirou, continua nesse dia: fechada, não
 * o deixava acabar a visita.
 */
export default gatilho<ExecucaoVisita>({
  colecao: 'visitas_execucoes',
  quando: ({ antes, depois }) =>
    semCompletar(depois) &&
    (antes?.status !== 'concluida' || (!semCompletar(antes) && osDe(depois!.visitas).some(aMeio))),
  executar: ({ ambiente, id, antes }, { banco }) =>
    banco.transacao(async t => {
      const caminho = `orgs/${ambiente}/visitas_execucoes/${id}`
      const execucao = await t.ler<ExecucaoVisita>(caminho)
      if (!execucao || !semCompletar(execucao)) return
      if (antes?.status === 'concluida') {
        if (execucao.data === hoje()) t.atualizar(caminho, { status: 'em_andamento', finalizadaEm: null })
        return
      }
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
