/*
 * Registers two screens through dynamic imports, keeping their pages out of this module's static
 * imports.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    arquivos: tela(() => import('./arquivos/EspacoArquivosPage'), 'EspacoArquivosPage'),
    logs: tela(() => import('./trilha/LogsPage'), 'LogsPage'),
  },
}
