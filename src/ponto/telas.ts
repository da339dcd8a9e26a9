import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'lab-face': tela(() => import('./rosto/laboratorio/LabFacePage'), 'LabFacePage'),
  },
  lugares: {
    parear: tela(() => import('./aparelhos/parear/PairingPage'), 'PairingPage'),
  },
}
