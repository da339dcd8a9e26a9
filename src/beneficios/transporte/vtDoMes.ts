/*
 * Splits the cost of a month's transport voucher between employee and employer. Days and daily
 * value are normalised first, then the cost gives the legal cap, and a discount rule, when there
 * is one that applies, takes the place of that cap. Problems with the input do not stop the
 * calculation; they come back as warnings.
 */
import { inteiroPositivo } from '@/data/texto/numeros'
import type { RegraDeDesconto, UnidadeDoVale } from '../tipos'
import { avisoDoTetoDoVt, descontoPelaRegra, ehNumero, parteEmCentavos, TETO_LEGAL_DO_VT_PCT } from './regraDeDesconto'

interface PedidoDoVt {
  diasPrevistos: number
  faltas?: number
  valorDiaCentavos: number
  /** "mes": o valor é do mês inteiro, e não de um dia. */
  unidade?: UnidadeDoVale | null
  descontoPct?: number | null
  salarioBaseCentavos?: number | null
  arredondamentoTeto?: 'paraBaixo' | 'comercial' | null
  regraDoDesconto?: RegraDeDesconto | null
}

const VALOR_ILEGIVEL =
  'O valor por dia da condução não é um número válido — o vale saiu ZERO. Confira a tarifa do trecho ou o perfil de benefício.'
const SEM_SALARIO =
  'Salário-base não informado na ficha: o teto de 6% (Lei 7.418/85) não pôde ser calculado, o desconto do colaborador saiu ZERO e a empresa está bancando 100% do vale.'

/**
 * The percentage can lower the cap but not raise it: 8 becomes 6, −1 becomes 0, and a value that
 * is not a number counts as 6.
 */
const pctDoTeto = (pct: unknown): number =>
  ehNumero(pct) ? Math.min(TETO_LEGAL_DO_VT_PCT, Math.max(0, pct)) : TETO_LEGAL_DO_VT_PCT

export function calcularVtDoMes(pedido: PedidoDoVt) {
  const diasPrevistos = inteiroPositivo(pedido.diasPrevistos)
  const diasPagos = Math.max(0, diasPrevistos - inteiroPositivo(pedido.faltas))
  const valorDiaCentavos = inteiroPositivo(pedido.valorDiaCentavos)
  // For a monthly value the sign of the planned days is the multiplier: 1 with at least one day, 0
  // with none, so absences do not reduce it.
  const valorDe = (dias: number) => valorDiaCentavos * (pedido.unidade === 'mes' ? Math.sign(diasPrevistos) : dias)
  const custoTotalCentavos = valorDe(diasPagos)
  // Null is kept apart from 0, because only an unknown salary raises the warning below.
  const salarioCentavos = ehNumero(pedido.salarioBaseCentavos) ? pedido.salarioBaseCentavos : null
  const tetoLegalCentavos = parteEmCentavos(
    salarioCentavos ?? 0,
    pctDoTeto(pedido.descontoPct),
    pedido.arredondamentoTeto,
  )
  // The recharge is priced by planned days, before absences, and the used value by paid days.
  const pelaRegra = descontoPelaRegra(pedido.regraDoDesconto, {
    salarioCentavos,
    usadoCentavos: custoTotalCentavos,
    recargaCentavos: valorDe(diasPrevistos),
  })
  // With ??, a rule that yields 0 stands as a discount of zero; only the lack of a result falls
  // back to the cap, limited to the cost.
  const descontoCentavos = pelaRegra?.centavos ?? Math.min(tetoLegalCentavos, custoTotalCentavos)

  const avisos: string[] = []
  // Tests the value as received, since the normalised one is already a number.
  if (!ehNumero(pedido.valorDiaCentavos)) avisos.push(VALOR_ILEGIVEL)
  if (salarioCentavos === null && custoTotalCentavos > 0) avisos.push(SEM_SALARIO)
  if (pelaRegra)
    avisos.push(
      `Desconto do VT pelo perfil: ${pelaRegra.explicacao}.`,
      ...avisoDoTetoDoVt({ salarioCentavos, descontoCentavos }),
    )
  return {
    diasPagos,
    diasPrevistos,
    valorDiaCentavos,
    custoTotalCentavos,
    tetoLegalCentavos,
    descontoFuncionarioCentavos: descontoCentavos,
    custoEmpresaCentavos: custoTotalCentavos - descontoCentavos,
    avisos,
  }
}
