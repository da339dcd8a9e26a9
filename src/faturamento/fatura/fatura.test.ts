/*
 * Checks the money side of an invoice: net, received and open amounts, the balance on past days,
 * monthly totals, lateness with fine and interest, and credit notes issued and then cancelled.
 * Small builders supply a valid invoice, its retentions and a note, and the tests override the
 * fields they are about. Patches are spread over the invoice before its balance is read again.
 */
import { expect, test } from 'vitest'
import type { Fatura, NotaDeCredito } from '../tipos'
import { principalRecebido, resumoDoDinheiroDaFatura, saldoDaFatura } from './dinheiroDaFatura'
import { recebimentosNoPeriodo, saldoDaFaturaEm, totaisPorCompetencia } from './faturaNoTempo'
import { cancelarNotaDeCredito, lancarNotaDeCredito } from './notaDeCredito'
import { lerSituacaoDaFatura, statusAoDesfazerQuitacao } from './situacaoDaFatura'
import { diasDeMora, faixaDeIdade, multaEJuros } from './vencimento'

/**
 * Amounts are in cents, so this is 1000.00 for February, issued on 2 March and due on the 10th.
 */
const fatura = (campos: object = {}): Fatura => ({
  id: 'f',
  status: 'Emitida',
  clienteId: 'c',
  valorCentavos: 1000_00,
  competencia: '2026-02',
  dataEmissao: '2026-03-02',
  dataVencimento: '2026-03-10',
  ...campos,
})
/**
 * The net is derived from the gross, so the two cannot disagree: retendo(110_00) leaves 890_00.
 */
const retendo = (retido: number, brutoCentavos = 1000_00) => ({
  brutoCentavos,
  totalRetidoCentavos: retido,
  liquidoCentavos: brutoCentavos - retido,
  itens: [],
})
const nota = (valorCentavos: number, campos: object = {}): NotaDeCredito => ({
  id: 'n',
  seq: 1,
  em: '2026-03-20',
  por: 'Ana',
  motivo: 'glosa',
  descricao: 'Faltas',
  competencia: '2026-03',
  valorCentavos,
  ...campos,
})
/**
 * 310.00 came in, 10.00 of it charges, so the debt falls by 300.00.
 */
const EM_PARTE = { recebimentos: [{ em: '2026-03-15', valorCentavos: 310_00, encargosCentavos: 10_00 }] }

// First row: 1000.00 less 110.00 retained, 40.00 discount and the 50.00 note gives 800.00, and
// 300.00 of principal leaves 500.00; the cancelled note is ignored. In the next two, informed
// retentions count while their gross matches the invoice's, and give way to those at payment when
// it is 900.00. An empty gross falls back to the invoice value, but a numeric zero is kept.
test.each<[object, object]>([
  [
    {
      retencoes: retendo(110_00),
      descontoCentavos: 40_00,
      notasCredito: [nota(50_00), nota(9, { cancelada: {} })],
      ...EM_PARTE,
    },
    { liquidoCentavos: 800_00, recebidoCentavos: 310_00, saldoCentavos: 500_00 },
  ],
  [
    { retencoes: retendo(110_00), retencoesNoPagamento: retendo(10_00), retencoesInformadas: retendo(50_00) },
    { retidoCentavos: 50_00 },
  ],
  [
    { retencoes: retendo(110_00), retencoesNoPagamento: retendo(10_00), retencoesInformadas: retendo(5, 900_00) },
    { retidoCentavos: 10_00 },
  ],
  [{ retencoes: { brutoCentavos: '' } }, { brutoCentavos: 1000_00, liquidoCentavos: 1000_00 }],
  [{ retencoes: retendo(0, 0) }, { brutoCentavos: 0 }],
  [{ descontoCentavos: 2000_00 }, { liquidoCentavos: 0 }],
  [
    { status: 'Paga', valorPagoCentavos: 1020_00, dataPagamento: '2026-03-12' },
    { recebidoCentavos: 1020_00, saldoCentavos: 0 },
  ],
  [
    { valorCentavos: 'mil', notasCredito: 3, recebimentos: [null] },
    { brutoCentavos: 0, saldoCentavos: 0 },
  ],
])('o dinheiro de %j', (campos, esperado) => {
  expect(resumoDoDinheiroDaFatura(fatura(campos))).toMatchObject(esperado)
})

test('o saldo de um dia passado só conta o que já tinha acontecido, no fuso do negócio', () => {
  const cancelada = fatura({
    ...EM_PARTE,
    notasCredito: [nota(50_00)],
    status: 'Cancelada',
    canceladaEm: '2026-04-01T01:00:00Z',
  })
  // The 1st precedes issue; the 15th takes off 300.00 and the 20th another 50.00. The
  // cancellation, at 01:00 UTC on 1 April, is still 31 March in the business time zone.
  const dias = ['01', '02', '15', '20', '30', '31'].map(dia => saldoDaFaturaEm(cancelada, `2026-03-${dia}`))
  expect(dias).toEqual([0, 1000_00, 700_00, 650_00, 650_00, 0])
  // With no dataPagamento the settlement day is the note's: 700.00 is still owed on the 19th.
  const quitadaPorNota = fatura({ ...EM_PARTE, notasCredito: [nota(700_00)], status: 'Paga' })
  expect(['19', '20'].map(dia => saldoDaFaturaEm(quitadaPorNota, `2026-03-${dia}`))).toEqual([700_00, 0])
  // Without dataEmissao the issue day would fall back to 1 February, so it is the rule that it was
  // never issued that keeps 28 February at zero.
  const previstaCancelada = fatura({ status: 'Cancelada', dataEmissao: undefined, canceladaEm: '2026-03-05' })
  expect(saldoDaFaturaEm(previstaCancelada, '2026-02-28')).toBe(0)
})

test('a nota de crédito conta no mês dela; previstas e canceladas, em nenhum', () => {
  const faturas = [
    fatura({ notasCredito: [nota(50_00)] }),
    fatura({ status: 'Prevista' }),
    fatura({ status: 'Cancelada' }),
  ]
  expect(Object.fromEntries(totaisPorCompetencia(faturas))).toMatchObject({
    '2026-02': { brutoCentavos: 1000_00, creditosCentavos: 0, faturas: 1 },
    '2026-03': { liquidoDeCreditosCentavos: -50_00, faturas: 0 },
  })
})

test('os encargos de um recebimento não passam do que entrou', () => {
  const antiga = fatura({
    valorPagoCentavos: 10_00,
    jurosCentavos: 8_00,
    multaCentavos: 5_00,
    dataPagamento: '2026-03-12',
  })
  // Charges of 13.00 on a payment of 10.00 are cut to 10.00, leaving no principal.
  expect(recebimentosNoPeriodo(antiga, '2026-03-12', '')).toMatchObject([
    { encargosCentavos: 10_00, principalCentavos: 0 },
  ])
  expect(recebimentosNoPeriodo(antiga, '', '2026-03-11')).toEqual([])
})

test.each([
  [{}, '2026-03-10', 'emitida', 'a_vencer'],
  [EM_PARTE, '2026-03-10', 'parcial', 'a_vencer'],
  [EM_PARTE, '2026-03-25', 'vencida', 'd1_15'],
  [{ status: 'Outra' }, '2026-03-26', 'vencida', 'd16_30'],
  [{ status: 'Prevista' }, '2026-05-10', 'prevista', 'd60_mais'],
  [{ dataVencimento: '2025-02-29' }, '2026-03-26', 'emitida', 'data_ilegivel'],
  [{ dataVencimento: ' ' }, '2026-03-26', 'emitida', 'sem_data'],
])('%j em %s está %s, %s', (campos, dia, situacao, faixa) => {
  // The due day itself is not late. 25 March is 15 days on and 26 March is 16, either side of a
  // band limit; lateness outranks a partial payment but not a forecast. 29 February 2025 does not
  // exist, which is told apart from a blank date.
  expect([lerSituacaoDaFatura(fatura(campos), dia).situacao, faixaDeIdade(fatura(campos), dia)]).toEqual([
    situacao,
    faixa,
  ])
})

test('multa e juros', () => {
  // A 2% fine, plus 1% a month counted by the day: 1000.00 x 1% x 10/30 = 3.33.
  expect(multaEJuros(1000_00, 10)).toEqual({ multaCentavos: 20_00, jurosCentavos: 3_33, totalCentavos: 1023_33 })
  // 2.01% of 10,050.00 is 202.005, a half cent that must round up.
  expect(multaEJuros(10_050_00, 30, 2.01, 2.01)).toMatchObject({ multaCentavos: 202_01, jurosCentavos: 202_01 })
  expect(multaEJuros(1000_00, 0).totalCentavos).toBe(1000_00)
  // Vence no sábado, e a segunda é feriado.
  const mora = (pagaEm: string) => diasDeMora({ dataVencimento: '2026-10-10' }, pagaEm)
  // Paying by Tuesday the 13th costs nothing; a day later the count goes back to the 10th and
  // gives 4, not 1.
  expect(['2026-10-10', '2026-10-13', '2026-10-14'].map(mora)).toEqual([0, 0, 4])
  // No último dia útil do ano os bancos não atendem.
  const noFimDoAno = (pagaEm: string) => diasDeMora({ dataVencimento: '2026-12-31' }, pagaEm)
  expect(['2027-01-04', '2027-01-05'].map(noFimDoAno)).toEqual([0, 5])
  expect(multaEJuros(100_000_00, 5).totalCentavos).toBe(102_166_67)
  // Sem o atesto, ninguém sabe ainda em que dia vence.
  const vencimentoPor = { condicao: { tipo: 'apos-atesto' }, regra: '30 dias após o atesto', estimado: true }
  expect(diasDeMora({ dataVencimento: '2026-10-10', vencimentoPor }, '2026-10-14')).toBe(0)
  // São Sebastião, no Rio, é uma quarta-feira em 2027.
  const noDiaSeguinte = (municipio: string, uf: string) =>
    diasDeMora({ dataVencimento: '2027-01-20' }, '2027-01-21', { local: { municipio, uf } })
  expect([noDiaSeguinte('Rio de Janeiro', 'RJ'), noDiaSeguinte('São Paulo', 'SP')]).toEqual([0, 1])
})

test.each(['Emitida', 'Prevista'])('a nota que quita uma %s, cancelada, devolve-a ao que era', status => {
  const antes = fatura({ status })
  const lancar = (valor: number) =>
    lancarNotaDeCredito({ fatura: antes, nota: nota(valor), saldoAntesCentavos: saldoDaFatura(antes) })
  expect(lancar(1000_01)).toMatchObject({ recusa: expect.stringContaining('é maior'), patch: {} })
  const paga = { ...antes, ...lancar(1000_00).patch }
  expect(paga.status).toBe('Paga')
  const pedido = {
    notaId: 'n',
    motivo: 'engano',
    em: '',
    por: '',
    devidoSemANotaCentavos: 1000_00,
    principalRecebidoCentavos: 0,
  }
  // The 1000.00 owed without the note exceeds the zero received, so the invoice reopens.
  const { patch } = cancelarNotaDeCredito({ ...pedido, fatura: paga })
  expect([patch.status, saldoDaFatura({ ...paga, ...patch })]).toEqual([status, 1000_00])
})

test.each([
  ['que diz quanto se recebeu', { valorPagoCentavos: 800_00 }],
  ['marcada como paga sem dizer quanto', {}],
])('cancelada a nota de uma fatura antiga, %s, o cliente só volta a dever o que ela abatia', (_, pago) => {
  const antiga = fatura({ status: 'Paga', dataPagamento: '2026-03-12', ...pago, notasCredito: [nota(200_00)] })
  const valores = { devidoSemANotaCentavos: 1000_00, principalRecebidoCentavos: principalRecebido(antiga) }
  const { patch } = cancelarNotaDeCredito({
    fatura: antiga,
    notaId: 'n',
    motivo: 'engano',
    em: '',
    por: '',
    ...valores,
  })
  // 1000.00 less the 800.00 already settled. In the second case the invoice holds no receipt, so
  // the patch itself has to account for that 800.00.
  expect(saldoDaFatura({ ...antiga, ...patch })).toBe(200_00)
  expect(patch.ultimoRecebimentoEm).toBe('2026-03-12')
})

test('a que já tem número nunca volta a prevista', () => {
  expect(statusAoDesfazerQuitacao({ quitadaComoPrevista: true, numero: '7' })).toBe('Emitida')
})
