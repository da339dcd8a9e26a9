/*
 * Exercises the accountant's package from end to end: one shared request, PEDIDO, goes through
 * montarPacoteDoContador, and the assertions read the CSV rows, the notices, the status sentence
 * and the zip bytes. The fixtures mix titles that belong to the month and company with ones that
 * must drop out, so a lost filter shows up as an extra row or a wrong total. Two tests call
 * checklistDoFechamento directly, since its notices feed the package. Tests that need other data
 * spread PEDIDO into a new object, leaving the shared one untouched. Amounts go in as integer
 * cents and come out as text with a decimal comma.
 */
import { unzipSync } from 'fflate'
import { expect, test } from 'vitest'
import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import type { Fatura, RetencoesDaFatura } from '@/faturamento/tipos'
import type { ContaFinanceira } from '../../contas/tipos'
import { checklistDoFechamento } from '../checklistDoFechamento'
import { montarPacoteDoContador, type PedidoDoPacote, situacaoDoPacote, zipDoPacote } from './pacoteDoContador'

const MES = '2025-03'
/**
 * The defaults describe an issued invoice of 50,00 for company e1 in March. Because `campos` is
 * spread last, each test states only what differs.
 */
const fatura = (id: string, campos: Partial<Fatura> = {}): Fatura => ({
  id,
  status: 'Emitida',
  competencia: MES,
  clienteId: 'c',
  empresaId: 'e1',
  valorCentavos: 5_000,
  ...campos,
})
const despesa = (id: string, campos: Partial<Despesa> = {}): Despesa => ({
  id,
  status: 'Pendente',
  dataCompetencia: `${MES}-10`,
  categoriaId: 'cus-epi',
  valorCentavos: 600,
  ...campos,
})
/**
 * The default id is 'b', the one 'antiga' names in contaBancariaId, so its receipt can be shown
 * under 'Banco'. The cast lets a test leave out fields it does not need.
 */
const conta = (campos: Partial<ContaFinanceira>) => ({ id: 'b', ...campos }) as ContaFinanceira
/**
 * Holds what a credit note and its cancellation have in common: NOTA adds the month and the amount
 * to it, and 'antiga' reuses it as it is for the `cancelada` record.
 */
const credito = { id: 'n', seq: 1, em: '2025-03-20T12:00:00Z', por: 'Ana', motivo: 'glosa', descricao: '' }
const NOTA = { ...credito, competencia: MES, valorCentavos: 200 }

/**
 * With empresaId 'e1', the invoice 'de-outra' and the account 'outra' must disappear, while
 * 'antiga' is a January invoice that still matters in March through its receipt and credit note.
 * Changing an amount here moves the expected totals of several tests.
 */
const PEDIDO: PedidoDoPacote = {
  competencia: MES,
  hoje: '2025-04-05',
  empresaId: 'e1',
  empresas: ['Norte', 'Sul'].map((nome, i) => ({ id: `e${i + 1}`, nome })),
  contratos: [],
  centrosCusto: [],
  clientes: [{ id: 'c', nome: 'Hospital' }],
  postos: [{ id: 'p', nome: 'Portaria' }],
  contas: [conta({ apelido: 'Banco', conciliadoAte: '2025-03-31' }), conta({ id: 'outra', empresaId: 'e2' })],
  faturas: [
    fatura('do-mes'),
    fatura('cancelada', { status: 'Cancelada', notasCredito: [NOTA] }),
    fatura('de-outra', { empresaId: 'e2', recebimentos: [{ em: '2025-03-02', valorCentavos: 77 }] }),
    fatura('antiga', {
      competencia: '2025-01',
      contaBancariaId: 'b',
      notasCredito: [NOTA, { ...NOTA, cancelada: credito }],
      recebimentos: [
        { em: '2025-03-21', valorCentavos: 1_000, encargosCentavos: 50 },
        { em: '2025-04-01', valorCentavos: 5 },
      ],
    }),
  ],
  despesas: [
    despesa('rateada', {
      rateio: [100, 200, 300].map(centavos => ({
        centavos,
        categoriaId: 'cus-epi',
        postoId: 'p',
        centroCustoId: null,
      })),
      pagamentos: [{ em: '2025-03-09', valorCentavos: 300 }],
    }),
  ],
}

/**
 * Takes the first file whose name contains `nome`, so the fragment has to be specific enough. A
 * fragment that matches no file makes the test throw instead of comparing an empty list.
 */
const linhasDe = (nome: string, pedido = PEDIDO) =>
  montarPacoteDoContador(pedido).arquivos.find(arquivo => arquivo.nome.includes(nome))!.linhas

test('as pendências vêm na ordem, e só as do mês', () => {
  // Each list holds entries that must not count: a cancelled expense, one with no month, an April
  // invoice and a petty cash account. Expense 'b' has no categoriaId but carries a category text,
  // so the single uncategorised entry is 'a'; 'b' is also the only paid one, which leaves it as
  // the source of the payment item.
  const { pendencias } = checklistDoFechamento({
    mes: MES,
    faturamentoFechadoAte: '',
    despesas: [
      despesa('a', { categoriaId: '' }),
      despesa('b', { categoriaId: '', categoria: 'Aluguel', status: 'Pago' }),
      despesa('c', { categoriaId: '', status: 'Cancelada' }),
      despesa('d', { categoriaId: '', dataCompetencia: '' }),
    ],
    faturas: [MES, MES, '2025-04'].map(competencia => fatura('f', { status: 'Prevista', competencia })),
    contas: [conta({ apelido: 'Banco', conciliadoAte: '2025-03-20' }), conta({}), conta({ tipo: 'caixinha' })],
  })
  // These are regular expression fragments anchored at the start, hence the `.*` in the bank
  // entry. The account without an apelido is reported under the generic label 'Conta'.
  const comecos = ['1 lançamento', '2 fatura', '1 pagamento', 'O FATURAMENTO', 'Banco: .* 20/03/2025', 'Conta: nenhum']
  // toEqual on the whole array fixes both the order and the length, so one extra pendency fails
  // the test.
  expect(pendencias).toEqual(comecos.map(comeco => expect.stringMatching(`^${comeco}`)))
})

test('a quem não tem contratos nem faturas não se pede que feche o faturamento', () => {
  // faturamentoFechadoAte is empty in both calls, so the contract alone decides whether closing
  // the billing is asked for.
  const pendencias = (contratos: object[]) =>
    checklistDoFechamento({ mes: MES, faturamentoFechadoAte: '', despesas: [], faturas: [], contratos }).pendencias
  expect(pendencias([])).toEqual([])
  expect(pendencias([{ id: 'k' }])).toEqual([expect.stringContaining('FATURAMENTO')])
})

test('cada arquivo leva só o que é do mês e da empresa, e o resumo fecha com eles', () => {
  // Three invoices drop out for three different reasons: 'cancelada' by status, 'de-outra' by
  // company and 'antiga' by month.
  expect(linhasDe('2_notas')).toMatchObject([{ Id_Sistema: 'do-mes', Valor_Bruto: '50,00', Conciliada: 'nao' }])
  // The 3,00 paid is spread in proportion to the split: 100, 200 and 300 out of 600 give 0,50,
  // 1,00 and 1,50. The parts add up to the payment again.
  expect(linhasDe('despesas').map(l => [l.Id_Sistema, l.Parte_Do_Rateio, l.Valor, l.Pago_Principal].join(' '))).toEqual(
    ['rateada 1/3 1,00 0,50', 'rateada 2/3 2,00 1,00', 'rateada 3/3 3,00 1,50'],
  )
  // Settlements go by the date of the money, not by the month of the title: the January invoice
  // appears for its receipt of 21 March, and its 1 April receipt stays out. The 10,00 received
  // splits into 0,50 of charges and 9,50 of principal.
  expect(linhasDe('baixas')).toMatchObject([
    { Tipo: 'Pagamento', Data: '09/03/2025', Valor_Total: '3,00' },
    { Valor_Total: '10,00', Encargos_Juros_Multa: '0,50', Principal: '9,50', Conta_Bancaria: 'Banco' },
  ])
  // Of the three copies of NOTA one survives: the second on 'antiga' is cancelled, and the other
  // sits on a cancelled invoice.
  expect(linhasDe('credito')).toMatchObject([{ Numero_Nota_Original: 'antiga', Valor_Abatido: '2,00' }])
  // Revenue is 50,00 less the 2,00 credit note, so 48,00; taking off the 6,00 expense leaves
  // 42,00. Cash is 10,00 received less 3,00 paid, so 7,00.
  expect(Object.fromEntries(linhasDe('resumo').map(l => [l.Linha, l.Valor]))).toMatchObject({
    'Receita bruta de servicos': '48,00',
    'RESULTADO DO PERIODO': '42,00',
    'VARIACAO DE CAIXA': '7,00',
  })
})

test('os vales de um pedido vão aos postos em que ele se reparte', () => {
  // The split lives in the benefit order and not in the expense's own `rateio`, and 300 + 300
  // matches the expense's 600. 'outro' is missing from `postos`, so only the amount of its row is
  // checked.
  const rateio = ['p', 'outro'].map(postoId => ({ postoId, centavos: 300 }))
  const beneficioPedido = { competencia: MES, beneficio: 'vt', carregarCentavos: 0, taxaCentavos: 0, rateio }
  const vales = despesa('vales', { valorCentavos: 600, beneficioPedido })
  const linhas = linhasDe('despesas', { ...PEDIDO, despesas: [vales] })
  expect(linhas).toMatchObject([{ Centro_Custo_Posto: 'Portaria', Valor: '3,00' }, { Valor: '3,00' }])
})

test('a nota sai com o que o cliente reteve de fato, e com a multa fora dos juros', () => {
  const inss = (valorCentavos: number) =>
    ({
      brutoCentavos: 5_000,
      totalRetidoCentavos: valorCentavos,
      creditoInssCentavos: valorCentavos,
      liquidoCentavos: 5_000 - valorCentavos,
      itens: [{ id: 'inss', valorCentavos }],
    }) as RetencoesDaFatura
  // The retention given by the client (175) has to win over the calculated one (550): 50,00 less
  // 1,75 leaves 48,25. The receipt of 4.855 is that net plus 30 of charges. jurosCentavos already
  // includes the fine, so 30 less 20 gives 0,10 of interest beside 0,20 of fine.
  const recebida = fatura('f', {
    retencoes: inss(550),
    retencoesInformadas: inss(175),
    jurosCentavos: 30,
    multaCentavos: 20,
    recebimentos: [{ em: '2025-03-21', valorCentavos: 4_855, encargosCentavos: 30 }],
  })
  expect(linhasDe('2_notas', { ...PEDIDO, faturas: [recebida] })[0]).toMatchObject({
    Retido_INSS: '1,75',
    Total_Retido: '1,75',
    Credito_INSS_A_Compensar: '1,75',
    Liquido_A_Receber: '48,25',
    Juros_Recebidos: '0,10',
    Multa_Recebida: '0,20',
  })
})

test('o leia-me diz se o mês fechou e o que ficou pendente; tudo sai com BOM', () => {
  // The month is closed and nothing is pending, which is the case that yields the "está pronto"
  // sentence with its three counts.
  const pronto = montarPacoteDoContador({ ...PEDIDO, fechadoAte: MES })
  expect(situacaoDoPacote(pronto)).toBe('03/2025 está pronto: 1 nota(s), 1 lançamento(s), 2 baixa(s).')
  expect(pronto.arquivos[0]!.linhas[0]!.Detalhe).toMatch(/^FECHADA/)
  // 0xef is the first byte of the UTF-8 byte order mark. Six entries are the read-me plus the five
  // data files.
  expect(Object.values(unzipSync(zipDoPacote(pronto))).map(bytes => bytes[0])).toEqual(Array(6).fill(0xef))

  // An empty empresaId means the whole group. That brings in the account 'outra', never
  // reconciled, and the notice about joined companies, both for attention; billing closed only up
  // to February is the one blocking item.
  const doGrupo = { ...PEDIDO, empresaId: '', faturamentoFechadoAte: '2025-02' }
  expect(situacaoDoPacote(montarPacoteDoContador(doGrupo))).toBe(
    '1 pendência(s) para resolver antes de mandar · 2 ponto(s) de atenção',
  )
  expect(
    linhasDe('LEIAME', doGrupo)
      .map(l => l.Item)
      .slice(-3),
  ).toEqual(['PENDENCIA', 'Atencao', 'Atencao'])
})

test('o leia-me diz de que empresa falta a folha, e que é só uma parte quando quem o tira não vê o resto', () => {
  const folha = (mes: string, empresaId: string) =>
    despesa(`${mes}-${empresaId}`, { origem: ORIGEM_DA_PONTE, empresaId, dataCompetencia: `${mes}-01` })
  // Both companies have a February payroll but only e1 has one in March, so the gap belongs to Sul
  // alone and the notice must name it.
  const despesas = [folha('2025-02', 'e1'), folha('2025-02', 'e2'), folha(MES, 'e1')]
  const recorte = 'Só estas empresas: Norte, Sul'
  const linhas = linhasDe('LEIAME', { ...PEDIDO, empresaId: '', despesas, recorte })
  expect(linhas).toContainEqual({ Item: 'Empresa', Situacao: 'uma parte do grupo', Detalhe: recorte })
  expect(linhas.filter(({ Item }) => Item === 'PENDENCIA')).toMatchObject([
    { Situacao: expect.stringContaining('A folha de 03/2025 da empresa Sul não foi lançada') },
  ])
})

test('a empresa que fechou no começo de abril ainda conta em março: falta a folha dela, e são dois CNPJs', () => {
  const folha = (mes: string, empresaId: string) =>
    despesa(`${mes}-${empresaId}`, { origem: ORIGEM_DA_PONTE, empresaId, dataCompetencia: `${mes}-01` })
  const despesas = [folha('2025-02', 'e1'), folha('2025-02', 'e2'), folha(MES, 'e1'), folha('2025-04', 'e1')]
  const [norte, sul] = PEDIDO.empresas
  // The company is inactive now, but the past entry gives `ativo` another value up to 3 April, so
  // a March or April package still has to count it.
  const fechou = { ...sul!, ativo: false, anteriores: [{ campo: 'ativo', ate: '2025-04-03', valor: null }] }
  // Keeps only the payroll and joined companies notices, so the other notices PEDIDO may raise do
  // not disturb the comparison.
  const avisos = (competencia: string, empresaId = '') =>
    montarPacoteDoContador({
      ...PEDIDO,
      competencia,
      empresaId,
      hoje: '2025-05-20',
      despesas,
      empresas: [norte!, fechou],
    })
      .avisos.map(({ texto }) => texto)
      .filter(texto => /folha|junta/.test(texto))
  const junta = 'O pacote junta 2 empresas, e a contabilidade é por CNPJ.'
  // March asks for Sul's payroll and counts two companies. April still counts two, yet asks for no
  // payroll from the company that closed on the 3rd.
  expect(avisos(MES)).toEqual([expect.stringContaining('da empresa Sul não foi lançada'), junta])
  expect(avisos('2025-04')).toEqual([junta])
  // With one company chosen the joined notice cannot appear, so the 1 in March is the payroll
  // notice.
  expect([avisos(MES, 'e2'), avisos('2025-04', 'e2'), avisos('2025-05', 'e2')].map(({ length }) => length)).toEqual([
    1, 0, 0,
  ])
})
