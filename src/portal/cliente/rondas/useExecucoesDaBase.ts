import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { instanteDaHora } from '@/rondas/baseamento/janelas'
import { bemAntesDe } from '@/rondas/baseamento/noitesDaRonda'

/**
 * As que tocam um dia começaram de véspera, ou acabam no dia seguinte; num posto de 24 horas podem ter começado muito antes, e sem
 * elas o cliente leria que não está lá ninguém.
 */
export function useExecucoesDaBase(rondaId: string, clienteId: string, { de, ate }: Periodo) {
  const daRonda = [onde('clienteId', '==', clienteId), onde('rondaId', '==', rondaId)] as const
  const antes = bemAntesDe(de)
  const deAntes = [...daRonda, onde('data', '>=', antes.de), onde('data', '<=', antes.ate)] as const
  const doPeriodo = useCollection(
    'rondas_execucoes',
    ...daRonda,
    onde('data', '>=', somarDias(de, -1)),
    onde('data', '<=', somarDias(ate, 1)),
  )
  const abertas = useCollection('rondas_execucoes', ...deAntes, onde('status', '==', 'em_andamento'))
  const fechadas = useCollection(
    'rondas_execucoes',
    ...deAntes,
    onde('finalizadaEm', '>=', paraISO(instanteDaHora(de, ''))),
  )
  const data = useMemo(
    () => [...mapaPorId([...fechadas.data, ...abertas.data, ...doPeriodo.data]).values()],
    [fechadas.data, abertas.data, doPeriodo.data],
  )
  return { data, ...juntarLeituras(doPeriodo, abertas, fechadas) }
}
