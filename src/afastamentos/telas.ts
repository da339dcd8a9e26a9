import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    ferias: tela(() => import('./ferias/tela/FeriasPage'), 'FeriasPage'),
    'decimo-terceiro': tela(() => import('./decimo/tela/DecimoTerceiroPage'), 'DecimoTerceiroPage'),
    ocorrencias: tela(() => import('./ausencias/OcorrenciasPage'), 'OcorrenciasPage'),
  },
}
