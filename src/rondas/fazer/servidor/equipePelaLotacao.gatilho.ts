/*
 * Rebuilds the teams of the old and the new post when an assignment changes in something that
 * affects who is there or when.
 */
import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { CAMPOS_DA_JORNADA } from '@/escalas/jornada/jornadaPorData'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'
import { refazerEquipe } from './refazerEquipe'

/** Onde a pessoa está, e em que dias não vem. */
const NO_POSTO = [
  'postoId',
  'funcionarioId',
  'funcionarioNome',
  ...CAMPOS_DA_JORNADA,
  'jornadasAnteriores',
  'diasAjustados',
  'escalaZerada',
] as const

/**
 * An assignment not in force counts as null, so editing one that stays out of force rebuilds
 * nothing.
 */
const noPosto = (lotacao: Lotacao | null) =>
  lotacao && lotacaoEmVigor(lotacao) ? NO_POSTO.map(campo => lotacao[campo] ?? null) : null

export default gatilho<Lotacao>({
  colecao: 'escalas',
  quando: ({ antes, depois }) => !iguais(noPosto(antes), noPosto(depois)),
  // A move touches two posts; refazerEquipe drops the repeated or empty ones.
  executar: ({ ambiente, antes, depois }, { banco }) =>
    refazerEquipe(banco, ambiente, [antes?.postoId, depois?.postoId]),
})
