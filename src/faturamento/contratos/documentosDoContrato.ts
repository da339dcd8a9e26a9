/*
 * Names the collection that holds contract documents, the labels for their kinds, and a stored
 * document's link to its contract.
 */
import type { DocumentoGuardado } from '@/data/arquivos/documentoGuardado'

export const DOCUMENTOS_DOS_CONTRATOS = 'contratos_documentos'

export const TIPOS_DE_DOCUMENTO_DO_CONTRATO = {
  contrato: 'Via assinada do contrato',
  aditivo: 'Via assinada do aditivo',
  proposta: 'Proposta',
  carta: 'Carta ou notificação',
  outra: 'Outra documentação',
} as const

export interface DocumentoDoContrato extends DocumentoGuardado {
  contratoId: string
}
