import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    dashboard: tela(() => import('./inicio/DashboardPage'), 'DashboardPage'),
    'painel-inicial': tela(() => import('./arrumar/PainelInicialPage'), 'PainelInicialPage'),
  },
  lugares: { painel: tela(() => import('./televisao/PainelTvPage'), 'PainelTvPage') },
}
