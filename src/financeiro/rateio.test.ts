/*
 * Checks how a bill split into parts is opened into lines, and how manual payroll entries are
 * counted inside such a split. Both tests start from one shared bill.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { lancamentosManuaisDaFolha } from '@/folha/contas/ponteDaFolha'
import { abrirRateios } from './rateio'

const parte = (categoriaId: string, centavos: number) => ({ categoriaId, centavos, postoId: null, centroCustoId: null })
/**
 * Three parts of 300_00 make exactly 900_00, and salario appears twice, so the third part repeats
 * a category.
 */
const CONTA: Despesa = {
  id: 'c',
  status: 'Pendente',
  valorCentavos: 900_00,
  categoriaId: 'aluguel',
  dataCompetencia: '2026-05-01',
  rateio: [CATEGORIAS_DA_PONTE.salario, 'aluguel', CATEGORIAS_DA_PONTE.salario].map(id => parte(id, 300_00)),
}

test('as partes repartem o que foi pago sem perder centavo; a conta cujas partes não somam fica inteira', () => {
  const torta = { ...CONTA, id: 'torta', valorCentavos: 901_00 }
  // Split over three equal parts, 100 cents become 34, 33 and 33, and the single cent of interest
  // stays whole on the first line.
  const paga = { ...CONTA, jurosCentavos: 1, pagamentos: [{ em: '2026-05-10', valorCentavos: 100 }] }
  const { despesas, naoAbertas } = abrirRateios([paga, torta])
  expect(despesas.map(d => [d.id, d.jurosCentavos, d.pagamentos?.[0]?.valorCentavos, d.parteExtraDoRateio])).toEqual([
    ['c#1', 1, 34, undefined],
    ['c#2', 0, 33, undefined],
    ['c#3', 0, 33, true],
    ['torta', undefined, undefined, undefined],
  ])
  expect(naoAbertas).toBe(1)
})

// Two salario parts give 600_00, yet count as one bill.
test('a folha lançada à mão dentro de um rateio conta pelas suas partes, e a conta uma vez', () => {
  expect(lancamentosManuaisDaFolha({ competencia: '2026-05', despesas: [CONTA] })).toMatchObject({
    quantas: 1,
    centavos: 600_00,
  })
})
