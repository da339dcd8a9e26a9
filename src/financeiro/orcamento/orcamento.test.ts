/*
 * Checks the budget comparison and the filling by average with small expenses and invoices set in
 * June 2025. The helpers supply a plain record, and each test overrides just what it examines.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { compararOrcamento } from './compararOrcamento'
import { mediaDosMesesAnteriores, oQueAMediaPreenche } from './mediaDosMesesAnteriores'
import { valorEmTodosOsMeses } from './orcamento'

/**
 * `resto` is spread last so that a test can replace any default, including status and date.
 */
const conta = (categoriaId: string, valorCentavos: number, resto?: Partial<Despesa>): Despesa => ({
  id: categoriaId,
  status: 'Pendente',
  dataCompetencia: '2025-06-01',
  categoriaId,
  valorCentavos,
  ...resto,
})
const fatura = (status: string, valorCentavos: number) =>
  ({ id: status, status, valorCentavos, competencia: '2025-06' }) as Fatura

/**
 * June has a ceiling of 1,000.00 for one category and a revenue target of 3,000.00; other
 * categories have no ceiling.
 */
const orcamento = { valores: { 'cus-epi': { '06': 1_000_00 } }, receitaMeta: { '06': 3_000_00 } }
/**
 * The default day falls after June, so the month is closed and no projection interferes.
 */
const comparar = (despesas: Despesa[], hoje = '2025-07-01', faturas: Fatura[] = []) =>
  compararOrcamento({ despesas, faturas, orcamento, mes: '2025-06', hoje })

// The cases sit on the boundaries. On day 9 there is no projection yet; on day 10, 400.00 / 10 ×
// 30 gives 1,200.00, above the ceiling. Spending exactly 1,000.00 is still 'atencao', and one
// centavo more is 'estourado'. On day 30 the projection equals the spending.
test.each([
  ['2025-06-09', 900_00, 'atencao', null],
  ['2025-06-10', 400_00, 'vai-estourar', 1_200_00],
  ['2025-07-10', 799_99, 'dentro', null],
  ['2025-07-10', 1_000_00, 'atencao', null],
  ['2025-06-30', 1_000_01, 'estourado', 1_000_01],
])('em %s, com %i gastos: %s', (hoje, gasto, situacao, ritmoCentavos) =>
  expect(comparar([conta('cus-epi', gasto)], hoje).linhas).toMatchObject([{ situacao, ritmoCentavos }]),
)

test('abre os rateios e deixa de fora canceladas, receitas, o uso da provisão e o que não tem categoria', () => {
  const parte = (categoriaId: string, centavos: number) => ({
    categoriaId,
    centavos,
    postoId: null,
    centroCustoId: null,
  })
  // Just the first expense should reach the lines, as two parts. The 9,000.00 amounts are large so
  // that a wrongly included one would show in the total, and 'sumida' matches no category.
  const despesas = [
    conta('des-outras', 300_00, { rateio: [parte('cus-epi', 200_00), parte('inv-bens', 100_00)] }),
    conta('cus-epi', 9_000_00, { status: 'Cancelada' }),
    conta('cus-provisoes', 9_000_00, { usoDaProvisao: true }),
    conta('rec-outras', 50_00),
    conta('sumida', 50_00),
  ]
  // The split gives 200.00 of 1,000.00, or 20%, and 100.00 without a ceiling, which sorts first.
  // Revenue counts the paid invoice alone: 1,000.00 of 3,000.00 is 33.3%.
  expect(comparar(despesas, undefined, [fatura('Paga', 1_000_00), fatura('Prevista', 500_00)])).toMatchObject({
    linhas: [
      { categoriaId: 'inv-bens', situacao: 'sem-orcamento', pct: null },
      { categoriaId: 'cus-epi', situacao: 'dentro', pct: 20, lancamentos: 1 },
    ],
    totalRealizadoCentavos: 300_00,
    receita: { realizadoCentavos: 1_000_00, pct: 33.3 },
    avisos: [expect.stringMatching(/^1 lançamento\(s\) sem categoria/), expect.stringMatching(/^1 categoria\(s\)/)],
  })
})

test('a média divide só pelos meses com movimento, em reais inteiros, e só preenche o que falta', () => {
  // The provision use in May must not make May a used month; if it did, the divisor would be 2 and
  // the rent would halve.
  const despesas = [
    conta('cus-epi', 100_00),
    conta('des-aluguel', 1_234_56),
    conta('cus-provisoes', 9_000_00, { usoDaProvisao: true, dataCompetencia: '2025-05-01' }),
  ]
  const media = mediaDosMesesAnteriores({ despesas, faturas: [], mesesBase: ['2025-06', '2025-05', '2025-04'] })
  expect(media.mesesUsados).toEqual(['2025-06'])
  // 'cus-epi' and the revenue target already exist in the budget, so neither appears in the
  // change.
  expect(oQueAMediaPreenche(media, orcamento)).toEqual({ valores: { 'des-aluguel': valorEmTodosOsMeses(1_235_00) } })
})
