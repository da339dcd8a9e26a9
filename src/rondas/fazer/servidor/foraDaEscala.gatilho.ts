/*
 * When an execution with a post is created, compares the person it names with the published shifts
 * and marks it if they were not among those scheduled. Only posts whose regime is 'escala' are
 * judged.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import type { Posto, Turno } from '@/escalas/tipos'
import type { EquipeDaRonda, ExecucaoRonda, Ronda } from '../../tipos'
import { guardasDaRonda } from '../quemPodeIniciar'

/**
 * Quem começou, ou em nome de quem ela começou sozinha, estava no turno publicado? O telefone de uma pessoa só conhece os turnos dela: di-lo
 * o servidor.
 */
export default gatilho<ExecucaoRonda>({
  colecao: 'rondas_execucoes',
  quando: ({ antes, depois }) => !antes && !!depois?.postoId,
  async executar({ ambiente, id, depois }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const { rondaId, postoId, funcionarioId, iniciadaEm } = depois!
    const agoraMs = paraMs(iniciadaEm)
    const posto = await banco.ler<Posto>(`${raiz}/postos/${postoId}`)
    const ronda = await banco.ler<Ronda>(`${raiz}/rondas/${rondaId}`)
    if (agoraMs === null || !ronda || posto?.regimeEscala !== 'escala') return
    const dia = diaNoFuso(agoraMs)
    // The day before and the day after are read too, since a night shift crosses midnight: a start
    // at 02:00 can belong to the previous day's shift.
    const [turnos, equipe] = await Promise.all([
      banco.buscar<Turno>(`${raiz}/turnos`, {
        filtros: [
          ['postoId', '==', postoId],
          ['data', '>=', somarDias(dia, -1)],
          ['data', '<=', somarDias(dia, 1)],
        ],
      }),
      banco.ler<EquipeDaRonda>(`${raiz}/rondas_equipe/${postoId}`),
    ])
    // The round's own inicioManual is replaced, so that setting does not influence the answer.
    const { escalados, motivo } = guardasDaRonda({
      ronda: { ...ronda, inicioManual: 'todos' },
      equipe,
      turnos,
      regime: posto.regimeEscala,
      eu: null,
      agoraMs,
    })
    const fora = motivo === 'turnos' && !escalados.some(escalado => escalado.funcionarioId === funcionarioId)
    // The execution may have been deleted while the shifts were being read, so it is looked up
    // again before marking.
    if (fora && (await banco.ler(`${raiz}/rondas_execucoes/${id}`)))
      await banco.atualizar(`${raiz}/rondas_execucoes/${id}`, { foraDaEscala: true })
  },
})
