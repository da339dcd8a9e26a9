/*
 * Registers two fleet screens and a photo-sending piece, handing `tela` a dynamic import and an
 * export name for each.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    frota: tela(() => import('./cadastrar/FrotaPage'), 'FrotaPage'),
    'vistoria-frota': tela(() => import('./conferir/VistoriaFrotaPage'), 'VistoriaFrotaPage'),
  },
  pecas: { envioDeFotos: tela(() => import('@/data/fotos/EnvioDeFotos'), 'EnvioDeFotos') },
}
