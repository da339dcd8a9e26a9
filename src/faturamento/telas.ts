import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'faturamento-faturas': tela(() => import('./central/lista/FaturasDaCentralPage'), 'FaturasDaCentralPage'),
  },
}
