/*
 * Computes the cost of the month's transport voucher and its division between employee and
 * employer. The paid days give the cost, and a discount rule, when it yields a result, replaces
 * the legal cap. Numbers are used as they come, without normalising them first.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { descontoPelaRegra } from './regraDeDesconto'
import type { RegraDeDesconto, UnidadeDoVale } from './tipos'

/** Lei 7.418/85, art. 4º: a parte do empregado não passa disto do salário-base. */
export const TETO_DO_VT_PCT = 6

interface PedidoDoVt {
  diasPrevistos: number
  faltas: number
  valorDiaCentavos: number
  /** "mes": o valor é do mês inteiro, e não de um dia. */
  unidade?: UnidadeDoVale
  descontoPct?: number
  salarioBaseCentavos: number | null
  arredondamentoTeto?: 'paraBaixo' | 'comercial'
  regraDoDesconto?: RegraDeDesconto
}

export function calcularVtDoMes(pedido: PedidoDoVt) {
  const { diasPrevistos, valorDiaCentavos, salarioBaseCentavos: salario, descontoPct = TETO_DO_VT_PCT } = pedido
  // More absences than planned days give 0 paid days, not a negative cost.
  const diasPagos = Math.max(0, diasPrevistos - pedido.faltas)
  // A monthly value is charged once if there is any planned day, whatever the absences.
  const valorDe = (dias: number) => valorDiaCentavos * (pedido.unidade === 'mes' ? Math.sign(diasPrevistos) : dias)
  const custoTotalCentavos = valorDe(diasPagos)
  const arredondar = pedido.arredondamentoTeto === 'paraBaixo' ? Math.floor : Math.round
  // The percentage is held between 0 and 6 before rounding: 200.025 × 6% is 12.001,5, so 12.002,
  // or 12.001 with paraBaixo.
  const tetoLegalCentavos = arredondar(((salario ?? 0) * Math.min(TETO_DO_VT_PCT, Math.max(0, descontoPct))) / 100)
  const pelaRegra = descontoPelaRegra(pedido.regraDoDesconto, {
    salarioCentavos: salario,
    usadoCentavos: custoTotalCentavos,
    recargaCentavos: valorDe(diasPrevistos),
  })
  // A rule result of 0 is kept, because ?? gives way only to null or undefined.
  const desconto = pelaRegra?.centavos ?? Math.min(tetoLegalCentavos, custoTotalCentavos)

  const avisos: string[] = []
  if (salario === null && custoTotalCentavos > 0)
    avisos.push(
      'Salário-base não informado na ficha: o teto de 6% (Lei 7.418/85) não pôde ser calculado, o desconto do colaborador saiu ZERO e a empresa está bancando 100% do vale.',
    )
  // Always the full 6% and ordinary rounding, whatever descontoPct and arredondamentoTeto say,
  // since it only serves the comparison with the law.
  const daLei = Math.round(((salario ?? 0) * TETO_DO_VT_PCT) / 100)
  if (salario !== null && desconto > daLei)
    avisos.push(
      `O desconto do VT (${formatarCentavos(desconto)}) passa de ${TETO_DO_VT_PCT}% do salário-base (${formatarCentavos(daLei)}), o teto da Lei 7.418/85.`,
    )
  // A discount above the month's cost leaves the employer's share at 0 instead of negative.
  return {
    ...{ diasPagos, diasPrevistos, valorDiaCentavos, custoTotalCentavos, tetoLegalCentavos, avisos },
    descontoFuncionarioCentavos: desconto,
    custoEmpresaCentavos: Math.max(0, custoTotalCentavos - desconto),
  }
}
