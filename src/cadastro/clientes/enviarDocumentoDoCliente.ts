/*
 * Ties the general document sending to clients: it fixes the collection, the folder and the fields
 * that link the record to its client, and leaves the upload and the writing to enviarDocumento.
 */
import { type DocumentoGuardado, enviarDocumento } from '@/data/arquivos/documentoGuardado'

export const TIPOS_DE_DOCUMENTO = {
  contrato: 'Cópia do contrato',
  social: 'Cópia do contrato social',
  ata: 'Ata de assembleia',
  convencao: 'Convenção do condomínio',
  procuracao: 'Procuração',
  certidao: 'Certidão',
  carta: 'Carta ou notificação',
  outra: 'Outra documentação',
} as const

/**
 * Records store the key, such as 'ata', not the label, so renaming a key affects documents already
 * saved.
 */
export type TipoDeDocumentoDoCliente = keyof typeof TIPOS_DE_DOCUMENTO

/** Coleção `clientes_documentos`. */
export interface DocumentoDoCliente extends DocumentoGuardado {
  clienteId: string
}

export interface EnvioDoDocumentoDoCliente {
  clienteId: string
  tipo: TipoDeDocumentoDoCliente
  arquivo: File
  observacao: string
  /** O nome de quem envia. */
  por: string
}

export const enviarDocumentoDoCliente = ({ clienteId, tipo, arquivo, observacao, por }: EnvioDoDocumentoDoCliente) =>
  enviarDocumento({
    colecao: 'clientes_documentos',
    pasta: ['clientes', clienteId],
    arquivo,
    registro: { clienteId, tipo, observacao, enviadoPor: por },
  })
