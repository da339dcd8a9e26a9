/*
 * Ties each screen id of this area to a dynamic import and the export name to show, so the two
 * names must match what the page module exports.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    atestados: tela(() => import('./saude/atestados/AtestadosPage'), 'AtestadosPage'),
    'cadastros-saude': tela(() => import('./saude/cadastros/CadastrosSaudePage'), 'CadastrosSaudePage'),
    ferias: tela(() => import('./ferias/tela/FeriasPage'), 'FeriasPage'),
    'decimo-terceiro': tela(() => import('./decimo/tela/DecimoTerceiroPage'), 'DecimoTerceiroPage'),
    ocorrencias: tela(() => import('./ausencias/OcorrenciasPage'), 'OcorrenciasPage'),
  },
}
