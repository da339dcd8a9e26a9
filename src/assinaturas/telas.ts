import type { Salas } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {},
  publicas: {},
}
