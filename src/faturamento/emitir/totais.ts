/*
 * Adds up centavo fields over lists of lines and works out how much of a month's forecast has been
 * invoiced.
 */
import { paraCentavos } from '../fatura/leitura'
import type { ItemAFaturar, TotaisDaCompetencia } from './tipos'

/**
 * An empty list gives 0.
 */
export const somaDoCampo = <L>(linhas: readonly L[], campo: keyof L): number =>
  linhas.reduce((soma, linha) => soma + paraCentavos(linha[campo]), 0)

/**
 * aFaturarCentavos takes in each situation, so the late and blocked sums are parts of it, not
 * additions to it.
 */
export function brutoPorSituacao(itens: readonly ItemAFaturar[]) {
  const bruto = (situacao: ItemAFaturar['situacao']) =>
    somaDoCampo(
      itens.filter(item => item.situacao === situacao),
      'brutoCentavos',
    )
  return {
    aFaturarCentavos: somaDoCampo(itens, 'brutoCentavos'),
    atrasadoCentavos: bruto('atrasado'),
    bloqueadoCentavos: bruto('bloqueado'),
  }
}

export function comRealizacao(totais: Omit<TotaisDaCompetencia, 'realizacaoPct'>): TotaisDaCompetencia {
  const { previstoCentavos: previsto } = totais
  const faturado = totais.faturadoCentavos + totais.faturadoEventosCentavos
  // Scaled by 1000 and divided by 10 to keep one decimal: 2 of 3 gives 667, then 66.7. Without a
  // forecast there is no ratio, hence null.
  return { ...totais, realizacaoPct: previsto > 0 ? Math.round((faturado * 1000) / previsto) / 10 : null }
}
