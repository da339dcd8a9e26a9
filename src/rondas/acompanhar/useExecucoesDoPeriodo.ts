import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'

/** As rondas feitas entre dois dias. A trilha de cada uma fica para quem abre o mapa dela. */
export const useExecucoesDoPeriodo = ({ de, ate }: Periodo) =>
  useCollection('rondas_sem_trilha', onde('data', '>=', de), onde('data', '<=', ate))

/** Para dizer o que se cumpriu: também as que, num posto de 24 horas, estão abertas há dias. */
export function useExecucoesDasNoites(periodo: Periodo) {
  const doPeriodo = useExecucoesDoPeriodo(periodo)
  const abertas = useCollection('rondas_sem_trilha', onde('status', '==', 'em_andamento'))
  const data = useMemo(
    () => [...mapaPorId([...abertas.data, ...doPeriodo.data]).values()],
    [abertas.data, doPeriodo.data],
  )
  return { data, loading: doPeriodo.loading || abertas.loading, error: doPeriodo.error ?? abertas.error }
}
