/*
 * Builds settled invoices and expenses in memory. Both kinds spread the same base records, one per
 * month and post, so they share posts and payment dates: 12 months and 10 posts give 120 invoices
 * and 600 expenses.
 */
import type { Mes } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'

const CATEGORIAS = ['cus-salario', 'cus-encargos', 'cus-vt', 'cus-epi', 'des-outras']

/** Por posto, uma fatura e cinco contas a cada mês, todas quitadas. */
export function titulosQuitados(meses: readonly Mes[], postos: number) {
  const bases = meses.flatMap(mes =>
    Array.from({ length: postos }, (_, i) => ({
      id: `medida-${mes}-${i}`,
      postoId: `p${i}`,
      dataPagamento: `${mes}-20`,
    })),
  )
  // The category is appended to the base id, because the five expenses of one base would otherwise
  // share a single id.
  return {
    faturas: bases.map(
      (base): Fatura => ({
        ...base,
        status: 'Paga',
        clienteId: 'c',
        competencia: base.dataPagamento.slice(0, 7),
        valorCentavos: 9_000_00,
      }),
    ),
    despesas: bases.flatMap(base =>
      CATEGORIAS.map(
        (categoriaId): Despesa => ({
          ...base,
          id: base.id + categoriaId,
          status: 'Pago',
          categoriaId,
          dataCompetencia: base.dataPagamento,
          valorCentavos: 1_500_00,
        }),
      ),
    ),
  }
}
