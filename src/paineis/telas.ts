import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    dashboard: tela(() => import('./inicio/DashboardPage'), 'DashboardPage'),
  },
  lugares: { painel: tela(() => import('./televisao/PainelTvPage'), 'PainelTvPage') },
}
