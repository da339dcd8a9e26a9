import type { Fatura, RetencoesDaFatura } from '../tipos'
import { ehNumero, paraCentavos } from './leitura'

const brutoDe = (retencoes: RetencoesDaFatura | undefined) =>
  ehNumero(retencoes?.brutoCentavos) ? paraCentavos(retencoes?.brutoCentavos) : Number.NaN

/** A que vale: a informada pelo cliente, a do dia do pagamento ou a da emissão. A feita para outro bruto não conta. */
export function retencoesDaFatura(fatura: Fatura): RetencoesDaFatura | null {
  const { retencoes, retencoesInformadas: informadas, retencoesNoPagamento: noPagamento } = fatura
  const naEmissao = brutoDe(retencoes)
  const bruto = Number.isFinite(naEmissao) ? naEmissao : Math.round(fatura.valorCentavos)
  if (Array.isArray(informadas?.itens) && brutoDe(informadas) === bruto) {
    const retido = Math.round(informadas.totalRetidoCentavos)
    if (retido >= 0 && retido <= bruto) return informadas
  }
  if (Array.isArray(noPagamento?.itens) && brutoDe(noPagamento) === naEmissao) return noPagamento
  return retencoes ?? null
}
