/*
 * Pins down how balances and abatements pass from a closed month into the next order and back into
 * the statement. The first cases fix how much one order line can take, the middle ones follow a
 * settlement through the statement by history and by snapshot, and the last ones cover people
 * outside an order, the chain of closings and the limits on what may be closed. The builders below
 * fill in only the fields each rule reads.
 */
import { expect, test } from 'vitest'
import type { BaseDoPedido } from '../pedidos/baseDoPedido'
import type { Abatimento, LinhaDoPedido, LinhasDoPedido, PedidoBeneficio } from '../pedidos/tipos'
import { abatimentosDoPedido } from './abatimentosDoPedido'
import { acertoDoSaldo, juntarAbatimentoDoMes } from './acertoDaLinha'
import { acertoParaOPedido } from './acertoParaOPedido'
import { descontosNaFolhaDoMes } from './acertosDosPedidos'
import { conferirCadeia } from './cadeia'
import { avisoDaCompetencia } from './competenciaApuravel'
import { extratoPeloHistorico, extratoPeloRetrato } from './extrato'
import { avisoDeRealizadoExagerado } from './montarApuracao'
import type { ApuracaoBeneficio, ApuracaoComPessoas, ExtratoDaConta, Retrato } from './tipos'

/**
 * The load is 20 days × 10.00 = 200.00. The expected values below put the limits at -20 and +40
 * days, or -200.00 and +400.00.
 */
const linha = { dias: 20, valorDiaCentavos: 10_00, carregarCentavos: 200_00, ajuste: null } as LinhaDoPedido
const extrato = (saldo: number): ExtratoDaConta => ({
  funcionarioId: 'a',
  chave: 'VR',
  saldo,
  saldoPorPosto: { p: saldo },
  movimentos: [],
  saldoDescontoCentavos: 1_01,
  apuradoAte: '2026-05',
  fonte: null,
})

// A balance of 25.50 pays 2 whole days and leaves 5.50. In the 800.00 case half the balance is
// paid, so half of the 1.01 discount goes along: 50.5 cents, rounded to 51.
test.each([
  ['VT', 25_50, { centavos: 20_00, dias: 2, noTeto: false }, 'menos que um dia de passagem'],
  ['VT', -250_00, { centavos: -200_00, dias: -20, noTeto: false }, 'crédito maior que a carga deste mês'],
  ['VT', 500_00, { centavos: 400_00, dias: 40, noTeto: true }, 'saldo maior que 2×'],
  ['VR', 800_00, { centavos: 400_00, dias: null, noTeto: true, descontoNaFolhaCentavos: 51 }, 'saldo maior que 2×'],
  ['VR', -250_00, { centavos: -200_00, noTeto: false }, 'crédito maior que a carga deste mês'],
] as const)('%s com saldo de %i: a linha leva o que comporta', (beneficio, saldo, esperado, resto) => {
  const acerto = acertoDoSaldo({ beneficio, linha, extrato: extrato(saldo) })
  expect(acerto).toMatchObject({ ...esperado, porPosto: [{ postoId: 'p', centavos: esperado.centavos }] })
  expect(acerto?.porQue).toContain(resto)
})

// In the first row +2 days and -3 give -1, so all 3 enter. In the second, -30 stops at -20. In the
// third, the line already stands at -19 and only 1 of the 3 days fits.
test.each([
  [20_00, -3, -1, -3],
  [0, -30, -20, -20],
  [-190_00, -3, -20, -1],
])('saldo de %i e %i dias abatidos: o cartão nunca fica negativo', (saldo, abatidos, dias, entraram) => {
  const abatimento = { competencia: '2026-06', centavos: abatidos * 10_00, dias: abatidos, frase: '' } as Abatimento
  const regular = acertoDoSaldo({ beneficio: 'VT', linha, extrato: extrato(saldo) })
  const acerto = juntarAbatimentoDoMes({ beneficio: 'VT', linha, regular, abatimento })
  expect(acerto).toMatchObject({ dias, centavos: dias * 10_00, mesCorrente: { dias: entraram } })
  // The explanation about the remainder must appear exactly when fewer days entered than were
  // asked for.
  expect(acerto?.porQue.includes('não comporta mais')).toBe(entraram !== abatidos)
})

const pedido = (competencia: string, resto: object = {}) =>
  ({
    id: competencia,
    competencia,
    empresaId: 'e',
    beneficio: 'VR',
    estado: 'aprovado',
    linhasVersao: 1,
    ...resto,
  }) as PedidoBeneficio

test('o abatimento fica à parte até o mês dele ser apurado, e o desconto só entra com o pedido que paga', () => {
  // The 20.00 settled in July combines 50.00 of regular balance with -30.00 for June, which is
  // still running.
  const mesCorrente = { competencia: '2026-06', centavos: -30_00, postoId: 'p' }
  const acertos = [
    { funcionarioId: 'a', centavos: 20_00, porPosto: { p: 20_00 }, descontoNaFolhaCentavos: 5_00, mesCorrente },
  ]
  const apuracao = (competencia: string, diferencaCentavos: number, empresaId = 'e') =>
    ({
      id: competencia,
      competencia,
      empresaId,
      pessoas: { a: { contas: { VR: { diferencaCentavos } } } },
    }) as unknown as ApuracaoComPessoas
  // The cancelled copy has the same settlements and would take them a second time if it were
  // counted.
  const pedidos = [pedido('2026-07', { acertos }), pedido('2026-07', { acertos, estado: 'cancelado' })]
  const saldos = (...apuracoes: ApuracaoComPessoas[]) =>
    extratoPeloHistorico({ funcionarioId: 'a', chave: 'VR', apuracoes, pedidos }).movimentos.map(m => m.saldoDepois)
  // June is not closed yet, so only the regular 50.00 is taken from the balance: 50.00 - 50.00 =
  // 0.
  expect(saldos(apuracao('2026-05', 50_00))).toEqual([50_00, 0])
  // A June closing by another company adds a zero movement but does not close June for this one,
  // so the -30.00 stays apart.
  expect(saldos(apuracao('2026-06', 0, 'outra'), apuracao('2026-05', 50_00))).toEqual([50_00, 50_00, 0])
  // Once June is closed its -60.00 already contains the unused days, so the full 20.00 is taken:
  // 50.00 - 60.00 = -10.00, then -30.00.
  expect(saldos(apuracao('2026-06', -60_00), apuracao('2026-05', 50_00))).toEqual([50_00, -10_00, -30_00])
  expect(descontosNaFolhaDoMes(pedidos, '2026-07').get('a')).toMatchObject({ vrCentavos: 5_00, vaCentavos: 0 })
})

test('o crédito e o abatimento que se anulam no cartão não deixam o desconto para ser feito de novo', () => {
  // The total is zero while each post and the discount still have something open, so a zero
  // balance alone does not mean a settled account.
  const contas = { VR: { saldoCentavos: 0, saldoPorPosto: { p: -30_00, q: 30_00 }, saldoDescontoCentavos: 6_00 } }
  const retrato = { competencia: '2026-06', empresaId: 'e', pessoas: { a: { contas } } } as unknown as Retrato
  const mesCorrente = { competencia: '2026-06', centavos: -30_00, postoId: 'p' }
  const porPosto = { p: -30_00, q: 30_00 }
  // The settlement also totals zero; skipping it for that reason would leave the posts and the
  // 6.00 discount open.
  const acertos = [{ funcionarioId: 'a', centavos: 0, porPosto, descontoNaFolhaCentavos: 6_00, mesCorrente }]
  const pedidos = [pedido('2026-07', { acertos })]
  const extrato = extratoPeloRetrato({ funcionarioId: 'a', chave: 'VR', retrato, pedidos })
  expect(extrato).toMatchObject({ saldo: 0, saldoPorPosto: {}, saldoDescontoCentavos: 0 })
})

test('o pedido tardio de um mês já apurado não devolve o que o pedido seguinte acertou', () => {
  const contas = { VR: { saldoCentavos: -10_00, saldoPorPosto: { p: -10_00 } } }
  const maio = { id: 'maio', competencia: '2026-05', empresaId: 'e', pessoas: { a: { contas } } } as unknown as Retrato
  const julho = pedido('2026-07', { acertos: [{ funcionarioId: 'a', centavos: -90_00, porPosto: { p: -90_00 } }] })
  const acertoCom = (...pedidos: PedidoBeneficio[]) =>
    acertoParaOPedido({
      pedido: pedido('2026-06'),
      pedidos,
      apuracoes: [maio],
      retratoAte: '2026-06',
      desatualizadas: new Map(),
    })({ ...linha, funcionarioId: 'a' })?.centavos
  // Without the July order, June takes the -10.00. With it, subtracting the -90.00 already settled
  // would turn the balance into +80.00, and the late order must not credit that back.
  expect([acertoCom(), acertoCom(julho)]).toEqual([-10_00, undefined])
})

test.each<[string, string[], boolean, object]>([
  ['por todos, ainda que a poucos', ['b'], false, { recorte: 'todos' }],
  ['por partes, à maioria', ['b', 'c'], false, { recorte: 'selecao' }],
  ['a uns poucos', ['b'], true, { recorte: 'selecao' }],
])('quem não estava no pedido de junho, comprado %s', (_, pessoasIds, porFora, resto) => {
  // Four people buy the benefit, so one person in the June order is a minority and two already
  // reach the half that counts as a purchase for all.
  const funcionarios = ['a', 'b', 'c', 'd'].map(id => ({ id, empresaId: 'e', usaVR: true }))
  const { contas } = abatimentosDoPedido({
    pedido: pedido('2026-07'),
    pedidos: [pedido('2026-06', { pessoasIds, ...resto })],
    // The lines are empty but carry version 1, the same as the order's `linhasVersao`, so the case
    // is about a person without a line and not about lines that could not be read.
    linhasDe: () => ({ versao: 1, linhas: [] }) as unknown as LinhasDoPedido,
    base: { config: {}, funcionarios } as unknown as BaseDoPedido,
    ate: '2026-06-20',
  })
  // Being in the map means the account goes on to be calculated as bought outside the system.
  expect(contas([{ ...linha, funcionarioId: 'a' }]).has('a')).toBe(porFora)
})

const janeiro = pedido('2026-01')
const marco = pedido('2026-03')
const comAcerto = { acertos: [{ funcionarioId: 'a', centavos: 1 }] }

// The March closing rests on version 1 of January. A gap in February is accepted until an order
// for February exists. Without the January order, January becomes outdated and March with it. An
// unapproved order matters only when it carries a settlement.
test.each([
  [1, [janeiro, marco], null],
  [2, [janeiro, marco], 'foi feita ou refeita depois desta'],
  [1, [janeiro, pedido('2026-02'), marco], 'falta apurar 02/2026'],
  [1, [marco], 'a apuração de 01/2026 está desatualizada'],
  [1, [janeiro, pedido('2026-03', { linhasVersao: 2 })], 'as linhas do pedido 2026-03 mudaram'],
  [1, [janeiro, marco, pedido('2026-03', { id: 'x' })], 'o pedido x passou a pagar'],
  [1, [janeiro, marco, pedido('2026-03', { id: 'x', estado: 'conferencia', ...comAcerto })], 'x passou a ter acerto'],
])('a cadeia, com janeiro na versão %i (%#)', (versao, pedidos, motivo) => {
  // Each closing records its order by id with line version 1, which is what the row with
  // `linhasVersao` 2 contradicts.
  const cabecalho = (competencia: string, resto: object) =>
    ({
      id: competencia,
      competencia,
      empresaId: 'e',
      pedidos: { [competencia]: 1 },
      acertosConsiderados: {},
      ...resto,
    }) as ApuracaoBeneficio
  const anterior = { id: '2026-01', competencia: '2026-01', versao: 1 }
  const estado = conferirCadeia([cabecalho('2026-03', { anterior }), cabecalho('2026-01', { versao })], pedidos)
  // A null reason passes through the `&&` unchanged and means that the closing is still current.
  expect(estado.get('2026-03')).toEqual(motivo && expect.stringContaining(motivo))
})

test('o que não se apura nem se grava', () => {
  // On 30 June the month is still running and is refused, while May is accepted. The last argument
  // is the earliest month allowed.
  const avisos = ['2026-13', '2026-01', '2026-06', '2026-05'].map(mes =>
    avisoDaCompetencia(mes, '2026-06-30', '2026-02'),
  )
  expect(avisos).toEqual([
    ...['não é um mês', 'é anterior', 'ainda não acabou'].map(t => expect.stringContaining(t)),
    null,
  ])
  const exagero = (realizadoCentavos: number) =>
    avisoDeRealizadoExagerado({ previstoCentavos: 100_00, realizadoCentavos })
  // The limit itself is accepted: against a forecast of 100.00, 1,300.00 gives no warning and one
  // cent more does.
  expect([exagero(1_300_00), exagero(1_300_01)]).toEqual([null, expect.stringContaining('passa de 3×')])
})
