/*
 * Checks how incoming bank lines are matched to what customers owe, mostly through the same path
 * that builds the lines on screen. Small factories make invoices, and naLista turns them and a few
 * raw lines into screen lines with their suggestions and messages. The first tables separate what
 * may be accepted in a batch from what must wait for a person, and money from customers from
 * loans, investments and refunds. The later ones cover partial, joint, late and withheld payments,
 * where the message and the preselected invoices matter. The last two guard the exact sum of late
 * charges and the risk of chance combinations.
 */
import { expect, test } from 'vitest'
import type { Cliente } from '@/cadastro/tipos'
import { retencoesDosItens } from '@/faturamento/retencoes/contas'
import type { Fatura, ItemDeRetencao } from '@/faturamento/tipos'
import type { ContaFinanceira } from '../../contas/tipos'
import { porDocumento, quemSeConhece } from '../linhas/donoDoDocumento'
import { loteDeAceite } from '../linhas/lote'
import { montarLinhasNaTela } from '../linhas/montarLinhasNaTela'
import { baixaDoPar } from './baixaDoPar'
import { titulosParaCombinar } from './combinacoes'
import { combinacoesDaLinha } from './dividaDeQuemPagou'
import { novaLinhaDoExtrato } from './linha'
import { umaFatura } from './titulo'

/**
 * The set is built for confusion: two names share their first word, one contains "Banco" and
 * another "Resgate", words that bank memos also use. 'bosque' is billed through 'aurora', so a
 * payment from the second may settle an invoice of the first.
 */
const CLIENTES = [
  { id: 'solar', nome: 'Condomínio Edifício Solar', cnpj: '11.222.333/0001-81' },
  { id: 'parque', nome: 'Condomínio Parque', cnpj: '11.444.777/0001-61' },
  { id: 'sangue', nome: 'Banco de Sangue' },
  { id: 'bosque', nome: 'Bosque Hotéis', cobranca: { pagadorClienteId: 'aurora' } },
  { id: 'aurora', nome: 'Aurora Participações' },
  { id: 'resgate', nome: 'Resgate Ambulâncias' },
] as Cliente[]
const FORNECEDOR = { id: 'f', nome: 'Papelaria Central', cnpj: '45.997.418/0001-53' }
const DE_SOLAR = 'PIX RECEBIDO 11222333000181'

/**
 * The number doubles as the id, so the expected values below can be read either way. Fields in
 * mais come last and win.
 */
const fatura = (numero: string, dono: string, valorCentavos: number, vence: string, mais: Partial<Fatura> = {}) =>
  ({ id: numero, numero, clienteId: dono, status: 'Emitida', valorCentavos, dataVencimento: vence, ...mais }) as Fatura
/**
 * The spread comes first, so that status and number are replaced: a forecast has no invoice number
 * yet.
 */
const prevista = (...como: Parameters<typeof fatura>) => ({ ...fatura(...como), status: 'Prevista', numero: undefined })
/** Recebida por outra linha deste extrato. */
const recebida = (numero: string, dono: string, valorCentavos: number, em: string): Fatura => {
  // A single title with the whole amount as its share, so the stamp reads as a line that paid this
  // invoice and nothing else. Its fitid 'antes' cannot clash with the numeric ones naLista gives.
  const rateio = { titulos: 1, totalCentavos: valorCentavos, parteCentavos: valorCentavos }
  const baixa = { dataPagamento: em, recebimentos: [{ em, valorCentavos }] }
  return fatura(numero, dono, valorCentavos, em, {
    ...{ ...baixa, status: 'Paga', conciliacao: { fitid: 'antes', em, memo: '', rateio } },
  })
}

/**
 * The period is the day of the first line alone. The account belongs to company 'e1', which is
 * what makes invoice 84 win over 71 in the case with two companies. Nothing starts out resolved,
 * and there are no expenses, so the result comes from the invoices, the customers and the one
 * supplier.
 */
function naLista(faturas: readonly unknown[], linhas: readonly [data: string, valorCentavos: number, memo: string][]) {
  const { linhas: lidas } = montarLinhasNaTela({
    linhas: linhas.map(([data, valorCentavos, memo], i) =>
      novaLinhaDoExtrato({ fitid: `${i}`, data, valorCentavos, memo, tipo: '' }),
    ),
    ...{ faturas: faturas as Fatura[], despesas: [], de: linhas[0]![0], ate: linhas[0]![0] },
    ...{ contaId: 'banco', contas: [{ id: 'banco', apelido: 'Movimento', empresaId: 'e1' }] as ContaFinanceira[] },
    ...{ resolvidas: new Map(), funcionarios: new Map(), categorias: new Map(), clientes: CLIENTES, contratos: [] },
    cadastrados: porDocumento([...quemSeConhece(CLIENTES, [FORNECEDOR]).values()].flat()),
    nomesDeClientes: new Map(CLIENTES.map(({ id, nome }) => [id, nome])),
  })
  return lidas
}

/**
 * 71 and 84 differ only in number and due date, to test which one is chosen. With 92, either of
 * them adds up to 65,000.00, the sum used in the joint payments.
 */
const A_71 = fatura('71', 'solar', 40_000_00, '2027-01-10')
const A_84 = fatura('84', 'solar', 40_000_00, '2027-02-10')
const A_92 = fatura('92', 'solar', 25_000_00, '2027-02-10')

// Each row gives the invoices, one line and the id accepted, or null. The fine and interest row is
// exact: 25,000.00 paid 20 days late owes 2%, 500.00, plus 1% a month pro rata, 166.67, hence
// 25,666.67. Two rows look alike but differ in the due date: after 71 was received, an equal
// payment on 3 February, before 84 falls due, may be a repeat and gives null, while one on 12
// February, after it, goes to 84.
test.each<[string, unknown[], [string, number, string], string | null]>([
  ['quem paga com três semanas de atraso', [A_84, A_71], ['2027-02-05', 40_000_00, DE_SOLAR], '71'],
  ['há meses', [fatura('60', 'solar', 40_000_00, '2026-09-10')], ['2027-02-05', 40_000_00, DE_SOLAR], '60'],
  ['só pelo nome cortado', [A_71], ['2027-02-05', 40_000_00, 'RECEB PIX CONDOMINIO E 05/02'], '71'],
  [
    'pelo nome, o que outro também deve',
    [A_71, fatura('3', 'aurora', 40_000_00, '2027-02-05')],
    ['2027-02-05', 40_000_00, 'TED CONDOMINIO EDIFICIO SOLAR'],
    '71',
  ],
  ['sem dizer quem é', [A_71], ['2027-02-05', 40_000_00, 'PIX RECEBIDO'], '71'],
  ['sem dizer quem é, uma fatura de há meses', [A_71], ['2027-04-05', 40_000_00, 'PIX RECEBIDO'], null],
  ['com a multa e os juros', [A_92], ['2027-03-02', 25_666_67, DE_SOLAR], '92'],
  ['com os juros de sexta, na segunda', [A_92], ['2027-03-04', 25_666_67, DE_SOLAR], '92'],
  [
    'por outro cliente',
    [fatura('35', 'bosque', 35_600_00, '2027-01-10')],
    ['2027-02-05', 35_600_00, 'TED AURORA P'],
    '35',
  ],
  [
    'a uma das duas empresas que o servem',
    [
      { ...A_71, empresaId: 'e2' },
      { ...A_84, empresaId: 'e1' },
    ],
    ['2027-02-05', 40_000_00, DE_SOLAR],
    '84',
  ],
  [
    'o mesmo que uma cobrança agrupada',
    [
      A_71,
      ...['7', '8'].map(id =>
        fatura(id, 'solar', 20_000_00, '2027-02-10', {
          agrupamento: { id: 'c', numero: 'CB1', pagadorClienteId: 'solar' },
        }),
      ),
    ],
    ['2027-02-05', 40_000_00, DE_SOLAR],
    null,
  ],
  [
    'um cliente que se chama como o que se resgata',
    [fatura('4', 'resgate', 40_000_00, '2027-01-10')],
    ['2027-01-10', 40_000_00, 'CREDITO RESGATE AMBULANCIAS'],
    '4',
  ],
  [
    'o mês que ainda não se emitiu',
    [prevista('9', 'solar', 40_000_00, '2027-02-10')],
    ['2027-02-01', 40_000_00, DE_SOLAR],
    null,
  ],
  ['o que deve outro cliente', [A_71], ['2027-01-10', 40_000_00, 'PIX RECEBIDO 11444777000161'], null],
  ['o que deve outro, de nome parecido', [A_71], ['2027-01-10', 40_000_00, 'TED CONDOMINIO PARQUE'], null],
  ['um fornecedor', [A_71], ['2027-01-10', 40_000_00, 'PIX RECEBIDO 45997418000153'], null],
  ['outra vez', [recebida('71', 'solar', 40_000_00, '2027-02-01'), A_84], ['2027-02-03', 40_000_00, DE_SOLAR], null],
  [
    'a outra metade, antes de vencer',
    [{ ...recebida('84', 'solar', 20_000_00, '2027-02-05'), ...A_84, dataPagamento: undefined }],
    ['2027-02-09', 20_000_00, DE_SOLAR],
    '84',
  ],
  [
    'a do outro contrato, que vence no mesmo dia',
    [{ ...recebida('83', 'solar', 40_000_00, '2027-02-08'), dataVencimento: A_84.dataVencimento }, A_84],
    ['2027-02-08', 40_000_00, DE_SOLAR],
    '84',
  ],
  [
    'a segunda que deve',
    [recebida('71', 'solar', 40_000_00, '2027-02-10'), A_84],
    ['2027-02-12', 40_000_00, DE_SOLAR],
    '84',
  ],
])('em lote aceita-se só o que se sabe quem deve: %s', (_, faturas, linha, esperada) => {
  const [lida] = naLista(faturas, [linha])
  // A line left out of the batch has no item, and the fallback turns that into null.
  expect(loteDeAceite([lida!]).itens[0]?.sugestaoUnica?.id ?? null).toBe(esperada)
})

test.each([
  'CRED EMPRESTIMO CAPITAL GIRO',
  'RESGATE CDB DI',
  'RES APLIC AUT MAIS',
  'REND PAGO APLIC',
  'RESTITUICAO RFB',
])('"%s" não é de cliente nenhum, ainda que um deva este valor, ou já o tenha pagado', memo => {
  const valor = 40_000_00
  const aMao = { dataPagamento: '2027-01-08', recebimentos: [{ em: '2027-01-08', valorCentavos: valor }] }
  // Paid by hand two days before the line and for the same amount, so it would tempt both the
  // search for a receipt to confirm and the warning about a double payment. A_71, due on the very
  // day, tempts the search for candidates.
  const paga = fatura('70', 'parque', valor, '2027-01-08', { ...aMao, status: 'Paga' })
  const [lida] = naLista([A_71, paga], [['2027-01-10', valor, memo]])
  expect([lida!.candidatos, lida!.aConfirmar, lida!.recados]).toEqual([[], [], []])
  // Nem a soma do que alguém deve.
  const cadastrados = quemSeConhece(CLIENTES, [FORNECEDOR])
  // 84 and 92 add up to 65,000.00. The plain memo is the control: it must find that one
  // combination, which proves the zero comes from the wording and not from the amounts.
  const somadas = [memo, 'PIX RECEBIDO'].map(texto => {
    const transacao = novaLinhaDoExtrato({
      fitid: '1',
      data: '2027-01-10',
      valorCentavos: 65_000_00,
      memo: texto,
      tipo: '',
    })
    const titulos = titulosParaCombinar({ transacao, faturas: [A_84, A_92] as Fatura[], despesas: [] })
    return combinacoesDaLinha(transacao, titulos, { cadastrados }).combinacoes.length
  })
  expect(somadas).toEqual([0, 1])
})

// Words such as "investimentos" also occur in the names of payers, so they must not discard the
// line by themselves. The third memo even carries the supplier's document and still keeps its
// candidate.
test.each([
  'TED RECEBIDA ALFA INVESTIMENTOS',
  'SISPAG FORNECEDORES ALFA INVESTIMENTOS',
  'CREDITO ALFA INVESTIMENTOS 45997418000153',
  'OB 2026OB00123 SEC MUN FINANC',
])('"%s" é de alguém que paga, ainda que o cadastro não o conheça', memo =>
  expect(naLista([A_71], [['2027-01-10', 40_000_00, memo]])[0]!.candidatos).toHaveLength(1),
)

test('de duas linhas iguais e duas faturas iguais do mesmo cliente, a primeira leva a mais antiga', () => {
  const [dia, valor]: [string, number] = ['2027-02-10', 40_000_00]
  const duas: [string, number, string][] = [
    [dia, valor, DE_SOLAR],
    [dia, valor, `${DE_SOLAR} 2`],
  ]
  // The invoices go in with the newest first, so getting 71 shows that the due date decides and
  // not the order of the list. The second line gets no single suggestion, and an equal invoice of
  // another customer changes neither result.
  const unicas = (faturas: Fatura[]) => naLista(faturas, duas).map(um => um.sugestaoUnica?.id)
  expect(unicas([A_84, A_71])).toEqual(['71', undefined])
  expect(unicas([A_84, A_71, fatura('9', 'parque', valor, dia)])).toEqual(['71', undefined])
})

test.each<[string, Fatura[], number, string, RegExp | null, string[]]>([
  [
    'metade',
    [A_92],
    12_500_00,
    DE_SOLAR,
    /^O cliente deve R\$.25\.000,00 da fatura 92, com vencimento em 10\/02/,
    ['92'],
  ],
  [
    'metade, com a de outro quase igual',
    [A_92, fatura('3', 'parque', 12_510_00, '2027-02-05')],
    12_500_00,
    DE_SOLAR,
    /da fatura 92,/,
    ['92'],
  ],
  [
    'as duas de uma vez',
    [A_71, A_92],
    65_000_00,
    DE_SOLAR,
    /^O cliente deve as faturas 71 e 92, que juntas/,
    ['71', '92'],
  ],
  [
    'as duas do mês, que somam o mesmo que ele pagou há pouco',
    [A_71, fatura('72', 'solar', 25_000_00, '2027-02-01'), recebida('50', 'solar', 65_000_00, '2027-01-28')],
    65_000_00,
    DE_SOLAR,
    /^O cliente deve as faturas 71 e 72/,
    ['71', '72'],
  ],
  [
    'as duas, sem dizer quem é',
    [A_71, A_92],
    65_000_00,
    'PIX',
    /^Pode ser de Condomínio Edifício Solar\. O/,
    ['71', '92'],
  ],
  [
    'a sua e a de quem paga por ela',
    [fatura('1', 'aurora', 1_000_00, '2027-02-05'), fatura('2', 'bosque', 2_000_00, '2027-02-05')],
    3_000_00,
    'TED AURORA PARTICIPACOES',
    /as faturas 1 e 2,/,
    ['1', '2'],
  ],
  [
    'com uma retenção que a fatura não dizia',
    [A_92],
    22_250_00,
    DE_SOLAR,
    /^É a fatura 92 com outra retenção: R\$.2\.750,00, 11% do bruto\. Se o cliente reteve assim, informe-o em "Retenções do cliente" e case a linha\.$/,
    [],
  ],
  [
    'sem se saber quem, como quem retém',
    [A_92],
    22_250_00,
    'DEPOSITO EM CHEQUE',
    /^Pode ser a fatura 92 com outra retenção/,
    [],
  ],
  [
    'sem o INSS e o ISS, que a fatura não dizia',
    [fatura('9', 'solar', 10_000_00, '2027-02-10')],
    8_400_00,
    DE_SOLAR,
    /^É a fatura 9 com outra retenção: R\$.1\.600,00, 16% do bruto\. Se o cliente reteve assim/,
    [],
  ],
  [
    'com atraso e sem o INSS e o ISS, que a fatura não dizia',
    [fatura('9', 'solar', 10_000_00, '2027-01-20')],
    8_400_00 + 168_00 + 44_80,
    DE_SOLAR,
    /^É a fatura 9 com outra retenção: R\$.1\.600,00, 16% do bruto, e com a multa e os juros\. Se o cliente reteve assim/,
    [],
  ],
  [
    'sem o que a fatura dizia, mais a CSLL e o IR, cada um com os seus centavos',
    [
      fatura('9', 'solar', 10_000_55, '2027-02-10', {
        retencoes: retencoesDosItens(10_000_55, [{ id: 'inss', pct: 11, valorCentavos: 1_100_06 } as ItemDeRetencao]),
      }),
    ],
    8_700_47,
    DE_SOLAR,
    /^É a fatura 9 com outra retenção: R\$.1\.300,08, 13% do bruto/,
    [],
  ],
  [
    'as duas de uma vez, sem o INSS, que nenhuma dizia',
    [A_71, A_92],
    65_000_00 - 7_150_00,
    DE_SOLAR,
    /^São as faturas 71 e 92, com outra retenção: R\$.7\.150,00, 11% do bruto de 71 e 92\. Se o cliente reteve assim, informe-o em "Retenções do cliente" e case a linha com elas em/,
    [],
  ],
  [
    'as duas de uma vez, quando só uma dizia o INSS',
    [
      A_71,
      fatura('9', 'solar', 10_000_00, '2027-02-10', {
        retencoes: retencoesDosItens(10_000_00, [{ id: 'inss', pct: 11, valorCentavos: 1_100_00 } as ItemDeRetencao]),
      }),
    ],
    50_000_00 - 5_500_00,
    DE_SOLAR,
    /^São as faturas 71 e 9, com outra retenção: R\$.4\.400,00, 11% do bruto de 71\./,
    [],
  ],
  [
    'com um desconto, por quem ele paga',
    [fatura('1', 'aurora', 45_000_00, '2027-01-10'), fatura('2', 'bosque', 19_000_00, '2027-02-05')],
    18_100_00,
    'TED AURORA PARTICIPACOES',
    /da fatura 2,/,
    ['2'],
  ],
  [
    'com os juros que contou por si',
    [fatura('5', 'solar', 20_000_00, '2027-01-20'), A_92],
    20_800_00,
    DE_SOLAR,
    /da fatura 5,/,
    ['5'],
  ],
  [
    'com juros, a que ainda vai vencer',
    [fatura('5', 'solar', 20_000_00, '2027-02-07')],
    20_800_00,
    DE_SOLAR,
    /da fatura 5,/,
    ['5'],
  ],
  ['uns centavos a menos', [A_92], 24_999_50, DE_SOLAR, null, []],
])('quem paga %s: o que se diz, e o que o painel já traz marcado', (_, faturas, valor, memo, texto, marcadas) => {
  const [{ recados, situacao, sugestaoUnica }] = naLista(faturas, [['2027-02-05', valor, memo]]) as [
    ReturnType<typeof naLista>[number],
  ]
  // Whatever the message says, none of these amounts may yield a single suggestion: a person has
  // to decide.
  expect([situacao, sugestaoUnica]).toEqual(['sugestoes', null])
  // A null text demands no message at all, as for the payment 0.50 short of 25,000.00.
  if (texto) expect(recados[0]?.texto).toMatch(texto)
  else expect(recados).toEqual([])
  expect(recados.flatMap(({ juntas = [] }) => juntas).sort()).toEqual(marcadas)
})

test('a multa e os juros que vieram na linha ficam como encargos, e o que só se parece com eles não quita a fatura', () => {
  const pagar = (valorCentavos: number) => {
    const transacao = { fitid: 'a', data: '2027-03-02', valorCentavos, memo: '', tipo: '' }
    return baixaDoPar({ titulo: umaFatura(A_92), transacao, contaId: 'b', descricao: 'Fatura 92' })
  }
  // The 666.67 above the invoice is exactly the fine and interest for 20 days, so it is stored as
  // charges and the invoice is settled. An excess of 700.00 is close but not equal, and the
  // write-off is refused.
  expect(pagar(25_666_67).patch).toMatchObject({ status: 'Paga', jurosCentavos: 666_67 })
  expect(pagar(25_700_00).recusa).toContain('não fecha com ele')
})

test('de quem deve dezenas de faturas, um valor qualquer não são três delas com uma retenção achada por acaso', () => {
  // Scattered but repeatable amounts, from 5,000.00 to just under 25,000.00, with one due date and
  // one customer: many sums of three lie close to almost any target.
  const faturas = Array.from({ length: 150 }, (_, i) =>
    fatura(`${i}`, 'solar', 5_000_00 + ((i * i * 104_729) % 20_000_00), '2027-02-10'),
  )
  // From 26,000.13 to 46,687.86 in steps of 713.37, each above the largest single invoice, so only
  // a combination could explain the line.
  const linhas = Array.from(
    { length: 30 },
    (_, i) => ['2027-02-12', 26_000_13 + i * 713_37, DE_SOLAR] as [string, number, string],
  )
  const ditas = naLista(faturas, linhas).flatMap(({ recados }) => recados.map(({ texto }) => texto))
  // Only the message about several invoices with another withholding is forbidden; other hints may
  // appear.
  expect(ditas.filter(texto => texto.startsWith('São as faturas'))).toEqual([])
})
