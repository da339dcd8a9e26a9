/*
 * Checks the embedded base as data: values that fit their units, cited sources, unique ids,
 * validity periods that do not overlap, and the arithmetic of the IRRF and INSS tables. Only
 * confirmed lines are examined, except in the id check, which covers the whole base.
 */
import { expect, test } from 'vitest'
import { coberturaDaVigencia, linhaConfirmada } from '../linhas'
import { validarValorDaBase } from '../valores'
import { definicoesDasChaves, linhasDaBase } from './catalogo'

const linhasDa = (chave: string) => linhasDaBase.filter(linha => linha.chave === chave && linhaConfirmada(linha))

test('todo valor confirmado serve para a sua unidade e cita a norma', () => {
  // Failures stay as id, defect and source, so a broken line identifies itself in the test output.
  const defeitos = linhasDaBase
    .filter(linhaConfirmada)
    .map(linha => [linha.linhaId, validarValorDaBase(linha.valor, linha.unidade), linha.fonte])
    .filter(([, defeito, fonte]) => defeito || !fonte)
  expect(defeitos).toEqual([])
  expect(new Set(linhasDaBase.map(linha => linha.linhaId)).size).toBe(linhasDaBase.length)
})

test('nenhum dia tem duas linhas confirmadas da mesma chave', () => {
  // The sample days sit on the edges of periods, where an overlap would show: 2024-01-31 and
  // 2024-02-01 straddle a change of IRRF table.
  const dias = ['2024-01-01', '2024-01-31', '2024-02-01', '2025-04-30', '2025-05-01', '2026-12-31', '2027-01-01']
  const dobradas = Object.keys(definicoesDasChaves).flatMap(chave =>
    dias
      .filter(dia => linhasDa(chave).filter(linha => coberturaDaVigencia(linha, dia).cobre).length > 1)
      .map(dia => `${chave} em ${dia}`),
  )
  expect(dobradas).toEqual([])
})

type TabelaDoIrrf = { faixas: { ate_centavos: number | null; aliquota: number; deduzir_centavos: number }[] }

test('nas tabelas do IRRF o imposto não salta de uma faixa para a outra', () => {
  const tabelas = linhasDa('folha.irrf.tabela_mensal').map(linha => linha.valor as TabelaDoIrrf)
  expect(tabelas).toHaveLength(3)
  for (const { faixas } of tabelas) {
    // Both formulas are applied at the limit the two bands share, where they should agree. At
    // 242_880 the 7.5% band gives 18_216 − 18_216 = 0, the same as the exempt band. The slice
    // shifts the index, so faixas[i] is the previous band.
    const saltos = faixas.slice(1).map((faixa, i) => {
      const anterior = faixas[i] ?? faixa
      const limite = anterior.ate_centavos ?? 0
      const imposto = (f: typeof faixa) => (limite * f.aliquota) / 1e6 - f.deduzir_centavos
      return Math.abs(imposto(faixa) - imposto(anterior))
    })
    expect(Math.max(...saltos)).toBeLessThan(2)
  }
})

type TabelaDoInss = { teto_centavos: number; faixas: { ate_centavos: number; aliquota: number }[] }

test('a maior contribuição do INSS é a que a Previdência publicou em cada ano', () => {
  // Each rate applies only to the part of the wage inside its band. For 2024 that is 10_590 +
  // 11_292.12 + 16_000.20 + 53_003.86 = 90_886.18, rounded to 90_886.
  const maiores = linhasDa('folha.inss_empregado.tabela').map(({ valor }) =>
    (valor as TabelaDoInss).faixas.reduce(
      (soma, { ate_centavos, aliquota }, i, faixas) =>
        soma + ((ate_centavos - (faixas[i - 1]?.ate_centavos ?? 0)) * aliquota) / 1e6,
      0,
    ),
  )
  expect(maiores.map(Math.round)).toEqual([90_886, 95_163, 98_809])
})
