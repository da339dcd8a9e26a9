/*
 * Checks the family allowance at its edges: the month of the fourteenth birthday, dates that give
 * no age, the ceiling to the cent, and the company's own values against the legal table.
 */
import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { avisoDaTabelaDoSalarioFamilia, salarioFamiliaDoMes } from './salarioFamilia'

const mes = (competencia: string, nascimento: string, mais: object = {}) =>
  salarioFamiliaDoMes({ competencia, remuneracaoCentavos: 150_000, filhos: [{ nascimento }], ...mais }, fonteDaBase())

// Age is taken on the last day of the month: born on 2012-03-31, a child is already 14 in 2026-03,
// while one born on 2012-03-01 is still 13 at the end of 2026-02.
test.each([
  ['faz 14 depois do mês', '2026-02', '2012-03-01', null],
  ['faz 14 no último dia do mês', '2026-03', '2012-03-31', 'todos-maiores'],
  ['ainda não nasceu', '2026-02', '2026-03-01', 'todos-maiores'],
  ['tem a data pela metade', '2026-02', '2012-0', 'todos-maiores'],
])('filho que %s', (_, competencia, nascimento, motivo) =>
  expect(mes(competencia, nascimento)).toMatchObject({ motivo, centavos: motivo ? 0 : 6754 }),
)

test('inválido dá cota em qualquer idade, e o teto se mede no centavo', () => {
  const filhos = [{ nascimento: '2000-01-01', invalido: true }]
  expect(mes('2026-02', '', { filhos, remuneracaoCentavos: 198_038 })).toMatchObject({ cotas: 1, temDireito: true })
  expect(mes('2026-02', '', { filhos, remuneracaoCentavos: 198_039 }).motivo).toBe('acima-do-teto')
})

// A quota of zero discards the company's ceiling too, so the legal table is used and its older
// year raises the warning.
test('o valor da empresa só vale inteiro; sem ele, a tabela velha é avisada', () => {
  const faixaDaEmpresa = { tetoCentavos: 210_000, cotaCentavos: 7100 }
  expect(mes('2031-02', '2025-01-01', { faixaDaEmpresa })).toMatchObject({ centavos: 7100, avisos: [] })
  expect(avisoDaTabelaDoSalarioFamilia('2031-02', { ...faixaDaEmpresa, cotaCentavos: 0 }, fonteDaBase())).toContain(
    'é de 2031',
  )
})
