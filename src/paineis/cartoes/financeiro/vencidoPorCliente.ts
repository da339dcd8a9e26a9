/*
 * Turns a list of invoices into a collection list, one row per client, with the overdue total, the
 * number of invoices and the longest delay. Ties on the amount are broken by the longer delay.
 */
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { diasDeAtraso, faturaVencida } from '@/faturamento/fatura/vencimento'
import { saldoEmAbertoDaFatura } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura } from '@/faturamento/tipos'

export interface VencidoDoCliente {
  clienteId: string
  vencidoCentavos: number
  faturas: number
  maiorAtrasoDias: number
}

/** De quem cobrar, do maior valor vencido ao menor. */
export function vencidoPorCliente(faturas: readonly Fatura[], hoje: Dia): VencidoDoCliente[] {
  // Partly paid invoices count by what is still open, so one settled in full drops out even with a
  // past due date.
  const devidas = faturas.filter(fatura => faturaVencida(fatura, hoje) && saldoEmAbertoDaFatura(fatura) > 0)
  // Invoices without a client share the '—' row. Groups come from existing invoices, so Math.max
  // below has at least one delay to compare.
  return [...agruparPor(devidas, ({ clienteId }) => clienteId || '—')]
    .map(([clienteId, dele]) => ({
      clienteId,
      vencidoCentavos: dele.reduce((soma, fatura) => soma + saldoEmAbertoDaFatura(fatura), 0),
      faturas: dele.length,
      maiorAtrasoDias: Math.max(...dele.map(fatura => diasDeAtraso(fatura, hoje))),
    }))
    .sort((a, b) => b.vencidoCentavos - a.vencidoCentavos || b.maiorAtrasoDias - a.maiorAtrasoDias)
}
