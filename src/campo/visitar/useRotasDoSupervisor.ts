/*
 * Narrows the day's routes and executions to those of one supervisor.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Dia } from '@/data/calendario/dias'
import { useRotasDoDia } from './useRotasDoDia'

export const useRotasDoSupervisor = (ficha: string, dia: Dia) => useRotasDoDia(dia, onde('supervisorId', '==', ficha))
