/*
 * Hands a newly created stock document to the order's reversal when it names both an order and the
 * document it reverses; later edits to it do nothing.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { DocumentoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { estornarNaCompra } from './estornarNaCompra'

export default gatilho<DocumentoDoAlmoxarifado>({
  colecao: 'almox_documentos',
  quando: ({ antes, depois }) => !antes && !!depois?.compraId && !!depois.estornaDocumentoId,
  executar: ({ ambiente, depois }, { banco }) => estornarNaCompra(banco, ambiente, depois!),
})
