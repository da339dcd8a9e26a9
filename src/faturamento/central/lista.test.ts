/*
 * Exercises the list side of billing with four shared invoices: filters, URL and chips, totals,
 * export, period records and the portfolio of collectors, plus the period shortcuts. Two further
 * tests build their own invoices for the payment difference and the timeline. Changing FATURAS or
 * HOJE shifts the expected numbers in several tests at once.
 */
import { expect, test } from 'vitest'
import { itemSobre } from '../retencoes/calcularRetencoes'
import { retencoesDosItens } from '../retencoes/contas'
import { carteiraDosCobradores, passaNoFiltroDeCobrador } from './carteiraPorCobrador'
import { diferencaNoPagamento } from './detalhe/diferencaNoPagamento'
import { linhaDoTempoDaFatura } from './detalhe/linhaDoTempoDaFatura'
import { faturaPassaNosFiltros } from './faturaPassaNosFiltros'
import { chipsDosFiltros, gravarFiltrosNaUrl, lerFiltrosDaUrl, tirarChip } from './filtrosDaCentral'
import { ato, credito, fatura, retendo } from './paraTestes'
import { periodoDoAtalhoDaCentral } from './periodoDaCentral'
import { creditosECancelamentos, recebimentosDoPeriodo } from './registrosDoPeriodo'
import { linhasParaExportar, totaisDaLista } from './totaisDaLista'

const HOJE = '2026-04-20'
const ler = (endereco: string) => lerFiltrosDaUrl(new URLSearchParams(endereco))
/**
 * Each is 100,000 cents gross unless it sets its own value. 'vencida' owes 100,000 - 11,000
 * withheld - 30,000 of principal = 59,000, since 500 of the 30,500 received are charges; 'marco'
 * owes 100,000 - 4,000 = 96,000.
 */
const FATURAS = [
  fatura('vencida', {
    ...retendo(11_000),
    descricao: 'Vigilância',
    recebimentos: [{ em: '2026-04-02', valorCentavos: 30_500, encargosCentavos: 500 }],
  }),
  fatura('marco', {
    competencia: '2026-03',
    dataVencimento: '2026-04-30',
    notasCredito: [credito('2026-04-05', 4_000)],
  }),
  fatura('avulsa', {
    status: 'Prevista',
    clienteId: 'b',
    contratoId: undefined,
    competencia: '2026-05',
    valorCentavos: 500,
    categoriaId: 'x',
  }),
  fatura('cancelada', { status: 'Cancelada', competencia: '2026-06', canceladaEm: '2026-04-11T01:00:00.000Z' }),
]

// Each row is a query string and the ids expected, in the order of FATURAS. The first shows that
// competencia is compared by month, as a start on 10 March still admits 2026-03; the unknown
// status 'inventada' is ignored.
test.each([
  ['de=2026-03-10&ate=2026-05-05', 'marco avulsa'],
  ['data=pagamento&de=2026-04-02', 'vencida'],
  ['data=vencimento&de=2026-03-11', 'marco'],
  ['q=VIGILANCIA', 'vencida'],
  ['q=1.23-45', 'avulsa'],
  ['q=1-23', ''],
  ['posto=p', 'vencida marco cancelada'],
  ['categoria=-&situacoes=vencida,prevista,inventada', 'vencida'],
  ['origens=avulsa&valorMax=500', 'avulsa'],
  ['retencao=nao&credito=sim', 'marco'],
  ['aging=a_vencer', 'marco'],
])('o filtro %s', (endereco, esperadas) => {
  const contexto = {
    hoje: HOJE,
    postosDoContrato: () => ['p'],
    cliente: (id: string) => ({ nome: id, cnpj: id === 'b' ? '12.345.678/0001-90' : '' }),
  }
  const passam = FATURAS.filter(uma => faturaPassaNosFiltros(uma, ler(endereco), contexto))
  expect(passam.map(({ id }) => id).join(' ')).toBe(esperadas)
})

test('os filtros vão e voltam do endereço, e cada chip tira só o que é dele', () => {
  // constructor is an inherited object key, not an age band, and must be discarded; valorMin=0
  // must survive as a real limit.
  const filtros = ler('cliente=z&data=pagamento&de=2026-03-01&situacoes=vencida,paga&valorMin=0&aging=constructor')
  const semNome = () => undefined
  const nomes = {
    cliente: semNome,
    contrato: semNome,
    posto: semNome,
    centro: semNome,
    categoria: semNome,
    cobrador: semNome,
  }
  // The replacement turns any kind of space, such as a non-breaking one, into a plain one before
  // comparing.
  expect(chipsDosFiltros(filtros, nomes).map(({ texto }) => texto.replace(/\s/g, ' '))).toEqual([
    'Cliente: não encontrado',
    'Pagamento: desde 01/03/2026',
    'Vencida',
    'Paga',
    'Valor: a partir de R$ 0,00',
  ])
  const restam = ['periodo', 'situacoes:vencida', 'cliente'].reduce(tirarChip, filtros)
  // mes is not a filter and stays; q is one and is empty in restam, so the old search goes away.
  expect(`${gravarFiltrosNaUrl(restam, new URLSearchParams('mes=2026-01&q=velha'))}`).toBe(
    'mes=2026-01&situacoes=paga&valorMin=0',
  )
})

// Quarter and year cover the whole calendar period, even past today; last month crosses into the
// previous year in January, and an unknown shortcut gives empty bounds.
test.each([
  ['trimestre', '2025-11-15', '2025-10-01', '2025-12-31'],
  ['12-meses', '2025-03-31', '2024-04-01', '2025-03-31'],
  ['mes-passado', '2025-01-31', '2024-12-01', '2024-12-31'],
  ['ano', '2025-06-01', '2025-01-01', '2025-12-31'],
  ['outro', '2025-06-01', '', ''],
])('o atalho %s em %s', (atalho, hoje, de, ate) => expect(periodoDoAtalhoDaCentral(atalho, hoje)).toEqual({ de, ate }))

test('a cancelada conta e não soma; a prevista não tem saldo', () => {
  // Net is 89,000 + 96,000 + 500 = 185,500: the forecast invoice counts in gross and net but
  // appears in porEmitirCentavos, not in the balance.
  expect(totaisDaLista(FATURAS, HOJE)).toEqual({
    quantidade: 4,
    canceladas: 1,
    brutoCentavos: 200_500,
    retidoCentavos: 11_000,
    liquidoCentavos: 185_500,
    recebidoCentavos: 30_500,
    encargosCentavos: 500,
    porEmitirCentavos: 500,
    naoRetidoCentavos: 0,
    saldoCentavos: 59_000 + 96_000,
  })
  const [linha] = linhasParaExportar(FATURAS, {
    cliente: id => id,
    empresa: () => '',
    situacao: () => 'Vencida',
    hoje: HOJE,
  })
  expect(linha).toMatchObject({ Bruto: '1000,00', Liquido: '890,00', Saldo: '590,00', Origem: 'Contrato' })
})

test('os registros do período usam o dia de cada lançamento, no fuso do negócio', () => {
  expect(recebimentosDoPeriodo(FATURAS, '2026-04-01', '')).toMatchObject({
    principalCentavos: 30_000,
    encargosCentavos: 500,
    porForma: [{ chave: 'Não informada', totalCentavos: 30_500, quantidade: 1 }],
  })
  // The cancellation at 2026-04-11T01:00Z is still 10 April in the business time zone, so it fits
  // an end of 2026-04-10.
  expect(creditosECancelamentos(FATURAS, '', '2026-04-10').linhas).toMatchObject([
    {
      tipo: 'cancelamento',
      em: '2026-04-10',
      motivo: 'sem motivo registrado (cancelamento antigo)',
      centavos: 100_000,
    },
    { tipo: 'credito', centavos: 4_000 },
  ])
})

test('quem não tem fatura continua na carteira, e "Sem cobrador" vem por último', () => {
  // The uid with a space is not accepted, so client 'a' falls under 'Sem cobrador'.
  const clientes = [
    { id: 'a', cobranca: { cobrador: { uid: 'com espaço', nome: 'Inválido' } } },
    { id: 'b', cobranca: { cobrador: { uid: 'u1', nome: 'Bia' } } },
  ]
  expect(carteiraDosCobradores(FATURAS, clientes, HOJE)).toEqual([
    { uid: 'u1', nome: 'Bia', clientes: 1, faturas: 0, vencidoCentavos: 0, aVencerCentavos: 0 },
    { uid: '', nome: 'Sem cobrador', clientes: 1, faturas: 2, vencidoCentavos: 59_000, aVencerCentavos: 96_000 },
  ])
  const porId = new Map(clientes.map(cliente => [cliente.id, cliente]))
  // 'meus' depends on the uid passed in: u1 gets the one invoice of client 'b', and null gets
  // none.
  const minhas = (uid: string | null) => FATURAS.filter(uma => passaNoFiltroDeCobrador(uma, 'meus', porId, uid)).length
  expect([minhas('u1'), minhas(null)]).toEqual([1, 0])
})

// 4.65% of 2,000.00 is 93.00 and 1% is 20.00, hence 73.00 more; on 1,000.00 nothing is withheld in
// 2027 and the full 46.50 comes back. In 2026 both sides agree and the result is null.
test.each([
  ['2026-12-20', 2_000_00, null],
  ['2027-01-06', 2_000_00, { rotulo: 'Pago em 2027, o cliente só retém CSLL 1%', centavos: 73_00 }],
  ['2027-01-06', 1_000_00, { rotulo: 'Pago em 2027, o cliente não retém PIS/COFINS/CSLL', centavos: 46_50 }],
])('em %s, o que separa o líquido de uma nota de %i do que se vai receber', (hoje, bruto, esperado) => {
  const pcc = itemSobre('pcc', 'PIS/COFINS/CSLL (4,65%)', bruto, 4.65)
  const nota = fatura('f', { valorCentavos: bruto, retencoes: retencoesDosItens(bruto, [pcc]) })
  expect(diferencaNoPagamento(nota, hoje)).toEqual(esperado)
})

test('a linha do tempo põe cada ato no seu lugar e não repete a cobrança do mesmo dia', () => {
  // The sends are given out of order to prove the sort. ultimaCobranca falls on the day of the
  // automatic charge and must add nothing, while the receipt, a day without time, counts at the
  // end of 13 March and follows the charge.
  const vivida = fatura('f', {
    numero: '7',
    envios: [
      { em: '2026-03-02T14:00:00.000Z', ok: true },
      { em: '2026-03-02T13:00:00.000Z', ok: false, erro: 'caixa cheia' },
    ],
    cobrancas: [{ em: '2026-03-13T11:05:00.000Z', etapa: '3', canais: ['email'] }],
    ultimaCobranca: '2026-03-13',
    recebimentos: [{ em: '2026-03-13', valorCentavos: 1_000 }],
    notasCredito: [{ ...credito('2026-03-05', 100), cancelada: ato('2026-03-20') }],
    estornos: [{ ...ato('2026-03-10T12:00:00.000Z'), valorPagoCentavos: 900, dataPagamento: null }],
  })
  expect(linhaDoTempoDaFatura(vivida).map(({ titulo, centavos }) => [titulo, centavos])).toEqual([
    ['Emitida — nº 7', null],
    ['Envio ao cliente FALHOU', null],
    ['Enviada ao cliente por e-mail', null],
    ['Nota de crédito nº 1', 100],
    ['Baixa desfeita', 900],
    ['Cobrança automática enviada', null],
    ['Recebimento', 1_000],
    ['Nota de crédito nº 1 cancelada', null],
  ])
})
