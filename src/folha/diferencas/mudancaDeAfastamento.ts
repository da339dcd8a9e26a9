import { somaDe } from '@/data/empresa/somaDe'
import { SEGUEM_OS_DIAS } from '../calculo/ganhosDaConta'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { AVOS_DO_MES, emAvos } from '../salario/avosDoMes'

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

/** O que a folha paga pelos dias: uma licença leva um pouco de cada. */
export const pelosDias = (r: ResultadoDaFolha) => somaDe(SEGUEM_OS_DIAS, campo => r[campo])

const ARREDONDAMENTO = 3

/**
 * A licença pode ter levado todos os dias em que havia um adicional, mas nunca mais do que ele rende nos dias dela: o resto foi
 * registrado, ou tirado, depois de se pagar o mês.
 */
function mesmosAdicionais(um: ResultadoDaFolha, outro: ResultadoDaFolha, insalubridadeInteira: number): boolean {
  const [menosPago, maisPago] = um.avosPagos < outro.avosPagos ? [um, outro] : [outro, um]
  const levou = (campo: 'salarioBase' | 'periculosidade' | 'insalubridade') => maisPago[campo] - menosPago[campo]
  const noMaximo = {
    periculosidade: (levou('salarioBase') * maisPago.percentuais.periculosidade) / 100,
    insalubridade: emAvos(insalubridadeInteira, maisPago.avosPagos - menosPago.avosPagos),
  }
  // A gratificação é a mesma o mês todo.
  const gratificacao = (maisPago.gratificacao * menosPago.avosPagos) / maisPago.avosPagos
  return (
    Math.abs(menosPago.gratificacao - gratificacao) <= ARREDONDAMENTO &&
    (['periculosidade', 'insalubridade'] as const).every(
      qual =>
        [0, maisPago.percentuais[qual]].includes(menosPago.percentuais[qual]) &&
        levou(qual) >= -ARREDONDAMENTO &&
        levou(qual) <= noMaximo[qual] + ARREDONDAMENTO,
    )
  )
}

/**
 * `emMedia`: o salário, ou um adicional, mudou no meio do mês, e a remuneração é a média dos dias pagos. `insalubridadeInteira` é a que
 * hoje se daria por um mês inteiro.
 */
export function mudancaDeAfastamento(
  pago: ResultadoDaFolha,
  agora: ResultadoDaFolha,
  emMedia = false,
  insalubridadeInteira = 0,
): MudancaDeAfastamento | null {
  const de = pago.avosDeAfastamento || 0
  const para = agora.avosDeAfastamento || 0
  if (de === para) return null
  const puro = pago.avosDeVinculo === agora.avosDeVinculo && pago.avosFerias === agora.avosFerias
  const mesmoContrato =
    pago.remuneracaoMensal === agora.remuneracaoMensal ||
    (emMedia && mesmosAdicionais(pago, agora, insalubridadeInteira))
  // Se mais alguma coisa mudou, a diferença das contas já não é só a dos dias: vale o dia como foi pago.
  const valorCentavos =
    puro && mesmoContrato
      ? pelosDias(agora) - pelosDias(pago)
      : Math.round((pago.remuneracaoMensal * (de - para)) / AVOS_DO_MES)
  return { de, para, dias: para - de, valorCentavos, puro }
}
