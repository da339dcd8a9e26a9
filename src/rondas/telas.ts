import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    rondas: tela(() => import('./acompanhar/RondasPage'), 'RondasPage'),
    'acompanhamento-ao-vivo': tela(() => import('./acompanhar/AcompanhamentoAoVivoPage'), 'AcompanhamentoAoVivoPage'),
  },
}
