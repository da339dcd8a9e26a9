import { somaDe } from '@/data/empresa/somaDe'
import { ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import type { FaturaDeEvento, RecebimentoDaFaturaDeEvento } from '../tiposDaNoite'

const SITUACOES: Readonly<Record<FaturaDeEvento['status'], Fatura['status']>> = {
  rascunho: 'Prevista',
  emitida: 'Emitida',
  paga: 'Paga',
  cancelada: 'Cancelada',
}

/** Vazia nas que saíram antes de se saber qual. */
export const emissoraDaFatura = ({ emissor }: Pick<FaturaDeEvento, 'emissor'>): string =>
  typeof emissor?.id === 'string' ? emissor.id : ''

/** A que não os tem em lista recebeu tudo de uma vez, no último dia que guardou. */
export function recebimentosDaFaturaDeEvento(fatura: FaturaDeEvento): readonly RecebimentoDaFaturaDeEvento[] {
  if (fatura.recebimentos?.length) return fatura.recebimentos
  const em = fatura.pagoEm ?? fatura.ultimoRecebimentoEm
  const valorCentavos = fatura.valorPagoCentavos ?? (fatura.status === 'paga' ? fatura.totalCentavos : 0)
  return em && valorCentavos > 0 ? [{ em, valorCentavos }] : []
}

/** O desconto dado ao receber; o de `descontoCentavos`, da emissão, já não está no total. */
export const descontoAoReceber = ({ recebimentos = [] }: Pick<FaturaDeEvento, 'recebimentos'>): number =>
  somaDe(recebimentos, ({ descontoCentavos }) => descontoCentavos ?? 0)

/**
 * Como uma fatura de contrato: quem soma as duas segue as mesmas regras. A cancelada que já tinha recebido vale o que recebeu,
 * que se desconta da seguinte.
 */
export function faturaDeEventoComoFatura(fatura: FaturaDeEvento): Fatura {
  const { id, numero, clienteId, status, competencia, dataEmissao, dataVencimento, totalCentavos } = fatura
  const recebimentos = recebimentosDaFaturaDeEvento(fatura)
  const valorPagoCentavos = recebimentos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  const soORecebido = status === 'cancelada' && valorPagoCentavos > 0
  const descontoCentavos = status === 'cancelada' ? 0 : descontoAoReceber(fatura)
  return {
    id,
    numero,
    clienteId,
    competencia,
    dataEmissao,
    dataVencimento,
    status: soORecebido ? 'Paga' : SITUACOES[status],
    origem: ORIGEM_DOS_EVENTOS,
    categoriaId: 'rec-evento',
    empresaId: emissoraDaFatura(fatura),
    valorCentavos: soORecebido ? valorPagoCentavos : totalCentavos,
    valorPagoCentavos,
    ...(descontoCentavos > 0 && { descontoCentavos }),
    recebimentos: [...recebimentos],
    // Só na quitada: com um dia aqui, o que falta receber de uma em aberto já não se espera.
    dataPagamento: status === 'paga' || soORecebido ? (fatura.pagoEm ?? fatura.ultimoRecebimentoEm ?? null) : null,
    ...(fatura.conciliacao && { conciliacao: fatura.conciliacao }),
    ...(fatura.conciliacoesAnteriores && { conciliacoesAnteriores: fatura.conciliacoesAnteriores }),
    ...(fatura.mesesConciliados && { mesesConciliados: fatura.mesesConciliados }),
  }
}
