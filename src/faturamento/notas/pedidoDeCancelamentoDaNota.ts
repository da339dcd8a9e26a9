/*
 * Builds the approval request to cancel a note, joining the note's id and amount with the
 * invoice's context. The company comes from the invoice and falls back to the note's when blank.
 */
import type { NovoPedidoDoFaturamento } from '../aprovar/tipos'
import type { Fatura, NotaFiscalServico } from '../tipos'
import { numeroDaNota } from './situacaoDaNota'

export const pedidoDeCancelamentoDaNota = (
  nota: NotaFiscalServico,
  fatura: Fatura,
  motivo: string,
): NovoPedidoDoFaturamento => ({
  acao: 'cancelar-nfse',
  alvoId: nota.id,
  faturaId: fatura.id,
  valorCentavos: nota.valores.servicoCentavos,
  competencia: fatura.competencia ?? null,
  clienteId: fatura.clienteId ?? null,
  empresaId: fatura.empresaId || nota.empresaId,
  descricao: `Cancelar a NFS-e ${numeroDaNota(nota)} da fatura ${fatura.numero || fatura.id}`,
  motivo,
})
