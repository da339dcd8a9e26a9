import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'minha-rota': tela(() => import('./visitar/MinhaRotaPage'), 'MinhaRotaPage'),
    tarefas: tela(() => import('./checklists/ChecklistsPage'), 'ChecklistsPage'),
  },
  publicas: {
    '/relatorio-do-checklist/:token': tela(
      () => import('./checklists/relatorio/RelatorioDoChecklistPage'),
      'RelatorioDoChecklistPage',
    ),
  },
}
