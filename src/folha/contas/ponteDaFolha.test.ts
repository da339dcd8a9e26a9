/*
 * Checks how a closed payroll becomes payables, from a single line's cost up to the due dates of a
 * supplementary payroll. The first tests feed custoDaLinhaDaFolha directly; the next two send
 * whole lines through ponteDaFolha and add the accounts back up per post, so that a cent lost in
 * the split would show. The last two cover the neighbours of that path: which accounts made by
 * hand repeat the payroll, and when the charges of a supplementary payroll fall due. Amounts are
 * in cents, written with the underscore before the last two digits.
 */
import { expect, test } from 'vitest'
import { PADRAO_DOS_COMPROMISSOS } from '@/data/calendario/vencimentos'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { contextoDoAcervo } from '../calculo/contextoDoAcervo'
import { resultadoDeTeste } from '../calculo/paraTestes'
import { calcularPessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import type { FolhaComplementar, LinhaDaComplementar } from '../diferencas/tipos'
import { montarFolhaFechada } from '../fechamento/montarFolhaFechada'
import { comoLinha } from '../fechamento/planoDoFechamento'
import type { LinhaDaFolhaFechada } from '../folhaFechada'
import { ORIGEM_DA_RESCISAO } from '../rescisao/rescisaoConfirmada'
import { contasDaComplementar } from './contasDaComplementar'
import { custoDaLinhaDaFolha } from './custoDaLinhaDaFolha'
import { lancamentosManuaisDaFolha, ponteDaFolha } from './ponteDaFolha'

test('o campo que falta no fechamento vale zero, e o vale já pago sai do custo com o desconto dele', () => {
  // Salary is what remains: 3000.00 less 160.00 of charges, less the 100.00 benefit already paid
  // by the order, less the 120.00 discount that goes with it, gives 2620.00. The fields left out
  // of this object, such as inssPatronal and provisoes, must count as zero rather than turn the
  // sum into NaN.
  const r = { custoTotal: 3000_00, fgts: 160_00, custoBeneficios: 100_00, custoVTEmpresa: 100_00, descontoVT: 120_00 }
  const coberto = { vt: 1, vr: 0, va: 0 }
  expect(custoDaLinhaDaFolha(r, true, coberto)).toEqual([
    { categoriaId: 'cus-salario', centavos: 2620_00 },
    { categoriaId: 'cus-encargos', centavos: 160_00 },
  ])
  // Without a post there is one administrative category, so the 2620.00 of salary and the 160.00
  // of charges come together as 2780.00.
  expect(custoDaLinhaDaFolha(r, false, coberto)).toEqual([{ categoriaId: 'des-admin', centavos: 2780_00 }])
})

test('do custo do posto sai o salário-maternidade, e o INSS dele, que voltam na guia', () => {
  // The total less 2000.00 and 576.00 leaves 548.80, which is 160.00 plus 388.80. The salary falls
  // to zero and yields no entry at all, hence the two expected categories.
  const r = { custoTotal: 3124_80, fgts: 160_00, inssPatronal: 576_00, provisoes: 388_80 }
  const maternidade = { centavos: 2000_00, inssPatronal: 576_00 }
  expect(custoDaLinhaDaFolha({ ...r, maternidade }, true)).toEqual([
    { categoriaId: 'cus-encargos', centavos: 160_00 },
    { categoriaId: 'cus-provisoes', centavos: 388_80 },
  ])
})

test('quem muda de posto custa a cada um os dias que lá passou, e nenhum centavo se perde', () => {
  const r = resultadoDeTeste({ custoTotal: 6000_01, fgts: 400_00, inssPatronal: 0, provisoes: 0 })
  const ana = { funcionarioId: 'ana', postoId: 'novo', r } as LinhaDaFolhaFechada
  const postos = [
    { postoId: 'antigo', dias: 22 },
    { postoId: 'novo', dias: 8 },
  ]
  // Ana carries the 22 and 8 days; Bia has no split, so her whole cost goes to the post on her
  // line.
  const linhas = [
    { ...ana, postos },
    { ...ana, funcionarioId: 'bia' },
  ]
  const { despesas, totalCentavos } = ponteDaFolha({ fechada: { competencia: '2026-11', empresaId: 'e1', linhas } })
  expect(totalCentavos).toBe(2 * 6000_01)
  const doPosto = (qual: string) => despesas.filter(({ postoId }) => postoId === qual)
  // One count per category, salary and charges: the old post has Ana alone, while the new one has
  // Ana and Bia. Someone who changes posts is therefore counted in both.
  expect(doPosto('antigo').map(({ pessoas }) => pessoas)).toEqual([1, 1])
  expect(doPosto('novo').map(({ pessoas }) => pessoas)).toEqual([2, 2])
  // 22/30 of 5600.01 rounds to 4106.67 and 22/30 of 400.00 to 293.33, which make 4400.00; the
  // leftover cent stays with the new post.
  expect(somaDe(doPosto('antigo'), ({ valorCentavos }) => valorCentavos)).toBe(4400_00)
})

test('o vigilante de 6.000,00 que passa a 23 de novembro ao posto de outro cliente custa 4.400,00 a um e 1.600,00 ao outro', () => {
  const registros: Partial<Record<string, object[]>> = {
    empresas: [{ id: 'e1', nome: 'Guarda' }],
    funcionarios: [{ id: 'ivo', nome: 'Ivo', empresaId: 'e1', admissao: '2024-03-04', salarioCentavos: 2500_00 }],
    postos: ['antigo', 'novo'].map(id => ({ id, nome: id, clienteId: id })),
    escalas: [
      {
        ...{ id: 'l', funcionarioId: 'ivo', postoId: 'novo', status: 'Ativo' },
        anteriores: [{ campo: 'postoId', ate: '2026-11-22', valor: 'antigo' }],
      },
    ],
  }
  // A collection missing from the records reads as empty, so the calculation runs on these four
  // alone.
  const contexto = contextoDoAcervo(<T>(colecao: string) => (registros[colecao] ?? []) as T[], {
    ...{ competencia: '2026-11', empresaId: 'e1', hoje: '2026-12-01' },
  })
  const [ivo] = contexto.funcionarios.map(ficha => calcularPessoaDaPrevia(contexto, ficha))
  // The total is fixed at a round figure, while the other parts stay as calculated; 22/30 of it is
  // 4400.00.
  const r = { ...ivo!.r, custoTotal: 6000_00 }
  const fechada = montarFolhaFechada({
    competencia: '2026-11',
    fechadaPor: 'Rosa',
    fechadaEm: 'x',
    linhas: [{ ...comoLinha(ivo!), r }],
  })
  const { despesas, totalCentavos } = ponteDaFolha({ fechada })
  const doPosto = (id: string) =>
    somaDe(
      despesas.filter(({ postoId }) => postoId === id),
      ({ valorCentavos }) => valorCentavos,
    )
  expect(totalCentavos).toBe(6000_00)
  // Cada categoria se reparte por si, e arredonda.
  expect(Math.abs(doPosto('antigo') - 4400_00)).toBeLessThanOrEqual(despesas.length)
  // Rounding may move a cent from one post to the other, but both together must still close
  // exactly.
  expect(doPosto('antigo') + doPosto('novo')).toBe(6000_00)
})

test.each<[Partial<Despesa>, number]>([
  [{}, 1],
  [
    { categoriaId: undefined, categoriaLegado: 'Salários', importacao: { origem: 'x', chave: 'x', em: '2026-04-01' } },
    1,
  ],
  [{ categoriaId: undefined, categoriaLegado: 'Aluguel' }, 0],
  [{ origem: ORIGEM_DA_RESCISAO }, 0],
  [{ categoriaId: 'cus-provisoes', usoDaProvisao: true }, 0],
])('a conta %j dobra a folha do mês: %i', (mais, quantas) => {
  // The row is spread last, so its fields win over these, and an explicit undefined clears the
  // category to leave just the legacy one.
  const conta: Despesa = {
    id: 'd',
    status: 'Pendente',
    valorCentavos: 1,
    categoriaId: 'cus-salario',
    dataCompetencia: '2026-03-10',
    ...mais,
  }
  expect(lancamentosManuaisDaFolha({ competencia: '2026-03', despesas: [conta] }).quantas).toBe(quantas)
})

// 20 September 2026 is a Sunday, and the charges paid before it are expected on Friday the 18th.
// Paid on the 25th, that date has passed, so they fall due on the payment day itself.
test.each([
  ['declarada no mês em que se paga', 'pagamento', '2026-09-15', '2026-10-20'],
  ['a corrigir agosto, antes da guia dele', 'retificar', '2026-09-15', '2026-09-18'],
  ['a corrigir agosto, com a guia dele já vencida', 'retificar', '2026-09-25', '2026-09-25'],
] as const)('os encargos de uma complementar %s', (_, opcaoEsocial, pagamentoEm, encargos) => {
  const linhas = [{ funcionarioId: 'ana', brutoCentavos: 500_00, custoCentavos: 680_00 }] as LinhaDaComplementar[]
  const doMes = { id: 'c', numero: 1, competencia: '2026-08', empresaId: 'e1' }
  const complementar = { ...doMes, pagamentoEm, opcaoEsocial, linhas } as FolhaComplementar
  const fechada = { linhas: [{ funcionarioId: 'ana', postoId: 'p' } as LinhaDaFolhaFechada] }
  const contas = contasDaComplementar(complementar, fechada, PADRAO_DOS_COMPROMISSOS)
  // The order matters here: the payment to the people comes first, the charges second.
  expect(contas.map(({ campos }) => campos.dataVencimento)).toEqual([pagamentoEm, encargos])
})
