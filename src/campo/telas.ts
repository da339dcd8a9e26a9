/*
 * Registers the pages of this area under screen keys and public paths, the latter carrying a token
 * in the URL. Pages sit behind dynamic imports, so a page's module loads only when its loader is
 * called.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'minha-rota': tela(() => import('./visitar/MinhaRotaPage'), 'MinhaRotaPage'),
    'ordens-servico': tela(() => import('./ordens/OrdensPage'), 'OrdensPage'),
    chamados: tela(() => import('./chamados/ChamadosPage'), 'ChamadosPage'),
    visitas: tela(() => import('./acompanhar/VisitasPage'), 'VisitasPage'),
    tarefas: tela(() => import('./checklists/ChecklistsPage'), 'ChecklistsPage'),
  },
  publicas: {
    '/relatorio-da-visita/:token': tela(
      () => import('./acompanhar/relatorio/RelatorioDaVisitaPage'),
      'RelatorioDaVisitaPage',
    ),
    '/relatorio-do-checklist/:token': tela(
      () => import('./checklists/relatorio/RelatorioDoChecklistPage'),
      'RelatorioDoChecklistPage',
    ),
  },
}
