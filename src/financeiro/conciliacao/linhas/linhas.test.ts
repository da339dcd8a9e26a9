/*
 * Exercises the path of a bank statement line, from its raw memo to the batches that act on it,
 * over small fixtures whose ids are readable names. Raw transactions pass through
 * novaLinhaDoExtrato, montarLinhasNaTela joins them with expenses, invoices, accounts and rules,
 * and the counting, filter, reasons and batch helpers read what comes out. One set of nine mounted
 * lines is built once at module level and shared by several tests, which pick lines by fitid, so
 * changing that fixture moves expectations far below it. Tests that need a narrower scene mount
 * their own lines on top of NESSE_DIA.
 */
import { expect, test } from 'vitest'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Fatura } from '@/faturamento/tipos'
import type { Transferencia } from '../../contas/tipos'
import { novaLinhaDoExtrato } from '../casar/linha'
import { contarLinhasNaTela, resumoDasLinhas, textoDosMotivos } from './contagem'
import { porDocumento } from './donoDoDocumento'
import { type FiltroDasLinhas, filtrarLinhasNaTela } from './filtro'
import { avisoDaFolhaAberta, despesaDeFolha } from './folha'
import { categoriaDeTodas, executarLote, loteDeAceite, loteDeDespesas, textoDoFimDoLote } from './lote'
import { contaCitadaNoMemo, documentoDoMemo, favorecidoDoMemo } from './memo'
import { montarLinhasNaTela } from './montarLinhasNaTela'
import { ehABaixaCerta, razoesDoCandidato, textoAoConfirmar } from './razoes'
import { sugestaoDaCobranca } from './sugestaoDaCobranca'
import { transferenciaJaLancada } from './transferenciaJaLancada'

const DIA = '2025-03-05'
const CPF = '52998224725'
/**
 * Spread into the smaller scenes so that each states only what it is about. Keys written after the
 * spread win, which is how one test swaps in an empty funcionarios map.
 */
const NESSE_DIA = {
  de: DIA,
  ate: DIA,
  contas: [],
  resolvidas: new Map(),
  funcionarios: new Map([[CPF, { id: 'ana', nome: 'Ana', cpfDigitos: CPF }]]),
  categorias: new Map(),
}
/**
 * Each account stands for one rule of contaCitadaNoMemo: "esta" is the statement's own account,
 * "curta" has four digits where five are the minimum, and "fechada" is inactive. Only "outra" can
 * be cited.
 */
const CONTAS = [
  { id: 'esta', apelido: 'Movimento', conta: '77777-1' },
  { id: 'outra', apelido: 'Folha', conta: '12345-6' },
  { id: 'curta', apelido: 'Curta', conta: '4321' },
  { id: 'fechada', apelido: 'Fechada', conta: '99999-9', ativo: false },
]

// The second row needs the "|" and "*" turned into spaces before the prefix is matched. In the
// fourth, 12345678901 has the length of a CPF but fails its check digits, and the remaining words
// are all in NAO_SAO_NOME, so nothing is left. PIXELART fails because the prefix must end at a
// space or at the end of the text, and "JO" falls short of three letters.
test.each([
  ['PIX ENVIADO para MARIA DA SILVA 529.982.247-25 05/03', 'Maria da Silva', '***.982.247-**'],
  ['Pagto Boleto|ENERGIA*SUL 11222333000181', 'Energia Sul', '11.222.333/0001-81'],
  ['TED RECEBIDA 12.ABC.345/01DE-35 CONDOMÍNIO SOL', 'Condominio Sol', '12.ABC.345/01DE-35'],
  ['TRANSF ENTRE CONTAS AG 0412 CC 12345678901', '', undefined],
  ['PIXELART COMERCIO', '', undefined],
  ['PIX JO', '', undefined],
])('a descrição "%s"', (memo, favorecido, documento) =>
  expect([favorecidoDoMemo(memo), documentoDoMemo(memo)?.mascarado]).toEqual([favorecido, documento]),
)

// An account matches with or without its check digit: 12345-6 yields the forms 123456 and 12345,
// so both spellings find "outra". The last memo cites two accounts of sufficient length, yet one
// is the statement's own and the other is closed.
test.each([
  ['TED CC 12345', 'outra'],
  ['TED CC 12.345-6', 'outra'],
  ['TED CC 4321', undefined],
  ['TED 77777-1 99999-9', undefined],
])('a conta citada em "%s"', (memo, id) => expect(contaCitadaNoMemo(memo, CONTAS, 'esta')?.id).toBe(id))

// The first two rows share a description and differ only in categoriaId, so the category overrides
// what the words suggest. Being paid, or belonging to cus-provisoes, takes an expense out even
// when its description or origin points to payroll.
test.each<[Partial<Despesa>, boolean]>([
  [{ descricao: 'FGTS folha 03/2025' }, false],
  [{ descricao: 'FGTS folha 03/2025', categoriaId: 'cus-salario' }, true],
  [{ descricao: 'Vale-refeição da folha' }, false],
  [{ descricao: 'Salários de março' }, true],
  [{ descricao: 'Salários de março', status: 'Pago' }, false],
  [{ origem: 'folha', categoriaId: 'des-admin' }, true],
  [{ descricao: 'Provisões da folha', origem: 'folha', categoriaId: 'cus-provisoes' }, false],
])('%o é folha: %s', (campos, e) => expect(despesaDeFolha({ status: 'Pendente', ...campos })).toBe(e))

/**
 * The overrides come last, so a test can replace any default, the pending status and the due date
 * included.
 */
const despesa = (id: string, valorCentavos: number, campos?: Partial<Despesa>): Despesa => ({
  id,
  valorCentavos,
  descricao: id,
  status: 'Pendente',
  dataVencimento: DIA,
  ...campos,
})
/**
 * The memo defaults to the fitid, so a line created without one carries its own label as bank
 * text.
 */
const transacao = (fitid: string, valorCentavos: number, memo = fitid) => ({
  fitid,
  data: DIA,
  valorCentavos,
  memo,
  tipo: '',
})

test('quem cria uma despesa lê que há folha por baixar perto do dia', () => {
  const daFolha = (campos: Partial<Despesa>) => despesa('linha', 1000_00, { origem: 'folha', ...campos })
  // Only the first two count: 1000,00 less the 400,00 already paid leaves 600,00, and the
  // untouched second adds 1000,00, hence 1600,00. The provision, the paid one, the one due two
  // months later and the electricity bill stay out.
  const despesas = [
    daFolha({ categoriaId: 'cus-salario', pagamentos: [{ em: DIA, valorCentavos: 400_00 }] }),
    daFolha({ categoriaId: 'cus-encargos' }),
    daFolha({ categoriaId: 'cus-provisoes' }),
    daFolha({ categoriaId: 'cus-salario', status: 'Pago' }),
    daFolha({ categoriaId: 'cus-salario', dataVencimento: '2025-05-05' }),
    despesa('Luz', 100_00),
  ]
  expect(avisoDaFolhaAberta(despesas, [DIA])).toContain(
    `2 contas da folha em aberto, somando ${formatarCentavos(1600_00)}`,
  )
  // The same expenses seen from a day about a month away from the nearest due dates give no notice
  // at all, and that is null rather than an empty text.
  expect(avisoDaFolhaAberta(despesas, ['2025-04-01'])).toBeNull()
  // The bank line accounts for 5000,00 through this rateio, while the expense holds payments of
  // 5000,00 and 1000,00. The difference of 1000,00 is what the notice must report, although the
  // expense is already marked as paid.
  const rateio = { titulos: 1, totalCentavos: 5000_00, parteCentavos: 5000_00 }
  const pagamentos = [5000_00, 1000_00].map(valorCentavos => ({ em: DIA, valorCentavos }))
  const conciliacao = { fitid: 'x', em: DIA, memo: '', rateio }
  const pagaAMao = daFolha({ categoriaId: 'cus-salario', status: 'Pago', pagamentos, conciliacao })
  expect(avisoDaFolhaAberta([pagaAMao], [DIA])).toContain(
    `1 conta da folha já com pagamento lançado à mão, e nele ${formatarCentavos(1000_00)} que nenhuma linha do banco explica`,
  )
})

/**
 * The order of these nine lines is part of the fixture, because a later test compares the results
 * by position. The key in resolvidas joins fitid, date and signed cents with "~", so "feita aqui"
 * is found as done only while all three agree. The "jose" rule points to a category absent from
 * categorias, which leaves "estranho" without a suggestion.
 */
const { linhas } = montarLinhasNaTela({
  linhas: [
    transacao('exata', -100_00, 'PAGTO LUZ FORTE 11222333000181'),
    transacao('parecida', -199_00),
    transacao('à mão', -300_00),
    transacao('salário', -1500_00, `PIX ENVIADO ANA ${CPF}`),
    transacao('estranho', -1500_00, 'PIX ENVIADO JOSE 11144477735'),
    transacao('transferência', 700_00, 'TED CC 12345-6'),
    transacao('tarifa', -9_90, 'TARIFA PACOTE'),
    transacao('zero', 0),
    transacao('feita aqui', -100_00),
  ].map(uma => novaLinhaDoExtrato(uma)),
  despesas: [
    despesa('Luz', 100_00),
    despesa('Água', 200_00),
    despesa('Gás', 300_00, { status: 'Pago', valorPagoCentavos: 300_00, dataPagamento: DIA }),
    despesa('Gás da semana que vem', 300_00, { dataVencimento: '2025-03-12' }),
    despesa('Folha pequena', 1000_00),
    despesa('Folha grande', 9000_00, { competenciaFolha: '2025-02' }),
    despesa('Folha antiga', 9000_00, { dataVencimento: '2025-01-05' }),
  ],
  faturas: [],
  de: DIA,
  ate: DIA,
  contaId: 'esta',
  contas: CONTAS,
  resolvidas: new Map([[`feita aqui~${DIA}~-10000`, 'ignorada']]),
  funcionarios: new Map([[CPF, { id: 'ana', nome: 'Ana', cpfDigitos: CPF }]]),
  categorias: new Map([['des-bancarias', 'Tarifas']]),
  destinos: { postoId: new Set(['p']), centroCustoId: new Set(), empresaId: new Set(['e1']) },
  regras: [
    { contem: 'tarifa', categoriaId: 'des-bancarias', postoId: 'p', centroCustoId: 'arquivado', empresaId: 'e2' },
    { contem: 'jose', categoriaId: 'apagada' },
  ],
})
/**
 * The "!" only quiets the type checker: a misspelt fitid yields undefined and surfaces as an error
 * where the result is used. Two later tests shadow this name with a local line.
 */
const linha = (fitid: string) => linhas.find(uma => uma.fitid === fitid)!

test('cada linha ganha a sua situação e a sua proposta', () => {
  // "à mão" prefers the expense already paid on that day to the open one of equal value due a week
  // later. "salário" is worth 1500,00, more than the 1000,00 of the small payroll, so it can only
  // be part of a large one, and the large one due in January is not proposed.
  expect(linhas.map(({ situacao, sugestaoTexto }) => [situacao, sugestaoTexto])).toEqual([
    ['exata', 'Luz · valor exato'],
    ['sugestoes', '1 lançamento parecido: Água'],
    ['sugestoes', 'Gás · já consta como paga, falta confirmar'],
    ['sugestoes', 'Parte da folha 02/2025 — Folha grande'],
    ['sem', ''],
    ['sugestoes', 'Transferência de Folha?'],
    ['sem', 'Criar despesa em "Tarifas"'],
    ['sem', ''],
    ['ignorada', ''],
  ])
  // Paying 1500,00 out of the 9000,00 payroll leaves 7500,00 still to be matched.
  expect(linha('salário').folha).toMatchObject([{ saldoDepoisCentavos: 7500_00 }])
  const contagem = contarLinhasNaTela(linhas)
  expect(textoDosMotivos(contagem.motivos)).toBe('2 com lançamentos parecidos · 1 da folha · 1 transferência provável')
  // One of the nine lines is resolved, so eight remain and 1/9 is shown as 11%. An ignored line
  // counts as progress just like a reconciled one.
  expect(resumoDasLinhas(contagem)).toMatchObject({
    faltam: 8,
    porcentagem: '11%',
    detalheDasFeitas: 'já resolvida (0 conciliadas · 1 ignorada)',
  })
})

test('da regra fica só o destino que se oferece a quem concilia: o resto seria recusado sem se ver no formulário', () => {
  // The rule carries three destinations, but destinos holds only "p" for postoId, nothing for
  // centroCustoId and "e1" for empresaId. So "p" survives, while "arquivado" and "e2" are dropped.
  const { postoId, centroCustoId, empresaId } = linha('tarifa').categoriaSugerida!
  expect([postoId, centroCustoId, empresaId]).toEqual(['p', undefined, undefined])
})

// A branch shares the first eight digits, 11222333, with the owner, so it does not cast doubt. An
// unknown CNPJ does not either; it takes a document or name known to belong to someone else to
// lower the line from "exata" to "sugestoes".
test.each([
  ['o CNPJ de outro cliente', '11444777000161', 'sugestoes'],
  ['o de uma filial do dono', '11222333000262', 'exata'],
  ['o de quem não se conhece', '45997418000153', 'exata'],
  ['o CPF de um funcionário', CPF, 'sugestoes'],
  ['o nome de outro cliente', 'BETA', 'sugestoes'],
])('a fatura de Alfa, e uma entrada com %s', (_, documento, situacao) => {
  const fatura = { id: 'f', numero: '1', clienteId: 'alfa', status: 'Emitida' as const, valorCentavos: 4200_00 }
  const clientes = [
    { nome: 'Alfa', documento: '11.222.333/0001-81', clienteId: 'alfa' },
    { nome: 'Beta', documento: '11.444.777/0001-61', clienteId: 'beta' },
  ]
  const { linhas } = montarLinhasNaTela({
    linhas: [novaLinhaDoExtrato(transacao('a', 4200_00, `PIX RECEBIDO ${documento}`))],
    faturas: [{ ...fatura, dataVencimento: DIA }],
    despesas: [],
    ...NESSE_DIA,
    cadastrados: porDocumento(clientes),
    sobreOTitulo: () => clientes[0]!,
  })
  // The candidate count is 1 in every row: doubt about the payer removes the automatic match, not
  // the invoice from the list.
  expect([linhas[0]!.situacao, linhas[0]!.candidatos.length]).toEqual([situacao, 1])
})

// In the expected column a bare id means a unique suggestion, and an id followed by "?" means that
// it is merely the first candidate. The first row lists debtors and payments in opposite orders,
// so pairing by position would fail. Elsewhere a missing CNPJ, a shared name, a bank's own CNPJ or
// an employee's CPF leaves room for another owner, so the line has to be looked at.
test.each<[string, string[], string[], string[]]>([
  ['cada um paga a sua', ['alfa', 'beta'], ['11444777000161', '11222333000181'], ['beta', 'alfa']],
  ['paga quem nada deve, e de um dos outros não se sabe o CNPJ', ['gama', 'alfa'], ['11444777000161'], ['gama?']],
  ['a filial', ['alfa', 'filial'], ['11222333000262'], ['filial?']],
  ['só o nome, que começa como os outros', ['alfa', 'gama', 'beta'], ['CONDOMINIO EDIFICIO BETA'], ['beta?']],
  [
    'um cliente que paga também por outros',
    ['alfa', 'banco'],
    ['45997418000153', '45997418000153'],
    ['banco?', 'banco?'],
  ],
  ['o banco do boleto, que é cliente', ['alfa', 'banco'], ['EDIFICIO ALFA CONDOMINIO 45997418000153'], ['banco?']],
  ['um por outro, que já se deu por recebido', ['beta', 'alfa recebida'], ['11444777000161'], ['beta?']],
  ['quem também recebe salário', ['alfa', 'ana'], [CPF], ['ana?']],
])('de faturas do mesmo valor, %s: só se aceita sem olhar a que se sabe de quem é', (_, devem, memos, esperadas) => {
  // "alfa" and "filial" share both the name and the CNPJ root and differ only in the branch
  // digits, while "gama" has no document at all. "ana" has the same CPF as the employee in
  // NESSE_DIA, which makes her client and payee at once.
  const donos = mapaPorId([
    { id: 'alfa', nome: 'Condomínio Edifício Alfa', documento: '11.222.333/0001-81' },
    { id: 'filial', nome: 'Condomínio Edifício Alfa', documento: '11.222.333/0002-62' },
    { id: 'beta', nome: 'Condomínio Edifício Beta', documento: '11.444.777/0001-61' },
    { id: 'gama', nome: 'Condomínio Edifício Gama' },
    { id: 'banco', nome: 'Banco do Sul', documento: '45.997.418/0001-53' },
    { id: 'ana', nome: 'Ana', documento: CPF },
  ])
  const faturas = devem.map((deve): Fatura => {
    // A second word marks an invoice already received: "alfa recebida" gives the client "alfa"
    // with status Paga and a receipt on DIA, and "alfa" alone stays Emitida.
    const [clienteId = '', recebida] = deve.split(' ')
    const doMes = { id: clienteId, numero: '1', clienteId, valorCentavos: 5000_00, dataVencimento: DIA }
    const recebimentos = [{ em: DIA, valorCentavos: 5000_00 }]
    return recebida ? { ...doMes, status: 'Paga', dataPagamento: DIA, recebimentos } : { ...doMes, status: 'Emitida' }
  })
  const { linhas } = montarLinhasNaTela({
    linhas: memos.map((memo, i) => novaLinhaDoExtrato(transacao(`${i}`, 5000_00, `PIX RECEBIDO ${memo}`))),
    faturas,
    despesas: [],
    ...NESSE_DIA,
    cadastrados: porDocumento([...donos.values()].map(um => ({ ...um, clienteId: um.id }))),
    // Each invoice takes its client's id as its own, so the title id is enough to find the owner.
    sobreOTitulo: ({ id }) => donos.get(id)!,
  })
  // Falls back to the first candidate when there is no unique suggestion, and the "?" keeps the
  // two outcomes apart in a single comparison.
  const achadas = linhas.map(({ sugestaoUnica, candidatos }) => sugestaoUnica?.id ?? `${candidatos[0]?.id}?`)
  expect(achadas).toEqual(esperadas)
})

test.each([
  ['só a noite por pagar', false, 'exata'],
  ['e a diária de um posto, do mesmo valor', true, 'sugestoes'],
])('o Pix a quem tem %s', (_, temDiaria, situacao) => {
  const noite = { fornecedorNome: 'Ana Lima', origem: 'eventos', dataVencimento: '2025-03-01' }
  const daAna = { competencia: '2025-03', empresaId: null, funcionarioId: 'ana', nome: 'Ana Lima', em: DIA }
  const turno = { data: '2025-03-02', postoId: 'p', postoNome: 'Portaria' }
  // The daily rate reaches the mounting through devidos and not as an expense, so the second row
  // checks that a debt with no title of its own still competes with the 220,00 night shift. Then
  // the match stops being exact and the acceptance batch comes out empty.
  const { linhas } = montarLinhasNaTela({
    linhas: [novaLinhaDoExtrato(transacao('a', -220_00, 'PIX ANA LIMA'))],
    faturas: [],
    despesas: [despesa('por-pagar~ana', 220_00, noite)],
    devidos: temDiaria ? [{ ...daAna, oQue: 'diaria', centavos: 220_00, turno }] : [],
    ...NESSE_DIA,
    funcionarios: new Map(),
  })
  expect([linhas[0]!.situacao, loteDeAceite(linhas).itens.length]).toEqual([situacao, temDiaria ? 0 : 1])
})

test('as razões e a consequência de um candidato', () => {
  const exata = linha('exata')
  const parecida = linha('parecida')
  // Varies only what is known about the title's owner, keeping line and candidate fixed, so
  // differences between the lists come from the document or the name.
  const razoes = (sobre: object) => razoesDoCandidato(exata.sugestaoUnica!, exata, sobre).map(({ texto }) => texto)
  expect(razoes({ documento: '11.222.333/0001-81' })).toEqual([
    'mesmo valor, ao centavo',
    'mesma data do vencimento',
    'mesmo CNPJ do fornecedor/cliente',
    'único título em aberto com este valor',
  ])
  // The memo reads "PAGTO LUZ FORTE". "Ltda" is not needed for the names to agree, but sharing
  // only the first word, as "Luz Fraca" does, is not enough.
  expect(razoes({ nome: 'Luz Forte Ltda' })).toContain('mesmo favorecido')
  expect(razoes({ nome: 'Luz Fraca Ltda' })).not.toContain('mesmo favorecido')
  const agua = parecida.candidatos[0]!
  expect(textoAoConfirmar(agua, parecida)).toContain(`Os ${formatarCentavos(100)} que faltam viram DESCONTO`)
  expect(textoAoConfirmar({ ...agua, valorCentavos: 197_00 }, parecida)).toContain('a mais entram como juros/multa')
  // Here title and line agree at 199,00, so nothing is missing or left over, but 9,00 of that
  // amount are charges and the text has to say so.
  const comJuros = { ...agua, valorCentavos: 199_00, encargosCentavos: 9_00 }
  expect(textoAoConfirmar(comJuros, parecida)).toContain(`dos quais ${formatarCentavos(9_00)} são multa e juros`)
})

test.each([
  ['o valor exato', {}, 'PIX', true],
  ['o valor exato, por outra conta', { deOutraConta: true as const }, 'PIX', false],
  ['o valor exato, de outro', {}, 'PIX SOL UNIFORMES', false],
  ['um valor parecido', { valorExato: false }, 'PIX', false],
  ['um valor parecido, a quem o recebeu', { valorExato: false }, 'PIX MALHARIA B', true],
])('destaca-se a baixa que tem %s', (_, como, memo, esperado) => {
  const pago = despesa('Malha', 300_00, { status: 'Pago', dataPagamento: DIA, valorPagoCentavos: 300_00 })
  const cadastrados = porDocumento([{ nome: 'Sol Uniformes' }, { nome: 'Malharia Boa' }])
  // Mounted with the neutral memo "PIX", so the candidate to confirm is the same in every row. The
  // row's memo is put in only afterwards and reaches ehABaixaCerta alone.
  const { linhas } = montarLinhasNaTela({
    linhas: [novaLinhaDoExtrato(transacao('a', -300_00, 'PIX'))],
    ...{ ...NESSE_DIA, faturas: [], despesas: [pago] },
  })
  const baixa = { ...linhas[0]!.aConfirmar[0]!, ...como }
  const sobreOTitulo = () => ({ nome: 'Malharia Boa' })
  const linha = { ...linhas[0]!, memo, aConfirmar: [baixa] }
  expect(ehABaixaCerta(baixa, linha, { cadastrados, sobreOTitulo })).toBe(esperado)
})

// The bank line is 194,05 and the bill paid by hand 190,00, so 4,05 would be interest. That
// reading holds only while no other bill could explain the line: cancelling the 210,00 one settles
// it, leaving it open does not. In the last row the amount is exact, but the paid bill names no
// supplier while an open one does.
test.each<[string, Partial<Despesa>, Partial<Despesa>, boolean]>([
  ['o que se pagou com juros, sem outra conta', {}, { status: 'Cancelada' }, true],
  ['a estimada de outro posto, ou do mês seguinte, ainda por pagar', {}, { contaFixaId: 'b' }, false],
  [
    'a do valor exato que não diz de quem é',
    { fornecedorNome: '', valorCentavos: 194_05 },
    { valorCentavos: 194_05 },
    false,
  ],
])('destaca-se a conta paga à mão só se o banco não pode ter levado outra: %s', (_, aMao, outra, certa) => {
  const luz = { fornecedorNome: 'Energia Sul', dataVencimento: '2025-03-03', valorCentavos: 190_00, ...aMao }
  // The value is read from luz after the row's overrides, so payment and expense stay equal when
  // the third row changes the amount to 194,05.
  const baixa = { em: DIA, valorCentavos: luz.valorCentavos }
  const paga = { ...luz, status: 'Pago' as const, dataPagamento: DIA, pagamentos: [baixa] }
  const despesas = [
    despesa('paga', luz.valorCentavos, paga),
    despesa('outra', 210_00, { fornecedorNome: 'Energia Sul', dataVencimento: DIA, ...outra }),
  ]
  const { linhas } = montarLinhasNaTela({
    linhas: [novaLinhaDoExtrato(transacao('a', -194_05, 'PAGTO ENERGIA SUL'))],
    ...{ ...NESSE_DIA, faturas: [], despesas },
  })
  const [linha] = linhas
  const sobreOTitulo = ({ id }: { id: string }) => ({ nome: despesas.find(um => um.id === id)?.fornecedorNome })
  // The paid bill is the one offered for confirmation in all three rows; what changes is only
  // whether it may be highlighted.
  expect(linha!.aConfirmar.map(({ id }) => id)).toEqual(['paga'])
  expect(ehABaixaCerta(linha!.aConfirmar[0]!, linha!, { cadastrados: porDocumento([]), sobreOTitulo })).toBe(certa)
})

test.each([
  ['a conta por pagar de quem o recebeu', -300_00, 'PIX ENVIADO MALHARIA BOA', 'Malharia Boa', ['Sol Uniformes']],
  ['a fatura de quem o pagou', 300_00, 'PIX RECEBIDO MALHARIA BOA', 'Malharia Boa', ['Sol Uniformes']],
  ['o que se pagou a outro, se quem o recebeu não tem nenhuma', -300_00, 'PIX GRAFICA RAPIDA', 'Sol Uniformes', []],
])('de várias do mesmo valor, propõe-se antes %s', (_, valorCentavos, memo, primeira, noFim) => {
  // Each name also serves as title id and client id, so the owner lookups can return the id
  // itself.
  const nomes = ['Malharia Boa', 'Sol Uniformes', 'Grafica Rapida']
  const jaPaga: Partial<Despesa> = { status: 'Pago', dataPagamento: DIA, valorPagoCentavos: 300_00 }
  const titulos = [despesa('Malharia Boa', 300_00), despesa('Sol Uniformes', 300_00, jaPaga)]
  // The same two titles in invoice form, one open and one received. They are mounted only when the
  // row's amount is positive; negative rows use the expenses.
  const comoFaturas = [
    { ...titulos[0]!, numero: 'Malharia Boa', clienteId: 'Malharia Boa', status: 'Emitida' },
    { ...titulos[1]!, clienteId: 'Sol Uniformes', status: 'Paga', recebimentos: [{ em: DIA, valorCentavos }] },
  ] as Fatura[]
  const { linhas } = montarLinhasNaTela({
    ...{ ...NESSE_DIA, linhas: [novaLinhaDoExtrato(transacao('a', valorCentavos, memo))] },
    ...(valorCentavos > 0 ? { faturas: comoFaturas, despesas: [] } : { faturas: [], despesas: titulos }),
    cadastrados: porDocumento(nomes.map(nome => ({ nome, clienteId: nome }))),
    nomesDeClientes: new Map(nomes.map(nome => [nome, nome])),
    sobreOTitulo: ({ id }) => ({ nome: id }),
  })
  const { sugestaoTexto, sugestaoUnica, aConfirmarDeOutros } = linhas[0]!
  expect(sugestaoTexto).toContain(primeira)
  // None of the rows has a unique suggestion, since the choice is about order. A paid title
  // belonging to someone else is set aside in aConfirmarDeOutros while the named party has a title
  // of its own; "Grafica Rapida" has none, so that title moves up to be the proposal.
  expect([sugestaoUnica, aConfirmarDeOutros.map(({ id }) => id)]).toEqual([null, noFim])
})

// The limit of -10,00 works as an absolute amount: the 9,90 fee fits and the 100,00 payment does
// not. The name search ignores accents, since the memo says JOSE, and a dotted piece of the CPF
// finds a memo that holds bare digits.
test.each<[FiltroDasLinhas, string[]]>([
  [{ lado: 'saidas', maxCentavos: -10_00 }, ['tarifa']],
  [{ texto: '1500,00' }, ['salário', 'estranho']],
  [{ texto: '05/03/2025', situacao: 'feitas' }, ['feita aqui']],
  [{ favorecido: '982.247' }, ['salário']],
  [{ favorecido: 'José' }, ['estranho']],
  [{ categoriaId: 'des-bancarias', ate: DIA }, ['tarifa']],
  [{ de: '2025-03-06' }, []],
])('o filtro %o', (filtro, fitids) => expect(filtrarLinhasNaTela(linhas, filtro).map(uma => uma.fitid)).toEqual(fitids))

test('os lotes deixam de fora o que pede um olhar, e a falha de uma linha não para as outras', async () => {
  const exata = linha('exata')
  const alerta = { tipo: 'possivel-mesma' as const, titulos: [], data: DIA }
  expect(loteDeAceite(linhas).itens).toEqual([exata])
  // The copy suggests the same title under another fitid, so both are refused, and index 1 is the
  // copy.
  expect(loteDeAceite([exata, { ...exata, fitid: 'gêmea' }]).fora[1]?.motivo).toBe('Luz aparece em mais de uma linha')
  expect(loteDeAceite([{ ...exata, alerta }]).itens).toEqual([])
  expect(loteDeDespesas([{ ...linha('tarifa'), alerta }]).itens).toEqual([])
  const { itens, totalCentavos } = loteDeDespesas(linhas)
  // 1500,00 plus 9,90 is 1509,90, summed without sign. The line worth zero has no suggestion
  // either, but is not an outflow and stays out.
  expect([itens.map(({ fitid }) => fitid), totalCentavos]).toEqual([['estranho', 'tarifa'], 1509_90])
  // "estranho" has no suggested category and "tarifa" has one, so together they give an empty
  // text; "tarifa" alone gives its own, and an empty list gives empty.
  expect([itens, itens.slice(1), []].map(categoriaDeTodas)).toEqual(['', 'des-bancarias', ''])
  // "estranho" comes first and is the one that fails, so the single success proves that the loop
  // went on.
  const fim = await executarLote(
    itens,
    async ({ fitid }) => fitid === 'tarifa',
    () => {},
  )
  expect(textoDoFimDoLote(fim)).toMatch(/^1 de 2 feitas — 1 não foram/)
})

// The line brings 700,00 into "esta". The Friday before Carnival is five calendar days away but
// has few business days in between, so it still matches, whereas seven days in an ordinary week is
// too far.
test.each<[string, Partial<Transferencia>, boolean]>([
  ['na sexta antes do Carnaval', { em: '2025-02-28' }, true],
  ['há uma semana útil', { em: '2025-03-12' }, false],
  ['no outro sentido', { deContaId: 'esta', paraContaId: 'outra' }, false],
  ['de outro valor', { valorCentavos: 1 }, false],
  ['e cancelada', { canceladaEm: DIA }, false],
  ['e já ligada deste lado', { conciliacaoPara: { fitid: 'x', em: DIA, por: '' } }, false],
])('transferência lançada %s', (_, campos, liga) => {
  const lancada = {
    deContaId: 'outra',
    paraContaId: 'esta',
    valorCentavos: 700_00,
    em: DIA,
    ...campos,
  } as Transferencia
  // "para" is the receiving end, which is the side "esta" has in this transfer. A row that must
  // not match yields undefined through the optional access.
  expect(transferenciaJaLancada(linha('transferência'), 'esta', 'outra', [lancada])?.ponta).toBe(
    liga ? 'para' : undefined,
  )
})

// A charge number in the memo wins over the amount, so the first row matches with a value of 1
// cent. Without a number the total decides: 300,00 is the third group, and 100,00 fits the first
// two, so it is ambiguous. 200,00 equals one invoice but no whole group. "BETA" names a client
// other than the payer, which cancels a match by amount.
test.each<[string, number, object | null]>([
  ['TED COB 2025-030002', 1, { tipo: 'casar', motivo: 'txid', escolhidos: [{ id: 'b', ordem: 0 }] }],
  ['TED', 300_00, { tipo: 'casar', motivo: 'valor', escolhidos: [{ id: 'd' }, { id: 'c', ordem: 1 }] }],
  ['TED', 100_00, { tipo: 'ambigua', numeros: ['2025030001', '2025030002'] }],
  ['TED 2025030004', 1, { tipo: 'ja-baixada' }],
  ['TED', 200_00, null],
  ['TED BETA', 300_00, null],
])('a cobrança agrupada de "%s", %i', (memo, valor, esperada) => {
  // "saiu" is listed in the third group, but its invoice points to another grouping, so that group
  // totals 200,00 + 100,00 = 300,00 and not 400,00. The empty fourth group is the one reported as
  // already settled.
  const grupos = [['a'], ['b'], ['d', 'c', 'saiu'], []]
  const cobrancas = grupos.map((ids, i) => ({
    id: `g${i}`,
    numero: `202503000${i + 1}`,
    status: 'ativa' as const,
    pagadorClienteId: 'c',
    faturas: ids.map(faturaId => ({
      faturaId,
      numero: '',
      competencia: '',
      vencimentoOriginal: DIA,
      pagoAntesCentavos: 0,
    })),
  }))
  const faturas = Object.entries({ a: 'g0', b: 'g1', c: 'g2', d: 'g2', saiu: 'outro' }).map(
    ([id, grupo]) =>
      ({ id, status: 'Emitida', valorCentavos: id === 'd' ? 200_00 : 100_00, agrupamento: { id: grupo } }) as Fatura,
  )
  const sugestao = sugestaoDaCobranca({
    transacao: transacao('x', valor, memo),
    cobrancas,
    faturas: mapaPorId(faturas),
    cadastrados: porDocumento([{ nome: 'Beta', clienteId: 'outro' }]),
  })
  // Wrapped in an object because toMatchObject does not take a bare null as the expected value.
  expect({ sugestao }).toMatchObject({ sugestao: esperada })
})
