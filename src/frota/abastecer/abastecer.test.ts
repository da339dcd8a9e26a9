/*
 * Checks the whole path of a fuelling: reading a damaged record, building one and reading it back,
 * the line of text made from it, the state of its refund, and the consumption figures and alerts
 * drawn from a list of them. The cases are built by `feito`, which goes through
 * `lerAbastecimento`, so the consumption tests work on records in the shape the reader gives. The
 * expected numbers are small enough to work out by hand.
 */
import { describe, expect, it, test } from 'vitest'
import type { Abastecimento, PedidoDeReembolso } from '../tipos'
import { descricaoDoAbastecimento, lerAbastecimento, montarAbastecimento, situacaoDoReembolso } from './abastecimento'
import {
  alertasDeConsumo,
  alertasDosAbastecimentos,
  ciclosDeConsumo,
  consumoContraOPrevisto,
  kmPorLitroPrevisto,
  mediaDeKmPorLitro,
} from './consumo'

/**
 * Gives each record made by `feito` its own id (`a1`, `a2`, ...). The price there is fixed at 600
 * centavos a litre, so an expected cost is simply litres times 600.
 */
let n = 0
/** Cheio, salvo se se disser outra coisa. */
const feito = (em: string, km: number | null, litros: number | null, dados: object = {}): Abastecimento =>
  lerAbastecimento(
    { em: `2026-06-${em}:00Z`, km, litros, valorCentavos: (litros ?? 0) * 600, tanqueCheio: true, ...dados },
    `a${++n}`,
  )

test('um registro estragado se lê, e o que se monta se lê igual', () => {
  // Each bad value falls to a neutral one instead of throwing: the km is over the ceiling, 2000
  // litres is just outside the open limit, latitude 91 does not exist, and a number is neither a
  // date nor a path. With no usable `em` the day stays empty too. Fuel and payment, which are
  // absent, take their defaults.
  expect(
    lerAbastecimento({ km: 10_000_000, litros: 2000, em: 5, geo: { lat: 91, lng: 0 }, cupom: 7 }, 'x'),
  ).toMatchObject({
    km: null,
    litros: null,
    em: '',
    data: '',
    geo: null,
    cupom: null,
    combustivel: 'gasolina',
    pagamento: 'empresa',
  })
  // The input contradicts itself on purpose: it has a photo origin and hash without a photo, and a
  // field expense on a fuelling the company paid for.
  const ana = { uid: 'ana', nome: 'Ana' }
  const registro = montarAbastecimento({
    veiculoId: 'c1',
    placa: 'ABC1D23',
    em: '2026-06-02T02:30:00Z',
    km: 1200,
    litros: 40.1234,
    valorCentavos: 240_70,
    combustivel: 'etanol',
    tanqueCheio: true,
    fornecedor: ' Posto Sol ',
    cupom: null,
    fotoPainel: null,
    fotoPainelOrigem: 'camera',
    fotoPainelHash: 'a'.repeat(64),
    assinado: true,
    geo: { lat: -23, lng: -46, precisao: 12.4 },
    pagamento: 'empresa',
    despesaCampoId: 'g1',
    motorista: { uid: 'bia', nome: 'Bia' },
    autor: ana,
  })
  // 02:30 UTC on 2 June is still 1 June in the fleet's time zone. What depends on the absent photo
  // or on payment by the driver is cleared, and the author comes before the driver among the
  // participants.
  expect(registro).toMatchObject({
    data: '2026-06-01',
    fornecedor: 'Posto Sol',
    fotoPainelOrigem: null,
    fotoPainelHash: null,
    despesaCampoId: null,
    participantes: ['ana', 'bia'],
  })
  // Litres are rounded on reading, not on building, so 40.1234 comes back as 40.123. The refund
  // request is not part of what is built, hence null here.
  expect(lerAbastecimento(registro, 'x')).toEqual({ ...registro, id: 'x', litros: 40.123, pedidoDeReembolso: null })
})

test('a linha que o financeiro lê diz o que se sabe', () => {
  const posto = { placa: 'ABC1D23', fornecedor: 'Posto Sol' }
  // An unknown fuel gets the generic name, and a missing km or litre count leaves no empty gap
  // between the separators.
  expect(descricaoDoAbastecimento({ ...posto, litros: 40.5, combustivel: 'gasolina', km: 12345 })).toBe(
    'Abastecimento ABC1D23 · 40,5 L de gasolina · Posto Sol · km 12.345',
  )
  expect(descricaoDoAbastecimento({ ...posto, litros: null, combustivel: 'querosene', km: null })).toBe(
    'Abastecimento ABC1D23 · Combustível · Posto Sol',
  )
})

/**
 * The paid refund that the rows below start from, overriding only `pago` or `cancelado`.
 */
const PAGO = { pago: true, em: '2026-06-09', por: 'Caio', forma: 'PIX' }
test.each<[string, object, Partial<PedidoDeReembolso> | null, object]>([
  ['a empresa pagou', { pagamento: 'empresa' }, null, { estado: 'nao-se-aplica' }],
  ['o pedido não chegou', {}, null, { estado: 'sem-lancamento', motivo: null }],
  [
    'sem cupom, não há pedido que chegue',
    { despesaCampoId: null },
    null,
    { estado: 'sem-lancamento', motivo: expect.stringContaining('"Despesa de campo"') },
  ],
  ['recusado', {}, { situacao: 'recusada', motivoRecusa: 'sem nota' }, { estado: 'recusado', motivo: 'sem nota' }],
  ['cancelado', {}, { situacao: 'cancelada' }, { estado: 'cancelado' }],
  ['à espera', {}, { situacao: 'pendente' }, { estado: 'aguardando-aprovacao' }],
  ['aprovado', {}, { situacao: 'aprovada', reembolso: { ...PAGO, pago: false } }, { estado: 'a-pagar' }],
  [
    'aprovado, com a conta cancelada depois',
    {},
    { situacao: 'aprovada', reembolso: { ...PAGO, pago: false, cancelado: true } },
    { estado: 'cancelado' },
  ],
  ['pago', {}, { situacao: 'aprovada', reembolso: PAGO }, { estado: 'reembolsado', pagoPor: 'Caio', deOnde: 'PIX' }],
])('o reembolso: %s', (_, feito, pedido, esperado) => {
  // The default is a fuelling paid by the driver with an expense attached, so a row states only
  // what makes it different.
  const abastecimento = { pagamento: 'proprio', despesaCampoId: 'g1', ...feito } as const
  // A null request must stay null, since that is the case of a request that has not arrived.
  const inteiro = pedido && ({ motivoRecusa: null, reembolso: null, ...pedido } as PedidoDeReembolso)
  expect(situacaoDoReembolso(abastecimento, inteiro)).toMatchObject(esperado)
})

describe('consumo', () => {
  // Only two tank cycles come out of these seven. The first fuelling precedes any full tank, and
  // the one without km is skipped along with its 99 L. From 1000 to 1400 km, 10 + 30 L were used.
  // The second fuelling at 1400 km has run no distance, so it yields no cycle and only reopens the
  // count, and 1700 km closes 300 km on 30 L.
  const MES = [
    feito('01T10:00', 900, 10, { tanqueCheio: false }),
    feito('02T10:00', 1000, 40),
    feito('05T10:00', 1200, 10, { tanqueCheio: false }),
    feito('06T10:00', null, 99),
    feito('08T10:00', 1400, 30),
    feito('08T20:00', 1400, 5),
    feito('12T10:00', 1700, 30),
  ]

  it('mede-se de um tanque cheio ao seguinte', () => {
    // Passed in reverse to show that the order of the input does not matter.
    const ciclos = ciclosDeConsumo(MES.toReversed())
    expect(ciclos.map(({ km, litros, kmPorLitro, centavosPorKm }) => [km, litros, kmPorLitro, centavosPorKm])).toEqual([
      [400, 40, 10, 60],
      [300, 30, 10, 60],
    ])
    expect(mediaDeKmPorLitro(ciclos)).toBe(10)
    expect(mediaDeKmPorLitro([])).toBeNull()
  })

  it('só se estranha um trecho com três para comparar', () => {
    // The third cycle runs 50 km on 10 L, which is 5 km/L. The average becomes 750 km / 80 L =
    // 9.38, and 5 is under three quarters of it. The last fuelling has no litres, so it enters no
    // cycle, yet its km is still compared.
    const ruim = feito('13T10:00', 1750, 10)
    const alertas = alertasDeConsumo('c1', 'ABC1D23', [...MES, ruim, feito('14T10:00', 1740, null)])
    expect(alertasDeConsumo('c1', 'ABC1D23', MES)).toEqual([])
    expect(alertas.map(({ tipo, texto }) => [tipo, texto])).toEqual([
      ['km-voltou', 'ABC1D23: abastecimento com km 1.740, menor que o já registrado (1.750).'],
      ['consumo', expect.stringContaining('5 km/L no trecho até 13/06/2026, bem abaixo da média do carro (9,38 km/L)')],
    ])
  })

  it('confere cada abastecimento com o tanque, o painel e o anterior', () => {
    const alertas = alertasDosAbastecimentos(
      'c1',
      'ABC1D23',
      [
        feito('01T10:00', 1000, 60),
        feito('01T12:00', 1010, 20),
        feito('01T14:00', 1310, 20),
        feito('05T10:00', null, 20),
        feito('05T10:00', null, 20),
      ],
      50,
    )
    // 60 L exceeds 50 L plus the 5% slack. The second comes 2 h and 10 km after the first, while
    // the third is just as soon but 300 km further on, so it raises nothing. The last two share a
    // moment and have no km: both are told so, and the second of them is also too close.
    expect(alertas.map(({ tipo, peso }) => [tipo, peso])).toEqual([
      ['acima-do-tanque', 'forte'],
      ['muito-proximos', 'atencao'],
      ['sem-km', 'atencao'],
      ['sem-km', 'atencao'],
      ['muito-proximos', 'atencao'],
    ])
    expect(alertas[1]!.texto).toBe('ABC1D23: dois abastecimentos em menos de 6 h e 10 km (01/06/2026).')
  })

  it('compara o real com o previsto de cada combustível', () => {
    const ciclos = ciclosDeConsumo(MES)
    // Without cycles there is nothing to measure. With cycles but no expected figure, the real
    // consumption is still given.
    expect(consumoContraOPrevisto([], () => 10, 15)).toMatchObject({ situacao: 'sem-ciclo', km: 0, kmlReal: null })
    expect(consumoContraOPrevisto(ciclos, () => null, 15)).toMatchObject({ situacao: 'sem-previsto', kmlReal: 10 })
    // 700 km at 14 km/L should take 50 L. It took 70, so 20 L too many at 600 centavos, and 4 / 14
    // is 28.6%, over the tolerance of 15.
    expect(consumoContraOPrevisto(ciclos, () => 14, 15)).toEqual({
      situacao: 'medido',
      km: 700,
      litrosReais: 70,
      kmlReal: 10,
      kmlPrevisto: 14,
      litrosPrevistos: 50,
      diferencaLitros: 20,
      diferencaCentavos: 20 * 600,
      desvioPct: 28.6,
      foraDoPrevisto: true,
    })
  })

  it('o previsto mistura cidade e estrada pelos litros', () => {
    const previsto = {
      fonte: '',
      fonteUrl: '',
      cidadePct: 50,
      porCombustivel: { gasolina: { cidade: 10, estrada: 15 } },
    }
    // Half of each km costs 1/10 L and half 1/15 L, which makes 12 km/L, not the 12.5 of a plain
    // average.
    expect(kmPorLitroPrevisto(previsto, 'gasolina')).toBe(12)
    expect(kmPorLitroPrevisto(previsto, 'etanol')).toBeNull()
  })
})
