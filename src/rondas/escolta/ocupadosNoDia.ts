import { diaNoFuso } from '@/data/calendario/fuso'
import type { OcupadosNoDia } from './pendencias'
import type { Escolta, StatusDaEscolta } from './tipos'

/** Até a missão se encerrar, a guarnição e o material ainda estão com ela. */
export const SEGURAM_O_MATERIAL: readonly StatusDaEscolta[] = ['planejada', 'em_rota', 'entregue']

type Outra = Pick<Escolta, 'id' | 'status' | 'saidaPrevista' | 'equipe' | 'viaturas'>

export function ocupadosNoDia(escoltas: readonly Outra[], idAtual: string, saidaPrevista: string): OcupadosNoDia {
  const dia = diaNoFuso(saidaPrevista)
  const outras = escoltas.filter(
    ({ id, status, saidaPrevista: saida }) =>
      dia !== '' && id !== idAtual && SEGURAM_O_MATERIAL.includes(status) && diaNoFuso(saida) === dia,
  )
  const equipes = outras.flatMap(({ equipe }) => equipe)
  return {
    pessoas: new Set(equipes.map(({ funcionarioId }) => funcionarioId)),
    bens: new Set(equipes.flatMap(({ armaId, coleteId }) => [armaId, coleteId]).filter(Boolean)),
    veiculos: new Set(outras.flatMap(({ viaturas }) => viaturas.map(({ veiculoId }) => veiculoId))),
  }
}
