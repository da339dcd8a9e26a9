import { useMemo } from 'react'
import { type TurnoEmAberto, turnosAbertos } from '@/ponto/conferir/presenca/turnosAbertos'
import { usePainel } from '../../quadro/chao/usePainel'

/** Nulos até chegarem as batidas. */
export function useTurnosAbertos(): TurnoEmAberto[] | null {
  const { apuraveis, escalas, postos, batidas, agora } = usePainel()
  return useMemo(
    () => batidas && turnosAbertos({ funcionarios: apuraveis, escalas, postos, batidas, agora }),
    [apuraveis, escalas, postos, batidas, agora],
  )
}
