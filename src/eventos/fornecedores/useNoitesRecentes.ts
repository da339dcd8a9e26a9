/*
 * Lists the events around a given day that were not cancelled, nearest first, and builds the label
 * that names one of them.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import type { EventoEmLista } from '../tipos'

/** As noites que ainda pedem credencial ou relatório, a mais perto de hoje primeiro. */
export function useNoitesRecentes(hoje: Dia) {
  // Both ends count: for 10 June the range runs from 11 May to 10 July.
  const { data, ...leitura } = useCollection(
    'eventos_em_lista',
    onde('data', '>=', somarDias(hoje, -30)),
    onde('data', '<=', somarDias(hoje, 30)),
  )
  const noites = useMemo(() => {
    const distancia = ({ data: dia }: EventoEmLista) => Math.abs(Date.parse(dia) - Date.parse(hoje))
    // `filter` makes a new array, so the sort doesn't reorder the collection's own data. Events
    // equally far before and after keep the order they arrived in.
    return data.filter(({ status }) => status !== 'Cancelado').sort((a, b) => distancia(a) - distancia(b))
  }, [data, hoje])
  return { noites, leitura }
}

export const nomeDaNoite = ({ data, localNome, nome }: EventoEmLista): string =>
  [diaBr(data), localNome, nome].filter(Boolean).join(' · ')
