/*
 * Maps the keys of this area's screens, pieces and places to the pages that draw them. Each entry
 * pairs a function holding a dynamic import with a component name, so a page's module is not
 * loaded when this map is, but when that function is called.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

/**
 * In each entry the component name repeats the module's file name, so renaming a page touches both
 * strings. The lab-face key also matches the /app/lab-face address that the browser walk opens.
 */
export const sala: Partial<Salas> = {
  telas: {
    'alertas-bateria': tela(() => import('./aparelhos/bateria/AlertasBateriaPage'), 'AlertasBateriaPage'),
    aparelhos: tela(() => import('./aparelhos/central/AparelhosPage'), 'AparelhosPage'),
    dispositivos: tela(() => import('./aparelhos/relogios/DispositivosPage'), 'DispositivosPage'),
    downloads: tela(() => import('./aparelhos/downloads/LinksPage'), 'LinksPage'),
    'espelho-ponto': tela(() => import('./espelho/EspelhoPontoPage'), 'EspelhoPontoPage'),
    'ponto-auditoria': tela(() => import('./conferir/auditoria/PontoAuditoriaPage'), 'PontoAuditoriaPage'),
    'ponto-celular': tela(() => import('./bater/celular/PontoCelularPage'), 'PontoCelularPage'),
    'ponto-tempo-real': tela(() => import('./conferir/presenca/PontoTempoRealPage'), 'PontoTempoRealPage'),
    'presenca-em-lote': tela(() => import('./lotes/PresencaEmLotePage'), 'PresencaEmLotePage'),
    'relogio-ponto': tela(() => import('./batidas/RelogioPontoPage'), 'RelogioPontoPage'),
    'lab-face': tela(() => import('./rosto/laboratorio/LabFacePage'), 'LabFacePage'),
  },
  pecas: { copiaParaBater: tela(() => import('./bater/celular/CopiaParaBater'), 'CopiaParaBater') },
  lugares: {
    parear: tela(() => import('./aparelhos/parear/PairingPage'), 'PairingPage'),
    relogio: tela(() => import('./bater/relogio/KioskPage'), 'KioskPage'),
  },
}
