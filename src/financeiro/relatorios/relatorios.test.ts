/*
 * Checks the average terms, the ABC curve and the third-party statement by feeding small invoices
 * and bills, in cents, to the calculations and comparing results, plus some printed pages and one
 * spreadsheet. The shared period is March 2026 seen from the 20th, so the month is still open when
 * balances are taken. Fixtures are shared between cases and each local `ler` lays a case's filters
 * over MARCO, so a changed default amount or date moves expected numbers in several tests.
 */
import { describe, expect, test } from 'vitest'
import { type Despesa, ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import { marcaDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import { ato, credito, fatura, retendo } from '@/faturamento/central/paraTestes'
import { itemSobre } from '@/faturamento/retencoes/calcularRetencoes'
import { retencoesDosItens } from '@/faturamento/retencoes/contas'
import type { Fatura } from '@/faturamento/tipos'
import { classificarAbc, curvaAbc, type FiltrosDaCurva, type Lado } from './curvaAbc'
import { extratoDeTerceiro } from './extratoDeTerceiro'
import { nomesDosRelatorios } from './nomes'
import { papelDaCurvaAbc } from './papelDaCurvaAbc'
import { papelDoExtratoDeTerceiro } from './papelDoExtratoDeTerceiro'
import { papelDosPrazosMedios } from './papelDosPrazosMedios'
import { planilhaDosPrazos } from './planilhas'
import { prazosMedios } from './prazosMedios'
import type { FiltrosDosPrazos } from './recorteDosPrazos'

/**
 * A client name that is itself markup: a printed page that fails to escape it breaks the tests.
 */
const PERIGOSO = '<img src=x>'
const nomes = nomesDosRelatorios({
  clientes: [{ id: 'a', nome: PERIGOSO }],
  fornecedores: [],
  postos: [],
  centrosCusto: [],
})
const MARCO = { de: '2026-03', ate: '2026-03', hoje: '2026-03-20' }
const recorte = { filtros: [], marca: marcaDoPapelFinanceiro() }

/**
 * `campos` is spread last, so a case can override any default, including the due date of 10 March
 * that the lateness figures rely on.
 */
const conta = (id: string, valorCentavos: number, campos: Partial<Despesa> = {}): Despesa => ({
  id,
  valorCentavos,
  status: 'Pendente',
  categoriaId: 'des-outras',
  fornecedorNome: 'Zé',
  dataCompetencia: '2026-03-01',
  dataVencimento: '2026-03-10',
  ...campos,
})
/**
 * Each tuple holds date, amount received and charges. The amount includes the charges: 10_500 with
 * 500 settles 10_000 of principal.
 */
const recebendo = (...baixas: [em: string, valorCentavos: number, encargosCentavos?: number][]) =>
  ({
    recebimentos: baixas.map(([em, valorCentavos, encargosCentavos = 0]) => ({ em, valorCentavos, encargosCentavos })),
  }) as Partial<Fatura>
const SALARIO = conta('folha', 9_000, { origem: 'folha', categoriaId: 'cus-salario', fornecedorNome: '' })
/**
 * Salaries outside March, there to prove that the payroll notice counts by period and not
 * everything in the list.
 */
const SALARIOS_DE_OUTROS_MESES: Despesa[] = [
  { ...SALARIO, id: 'fevereiro', dataCompetencia: '2026-02-01', status: 'Pago', dataPagamento: '2026-02-27' },
  { ...SALARIO, id: 'abril', dataCompetencia: '2026-04-01', dataVencimento: '2026-05-07' },
]

describe('prazos médios', () => {
  // By the 20th f1 has settled 30_000 + 10_000; the receipt of the 25th is still ahead and stays
  // out. The client of f2 is missing from `nomes`, and the forecast invoice must weigh nothing.
  const faturas = [
    fatura('f1', recebendo(['2026-03-06', 30_000], ['2026-03-18', 10_500, 500], ['2026-03-25', 1_000])),
    fatura('f2', { clienteId: 'sumiu', ...recebendo(['2026-03-15', 100]) }),
    fatura('prevista', { status: 'Prevista', ...recebendo(['2026-03-15', 7]) }),
  ]
  const rateio = ['p1', 'p2'].map(postoId => ({
    postoId,
    categoriaId: 'des-outras',
    centroCustoId: null,
    centavos: 500,
  }))
  // The last bill has the payroll origin but a provision category. It stays out even when payroll
  // is included: 1_000 + 9_000 = 10_000, not 19_000.
  const despesas = [
    conta('d1', 1_000, { rateio, empresaId: 'e1', pagamentos: [{ em: '2026-03-08', valorCentavos: 600 }] }),
    SALARIO,
    { ...SALARIO, id: 'provisao', categoriaId: 'cus-provisoes' },
  ]
  const ler = (filtros: Partial<FiltrosDosPrazos> = {}) =>
    prazosMedios({ filtros: { ...MARCO, ...filtros }, faturas, despesas, contratos: [] }, nomes)

  test('o mês corrente se mede hoje, e o realizado pesa pelo principal', () => {
    const r = ler()
    // Days are open balance / movement × 79, the days from 1 January to 20 March. Receivable:
    // 159_900 / 200_000 × 79 = 63.2, so 63. Payable: 400 / 1_000 × 79 = 31.6, so 32. The cycle is
    // 63 - 32 = 31.
    expect(r.atual).toMatchObject({
      pmr: { abertoCentavos: 159_900, movimentoCentavos: 200_000, diasDoPeriodo: 79, dias: 63 },
      pmp: { abertoCentavos: 400, movimentoCentavos: 1_000, medidoEm: '2026-03-20', dias: 32 },
      cicloDias: 31,
    })
    // Averages are weighted by principal: 30_000 came in 4 days and 10_000 in 16, giving (120_000
    // + 160_000) / 40_000 = 7. Against the due date that is 4 days early and 8 late, hence -1,
    // while the late 10_000 is still reported.
    expect(r.porCliente).toMatchObject([
      { nome: 'Cliente removido', atrasoMedioDias: 5 },
      { principalCentavos: 40_000, lancamentos: 2, prazoMedioDias: 7, atrasoMedioDias: -1, emAtrasoCentavos: 10_000 },
    ])
    expect(r.porFornecedor).toMatchObject([{ chave: 'nome:Zé', nome: 'Zé', lancamentos: 1, prazoMedioDias: 7 }])
    expect(r.avisos[0]).toMatch(/^1 conta\(s\) da folha/)
    expect(planilhaDosPrazos(r).linhas[1]).toMatchObject({ Principal_R$: '400,00', Pago_com_atraso_R$: '100,00' })
    // The `s` flag lets the dot cross line breaks, so the cycle sentence must come before the
    // escaped name.
    expect(papelDosPrazosMedios({ r, ...recorte })).toMatch(/recebe 31 dia\(s\) depois.*&lt;img/s)
  })

  // Payroll leaves 9_400 of 10_000 open, hence 74 days. Post p2 takes half of the bill and half of
  // its payment, 200 / 500, so the term stays at 32. With no movement the term is null, not zero.
  test.each([
    [{ incluirFolha: true }, 10_000, 74],
    [{ postoId: 'p2' }, 500, 32],
    [{ empresaId: 'e2' }, 0, null],
    [{ fornecedor: 'nome:Outro' }, 0, null],
  ])('o recorte %o muda o PMP', (filtros, movimentoCentavos, dias) => {
    expect(ler(filtros).atual?.pmp).toMatchObject({ movimentoCentavos, dias })
  })

  test('de um pedido de vales só conta a parte do posto, também do que já se pagou dele', () => {
    const beneficioPedido = {
      ...{ competencia: '2026-03', beneficio: 'vt', carregarCentavos: 0, taxaCentavos: 0 },
      rateio: ['p1', 'p2'].map(postoId => ({ postoId, centavos: 500 })),
    }
    // The payment is split like the order: p1 owes 500, has paid 300 of the 600, and keeps 200
    // open.
    const vales = conta('vales', 1_000, { beneficioPedido, pagamentos: [{ em: '2026-03-08', valorCentavos: 600 }] })
    const filtros = { ...MARCO, postoId: 'p1' }
    expect(prazosMedios({ filtros, faturas, despesas: [vales], contratos: [] }, nomes).atual?.pmp).toMatchObject({
      movimentoCentavos: 500,
      abertoCentavos: 200,
    })
  })

  test('o aviso da folha não conta a de outros meses', () => {
    const pedido = { filtros: MARCO, faturas, despesas: [SALARIO, ...SALARIOS_DE_OUTROS_MESES], contratos: [] }
    expect(prazosMedios(pedido, nomes).avisos[0]).toMatch(/^1 conta\(s\) da folha/)
  })

  test('o período ao contrário não mede nada', () => {
    const r = ler({ de: '2026-04' })
    expect(r).toMatchObject({ meses: [], atual: null, porCliente: [], porFornecedor: [] })
    expect(r.avisos[0]).toContain('vazio ou ao contrário')
  })
})

describe('curva ABC', () => {
  // An item is classed by where its share starts, not where it ends: 90 of 100 starts at zero and
  // is A although it passes 80, and the next starts at 90 and is B. Negative values stay out of
  // this total and fall in C.
  test.each([
    [[50, 30, 15, 5], 'AABC', 100],
    [[-40, 90, 10], 'ABC', 100],
    [[0, -1], 'CC', 0],
  ])('%o dá %s', (valores, classes, total) => {
    const curva = classificarAbc(
      new Map(valores.map(valor => [`${valor}`, { valor, lancamentos: 1, nome: '' }])),
      80,
      95,
    )
    expect([curva.itens.map(({ classe }) => classe).join(''), curva.total]).toEqual([classes, total])
  })

  const de = (clienteId: string, competencia: string, valorCentavos: number, campos: Partial<Fatura> = {}) =>
    fatura(clienteId + competencia, { clienteId, competencia, valorCentavos, ...campos })
  // March adds up to 900 + 100 - 40 = 960. The 100 withheld from `a` does not reduce revenue, and
  // the credit note of `b` counts in its own month, not in the month of the invoice.
  const faturas = [
    de('a', '2026-02', 10),
    de('a', '2026-03', 900, retendo(100, 900)),
    de('novo', '2026-03', 100),
    de('foi', '2026-02', 50),
    de('b', '2026-02', 940, { notasCredito: [credito('2026-03-05', 40)] }),
    de('prevista', '2026-03', 5_000, { status: 'Prevista' }),
  ]
  const despesas = [conta('d1', 300), conta('d2', 101, { categoriaId: 'des-juridico' }), SALARIO]
  despesas.push(...SALARIOS_DE_OUTROS_MESES)
  const ler = (lado: Lado, filtros: Partial<FiltrosDaCurva> = {}) =>
    curvaAbc(
      { lado, filtros: { ...MARCO, regime: 'competencia', ...filtros }, faturas, despesas, contratos: [] },
      nomes,
    )

  test('soma a receita líquida e compara com o período anterior', () => {
    const c = ler('clientes')
    // In February `b` holds about 94%, `foi` starts there as B and `a` starts near 99% as C. So
    // `a` climbs from C to A and `b` drops from A to C, with zero entries because a credit note is
    // not one.
    expect(c.itens.map(({ chave, classe, mudanca, lancamentos }) => [chave, classe, mudanca, lancamentos])).toEqual([
      ['a', 'A', 'subiu', 1],
      ['novo', 'B', 'novo', 1],
      ['b', 'C', 'caiu', 0],
    ])
    expect(c).toMatchObject({ totalCentavos: 960, sairam: [{ chave: 'foi', valorCentavos: 50, classe: 'B' }] })
    // A B limit below the A limit is raised to it, 80, which leaves class B empty and sends the
    // other two clients to C.
    expect(ler('clientes', { limiteB: 10 })).toMatchObject({ limiteB: 80, porClasse: [{}, { itens: 0 }, { itens: 2 }] })
    expect(papelDaCurvaAbc({ c, ...recorte })).toMatch(/1 cliente · 90,0%.*&lt;img.*não aparecem neste \(1\)/s)
  })

  test('o aviso da folha conta só o que entraria na curva', () => {
    expect(ler('fornecedores').avisos.join('\n')).toMatch(/^1 lançamento\(s\) da folha/m)
    // Salaries could not pass this category filter anyway, so offering to include the payroll
    // would mislead.
    expect(ler('fornecedores', { categoriaId: 'des-juridico' }).avisos.join()).not.toContain('incluir a folha')
  })

  test('com a folha entram também as diárias dos eventos, que a DRE conta', () => {
    // The origin is not payroll, but this salary expense still follows the payroll switch: listed
    // with it, replaced by a notice without it.
    const diaria = conta('diaria', 200, {
      origem: ORIGEM_DOS_EVENTOS,
      categoriaId: 'cus-salario',
      fornecedorNome: 'Bia',
    })
    const curva = (incluirFolha: boolean) =>
      curvaAbc(
        {
          lado: 'fornecedores',
          filtros: { ...MARCO, regime: 'competencia', incluirFolha },
          faturas,
          despesas: [diaria],
          contratos: [],
        },
        nomes,
      )
    expect(curva(true).itens).toMatchObject([{ nome: 'Bia', valorCentavos: 200 }])
    expect(curva(false)).toMatchObject({
      itens: [],
      avisos: [expect.stringMatching(/^1 lançamento/), expect.anything()],
    })
  })

  // The average ticket is rounded: 401 / 2 = 200.5 becomes 201. On a cash basis the list is empty
  // because none of these bills was paid in March.
  test.each([
    [{}, [['Zé', 401, 201]]],
    [{ categoriaId: 'des-juridico' }, [['Zé', 101, 101]]],
    [{ regime: 'caixa' as const }, []],
    [{ incluirFolha: true, categoriaId: 'cus-salario' }, [['Sem fornecedor', 9_000, 9_000]]],
  ])('fornecedores com %o', (filtros, itens) => {
    expect(ler('fornecedores', filtros).itens.map(um => [um.nome, um.valorCentavos, um.ticketMedioCentavos])).toEqual(
      itens,
    )
  })
})

describe('extrato', () => {
  const pedido = { filtros: MARCO, faturas: [], despesas: [], contratos: [] }
  const resumir = ({ linhas }: ReturnType<typeof extratoDeTerceiro>) =>
    linhas.map(linha => [linha.data.slice(8), linha.descricao, linha.saldoCentavos])

  test('o do cliente vai do saldo anterior ao que está em aberto', () => {
    const antiga = { competencia: '2026-01', dataEmissao: '2026-02-02' }
    // The two older invoices form the opening balance, 700 + 50, and are closed within March. The
    // last three must leave no line: never issued, only forecast, or owned by another client.
    const faturas = [
      fatura('f1', {
        ...retendo(10_000),
        ...recebendo(['2026-03-12', 20_300, 300]),
        notasCredito: [credito('2026-03-14', 5_000)],
      }),
      fatura('cancelada', { ...antiga, valorCentavos: 700, status: 'Cancelada', cancelamento: ato('2026-03-05') }),
      fatura('importada', { ...antiga, valorCentavos: 50, status: 'Paga', dataPagamento: '2026-03-06' }),
      fatura('nunca-emitida', { dataEmissao: undefined, status: 'Cancelada', canceladaEm: '2026-03-09' }),
      fatura('prevista', { status: 'Prevista' }),
      fatura('de-outro', { clienteId: 'b' }),
    ]
    const x = extratoDeTerceiro('cliente', 'a', { ...pedido, faturas })
    // From 750, the invoice adds 100_000 - 10_000 withheld; then 700, 50, 20_000 and 5_000 come
    // off. The 300 of charges is reported apart and does not reduce the debt.
    expect(resumir(x)).toEqual([
      ['02', 'ref. 02/2026', 90_750],
      ['05', 'Cancelamento', 90_050],
      ['06', 'Quitação do saldo', 90_000],
      ['12', 'Recebimento', 70_000],
      ['14', 'Nota de crédito (engano)', 65_000],
    ])
    expect(x).toMatchObject({
      saldoAnteriorCentavos: 750,
      saldoFinalCentavos: 65_000,
      vencidoCentavos: 65_000,
      resumo: { lancadoCentavos: 90_000, baixadoCentavos: 20_000, encargosCentavos: 300 },
      emAberto: [{ diasDeAtraso: 10, saldoCentavos: 65_000 }],
    })
    expect(papelDoExtratoDeTerceiro({ x, nome: PERIGOSO, ...recorte })).not.toContain(PERIGOSO)
  })

  test('quem ainda não atestou não está atrasado', () => {
    // The due date here is only an estimate that waits for the client's acceptance, so its passing
    // does not make the invoice overdue.
    const vencimentoPor = { condicao: { tipo: 'apos-atesto' }, regra: '30 dias após o atesto', estimado: true }
    const x = extratoDeTerceiro('cliente', 'a', { ...pedido, faturas: [fatura('f', { vencimentoPor })] })
    expect(x).toMatchObject({ vencidoCentavos: 0, emAberto: [{ vencido: false }] })
    expect(papelDoExtratoDeTerceiro({ x, nome: 'Sol', ...recorte })).toContain('30 dias após o atesto')
  })

  test('o que se passou a dever com a retenção do ano novo está no lançamento e no saldo', () => {
    // Withholding 4.65% would take 93.00 and leave 1,907.00. Seen from January 2027 only 20.00 is
    // still withheld, and the statement line and the open balance must both say 1,980.00.
    const pcc = itemSobre('pcc', 'PIS/COFINS/CSLL (4,65%)', 2_000_00, 4.65)
    const nota = { valorCentavos: 2_000_00, retencoes: retencoesDosItens(2_000_00, [pcc]) }
    const faturas = [fatura('f', { ...nota, dataEmissao: '2026-12-01', dataVencimento: '2026-12-10' })]
    const filtros = { de: '2026-12', ate: '2027-01', hoje: '2027-01-06' }
    expect(extratoDeTerceiro('cliente', 'a', { ...pedido, filtros, faturas })).toMatchObject({
      linhas: [{ saldoCentavos: 1_980_00 }],
      emAberto: [{ saldoCentavos: 1_980_00 }],
    })
  })

  test('o adiantamento ao fornecedor abate no dia em que a conta nasce', () => {
    // The advance predates the bill, so it is posted on the bill's own day with the real date kept
    // in the text: 1_000 - 400 = 600.
    const despesas = [conta('d', 1_000, { descricao: 'Botas', pagamentos: [{ em: '2026-02-20', valorCentavos: 400 }] })]
    expect(resumir(extratoDeTerceiro('fornecedor', 'nome:Zé', { ...pedido, despesas }))).toEqual([
      ['01', 'Botas', 1_000],
      ['01', 'Pagamento em 20/02/2026', 600],
    ])
  })
})
