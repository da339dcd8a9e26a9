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

const mesmosAdicionais = ({ percentuais: um }: ResultadoDaFolha, { percentuais: outro }: ResultadoDaFolha) =>
  um.periculosidade === outro.periculosidade && um.insalubridade === outro.insalubridade

/** Começou, ou acabou, no meio do mês: não é o percentual inteiro do que se pagou de salário. */
const periculosidadeEmParte = ({ periculosidade, salarioBase, percentuais }: ResultadoDaFolha) =>
  Math.abs(periculosidade - (salarioBase * percentuais.periculosidade) / 100) > 2

/** `comAumento`: o salário mudou no meio do mês, e a remuneração é a média dos dias pagos. */
export function mudancaDeAfastamento(
  pago: ResultadoDaFolha,
  agora: ResultadoDaFolha,
  comAumento = false,
): MudancaDeAfastamento | null {
  const de = pago.avosDeAfastamento || 0
  const para = agora.avosDeAfastamento || 0
  if (de === para) return null
  const puro = pago.avosDeVinculo === agora.avosDeVinculo && pago.avosFerias === agora.avosFerias
  const emMedia = comAumento || periculosidadeEmParte(pago) || periculosidadeEmParte(agora)
  const mesmoContrato = pago.remuneracaoMensal === agora.remuneracaoMensal || (emMedia && mesmosAdicionais(pago, agora))
  // Se mais alguma coisa mudou, a diferença das contas já não é só a dos dias: vale o dia como foi pago.
  const valorCentavos =
    puro && mesmoContrato
      ? pelosDias(agora) - pelosDias(pago)
      : Math.round((pago.remuneracaoMensal * (de - para)) / AVOS_DO_MES)
  return { de, para, dias: para - de, valorCentavos, puro }
}
