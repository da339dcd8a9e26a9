/*
 * Pairs each screen with a dynamic import, so its code loads on demand, keeping named screens
 * apart from those with a public path.
 */
import { type Salas, tela } from './inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    arquivos: tela(() => import('./espaco/EspacoArquivosPage'), 'EspacoArquivosPage'),
    logs: tela(() => import('./trilha/LogsPage'), 'LogsPage'),
    identidade: tela(() => import('./identidade/IdentidadePage'), 'IdentidadePage'),
  },
  publicas: {
    '/confirmar-email': tela(() => import('./entrada/ConfirmarEmailPage'), 'ConfirmarEmailPage'),
  },
}
