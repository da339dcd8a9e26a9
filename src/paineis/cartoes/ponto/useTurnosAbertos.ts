import { useMemo, useState } from 'react'
import { criarMemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { type TurnoEmAberto, turnosAbertos } from '@/ponto/conferir/presenca/turnosAbertos'
import { usePainel } from '../../quadro/chao/usePainel'

/** Nulos até chegarem as batidas. */
export function useTurnosAbertos(): TurnoEmAberto[] | null {
  const { apuraveis, escalas, postos, batidas, agora } = usePainel()
  const [memoria] = useState(() => criarMemoriaPorPessoa<TurnoEmAberto[]>())
  return useMemo(
    () => batidas && turnosAbertos({ funcionarios: apuraveis, escalas, postos, batidas, agora, memoria }),
    [apuraveis, escalas, postos, batidas, agora, memoria],
  )
}
