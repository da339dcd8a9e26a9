import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'cartas-apresentacao': tela(() => import('./cartas/CartasApresentacaoPage'), 'CartasApresentacaoPage'),
  },
}
