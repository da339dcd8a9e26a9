import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {},
  publicas: {
    '/v/:codigo?': tela(() => import('./verificar/VerificacaoPublicaPage'), 'VerificacaoPublicaPage'),
    '/assinatura/:orgId/:token': tela(() => import('./assinar/AssinaturaPublicaPage'), 'AssinaturaPublicaPage'),
  },
}
