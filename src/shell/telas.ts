import { type Salas, tela } from './inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    usuarios: tela(() => import('./usuarios/UsuariosPage'), 'UsuariosPage'),
    identidade: tela(() => import('./identidade/IdentidadePage'), 'IdentidadePage'),
  },
  publicas: {
    '/confirmar-email': tela(() => import('./entrada/ConfirmarEmailPage'), 'ConfirmarEmailPage'),
  },
}
