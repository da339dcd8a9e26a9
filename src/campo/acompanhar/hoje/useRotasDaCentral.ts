import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { useAusenciasDoPeriodo } from '@/escalas/agenda/useAusencias'
import { useRotasDoDia } from '../../visitar/useRotasDoDia'
import { comQuemEstaFora } from './comQuemEstaFora'

/** As de toda a gente, para quem as acompanha: diz também as que hoje ninguém faz. */
export function useRotasDaCentral(dia: Dia) {
  const { doDia, carregando, ...leitura } = useRotasDoDia(dia)
  const { ocorrencias, ferias, carregando: lendoAusencias } = useAusenciasDoPeriodo({ de: dia, ate: dia })
  const comAusencias = useMemo(
    () => comQuemEstaFora(doDia, { ocorrencias, ferias }, dia),
    [doDia, ocorrencias, ferias, dia],
  )
  return { doDia: comAusencias, ...leitura, carregando: carregando || lendoAusencias }
}
