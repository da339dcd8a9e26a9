import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { inssDoEmpregado } from './inss'
import { avisoDaTabelaDoIrrf, baseDoIrrf, irrfDoMes, tabelaDoIrrf } from './irrf'
import { salarioMinimoDaCompetencia } from './salarioMinimo'

test.each([
  ['dentro da primeira faixa', 141_200, '2024-03', 10_590],
  ['no meio da terceira', 300_000, '2024-03', 25_882],
  ['acima do teto, o do teto', 2_000_000, '2024-03', 90_886],
  ['num mês que a Base ainda não conferiu, pela última tabela', 162_100, '2031-01', 12_158],
])('INSS de quem está %s', (_, base, mes, inss) => expect(inssDoEmpregado(base, mes, fonteDaBase())).toBe(inss))

test.each([
  [0, 'simplificado', 239_280],
  [3, 'legais', 218_123],
])('com %i dependentes, o IRRF sai pelo caminho que mais desconta', (dependentes, caminho, baseCentavos) => {
  const base = baseDoIrrf(
    { competencia: '2025-06', brutoCentavos: 300_000, inssCentavos: 25_000, dependentes },
    fonteDaBase(),
  )
  expect(base).toMatchObject({ caminho, baseCentavos })
})

test.each([
  ['até 5 mil, a redução zera', 500_000, '2026-02', 0],
  ['entre os dois limites, diminui', 600_000, '2026-02', 39_454],
  ['antes da lei, não há redução', 500_000, '2025-12', 31_289],
])('IRRF sem INSS: %s', (_, brutoCentavos, competencia, imposto) =>
  expect(irrfDoMes({ competencia, brutoCentavos }, fonteDaBase()).centavos).toBe(imposto),
)

test('sem competência vale a tabela mais nova, e o mínimo de um ano não serve para outro', () => {
  expect(tabelaDoIrrf(null, fonteDaBase()).vigenteDe).toBe('2025-05-01')
  expect(['2023-12', '2026-12', '2027-01'].map(mes => salarioMinimoDaCompetencia(mes, fonteDaBase()))).toEqual([
    0, 162_100, 0,
  ])
})

test.each([
  ['2023-04', /^O IRRF desta folha usou a tabela de 05\/2023 .* O salário mínimo de 04\/2023 .*começa em 01\/2024/],
  ['2026-12-31', /^nenhum$/],
  ['2027-01', /tabela de 05\/2025, conferida como vigente até 12\/2026, e a competência é de 2027/],
])('o aviso do IRRF de %s', (mes, aviso) => expect(avisoDaTabelaDoIrrf(mes, fonteDaBase()) ?? 'nenhum').toMatch(aviso))
