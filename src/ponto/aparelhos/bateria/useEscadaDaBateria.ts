/*
 * Reads the config/bateria document and returns it as a complete ladder, whose identity holds
 * until the data changes.
 */
import { useMemo } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { type AlertasDeBateria, normalizarAlertasBateria } from './escada'

export function useEscadaDaBateria() {
  const { data, carregando, erro } = useDoc<Partial<AlertasDeBateria> & { id: string }>('config', 'bateria')
  return { escada: useMemo(() => normalizarAlertasBateria(data), [data]), carregando, erro }
}
