import { aplicarAliquota, type ModoDeArredondar } from '@/data/texto/numeros'
import type { ItemDeRetencao, RetencoesDaFatura } from '../tipos'

/** O piso que as leis do INSS, do PIS/COFINS/CSLL, do IRRF e do órgão federal repetem. */
export const DEZ_REAIS = 1_000

export const ppmDoPercentual = (pct: number): number => Math.round(pct * 10_000)

/** Em inteiros: com ponto flutuante, 2,01% de R$ 10.050,00 perde um centavo. */
export const parteDe = (centavos: number, pct: number, modo: ModoDeArredondar = 'metade_para_cima'): number =>
  aplicarAliquota(centavos, ppmDoPercentual(pct), modo) ?? 0

export const valorRetido = (itens: readonly ItemDeRetencao[], tipo?: ItemDeRetencao['id']): number =>
  itens.reduce((soma, { id, valorCentavos }) => (!tipo || id === tipo ? soma + valorCentavos : soma), 0)

export function retencoesDosItens(brutoCentavos: number, itens: ItemDeRetencao[]): RetencoesDaFatura {
  const totalRetidoCentavos = valorRetido(itens)
  return {
    brutoCentavos,
    totalRetidoCentavos,
    liquidoCentavos: brutoCentavos - totalRetidoCentavos,
    creditoInssCentavos: valorRetido(itens, 'inss'),
    itens,
  }
}
