import type { Fatura } from '@/faturamento/tipos'
import type { FaturaDeEvento } from '../tipos'

const SITUACOES: Readonly<Record<FaturaDeEvento['status'], Fatura['status']>> = {
  rascunho: 'Prevista',
  emitida: 'Emitida',
  paga: 'Paga',
  cancelada: 'Cancelada',
}

/** Como uma fatura de contrato: as contas a receber somam as duas com as mesmas regras. */
export const faturaDeEventoComoFatura = (fatura: FaturaDeEvento): Fatura => ({
  id: fatura.id,
  numero: fatura.numero,
  clienteId: fatura.clienteId,
  status: SITUACOES[fatura.status],
  competencia: fatura.competencia,
  dataEmissao: fatura.dataEmissao,
  dataVencimento: fatura.dataVencimento,
  valorCentavos: fatura.totalCentavos,
  valorPagoCentavos: fatura.valorPagoCentavos ?? 0,
  // Sem um dia, o que já se recebeu não abateria a dívida.
  dataPagamento: fatura.pagoEm ?? fatura.ultimoRecebimentoEm ?? null,
})
