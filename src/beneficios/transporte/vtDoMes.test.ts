/*
 * Checks the month's transport voucher from the amounts to the wording of the warnings, and with
 * it the discount rules, the days taken from the work schedule and the stored form of the voucher.
 * The cases of the monthly calculation share one base request and override only the fields they
 * are about. Expected values are in centavos, written out as literals.
 */
import { expect, test } from 'vitest'
import type { RegraDeDesconto } from '../tipos'
import { diasDeVtPelaEscala } from './diasPelaEscala'
import { avisosDaRegraDeDesconto, descontoDeVrVa, regraDeDescontoNoPerfil } from './regraDeDesconto'
import { normalizarValeTransporte, origemDoValorDoVt } from './valeTransporte'
import { calcularVtDoMes } from './vtDoMes'

type Pedido = Partial<Parameters<typeof calcularVtDoMes>[0]>

/** Recarga de 200,00, de que se usaram 150,00. */
const calcular = (pedido: Pedido) =>
  calcularVtDoMes({ diasPrevistos: 20, faltas: 5, valorDiaCentavos: 1000, salarioBaseCentavos: 200_000, ...pedido })
/**
 * Wraps a discount rule as a request, so that a case can spread it together with other fields.
 */
const pela = (regraDoDesconto: RegraDeDesconto): Pedido => ({ regraDoDesconto })
const DO_PERFIL = 'Desconto do VT pelo perfil'

// The base case pays 20 − 5 = 15 days × 1000 = 15.000, and 6% of 200.000 caps the discount at
// 12.000. With 200.025 the cap is 12.001,5, hence 12.002 or 12.001 by rounding. The 4,1% case
// guards against floating point: a plain floor of 50.000 × 4.1 / 100 gives 2049. The recharge
// counts all 20 days, 20.000, so the fixed discount stops there and not at the 15.000 used. The
// list of warnings must match in length and order, so [] means none.
test.each<[string, Pedido, total: number, desconto: number, avisos: string[]]>([
  ['o teto de 6%', {}, 15_000, 12_000, []],
  ['nunca mais que o custo', { valorDiaCentavos: 600 }, 9000, 9000, []],
  ['8% valem 6%', { descontoPct: 8 }, 15_000, 12_000, []],
  ['percentual negativo', { descontoPct: -1 }, 15_000, 0, []],
  ['meio centavo sobe', { salarioBaseCentavos: 200_025 }, 15_000, 12_002, []],
  ['ou cai', { salarioBaseCentavos: 200_025, arredondamentoTeto: 'paraBaixo' }, 15_000, 12_001, []],
  ['4,1% exatos', { salarioBaseCentavos: 50_000, descontoPct: 4.1, arredondamentoTeto: 'paraBaixo' }, 15_000, 2050, []],
  ['o mensal não cai com as faltas', { unidade: 'mes' }, 1000, 1000, []],
  ['o mensal pede um dia', { unidade: 'mes', diasPrevistos: 0 }, 0, 0, []],
  ['sem salário', { salarioBaseCentavos: null }, 15_000, 0, ['Salário-base não informado']],
  ['valor ilegível', { valorDiaCentavos: 'dez' as never }, 0, 0, ['não é um número válido']],
  [
    '10% da recarga',
    pela({ base: 'recarga', pct: 10 }),
    15_000,
    2000,
    ['10% do valor recarregado (R$ 200,00) = R$ 20,00.'],
  ],
  ['10% do usado', pela({ base: 'usado', pct: 10 }), 15_000, 1500, [DO_PERFIL]],
  [
    'fixo',
    pela({ base: 'fixo', fixoCentavos: 25_000 }),
    15_000,
    20_000,
    ['(limitado ao recarregado, R$ 200,00)', 'passa de 6%'],
  ],
  [
    '10% do salário, dentro do teto',
    { ...pela({ base: 'salario', pct: 10 }), salarioBaseCentavos: 300_000 },
    15_000,
    15_000,
    [DO_PERFIL],
  ],
  ['base que não existe', pela({ base: 'bruto' as never, pct: 1 }), 15_000, 12_000, []],
])('%s', (_, pedido, total, desconto, avisos) =>
  expect(calcular(pedido)).toMatchObject({
    custoTotalCentavos: total,
    descontoFuncionarioCentavos: desconto,
    custoEmpresaCentavos: total - desconto,
    avisos: avisos.map(trecho => expect.stringContaining(trecho)),
  }),
)

// 20% of 30.000 is 6000. A vrDesconto rule wins over the percentage beside it, and its 1000 is
// reported back as 3,33% of the gross value. A null profile takes nothing from the person.
test.each([
  [{ vrCoparticipacaoPct: 20 }, 6000, 20, '; coparticipação de 20% = R$ 60,00'],
  [
    { vrCoparticipacaoPct: 20, vrDesconto: { base: 'fixo' as const, fixoCentavos: 1000 } },
    1000,
    3.33,
    '; desconto da pessoa: valor fixo de R$ 10,00 por mês',
  ],
  [null, 0, 0, '; coparticipação de 0% = R$ 0,00'],
])('a parte da pessoa no VR do perfil %j', (perfil, centavos, pct, texto) =>
  expect(descontoDeVrVa(regraDeDescontoNoPerfil(perfil, 'VR'), { brutoCentavos: 30_000 })).toEqual({
    centavos,
    pct,
    texto,
  }),
)

// The limits are inclusive: exactly 20% for VR, or 6000 of 30.000, gives no warning, and one
// centavo more does. For VT the same holds at 6% of the salary, while any other base is warned
// about even at 1%.
test.each<['VT' | 'VR', RegraDeDesconto, string | null]>([
  ['VR', { base: 'usado', pct: 25 }, '25% passa disso'],
  ['VR', { base: 'usado', pct: 20 }, null],
  ['VR', { base: 'fixo', fixoCentavos: 6001 }, 'R$ 60,01 por mês passa de 20% de R$ 300,00 (R$ 60,00)'],
  ['VR', { base: 'fixo', fixoCentavos: 6000 }, null],
  ['VT', { base: 'salario', pct: 7.5 }, '7,5% passa disso'],
  ['VT', { base: 'salario', pct: 6 }, null],
  ['VT', { base: 'usado', pct: 1 }, 'Outra base pode descontar mais'],
])('o aviso legal do %s com %j', (beneficio, regra, aviso) =>
  expect(avisosDaRegraDeDesconto(beneficio, regra, { beneficioCentavos: 30_000 })).toEqual(
    aviso ? [expect.stringContaining(aviso)] : [],
  ),
)

// April 2026 has 22 weekdays, and two of them are the holidays, which leaves 20. The 12x36
// schedule works every other day from the 1st, so 15 of 30. Null means the days cannot be known,
// which is different from zero days.
test.each([
  ['5x2, sem o feriado de Tiradentes nem a Sexta-feira Santa', { tipoJornada: '5x2' }, 20],
  ['12x36, que trabalha no feriado', { tipoJornada: '12x36', diaBase: '2026-04-01' }, 15],
  ['12x36 sem o começo do ciclo', { tipoJornada: '12x36' }, null],
  ['escala que não diz as folgas', { tipoJornada: 'combinada' }, null],
])('os dias de abril de 2026 em %s', (_, jornada, dias) => expect(diasDeVtPelaEscala('2026-04', jornada)).toBe(dias))

test('o vale se guarda numa forma só, e diz de onde vem o valor', () => {
  const trecho = { id: 't', tarifaCentavos: -5, viagensDia: 2, cartao: 'jae' }
  // Each entry breaks something: a null leg, a negative fare, an operator outside the list, a
  // number with punctuation, a route without a post.
  const vale = normalizarValeTransporte({
    trechos: [null, trecho],
    cartoes: [{ id: 'c', operadora: 'metrô', numero: '01.23-4' }],
    rotasPorPosto: [{ postoId: '' }, { postoId: 'p', trechos: [trecho] }],
  } as never)
  const limpo = { id: 't', descricao: '', modo: 'onibus', tarifaId: null, tarifaCentavos: 0, viagensDia: 2 }
  expect(vale.trechos).toEqual([{ ...limpo, cartao: 'jae' }])
  // The route without a postoId is dropped, and legs kept per post lose their cartao, unlike those
  // of the main route.
  expect(vale.rotasPorPosto).toEqual([{ postoId: 'p', trechos: [limpo], resumo: null, em: null }])
  // The number stays a string, so the leading zero survives the removal of the punctuation.
  expect(vale.cartoes).toMatchObject([{ operadora: 'outra', numero: '01234' }])
  expect(origemDoValorDoVt(vale)).toEqual({ deRota: true, texto: '1 trecho(s)' })
  // The origin passed in decides the text, even though the voucher has a leg.
  expect(origemDoValorDoVt(vale, 'perfil').texto).toBe('perfil de benefício (a rota está sem tarifa)')
})
