import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import type { EventoEmLista } from '../tipos'

/** As noites em volta de um dia, a mais perto dele primeiro: são as que pedem credencial ou relatório. */
export function useNoitesEmVolta(dia: Dia) {
  const { data, ...leitura } = useCollection(
    'eventos_em_lista',
    onde('data', '>=', somarDias(dia, -30)),
    onde('data', '<=', somarDias(dia, 30)),
  )
  const noites = useMemo(() => {
    const distancia = (noite: EventoEmLista) => Math.abs(Date.parse(noite.data) - Date.parse(dia))
    return data.filter(({ status }) => status !== 'Cancelado').sort((a, b) => distancia(a) - distancia(b))
  }, [data, dia])
  return { noites, leitura }
}

export const nomeDaNoite = ({ data, localNome, nome }: EventoEmLista): string =>
  [diaBr(data), localNome, nome].filter(Boolean).join(' · ')
