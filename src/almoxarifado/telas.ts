/*
 * Registers the screens and the one shared piece of this area. Each `import()` sits inside a
 * function, so a page's module is not requested until that function is called.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    equipamentos: tela(() => import('./patrimonio/EquipamentosPage'), 'EquipamentosPage'),
    'auditoria-posto': tela(() => import('./conferir/AuditoriaDePostoPage'), 'AuditoriaDePostoPage'),
    'ler-codigo': tela(() => import('./conferir/ler/LerCodigoPage'), 'LerCodigoPage'),
    almoxarifado: tela(() => import('./AlmoxarifadoPage'), 'AlmoxarifadoPage'),
    'importacao-bens': tela(() => import('./cadastrar/importar/ImportacaoBensPage'), 'ImportacaoBensPage'),
  },
  pecas: { envioDeDocumentos: tela(() => import('./movimentar/EnvioDeDocumentos'), 'EnvioDeDocumentos') },
}
