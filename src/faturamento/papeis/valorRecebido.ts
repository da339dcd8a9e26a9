import { notasDeCreditoAtivas } from '../fatura/dinheiroDaFatura'
import { paraCentavos } from '../fatura/leitura'
import type { Fatura } from '../tipos'

/** A antiga, paga sem o valor anotado, recebeu o valor dela; a quitada só por nota de crédito, nada. */
export function valorRecebidoDaFaturaPaga(fatura: Fatura): number {
  const soPorCredito = !fatura.dataPagamento && notasDeCreditoAtivas(fatura).length > 0
  return paraCentavos(fatura.valorPagoCentavos ?? (soPorCredito ? 0 : fatura.valorCentavos))
}
