import { onde } from '@nuvem/cliente/banco'
import type { Periodo } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'

/** As rondas feitas entre dois dias. A trilha de cada uma fica para quem abre o mapa dela. */
export const useExecucoesDoPeriodo = ({ de, ate }: Periodo) =>
  useCollection('rondas_sem_trilha', onde('data', '>=', de), onde('data', '<=', ate))
