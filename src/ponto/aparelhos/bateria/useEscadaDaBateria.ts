import { useMemo } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { type AlertasDeBateria, normalizarAlertasBateria } from './escada'

export function useEscadaDaBateria() {
  const { data, loading, error } = useDoc<Partial<AlertasDeBateria> & { id: string }>('config', 'bateria')
  return { escada: useMemo(() => normalizarAlertasBateria(data), [data]), loading, error }
}
