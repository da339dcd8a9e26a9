import { expect, test } from 'vitest'
import { inssDoEmpregado } from './inss'
import { baseDoIrrf, irrfDoMes } from './irrf'

test.each([
  ['dentro da primeira faixa', 141_200, '2024-03', 10_590],
  ['no meio da terceira', 300_000, '2024-03', 25_882],
  ['acima do teto, o do teto', 2_000_000, '2024-03', 90_886],
  ['num mês que a Base ainda não conferiu, pela última tabela', 162_100, '2031-01', 12_158],
])('INSS de quem está %s', (_, base, mes, inss) => expect(inssDoEmpregado(base, mes)).toBe(inss))

test.each([
  [0, 'simplificado', 239_280],
  [3, 'legais', 218_123],
])('com %i dependentes, o IRRF sai pelo caminho que mais desconta', (dependentes, caminho, baseCentavos) => {
  const base = baseDoIrrf({ competencia: '2025-06', brutoCentavos: 300_000, inssCentavos: 25_000, dependentes })
  expect(base).toMatchObject({ caminho, baseCentavos })
})

test.each([
  ['até 5 mil, a redução zera', 500_000, '2026-02', 0],
  ['entre os dois limites, diminui', 600_000, '2026-02', 39_454],
  ['antes da lei, não há redução', 500_000, '2025-12', 31_289],
])('IRRF sem INSS: %s', (_, brutoCentavos, competencia, imposto) =>
  expect(irrfDoMes({ competencia, brutoCentavos }).centavos).toBe(imposto),
)
