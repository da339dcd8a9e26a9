/*
 * Tells the type system what each collection and configuration document of this area holds. It
 * only declares types, so it has no effect at run time.
 */
import type { LayoutGuardado, TextosGuardados, VersaoDoLayout, VersaoDosTextos } from './aparencia/tipos'
import type { CrachaEmitido, CrachasConfig } from './crachas/tipos'
import type { DocumentoEmitido } from './modelos/emitir/documentoEmitido'
import type { ModeloGuardado, VersaoDoModelo } from './modelos/modelo'
import type { CartaDeApresentacao, ContadorDasCartas } from './tipos'

/**
 * The imports above make this a module, so the block merges with the library's interfaces instead
 * of declaring them anew. The keys must match the names used in paths, such as
 * cartas_apresentacao.
 */
declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    cartas_apresentacao: CartaDeApresentacao
    cartas_apresentacao_numeracao: ContadorDasCartas
    crachas_emitidos: CrachaEmitido
    documentos_emitidos: DocumentoEmitido
    documentos_emitidos_numeracao: { ultimo: number }
    layouts_documentos: LayoutGuardado
    layouts_documentos_historico: VersaoDoLayout
    modelos_documentos: ModeloGuardado
    modelos_documentos_versoes: VersaoDoModelo
    textos_documentos: TextosGuardados
    textos_documentos_historico: VersaoDosTextos
  }
  interface Documentos {
    crachas: CrachasConfig
  }
}
