import { useMemo } from 'react'
import { usePainel } from '../../quadro/chao/usePainel'
import { type TurnoEmAberto, turnosAbertos } from './turnosAbertos'

/** Nulos até chegarem as batidas. */
export function useTurnosAbertos(): TurnoEmAberto[] | null {
  const { apuraveis, escalas, postos, batidas, agora } = usePainel()
  return useMemo(
    () => batidas && turnosAbertos({ funcionarios: apuraveis, escalas, postos, batidas, agora }),
    [apuraveis, escalas, postos, batidas, agora],
  )
}
