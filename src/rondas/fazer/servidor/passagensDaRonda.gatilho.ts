/*
 * Puts an execution's passages in order and corrects its closing when late ones arrive.
 */
import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ExecucaoRonda } from '../../tipos'
import { conserto, passagensEmOrdem } from '../encerrarExecucao'

/** O que muda numa execução depois de chegarem as passagens que o telefone guardou, ou as de outro telefone. */
function arrumar(execucao: ExecucaoRonda): Partial<ExecucaoRonda> | null {
  const passagens = passagensEmOrdem(execucao.passagens ?? [])
  const fecho = conserto({ ...execucao, passagens })
  const fora = !iguais(passagens, execucao.passagens ?? [])
  return fora || fecho ? { ...(fora && { passagens }), ...fecho } : null
}

export default gatilho<ExecucaoRonda>({
  colecao: 'rondas_execucoes',
  // The update below fires this trigger again; it stops once arrumar finds nothing left to change.
  quando: ({ depois }) => !!depois && !!arrumar(depois),
  executar: ({ ambiente, id }, { banco }) =>
    banco.transacao(async t => {
      const caminho = `orgs/${ambiente}/rondas_execucoes/${id}` as const
      const execucao = await t.ler(caminho)
      // Worked out again from the copy read in the transaction, because more passages may have
      // arrived since the event.
      const arrumada = execucao && arrumar(execucao)
      if (arrumada) t.atualizar(caminho, arrumada)
    }),
})
