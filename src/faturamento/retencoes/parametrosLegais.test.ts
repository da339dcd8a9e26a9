/*
 * Pins the legal parameters that change with the calendar: the PCC parts, the federal body's text,
 * the IBS and CBS rates by year and the month whose rate applies to ISS under the Simples regime.
 */
import { expect, test } from 'vitest'
import { campoDeDataDaChave, campoNumericoDaChave } from '@/data/base/valorDaChave'
import {
  aliquotasDoPcc,
  aliquotasIbsCbsDoAno,
  mesDaAliquotaDoIssDoSimples,
  textoDaRetencaoDoOrgaoFederal,
  valorNoDia,
} from './parametrosLegais'

test('as partes da retenção são as de 2026, embora a linha em aberto já seja a de 1%', () => {
  expect(valorNoDia('retencao.csrf.aliquota_total', '2027-01-01')).toBe(10_000)
  // The three parts add up to the total: 10_000 + 30_000 + 6_500 = 46_500.
  expect(aliquotasDoPcc()).toEqual({ total: 46_500, csll: 10_000, cofins: 30_000, pis: 6_500 })
  // An empty base yields NaN, not zero, so a missing rate cannot be mistaken for "nothing to
  // withhold".
  expect(aliquotasDoPcc({ linhas: [], definicoes: {} }).total).toBeNaN()
})

test('os campos do complemento', () => {
  const chave = 'federal.presumido.acrescimo_lc224'
  expect(campoNumericoDaChave(chave, 'limite_anual_centavos')).toBe(500_000_000)
  expect(campoDeDataDaChave(chave, 'inicio_csll')).toBe('2026-04-01')
})

test('o texto do órgão federal diz até quando o percentual vale', () =>
  expect(textoDaRetencaoDoOrgaoFederal()).toMatch(
    /9,45% até 31\/12\/2026 \(.*o percentual de 2027 ainda não foi publicado\)$/,
  ))

// Zero means the tax did not exist yet; null means the rate is not known, as with CBS in 2027.
test.each([
  [2025, 0, 0, 0, false],
  [2026, 0.9, 0.1, 0, true],
  [2027, null, 0.05, 0.05, false],
  [2029, null, null, null, false],
  [Number.NaN, null, null, null, false],
])('IBS e CBS de %d', (ano, cbsPct, ibsUfPct, ibsMunPct, teste) =>
  expect(aliquotasIbsCbsDoAno(ano)).toMatchObject({ cbsPct, ibsUfPct, ibsMunPct, teste }),
)

// The month 13 is refused, and the optional access turns that null into undefined.
test.each([
  ['2026-01', '2025-12'],
  ['2027-01', '2027-01'],
  ['2026-13', undefined],
])('o ISS do Simples de %s usa a alíquota de %s', (competencia, mes) =>
  expect(mesDaAliquotaDoIssDoSimples(competencia)?.mes).toBe(mes),
)
