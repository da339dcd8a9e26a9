import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'minha-ronda': tela(() => import('./fazer/MinhaRondaPage'), 'MinhaRondaPage'),
    rondas: tela(() => import('./acompanhar/RondasPage'), 'RondasPage'),
    'acompanhamento-ao-vivo': tela(() => import('./acompanhar/AcompanhamentoAoVivoPage'), 'AcompanhamentoAoVivoPage'),
  },
}
