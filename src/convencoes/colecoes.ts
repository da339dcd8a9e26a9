import type { Contracheque } from '@/folha/contracheques/contracheque'
import type { ContrachequeImportado, ImportacaoGuardada } from './contracheques/importacao/tipos'
import type { Instrumento, Sindicato } from './instrumentos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    contracheques: Contracheque
    contracheques_importacoes: ImportacaoGuardada
    contracheques_importados: ContrachequeImportado
    instrumentos: Instrumento
    sindicatos: Sindicato
  }
}
