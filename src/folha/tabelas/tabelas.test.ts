/*
 * Checks payroll tables and the tax worked out from them, in centavos, against what
 * `fonteDaBase()` returns, so a change in those tables can change the expected figures. INSS and
 * IRRF are first tested for a single income, then IRRF for several payments in one month, where
 * each result joins the list handed to the next call. The last cases cover missing or uncovered
 * months: which table is picked, when the minimum wage is 0 and when a warning is due.
 */
import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { somaDe } from '@/data/empresa/somaDe'
import { inssDoEmpregado } from './inss'
import {
  avisoDaTabelaDoIrrf,
  baseDoIrrf,
  irrfDoMes,
  irrfDoPagamento,
  type OutroPagamentoNoMes,
  tabelaDoIrrf,
} from './irrf'
import { salarioMinimoDaCompetencia } from './salarioMinimo'

// The result is a whole centavo: 7.5% of 162_100 is 12_157.5, expected as 12_158.
test.each([
  ['dentro da primeira faixa', 141_200, '2024-03', 10_590],
  ['no meio da terceira', 300_000, '2024-03', 25_882],
  ['acima do teto, o do teto', 2_000_000, '2024-03', 90_886],
  ['num mês que a Base ainda não conferiu, pela última tabela', 162_100, '2031-01', 12_158],
])('INSS de quem está %s', (_, base, mes, inss) => expect(inssDoEmpregado(base, mes, fonteDaBase())).toBe(inss))

// The larger deduction wins. Without dependants the simplified 60_720 beats the 25_000 of INSS and
// leaves 239_280; with three, 25_000 + 3 × 18_959 = 81_877 beats it and leaves 218_123.
test.each([
  [0, 'simplificado', 239_280],
  [3, 'legais', 218_123],
])('com %i dependentes, o IRRF sai pelo caminho que mais desconta', (dependentes, caminho, baseCentavos) => {
  const base = baseDoIrrf(
    { competencia: '2025-06', brutoCentavos: 300_000, inssCentavos: 25_000, dependentes, pensaoCentavos: 0 },
    fonteDaBase(),
  )
  expect(base).toMatchObject({ caminho, baseCentavos })
})

// The same 500_000 owes 31_289 before the reduction exists and 0 once it applies.
test.each([
  ['até 5 mil, a redução zera', 500_000, '2026-02', 0],
  ['entre os dois limites, diminui', 600_000, '2026-02', 39_454],
  ['antes da lei, não há redução', 500_000, '2025-12', 31_289],
])('IRRF sem INSS: %s', (_, brutoCentavos, competencia, imposto) =>
  expect(irrfDoMes({ competencia, brutoCentavos, dependentes: 0, pensaoCentavos: 0 }, fonteDaBase()).centavos).toBe(
    imposto,
  ),
)

/**
 * Income, then INSS, then an optional pension. The `_` parts reais from centavos: `4900_00` is R$
 * 4,900.00.
 */
const FOLHA = [4900_00, 487_51]
const COMPLEMENTAR = [1000_00, 140_00]

// Somados: menos o INSS (ou os R$ 607,20, se forem mais) e os dependentes, pela tabela, menos a redução do total.
test.each<[string, number[][], dependentes: number, imposto: number]>([
  ['a folha sozinha é isenta', [FOLHA], 0, 0],
  ['a folha e a rescisão', [FOLHA, [1633_00, 122_66]], 0, 611_27],
  ['a folha e a complementar', [FOLHA, COMPLEMENTAR], 0, 348_14],
  ['com dois dependentes, deduzidos uma vez', [FOLHA, COMPLEMENTAR], 2, 243_87],
  ['três pagamentos que, juntos, ainda são isentos', [[2000_00, 150_00], [1500_00, 112_50], COMPLEMENTAR], 0, 0],
  ['acima do limite da redução', [[7000_00, 781_51], COMPLEMENTAR], 0, 1037_85],
  ['a pensão, que só o salário desconta', [[7000_00, 781_51, 500_00], COMPLEMENTAR], 0, 900_35],
  ['dois salários, cada um com a sua pensão', [FOLHA, FOLHA].map(folha => [...folha, 500_00]), 0, 1243_14],
])('pagamentos do mesmo mês: %s', (_, pagamentos, dependentes, imposto) => {
  // The month's total must not depend on which payment comes first, so each case also runs
  // reversed.
  for (const ordem of [pagamentos, pagamentos.toReversed()]) {
    const pagos: OutroPagamentoNoMes[] = []
    for (const [rendimentosCentavos = 0, inssCentavos = 0, pensaoCentavos = 0] of ordem) {
      // Dependants go with each payment but count once: two of them lower 348_14 to 243_87, which
      // is 27.5% of 2 × 189_59.
      const deducoes = { inssCentavos, dependentes, pensaoCentavos }
      const rendimento = { competencia: '2026-12', brutoCentavos: rendimentosCentavos, ...deducoes }
      // Must run before the `push`: `pagos` holds just the earlier payments, with the tax already
      // withheld on them.
      const irrfCentavos = irrfDoPagamento(rendimento, pagos, fonteDaBase()).centavos
      pagos.push({ rendimentosCentavos, inssCentavos, pensaoCentavos, irrfCentavos, origem: '' })
    }
    expect(somaDe(pagos, ({ irrfCentavos }) => irrfCentavos)).toBe(imposto)
  }
})

test('sem competência vale a tabela mais nova, e o mínimo de um ano não serve para outro', () => {
  expect(tabelaDoIrrf(null, fonteDaBase()).vigenteDe).toBe('2025-05-01')
  expect(['2023-12', '2026-12', '2027-01'].map(mes => salarioMinimoDaCompetencia(mes, fonteDaBase()))).toEqual([
    0, 162_100, 0,
  ])
})

// A null warning becomes `nenhum`, so the middle case proves silence; it also passes a full date
// instead of a month.
test.each([
  ['2023-04', /^O IRRF desta folha usou a tabela de 05\/2023 .* O salário mínimo de 04\/2023 .*começa em 01\/2024/],
  ['2026-12-31', /^nenhum$/],
  ['2027-01', /tabela de 05\/2025, conferida como vigente até 12\/2026, e o pagamento é de 2027/],
])('o aviso do IRRF de %s', (mes, aviso) => expect(avisoDaTabelaDoIrrf(mes, fonteDaBase()) ?? 'nenhum').toMatch(aviso))
