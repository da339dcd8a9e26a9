/*
 * Lists the public badge route and four inner screens. Each page sits behind a dynamic import, so
 * listing it here does not load its code with this module.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  publicas: {
    '/cracha/*': tela(() => import('./crachas/conferir/VerificacaoDoCrachaPage'), 'VerificacaoDoCrachaPage'),
  },
  telas: {
    'central-layout': tela(() => import('./aparencia/CentralLayoutPage'), 'CentralLayoutPage'),
    crachas: tela(() => import('./crachas/CrachasPage'), 'CrachasPage'),
    'modelos-documentos': tela(() => import('./modelos/LayoutDeDocumentosPage'), 'LayoutDeDocumentosPage'),
    'cartas-apresentacao': tela(() => import('./cartas/CartasApresentacaoPage'), 'CartasApresentacaoPage'),
  },
}
