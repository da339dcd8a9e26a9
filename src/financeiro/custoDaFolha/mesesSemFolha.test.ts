/*
 * Checks which months count as lacking payroll, for the whole group and company by company. The
 * cases build expenses from one base entry and vary the origin, category, company or month,
 * because these decide whether an entry stands for the payroll. The current day is passed in, so
 * the results don't depend on when the tests run.
 */
import { expect, test } from 'vitest'
import { mesesEntre } from '@/data/calendario/dias'
import {
  type Despesa,
  ORIGEM_DA_COMPLEMENTAR,
  ORIGEM_DA_PONTE,
  ORIGEM_DO_PEDIDO_DE_BENEFICIO,
} from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import type { DiariaEnviada } from '@/folha/contas/diariasEnviadas'
import { ORIGEM_DA_RESCISAO } from '@/folha/rescisao/rescisaoConfirmada'
import { empresasSemFolha, mesesComFolhaLancada, mesesSemFolha } from './mesesSemFolha'

/**
 * The base entry is typed by hand, has no origin or company and belongs to March 2026, the month
 * the first two tables look at.
 */
const conta = (mais: Partial<Despesa>): Despesa => ({
  id: 'd',
  status: 'Pendente',
  valorCentavos: 1,
  categoriaId: 'cus-salario',
  dataCompetencia: '2026-03-01',
  ...mais,
})

// Of these, just the entry in the 'cus-vr' category is expected to mark March.
test.each<[Partial<Despesa>, boolean]>([
  [{ categoriaId: 'cus-vr' }, true],
  [{ status: 'Cancelada' }, false],
  [{ origem: ORIGEM_DA_PONTE }, false],
  [{ origem: ORIGEM_DA_COMPLEMENTAR }, false],
  [{ origem: ORIGEM_DO_PEDIDO_DE_BENEFICIO }, false],
  [{ origem: ORIGEM_DA_RESCISAO }, false],
  [{ usoDaProvisao: true }, false],
  [{ categoriaId: '', categoria: 'Salários' }, false],
])('a conta %j marca a folha como lançada: %s', (mais, marca) =>
  expect(mesesComFolhaLancada([conta(mais)]).has('2026-03')).toBe(marca),
)

test.each<[string, number, Partial<DiariaEnviada>, boolean]>([
  ['a diária de um posto, lançada à mão', 220_00, {}, false],
  ['a do mês anterior, paga neste', 220_00, { data: '2026-02-28' }, false],
  ['mais do que as diárias', 221_00, {}, true],
  ['a de há dois meses', 220_00, { data: '2026-01-31' }, true],
  ['a diária da outra empresa', 220_00, { empresaDaPessoa: 'b' }, true],
])('%s, de %i centavos', (_, valorCentavos, mais, faz) => {
  const diarias = [{ data: '2026-03-06', valorCentavos: 220_00, empresaDaPessoa: 'a', ...mais }]
  // The February payroll puts March after the first one, so that it can be missing at all. The
  // hand-typed entry then covers March only if daily payments don't explain it: 220.00 against
  // 220.00 of this company, from this month or the previous one, is not payroll, while 221.00 is.
  const despesas = [conta({ valorCentavos }), conta({ origem: ORIGEM_DA_PONTE, dataCompetencia: '2026-02-01' })]
  const pedido = { empresas: [], despesas, diarias, meses: ['2026-03'], hoje: '2026-03-10', empresaId: 'a' }
  expect(mesesSemFolha(pedido)).toEqual(faz ? [] : ['2026-03'])
})

test('só faltam os meses entre a primeira folha e hoje', () => {
  const pedido = { empresas: [], meses: mesesEntre('2026-01', '2026-06'), hoje: '2026-05-10' }
  const despesas = [conta({ origem: ORIGEM_DA_PONTE }), conta({ dataCompetencia: '2026-04-01', empresaId: 'b' })]
  // March has its payroll and April has company b's entry, so May is left; June is still to come.
  // Seen from company a, April is missing too.
  expect(mesesSemFolha({ ...pedido, despesas })).toEqual(['2026-05'])
  expect(mesesSemFolha({ ...pedido, despesas, empresaId: 'a' })).toEqual(['2026-04', '2026-05'])
  expect(mesesSemFolha({ ...pedido, despesas: [] })).toEqual([])
  const encareceu = conta({ origem: ORIGEM_DA_PONTE, competenciaFolha: '2026-03', dataCompetencia: '2026-04-01' })
  // `competenciaFolha` wins over `dataCompetencia`: the entry counts for March, and April stays
  // uncovered.
  expect(mesesSemFolha({ ...pedido, despesas: [encareceu] })).toEqual(['2026-04', '2026-05'])
  const faturas = ['2026-01', '2026-06'].map(competencia => ({ id: competencia, status: 'Emitida', competencia }))
  // An invoice makes January expected even though it precedes the first payroll. February has none
  // and stays out, and June's doesn't bring in a month after today.
  expect(mesesSemFolha({ ...pedido, despesas, faturas: faturas as Fatura[] })).toEqual(['2026-01', '2026-05'])
})

test('a folha de uma empresa não faz as vezes da de outra, e a lançada sem empresa vale por todas', () => {
  const folha = (mes: string, empresaId?: string) =>
    conta({ origem: ORIGEM_DA_PONTE, dataCompetencia: `${mes}-01`, empresaId })
  const despesas = [folha('2026-01', 'b'), folha('2026-02', 'a'), folha('2026-03'), folha('2026-05', 'a')]
  const empresas = ['a', 'b', 'nova'].map(id => ({ id }))
  const pedido = { empresas, despesas, meses: mesesEntre('2026-01', '2026-05'), hoje: '2026-06-10' }
  // Company b lacks February and May, when a had its own payroll. March has no company and covers
  // both; April, with no payroll from anyone, is not charged to either. 'nova' has no payroll of
  // its own and is not listed.
  expect(empresasSemFolha(pedido)).toEqual([{ empresa: { id: 'b' }, meses: ['2026-02', '2026-05'] }])
  expect(empresasSemFolha({ ...pedido, empresaId: 'b' })).toEqual([])
})
