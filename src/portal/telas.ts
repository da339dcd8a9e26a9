import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  pecas: { chamadosDaCentral: tela(() => import('./avisos/ChamadosDaCentral'), 'ChamadosDaCentral') },
}
