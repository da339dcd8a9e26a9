import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import type { OcupadosNoDia } from './pendencias'
import type { Escolta, StatusDaEscolta } from './tipos'

/** Até a missão se encerrar, a guarnição e o material ainda estão com ela. */
export const SEGURAM_O_MATERIAL: readonly StatusDaEscolta[] = ['planejada', 'em_rota', 'entregue']

type Outra = Pick<Escolta, 'id' | 'status' | 'saidaPrevista' | 'iniciadaEm' | 'entregueEm' | 'equipe' | 'viaturas'>

/**
 * O que as outras missões do dia já levam. À que sai hoje faz falta também o que ainda está na estrada, saia quando tenha
 * saído, e o que entregou desde ontem e vem voltando; à de um dia por vir, não: até lá terá voltado.
 */
export function ocupadosNoDia(escoltas: readonly Outra[], idAtual: string, saidaPrevista: string): OcupadosNoDia {
  const dia = diaNoFuso(saidaPrevista)
  const saiHoje = !!dia && dia <= hoje()
  const outras = escoltas.filter(({ id, status, saidaPrevista: saida, iniciadaEm, entregueEm }) => {
    if (!dia || id === idAtual || !SEGURAM_O_MATERIAL.includes(status)) return false
    const saiu = diaNoFuso(iniciadaEm || saida)
    if (saiu === dia) return true
    if (!saiHoje || saiu > dia || status === 'planejada') return false
    return status === 'em_rota' || diaNoFuso(entregueEm || iniciadaEm || saida) >= somarDias(dia, -1)
  })
  const equipes = outras.flatMap(({ equipe }) => equipe)
  return {
    pessoas: new Set(equipes.map(({ funcionarioId }) => funcionarioId)),
    bens: new Set(equipes.flatMap(({ armaId, coleteId }) => [armaId, coleteId]).filter(Boolean)),
    veiculos: new Set(outras.flatMap(({ viaturas }) => viaturas.map(({ veiculoId }) => veiculoId))),
  }
}
