import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import type { DecimoPago } from '../calculo/contexto'
import { acimaDoPago, adicionaisDaLinha, aumentoPosterior, type LinhaComAdicionais } from './aumentoPosterior'

/**
 * O que um aumento registrado depois de fechado o 13º, e que já valia em dezembro, deve por ele. As médias do ano contam-se
 * pela mesma remuneração: o bruto inteiro sobe com ela.
 */
export function decimoDevido(
  ficha: Funcionario,
  linha: LinhaComAdicionais,
  dezembro: Mes,
  decimo: Pick<DecimoPago, 'brutoCentavos' | 'salarioCentavos' | 'fechadaEm'> | undefined,
): number {
  if (!decimo) return 0
  const dia = ultimoDiaDoMes(dezembro)
  const { pago, aMais } = decimo.salarioCentavos
    ? acimaDoPago(ficha, dia, decimo.salarioCentavos)
    : aumentoPosterior(ficha, dia, ({ em }) => em > decimo.fechadaEm)
  if (!pago || !aMais) return 0
  const { comRisco, naoSobe } = adicionaisDaLinha(linha, pago)
  return Math.round((decimo.brutoCentavos * comRisco(aMais)) / (comRisco(pago) + naoSobe))
}
