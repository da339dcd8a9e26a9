/*
 * Unit tests for the rules behind the month screen and the order list: pending items, pagination,
 * totals, suppliers, bulk routing, filters, ordering and monthly sums. Two builders make partial
 * lines and orders with neutral defaults, and each case overrides just what it is about. Expected
 * values are mostly whole lists or sentences, so a change of order or wording fails as well as a
 * change of count.
 */
import { expect, test, vi } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { baseDoAcervo } from '../pedidos/demonstracao/pedidosDoAcervo'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { fornecedorasDasEmpresas } from './fornecedoras'
import {
  buscarPedidos,
  type FiltrosDosPedidos,
  filtrarPedidos,
  ordenarPedidos,
  pelaCompetenciaEEmpresa,
} from './lista/filtros'
import { mesesDosPedidos, mesNoCsv } from './lista/mesesDosPedidos'
import {
  agruparPorPosto,
  etiquetasDaLinha,
  linhasDaPessoa,
  paginarGrupos,
  seloDaSituacao,
  totaisNoPedido,
} from './mes/linhas'
import { situacaoDosPedidosDoMes } from './mes/pedidosDoMes'
import { agruparPendencias, codigosDePendencia, type LinhaDaCentral } from './mes/pendencias'
import { type ComDestino, type RotaTracada, resumoDaRoteirizacao, rotearEmLote, valeComARota } from './mes/roteirizacao'

/**
 * Builds the part of a line that these tests need and casts it, so the compiler will not warn when
 * a tested function starts reading another field. `recuo` follows `motivo`, and `resto` is spread
 * last so that a case can replace a default such as `temRota` or `carregarCentavos`.
 */
function linha({
  motivo = 'ok',
  vale = {},
  perfil = null,
  origemValor = 'rota',
  ...resto
}: Record<string, unknown> = {}) {
  return {
    func: { id: 'ana', nome: 'Ana', empresaId: 'e1', perfilBeneficioId: 'p', valeTransporte: vale },
    compra: { politica: { resolucao: { motivo } }, dias: { origem: 'escala' }, vt: { origemValor }, perfil },
    recuo: motivo !== 'ok',
    temRota: true,
    pendencias: [],
    carregarCentavos: 100,
    ...resto,
  } as unknown as LinhaDaCentral
}

/**
 * The default is a closed VR order of 2026-02 for company e1. `em` becomes the date of the single
 * trail entry and `total` goes into `totais`; anything else overrides the field of the same name.
 */
const pedido = (id: string, { em = '2026-01-10T12:00:00Z', total = 0, ...resto }: Record<string, unknown> = {}) =>
  ({
    id,
    competencia: '2026-02',
    empresaId: 'e1',
    empresaNome: 'Aurora',
    beneficio: 'VR',
    operadora: 'vr',
    estado: 'encerrado',
    pessoasIds: [],
    trilha: [{ em }],
    totais: { totalCentavos: total },
    ...resto,
  }) as unknown as CabecalhoDoPedido

const ids = (pedidos: readonly CabecalhoDoPedido[]) => pedidos.map(({ id }) => id)

// The codes are compared in order. A missing profile counts under `sem-politica` when there is no
// route either, and not when a route exists. The same loose pending item `x` is a fare to fill in
// when the value comes from the profile, and `outras` when it comes from the route. A `semCartao`
// of 0 cents raises nothing; 1 cent is enough for `cartao`.
test.each([
  [{ motivo: 'sem-local', perfil: {}, vale: { rotaProposta: {} } }, ['posto-sem-local', 'rota-a-aprovar']],
  [{ motivo: 'sem-politica', temRota: false }, ['sem-rota', 'sem-perfil']],
  [{ motivo: 'sem-politica' }, []],
  [{ motivo: 'fora-da-vigencia', perfil: {} }, ['sem-convencao']],
  [{ origemValor: 'perfil', pendencias: ['x'] }, ['tarifa-a-preencher']],
  [{ semCartao: { valorCentavos: 0 }, pendencias: ['x'] }, ['outras']],
  [{ semCartao: { valorCentavos: 1 } }, ['cartao']],
])('pendências do transporte: %j', (como, codigos) => expect(codigosDePendencia(linha(como), 'VT')).toEqual(codigos))

test('quem foi para um posto que pede outro perfil é uma pendência do mês em que lá está', () => {
  const perfil = (id: string, vrValorDiaCentavos: number) => ({ id, nome: id, vrValorDiaCentavos })
  // The site asks for the client's profile from 1 February 2027, which is the boundary the
  // assertions below stand on either side of.
  const pede = { perfilId: 'do-cliente', motivo: 'contrato', vigenteDe: '2027-02-01' }
  const colecoes: Record<string, object[]> = {
    config: [{ id: 'dp', perfis: [perfil('comum', 30_00), perfil('do-cliente', 45_00)] }],
    postos: [{ id: 'p', nome: 'Cais', perfisDeBeneficio: [pede] }],
    escalas: [{ id: 'l', funcionarioId: 'ana', postoId: 'p', status: 'Ativo', tipoJornada: '5x2' }],
  }
  // The base is rebuilt for the requested month while the reference day stays at 2027-01-20, so
  // the month alone decides whether the requirement applies.
  const pendencias = (mes: string, perfilBeneficioId: string) => {
    const base = baseDoAcervo(colecao => (colecoes[colecao] ?? []) as never[], mes, '2027-01-20')
    const ana = { id: 'ana', nome: 'Ana', usaVR: true, perfilBeneficioId } as Funcionario
    return linhasDaPessoa(ana, base, mes).VR!.pendencias
  }
  const daPendencia = expect.arrayContaining(['Perfil diferente do posto'])
  // The same `comum` profile is pending in February and not in January, and in February the
  // profile the site asks for clears the item.
  expect(pendencias('2027-02', 'comum')).toEqual(daPendencia)
  expect(pendencias('2027-02', 'do-cliente')).not.toEqual(daPendencia)
  expect(pendencias('2027-01', 'comum')).not.toEqual(daPendencia)
})

test('o grupo dos postos sem município cita cada posto uma vez', () => {
  const semLocal = linha({ motivo: 'sem-local', posto: { id: 'p1', nome: 'Cais' } })
  // Both lines point to site p1, so it is listed once. They also lack a profile, which makes a
  // group of its own with no sites.
  expect(agruparPendencias([semLocal, semLocal], 'VR').map(({ codigo, postos }) => [codigo, postos.length])).toEqual([
    ['sem-perfil', 0],
    ['posto-sem-local', 1],
  ])
})

// Four groups of 3 lines, with a and d closed and a limit of 2. Closed groups keep their heading
// with 0 lines, b shows 2, and c disappears because the limit is used up. Hidden lines are 1 from
// b plus 3 from c, so 4; lines of closed groups are not counted.
test('passado o limite, o grupo fechado aparece e o aberto some', () => {
  const grupos = ['a', 'b', 'c', 'd'].map(chave => ({ chave, linhas: [1, 2, 3] }))
  const { visiveis, escondidas } = paginarGrupos(grupos, new Set(['a', 'd']), 2)
  expect(visiveis.map(({ grupo, aVista }) => grupo.chave + aVista.length)).toEqual(['a0', 'b2', 'd0'])
  expect(escondidas).toBe(4)
})

// One-off, cancelled and other-month orders do not make the month built, hence `Falta montar`.
// With a draft beside an approved order the band reads `Aprovado`. One person counts out of three
// lines: the second has 0 to load, and the third loses its whole 100 cents for lack of a card.
test.each([
  [[{ avulso: {} }, { estado: 'cancelado' }, { competencia: '2026-01' }], 'Falta montar'],
  [[{ estado: 'rascunho' }, { estado: 'aprovado' }], 'Aprovado'],
])('a faixa do mês com %j', (pedidos, rotulo) =>
  expect(
    situacaoDosPedidosDoMes(
      '2026-02',
      { VR: [linha(), linha({ carregarCentavos: 0 }), linha({ semCartao: { valorCentavos: 100 } })] },
      [],
      pedidos.map(um => pedido('x', um)),
    ),
  ).toMatchObject([{ rotulo, pessoas: 1 }]),
)

// The first line loses 100 of 100 cents and leaves the order entirely, its discount included. The
// second loses 30 and stays with 70. The totals are therefore 1 person, 70 cents and a discount of
// 6 rather than 12.
test('o valor sem cartão não está no pedido em conta nenhuma', () => {
  const motivo = 'a ficha não tem cartão'
  const inteira = linha({ semCartao: { valorCentavos: 100, motivo }, descontoCentavos: 6 })
  const linhas = [inteira, linha({ semCartao: { valorCentavos: 30, motivo }, descontoCentavos: 6 })]
  const noPedido = { noPedido: 1, carregarCentavos: 70, descontoCentavos: 6 }
  expect(totaisNoPedido(linhas)).toEqual(noPedido)
  expect(agruparPorPosto(linhas)).toMatchObject([noPedido])
  expect(seloDaSituacao(inteira)).toMatchObject({ children: 'Fora do pedido', title: motivo })
  expect(etiquetasDaLinha(inteira, 'VT')).toContain('fora')
})

// For VR in e1, February's `up` beats January's `vr`, and March is ignored because it was
// cancelled. VA takes the explicit choice, and e2, with neither orders nor a choice, gets an empty
// string.
test('a fornecedora é a escolhida, ou a do último pedido que valeu', () => {
  const pedidos = [
    pedido('a', { operadora: 'up' }),
    pedido('b', { competencia: '2026-01' }),
    pedido('c', { competencia: '2026-03', estado: 'cancelado' }),
  ]
  const de = fornecedorasDasEmpresas(pedidos, { 'VA e1': 'caju' })
  expect([de('VR', 'e1'), de('VA', 'e1'), de('VR', 'e2')]).toEqual(['up', 'caju', ''])
})

/**
 * The base person has an address, a destination and no transport value yet, which is the case
 * where a route can be applied at once. Tests change one field at a time from here.
 */
const ANA: ComDestino = {
  id: 'ana',
  nome: 'Ana',
  endereco: 'Rua das Flores, 1',
  horaEntrada: '07:00',
  temComposicao: false,
  destino: { lat: 1, lng: 1, nome: 'Cais' },
}
/**
 * A complete route worth 940 cents a day; `incompleta: false` is what lets it skip approval.
 */
const ROTA: RotaTracada = {
  rota: { trechos: [{ modo: 'onibus', linha: '830', operadora: '' }], duracaoMin: 40, caminhadaMin: 5 },
  valorDiaCentavos: 940,
  trechos: [],
  incompleta: false,
}

// The six people end, in order, as no address, no destination, error, no route, proposal and
// applied. The first two never reach the lookup, so there are 4 calls for 6 people done. The first
// address counts as missing although it is not blank.
test('o lote segue depois de uma falha, e só consulta quem tem endereço e destino', async () => {
  const pessoas = [
    { endereco: ' Rua A 1 ' },
    { destino: null },
    { id: 'falha' },
    { id: 'longe' },
    { temComposicao: true },
    {},
  ]
  const fim = await rotearEmLote(
    pessoas.map(como => ({ ...ANA, ...como })),
    async ({ id }) => (id === 'longe' ? null : ROTA),
    async ({ id }) => id === 'falha' && Promise.reject(new Error('recusada')),
  )
  expect(fim).toMatchObject({ chamadas: 4, feitos: 6, emAndamento: [] })
  expect(resumoDaRoteirizacao(fim)).toBe(
    '1 rota(s) aplicada(s) · 1 proposta(s) para aprovar · 1 sem endereço · 1 sem posto com cerca · 1 sem rota no Google · 1 com erro',
  )
})

// With 500 people and a limit of 400, the batch stops at exactly 400 and the summary says why.
test('o lote para no limite; parado, grava as três consultas em curso', async () => {
  const muitas = Array.from({ length: 500 }, () => ANA)
  const noLimite = await rotearEmLote(
    muitas,
    async () => ROTA,
    async () => {},
    { limiteChamadas: 400 },
  )
  expect(resumoDaRoteirizacao(noLimite)).toBe('400 rota(s) aplicada(s) · limite de chamadas atingido')
  const aplicar = vi.fn(async () => {})
  // Cancellation turns true as soon as the first route is written. The result is still 3, because
  // the lookups already under way are finished and saved instead of being thrown away.
  const parado = await rotearEmLote(muitas, async () => ROTA, aplicar, {
    cancelado: () => aplicar.mock.calls.length > 0,
  })
  expect(resumoDaRoteirizacao(parado)).toBe('3 rota(s) aplicada(s) · interrompido')
})

test('só entra direto a rota com tarifa de quem ainda não tinha valor', () => {
  const com = (pessoa: ComDestino, rota: RotaTracada) =>
    valeComARota({ trechos: [] }, pessoa, rota, { em: 'agora', porNome: 'Bia' })
  // The history entry marks the author as acting in bulk and keeps the daily value beside the
  // readable summary, where `duracaoMin` 40 becomes `~40 min`.
  expect(com(ANA, ROTA).historico).toEqual([
    {
      em: 'agora',
      porNome: 'Bia (em massa)',
      valorDiaCentavos: 940,
      resumo: 'Rota traçada em massa: Ônibus 830 · ~40 min',
    },
  ])
  // An existing value, an incomplete fare or a route that arrived late each send the result to
  // `rotaProposta` and leave `trechos` untouched.
  for (const vale of [
    com({ ...ANA, temComposicao: true }, ROTA),
    com(ANA, { ...ROTA, incompleta: true }),
    com(ANA, { ...ROTA, chegouTarde: true }),
  ])
    expect(vale).toEqual({ trechos: [], rotaProposta: expect.objectContaining({ motivo: 'manual', destino: 'Cais' }) })
})

const NA_FILA = { estado: 'conferencia', emAprovacao: true }
/**
 * One order for each situation the filters tell apart. `fila-velha` keeps the default trail date
 * of 10 January, and `fila-nova` is from 5 February.
 */
const PEDIDOS = [
  pedido('fechado', { envio: { numeroOperadora: 'A-77' } }),
  pedido('rascunho', { estado: 'rascunho', pessoasIds: ['ana'], avulso: {} }),
  pedido('fila-nova', { ...NA_FILA, em: '2026-02-05T12:00:00Z' }),
  pedido('fila-velha', NA_FILA),
  pedido('travado', { estado: 'cancelado', contaAPagar: { situacao: 'bloqueada' } }),
]

// The period removes just `fechado`, the closed order from January. The draft, `fila-velha` and
// the cancelled order carry the same January date and stay, so the period does not apply to them.
// Filtering also keeps the input order.
test.each<[FiltrosDosPedidos, string[]]>([
  [{ estado: 'fila' }, ['fila-nova', 'fila-velha']],
  [{ tipo: 'avulso' }, ['rascunho']],
  [{ destaque: 'travada' }, ['travado']],
  [{ periodo: { de: '2026-02-01', ate: '2026-02-28' } }, ['rascunho', 'fila-nova', 'fila-velha', 'travado']],
])('filtro dos pedidos %j', (filtros, ficam) =>
  expect(ids(filtrarPedidos(PEDIDOS, filtros, '2026-02-10'))).toEqual(ficam),
)

// Search ignores case, accents and outer spaces, and its words may match different fields: here
// the benefit's label and the operator's number. Sorting puts the queue first with the oldest at
// the top, 10 January before 5 February.
test('a busca junta campos e acha pela pessoa; a fila vem primeiro, da mais velha', () => {
  const pessoas = [{ id: 'ana', nome: 'Ana Conceição' }]
  expect(ids(buscarPedidos(PEDIDOS, ' REFEICAO a-77', pessoas))).toEqual(['fechado'])
  expect(ids(buscarPedidos(PEDIDOS, 'conceicao', pessoas))).toEqual(['rascunho'])
  expect(ids(ordenarPedidos(PEDIDOS, pelaCompetenciaEEmpresa))).toEqual([
    'fila-velha',
    'fila-nova',
    'rascunho',
    'travado',
    'fechado',
  ])
})

// February adds 1200.00 and 50.50 to reach 1250.50. Against January's 1000.00 that is 25.05% more,
// shown as 25,1%. `ana` is in both orders and counts once. The draft's 7 cents go to
// `emAndamentoCentavos`, the cancelled 9 go nowhere, and January has no earlier month to compare
// with, so its variation is null.
test('o mês a mês soma só os aprovados, e cada pessoa uma vez', () => {
  const pedidos = [
    pedido('a', { competencia: '2026-01', total: 100_000 }),
    pedido('b', { total: 120_000, pessoasIds: ['ana'] }),
    pedido('c', { total: 5_050, pessoasIds: ['ana'], beneficio: 'VT', avulso: {} }),
    pedido('d', { total: 7, estado: 'rascunho' }),
    pedido('e', { total: 9, estado: 'cancelado' }),
  ]
  const [fevereiro, janeiro] = mesesDosPedidos(pedidos, '2026-01', '2026-02')
  // Joining `Object.values` ties the test to the order of the CSV columns as well as to their
  // contents.
  expect(Object.values(mesNoCsv(fevereiro!)).join(';')).toBe(
    '02/2026;50,50;1200,00;0,00;1200,00;50,50;1250,50;2;1;25,1% a mais',
  )
  expect([fevereiro?.emAndamentoCentavos, janeiro?.variacao]).toEqual([7, null])
})
