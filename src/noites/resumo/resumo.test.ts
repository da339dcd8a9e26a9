/*
 * Checks the cash and ledger calculations of a period against small hand-made records. The
 * builders fill in just the fields these tests need and cast the rest away, so a function that
 * starts reading another field will find it undefined here.
 */
import { expect, test } from 'vitest'
import type { Evento } from '@/eventos/tipos'
import type { FaturaDeEvento, PresencaDeEvento } from '../tipos'
import { agruparMovimentosDeCaixa, fraseDaNecessidadeDeCaixa, movimentosDoPeriodo, necessidadeDeCaixa } from './caixa'
import { csvDoRazao, razaoDoPeriodo } from './razao'

const evento = { id: 'n', localNome: 'Clube', status: 'Encerrado', data: '2026-10-20' } as Evento
/**
 * The default is a finished shift worth 10,000 cents, with no payment recorded; mais overrides
 * single fields.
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
    '2026-10-23',
  )
  // 5,000 comes in on the 22nd, half of the 10,000 received. Three unpaid shifts take 30,000 on
  // the 23rd, which is today, leaving -25,000 before the 40,000 due on 5 November.
  expect(necessidadeDeCaixa(movimentos)).toEqual({ valorCentavos: 25_000, dia: '2026-10-23' })
  expect(fraseDaNecessidadeDeCaixa(25_000, '2026-10-23')).toContain('(fundo do poço em 23/10/2026)')
  expect(fraseDaNecessidadeDeCaixa(0, '')).toMatch(/^A operação se paga/)
  // Largest amount first; the invoice shows twice because its received and owed parts are never
  // merged.
  expect(agruparMovimentosDeCaixa(movimentos).map(g => [g.descricao, g.valorCentavos])).toEqual([
    ['Fatura 1 — Azul', 40_000],
    ['Diárias — Clube · 3 pessoas', 30_000],
    ['Fatura 1 — Azul', 5_000],
  ])
})

test('o razão separa o retido, e a planilha não executa um nome', () => {
  // A null saidaEm puts ana's pay under retido, and the total still includes it.
  const razao = razaoDoPeriodo([diaria('ana', { saidaEm: null }), diaria('=B"x', { pagamento: 'pago' })])
  expect(razao).toMatchObject({ retido: 10_000, pago: 10_000, pendente: 0, total: 20_000 })
  // The skipped element is ana's row; the second row carries the awkward name.
  const [cabecalho, , segunda] = csvDoRazao(razao, [evento]).split('\n')
  expect(cabecalho).toBe('\uFEFFData;Evento;Prestador;CPF;Funcao;Valor;Situacao')
  // The name gets a leading apostrophe so a spreadsheet takes it as text, and its inner quote is
  // doubled as CSV requires.
  expect(segunda).toBe(`"2026-10-20";"Clube";"'=B""x";"";"Copa";"100,00";"pago"`)
})
