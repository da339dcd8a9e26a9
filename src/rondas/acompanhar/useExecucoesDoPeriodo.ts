import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { periodoValido } from '@/data/ui/listas/periodo'
import { instanteDaHora } from '../baseamento/janelas'
import { bemAntesDe } from '../baseamento/noitesDaRonda'

/** As rondas feitas entre dois dias. A trilha de cada uma fica para quem abre o mapa dela. */
export const useExecucoesDoPeriodo = (periodo: Periodo) =>
  useCollection(
    periodoValido(periodo) ? 'rondas_sem_trilha' : semColecao,
    onde('data', '>=', periodo.de),
    onde('data', '<=', periodo.ate),
  )

/**
 * Para dizer o que se cumpriu: também as que, num posto de 24 horas, estão abertas há dias. Quem olha para trás diz os
 * pontos base, e recebe também as que se abriram muito antes e já se fecharam.
 */
export function useExecucoesDasNoites(periodo: Periodo, bases: readonly string[] = []) {
  const doPeriodo = useExecucoesDoPeriodo(periodo)
  const abertas = useCollection('rondas_sem_trilha', onde('status', '==', 'em_andamento'))
  // O período começa na véspera do dia que se mostra.
  const dia = somarDias(periodo.de, 1)
  const { de, ate } = bemAntesDe(dia)
  const fechadas = useCollection(
    bases.length ? 'rondas_sem_trilha' : semColecao,
    onde('rondaId', 'in', bases),
    onde('data', '>=', de),
    onde('data', '<=', ate),
    onde('finalizadaEm', '>=', paraISO(instanteDaHora(dia, ''))),
  )
  const data = useMemo(
    () => [...mapaPorId([...fechadas.data, ...abertas.data, ...doPeriodo.data]).values()],
    [fechadas.data, abertas.data, doPeriodo.data],
  )
  return { data, ...juntarLeituras(doPeriodo, abertas, fechadas) }
}
