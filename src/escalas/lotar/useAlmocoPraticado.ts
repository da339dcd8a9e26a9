/*
 * Works out a person's typical lunch from the punches recorded over the last DIAS_MEDIDOS days.
 */
import { useMemo } from 'react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type AlmocoTipico, almocoTipico } from '@/ponto/frequencia/almoco'
import { useRegistrosDoPonto } from '@/ponto/frequencia/useRegistrosDoPonto'

const DIAS_MEDIDOS = 30

export function useAlmocoPraticado(funcionarioId: string, hoje: Dia): AlmocoTipico {
  const { registros } = useRegistrosDoPonto({ de: somarDias(hoje, -DIAS_MEDIDOS), ate: hoje }, funcionarioId)
  const batidas = registros?.pontos.get(funcionarioId)
  // The empty default stays inside the memo, since a new array in the dependencies would force a
  // recalculation on every render.
  return useMemo(() => almocoTipico(batidas ?? []), [batidas])
}
