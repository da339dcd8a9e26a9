import type { Dia } from '@/data/calendario/dias'
import { chaveDoDia } from '@/escalas/agenda/celulas'
import { rotulosDeAusencia } from '@/escalas/agenda/rotulosDeAusencia'
import type { FeriasConferidas } from '@/escalas/conferir/ausencias'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { RotaDoDia } from '../../visitar/rotasDoDia'

/** Diz as rotas que hoje ninguém faz. */
export function comQuemEstaFora(
  doDia: readonly RotaDoDia[],
  { ocorrencias, ferias }: { ocorrencias: readonly Ausencia[]; ferias: readonly FeriasConferidas[] },
  dia: Dia,
): RotaDoDia[] {
  const ausencias = rotulosDeAusencia(ocorrencias, ferias)
  return doDia.map(da =>
    !da.execucao && ausencias.has(chaveDoDia(da.rota.supervisorId, dia)) ? { ...da, semQuemAFaca: true } : da,
  )
}
