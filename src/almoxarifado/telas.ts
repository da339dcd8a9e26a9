import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    almoxarifado: tela(() => import('./AlmoxarifadoPage'), 'AlmoxarifadoPage'),
  },
}
