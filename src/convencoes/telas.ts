/*
 * Maps two screen keys to dynamic imports, so a page's module is requested only when its loader
 * runs.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    sindicatos: tela(() => import('./sindicatos/SindicatosPage'), 'SindicatosPage'),
    'rubricas-da-empresa': tela(() => import('./rubricas/tela/RubricasDaEmpresaPage'), 'RubricasDaEmpresaPage'),
  },
}
