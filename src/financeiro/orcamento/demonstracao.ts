/*
 * Builds demonstration budgets out of the demonstration expenses and invoices, so that the
 * ceilings bear some relation to the spending on show. It finds each category's largest month in
 * the recent range, adds slack, rounds up and repeats the value through the year.
 */
import { mesesEntre } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Despesa } from '@/data/lancamentos/despesa'
import { mesesAtras } from '@/faturamento/demonstracao/historia'
import type { Fatura } from '@/faturamento/tipos'
import { type Orcamento, valorEmTodosOsMeses } from './orcamento'
import { realizadoPorMes } from './realizadoPorMes'

/** Sobre o maior mês recente. */
const folga = (centavos: number) => (centavos > 30_000_00 ? 1.05 : 1.3)

/**
 * Rounds up to whole hundreds of reais: 1,604.93 becomes 1,700.00.
 */
const noAnoTodo = (centavos: number) => valorEmTodosOsMeses(Math.ceil(centavos / 100_00) * 100_00)

export const parte: ParteDaDemonstracao = {
  depoisDe: ['financeiro/pagar'],
  // Expenses must already be in `acervo`, since the ceilings are derived from them.
  gerar(hoje, acervo) {
    const desde = mesesAtras(hoje, 4)
    // A missing date becomes an empty string, which sorts before `desde` and drops the expense.
    const despesas = acervo<Despesa>('despesas').filter(({ dataCompetencia = '' }) => dataCompetencia >= desde)
    const meses = mesesEntre(desde, hoje.slice(0, 7)).map(
      realizadoPorMes({ despesas, faturas: acervo<Fatura>('faturas') }),
    )
    // Keeps the peak rather than the sum, because the ceiling is monthly.
    const maiores = new Map<string, number>()
    for (const [id, { centavos }] of meses.flatMap(({ porCategoria }) => [...porCategoria]))
      maiores.set(id, Math.max(centavos, maiores.get(id) ?? 0))
    const tetos = [...maiores].map(([id, centavos]) => [id, noAnoTodo(centavos * folga(centavos))])
    // The target is the best month's revenue, rounded up but without slack.
    const receitaMeta = noAnoTodo(Math.max(...meses.map(({ receitaCentavos }) => receitaCentavos)))
    // Em janeiro, os últimos meses que se veem são do ano passado.
    const anos = new Set([desde, hoje].map(dia => dia.slice(0, 4)))
    // When the range crosses into a new year, both years get the same values.
    return [...anos].map(ano =>
      documento<Orcamento>('orcamentos', { id: ano, ano, valores: Object.fromEntries(tetos), receitaMeta }),
    )
  },
}
