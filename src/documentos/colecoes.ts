import type { CrachaEmitido } from './crachas/tipos'
import type { DocumentoEmitido } from './modelos/emitir/documentoEmitido'
import type { ModeloGuardado, VersaoDoModelo } from './modelos/modelo'
import type { CartaDeApresentacao, ContadorDasCartas } from './tipos'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    cartas_apresentacao: CartaDeApresentacao
    cartas_apresentacao_numeracao: ContadorDasCartas
    crachas_emitidos: CrachaEmitido
    documentos_emitidos: DocumentoEmitido
    modelos_documentos: ModeloGuardado
    modelos_documentos_versoes: VersaoDoModelo
  }
}
