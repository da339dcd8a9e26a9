import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { comecadasEmDobro } from '../../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { ehMotivoAutomatico } from '../encerrarExecucao'

/** Começou sozinha, e acabou o tempo sem que alguém andasse com esse telefone. */
const ninguemAFez = ({ inicioAutomatico, status, passagens, alteracoes, justificativa }: ExecucaoRonda): boolean =>
  !!inicioAutomatico &&
  status === 'incompleta' &&
  !passagens?.length &&
  !alteracoes?.length &&
  ehMotivoAutomatico(justificativa)

/** A volta que começou sozinha num telefone, e que alguém fez com outro. */
export default gatilho<ExecucaoRonda>({
  colecao: 'rondas_execucoes',
  quando: ({ antes, depois }) => !!depois && (ninguemAFez(depois) || (!antes && !depois.inicioAutomatico)),
  executar: ({ ambiente, depois }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const { rondaId, data } = depois!
      const ronda = await t.ler<Ronda>(`${raiz}/rondas/${rondaId}`)
      if (!ronda) return
      const doDia = await t.buscar<ExecucaoRonda>(`${raiz}/rondas_execucoes`, {
        filtros: [
          ['rondaId', '==', rondaId],
          ['data', '==', data],
        ],
      })
      for (const { id } of comecadasEmDobro(ronda, doDia).filter(ninguemAFez))
        t.apagar(`${raiz}/rondas_execucoes/${id}`)
    }),
})
