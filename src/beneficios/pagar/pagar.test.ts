/*
 * Checks the rules that tie benefit orders, their expenses and the payroll together: how an
 * expense is split by posto, how much vale the payroll leaves to the orders, when the two
 * conflict, and which old rows are duplicates. Most tests are tables whose first column names the
 * situation. The pedido and conta builders give a plain valid case, and each test overrides only
 * the fields it is about. Amounts are in cents, written with the separator before the last two
 * digits.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { abrirRateios } from '@/financeiro/rateio'
import type { LinhaDoPedido, PedidoBeneficio } from '../pedidos/tipos'
import { comprasEmDobroNosPedidos, conflitosFolhaPedido } from './conflitos'
import { coberturaDosPedidos, confirmacaoPelasContas } from './contaDoPedidoBeneficio'
import { linhasDeBeneficioEmDobro, provaDoDobro } from './emDobro/limpezaBeneficiosEmDobro'
import { planoDaConta } from './planoDaConta'
import { comoContaRateada, ratearContasDeBeneficio } from './rateioDoBeneficio'

/**
 * An approved VR order of 1000.00 for one person. It holds only part of the type, hence the double
 * cast; fields in resto replace the defaults whole, so a new totais must bring both of its
 * amounts.
 */
const pedido = (id: string, resto: object = {}) =>
  ({
    id,
    competencia: '2026-06',
    beneficio: 'VR',
    empresaId: 'e',
    operadoraNome: id,
    estado: 'aprovado',
    pessoasIds: ['ana'],
    acertos: [],
    totais: { totalCentavos: 1000_00, taxaCentavos: 0 },
    ...resto,
  }) as unknown as PedidoBeneficio

const conta = (resto: object): Despesa => ({ id: 'c', valorCentavos: 1000_00, status: 'Pendente', ...resto })

// The load is 600.00 for a (the adjusted value, not 700.00), 300.00 without posto and 100.00 for b
// through the adjustment. The fee of 20.00 follows those weights as 12.00, 6.00 and 2.00, giving
// 612.00, 306.00 and 102.00. The payment of 1030.00, interest included, stays whole on the first
// part.
test('a compra é do posto da pessoa, o acerto do posto que o causou, e a taxa acompanha a carga', () => {
  const linhas = [
    { postoId: 'a', carregarCentavos: 700_00, ajuste: { paraCentavos: 600_00 } },
    { postoId: null, carregarCentavos: 300_00 },
  ] as LinhaDoPedido[]
  const comAcerto = pedido('p', {
    totais: { totalCentavos: 1000_00, taxaCentavos: 20_00 },
    acertos: [{ porPosto: { b: 100_00 } }],
  })
  const [escrita] = planoDaConta({ pedido: comAcerto, linhas, guardadas: [], agora: '', revive: true }).escritas
  const paga = conta({ ...escrita!.campos, jurosCentavos: 10_00, valorPagoCentavos: 1030_00 })
  expect(
    ratearContasDeBeneficio([paga]).despesas.map(l => [l.id, l.postoId, l.valorCentavos, l.valorPagoCentavos]),
  ).toEqual([
    ['c#a', 'a', 612_00, 1030_00],
    ['c#sem-posto', undefined, 306_00, 0],
    ['c#b', 'b', 102_00, 0],
  ])
})

// The last column is how many expenses could not be split. In each case the expense must come back
// untouched, but one with no rateio, or a cancelled one, raises no warning. In the first case the
// parts add up to 950.00 against an expense of 1000.00.
test.each([
  ['valor mudado à mão', [{ postoId: 'a', centavos: 950_00 }], {}, 1],
  ['parte sem posto', [{ postoId: '', centavos: 1000_00 }], {}, 1],
  ['lista vazia', [], {}, 1],
  ['sem rateio', undefined, {}, 0],
  ['cancelada', [], { status: 'Cancelada' }, 0],
])('a conta de pedido fica inteira: %s', (_, rateio, resto, naoAbertas) => {
  const despesas = [conta({ beneficioPedido: { rateio }, ...resto })]
  expect(ratearContasDeBeneficio(despesas)).toMatchObject({ despesas, naoAbertas, avisos: { length: naoAbertas } })
})

// The parts add up to 1000.00, but b is negative and gets no line. The whole value is shared
// between a and c by 700 to 500: 583.33 and 416.67.
test('o posto que o complemento de um pedido desconta não faz perder a divisão pelos outros', () => {
  const partes = { a: 700_00, b: -200_00, c: 500_00 }
  const rateio = Object.entries(partes).map(([postoId, centavos]) => ({ postoId, centavos }))
  const complemento = conta({ beneficioPedido: { rateio } })
  expect(abrirRateios([comoContaRateada(complemento)]).despesas.map(l => [l.postoId, l.valorCentavos])).toEqual([
    ['a', 583_33],
    ['c', 416_67],
  ])
})

// The full month is worth 100.00 and the two orders bring 60.00 and 40.00. When they can be added
// the share is 1; when they may cover the same days only the larger counts, 0.6. VT orders from
// different operators add up even without direito.
test.each([
  ['o avulso e o que faltava do mês se somam', 'VR', ['', ''], { direito: { ana: {} } }, 1],
  ['sem a régua do direito, podem ser os mesmos dias', 'VR', ['', ''], {}, 0.6],
  ['os dois cartões do transporte se somam', 'VT', ['jae', 'riocard'], {}, 1],
])('quanto do vale a folha deixa para os pedidos: %s', (_, beneficio, operadoras, resto, parte) => {
  const integral = { ana: 100_00 }
  const pedidos = [60_00, 40_00].map((ana, i) =>
    pedido(`p${i}`, { beneficio, operadora: operadoras[i], integral, calculados: { ana }, ...resto }),
  )
  const { vt, vr } = coberturaDosPedidos(pedidos, '2026-06')
  expect((beneficio === 'VT' ? vt : vr).get('ana')).toBe(parte)
})

// The calculated vale equals the full month in every case, so only the expense decides. An order
// with money to pay covers the person only through a live expense; one with a total of 0 covers
// without any.
test.each([
  ['e a conta não existe', 1000_00, null, false],
  ['e a conta foi cancelada', 1000_00, conta({ status: 'Cancelada' }), false],
  ['e o saldo dos cartões cobriu tudo: não há conta', 0, null, true],
  ['e o saldo passou a cobrir tudo: a conta de antes caiu', 0, conta({ status: 'Cancelada' }), true],
])('o pedido paga o vale do mês, %s: a folha deixa-o de fora? %#', (_, totalCentavos, suaConta, cobre) => {
  const totais = { totalCentavos, taxaCentavos: 0 }
  const pedidos = [pedido('p', { totais, integral: { ana: 600_00 }, calculados: { ana: 600_00 } })]
  const confirmacoes = confirmacaoPelasContas(pedidos, () => suaConta)
  expect(coberturaDosPedidos(pedidos, '2026-06', confirmacoes).vr.get('ana') === 1).toBe(cobre)
})

/**
 * Marks the payroll row as having taken order p into account when it was calculated.
 */
const VIU = { pedidosConsiderados: ['p'] }
test.each([
  ['a folha não viu o pedido', 'aprovado', {}, ['duas-fontes']],
  ['a folha viu o pedido', 'aprovado', VIU, []],
  ['a folha é de outra empresa', 'aprovado', { empresaId: 'x' }, []],
  ['o pedido caiu depois', 'cancelado', VIU, ['nenhuma-fonte']],
  [
    'e a linha tinha caído por ele',
    'cancelado',
    { ...VIU, status: 'Cancelada', canceladaPelaCobertura: true },
    ['nenhuma-fonte'],
  ],
  ['o pedido caiu depois, e a folha é de outra empresa', 'cancelado', { ...VIU, empresaId: 'x' }, []],
  ['e a linha foi cancelada por alguém', 'cancelado', { ...VIU, status: 'Cancelada' }, []],
  ['o pedido é de outra empresa, que não se lê', 'cancelado', { pedidosConsiderados: ['da-outra'] }, []],
])('folha e pedido: %s', (_, estado, linha, tipos) => {
  const vale = conta({ origem: 'folha', categoriaId: 'cus-vr', competenciaFolha: '2026-06', ...linha })
  // The same row goes in twice and a single conflict is expected, so repeated rows must not repeat
  // the finding.
  expect(conflitosFolhaPedido([vale, vale], [pedido('p', { estado })]).map(({ tipo }) => tipo)).toEqual(tipos)
})

/**
 * An order that bought dias out of an entitlement of 22 days; liberado marks an excess that was
 * authorised.
 */
const direito = (dias: number, liberado = false) => ({
  direito: { ana: { dias, centavos: 1, direitoDias: 22, direitoCentavos: 1, liberado } },
})
// The other order has 12 days. Adding 10 reaches exactly 22 and passes; adding 12 makes 24 and is
// reported unless released. Without direito there are no days to add up, and the finding is a
// double purchase.
test.each([
  [direito(10), undefined],
  [direito(12), expect.stringContaining('sem liberação (a e b)')],
  [direito(12, true), undefined],
  [{}, expect.stringContaining('comprado duas vezes')],
])('doze dias num pedido, de um direito de 22, e o resto noutro (%#)', (segundo, texto) => {
  // The orders go in as b and a, while the expected text names them as "a e b".
  expect(comprasEmDobroNosPedidos([pedido('b', segundo), pedido('a', direito(12))])[0]?.texto).toEqual(texto)
})

test('só é em dobro a linha de benefícios do lançamento antigo, com o id dele', () => {
  const antiga = { id: 'folha_2026-06_a_cus-saude', origem: 'folha', categoriaId: 'cus-saude', postoId: 'a' }
  // Only the first survives. The others fail on the version, on an id with an extra part, and on
  // the missing origin. The match also checks the length, so one more row would fail the test.
  const contas = [{}, { versaoPonte: 1 }, { id: 'folha_2026-06_e_a_cus-saude' }, { origem: undefined }].map(resto =>
    conta({ ...antiga, competenciaFolha: '2026-06', dataCompetencia: '2026-06-01', ...resto }),
  )
  expect(linhasDeBeneficioEmDobro(contas, '2026-07-01', '2026-06')).toMatchObject([
    { veredicto: { situacao: 'vencida', podeApagar: false } },
  ])
})

// In order: the sum of both payrolls, one payroll alone, the posted VT when the payroll differs, a
// zero that proves nothing though the payroll is zero too, and no source at all.
test.each([
  [300, [100, 200], undefined, 'folha'],
  [200, [100, 200], undefined, 'folha'],
  [250, [100], 250, 'lancamentos'],
  [0, [0], undefined, 'nao-bate'],
  [250, [], undefined, 'sem-dado'],
])('a prova de %i contra as folhas %j e o VT lançado de %s', (valorCentavos, folhas, vt, prova) => {
  const fechadas = folhas.map(custoVTEmpresa => ({ linhas: [{ postoId: 'a', r: { custoVTEmpresa } }] })) as never
  // The key has to be the id that idsVtVrDoPosto builds for this month and posto, or the posted
  // value would not be found.
  const irmas = new Map(vt ? [['folha_2026-06_a_cus-vt', vt]] : [])
  const linha = { competencia: '2026-06', postoId: 'a', valorCentavos }
  expect(provaDoDobro({ linha, fechadas, irmas }).prova).toBe(prova)
})
