/*
 * Rebuilds the teams of the posts involved when a round changes post, people or activity.
 */
import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Ronda } from '../../tipos'
import { refazerEquipe } from './refazerEquipe'

/**
 * Renaming a round or changing its times leaves this list equal, so no team is rebuilt.
 */
const deQuemE = (ronda: Ronda | null) =>
  ronda && [ronda.postoId, ronda.status === 'Inativo', ronda.funcionarioId ?? null, ronda.guardas ?? []]

export default gatilho<Ronda>({
  colecao: 'rondas',
  quando: ({ antes, depois }) => !iguais(deQuemE(antes), deQuemE(depois)),
  executar: ({ ambiente, antes, depois }, { banco }) =>
    refazerEquipe(banco, ambiente, [antes?.postoId, depois?.postoId]),
})
