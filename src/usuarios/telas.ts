/*
 * Registers the users screen and the public `/esqueci-a-senha` route, each behind a dynamic
 * import.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: { usuarios: tela(() => import('./pessoas/UsuariosPage'), 'UsuariosPage') },
  publicas: {
    '/esqueci-a-senha': tela(() => import('./senhaEsquecida/SenhaEsquecidaPage'), 'SenhaEsquecidaPage'),
  },
}
