import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'fechamento-folha': tela(() => import('./fechamento/tela/FechamentoDaFolhaPage'), 'FechamentoDaFolhaPage'),
  },
}
