/*
 * Checks the period summary end to end with small fixtures: the cash low point, its wording and
 * grouping, the printed receivables and the exported sheet. The tests share one ended night, one
 * invoice and a builder of daily fees, and override just the fields each case is about. Today is
 * always passed in, so the results don't change with the date of the run.
 */
import { expect, test } from 'vitest'
import type { Evento } from '../tipos'
import type { FaturaDeEvento, PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import { agruparMovimentosDeCaixa, fraseDaNecessidadeDeCaixa, movimentosDoPeriodo, necessidadeDeCaixa } from './caixa'
import { papelDoPeriodo } from './papelDoPeriodo'
import { csvDoRazao, razaoDoPeriodo } from './razao'

const evento = { id: 'n', localNome: 'Clube', status: 'Encerrado', data: '2026-10-20' } as Evento
/**
 * Defaults to an unpaid fee of 10000 with a recorded exit; the id doubles as the worker's name,
 * which is why the last test can pass a formula as an id.
 */
const diaria = (id: string, mais: Partial<PresencaDeEvento> = {}) =>
  ({
    id,
    eventoId: 'n',
    localNome: 'Clube',
    data: '2026-10-20',
    prestadorNome: id,
    funcao: 'Copa',
    diariaCentavos: 10_000,
    saidaEm: '2026-10-21T07:00:00Z',
    ...mais,
  }) as PresencaDeEvento
/**
 * Half the subtotal belongs to night "n", so of the 10000 already received 5000 counts, and of the
 * 80000 still open 40000 counts.
 */
const fatura = {
  id: 'f',
  numero: '1',
  clienteNome: 'Azul',
  status: 'emitida',
  totalCentavos: 90_000,
  subtotalCentavos: 90_000,
  valorPagoCentavos: 10_000,
  ultimoRecebimentoEm: '2026-10-22',
  dataVencimento: '2026-11-05',
  // A outra metade é de uma noite de fora do período.
  itens: [
    { eventoId: 'n', totalCentavos: 45_000 },
    { eventoId: 'outra', totalCentavos: 45_000 },
  ],
} as FaturaDeEvento

test('o caixa vai ao fundo antes de a casa pagar, e só conta a parte da fatura que é do período', () => {
  const movimentos = movimentosDoPeriodo(
    [evento],
    ['ana', 'bia', 'caio'].map(id => diaria(id)),
    [fatura],
    new Map(),
    '2026-10-23',
  )
  // 5000 comes in on the 22nd and three unpaid fees of 10000 fall on today, the 23rd: 5000 - 30000
  // = -25000. The 40000 due in November arrives too late to raise that low point.
  expect(necessidadeDeCaixa(movimentos)).toEqual({ valorCentavos: 25_000, dia: '2026-10-23' })
  expect(fraseDaNecessidadeDeCaixa(25_000, '2026-10-23')).toContain('(fundo do poço em 23/10/2026)')
  expect(fraseDaNecessidadeDeCaixa(0, '')).toMatch(/^A operação se paga/)
  expect(agruparMovimentosDeCaixa(movimentos).map(g => [g.descricao, g.valorCentavos])).toEqual([
    ['Fatura 1 — Azul', 40_000],
    ['Diárias — Clube · 3 pessoas', 30_000],
    ['Fatura 1 — Azul', 5_000],
  ])
})

test('a fatura vencida e por pagar não cobre as diárias que já saíram, e estas contam sem o INSS', () => {
  // Only "bia" appears in the receipt, so her fee leaves as 10000 - 1100 = 8900, while "ana" keeps
  // the full 10000.
  const remessa = {
    id: 'r',
    status: 'paga',
    recibo: { porPresenca: { bia: { brutoCentavos: 10_000, descontoCentavos: 1_100 } } },
  } as unknown as RemessaDeEvento
  const pagas = ['ana', 'bia'].map(id =>
    diaria(id, { pagamento: 'pago', pagoEm: '2026-11-06T12:00:00Z', remessaId: 'r' }),
  )
  // Nothing has been received and the due date has passed, so the expected 45000 moves to today,
  // the 28th. Left on its due date, the 5th, it would cover the fees paid on the 6th and the need
  // would be zero.
  const vencida = { ...fatura, valorPagoCentavos: 0 }
  const movimentos = movimentosDoPeriodo([evento], pagas, [vencida], new Map([['r', remessa]]), '2026-11-28')
  expect(necessidadeDeCaixa(movimentos)).toEqual({ valorCentavos: 18_900, dia: '2026-11-06' })
})

test('o que já se pagou, e já entrou, de uma noite cancelada depois continua a ser dinheiro que se mexeu', () => {
  const cancelada = { ...evento, status: 'Cancelado' } as Evento
  const diarias = [diaria('ana', { pagamento: 'pago', pagoEm: '2026-10-22T12:00:00Z' }), diaria('bia')]
  const movimentos = movimentosDoPeriodo([cancelada], diarias, [fatura], new Map(), '2026-10-23')
  // The paid fee and the 5000 received stay. The unpaid fee of "bia" and the open balance
  // disappear, because nothing more is expected from a cancelled night.
  expect(movimentos.map(({ id, valorCentavos }) => [id, valorCentavos])).toEqual([
    ['ana', 10_000],
    ['f-recebido-0', 5_000],
  ])
})

test('o papel do período só diz a receber o que a casa ainda deve de cada noite', () => {
  // The items passed below give the whole subtotal to "n", so its share is 1 and "outra" gets 0.
  const cobrada = { ...fatura, eventoIds: ['n', 'outra'], subtotalCentavos: 133_630, totalCentavos: 133_630 }
  const aReceber = (mais: Partial<FaturaDeEvento>) => {
    const papel = papelDoPeriodo({
      marca: { empresa: 'Norte', cor: '#000000' } as never,
      de: '2026-10-01',
      ate: '2026-10-31',
      noites: [{ evento, numeros: { receita: 133_630, custo: 0, materiais: 0, margem: 133_630, ps: [] } as never }],
      anterior: null,
      razao: razaoDoPeriodo([], new Map()),
      faturas: [{ ...cobrada, itens: [{ eventoId: 'n', totalCentavos: 133_630 }], ...mais } as FaturaDeEvento],
    })
    // Reads the amount from the cell right after the label. \s also matches a non-breaking space,
    // which currency formatting may place after the symbol.
    return /sem o aceite da casa<\/td><td class="dir">R\$\s([\d.,]+)/.exec(papel)?.[1]
  }
  expect(aReceber({ valorPagoCentavos: 50_000 })).toBe('836,30')
  expect(aReceber({ valorPagoCentavos: 133_630, status: 'paga' })).toBe('0,00')
  // A cancelled invoice no longer charges for the night, so the full revenue of 133630 is again to
  // be received.
  expect(aReceber({ status: 'cancelada' })).toBe('1.336,30')
})

test('o razão separa o retido, e a planilha não executa um nome', () => {
  // The missing exit makes the first fee "retido". Both fees have the same date, so they keep this
  // order and the second data row is the paid one.
  const razao = razaoDoPeriodo([diaria('ana', { saidaEm: null }), diaria('=B"x', { pagamento: 'pago' })], new Map())
  expect(razao).toMatchObject({ retido: 10_000, pago: 10_000, pendente: 0, total: 20_000 })
  const [cabecalho, , segunda] = csvDoRazao(razao, [evento]).split('\n')
  expect(cabecalho).toBe('\uFEFFData;Evento;Prestador;CPF;Funcao;Valor;Situacao')
  // The leading quote mark keeps a spreadsheet from running the name as a formula, and the inner
  // double quote is doubled. The missing CPF becomes an empty quoted cell.
  expect(segunda).toBe(`"2026-10-20";"Clube";"'=B""x";"";"Copa";"100,00";"pago"`)
})
