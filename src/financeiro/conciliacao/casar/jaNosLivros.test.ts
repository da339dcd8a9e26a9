/*
 * Checks how a bank statement line is matched against what the books already hold, so that money
 * is not recorded twice. `jaNosLivros` is given the books once (invoices, expenses, sums owed to
 * staff, transfers, unresolved lines) and returns a function that is asked about one line at a
 * time. Its answer splits into `candidatos`, `aConfirmar`, `folha` and `recados`, and
 * `avisoDoJaLancado` turns that answer into one warning text or null. The small builders create
 * books with sensible defaults, and the tables vary one fact at a time. Many rows expect silence,
 * because a wrong hint counts as a failure just like a missing one.
 */
import { expect, test } from 'vitest'
import { type Despesa, ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import { idDaPagaPelaLinha } from '@/eventos/livros/diariasPorPagar'
import type { Fatura } from '@/faturamento/tipos'
import type { Devido } from '@/folha/pagamentos/lerDevidos'
import type { ContaFinanceira, Transferencia } from '../../contas/tipos'
import { comAsEmpresas, quemSeConhece } from '../linhas/donoDoDocumento'
import { carimbar } from './carimbos'
import { avisoDoJaLancado, jaNosLivros } from './jaNosLivros'
import { sugerirConciliacao } from './sugerirConciliacao'

/**
 * Date of the bank line in most tests, and the default payment date in `paga` and `recebida`. The
 * other fixture dates are chosen by their distance from it, so moving this one shifts matches
 * throughout.
 */
const DIA = '2026-06-12'
/**
 * `esta` is the account whose statement is being read in the first table. `a` carries a number and
 * a company so that a memo can point to it by either one, and the last two differ by `tipo`, which
 * lets card bills and cash withdrawals find their account.
 */
const CONTAS: ContaFinanceira[] = [
  { id: 'esta', apelido: 'Movimento' },
  { id: 'a', apelido: 'Reserva', conta: '90003-3', empresaId: 'e2' },
  { id: 'cartao', apelido: 'Cartão da empresa', tipo: 'cartao' },
  { id: 'caixa', apelido: 'Caixinha', tipo: 'caixinha' },
]

/**
 * The id is the description, which lets assertions name an expense by its text. Two expenses with
 * the same description would share an id, so tests that need both override it. Amounts are
 * positive here, while a bank line that takes money out is negative.
 */
const aberta = (descricao: string, valorCentavos: number, mais: Partial<Despesa> = {}): Despesa => ({
  id: descricao,
  descricao,
  valorCentavos,
  status: 'Pendente',
  dataVencimento: '2026-06-10',
  ...mais,
})
/**
 * Settled in full by one payment on `DIA`. Without `contaBancariaId` the payment names no account.
 * `mais` is spread last, so a fixture such as `doBanco` can replace the payment list with its own.
 */
const paga = (descricao: string, valorCentavos: number, mais: Partial<Despesa> = {}, contaBancariaId?: string) =>
  aberta(descricao, valorCentavos, {
    status: 'Pago',
    dataPagamento: DIA,
    pagamentos: [{ em: DIA, valorCentavos, contaBancariaId }],
    ...mais,
  })
/**
 * The `clienteId` is more than decoration: the first table uses its presence to tell invoices from
 * expenses.
 */
const recebida = (numero: string, valorCentavos: number, mais: Partial<Fatura> = {}): Fatura => ({
  id: numero,
  numero,
  clienteId: 'alfa',
  status: 'Paga',
  valorCentavos,
  dataPagamento: DIA,
  recebimentos: [{ em: DIA, valorCentavos }],
  ...mais,
})

/**
 * Amounts are in cents, with the last underscore marking them off: `6_000_00` is R$ 6.000,00. The
 * month this payroll belongs to is 04/2026 although it is paid in June, and the expected texts
 * quote the former.
 */
const FOLHA = paga('Salários', 6_000_00, { categoriaId: 'cus-salario', competenciaFolha: '2026-04' })
const FIXA = { contaFixaId: 'e', fornecedorNome: 'Energia Sul' }
/**
 * Differs from `FIXA` only by the note. Rows using this note expect the word "estimados" beside
 * the amount; the adjusted rent, a recurring bill without the note, is expected to show its amount
 * plain.
 */
const ESTIMADA = { ...FIXA, observacao: 'Lançada pela conta fixa. VALOR ESTIMADO — confira o boleto.' }
/**
 * Same `fornecedorId`, and 600,00 + 400,00 make the 1.000,00 line. One row changes the supplier of
 * the second and expects no warning, so the sum alone must not be enough to join two bills.
 */
const [MALHARIA, UNIFORMES] = [
  paga('Malharia', 600_00, { fornecedorId: 'm' }),
  paga('Uniformes', 400_00, { fornecedorId: 'm' }),
]
/**
 * Due 23 days before `DIA`, so the due date is a weak clue. The supplier name and document are
 * there for the memo to confirm, in full or cut short.
 */
const ATRASADA = aberta('Uniformes', 900_00, {
  fornecedorNome: 'Malharia Boa',
  fornecedorDocumento: '11.444.777/0001-61',
  dataVencimento: '2026-05-20',
})
const EVENTO = { origem: ORIGEM_DOS_EVENTOS }
/**
 * Builds one expense per night, with due dates running from 01/06 upwards. The day is written as a
 * zero plus one digit, so a list may hold nine values at most. `como` chooses between open and
 * paid nights without changing the rest.
 */
const noitesDe = (fornecedorNome: string, valores: number[], como = paga) =>
  valores.map((valor, i) =>
    como(`por-pagar~${fornecedorNome} ${i}`, valor, { ...EVENTO, fornecedorNome, dataVencimento: `2026-06-0${i + 1}` }),
  )
/**
 * Dated the day before `DIA`, so the match has to tolerate a small gap. The id is the source
 * account, which means two transfers leaving the same account share an id.
 */
const levada = (deContaId: string, paraContaId: string, valorCentavos: number) =>
  ({ id: deContaId, deContaId, paraContaId, valorCentavos, em: '2026-06-11' }) as Transferencia
const SUPRIMENTO = { transferencias: [levada('esta', 'caixa', 800_00)] }
/**
 * Same amount, same day and same source: only the memo can tell which transfer the line is. One
 * row cites the account number and another the company that owns it, and both must arrive at the
 * account `a`.
 */
const DUAS_IGUAIS = { transferencias: [levada('esta', 'caixa', 800_00), levada('esta', 'a', 800_00)] }
/**
 * Names known from the registers: one supplier and one company of the house. The company's id is
 * the one that `CONTAS` gives to account `a`, so a memo naming the company leads to that account.
 */
const CADASTRADOS = comAsEmpresas(quemSeConhece([], [{ id: 'p', nome: 'Papelaria Central' }]), [
  { id: 'e2', nome: 'Limpa Norte' },
])
/**
 * The four add up to 650,00 + 3.000,00 + 4.800,00 + 2.880,00 = 11.330,00, the amount of the single
 * tax payment in the table. Their order matters too, because one expected text lists them joined
 * in this sequence.
 */
const TRIBUTOS = { PIS: 650_00, COFINS: 3_000_00, IRPJ: 4_800_00, CSLL: 2_880_00 }
/** Com o ISS, que se paga noutra guia, e as da outra empresa do grupo. */
const tributos = (como: typeof aberta, fornecedorNome?: string) =>
  Object.entries({ ...TRIBUTOS, ISS: 1_250_00, 'IRPJ da outra': 4_800_00 }).map(([qual, valor]) =>
    como(qual, valor, {
      categoriaId: 'des-tributos',
      empresaId: /outra/.test(qual) ? 'e2' : 'e1',
      ...(fornecedorNome && { fornecedorNome }),
    }),
  )
/**
 * Due on 01/05, far from the line, while the payment file is dated 11/06. These expenses should
 * therefore be found through the file they went out in, not through their due date.
 */
const noArquivo = (descricao: string, valorCentavos: number) => {
  // A shared `arquivoId` makes separate expenses one batch. For example 300,00 + 120,00 + 80,00
  // answer a debit of 500,00, and a debit of 380,00 is the same batch less the 120,00 one.
  const remessa = { arquivo: 'PG0512.REM', arquivoId: 'x', dataPagamento: '2026-06-11' } as Despesa['remessa']
  return aberta(descricao, valorCentavos, { remessa, dataVencimento: '2026-05-01' })
}
/** Já explicado por uma linha desta conta. */
const doBanco = (
  valorCentavos: number,
  { aMao, ...mais }: { aMao?: true } & Pick<Despesa, 'fornecedorNome' | 'categoriaId'> = {},
) => {
  // One week before `DIA`. Money that comes back, or is paid a second time, has to be compared
  // with an earlier line, and the expected texts quote this date.
  const em = '2026-06-05'
  // One title taking the whole of the line. In the payroll rows the expense is 6.000,00 while the
  // line took 1.800,00, so the amount that came back must be compared with the line's share and
  // not with the expense.
  const rateio = { titulos: 1, totalCentavos: valorCentavos, parteCentavos: valorCentavos }
  const baixas = [{ em, valorCentavos }]
  // `baixaEm` is set only for `aMao`: the expense had been marked as paid by hand and the line
  // merely confirmed it. The rows expect different advice for the two cases, since undoing the
  // line does not reopen an expense that was settled by hand.
  const conciliacao = { fitid: 'x', em, memo: '', contaId: 'esta', rateio, ...(aMao && { baixaEm: em }) }
  // The same list serves as payments and receipts, so the result can be spread over an expense or
  // an invoice.
  return { conciliacao, pagamentos: baixas, recebimentos: baixas, ...mais }
}

// Each row holds a name, the books' titles, the signed amount, the memo, the expected text and
// optional extras; null expects silence. Rows often come in pairs that fix a limit. A rent of
// 3.000,00 still matches a line of 3.066,00, with 66,00 reported as extra, but not one of
// 3.166,00. Invoices are stricter: 7.000,00 is not recognised in a receipt of 6.990,00. In the
// patterns, the dot after the currency sign stands for the non-breaking space that the formatter
// puts there.
test.each<[string, (Despesa | Fatura)[], number, string, RegExp | null, object?]>([
  [
    'paga com juros',
    [paga('Aluguel', 3_000_00)],
    -3_066_00,
    'PIX',
    /^Aluguel: já consta como paga; o banco levou R\$.66,00 a mais\./,
  ],
  [
    'aberta, com juros',
    [aberta('Aluguel', 3_000_00)],
    -3_066_00,
    'PIX',
    /parecido: Aluguel, R\$.3\.000,00, vence em 10\/06\/2026\./,
  ],
  ['cara demais', [paga('Aluguel', 3_000_00)], -3_166_00, 'PIX', null],
  [
    'do mesmo fornecedor',
    [MALHARIA, UNIFORMES],
    -1_000_00,
    'PIX',
    /^Malharia \+ Uniformes: já constam como pagas, e somam esta linha\./,
  ],
  [
    'de duas noites, de quem o banco nomeia',
    [...noitesDe('Ana Lima', [150_00, 150_00]), ...noitesDe('Zeca Prado', [150_00, 150_00])],
    -300_00,
    'PIX ZECA PRADO',
    /^por-pagar~Zeca Prado 0 \+ por-pagar~Zeca Prado 1: já constam como pagas, e somam esta linha\./,
  ],
  [
    'de uma quinzena, paga de uma vez',
    noitesDe('Zeca Prado', [150_00, 160_00, 150_00, 170_00, 150_00]),
    -780_00,
    'PIX ZECA PRADO',
    /já constam como pagas, e somam esta linha\./,
  ],
  [
    'de uma quinzena por pagar',
    noitesDe('Zeca Prado', [150_00, 160_00, 150_00, 170_00, 150_00], aberta),
    -630_00,
    'PIX ZECA PRADO',
    /^Somam este valor as diárias de Zeca Prado por pagar, de 01\/06, 02\/06, 03\/06 e 04\/06/,
  ],
  [
    'de duas noites por pagar, sem descontar o INSS',
    noitesDe('Zeca Prado', [133_50, 133_50], aberta).flatMap(um => [
      um,
      { ...um, id: um.id.replace('por-pagar', 'por-inteiro'), valorCentavos: 150_00 },
    ]),
    -300_00,
    'PIX ZECA PRADO',
    /^Somam este valor as diárias de Zeca Prado por pagar sem o desconto do INSS, de 01\/06 e 02\/06/,
  ],
  ['de dois fornecedores', [MALHARIA, { ...UNIFORMES, fornecedorId: 'u' }], -1_000_00, 'PIX', null],
  [
    'duas faturas',
    [recebida('1', 7_000_00), recebida('2', 5_000_00)],
    12_000_00,
    'TED',
    /^Fatura 1 \+ Fatura 2: já constam como recebidas/,
  ],
  ['uma fatura a menos', [recebida('1', 7_000_00)], 6_990_00, 'TED', null],
  [
    'uma pessoa da folha',
    [FOLHA],
    -1_800_00,
    'PIX ANA',
    /^Parte da folha 04\/2026, já paga à mão\./,
    { funcionario: { id: 'ana', nome: 'Ana', cpfDigitos: '52998224725' } },
  ],
  ['o FGTS que foi com a folha', [FOLHA], -400_00, 'PAGTO FGTS', /^Parte da folha 04\/2026/],
  ['quem não é da folha', [FOLHA], -1_800_00, 'PIX ANA', null],
  ['o banco que chama a tudo pelo mesmo nome', [FOLHA], -1_800_00, 'SISPAG FORNECEDORES', null],
  [
    'da folha por pagar de vários postos',
    [3_000_00, 2_000_00].map((valor, i) => aberta(`Salários ${i}`, valor, { competenciaFolha: '2026-05' })),
    -4_100_00,
    'SISPAG SALARIOS',
    /^Pode ser da folha 05\/2026, por pagar em 2 contas que somam R\$.5\.000,00: case a linha com elas/,
  ],
  [
    'por outra conta',
    [paga('Energia', 500_00, {}, 'a')],
    -500_00,
    'DEB',
    /^Energia: consta como paga pela conta Reserva\./,
  ],
  ['pelo caixa', [paga('Gás', 500_00, {}, 'caixa')], -500_00, 'DEB', null],
  [
    'estimada',
    [aberta('Energia', 500_00, ESTIMADA)],
    -512_34,
    'DEB AUT ENERGIA SUL',
    /^Energia, R\$.500,00 estimados: se é esta conta, corrija o valor dela para R\$.512,34 e case a linha\.$/,
  ],
  [
    'estimada, pela categoria',
    [aberta('Energia', 500_00, { ...ESTIMADA, categoriaId: 'luz' })],
    -600_00,
    'DEB',
    /^Energia, R\$.500,00 estimados/,
    { categoriaId: 'luz' },
  ],
  [
    'estimada, que se pagou à mão depois de vencer',
    [paga('Energia', 190_00, ESTIMADA)],
    -194_05,
    'PAGTO ENERGIA SUL',
    /^Energia Sul — Energia: já consta como paga; o banco levou R\$.4,05 a mais\./,
  ],
  [
    'estimada, que se pagou à mão sem ver o boleto',
    [paga('Energia', 500_00, ESTIMADA)],
    -430_15,
    'PAGTO ENERGIA SUL',
    /^Energia, já paga à mão, R\$.500,00 estimados: se é esta conta, use "Desfazer o pagamento", corrija o valor dela para R\$.430,15 e case a linha\.$/,
  ],
  [
    'do valor que a recorrente teve pelo caixa',
    [paga('Energia', 500_00, ESTIMADA, 'caixa')],
    -430_15,
    'ENERGIA SUL',
    null,
  ],
  [
    'da conta de quem o recebeu, e não do que se pagou a outro',
    [
      paga('Tecido', 300_00, { fornecedorNome: 'Sol' }),
      aberta('Papel', 300_00, { fornecedorNome: 'Papelaria Central' }),
    ],
    -300_00,
    'PIX PAPELARIA CENT',
    /^Este valor é o de "Papelaria Central — Papel"\./,
    { cadastrados: CADASTRADOS },
  ],
  [
    'da mesma categoria, mas de quem o banco diz que é outro',
    [aberta('Energia', 500_00, { ...ESTIMADA, categoriaId: 'luz' })],
    -600_00,
    'PIX PAPELARIA CENT',
    null,
    { categoriaId: 'luz', cadastrados: CADASTRADOS },
  ],
  [
    'da recorrente que o banco levou semanas antes de ela se lançar',
    [],
    -500_00,
    'DEB AUT ENERGIA SUL',
    /^"Energia" se repete, e a conta de 07\/2026 ainda vai ser lançada sozinha\. Se é esta, use "Lançar agora"/,
    { porLancar: [aberta('Energia', 500_00, { ...FIXA, competenciaFixa: '2026-07', dataVencimento: '2026-07-05' })] },
  ],
  [
    'do valor da que ainda se lança, a outro',
    [],
    -500_00,
    'PIX PAPELARIA CENT',
    null,
    { porLancar: [aberta('Energia', 500_00, FIXA)], cadastrados: CADASTRADOS },
  ],
  ['de outra recorrente', [aberta('Energia', 500_00, ESTIMADA)], -512_34, 'DEB AUT AGUA', null],
  [
    'da luz de um mês muito mais caro, de quem o banco traz o documento',
    [aberta('Energia', 620_00, { ...ESTIMADA, fornecedorDocumento: '11.444.777/0001-61' })],
    -899_00,
    'DEB AUT 11444777000161',
    /^Energia, R\$.620,00 estimados: se é esta conta, corrija o valor dela para R\$.899,00/,
  ],
  [
    'do aluguel reajustado, com o nome cortado',
    [
      aberta('Aluguel', 3_500_00, {
        contaFixaId: 'a',
        fornecedorNome: 'Imobiliária Horizonte Ltda',
        dataVencimento: DIA,
      }),
    ],
    -3_669_05,
    'COBRANCA IMOBILIARIA HO',
    /^Aluguel, R\$.3\.500,00: se é esta conta, corrija o valor dela para R\$.3\.669,05/,
  ],
  [
    'a fatura do cartão',
    [paga('Passagem', 700_00, {}, 'cartao')],
    -1_200_00,
    'PAGTO FATURA CARTAO',
    /^Parece uma transferência para Cartão da empresa\./,
  ],
  ['uma compra no débito', [], -30_00, 'COMPRA CARTAO DEBITO PADARIA', null],
  [
    'o que voltou',
    [paga('Tecido', 900_00, doBanco(900_00, { fornecedorNome: 'Malharia' }))],
    900_00,
    'PIX DEVOLVIDO',
    /^Em 05\/06\/2026 saíram R\$.900,00 para Malharia\. Se foi este dinheiro que voltou, desfaça aquela linha e ignore as duas: a conta volta a ficar por pagar\.$/,
  ],
  [
    'o que voltou do que se pagou à mão',
    [paga('Tecido', 900_00, doBanco(900_00, { aMao: true }))],
    900_00,
    'PIX',
    /use "Desfazer o pagamento" na conta, e ignore as duas linhas\.$/,
  ],
  [
    'o que voltou da folha paga à mão',
    [paga('Salários', 6_000_00, doBanco(1_800_00, { aMao: true, categoriaId: 'cus-salario' }))],
    1_800_00,
    'PIX',
    /a linha nova confirma essa parte da folha\.$/,
  ],
  [
    'o que voltou de uma diária',
    [paga('Diária', 900_00, EVENTO)],
    900_00,
    'PIX',
    /para Diária\. .* voltou, use "O dinheiro voltou"/,
  ],
  [
    'o que voltou de uma diária que a linha confirmou',
    [paga('Diária', 900_00, { ...EVENTO, ...doBanco(900_00, { aMao: true }) })],
    900_00,
    'PIX',
    /desfaça aquela linha, use "O dinheiro voltou"/,
    { fechadoAte: '2026-06' },
  ],
  [
    'o que voltou da diária que a linha pagou',
    [paga('Diária', 900_00, { ...EVENTO, ...doBanco(900_00), id: `${idDaPagaPelaLinha('ana')}~ana` })],
    900_00,
    'PIX',
    /voltou, desfaça aquela linha e ignore as duas: a diária volta à fila\.$/,
  ],
  [
    'o que voltou, com o mês fechado',
    [paga('Tecido', 900_00, doBanco(900_00))],
    900_00,
    'PIX',
    /use "Desfazer o pagamento" na conta, e ignore as duas linhas\.$/,
    { fechadoAte: '2026-06' },
  ],
  [
    'o que voltou de uma folha, com o mês fechado',
    [paga('Salários', 6_000_00, doBanco(1_800_00, { categoriaId: 'cus-salario' }))],
    1_800_00,
    'PIX',
    /reabra o mês antes/,
    { fechadoAte: '2026-06' },
  ],
  [
    'pago de novo a quem já recebeu',
    [paga('Tecido', 900_00, doBanco(900_00, { fornecedorNome: 'Malharia' }))],
    -900_00,
    'PIX MALHARIA',
    /^Em 05\/06\/2026 saíram R\$.900,00 para Malharia\. Se a conta se pagou duas vezes, peça o dinheiro de volta/,
  ],
  ['pago a outro', [paga('Tecido', 900_00, doBanco(900_00, { fornecedorNome: 'Malharia' }))], -900_00, 'PIX', null],
  [
    'do tanque de sempre',
    [paga('Posto Sul', 100_00, { ...doBanco(100_00), criadoPelaLinha: 'x' })],
    -100_00,
    'COMPRA POSTO SUL',
    null,
  ],
  [
    'de quem pagou duas vezes',
    [recebida('102', 900_00, doBanco(900_00))],
    900_00,
    'PIX ALFA',
    /^A fatura 102 já foi recebida em 05\/06\/2026\. Se o cliente pagou duas vezes/,
  ],
  ['de outro cliente', [recebida('102', 900_00, doBanco(900_00))], 900_00, 'PIX ALFA', null, { clienteId: 'beta' }],
  [
    'da conta que se paga semanas depois',
    [ATRASADA],
    -900_00,
    'PIX MALHARIA BOA',
    /^Há R\$.900,00 por pagar a Malharia Boa, com vencimento em 20\/05\/2026\. Se é esta conta/,
  ],
  [
    'dela com juros, pelo documento',
    [ATRASADA],
    -925_00,
    'PIX 11444777000161',
    /^Há R\$.900,00 por pagar a Malharia Boa/,
  ],
  [
    'da que se paga semanas antes',
    [{ ...ATRASADA, dataVencimento: '2026-07-20' }],
    -900_00,
    'PIX MALHARIA BOA',
    /^Há R\$.900,00 por pagar a Malharia Boa, com vencimento em 20\/07\/2026/,
  ],
  [
    'dela com juros, pelo nome cortado',
    [ATRASADA],
    -925_00,
    'PAGTO MALHARIA B',
    /^Há R\$.900,00 por pagar a Malharia Boa/,
  ],
  ['do mesmo valor, a outro', [ATRASADA], -900_00, 'PIX PADARIA SOL', null],
  ['do mesmo fornecedor, por outra coisa', [ATRASADA], -90_00, 'PIX MALHARIA BOA 11444777000161', null],
  [
    'que se levantou para o caixa, e não o aluguel',
    [aberta('Aluguel', 800_00)],
    -800_00,
    'SAQUE',
    /^Este dinheiro já consta como transferência para Caixinha, em 11\/06\/2026: ligue a linha a ela em "Transferência entre contas"\.$/,
    SUPRIMENTO,
  ],
  [
    'da sangria, que não é uma venda',
    [],
    800_00,
    'DEPOSITO',
    /^Este dinheiro já consta como transferência de Caixinha, em 11\/06\/2026/,
    { transferencias: [levada('caixa', 'esta', 800_00)] },
  ],
  [
    'de duas transferências, com a conta que o banco cita',
    [],
    -800_00,
    'TED CC 90003-3',
    /para Reserva, em/,
    DUAS_IGUAIS,
  ],
  [
    'de duas transferências, com a empresa que ele nomeia',
    [],
    -800_00,
    'PIX LIMPA NORTE',
    /para Reserva, em/,
    { ...DUAS_IGUAIS, cadastrados: CADASTRADOS },
  ],
  [
    'de um fornecedor, do valor de uma transferência',
    [aberta('Papel', 800_00)],
    -800_00,
    'PIX PAPELARIA CENT',
    /^Este valor é o de "Papel"/,
    { ...SUPRIMENTO, cadastrados: CADASTRADOS },
  ],
  [
    'de quem só a conta conhece, do valor de uma transferência',
    [aberta('Obra', 800_00, { fornecedorNome: 'Zeca Pedreiro' })],
    -800_00,
    'PIX ZECA PEDREIRO',
    /^Este valor é o de "Zeca Pedreiro — Obra"/,
    SUPRIMENTO,
  ],
  [
    'a uma empresa da casa',
    [],
    -800_00,
    'PIX LIMPA NORTE',
    /^O banco nomeia Limpa Norte, que é da casa: se o dinheiro só mudou de conta, registre a transferência\.$/,
    { cadastrados: CADASTRADOS },
  ],
  [
    'de quatro tributos por pagar, numa guia',
    [
      ...tributos(aberta, 'Receita Federal'),
      paga('Encargos', 20_000_00, { origem: 'folha', categoriaId: 'cus-encargos' }),
    ],
    -11_330_00,
    'PAGTO DARF NUMERADO',
    /^São 4 tributos por pagar, que vencem em 10\/06: case a linha com elas em/,
  ],
  [
    'de quatro tributos já pagos à mão, numa guia',
    [...tributos(paga), FOLHA],
    -11_330_00,
    'PAGTO DARF NUMERADO',
    /^PIS \+ COFINS \+ IRPJ \+ CSLL: já constam como pagas, e somam esta linha/,
  ],
  ['de um fornecedor, que soma o mesmo que os tributos', tributos(aberta), -11_330_00, 'PIX CASA DAS TINTAS', null],
  [
    'do arquivo de pagamentos, num débito só',
    [noArquivo('Luz', 300_00), noArquivo('Gás', 120_00), noArquivo('Água', 80_00)],
    -500_00,
    'SISPAG FORNECEDORES',
    /^São as 3 contas do arquivo PG0512\.REM, de 11\/06\/2026: case a linha com elas em "Este pagamento cobre mais de um lançamento, ou conciliar uma parte"\.$/,
  ],
  [
    'do arquivo de pagamentos, e não da conta do mesmo valor que ninguém nomeia',
    [noArquivo('Luz', 300_00), noArquivo('Gás', 200_00), aberta('Aluguel', 500_00, { fornecedorNome: 'Sol Imóveis' })],
    -500_00,
    'PIX LOTE ENVIADO',
    /^São as 2 contas do arquivo PG0512\.REM/,
  ],
  [
    'do arquivo de pagamentos, sem o que o banco recusou',
    [
      noArquivo('Luz', 300_00),
      { ...noArquivo('Papel', 120_00), fornecedorNome: 'Papel Bom' },
      noArquivo('Água', 80_00),
    ],
    -380_00,
    'SISPAG FORNECEDORES',
    /^São as 3 contas do arquivo PG0512\.REM, de 11\/06\/2026, menos a de Papel Bom: case a linha com elas em/,
  ],
  [
    'do arquivo de pagamentos, com dois do valor do que o banco recusou',
    [noArquivo('Luz', 300_00), noArquivo('Gás', 120_00), noArquivo('Água', 120_00)],
    -420_00,
    'SISPAG FORNECEDORES',
    /^São as 3 contas do arquivo .*, menos uma de R\$.120,00: veja qual o banco recusou, e case a linha com as outras em/,
  ],
  [
    'da conta de um arquivo, e não das outras dele, que somam o mesmo',
    [noArquivo('Luz', 300_00), noArquivo('Gás', 120_00), noArquivo('Água', 180_00)],
    -300_00,
    'PIX LOTE ENVIADO',
    null,
  ],
  [
    'de quem o banco nomeia, e não do arquivo que soma o mesmo',
    [noArquivo('Luz', 300_00), noArquivo('Gás', 200_00), aberta('Aluguel', 500_00, { fornecedorNome: 'Sol Imóveis' })],
    -500_00,
    'PIX SOL IMOVEIS',
    /^Este valor é o de "Sol Imóveis — Aluguel"/,
  ],
  [
    'de duas contas de quem o banco nomeia',
    [aberta('Tecido', 900_00, { fornecedorNome: 'Malharia Boa' }), ATRASADA],
    -1_800_00,
    'PIX MALHARIA B',
    /^São 2 contas de Malharia Boa por pagar, que vencem em 20\/05 e 10\/06: case a linha com elas em/,
  ],
  [
    'de outro, parecido',
    [aberta('Malha', 900_00, { fornecedorNome: 'Sol' })],
    -893_00,
    'PAGTO PAPELARIA CENT',
    null,
    { cadastrados: CADASTRADOS },
  ],
  [
    'da fatura do cartão, e não o que se parece com ela',
    [paga('Comissão', 1_410_79)],
    -1_406_77,
    'PAGTO FATURA CARTAO',
    /^Parece uma transferência para Cartão da empresa\./,
  ],
  [
    'de uma compra no débito',
    [aberta('Malha', 100_00), paga('Gás', 100_00)],
    -100_00,
    'COMPRA CARTAO DEB POSTO SUL',
    null,
  ],
  [
    'parecido com os encargos da folha, a quem não é dela',
    [paga('Encargos', 2_000_00, { origem: 'folha', categoriaId: 'cus-encargos' })],
    -1_990_00,
    'PIX ZECA',
    null,
  ],
  [
    'da guia do dia 20, do que se reteve da folha paga à mão no dia 5',
    [{ ...FOLHA, pagamentos: [{ em: '2026-05-25', valorCentavos: 6_000_00 }] }],
    -400_00,
    'DARF',
    /^Parte da folha 04\/2026/,
  ],
  [
    'da guia do dia 20, e não do que se retém da folha seguinte',
    [{ ...FOLHA, pagamentos: [{ em: '2026-06-27', valorCentavos: 6_000_00 }] }],
    -400_00,
    'DARF',
    null,
  ],
])('o dinheiro %s', (_, titulos, valorCentavos, memo, esperado, mais = {}) => {
  const faturas = titulos.filter((um): um is Fatura => 'clienteId' in um)
  const despesas = titulos.filter((um): um is Despesa => !('clienteId' in um))
  // Gives the invoices' client a readable name, which a memo can then contain. The row with
  // another `clienteId` on the line must stay silent even though the amount and the memo still
  // agree.
  const nomesDeClientes = new Map([['alfa', 'Alfa']])
  // `mais` comes last so that a row can add transfers, known names, expenses still to be launched
  // or a closed month without the other rows having to mention them.
  const livros = { faturas, despesas, contaId: 'esta', contas: CONTAS, nomesDeClientes, ...mais }
  // The same extras also go into the line, because some of them, such as `funcionario`,
  // `categoriaId` and `clienteId`, describe the line rather than the books. An extra meant for one
  // side is therefore present on both.
  const linha = { data: DIA, valorCentavos, memo, ...mais }
  // The line is passed twice: first to find what the books say, then to let the warning take into
  // account what the user has already chosen for it.
  const aviso = avisoDoJaLancado(jaNosLivros(livros)(linha), linha)
  // The two branches are both needed. Skipping the null rows would let a loose match pass
  // unnoticed, such as a debit card purchase taken for an open bill of the same amount.
  if (esperado) expect(aviso).toMatch(esperado)
  else expect(aviso).toBeNull()
})

/**
 * The digits of this document reappear in the memo below, so the person can be recognised by
 * document as well as by name.
 */
const ANA = { id: 'ana', nome: 'Ana', cpfDigitos: '52998224725' }
const PIX_DA_ANA = `PIX ENVIADO ANA ${ANA.cpfDigitos}`
/**
 * One sum owed to a person. `em` is the day it is owed, `competencia` the payroll month it belongs
 * to; the two are kept apart because a return or a repeat may come weeks after the first and still
 * concern the second.
 */
const devido = (oQue: Devido['oQue'], em: string, centavos: number, quem: Partial<Devido> = {}): Devido => ({
  oQue,
  competencia: '2026-06',
  empresaId: 'e1',
  funcionarioId: 'ana',
  nome: 'Ana',
  em,
  centavos,
  ...quem,
})
/**
 * A null `funcionarioId` marks a sum for several people together. Fixtures put it beside an
 * individual sum, so the same payroll can be met as one person's payment or as a single debit for
 * everybody.
 */
const DE_TODOS = { funcionarioId: null, nome: '16 pessoas', pessoas: 16 }
/**
 * Sixteen times 1.200,00 is 19.200,00. When the bank took 18.000,00, exactly one advance is
 * missing, and a payment of 1.200,00 to a stranger may be that one. When it took 15.000,00 the gap
 * is 4.200,00, and nothing may be suggested.
 */
const ADIANTADOS = [devido('adiantamento', DIA, 1_200_00), devido('adiantamento', DIA, 19_200_00, DE_TODOS)]
/**
 * Sixteen times 1.551,40 is 24.822,40. Later rows subtract from this total: 23.271,00 leaves out
 * one salary and 21.719,60 leaves out two.
 */
const SALARIOS = [devido('salario', DIA, 1_551_40), devido('salario', DIA, 24_822_40, DE_TODOS)]
/**
 * The month goes into both the description, hence the id, and `competenciaFolha`, so texts and
 * matches can be checked for pointing to the right month.
 */
const daFolha = (mes: string, valorCentavos: number, mais: Partial<Despesa> = {}) =>
  aberta(`Salários ${mes}`, valorCentavos, {
    origem: 'folha',
    categoriaId: 'cus-salario',
    competenciaFolha: mes,
    ...mais,
  })
/** O mês anterior, pago, espera pelas guias com o que se reteve. */
const MAIO = daFolha('2026-05', 17_801_60)
/**
 * Has exactly the amount of the individual advance. It is present so that a line naming the
 * employee is not answered with someone else's bill just because the figures agree.
 */
const DO_ELETRICISTA = aberta('Reparo', 1_200_00, { fornecedorNome: 'Josué Tavares' })
/**
 * Large enough to leave room after the bank has taken all the salaries: 28.000,00 − 24.822,40 =
 * 3.177,60. An answer about an already paid salary therefore comes from the earlier line and not
 * from a lack of balance.
 */
const JUNHO = daFolha('2026-06', 28_000_00, { dataVencimento: '2026-07-06' })
/** Com a linha de outra pessoa a seguir: da primeira, só fica o começo do que o banco escreveu. */
const pagaPeloBanco = (folha: Despesa, valorCentavos: number, memo: string, fitid = 'antes'): Despesa => {
  // The earlier line went wholly to this one expense, so its share equals its total. The tests
  // compare that figure with the amounts owed to work out who was included.
  const rateio = { titulos: 1, totalCentavos: valorCentavos, parteCentavos: valorCentavos }
  const conciliacao = { fitid, em: '2026-06-10', memo, rateio }
  // A second line, carrying another person's document, is reconciled after the first. It replaces
  // the first as the current one, so the first must be found again in what was kept of it.
  const daOutra = { fitid: 'depois', em: '2026-06-10', memo: 'PIX 39053344705' }
  // The first reconciliation is put on the expense before stamping, because `carimbar` has to see
  // the previous line in order to keep a trace of it. Using the real function keeps the fixture in
  // step with the format it writes.
  const { campos } = carimbar({ ...folha, conciliacao }, daOutra, '')
  // Only the stamped fields are added to the original expense. The complete first reconciliation
  // was given to `carimbar` alone, so the tests depend on the shortened trace, as real books
  // would.
  return { ...folha, ...campos }
}

// Each row holds what was owed, the expenses, the amount, the memo and the expected text, where an
// empty text expects no message. The same payment is tried before and after the payroll is
// launched: an advance of 1.200,00 is told to wait when only May exists, and becomes part of the
// June payroll once that is there. Others check that a salary is not paid twice: 1.551,40 is
// refused if the bank already took 24.822,40 for everybody, but is accepted after a colleague's
// equal payment.
test.each<[string, Devido[], Despesa[], number, string, string]>([
  [
    'o adiantamento antes de a folha ser lançada',
    ADIANTADOS,
    [MAIO, DO_ELETRICISTA],
    -1_200_00,
    PIX_DA_ANA,
    'É o adiantamento de Ana de 06/2026: deixe esta linha para quando a folha for lançada.',
  ],
  [
    'o adiantamento depois dela',
    ADIANTADOS,
    [MAIO, JUNHO],
    -1_200_00,
    PIX_DA_ANA,
    'Parte da folha 06/2026 — Salários 2026-06',
  ],
  [
    'o adiantamento de todos numa linha',
    ADIANTADOS,
    [MAIO],
    -19_200_00,
    'DEB TRANSF',
    'É o adiantamento de 16 pessoas de 06/2026: deixe esta linha para quando a folha for lançada. Se só mudou de conta, registre a transferência.',
  ],
  [
    'o de todos, depois dela',
    ADIANTADOS,
    [MAIO, JUNHO],
    -19_200_00,
    'DEB TRANSF',
    'Pode ser da folha 06/2026, por pagar em 1 conta',
  ],
  [
    'uma parte do adiantamento, que o banco levou em duas vezes',
    [...ADIANTADOS, devido('adiantamento', DIA, 60_000_00, { ...DE_TODOS, empresaId: 'e2' })],
    [MAIO],
    -11_520_00,
    'SISPAG SALARIOS',
    'Pode ser uma parte do adiantamento de 16 pessoas de 06/2026: deixe esta linha para quando a folha for lançada.',
  ],
  [
    'uma parte dele, com a folha já lançada, que ainda tarda a vencer',
    [devido('adiantamento', DIA, 19_200_00, DE_TODOS)],
    [MAIO, { ...JUNHO, dataVencimento: '2026-07-20' }],
    -11_520_00,
    'SISPAG SALARIOS',
    'Pode ser da folha 06/2026, por pagar em 1 conta',
  ],
  [
    'uma parte do 13º de todos',
    [devido('decimo', DIA, 16_000_00, DE_TODOS)],
    [MAIO],
    -9_000_00,
    'PAGTO SALARIO',
    'Pode ser uma parte do 13º de 16 pessoas: crie a despesa em "Provisões',
  ],
  ['de alguém que se paga pelo mesmo meio', ADIANTADOS, [], -900_00, 'SISPAG JOSUE TAVARES', ''],
  ['o que só passou para a conta de onde sai', ADIANTADOS, [MAIO], -19_200_00, 'TRANSF ENTRE CONTAS 12345-6', ''],
  ['o mesmo valor, com o documento de outro', ADIANTADOS, [MAIO], -19_200_00, 'PIX 11222333000181', ''],
  [
    'o salário que se pagou antes de lançar a folha',
    SALARIOS,
    [MAIO],
    -1_551_40,
    PIX_DA_ANA,
    'É o salário de 06/2026. A folha está fechada e ainda não foi lançada no Contas a Pagar: lance-a antes.',
  ],
  [
    'a folha que se lançou à mão no mês em que se paga',
    SALARIOS,
    [aberta('Folha', 30_000_00, { dataCompetencia: DIA })],
    -1_551_40,
    PIX_DA_ANA,
    'Parte da folha 06/2026 — Folha',
  ],
  [
    'o salário, com uma conta pequena na categoria dele',
    SALARIOS,
    [aberta('Costura', 220_00, { categoriaId: 'cus-salario', dataCompetencia: DIA })],
    -1_551_40,
    PIX_DA_ANA,
    'É o salário de 06/2026. A folha está fechada e ainda não foi lançada',
  ],
  [
    'o adiantamento de quem recebeu um reembolso do mesmo valor',
    ADIANTADOS,
    [JUNHO, pagaPeloBanco(paga('Reembolso', 1_200_00), 1_200_00, PIX_DA_ANA)],
    -1_200_00,
    PIX_DA_ANA,
    'Parte da folha 06/2026',
  ],
  [
    'o salário que já não cabe na folha',
    SALARIOS,
    [daFolha('2026-06', 1_000_00)],
    -1_551_40,
    PIX_DA_ANA,
    'É o salário de Ana de 06/2026, e o que falta pagar dessa folha não chega a este valor',
  ],
  [
    'o salário mandado duas vezes',
    SALARIOS,
    [pagaPeloBanco(JUNHO, 1_551_40, `PIX ENVIADO ANA APARECIDA DOS SANTOS OLIVEIRA DA CONCEICAO ${ANA.cpfDigitos}`)],
    -1_551_40,
    PIX_DA_ANA,
    'Ana já recebeu os R$ 1.551,40 desta folha em 10/06/2026: confira se não foi paga duas vezes.',
  ],
  [
    'o salário de quem já estava no débito de todos',
    SALARIOS,
    [pagaPeloBanco(JUNHO, 24_822_40, 'DEB TRANSF')],
    -1_551_40,
    PIX_DA_ANA,
    'Ana já recebeu os R$ 1.551,40 desta folha em 10/06/2026',
  ],
  [
    'o salário, com o da colega já pago',
    SALARIOS,
    [pagaPeloBanco(JUNHO, 1_551_40, 'PIX 11144477735')],
    -1_551_40,
    PIX_DA_ANA,
    'Parte da folha 06/2026',
  ],
  [
    'o salário que o banco não levou com os outros, e se paga a quem a pessoa disse',
    SALARIOS,
    [pagaPeloBanco(JUNHO, 23_271_00, 'SISPAG SALARIOS')],
    -1_551_40,
    'PIX ENVIADO 39053344705 ROSANGELA',
    'Pode ser da folha 06/2026: o salário de Ana, pago a outra pessoa. Case a linha com a conta da folha em',
  ],
  [
    'o de um de dois que ganham o mesmo, com o do outro já pago à parte',
    [...SALARIOS, devido('salario', DIA, 1_551_40, { funcionarioId: 'bia', nome: 'Bia' })],
    [
      pagaPeloBanco(JUNHO, 21_719_60, 'SISPAG SALARIOS'),
      { ...pagaPeloBanco(JUNHO, 1_551_40, 'PIX ENVIADO BIA 11144477735', 'a dela'), id: 'outro posto' },
    ],
    -1_551_40,
    'PIX ENVIADO 39053344705 ROSANGELA',
    'pago a outra pessoa. Case a linha com a conta da folha em',
  ],
  [
    'o mesmo valor, quando o banco já levou os de todos',
    SALARIOS,
    [pagaPeloBanco(JUNHO, 24_822_40, 'SISPAG SALARIOS')],
    -1_551_40,
    'PIX ENVIADO 39053344705 ROSANGELA',
    '',
  ],
  [
    'o de um de dois que ganham o mesmo',
    [...SALARIOS, devido('salario', DIA, 1_551_40, { funcionarioId: 'bia', nome: 'Bia' })],
    [pagaPeloBanco(JUNHO, 23_271_00, 'SISPAG SALARIOS')],
    -1_551_40,
    'PIX ENVIADO 39053344705 ROSANGELA',
    'Pode ser da folha 06/2026: o salário de Ana ou de Bia, pago a outra pessoa.',
  ],
  [
    'o adiantamento que o banco não levou com os outros, e se paga a quem a pessoa disse',
    ADIANTADOS,
    [pagaPeloBanco(JUNHO, 18_000_00, 'SISPAG SALARIOS')],
    -1_200_00,
    'PIX ENVIADO 39053344705 ROSANGELA',
    'Pode ser da folha 06/2026: o adiantamento de Ana, pago a outra pessoa.',
  ],
  [
    'o mesmo valor, sem que faltasse só ela no que o banco levou',
    ADIANTADOS,
    [pagaPeloBanco(JUNHO, 15_000_00, 'SISPAG SALARIOS')],
    -1_200_00,
    'PIX ENVIADO 39053344705 ROSANGELA',
    '',
  ],
  [
    'o salário que ele não levou, quando na outra empresa há quem ganhe o mesmo',
    [devido('salario', DIA, 1_551_40, { empresaId: 'e2', funcionarioId: 'rui', nome: 'Rui' }), ...SALARIOS],
    [{ ...pagaPeloBanco(JUNHO, 23_271_00, 'SISPAG SALARIOS'), empresaId: 'e1' }],
    -1_551_40,
    'PIX ENVIADO 39053344705 ROSANGELA',
    'Pode ser da folha 06/2026: o salário de Ana, pago a outra pessoa.',
  ],
  [
    'as férias',
    [devido('ferias', DIA, 2_450_98)],
    [MAIO, JUNHO],
    -2_450_98,
    PIX_DA_ANA,
    'São as férias de Ana: crie a despesa em "Provisões (férias, 13º, rescisão)".',
  ],
  [
    'a rescisão',
    [devido('rescisao', DIA, 4_100_00)],
    [MAIO, JUNHO],
    -4_100_00,
    PIX_DA_ANA,
    'É a rescisão de Ana: case a linha com as contas dela em "Este pagamento cobre mais de um lançamento',
  ],
  [
    'a rescisão de um colega nunca',
    [],
    [aberta('Rescisão — Davi', 4_100_00, { origem: 'rescisao', categoriaId: 'cus-salario' })],
    -1_200_00,
    PIX_DA_ANA,
    '',
  ],
  [
    'o salário que o banco devolveu',
    [...SALARIOS, devido('salario', DIA, 1_551_40, { funcionarioId: 'bia', nome: 'Bia' })],
    [pagaPeloBanco(JUNHO, 24_822_40, 'DEB TRANSF')],
    1_551_40,
    'TED DEVOLVIDA',
    'Pode ser o salário de Ana ou de Bia, que voltou: ignore esta linha e também a do novo pagamento.',
  ],
])('do que se devia às pessoas, a linha é %s', (_, devidos, despesas, valorCentavos, memo, esperado) => {
  // The person counts as identified only when the memo is exactly this constant. In the other rows
  // the line arrives without an employee, and the answer has to rest on the memo, the amount and
  // the date.
  const funcionario = memo === PIX_DA_ANA ? ANA : null
  // The account that pays the payroll has the number cited by the row about money moved between
  // accounts. That row must stay silent although the amount equals everybody's advance.
  const contas = [{ id: 'folha', apelido: 'Folha', conta: '12345-6' }]
  const { folha, recados, candidatos } = jaNosLivros({ faturas: [], despesas, devidos, contas, contaId: 'esta' })({
    data: DIA,
    valorCentavos,
    memo,
    funcionario,
  })
  // The formatter separates the currency sign from the figure with a non-breaking space, while the
  // expected texts are typed with an ordinary one. Without this replacement the texts that quote
  // an amount would never match.
  const ditas = [...folha, ...recados].map(({ texto }) => texto.replaceAll('\u00a0', ' '))
  // Exactly one message, or none, and no candidate expense at all. Comparing both counts together
  // shows at once whether an unwanted suggestion came from a second message or from an expense of
  // similar amount.
  expect([ditas.length, candidatos.length]).toEqual([esperado ? 1 : 0, 0])
  // Proves nothing for an empty `esperado`, since every string contains the empty one. For those
  // rows the count above is the real check.
  expect(ditas.join()).toContain(esperado)
})

// A termination is booked as two expenses but leaves the bank as one payment: 3.000,00 + 1.100,00
// = 4.100,00. `juntas` must bring the ids of both. If one is already paid, the rest no longer adds
// up to the line and nothing may be preselected.
test.each<[string, Devido, string, Partial<Despesa>, string[] | undefined]>([
  ['a rescisão', devido('rescisao', DIA, 4_100_00), PIX_DA_ANA, {}, ['custo', 'provisao']],
  ['a de várias pessoas', devido('rescisao', DIA, 4_100_00, DE_TODOS), 'DEB', {}, ['custo', 'provisao']],
  ['a que já se pagou em parte', devido('rescisao', DIA, 4_100_00), PIX_DA_ANA, { status: 'Pago' }, undefined],
])('%s são duas contas, e um dinheiro só: as duas já vêm escolhidas', (_, devida, memo, mais, esperadas) => {
  // The origin, the person, the due date and the company are shared by the two halves. The third
  // expense keeps the origin but changes person and due date, so it must stay out of the
  // selection.
  const daRescisao = { origem: 'rescisao', fornecedorNome: 'Ana', dataVencimento: DIA, empresaId: 'e1' }
  // The ids are replaced by short ones, and the expected list has them in this same order.
  const despesas = [
    { ...aberta('Rescisão — Ana', 3_000_00, daRescisao), id: 'custo' },
    { ...aberta('Rescisão — Ana (férias)', 1_100_00, { ...daRescisao, ...mais }), id: 'provisao' },
    aberta('Rescisão — Davi', 900_00, { ...daRescisao, fornecedorNome: 'Davi', dataVencimento: '2026-06-30' }),
  ]
  // A sum owed to several people has no single employee, so that row must find the two expenses
  // without being told whose they are.
  const funcionario = devida.funcionarioId ? ANA : null
  const linha = { data: DIA, valorCentavos: -4_100_00, memo, funcionario }
  expect(jaNosLivros({ faturas: [], despesas, devidos: [devida] })(linha).recados[0]?.juntas).toEqual(esperadas)
})

/**
 * Owed two days before the return and four days before `DIA`, which gives the sequence these tests
 * need: paid on the 8th, returned on the 10th, paid again on the 12th.
 */
const NO_DIA_8 = [devido('salario', '2026-06-08', 1_551_40), devido('salario', '2026-06-08', 24_822_40, DE_TODOS)]
/**
 * Positive, because the money came back in. The memo speaks of a returned salary payment but names
 * nobody, so the person has to be deduced from the amount.
 */
const VOLTOU = { data: '2026-06-10', valorCentavos: 1_551_40, memo: 'DEVOL PAGTO SALARIO' }
/**
 * The same return after someone has ignored it. The line is no longer waiting, but its key still
 * ends with the date and the cents, 155140 for 1.551,40, and that is enough to recognise it later.
 */
const IGNORADA = { ignoradosComProva: ['x~2026-06-10~155140'] }
/**
 * A payment to her alone that went out before the return. With it present, the later line is
 * expected to be ordinary payroll again, and no longer a repeat of what left with everybody's.
 */
const SO_DELA = { data: '2026-06-09', valorCentavos: -1_551_40, memo: 'PIX ENVIADO ANA' }

// The rows keep the amounts fixed and change who received the second payment and what is known of
// the return. A credit explained by a transfer between accounts does not count as a return, and a
// supplier who charges the same amount must get no message.
test.each<[string, string, object, string]>([
  ['a ela', PIX_DA_ANA, { porResolver: [VOLTOU] }, 'Em 10/06/2026 voltou o salário de Ana'],
  [
    'a quem ela disse',
    'PIX ENVIADO 39053344705 ROSANGELA',
    { porResolver: [VOLTOU] },
    'Em 10/06/2026 voltou o salário',
  ],
  [
    'com a devolução já ignorada',
    PIX_DA_ANA,
    { contas: [{ id: 'esta', ...IGNORADA }] },
    'Em 10/06/2026 voltou o salário',
  ],
  ['depois de o dela ter saído sozinho', PIX_DA_ANA, { porResolver: [SO_DELA, VOLTOU] }, 'Parte da folha 06/2026'],
  [
    'com dinheiro que só veio de outra conta',
    PIX_DA_ANA,
    { contas: [{ id: 'esta', ...IGNORADA }], transferencias: [{ ...levada('a', 'esta', 1_551_40), em: '2026-06-10' }] },
    'Parte da folha 06/2026',
  ],
  ['a um fornecedor, que cobra o mesmo', 'PIX PAPELARIA CENT', { porResolver: [VOLTOU], cadastrados: CADASTRADOS }, ''],
])('o salário que o banco devolveu e se paga outra vez, %s', (_, memo, mais, esperado) => {
  const linha = { data: DIA, valorCentavos: -1_551_40, memo, funcionario: memo === PIX_DA_ANA ? ANA : null }
  // Taken out separately because the tested line still has to be appended to it. Rows that give no
  // list start from an empty one.
  const { porResolver = [] } = mais as { porResolver?: object[] }
  const livros = { faturas: [], despesas: [JUNHO], devidos: NO_DIA_8, contaId: 'esta', ...mais }
  // The line asked about is itself among the unresolved ones, as it would be in a real statement.
  // The new list is written after the spread so that it replaces the row's own, which lacks that
  // line.
  const { folha, recados } = jaNosLivros({ ...livros, porResolver: [...porResolver, linha] as never })(linha)
  const ditas = [...folha, ...recados].map(({ texto }) => texto)
  // Compares the whole list, so a correct message accompanied by a second one also fails.
  expect(ditas).toEqual(esperado ? [expect.stringContaining(esperado)] : [])
  // Only the answer about a return tells the user to ignore both lines. The payroll answer comes
  // in `folha`, so that row has no `recados` and skips this check.
  if (recados[0]) expect(ditas[0]).toMatch(/, deste valor\. Se este é o novo pagamento, ignore esta linha e aquela\.$/)
})

/**
 * Names a third person and carries a document that is not the employee's. It tests a salary sent
 * to somebody chosen by her, where neither name nor document leads back to the one who was owed.
 */
const A_ROSANGELA = 'PIX ENVIADO 39053344705 ROSANGELA'
const RESERVA = { id: 'a', apelido: 'Reserva' }
const EM_JUNHO = 'Em 10/06/2026 voltou'
/**
 * Same person and amount, next month. A return from June must not claim a payment that is already
 * explained by what is owed in July.
 */
const DE_JULHO = devido('salario', '2026-07-07', 1_551_40, { competencia: '2026-07' })
/**
 * A supplier's bill with exactly the salary's amount, due on the day of the line that uses it. It
 * separates a payment the memo attributes to the supplier from one that names nobody.
 */
const DO_PEDREIRO = aberta('Obra', 1_551_40, { fornecedorNome: 'Zeca Pedreiro', dataVencimento: '2026-06-25' })

// The date changes per row, from a few days to almost four weeks after the return of 10/06. A long
// wait is accepted when the memo points to the person or to an individual payee, but a payment
// slip of the same amount gets no message. If the return reached another account of the house, the
// text must say which. A return in an account of a different company explains nothing.
test.each<[string, string, string, object, string]>([
  ['à própria pessoa', '2026-06-30', PIX_DA_ANA, { porResolver: [VOLTOU] }, EM_JUNHO],
  ['a quem ela disse', '2026-06-30', A_ROSANGELA, { contas: [{ id: 'esta', ...IGNORADA }] }, EM_JUNHO],
  [
    'por outra conta da casa',
    '2026-06-15',
    A_ROSANGELA,
    { contas: [{ ...RESERVA, ...IGNORADA }] },
    `${EM_JUNHO} à conta Reserva o salário de Ana`,
  ],
  [
    'por outra conta, para onde se passou o dinheiro',
    '2026-06-15',
    A_ROSANGELA,
    { contas: [{ ...RESERVA, ...IGNORADA }], transferencias: [levada('a', 'esta', 1_551_40)] },
    `${EM_JUNHO} à conta Reserva`,
  ],
  [
    'quando o que saiu só a ela já se casou com a folha',
    '2026-06-30',
    PIX_DA_ANA,
    { porResolver: [VOLTOU], despesas: [{ ...pagaPeloBanco(JUNHO, 1_551_40, PIX_DA_ANA), status: 'Pago' }] },
    'deste valor: resolva antes aquela linha.',
  ],
  [
    'e é já o do mês seguinte',
    '2026-07-07',
    PIX_DA_ANA,
    { porResolver: [VOLTOU], devidos: [...NO_DIA_8, DE_JULHO], despesas: [daFolha('2026-07', 28_000_00)] },
    'Parte da folha 07/2026',
  ],
  [
    'e voltou foi o de alguém de outra empresa',
    '2026-06-15',
    A_ROSANGELA,
    {
      contas: [
        { id: 'esta', empresaId: 'e2' },
        { ...RESERVA, ...IGNORADA, empresaId: 'e1' },
      ],
    },
    '',
  ],
  ['e é um boleto do mesmo valor', '2026-06-25', 'PAGTO BOLETO', { porResolver: [VOLTOU] }, ''],
  [
    'e é a conta de quem o banco nomeia',
    '2026-06-25',
    'PIX ZECA PEDREIRO',
    { porResolver: [VOLTOU], despesas: [DO_PEDREIRO] },
    'Obra',
  ],
])('o salário que voltou paga-se muitas vezes semanas depois, %s', (_, data, memo, mais, esperado) => {
  const linha = { data, valorCentavos: -1_551_40, memo, funcionario: memo === PIX_DA_ANA ? ANA : null }
  const { porResolver = [] } = mais as { porResolver?: object[] }
  // A folha já se casou com o que o banco levou de todos.
  const livros = { faturas: [], despesas: [], devidos: NO_DIA_8, contaId: 'esta', ...mais }
  // `mais` may replace the amounts owed, the accounts or the expenses, but the unresolved lines
  // are again rebuilt here so that the tested one is among them.
  const { folha, recados, candidatos } = jaNosLivros({ ...livros, porResolver: [...porResolver, linha] as never })(
    linha,
  )
  // Candidate ids are put in the same list as the messages. A row can then expect either an
  // expense or a text, and still fail if both appear.
  const ditas = [...candidatos.map(({ id }) => id), ...[...folha, ...recados].map(({ texto }) => texto)]
  expect(ditas).toEqual(esperado ? [expect.stringContaining(esperado)] : [])
})

// Three people were owed 600,00 each, and one payment came back on the 22nd. On the 23rd an
// outsider is paid 600,00 too, before the employee in the list. The return must be kept for the
// employee, since giving it to the first equal payment would leave her real repeat unexplained.
test('o que voltou pagou-se a quem se devia, e não a quem antes se pagou o mesmo por outra coisa', () => {
  const adiantados = ['ana', 'bia', 'rui'].map(id =>
    devido('adiantamento', '2026-06-19', 600_00, { funcionarioId: id, nome: id }),
  )
  const devidos = [...adiantados, devido('adiantamento', '2026-06-19', 1_800_00, { ...DE_TODOS, pessoas: 3 })]
  const linha = (data: string, valorCentavos: number, memo: string) => ({ data, valorCentavos, memo })
  const [voltou, pintor] = [linha('2026-06-22', 600_00, 'DEVOL PAGTO SALARIO'), 'PIX ENVIADO ZECA PINTOR']
  // Tried with both payments on the same day and with hers a day later. In the second case the
  // outsider is also the earliest in date, so neither list order nor date may decide.
  const ditas = ['2026-06-23', '2026-06-24'].map(data => {
    const sairam = [linha('2026-06-23', -600_00, pintor), { ...linha(data, -600_00, PIX_DA_ANA), funcionario: ANA }]
    // Built once per date with the return and both payments, because deciding which of them
    // answers the return requires seeing them all together.
    const perguntar = jaNosLivros({
      faturas: [],
      despesas: [],
      devidos,
      contaId: 'esta',
      porResolver: [voltou, ...sairam],
    })
    // Cuts the text right after the name and its comma, 43 characters in all, so the comparison
    // shows who was chosen without fixing the rest of the wording. The outsider's line has no
    // message and gives undefined.
    return sairam.map(um => perguntar(um).recados[0]?.texto.slice(0, 43))
  })
  expect(ditas).toEqual(Array(2).fill([undefined, 'Em 22/06/2026 voltou o adiantamento de ana,']))
})

// The memo names no one, so both readings stay open: the bill of 1.551,40 and the repeat of the
// returned salary. Hiding either would decide for the user, and `pedeUmOlhar` marks the message as
// one that needs a human choice.
test('quando o banco não diz a quem pagou, a conta do mesmo valor também se mostra, e alguém escolhe', () => {
  const linha = { data: '2026-06-25', valorCentavos: -1_551_40, memo: 'PIX ENVIADO' }
  const livros = { faturas: [], despesas: [DO_PEDREIRO], devidos: NO_DIA_8, contaId: 'esta' }
  const { candidatos, recados } = jaNosLivros({ ...livros, porResolver: [VOLTOU, linha] })(linha)
  expect([candidatos.map(({ id }) => id), recados]).toEqual([
    ['Obra'],
    [{ texto: expect.stringContaining(EM_JUNHO), pedeUmOlhar: true }],
  ])
})

// Four movements of 1.000,00 in sequence: back on the 8th, out on the 16th, back on the 22nd, out
// on the 23rd. As the amounts are identical, each repeat has to be paired with its own return by
// time, and each return with what was owed just before it.
test('o adiantamento e o salário do mesmo valor que voltam pagam-se outra vez cada um pelo seu', () => {
  const devidos = [devido('salario', '2026-06-05', 1_000_00), devido('adiantamento', '2026-06-19', 1_000_00)]
  // Incoming lines carry no employee, as the bank does not say whose money returned; outgoing ones
  // do. The later filter relies on that difference to pick the two repeats.
  const passou = ([data, entrou, memo]: [string, boolean, string]) => ({
    data,
    memo,
    valorCentavos: entrou ? 1_000_00 : -1_000_00,
    funcionario: entrou ? null : ANA,
  })
  const porResolver = [
    passou(['2026-06-08', true, 'DEVOL PAGTO SALARIO']),
    passou(['2026-06-16', false, PIX_DA_ANA]),
    passou(['2026-06-22', true, 'DEVOL PAGTO SALARIO']),
    passou(['2026-06-23', false, PIX_DA_ANA]),
  ]
  // A single responder answers for both repeats, which shows that asking about the first does not
  // use up or move the return belonging to the second.
  const responder = jaNosLivros({ faturas: [], despesas: [], devidos, contaId: 'esta', porResolver })
  expect(porResolver.filter(um => um.funcionario).map(um => responder(um).recados[0]?.texto)).toEqual([
    expect.stringContaining('Em 08/06/2026 voltou o salário de Ana'),
    expect.stringContaining('Em 22/06/2026 voltou o adiantamento de Ana'),
  ])
})

// One salary, 1.551,40, is accepted from any memo that announces a returned payment. A sum of two,
// 3.191,47, is easier to hit by chance, so it also needs words about salaries: the same supplier
// memo is accepted for the first amount and refused for the second.
test.each([
  ['PIX RECEBIDO PAPELARIA CENT', 1_551_40, false],
  ['DEVOL PIX PAPELARIA CENT', 1_551_40, true],
  ['ESTORNO COMPRA CARTAO', 3_191_47, false],
  ['ESTORNO SISPAG SALARIOS', 3_191_47, true],
  ['DEVOL PIX PAPELARIA CENT', 3_191_47, false],
])('"%s" é um salário que voltou só se o banco disser que devolve um pagamento', (memo, valorCentavos, voltou) => {
  // Everybody's salaries have already left in one debit of 24.822,40, so there is something that
  // could have come back.
  const livros = { faturas: [], despesas: [pagaPeloBanco(JUNHO, 24_822_40, 'SISPAG SALARIOS')], contaId: 'esta' }
  // `DA_BIA` is declared further down. That works because the test body runs after the whole
  // module has been evaluated; used directly in the table above, it would throw.
  const devidos = [...NO_DIA_8, DA_BIA]
  const { recados } = jaNosLivros({ ...livros, devidos, cadastrados: CADASTRADOS })({ data: DIA, valorCentavos, memo })
  expect(recados.length).toBe(Number(voltou))
})

/**
 * The cents differ from person to person, so a sum of two identifies its members: 3.191,47 can
 * only be this salary plus the one of 1.551,40.
 */
const DA_BIA = devido('salario', '2026-06-08', 1_640_07, { funcionarioId: 'bia', nome: 'Bia' })
const DO_DAVI = devido('salario', '2026-06-08', 1_702_11, { funcionarioId: 'davi', nome: 'Davi' })
/**
 * One incoming line for two salaries, 1.551,40 + 1.640,07 = 3.191,47. No single amount owed equals
 * it, so it has to be taken apart.
 */
const VOLTARAM = { ...VOLTOU, valorCentavos: 1_551_40 + 1_640_07 }
const A_BIA = { data: '2026-06-11', valorCentavos: -1_640_07, memo: 'PIX ENVIADO BIA' }
const COM_OS_DE_OUTROS = 'Em 10/06/2026 voltou o salário de Ana, com o de outros. Se este é o novo pagamento, ignore'

// The person's repeat is recognised whether or not the colleague's has already gone out. It falls
// back to ordinary payroll when the sum is made of other salaries, 1.640,07 + 1.702,11 = 3.342,18,
// when the credit does not speak of a return, or when the salaries had not left together.
test.each<[string, object[], string[], string, string?, number?]>([
  ['depois do de um colega', [VOLTARAM, A_BIA], [], COM_OS_DE_OUTROS],
  ['antes do de um colega', [VOLTARAM], [], COM_OS_DE_OUTROS],
  ['com a devolução já ignorada', [], ['x~2026-06-10~319147'], COM_OS_DE_OUTROS],
  ['e voltaram só os dos colegas', [{ ...VOLTARAM, valorCentavos: 1_640_07 + 1_702_11 }], [], 'Parte da folha 06/2026'],
  ['e o que entrou não fala de devolução', [{ ...VOLTARAM, memo: 'CRED TED' }], [], 'Parte da folha 06/2026'],
  ['e a folha saiu num Pix a cada um', [VOLTARAM], [], 'Parte da folha 06/2026', 'PIX ENVIADO 11144477735'],
  [
    'e o dele ainda não tinha saído com os de outros',
    [VOLTARAM, A_BIA],
    [],
    'Parte da folha 06/2026',
    'SISPAG SALARIOS',
    1_500_00,
  ],
])('de vários salários devolvidos numa soma, um paga-se outra vez, %s', (...caso) => {
  // Rows leave out the last two values to get a batch memo and 12.000,00 taken by the bank. The
  // last row lowers that to 1.500,00, less than the salary of 1.551,40, so hers cannot have been
  // in that debit.
  const [, outras, ignoradosComProva, esperado, memo = 'SISPAG SALARIOS MESMO BANCO', levou = 12_000_00] = caso
  const linha = { data: DIA, valorCentavos: -1_551_40, memo: PIX_DA_ANA, funcionario: ANA }
  const perguntar = jaNosLivros({
    faturas: [],
    despesas: [pagaPeloBanco(JUNHO, levou, memo)],
    devidos: [...NO_DIA_8, DA_BIA, DO_DAVI],
    contaId: 'esta',
    contas: [{ id: 'esta', apelido: 'Esta', ignoradosComProva }],
    porResolver: [...outras, linha] as (typeof linha)[],
  })
  const { folha, recados } = perguntar(linha)
  expect([...folha, ...recados].map(({ texto }) => texto)).toEqual([expect.stringContaining(esperado)])
  // The rows that expect ordinary payroll stop here, because there the incoming line is not taken
  // as containing this person's salary.
  if (esperado !== COM_OS_DE_OUTROS) return
  // Asks about the other side of the same event. The return must also be recognised as several
  // salaries and advise ignoring it together with the new payments, or the two ends would give
  // conflicting instructions.
  expect(perguntar(VOLTARAM).recados.map(({ texto }) => texto)).toEqual([
    'Pode ser o salário de várias pessoas, que voltou: ignore esta linha e também as dos novos pagamentos.',
  ])
})

// With 300 salaries from 1.500,00 to 1.502,99, many pairs add up to 3.002,00, for instance
// 1.500,00 + 1.502,00. A matching sum thus proves nothing by itself, and a returned rent deposit
// must not be taken for two salaries.
test('numa folha grande dois salários somam qualquer valor: só os devolve a linha que fala de salários', () => {
  // Each salary is one cent above the previous one. That makes the individual amounts distinct
  // while their pair sums overlap heavily.
  const salarios = Array.from({ length: 300 }, (_, i) =>
    devido('salario', '2026-06-08', 1_500_00 + i, { funcionarioId: `${i}`, nome: `Pessoa ${i}` }),
  )
  const total = salarios.reduce((soma, { centavos }) => soma + centavos, 0)
  const devidos = [...salarios, devido('salario', '2026-06-08', total, { ...DE_TODOS, pessoas: 300 })]
  // The payroll is raised to the real total and shown as fully taken by the bank, so the only
  // difference between the two questions is the memo.
  const despesas = [pagaPeloBanco({ ...JUNHO, valorCentavos: total }, total, 'SISPAG SALARIOS')]
  const perguntar = jaNosLivros({ faturas: [], despesas, devidos, contaId: 'esta' })
  const ditos = ['DEVOLUCAO CAUCAO ALUGUEL', 'ESTORNO SISPAG SALARIOS'].map(
    memo => perguntar({ data: DIA, valorCentavos: 3_002_00, memo }).recados.length,
  )
  // No message for the deposit and one for the reversed salaries, with the same amount and date.
  expect(ditos).toEqual([0, 1])
})

const RITA = devido('salario', DIA, 1_551_40, { funcionarioId: 'rita', nome: 'Rita Costa' })
/**
 * Shares the first name and the amount with `RITA`. A memo cut before the surname would fit both,
 * so the tests depend on how many letters the bank left.
 */
const DA_LIMA = { ...RITA, funcionarioId: 'lima', nome: 'Rita Lima' }
const PELO_CPF = 'PIX ENVIADO RITA COSTA 39053344705'

// The memo lacks a document, so the name has to serve, even cut short and with a date stuck to it.
// One letter of the surname is enough to separate the two colleagues. A different surname or
// somebody else's document gives silence. One row leaves 1.560,00 open in the payroll, close to
// the 1.551,40 paid, and the answer must still be a part of the payroll rather than a similar
// bill.
test.each<[string, string, Despesa, string]>([
  ['antes de a folha se lançar', 'PIX TRANSF RITA COS12/06', MAIO, 'É o salário de 06/2026.'],
  ['depois', 'PIX TRANSF RITA COS12/06', JUNHO, 'Parte da folha 06/2026'],
  ['já pago', 'PIX RITA C', pagaPeloBanco(JUNHO, 1_551_40, 'PIX RITA COSTA'), 'Rita Costa já recebeu'],
  ['com um resto parecido na folha', 'PIX RITA C', { ...JUNHO, valorCentavos: 1_560_00 }, 'Parte da folha 06/2026'],
  ['já pago, com o CPF', 'PIX RITA C', pagaPeloBanco(JUNHO, 1_551_40, PELO_CPF), 'Rita Costa já recebeu'],
  ['já pago à colega', 'PIX RITA C', pagaPeloBanco(JUNHO, 1_551_40, 'PIX RITA LIMA'), 'Parte da folha 06/2026'],
  ['de outro sobrenome', 'PIX RITA MOURA', JUNHO, ''],
  ['com o documento de outro', 'PIX RITA COSTA 11222333000181', JUNHO, ''],
])('o salário num Pix sem CPF, %s', (_, memo, folha, esperado) => {
  // Ela é a única da empresa dela: o que é de todos é dela.
  const deTodos = esperado ? [{ ...RITA, funcionarioId: null }] : []
  const livros = { faturas: [], despesas: [folha, DO_ELETRICISTA], devidos: [DA_LIMA, RITA, ...deTodos] }
  const resposta = jaNosLivros(livros)({ data: DIA, valorCentavos: -1_551_40, memo })
  // The second element is taken only to prove it is missing: there may be one answer, whichever of
  // the two lists it comes from.
  const [dita, outra] = [...resposta.folha, ...resposta.recados]
  expect([dita?.texto ?? '', outra]).toEqual([expect.stringContaining(esperado), undefined])
  // Needed because an empty expected text matches any string in the line above, so a wrong message
  // would otherwise pass.
  if (!esperado) expect(dita).toBeUndefined()
  const [razao] = resposta.folha[0]?.razoes ?? []
  // The reason shown to the user must mention the name as well as the amount and the day, since
  // here the name is what separates her from the colleague. Rows answered by a message have no
  // reasons and skip this.
  if (razao) expect(razao.texto).toBe('valor, dia e nome do que se devia a Rita Costa')
})

// Both people fit the shortened memo and earn the same, so the name cannot say whose line it is.
// Counting does: with none or one already paid there is still a salary due, and with two paid the
// third line is one too many.
test('de duas com o mesmo salário e o mesmo começo de nome, cada linha é de uma, e só a terceira está a mais', () => {
  const devidos = [RITA, { ...RITA, funcionarioId: 'coelho', nome: 'Rita Coelho' }]
  const uma = pagaPeloBanco(JUNHO, 1_551_40, 'PIX RITA CO10/06')
  // Has its own id and `fitid`, otherwise the two payments could be taken for the same expense or
  // the same bank line.
  const outra = { ...pagaPeloBanco(JUNHO, 1_551_40, 'PIX RITA COELHO', 'a outra'), id: 'outra' }
  const respostas = [[JUNHO], [uma], [uma, outra]].map(despesas => {
    const linha = { data: DIA, valorCentavos: -1_551_40, memo: 'PIX RITA CO12/06' }
    const { folha, recados } = jaNosLivros({ faturas: [], despesas, devidos })(linha)
    // Reduces each answer to the fragment that matters. Mapping the whole list also reveals an
    // extra message, which would lengthen the result.
    return [...folha, ...recados].map(({ texto }) => /Parte da folha|já recebeu/.exec(texto)?.[0])
  })
  expect(respostas).toEqual([['Parte da folha'], ['Parte da folha'], ['já recebeu']])
})

// A former name helps to recognise a person but may be a colleague's name today. The earlier
// payment is charged to her only when it bears the name she is known by now; a payment to the
// colleague, or to an outsider who merely shares the first name, leaves her salary due.
test.each<[string, string[], string, string, string]>([
  ['a colega que hoje tem esse nome', ['Rita Lima'], 'PIX RITA LIMA', 'PIX RITA COSTA', 'Parte da folha'],
  ['ela própria', ['Rita Lima'], 'PIX RITA COSTA', 'PIX RITA COSTA', 'já recebeu'],
  ['alguém de fora', ['Rita'], 'PIX RITA MOURA', 'PIX RITA COSTA', 'Parte da folha'],
])('a quem deixou um nome não se cobra o que recebeu %s', (_, outrosNomes, jaPaga, memo, esperado) => {
  // The old name of the first person also fits the colleague's current one with its middle name
  // left out. That overlap is the ambiguity under test.
  const devidos = [
    { ...RITA, outrosNomes },
    { ...RITA, funcionarioId: 'lima', nome: 'Rita Moreira Lima' },
  ]
  const despesas = [pagaPeloBanco(JUNHO, 1_551_40, jaPaga)]
  const { folha, recados } = jaNosLivros({ faturas: [], despesas, devidos })({
    data: DIA,
    valorCentavos: -1_551_40,
    memo,
  })
  expect([...folha, ...recados][0]?.texto).toContain(esperado)
})

// An expense may still carry the name a person had when it was written. The rows place the old
// name once on the expense and once among the other names, and the line has to find the expense
// either way. The parameter `devido` hides the helper of that name inside this test.
test.each<[string, Partial<Devido>, Partial<Despesa>]>([
  ['a rescisão, com o de antes', { oQue: 'rescisao' }, { origem: 'rescisao', fornecedorNome: 'Rita Lima' }],
  [
    'as férias, com o de agora',
    { oQue: 'ferias', nome: 'Rita Lima', outrosNomes: ['Rita Costa'] },
    { fornecedorNome: 'Rita Costa' },
  ],
])('a conta de quem mudou de nome oferece-se à linha que a paga: %s', (_, devido, conta) => {
  // The row is spread last so that it can change the type of debt and also swap the current and
  // former names.
  const devidos = [{ ...RITA, outrosNomes: ['Rita Lima'], ...devido }]
  // One expense of the full 1.551,40 and two that add up to it, 1.000,00 + 551,40. The id is the
  // amount in cents written as text.
  const [inteira, ...partes] = [1_551_40, 1_000_00, 551_40].map(valor => aberta(`${valor}`, valor, conta))
  const perguntar = (memo: string, despesas: Despesa[]) =>
    jaNosLivros({ faturas: [], despesas, devidos })({
      data: DIA,
      valorCentavos: -1_551_40,
      memo,
      funcionario: memo === PELO_CPF ? { id: 'rita', nome: 'Rita Costa', cpfDigitos: '39053344705' } : null,
    })
  // Three ways the bank may identify the same person: by one name, by the other, and by document.
  // Only the last comes with the employee already recognised.
  for (const memo of ['PIX RITA LIMA', 'PIX RITA COSTA', PELO_CPF]) {
    expect(perguntar(memo, [inteira!])).toMatchObject({ candidatos: [{ id: inteira!.id }], recados: [] })
    // Joining partial expenses is expected only of a termination, which is the row that sets
    // `origem`. The row about holidays checks just the single full expense.
    if (conta.origem) expect(perguntar(memo, partes).recados[0]?.juntas).toEqual(partes.map(({ id }) => id))
  }
})

const LIMA = { id: 'ana', nome: 'Ana Lima', cpfDigitos: ANA.cpfDigitos }
/**
 * One unpaid night of 220,00, the same amount as the shift below, so a payment could belong to
 * either of them.
 */
const [NOITE] = noitesDe('Ana Lima', [220_00], aberta)
/**
 * Unlike the nights, this one is money sent to the person for a shift and not yet an expense.
 * `turno` supplies the day and post that the message quotes, and `em` is the later day on which it
 * was sent.
 */
const DIARIA = devido('diaria', '2026-06-09', 220_00, {
  nome: 'Ana Lima',
  turno: { data: '2026-06-06', postoId: 'p', postoNome: 'Portaria' },
})
/**
 * The same shift after a bank line created its expense: `criadoPelaLinha` equals the default
 * `fitid` used by `pagaPeloBanco`. With it in the books the shift is settled, and the open night
 * becomes an exact match again.
 */
const CRIADA = pagaPeloBanco(paga('Diária', 220_00, { criadoPelaLinha: 'antes' }), 220_00, 'PIX ANA LIMA')
const A_DIARIA = 'É a diária de 06/06 no posto Portaria: crie a despesa em "Salários e adicionais", nesse posto.'
const TAMBEM =
  'Também foi enviada para pagamento a diária de 06/06 no posto Portaria, do mesmo valor: confira qual delas é.'

// The two lists in each row are the `valorExato` of the candidates, in order, and the messages. A
// single explanation may be marked as exact. When a shift of the same amount was also sent, the
// night stays on offer but loses that mark, and a message asks the user to check which one it is.
test.each<[string, Devido[], Despesa[], boolean[], string[]]>([
  ['só a noite', [], [NOITE!], [true], []],
  ['a noite e a costura', [], [NOITE!, aberta('Costura', 220_00, { fornecedorNome: 'Ana Lima' })], [true, true], []],
  ['a noite e a conta de outra pessoa', [], [NOITE!, aberta('Gás', 220_00, { fornecedorNome: 'Zeca' })], [true], []],
  ['a noite e a diária de um posto', [DIARIA], [NOITE!], [false], [TAMBEM]],
  ['a noite, com a diária já paga', [DIARIA], [NOITE!, CRIADA], [true], []],
  ['só a diária, e nunca a folha', [DIARIA], [MAIO], [], [A_DIARIA]],
  [
    'o adiantamento e um reembolso',
    [devido('adiantamento', DIA, 220_00)],
    [JUNHO, aberta('Táxi', 220_00)],
    [false],
    [],
  ],
])('a um Pix do mesmo valor podem servir: %s', (_, devidos, despesas, exatos, ditos) => {
  // Recognition by name and by document must lead to the same answer, so most rows are asked
  // twice. The advance is asked only with the employee known.
  for (const funcionario of devidos[0]?.oQue === 'adiantamento' ? [LIMA] : [null, LIMA]) {
    const linha = {
      data: DIA,
      valorCentavos: -220_00,
      memo: `PIX ANA LIMA ${funcionario?.cpfDigitos ?? ''}`,
      funcionario,
    }
    const { candidatos, recados, folha } = jaNosLivros({ faturas: [], despesas, devidos })(linha)
    expect(candidatos.map(({ valorExato }) => valorExato)).toEqual(exatos)
    expect(recados.map(({ texto }) => texto)).toEqual(ditos)
    // A shift is never paid out of the payroll, so the payroll list has to stay empty. The check
    // finds the shared fixture by identity, which is why the rows use the constant itself.
    if (devidos.includes(DIARIA)) expect(folha).toEqual([])
  }
})

// The payroll was marked as paid on 30/06 for 28.000,00, while the advance left the bank on 12/06.
// The earlier date must not hide it: the line confirms a part of that payroll instead of asking
// for a new expense.
test('o adiantamento do dia 20 confirma-se na folha que se deu por paga à mão no mês seguinte', () => {
  const folha = { ...JUNHO, status: 'Pago' as const, pagamentos: [{ em: '2026-06-30', valorCentavos: 28_000_00 }] }
  const perguntar = jaNosLivros({ faturas: [], despesas: [folha], devidos: ADIANTADOS })
  for (const valorCentavos of [-1_200_00, -19_200_00]) {
    // The amount decides the memo: the 1.200,00 line names the person, and the 19.200,00 line says
    // only that it is a debit.
    const { aConfirmar } = perguntar({ data: DIA, valorCentavos, memo: valorCentavos < -2_000_00 ? 'DEB' : 'PIX ANA' })
    expect(aConfirmar.map(({ texto }) => texto)).toEqual(['Parte da folha 06/2026, já paga à mão'])
  }
})

// Three equal shifts were sent and two have already been paid, on 14/05 and 17/05. These settle
// the ones sent on 11/05 and 15/05, leaving 10/06 for the new line. Matching by amount and name
// alone could offer an old shift again.
test('das diárias iguais de uma pessoa, cada linha do banco leva a sua', () => {
  const enviada = (em: string) => ({ ...DIARIA, em, turno: { ...DIARIA.turno!, data: em } })
  // Hides the outer helper of the same name, which builds transfers. This one builds the expense
  // that a bank line created, with that line's date serving as its identifier.
  const levada = (em: string) => {
    const rateio = { titulos: 1, totalCentavos: 220_00, parteCentavos: 220_00 }
    const conciliacao = { fitid: em, em, memo: 'PIX ANA LIMA', rateio }
    const pagamentos = [{ em, valorCentavos: 220_00 }]
    return paga(`Diária ${em}`, 220_00, { criadoPelaLinha: em, conciliacao, pagamentos })
  }
  const devidos = ['2026-05-11', '2026-05-15', '2026-06-10'].map(enviada)
  const despesas = ['2026-05-14', '2026-05-17'].map(levada)
  const resposta = jaNosLivros({ faturas: [], despesas, devidos })({
    data: DIA,
    valorCentavos: -220_00,
    memo: 'PIX ANA L',
  })
  expect(resposta.recados[0]?.texto).toContain('É a diária de 10/06')
})

const daProvisao = (descricao: string, valorCentavos: number, mais: Partial<Despesa> = {}) =>
  aberta(descricao, valorCentavos, { categoriaId: 'cus-provisoes', ...mais })
/**
 * Sixteen times 1.000,00 is 16.000,00, so one expense can match the whole debit or contain one
 * person's share.
 */
const DECIMOS = [devido('decimo', DIA, 1_000_00), devido('decimo', DIA, 16_000_00, DE_TODOS)]
const CRIE = 'crie a despesa em "Provisões'

// Expenses entered by hand vary in wording and category. The right one must be offered in place of
// the advice to create another, while an expense that names a colleague does not count, even with
// the same amount.
test.each<[string, Devido[], Despesa, number, string]>([
  ['o 13º de todos', DECIMOS, daProvisao('13º salário', 16_000_00), -16_000_00, '13º salário'],
  ['o 13º de uma pessoa', DECIMOS, daProvisao('13º salário', 16_000_00), -1_000_00, 'Parte da folha 06/2026'],
  ['o 13º, só com esse nome', DECIMOS, daProvisao('13º, 1ª parcela', 16_000_00), -1_000_00, 'Parte da folha 06/2026'],
  ['o 13º de outra pessoa', DECIMOS, daProvisao('13º salário — Bia', 1_200_00), -1_000_00, CRIE],
  [
    'as férias',
    [devido('ferias', DIA, 2_450_98)],
    aberta('Férias', 2_450_98, { categoriaId: 'cus-salario', fornecedorNome: 'Ana' }),
    -2_450_98,
    'Férias',
  ],
  [
    'as férias de quem ganha o mesmo',
    [devido('ferias', DIA, 2_450_98)],
    aberta('Férias', 2_450_98, { categoriaId: 'cus-salario', fornecedorNome: 'Bia' }),
    -2_450_98,
    CRIE,
  ],
])('%s, que alguém já lançou à mão, não se manda criar outra vez', (_, devidos, conta, valorCentavos, esperado) => {
  // The full thirteenth salary is the only amount here paid for everybody, so it is also what
  // tells whether the line has an employee.
  const daPessoa = valorCentavos !== -16_000_00
  const linha = { data: DIA, valorCentavos, memo: daPessoa ? PIX_DA_ANA : 'DEB', funcionario: daPessoa ? ANA : null }
  // Dated in June, so that an expense without a payroll month can still be placed in the month the
  // money was owed for.
  const despesas = [{ ...conta, dataCompetencia: DIA }]
  const { candidatos, folha, recados } = jaNosLivros({ faturas: [], despesas, devidos })(linha)
  const ditas = [...candidatos.map(({ id }) => id), ...[...folha, ...recados].map(({ texto }) => texto)]
  // A single entry in the combined list shows that finding the expense also removes the advice to
  // create it.
  expect(ditas).toEqual([expect.stringContaining(esperado)])
})

// The message asks the user to create the holiday expense in a certain category. Once that
// category is chosen the warning has to disappear, or the user could never follow the advice; any
// other category, here the salary one, keeps it.
test('na categoria que as férias pedem, a despesa não se recusa; noutra, sim', () => {
  const linha = { data: DIA, valorCentavos: -2_450_98, memo: PIX_DA_ANA, funcionario: ANA }
  const resposta = jaNosLivros({ faturas: [], despesas: [], devidos: [devido('ferias', DIA, 2_450_98)] })(linha)
  expect(avisoDoJaLancado(resposta, { ...linha, categoriaId: 'cus-provisoes' })).toBeNull()
  expect(avisoDoJaLancado(resposta, { ...linha, categoriaId: 'cus-salario' })).toMatch('São as férias de Ana')
})

// The rent equals the line exactly, and the payroll can contain it as one part of 6.000,00. Both
// are returned, the exact amount first, because only the user knows which was paid. No sums owed
// are given here, so the payroll is offered on the strength of the recognised employee.
test('uma conta do valor do salário não esconde a folha a quem concilia o Pix da pessoa', () => {
  const responder = jaNosLivros({ faturas: [], despesas: [FOLHA, paga('Aluguel', 1_800_00)], contaId: 'esta' })
  const funcionario = { id: 'ana', nome: 'Ana', cpfDigitos: '52998224725' }
  const { aConfirmar } = responder({ data: DIA, valorCentavos: -1_800_00, memo: 'PIX', funcionario })
  expect(aConfirmar.map(({ id }) => id)).toEqual(['Aluguel', 'Salários'])
})

// The same rule seen from the other side. With no bank lines at all, an expense marked as paid is
// reported as missing from the statement, but not when its payment names another account: the
// 500,00 left through `a`, so only the 80,00 is missing here.
test('o pago por outra conta não falta neste extrato', () => {
  const despesas = [paga('Energia', 500_00, {}, 'a'), paga('Gás', 80_00)]
  const pedido = { transacoes: [], faturas: [], despesas, fitidsUsados: new Set<string>(), de: DIA, ate: DIA }
  expect(sugerirConciliacao({ ...pedido, contaId: 'esta' }).pagosSemBanco.map(({ id }) => id)).toEqual(['Gás'])
})
