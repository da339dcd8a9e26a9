/*
 * Turns a stored event invoice into the object the house's page reads. Fields are copied by name,
 * so one added to FaturaDeEvento stays out until it is listed in both the Pick and the function.
 * Balance, payment discount and Pix are worked out from the invoice on each call.
 */
import type { FaturaDeEvento } from '../tiposDaNoite'
import { saldoDaFaturaDeEvento } from './fatura'
import { descontoAoReceber } from './faturaDeEventoComoFatura'
import { pixDaFatura, type RecebimentoDosEventos } from './pixDaFatura'

/** O que a casa vê: nada do que é só da empresa, nem as pessoas. */
export interface FaturaNaPagina
  extends Pick<
    FaturaDeEvento,
    | 'numero'
    | 'clienteNome'
    | 'itens'
    | 'subtotalCentavos'
    | 'descontoCentavos'
    | 'acrescimoCentavos'
    | 'totalCentavos'
    | 'dataEmissao'
    | 'dataVencimento'
    | 'status'
    | 'observacao'
  > {
  empresa: string
  /**
   * Zero when the invoice has no recorded payment, so the page needs no undefined case.
   */
  recebidoCentavos: number
  /**
   * Apart from descontoCentavos, which is copied from the invoice: this one comes from
   * descontoAoReceber.
   */
  descontoNoPagamentoCentavos: number
  saldoCentavos: number
  comoPagar: string
  pix: string | null
}

export function faturaParaACasa({
  fatura,
  recebimento,
  comoPagar,
}: {
  fatura: FaturaDeEvento
  recebimento: RecebimentoDosEventos
  comoPagar: string
}): FaturaNaPagina {
  const { numero, clienteNome, itens, subtotalCentavos, descontoCentavos, acrescimoCentavos, totalCentavos } = fatura
  const { dataEmissao, dataVencimento, status, observacao, emissor } = fatura
  return {
    numero,
    clienteNome,
    itens,
    subtotalCentavos,
    descontoCentavos,
    acrescimoCentavos,
    totalCentavos,
    dataEmissao,
    dataVencimento,
    status,
    observacao,
    comoPagar,
    empresa: emissor.nome,
    recebidoCentavos: fatura.valorPagoCentavos ?? 0,
    descontoNoPagamentoCentavos: descontoAoReceber(fatura),
    saldoCentavos: saldoDaFaturaDeEvento(fatura),
    pix: pixDaFatura(fatura, recebimento),
  }
}
