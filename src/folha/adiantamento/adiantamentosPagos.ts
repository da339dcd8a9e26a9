/*
 * Adds up what closed advances paid to each person in a month, and tells whether an advance was
 * reopened after its first payment day.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { reabertoDepoisDe } from '../fechamento/escolhaDaReaberta'
import { ehInteiroPositivo } from '../lancamentos/naturezas'
import type { AdiantamentoFechado, AdiantamentoPago } from './tipos'

type DiasDoPagamento = Pick<AdiantamentoFechado, 'dataPagamento' | 'pagoDesde'>

export const primeiroDiaDoAdiantamento = ({ pagoDesde, dataPagamento }: DiasDoPagamento): Dia =>
  pagoDesde ?? dataPagamento

export const adiantamentoReabertoDepoisDePago = (
  registro: DiasDoPagamento & Pick<AdiantamentoFechado, 'reabertoEm'>,
): boolean => reabertoDepoisDe(primeiroDiaDoAdiantamento(registro), registro.reabertoEm)

/** O que cada pessoa recebeu no mês, também por duas fichas que depois se juntaram. Um adiantamento reaberto não conta. */
export function adiantamentosPagos(
  registros: readonly AdiantamentoFechado[],
  competencia: Mes,
): Map<string, AdiantamentoPago> {
  const pagos = new Map<string, AdiantamentoPago>()
  for (const registro of registros) {
    // A record without an array of lines is skipped instead of breaking the loop.
    if (registro.competencia !== competencia || registro.reabertoEm || !Array.isArray(registro.linhas)) continue
    // Amounts accumulate across lines and records, but `pct` and `dataPagamento` are those of the
    // last line read: two lines of 120_000 at 40% give 240_000, still with 40.
    for (const { funcionarioId, centavos, pct } of registro.linhas)
      if (typeof funcionarioId === 'string' && ehInteiroPositivo(centavos))
        pagos.set(funcionarioId, {
          centavos: centavos + (pagos.get(funcionarioId)?.centavos ?? 0),
          pct,
          dataPagamento: String(registro.dataPagamento),
        })
  }
  return pagos
}
