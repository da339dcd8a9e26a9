/*
 * Works out the deductions itemised on a note and carries them between contract, calculation and
 * text. Percentages or fixed amounts from the rule become three amounts in centavos; stored values
 * can be read back, or written into a copy of the rule as fixed amounts so that the same
 * calculation accepts them. The last function puts the applied deductions into words.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { inteiroNaoNegativo } from '../fatura/fatos'
import type { RetencoesDaFatura } from '../tipos'
import type { ComRegra } from './regra'
import type { DeducoesDaNota, RegraDeRetencao } from './tipos'

/**
 * Percentages are counted in hundredths of a percent, so 2.5% is 250 of these 10_000.
 */
const CEM_POR_CENTO = 10_000

/** As percentuais somam exatamente o percentual total arredondado: o centavo que falta vai para o maior resto. */
export function deducoesDaNota(brutoCentavos: number, regra: Partial<RegraDeRetencao>): DeducoesDaNota {
  const bruto = inteiroPositivo(brutoCentavos)
  // A percentage wins over the fixed amount, which is used only when the percentage comes to zero.
  // `resto` keeps the fraction of a centavo lost in rounding down.
  const deducao = (pct = 0, fixo = 0) => {
    const centesimos = inteiroPositivo(pct * 100)
    const produto = bruto * centesimos
    const valor = centesimos ? Math.floor(produto / CEM_POR_CENTO) : inteiroPositivo(fixo)
    return { centesimos, valor, resto: produto % CEM_POR_CENTO }
  }
  const material =
    regra.preveMaterial === true
      ? deducao(regra.materialDiscriminadoPct, regra.materialDiscriminadoCentavos)
      : deducao()
  const transporte = deducao(regra.valeTransportePct, regra.valeTransporteCentavos)
  const alimentacao = deducao(regra.alimentacaoPct, regra.alimentacaoCentavos)

  // Fixed amounts stay out of the sharing, since they have no fraction to recover.
  const percentuais = [material, transporte, alimentacao].filter(({ centesimos }) => centesimos)
  // On 1_010 with 2.5% for transport and 2.5% for food, each gives 25 with a remainder of 2_500.
  // The remainders add up to half a centavo, which rounds to one, so the sum is 51, as 5% would
  // give.
  const faltam = Math.round(percentuais.reduce((soma, { resto }) => soma + resto, 0) / CEM_POR_CENTO)
  // `filter` made a new array, but its objects are the same ones returned below, so the increment
  // reaches the result.
  for (const uma of percentuais.sort((a, b) => b.resto - a.resto).slice(0, faltam)) uma.valor++
  return {
    materialCentavos: material.valor,
    valeTransporteCentavos: transporte.valor,
    alimentacaoCentavos: alimentacao.valor,
  }
}

/**
 * One missing field counts as zero, but all three missing gives null, as does a single invalid
 * one: a partly wrong record is refused whole.
 */
export function lerDeducoesDaNota(valor: unknown): DeducoesDaNota | null {
  if (!ehMapa(valor)) return null
  const campos = [valor.materialCentavos, valor.valeTransporteCentavos, valor.alimentacaoCentavos]
  if (campos.every(campo => campo === undefined)) return null
  if (campos.some(campo => inteiroNaoNegativo(campo ?? 0) === null)) return null
  const [materialCentavos = 0, valeTransporteCentavos = 0, alimentacaoCentavos = 0] = campos.map(inteiroPositivo)
  return { materialCentavos, valeTransporteCentavos, alimentacaoCentavos }
}

/**
 * The percentages must be zeroed, otherwise `deducoesDaNota` would prefer them and ignore the
 * fixed amounts.
 */
export const comDeducoesFixas = <R extends Partial<RegraDeRetencao>>(regra: R, deducoes: DeducoesDaNota): R => ({
  ...regra,
  materialDiscriminadoCentavos: deducoes.materialCentavos,
  valeTransporteCentavos: deducoes.valeTransporteCentavos,
  alimentacaoCentavos: deducoes.alimentacaoCentavos,
  materialDiscriminadoPct: 0,
  valeTransportePct: 0,
  alimentacaoPct: 0,
})

/** Uma cópia do contrato para a conta de um mês só; nula quando ele não retém nada. */
export const comDeducoesDoMes = <C extends ComRegra>(contrato: C, deducoes: DeducoesDaNota): C | null =>
  ehMapa(contrato.retencoes) ? { ...contrato, retencoes: comDeducoesFixas(contrato.retencoes, deducoes) } : null

/** O que se discrimina na nota; quando a lei não deixa deduzir tudo, também a base que fica. */
export function textoDasDeducoesDoInss(retencoes: RetencoesDaFatura | null | undefined): string {
  const inss = retencoes?.itens.find(({ id }) => id === 'inss')
  const deducoes = [
    ['material', inss?.deducoes?.materialCentavos ?? 0],
    ['vale-transporte', inss?.deducoes?.valeTransporteCentavos ?? 0],
    ['alimentação', inss?.deducoes?.alimentacaoCentavos ?? 0],
  ] as const
  const total = somaDe(deducoes, ([, centavos]) => centavos)
  if (!retencoes || !inss || !total) return ''
  const lista = deducoes
    .flatMap(([rotulo, centavos]) => (centavos > 0 ? `${rotulo} ${formatarCentavos(centavos)}` : []))
    .join(', ')
  // A base above gross minus deductions shows that the floor held: 100_000 less 60_000 leaves
  // 40_000, but the base is 50_000.
  return inss.baseCentavos > retencoes.brutoCentavos - total
    ? `Discriminado na nota: ${lista}. A base do INSS fica em ${formatarCentavos(inss.baseCentavos)}, o mínimo da lei.`
    : `Fora da base do INSS: ${lista}.`
}
