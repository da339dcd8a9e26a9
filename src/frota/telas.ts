import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  pecas: { envioDeFotos: tela(() => import('./fotos/EnvioDeFotos'), 'EnvioDeFotos') },
}
