/*
 * Joins the day's routes with absences, staff records and shift assignments, and passes them
 * through comQuemEstaFora to mark the ones whose supervisor is away.
 */
import { useMemo } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import type { Dia } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { useAusenciasDoPeriodo } from '@/escalas/agenda/useAusencias'
import { useRotasDoDia } from '../../visitar/useRotasDoDia'
import { comQuemEstaFora } from './comQuemEstaFora'

/** As de toda a gente, para quem as acompanha: diz também as que hoje ninguém faz. */
export function useRotasDaCentral(dia: Dia) {
  const { doDia, carregando, ...leitura } = useRotasDoDia(dia)
  const { ocorrencias, ferias, ...ausencias } = useAusenciasDoPeriodo({ de: dia, ate: dia })
  const { data: funcionarios, ...equipe } = useQuadroDaEquipe()
  const { data: lotacoes, ...escalas } = useCollection('escalas')
  const comAusencias = useMemo(
    () => comQuemEstaFora(doDia, { ocorrencias, ferias, funcionarios, lotacoes }, dia),
    [doDia, ocorrencias, ferias, funcionarios, lotacoes, dia],
  )
  // Waits for all four readings: showing the routes earlier would present them without the mark,
  // as if their supervisors were at work.
  const lendo = carregando || ausencias.carregando || equipe.carregando || escalas.carregando
  return { doDia: comAusencias, ...leitura, carregando: lendo }
}
