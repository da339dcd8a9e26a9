/*
 * Shows what a discount does to the monthly result of a priced proposal. negociarDesconto takes
 * profit and tax out of the total through partesDoPreco, holds the remaining cost fixed and lets
 * the tax shrink with the price. From that come the result, the lowest price without loss and the
 * largest discount.
 */
import { inteiroPositivo } from '@/data/texto/numeros'
import { partesDoPreco } from './partesDoPreco'
import type { ResultadoDoPreco } from './tipos'

const DESCONTO_MAXIMO = 99
/** Abaixo disto do preço, o resultado é apertado. */
const FOLGA_MINIMA = 0.02

export interface Negociacao {
  totalCentavos: number
  precoNegociadoCentavos: number
  descontoPct: number
  descontoCentavos: number
  custoSemLucroCentavos: number
  /** Sobre o preço negociado. */
  impostoCentavos: number
  resultadoMensalCentavos: number
  resultadoPct: number
  /** O menor preço sem prejuízo. */
  pisoCentavos: number
  descontoMaximoPct: number
  negativo: boolean
  apertado: boolean
}

export function negociarDesconto(
  resultado: Pick<ResultadoDoPreco, 'linhas' | 'estrutura' | 'totalMensalCentavos'>,
  descontoPct = 0,
): Negociacao {
  const total = inteiroPositivo(resultado.totalMensalCentavos)
  // Unreadable input counts as no discount, and a negative one cannot raise the price.
  const desconto = Math.min(DESCONTO_MAXIMO, Math.max(0, Number(descontoPct) || 0))
  const negociado = Math.round(total * (1 - desconto / 100))
  const { lucro, imposto } = partesDoPreco(resultado)
  // Example: total 100,000, profit 7,000 and tax 14,000 leave a cost of 79,000. At 5% off, the
  // price is 95,000, its tax 13,300 and the result 2,700; the floor is 79,000 / 0.86 = 91,860, a
  // maximum discount of 8.14%.
  const custoSemLucro = Math.max(0, total - lucro - imposto)
  const parteDoImposto = total ? imposto / total : 0
  const impostoCentavos = Math.round(negociado * parteDoImposto)
  const resultadoMensalCentavos = negociado - impostoCentavos - custoSemLucro
  // The 0.01 minimum avoids dividing by zero if the price were all tax.
  const piso = Math.round(custoSemLucro / Math.max(0.01, 1 - parteDoImposto))
  return {
    totalCentavos: total,
    precoNegociadoCentavos: negociado,
    descontoPct: desconto,
    descontoCentavos: total - negociado,
    custoSemLucroCentavos: custoSemLucro,
    impostoCentavos,
    resultadoMensalCentavos,
    resultadoPct: negociado ? Math.round((resultadoMensalCentavos / negociado) * 10_000) / 100 : 0,
    pisoCentavos: piso,
    // Truncado: arredondado para cima, o "máximo sem prejuízo" daria prejuízo.
    descontoMaximoPct: total ? Math.max(0, Math.trunc(((total - piso) * 10_000) / total) / 100) : 0,
    negativo: resultadoMensalCentavos < 0,
    apertado: negociado > 0 && resultadoMensalCentavos >= 0 && resultadoMensalCentavos < negociado * FOLGA_MINIMA,
  }
}
