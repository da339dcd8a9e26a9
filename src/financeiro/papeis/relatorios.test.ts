/*
 * Checks the printed finance reports by their visible text. Most tests build a few small expenses,
 * render one report to HTML, flatten it with `lido` and match the words and figures in the order
 * they are read. The sums are small enough to redo by hand, so a changed total points at the rule
 * that moved. Since the patterns depend on order, moving a column or a section breaks them even
 * when the values are right.
 */
import { expect, test } from 'vitest'
import { mesesEntre, somarDias } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import { marcaDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Permissoes } from '@/sessao/tipos'
import { montarDfc } from '../demonstrativos/resumos/montarDfc'
import { montarDre } from '../demonstrativos/resumos/montarDre'
import { destinoPorExtenso } from '../pagar/destinos'
import type { ProjecaoDeCaixa } from '../projecao/projetarCaixa'
import { nomesDasPartes } from './nomesDasPartes'
import { papelComprovanteDePagamento } from './papelComprovanteDePagamento'
import { papelContasAPagar } from './papelContasAPagar'
import { papelDemonstrativoGerencial } from './papelDemonstrativoGerencial'
import { papelDespesasPorCentroDeCusto } from './papelDespesasPorCentroDeCusto'
import { papelDfc } from './papelDfc'
import { papelDre } from './papelDre'
import { papelFluxoDeCaixa } from './papelFluxoDeCaixa'
import { papelMargemPorCliente } from './papelMargemPorCliente'
import { apoioDoResultado, papelResumoExecutivo } from './papelResumoExecutivo'
import { recorteDaEmpresa } from './recorteDaEmpresa'

/**
 * Spread into most of the calls below; the empty filter list keeps scope text out of the matched
 * output.
 */
const recorte = { marca: marcaDoPapelFinanceiro({ nome: 'Vigia Ltda' }), filtros: [] }
const nomes = { nomeDaCategoria: (d: Despesa) => d.categoriaId ?? '', nomeDoPosto: (d: Despesa) => d.postoId ?? '' }
/**
 * Takes whole reais and builds the id from them, so two expenses of the same amount in one test
 * would share an id.
 */
const conta = (reais: number, campos: Partial<Despesa> = {}): Despesa => ({
  id: `d${reais}`,
  status: 'Pendente',
  valorCentavos: reais * 100,
  dataCompetencia: '2026-03-01',
  ...campos,
})
/**
 * Amount 100, interest 10, paid 110: the three differ, so a report that picks the wrong one shows
 * it. The supplier name is markup on purpose, to prove that it gets escaped.
 */
const PAGA = conta(100, {
  status: 'Pago',
  fornecedorNome: '<img src=x>',
  postoId: 'Doca',
  dataPagamento: '2026-03-20',
  valorPagoCentavos: 11_000,
  jurosCentavos: 1_000,
})
/**
 * Tags, the currency sign and `,00` become spaces, and runs of blanks become one. Entities stay
 * encoded, which is why some tests look for `&amp;`. A minus sign may end up apart from its
 * number, hence the `-\s?` in the patterns.
 */
const lido = (html: string) => html.replace(/<[^>]+>|R\$|,00/g, ' ').replace(/\s+/g, ' ')

// A limit by company is told by naming the companies, while a limit by post adds the closing
// remark even when a company was chosen. The comparison is exact, so the rows without the remark
// also prove its absence.
test.each<[Permissoes, string, string]>([
  [{}, '', 'Todas as empresas do grupo'],
  [{}, 'sul', 'Empresa: Sul'],
  [{ empresasPermitidas: ['norte', 'sul'] }, '', 'Só estas empresas: Norte, Sul'],
  [{ postosPermitidos: ['p'] }, 'sul', 'Empresa: Sul (quem tirou o relatório só vê alguns clientes ou postos)'],
])('com as permissões %j e a empresa "%s", o papel diz "%s"', (permissoes, empresaId, texto) => {
  const empresas = [
    { id: 'norte', nome: 'Norte' },
    { id: 'sul', nome: 'Sul' },
  ]
  expect(recorteDaEmpresa({ role: 'Financeiro', permissoes } as Ator, empresaId, empresas)).toBe(texto)
})

test('a cancelada entra no total da lista, mas não no aberto nem no pago', () => {
  const html = papelContasAPagar({
    ...recorte,
    ...nomes,
    despesas: [PAGA, conta(20), conta(3, { status: 'Cancelada' })],
  })
  // 110 paid + 20 open + 3 cancelled = 133; the cancelled one counts as the third entry but goes
  // into neither of the two partial sums.
  expect(lido(html)).toMatch(/Lançamentos 3 Em aberto 20 1 lançamento\(s\) Pago 110 .* Total do recorte 133/)
  expect(html).not.toContain('<img src=x>')
})

test('cada parte de um rateio vai ao seu centro, que mostra as cinco maiores categorias', () => {
  // The parts are worth 1 to 7 reais, 28 in all, and none has a post, so they all land in the
  // group without a cost centre.
  const rateio = [1, 2, 3, 4, 5, 6, 7].map(n => ({
    categoriaId: `c${n}`,
    postoId: null,
    centroCustoId: null,
    centavos: n * 100,
  }))
  // The total is 28 + 110 = 138 and the cancelled 9 stays out. The count of 8 is seven parts plus
  // the paid expense, not the number of expenses.
  const despesas = [conta(28, { rateio }), conta(9, { status: 'Cancelada' }), PAGA]
  // Shares of categories are taken within their centre: c7 is 7 / 28 = 25,0%. Only c7 to c3 are
  // listed, and c1 + c2 = 3 are folded into the line of the others. Shares of centres use the
  // grand total: 110 / 138 = 79,7%.
  expect(lido(papelDespesasPorCentroDeCusto({ ...recorte, ...nomes, despesas }))).toMatch(
    /138 8 lançamento\(s\).* Doca 1 0 110 110 79,7% Sem categoria 110 100,0% Sem centro de custo 7 28 0 28 20,3% c7 7 25,0% .* c3 3 10,7% outras 2 categoria\(s\) 3 10,7% Total 28 110 138/,
  )
})

test('os vales de um pedido vão aos postos dele, também depois de pagos com juros', () => {
  // The `sem-posto` mark must reach the callbacks as an empty post, so that its part is named like
  // any other cost without one.
  const rateio = [
    { postoId: 'Doca', centavos: 60_00 },
    { postoId: 'Torre', centavos: 30_00 },
    { postoId: 'sem-posto', centavos: 10_00 },
  ]
  const beneficioPedido = { competencia: '2026-03', beneficio: 'vt', carregarCentavos: 0, taxaCentavos: 0, rateio }
  const vales = conta(100, { beneficioPedido })
  expect(nomesDasPartes(vales, ({ postoId }) => postoId || 'Estrutura')).toBe('Doca, Torre, Estrutura')
  const papel = (campos: Partial<Despesa>) =>
    lido(papelDespesasPorCentroDeCusto({ ...recorte, ...nomes, despesas: [{ ...vales, ...campos }] }))
  expect(papel({})).toMatch(/ Doca 1 60 0 60 60,0% .* Torre 1 30 0 30 .* Sem centro de custo 1 10 0 10 /)
  // Paying 110 for a 100 order spreads the interest in the same proportion: 60, 30 and 10 become
  // 66, 33 and 11, and move from the open column to the paid one.
  expect(papel({ status: 'Pago', dataPagamento: '2026-03-20', valorPagoCentavos: 110_00 })).toMatch(
    / Doca 1 0 66 66 60,0% .* Torre 1 0 33 33 .* Sem centro de custo 1 0 11 11 /,
  )
})

// A post id whose record was not found still means that the cost had a post, so it must read
// differently from an expense with no post at all.
test('o comprovante não põe na estrutura o que é de um posto que não se leu', () => {
  const destinos = [destinoPorExtenso({ postoId: 'p' }, undefined), destinoPorExtenso({}, undefined)]
  expect(destinos).toEqual(['Posto removido', 'Estrutura'])
})

test('o comprovante mostra os juros, e zero pago é zero', () => {
  const papel = (despesa: Despesa) => lido(papelComprovanteDePagamento({ ...recorte, despesa }))
  expect(papel(PAGA)).toContain('Valor da despesa 100 Juros 10 Total pago 110')
  // A full discount of 5 leaves 0 paid. Zero is a real amount here, and falling back to the
  // launched value would print 5.
  expect(papel(conta(5, { status: 'Pago', valorPagoCentavos: 0, descontoCentavos: 500 }))).toMatch(
    /Desconto -\s?5 Total pago 0/,
  )
})

test('o prejuízo sai negativo, e as linhas da DRE somam o resultado', () => {
  // With no invoices the result is just the costs: 100 of expense plus 10 of interest, shown on a
  // line of its own, gives -110.
  const dre = montarDre({ faturas: [], despesas: [PAGA], de: '2026-03', ate: '2026-03' })
  const papel = lido(papelDre({ ...recorte, dre, nomeDoPosto: id => id }))
  expect(papel).toMatch(/Total de despesas 100 \(−\) Despesas financeiras 10 \(=\) RESULTADO DO PERÍODO -\s?110/)
  expect(papel).toMatch(/Doca .* Estrutura \(sem centro de custo\)/)
})

test('os meses que não cabem na largura da folha continuam noutra tabela', () => {
  // Twelve months split into two tables of six. The payment of 110 falls in March, so it is the
  // third figure of the first table.
  const dfc = montarDfc({ meses: mesesEntre('2026-01', '2026-12'), faturas: [], despesas: [PAGA], hoje: '2026-12-31' })
  expect(lido(papelDfc({ ...recorte, dfc }))).toMatch(
    /06\/2026 \(\+\) Recebido.* operacionais 0 0 110 0 0 0 .* 07\/2026 .* 12\/2026 \(\+\) Recebido/,
  )
})

test('a projeção imprime 45 dias com movimento e diz de quantos', () => {
  // `i % 61 && 100` gives 0 on the first and last of the 62 days and 100 on the rest, leaving 60
  // days with movement.
  const pontos = Array.from({ length: 62 }, (_, i) => ({
    data: somarDias('2026-03-01', i),
    entradasCentavos: i % 61 && 100,
    saidasCentavos: 0,
    saldoCentavos: 0,
  }))
  const projecao = { pontos, diaDoAperto: null, menorSaldoCentavos: 0 } as ProjecaoDeCaixa
  const graves = ['Sem saldo conhecido, e por isso fora do saldo de hoje: Itaú & Cia.']
  const papel = lido(papelFluxoDeCaixa({ ...recorte, projecao, mesesDosContratos: [], graves }))
  expect(papel).toContain('fora do saldo de hoje: Itaú &amp; Cia.')
  expect(papel).toContain('01/03/2026 a 01/05/2026')
  // The first day has no movement, so the 45th printed day is index 45, 15/04. The period above
  // still covers all 62 days, up to 01/05.
  expect(papel).toMatch(/Menor saldo .* 15\/04\/2026 1 — 0 Mostrando os primeiros 45 dias com movimento \(de 60\)/)
})

test('o resumo executivo diz de que empresas é, o que falta no resultado e o que ficou fora da conta do caixa', () => {
  const caixa = { disponivelCentavos: 0, horizonteDias: 30, diaDoAperto: null, faltaNoApertoCentavos: 0 }
  const papel = papelResumoExecutivo({
    mes: '2026-10',
    resultado: {
      resultadoCentavos: 266_127_25,
      margemPct: 23.8,
      depoisDosTributosCentavos: 131_993_21,
      geracaoOperacionalCentavos: 0,
    },
    seisMeses: [],
    caixa: { ...caixa, menorSaldoCentavos: 900, menorSaldoEm: null, ressalvas: ['Folha de 10/2026 (A & B)'] },
    carteira: { totalAbertoCentavos: 0, vencidoCentavos: 0, maioresDevedores: [] },
    orcamento: null,
    filtros: ['Todas as empresas do grupo'],
    ressalvas: ['Sem folha lançada em 10/2026.'],
    marca: recorte.marca,
  })
  expect(lido(papel)).toContain(
    'Resultado de 10/26 266.127,25 margem de 23,8%, antes dos tributos · depois, 131.993,21 (estimado)',
  )
  // The order matters: company scope, warnings about the result, the sentence about cash, and the
  // cash warnings before the revenue section.
  expect(lido(papel)).toMatch(
    / Todas as empresas do grupo Sem folha lançada em 10\/2026\. Caixa aguenta os próximos 30 dias\. .* Folha de 10\/2026 \(A &amp; B\) Receita/,
  )
})

// A null value after taxes means there is no second figure to compare with, so the text stops at
// the margin.
test('o resultado de que já saíram os tributos não se diz "antes" deles', () => {
  const resultado = { resultadoCentavos: 10_00, margemPct: 7.7, geracaoOperacionalCentavos: 0 }
  expect(apoioDoResultado({ ...resultado, depoisDosTributosCentavos: null })).toBe('margem de 7,7%')
})

test('a margem dos clientes diz que a folha ainda falta no custo deles', () => {
  const papel = papelMargemPorCliente({
    ...recorte,
    linhas: [],
    estruturaCentavos: 0,
    semFolha: 'Sem folha lançada em 10/2026.',
    avisos: ['Outro.'],
  })
  // The payroll warning comes before the other ones, all joined in a single sentence.
  expect(lido(papel)).toContain('Leia antes do número: Sem folha lançada em 10/2026. · Outro.')
})

test('o período do demonstrativo diz-se uma vez, e sem a coluna da comparação', () => {
  // Only the column not marked as comparison gives the period under the title; the next word has
  // to be the scope heading.
  const colunas = [
    { id: 'ano', rotulo: '01/01/2026 a 30/11/2026' },
    { id: 'comparacao', rotulo: 'Ano anterior', comparacao: true },
  ]
  const papel = papelDemonstrativoGerencial({
    ...recorte,
    demonstrativo: { colunas, avisos: [] },
    linhas: [],
    mostrar: { av: false, ah: false, orcado: false },
    titulo: 'DRE gerencial',
    relatorio: 'dre-gerencial',
  })
  expect(lido(papel)).toContain(' DRE gerencial 01/01/2026 a 30/11/2026 Recorte')
})
