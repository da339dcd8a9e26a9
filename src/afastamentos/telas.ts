import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    ocorrencias: tela(() => import('./ausencias/OcorrenciasPage'), 'OcorrenciasPage'),
  },
}
