/*
 * Checks the report rows, the purchase and idle-stock lists, and who holds what, all against one
 * small set of items, balances and places. The builders fill in a valid document or balance, and
 * each test overrides just the fields it is about. HOJE is fixed, so day counts and expiry do not
 * depend on the clock.
 */
import { expect, test } from 'vitest'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { montarPosse } from '../saldos/posseGuardada'
import type { DocumentoDoAlmoxarifado, ItemDoAlmoxarifado, SaldoDoAlmoxarifado } from '../tiposDoMaterial'
import { consumoPorItem, linhasDoRelatorio, passaNoFiltro } from './linhasDoRelatorio'
import { estoqueParado, listaDeCompra, ordemDaListaDeCompra } from './listaDeCompra'
import { fichasDeEpiPorPessoa, posseComPostos } from './quemTemOQue'

const HOJE = '2026-04-30'
const ITENS: ItemDoAlmoxarifado[] = [
  { id: 'bota', nome: 'Bota', categoria: 'epi', natureza: 'pessoal', unidade: 'par', minimo: 5 },
  { id: 'radio', nome: 'Rádio', natureza: 'emprestimo' },
  { id: 'velho', nome: 'Balde' },
]
const saldo = (id: string, quanto: number, outros?: Partial<SaldoDoAlmoxarifado>): SaldoDoAlmoxarifado => ({
  id,
  porLocal: { central: { unico: { saldo: quanto, reservado: 0 } } },
  ...outros,
})
/**
 * Each balance covers a different gap: bota has a cost and a recent exit, radio has only an entry,
 * and velho has an exit date that is not a day.
 */
const SALDOS = mapaPorId([
  saldo('bota', 2, { custoMedioCentavos: 5_000, ultimaSaida: '2026-04-20' }),
  saldo('radio', 3, { ultimaEntrada: '2025-04-30' }),
  saldo('velho', 1, { ultimaSaida: 'ontem' }),
])
/**
 * The post is called "Portaria Nova" here but "Portaria" in ANA, so a result shows whether the
 * name came from today's register or from the document.
 */
const com = {
  itensPorId: mapaPorId(ITENS),
  saldos: SALDOS,
  lugares: {
    postoPorId: mapaPorId([{ id: 'portaria', nome: 'Portaria Nova', clienteId: 'banco' }]) as never,
    clientePorId: mapaPorId([{ id: 'banco', nome: 'Banco' }]) as never,
  },
}
/**
 * At 23:59 in UTC-3 it is already 1 May in UTC, so a day taken in UTC would land after HOJE.
 */
const documento = (id: string, outros: Partial<DocumentoDoAlmoxarifado>): DocumentoDoAlmoxarifado => ({
  id,
  numero: id,
  tipo: 'saida',
  quando: '2026-04-30T23:59:00.000-03:00',
  localId: 'central',
  chaveIdempotencia: id,
  linhas: [{ itemId: 'bota', tamanho: null, quantidade: 2, custoMedioCentavos: 4_000 }],
  ...outros,
})
const ANA = { tipo: 'pessoa', funcionarioId: 'ana', nome: 'Ana', postoId: 'portaria', postoNome: 'Portaria' } as const

test('cada linha diz onde o material foi parar e quanto valeu', () => {
  const linhas = linhasDoRelatorio(
    [
      documento('d1', { destino: ANA }),
      documento('d2', { tipo: 'devolucao', destino: { tipo: 'posto', postoId: 'sumiu', nome: 'Guarita' } }),
      documento('d3', { destino: { tipo: 'posto', postoId: 'sumiu' } }),
      documento('d4', {
        tipo: 'entrada',
        linhas: [{ itemId: 'x', tamanho: null, quantidade: 1.5, custoUnitarioCentavos: 101 }],
      }),
      documento('d5', { tipo: 'ajuste', linhas: [{ itemId: 'bota', tamanho: null, quantidade: -1 }] }),
      documento('d6', { estornadoPor: 'd7' }),
      documento('d7', { estornaDocumentoId: 'd6' }),
    ],
    com,
  )
  // The cost source depends on the type: d1 uses its own line, 2 × 4_000, while the return d2 uses
  // today's average, 2 × 5_000. In d4, 1.5 × 101 = 151.5 rounds to 152. d5 has no cost, so its
  // value is null rather than zero. d6 and d7 cancel out and yield no rows.
  expect(
    linhas.map(l => [l.numero, l.itemNome, l.postoNome, l.clienteNome, l.valorCentavos, l.quantidade * l.sinal]),
  ).toEqual([
    ['d1', 'Bota', 'Portaria Nova', 'Banco', 8_000, 2],
    ['d2', 'Bota', 'Guarita', '', 10_000, 2],
    ['d3', 'Bota', 'Posto removido', '', 8_000, 2],
    ['d4', 'Item removido', '', '', 152, 1.5],
    ['d5', 'Bota', '', '', null, -1],
  ])
  // d2 and d3 point to a post that is not registered and store no client, so only d1 can match
  // "banco".
  expect(linhas.filter(l => passaNoFiltro(l, { localId: '', categoria: '', postoId: '', clienteId: 'banco' }))).toEqual(
    [linhas[0]],
  )
  // Only d1 and d3 count, 2 + 2 over the 90-day window; the return d2 is not subtracted and the
  // adjustment d5 is left out.
  expect(consumoPorItem(linhas, HOJE)).toEqual(new Map([['bota', 4 / 90]]))
})

test('o posto que passou a outro cliente não leva com ele o que já se gastou no de antes', () => {
  const doAntigo = { postoId: 'portaria', clienteId: 'antigo' }
  const linhas = linhasDoRelatorio(
    [
      documento('d1', { destino: { ...ANA, ...doAntigo } }),
      documento('d2', { destino: { tipo: 'posto', nome: 'Portaria', ...doAntigo } }),
    ],
    com,
  )
  // The post belongs to "banco" today, yet the client stored in the document wins, for a person
  // and for a post alike.
  expect(linhas.map(({ clienteId }) => clienteId)).toEqual(['antigo', 'antigo'])
})

test('compra-se primeiro o que acaba antes; o que não se sabe desde quando está parado vem primeiro', () => {
  const lista = listaDeCompra(ITENS, SALDOS, new Map([['radio', 1]]))
  // Only radio has a consumption rate, so it has a known duration and goes first. The other two
  // tie and fall back to the name, Balde before Bota. The 40_000 is 8 pairs at 5_000; without an
  // average cost the estimate stays null.
  expect(
    lista.toSorted(ordemDaListaDeCompra).map(({ item, estimativaCentavos }) => [item.id, estimativaCentavos]),
  ).toEqual([
    ['radio', null],
    ['velho', null],
    ['bota', 40_000],
  ])
  // bota left 10 days ago, under the minimum of 30, and drops out. radio never left, so its entry
  // date counts. "ontem" is not a valid day, which makes the age unknown and puts velho on top.
  expect(estoqueParado(ITENS, SALDOS, HOJE, 30).map(({ item, dias }) => [item.id, dias])).toEqual([
    ['velho', null],
    ['radio', 365],
  ])
})

test('o que cada um tem, com o posto dele, e as fichas de EPI de todos', () => {
  const entrega = documento('d1', {
    destino: ANA,
    quando: '2025-01-10T10:00:00.000-03:00',
    linhas: [{ itemId: 'bota', nome: 'Bota', categoria: 'epi', tamanho: '40', quantidade: 1, vidaUtilDias: 180 }],
  })
  const guardada = montarPosse([entrega], { tipo: 'pessoa', id: 'ana' }, HOJE)!
  expect(posseComPostos([guardada], HOJE, com)).toMatchObject([
    {
      destinoNome: 'Ana',
      comEle: 1,
      natureza: 'pessoal',
      unidade: 'par',
      postoNome: 'Portaria Nova',
      clienteId: 'banco',
    },
  ])
  const ficha = fichasDeEpiPorPessoa([guardada], HOJE, false).get('ana')
  // The 180 days of useful life from 2025-01-10 ran out long before HOJE, 475 days later, hence
  // one overdue replacement.
  expect([ficha?.nome, ficha?.trocasVencidas.length, ficha?.ultimaEntrega]).toEqual(['Ana', 1, '2025-01-10'])

  // Devolveu parte já sem lotação: o resto ainda se cobra no posto em que trabalhava.
  const semLotacao = { ...ANA, postoId: null, postoNome: '', clienteId: null } as never
  // A radio comes back, not the boots, so the boots from d1 are still held and there is a row
  // whose post can be checked.
  const devolucao = documento('d2', {
    tipo: 'devolucao',
    destino: semLotacao,
    quando: '2025-02-10T10:00:00.000-03:00',
    linhas: [{ itemId: 'radio', tamanho: null, quantidade: 1 }],
  })
  const depois = montarPosse([entrega, devolucao], { tipo: 'pessoa', id: 'ana' }, HOJE)!
  expect(posseComPostos([depois], HOJE, com)[0]).toMatchObject({ postoNome: 'Portaria Nova', clienteId: 'banco' })

  // Passou a trabalhar no escritório, e recebeu mais: nada disso é do cliente em que esteve.
  const noEscritorio = documento('d3', { destino: semLotacao, quando: '2025-03-10T10:00:00.000-03:00' })
  const mudou = montarPosse([entrega, devolucao, noEscritorio], { tipo: 'pessoa', id: 'ana' }, HOJE)!
  // Unlike the return, a new delivery without a post does replace the earlier one, so post and
  // client both end up empty.
  expect(posseComPostos([mudou], HOJE, com)[0]).toMatchObject({ postoNome: '', clienteId: '' })
})
