/*
 * Tests the path from a month's invoices and expenses to finished lots and their files, without a
 * database or a page. A helper derives the entries and compares them with the earlier lots it is
 * given, so feeding one call's lots into the next simulates successive exports. The cases cover
 * the exact file text, what is left out and why, corrections and reversals, and splitting a large
 * month.
 */
import { expect, test } from 'vitest'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { planoDeContasPadrao } from '@/financeiro/plano/planoDeContas'
import { arquivoNeutroDoLote, linhasDoLote, nomeDosArquivos, resumoForaDoLote } from './arquivoDoLote'
import { lancamentosDoMes } from './livroDoMes'
import { despesasNosLotes, lotesDoMes } from './lotesDoMes'

const competencia = '2026-03'
/**
 * The company isn't set here: it comes from contract k, which is why an empty contractId later
 * counts as a document without a company.
 */
const fatura = (id: string, campos: object = {}) =>
  ({ id, competencia, contratoId: 'k', clienteId: 'c', status: 'Emitida', valorCentavos: 100_000, ...campos }) as Fatura
const despesa = (id: string, campos: object = {}): Despesa => ({
  id,
  empresaId: 'sul',
  status: 'Pendente',
  categoriaId: 'des-aluguel',
  valorCentavos: 123_456,
  dataCompetencia: '2026-03-10',
  ...campos,
})

type Lote = ReturnType<typeof lotesDoMes>[number]

/**
 * The account function returns the category itself, so the expected files show category names
 * where an office's account codes would be.
 */
function exportar(faturas: Fatura[], despesas: Despesa[], anteriores: Lote[] = []) {
  const doMes = lancamentosDoMes(
    {
      empresaId: 'sul',
      competencia,
      faturas,
      despesas,
      categorias: mapaPorId(planoDeContasPadrao),
      contratos: mapaPorId([{ id: 'k', empresaId: 'sul' }]),
      clientes: new Map([['c', { nome: 'Aurora' }]]),
      centros: new Map([['sede', { codigo: '10' }]]),
    },
    categoria => categoria,
  )
  return lotesDoMes({
    ...doMes,
    competencia,
    anteriores,
    primeiroNumero: anteriores.length + 1,
    geradoPorNome: 'Rita',
    contasDe: ['rita'],
    deOutroEscritorio: false,
    empresa: { id: 'sul', nome: 'Sul | Ltda', cnpj: '12.ABC.345/01DE-35' },
    agora: new Date('2026-04-02T01:30:00Z'),
  })
}

test('o arquivo, letra por letra: CNPJ com letras, gerado às 22h30, retenção, rateio e nota de crédito de outro mês', () => {
  const retencoes = { brutoCentavos: 100_000, totalRetidoCentavos: 11_000 }
  const notasCredito = [{ id: 'n', competencia, motivo: 'glosa', valorCentavos: 500, em: '2026-03-20T12:00:00Z' }]
  // The shares add up to the expense's 1.234,56. The second one uses a category missing from the
  // plan, which comes out as sem-categoria, and has no cost centre.
  const rateio = [
    { categoriaId: 'des-aluguel', centroCustoId: 'sede', centavos: 100_000 },
    { categoriaId: 'apagada', centavos: 23_456 },
  ]
  // Invoice f was issued in April but belongs to March, so its entry is dated 31/03. Invoice g
  // belongs to February, so only its March credit note is posted.
  const [lote] = exportar(
    [
      fatura('f', { numero: '7', dataEmissao: '2026-04-01', retencoes }),
      fatura('g', { competencia: '2026-02', notasCredito }),
    ],
    [despesa('d', { rateio, descricao: 'Sala|loja\r\nA', referencia: 'NF 9' })],
  )
  // The header date is 01042026 although the clock reads 2 April in UTC, because the local day is
  // used. The pipe and line break in the description become single spaces, which keeps the record
  // on one line with its fields in place. The last, empty item comes from the final CRLF.
  expect(arquivoNeutroDoLote(lote!.cabecalho, lote!.lancamentos).split('\r\n')).toEqual([
    '|0000|TARVO_NEUTRO|1|12ABC34501DE35|202603|ESCRITORIO|01042026|1|Sul Ltda|',
    '|I200|1-1|10032026|1234,56|N||',
    '|I250|des-aluguel|10|1000,00|D|NF 9||Conta a pagar: Sala loja A|',
    '|I250|sem-categoria||234,56|D|NF 9||Conta a pagar: Sala loja A|',
    '|I250|fornecedores||1234,56|C|NF 9||Conta a pagar: Sala loja A|',
    '|H001|despesa|d|des-aluguel||||',
    '|I200|1-2|20032026|5,00|N||',
    '|I250|rec-contrato||5,00|D|||Nota de crédito: Aurora - Glosa do cliente|',
    '|I250|clientes||5,00|C|||Nota de crédito: Aurora - Glosa do cliente|',
    '|H001|nota_credito|g|rec-contrato||k||',
    '|I200|1-3|31032026|1000,00|N||',
    '|I250|clientes||890,00|D|7||Fatura: Aurora|',
    '|I250|tributos_retidos||110,00|D|7||Fatura: Aurora|',
    '|I250|rec-contrato||1000,00|C|7||Fatura: Aurora|',
    '|H001|fatura|f|rec-contrato||k||',
    '|9999|16|',
    '',
  ])
  // The last row is the credit line of the invoice; it ends in a semicolon because the reversal
  // column is empty.
  expect(Object.values(linhasDoLote(lote!.lancamentos).at(-1)!).join(';')).toBe(
    '1-3;31/03/2026;rec-contrato;C;1000,00;7;Fatura: Aurora;Fatura;f;rec-contrato;',
  )
  expect(nomeDosArquivos(lote!)).toBe('lote-0001-2026-03-sul')
})

test('o que fica de fora é contado; o de outra empresa ou de outro mês, nem isso', () => {
  const [lote] = exportar(
    [fatura('a', { status: 'Prevista' }), fatura('b', { contratoId: '' }), fatura('c', { empresaId: 'norte' })],
    [
      {},
      { status: 'Cancelada' },
      { origem: 'rescisao' },
      { origem: 'folha' },
      { empresaId: '' },
      { categoriaId: 'cus-salario' },
      { rateio: ['des-aluguel', 'des-admin'].map(categoriaId => ({ categoriaId, centavos: 61_728 })) },
      { empresaId: 'norte' },
      { dataCompetencia: '2026-04-01' },
      { dataCompetencia: '', dataVencimento: '2026-03-05' },
    ].map((campos, i) => despesa(`d${i}`, campos)),
  )
  // Just the unmodified expense is posted. The four counted as payroll are the two with a payroll
  // origin, the cus-salario one and the split one, which is left out whole because of its
  // des-admin share.
  expect(lote!.lancamentos.map(({ base }) => base)).toEqual(['despesa:d0'])
  expect(resumoForaDoLote(lote!.foraDoLote)).toBe(
    '2 documentos sem empresa · 1 cancelado · 1 fatura prevista (ainda não emitida) · 1 despesa sem data de competência (o financeiro preenche) · 4 lançamentos da folha (o escritório lança pela folha)',
  )
})

test('a conta paga não dá lote; a mudada, estorno e correção; a estornada que volta é nova', () => {
  const lotes = exportar([], [despesa('a'), despesa('b')])
  // Paying changes the status but nothing that is posted, so the comparison finds no difference.
  expect(exportar([], [despesa('a', { status: 'Pago' }), despesa('b')], lotes)).toEqual([])
  const corrigida = despesa('a', { valorCentavos: 700 })
  // Expense b is absent from this call, which has the same effect as removing it: its entry 1-2 is
  // reversed with no replacement.
  lotes.push(...exportar([], [corrigida], lotes))
  expect(lotes[1]!.resumo).toEqual({ novos: 0, corrigidos: 1, estornados: 1 })
  // The reversal of a keeps the old amount with the sides swapped and comes right before its
  // correction.
  expect(lotes[1]!.lancamentos.map(um => [um.estornoDe, um.valor, um.partidas[0]!.dc])).toEqual([
    ['1-1', 123_456, 'C'],
    [undefined, 700, 'D'],
    ['1-2', 123_456, 'C'],
  ])
  // The lots are passed newest first, so the result can't depend on their order. Only a still
  // stands, at 7,00, and its current entry is in lot 2.
  expect(despesasNosLotes(lotes.toReversed())).toEqual({ quantos: 1, centavos: 700, lotes: [2] })
  // b was reversed in lot 2, so nothing of it stands and it counts as new; a is unchanged and adds
  // nothing.
  expect(exportar([], [corrigida, despesa('b')], lotes)[0]!.resumo).toEqual({ novos: 1, corrigidos: 0, estornados: 0 })
})

test('um mês grande sai em lotes seguidos que cabem num registro, sem separar o estorno da correção', () => {
  const contas = (campos: object) => Array.from({ length: 1_501 }, (_, i) => despesa(`d${i}`, campos))
  const lotes = exportar([], contas({}))
  // A lot holds at most 1,500 entries, so the 1,501st opens the next number.
  expect(lotes.map(({ numero, lancamentos }) => [numero, lancamentos.length])).toEqual([
    [1, 1_500],
    [2, 1],
  ])
  // Changing only the description is enough to correct every expense, which doubles the entries,
  // one reversal and one correction each. An entry count of exactly twice the corrections shows
  // that no pair was split between lots.
  for (const lote of exportar([], contas({ descricao: 'ã'.repeat(300) }), lotes)) {
    expect(lote.lancamentos).toHaveLength(2 * lote.resumo.corrigidos)
    // The size is measured in UTF-8 bytes, where each "ã" takes two, so the long descriptions
    // weigh more than their character count.
    expect(Buffer.byteLength(JSON.stringify(lote))).toBeLessThan(1_000_000)
  }
})
