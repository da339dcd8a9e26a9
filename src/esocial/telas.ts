/*
 * Registers the esocial and reinf screens, each imported on demand by export name.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    esocial: tela(() => import('./central/EsocialPage'), 'EsocialPage'),
    reinf: tela(() => import('./reinf/tela/ReinfPage'), 'ReinfPage'),
  },
}
