import { lazy } from 'react'
import type { Salas } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  pecas: { contadorDaConciliacao: lazy(() => import('./conciliacao/ContadorDaConciliacao')) },
}
