/*
 * Splits an expense into monthly instalments whose cents add up exactly to the total, and sums up
 * the result in one line of text.
 */
import { type Dia, somarMeses } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'

export interface Parcela {
  parcela: number
  totalParcelas: number
  valorCentavos: number
  dataVencimento: Dia
  dataCompetencia: Dia
}

export function parcelarDespesa(pedido: {
  valorCentavos: number
  parcelas: number
  primeiroVencimento: Dia
  dataCompetencia: Dia
  competenciaAcompanha?: boolean
}): Parcela[] {
  const { valorCentavos, primeiroVencimento, dataCompetencia, competenciaAcompanha } = pedido
  // Fractions are cut, and zero, negative or NaN counts become a single instalment.
  const totalParcelas = Math.max(1, Math.trunc(pedido.parcelas) || 1)
  // Rounding down leaves a remainder that goes to the first instalment: 10000 in 3 gives 3334,
  // 3333 and 3333. Dates are counted from the first one, not from the previous instalment.
  const deCada = Math.floor(valorCentavos / totalParcelas)
  return Array.from({ length: totalParcelas }, (_, i) => ({
    parcela: i + 1,
    totalParcelas,
    valorCentavos: i ? deCada : valorCentavos - deCada * (totalParcelas - 1),
    dataVencimento: somarMeses(primeiroVencimento, i),
    dataCompetencia: competenciaAcompanha ? somarMeses(dataCompetencia, i) : dataCompetencia,
  }))
}

export function resumoDasParcelas(parcelas: readonly Parcela[]): string {
  const [primeira, segunda] = parcelas
  if (!primeira || !segunda) return ''
  // The second instalment stands for all the later ones, since the first alone can differ. With
  // fewer than two there is nothing to sum up.
  const difere = primeira.valorCentavos !== segunda.valorCentavos
  return `${parcelas.length}× de ${formatarCentavos(segunda.valorCentavos)}${difere ? ` (1ª de ${formatarCentavos(primeira.valorCentavos)})` : ''} · última em ${diaBr(parcelas.at(-1)!.dataVencimento)}`
}
