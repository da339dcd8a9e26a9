/*
 * Builds complete documents from the few fields a test cares about, and sends them through
 * chamarAlmoxarifado.
 */
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import type { DocumentoParaGravar } from '../tiposDoMaterial'

let quantos = 0

export type PedidoDeTeste = Partial<DocumentoParaGravar> & Pick<DocumentoParaGravar, 'tipo'>

/**
 * The counter gives each document its own key, de-teste-1, then de-teste-2; campos comes last, so
 * a key passed in wins.
 */
export const documentoDeTeste = (campos: PedidoDeTeste): DocumentoParaGravar => ({
  localId: 'central',
  chaveIdempotencia: `de-teste-${++quantos}`,
  localDestinoId: null,
  destino: null,
  motivo: null,
  observacao: null,
  fornecedorId: null,
  notaFiscal: null,
  orientacaoPor: null,
  linhas: [],
  ...campos,
})

export const gravarDeTeste = (campos: PedidoDeTeste) =>
  chamarAlmoxarifado({ acao: 'documento', documento: documentoDeTeste(campos) })
