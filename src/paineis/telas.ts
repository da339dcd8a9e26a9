/*
 * Maps screen, piece and place names to page modules, giving tela a loader and the name of the
 * export to take from it. The import sits inside a function, so a module is fetched when that
 * function is called.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'gestor-caixa': tela(() => import('./gestor/pendencias/MinhasPendenciasPage'), 'MinhasPendenciasPage'),
    'bi-executivo': tela(() => import('./resultado/BiExecutivoPage'), 'BiExecutivoPage'),
    'gestor-ia': tela(() => import('./gestor/ajustes/GestorIaPage'), 'GestorIaPage'),
    dashboard: tela(() => import('./inicio/DashboardPage'), 'DashboardPage'),
    'painel-inicial': tela(() => import('./arrumar/PainelInicialPage'), 'PainelInicialPage'),
    'layout-tv': tela(() => import('./televisao/montar/LayoutDaTvPage'), 'LayoutDaTvPage'),
  },
  pecas: { buscaDoSistema: tela(() => import('./procurar/CaixaDeBuscaDoSistema'), 'CaixaDeBuscaDoSistema') },
  lugares: { painel: tela(() => import('./televisao/PainelTvPage'), 'PainelTvPage') },
}
