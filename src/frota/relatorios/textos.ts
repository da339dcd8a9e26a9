/*
 * Turns the figures of the fleet reports into short Portuguese texts: amounts with their unit, a
 * car's consumption against the forecast, and the cells about each person. A dash stands for a
 * figure that does not exist, and the parts of one text are joined by a middle dot.
 */
import { dinheiroDoPapel } from '@/data/papel/blocos'
import { type ConsumoContraOPrevisto, emKmPorLitro } from '../abastecer/consumo'
import { comMilhares, numeroBr } from '../regras/valores'
import type { BaseDoConsumo, UsoDaPessoa } from './usoPorPessoa'

// A unidade não fica numa linha e o número na outra.
export const emLitros = (litros: number): string => `${numeroBr(litros)}\u00a0L`
export const emKm = (km: number): string => `${comMilhares(km)}\u00a0km`
/**
 * Only null gives the dash; zero is still written as an amount.
 */
export const emReaisPorKm = (centavos: number | null): string =>
  centavos === null ? '—' : `${dinheiroDoPapel(centavos)}/km`

export const ROTULOS_DA_BASE: Readonly<Record<BaseDoConsumo['base'], string>> = {
  real: 'consumo medido do carro',
  previsto: 'consumo do fabricante',
  'sem-base': 'sem consumo conhecido',
}

export const NOTA_DA_ESTIMATIVA =
  'Os km são de quem estava com o carro entre uma leitura do painel e a seguinte. Os litros saem do consumo medido de cada carro, de tanque cheio a tanque cheio, ou do consumo do fabricante quando ainda não há medição; o custo, do preço médio pago no período.'

/**
 * The sign chooses the word and the number goes without it, so -3 reads as three litres "a menos"
 * and 3 as three litres "a mais".
 */
const diferencaDeLitros = (litros: number): string => {
  if (litros === 0) return 'no previsto'
  return `${emLitros(Math.abs(litros))} a ${litros > 0 ? 'mais' : 'menos'}`
}

/**
 * The order of the cases matters: without a cycle there is no real figure to show, and without a
 * forecast there is nothing to compare it with.
 */
export function textoDeConsumo(consumo: ConsumoContraOPrevisto): string {
  const { situacao, kmlReal, kmlPrevisto, diferencaLitros, foraDoPrevisto } = consumo
  if (situacao === 'sem-ciclo') return 'falta um ciclo de tanque cheio'
  const real = emKmPorLitro(kmlReal ?? 0)
  if (situacao === 'sem-previsto') return `sem previsto no cadastro · real ${real}`
  return `${real} contra ${emKmPorLitro(kmlPrevisto ?? 0)} · ${diferencaDeLitros(diferencaLitros ?? 0)}${foraDoPrevisto ? ' · fora do previsto' : ''}`
}

/**
 * Both parts can appear together: a person who drove one car with known consumption and another
 * without gets the litres of the first and the km of the second.
 */
export const litrosDaPessoa = ({ litrosEstimados, kmSemBase }: UsoDaPessoa): string =>
  `${litrosEstimados === null ? '—' : emLitros(litrosEstimados)}${kmSemBase > 0 ? ` (${emKm(kmSemBase)} sem base)` : ''}`

export const abasteceu = ({ abastecimentos, litrosAbastecidos, valorAbastecidoCentavos }: UsoDaPessoa): string =>
  abastecimentos
    ? [abastecimentos, emLitros(litrosAbastecidos), dinheiroDoPapel(valorAbastecidoCentavos)].join(' · ')
    : '—'

export const reembolsosDaPessoa = ({ reembolsos, reembolsosCentavos }: UsoDaPessoa): string =>
  reembolsos ? `${reembolsos} · ${dinheiroDoPapel(reembolsosCentavos)}` : '—'

/**
 * Adds only the plus: the minus of a negative value must already be in the text.
 */
export const comSinalDeMais = (valor: number, texto: string): string => `${valor > 0 ? '+' : ''}${texto}`
