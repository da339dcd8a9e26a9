/*
 * Ties four screen keys to their pages through dynamic imports, so a page's code is requested when
 * its function runs, not when this module loads.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    beneficios: tela(() => import('./parametros/tela/ParametrosDpPage'), 'ParametrosDpPage'),
    prefolha: tela(() => import('./previa/PreFolhaPage'), 'PreFolhaPage'),
    'fechamento-folha': tela(() => import('./fechamento/tela/FechamentoDaFolhaPage'), 'FechamentoDaFolhaPage'),
    contracheques: tela(
      () => import('./contracheques/central/CentralDeContrachequesPage'),
      'CentralDeContrachequesPage',
    ),
  },
}
