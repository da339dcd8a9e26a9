/*
 * Tells the central when a lap starts and when it is completed, unless the patrol has that alert
 * switched off. Both the filter and the handler compare the record before and after the write, so
 * other edits to a lap pass in silence.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { avisarACentral } from './avisarACentral'

/**
 * A lap first stored as already completed matches neither this test nor the next, so it sends
 * nothing.
 */
const comecou = (antes: ExecucaoRonda | null, depois: ExecucaoRonda) => !antes && depois.status === 'em_andamento'
const acabou = (antes: ExecucaoRonda | null, depois: ExecucaoRonda) =>
  antes?.status === 'em_andamento' && depois.status === 'concluida'

export default gatilho<ExecucaoRonda>({
  colecao: 'rondas_execucoes',
  quando: ({ antes, depois }) => !!depois && (comecou(antes, depois) || acabou(antes, depois)),
  async executar({ ambiente, id, antes, depois }, meios) {
    if (!depois) return
    const { rondaId, rondaNome, funcionarioNome, iniciadaEm, finalizadaEm } = depois
    const inicio = comecou(antes, depois)
    const ronda = await meios.banco.ler<Ronda>(`orgs/${ambiente}/rondas/${rondaId}`)
    // Both alerts are on by default, even when the patrol no longer exists.
    const { aoIniciar = true, aoConcluir = true } = ronda?.alertas ?? {}
    if (!(inicio ? aoIniciar : aoConcluir)) return
    await avisarACentral(meios, ambiente, {
      colecao: 'rondas_execucoes',
      registro: { ...depois, id },
      titulo: inicio ? `${rondaNome}: ronda iniciada` : `${rondaNome}: ronda concluída`,
      guarda: funcionarioNome,
      em: inicio ? iniciadaEm : finalizadaEm,
    })
  },
})
