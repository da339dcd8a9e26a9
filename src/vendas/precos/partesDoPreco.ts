/*
 * Breaks a price into salary, charges, profit, tax and the other parts, for one line or for the
 * whole proposal. partesDoPreco adds up what partesDaLinha gives for the lines, then joins the
 * administration, profit and tax of the equipment, whose own cost stays apart under estrutura.
 */
import { repartirProporcional } from '@/data/texto/numeros'
import type { LinhaDoPreco, ResultadoDoPreco } from './tipos'

/**
 * Each name plus "Centavos" must be a field of the line's detalhe. precificarItem sums this same
 * list to get the unit price, so a part added or removed here changes the price.
 */
export const PARTES_DO_PRECO = [
  'salario',
  'adicionais',
  'encargos',
  'insumos',
  'reposicao',
  'administracao',
  'lucro',
  'imposto',
] as const

export type ParteDoPreco = (typeof PARTES_DO_PRECO)[number]
export type PartesDoPreco = Record<ParteDoPreco, number>

const cada = (valor: (parte: ParteDoPreco) => number) =>
  Object.fromEntries(PARTES_DO_PRECO.map(parte => [parte, valor(parte)])) as PartesDoPreco

/** Quanto de cada parte há no preço da linha, e somam o preço dela ao centavo, também com 2,37 pessoas. */
export function partesDaLinha({ detalhe, quantidade, precoTotalCentavos }: LinhaDoPreco): PartesDoPreco {
  const unitarias = cada(parte => detalhe[`${parte}Centavos`] || 0)
  if (Number.isInteger(quantidade)) return cada(parte => unitarias[parte] * quantidade)
  // Multiplying and rounding each part by a fractional headcount could miss the line total by some
  // cents, so the total is shared out in proportion instead.
  const repartidas = repartirProporcional(precoTotalCentavos, unitarias)
  return cada(parte => repartidas?.[parte] ?? 0)
}

/** De todas as linhas e da estrutura: somam `totalMensalCentavos`. */
export function partesDoPreco({ linhas, estrutura }: Pick<ResultadoDoPreco, 'linhas' | 'estrutura'>) {
  const dasLinhas = linhas.map(partesDaLinha)
  const daEstrutura: Partial<PartesDoPreco> = {
    administracao: estrutura?.administracaoCentavos,
    lucro: estrutura?.lucroCentavos,
    imposto: estrutura?.impostoCentavos,
  }
  return {
    ...cada(parte => dasLinhas.reduce((soma, partes) => soma + partes[parte], daEstrutura[parte] ?? 0)),
    estrutura: estrutura?.custoMensalCentavos ?? 0,
  }
}
