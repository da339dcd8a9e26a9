/*
 * Pins down the calendar, company, adjustment and classification rules of recurring bills through
 * table-driven cases. One base model, due on the 10th from January 2026, is spread with a few
 * overrides per row, so each row shows just the field that matters. Dates are passed in as fixed
 * strings, which keeps results independent of the day the tests run.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { leitorDaEmpresaQueDeve } from './empresaQueDeve'
import { mesesDaContaFixa, previstasDasContasFixas, proximaCompetenciaDaContaFixa } from './mesesDaContaFixa'
import { avisoDosMesesRepetidos } from './mesesRepetidos'
import { decidirClassificacaoDaContaFixa } from './modelo'
import { previaDoReajuste, validarReajuste } from './reajuste'
import type { ContaFixa } from './tipos'

const conta: ContaFixa = {
  id: 'm',
  descricao: 'Luz',
  valorCentavos: 100_01,
  diaVencimento: 10,
  vigenciaInicio: '2026-01',
}
/**
 * Two routes lead to company e2: posto p2 through its contract, and the posto without contract
 * through its client, whose CNPJ equals the company's once punctuation is ignored.
 */
const empresaDe = leitorDaEmpresaQueDeve({
  postos: [
    { id: 'p2', contratoId: 'k2' },
    { id: 'semContrato', clienteId: 'c2' },
  ],
  contratos: [{ id: 'k2', empresaId: 'e2' }],
  clientes: [{ id: 'c2', cnpj: '11.222.333/0001-81' }],
  empresas: [{ id: 'e2', cnpj: '11222333000181' }],
})
const lancada = (competenciaFixa: string) => ({ contaFixaId: 'm', competenciaFixa })

test.each([
  [{ periodicidadeMeses: 3 }, ['2026-01', '2026-04', '2026-07', '2026-10']],
  [{ vigenciaInicio: '2025-11', vigenciaFim: '2026-02' }, ['2026-01', '2026-02']],
  [{ ativo: false }, []],
])('os meses de 2026 de %j', (campos, meses) =>
  expect(mesesDaContaFixa({ ...conta, ...campos }, '2026-01', '2026-12')).toEqual(meses),
)

// With today at 2026-03-15, the March 10 bill is past and April is already launched. May 10, 2026
// is a Sunday, hence the 11th. Day 31 moves from Sunday, May 31 to June 1, and in June shrinks to
// the 30th. The first row has neither company nor posto and still shows under e1.
test.each([
  ['a que já venceu e a lançada ficam de fora', {}, ['2026-05-11', '2026-06-10']],
  ['o dia 31 de maio cai em junho', { diaVencimento: 31 }, ['2026-03-31', '2026-06-01', '2026-06-30']],
  ['vigência encerrada', { vigenciaFim: '2026-02' }, []],
  ['de outra empresa', { empresaId: 'e2' }, []],
  ['sem empresa, num posto de outra', { postoId: 'p2' }, []],
  ['sem empresa, num posto sem contrato do cliente que é outra', { postoId: 'semContrato' }, []],
])('previstas: %s', (_, campos, dias) => {
  const previstas = previstasDasContasFixas({
    contas: [{ ...conta, ...campos }],
    despesas: [lancada('2026-04')],
    hoje: '2026-03-15',
    ate: '2026-06-30',
    empresaId: 'e1',
    empresaDe,
  })
  expect(previstas.map(({ vencimento }) => vencimento)).toEqual(dias)
})

test('lança-se o primeiro mês que falta e não está fechado', () => {
  // De antes, pagou-se por fora, ou o modelo estava desligado.
  expect(proximaCompetenciaDaContaFixa(conta, [], '2026-03-15')).toBe('2026-03')
  // January is also unlaunched, but the last argument closes it, and February is launched, so
  // March is next.
  expect(proximaCompetenciaDaContaFixa(conta, [lancada('2026-02')], '2026-03-15', '2026-01')).toBe('2026-03')
  expect(
    proximaCompetenciaDaContaFixa({ ...conta, vigenciaFim: '2026-01' }, [lancada('2026-01')], '2026-03-15'),
  ).toBeNull()
})

// Null means accepted and is turned into an empty string, which the first row's pattern matches;
// 1000% itself is still allowed.
test.each([
  [{ pct: 1000 }, /^$/],
  [{ pct: 1000.5 }, /acima de 1000%/],
  [{ pct: 1, deltaCentavos: 1 }, /não os dois/],
  [{ deltaCentavos: -1 }, /negativo/],
  [{}, /Informe/],
])('reajuste de %j', (reajuste, erro) => expect(validarReajuste(reajuste) ?? '').toMatch(erro))

test('o reajuste só grava onde o valor muda', () => {
  expect(previaDoReajuste([conta], { pct: 0 }, '2026-03-15')).toEqual([])
  expect(previaDoReajuste([conta], { pct: 4.5 }, '2026-03-15')[0]?.campos).toMatchObject({
    valorCentavos: 104_51,
    reajustePct: 4.5,
    reajusteDeltaCentavos: 4_50,
  })
})

// Only months from June on matter. An unbroken run from the first month suggests a later start; a
// gap, or a run reaching the model's end, asks for deletion instead. With a two-month period July
// is not the model's month, so the start moves from June to August.
test.each<[string, Partial<ContaFixa>, string[], string | null]>([
  ['seguidos', {}, ['05', '06', '07', '08'], 'até 08/2026: comece em 09/2026, ou elas contam duas vezes.'],
  ['só já passados', {}, ['04', '05'], null],
  ['com um livre pelo meio', {}, ['06', '08'], 'em 06/2026 e 08/2026: exclua-as, ou elas contam duas vezes.'],
  ['até ao fim do modelo', { vigenciaFim: '2026-07' }, ['06', '07'], 'em 06/2026 e 07/2026: exclua-as, ou elas contam'],
  [
    'de dois em dois',
    { periodicidadeMeses: 2, vigenciaInicio: '2026-06' },
    ['06', '07'],
    'até 06/2026: comece em 08/2026',
  ],
  ['de outro valor', { valorCentavos: 90_00 }, ['06'], null],
  ['num posto de outra empresa', { postoId: 'p2' }, ['06'], null],
])('o modelo criado em junho de 2026 sobre contas já lançadas: %s', (_, campos, meses, aviso) => {
  const deles = { fornecedorNome: 'Imóveis Sul', valorCentavos: conta.valorCentavos }
  const despesas = meses.map(
    (mes): Despesa => ({ ...deles, empresaId: 'e1', id: mes, status: 'Pendente', dataVencimento: `2026-${mes}-10` }),
  )
  const texto = avisoDosMesesRepetidos({ ...conta, ...deles, ...campos }, despesas, '2026-06-02', empresaDe)
  expect(texto).toEqual(aviso && expect.stringContaining(`Já há contas iguais ${aviso}`))
})

const PARTE = { categoriaId: 'a', postoId: 'p', centroCustoId: null, centavos: 50_00 }

// A matching bill that adds a posto is saved to the model, one that lacks the model's centro de
// custo leads to a question, and a bill split in parts changes nothing, even on a blank model.
test.each([
  [{ categoriaId: 'a' }, { categoriaId: 'a', postoId: '' }, 'nada'],
  [{ categoriaId: 'a' }, { categoriaId: 'a', postoId: 'p' }, 'gravar'],
  [{ centroCustoId: 's' }, { postoId: 'p' }, 'perguntar'],
  [{}, { categoriaId: 'a', postoId: 'p', rateio: [PARTE, PARTE] }, 'nada'],
])('modelo %j, conta %j: %s', (modelo, despesa, decisao) =>
  expect(decidirClassificacaoDaContaFixa(modelo, despesa)).toBe(decisao),
)
