import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { comecouAVolta } from '../../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { ehMotivoAutomatico } from '../encerrarExecucao'

/** Começou sozinha, e acabou o tempo sem que alguém andasse com esse telefone. */
const ninguemAFez = ({ inicioAutomatico, status, passagens, alteracoes, justificativa }: ExecucaoRonda): boolean =>
  !!inicioAutomatico &&
  status === 'incompleta' &&
  !passagens?.length &&
  !alteracoes?.length &&
  ehMotivoAutomatico(justificativa)

/** Num telefone do posto a volta começou sozinha; no outro, sem sinal, começou-a quem a fez. Foi uma só: fica a dessa pessoa. */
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
      const comecadas = doDia.filter(({ inicioAutomatico }) => !inicioAutomatico)
      for (const { id, hora } of doDia.filter(ninguemAFez))
        if (hora && comecadas.some(({ iniciadaEm }) => comecouAVolta(ronda, data, hora, iniciadaEm)))
          t.apagar(`${raiz}/rondas_execucoes/${id}`)
    }),
})
