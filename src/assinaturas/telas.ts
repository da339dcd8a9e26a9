import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {},
  publicas: {
    '/assinatura/:orgId/:token': tela(() => import('./assinar/AssinaturaPublicaPage'), 'AssinaturaPublicaPage'),
  },
}
