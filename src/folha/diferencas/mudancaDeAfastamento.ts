import type { ResultadoDaFolha } from '../calculo/tipos'
import { AVOS_DO_MES } from '../contrato/avosDoMes'

export interface MudancaDeAfastamento {
  de: number
  para: number
  /** Positivo quando hoje há mais dias de afastamento. */
  dias: number
  /** A favor da pessoa: negativo quando ela recebeu por dias em que estava afastada. */
  valorCentavos: number
  /** Nem a admissão, nem a saída, nem as férias mudaram junto. */
  puro: boolean
}

const pelosDias = (r: ResultadoDaFolha) => r.salarioBase + r.periculosidade + r.insalubridade

export function mudancaDeAfastamento(pago: ResultadoDaFolha, agora: ResultadoDaFolha): MudancaDeAfastamento | null {
  const de = pago.avosDeAfastamento || 0
  const para = agora.avosDeAfastamento || 0
  if (de === para) return null
  const puro = pago.avosDeVinculo === agora.avosDeVinculo && pago.avosFerias === agora.avosFerias
  // Se mais alguma coisa mudou, a diferença das contas já não é só a dos dias: vale o dia como foi pago.
  const valorCentavos =
    puro && pago.remuneracaoMensal === agora.remuneracaoMensal
      ? pelosDias(agora) - pelosDias(pago)
      : Math.round((pago.remuneracaoMensal * (de - para)) / AVOS_DO_MES)
  return { de, para, dias: para - de, valorCentavos, puro }
}
