/*
 * Checks the purchase rules without server or screen: sharing a total among items, reading typed
 * quantities, choosing a quotation, receiving deliveries, filtering the list and building the
 * printed order. Most cases start from one sent purchase with two quotations and vary a few
 * fields. Amounts are in centavos, written with the underscore before the cents, so 1_030_00 is
 * 1.030,00.
 */
import { expect, test } from 'vitest'
import { papelOrdemDeCompra } from '../papeis/papelOrdemDeCompra'
import { avaliarCotacoes } from './avaliarCotacoes'
import { quantidadeDigitada, repartirValorNosItens } from './compras'
import { filtrarCompras, SEM_FILTRO } from './filtrarCompras'
import { comAEntradaEstornada, comOValorDaConta, despesaDaCompra, receberCompra, valorDaEntrega } from './receberCompra'
import type { Compra } from './tipos'

/**
 * The angle brackets in the description are there for the escaping test, and the accent for the
 * search test.
 */
const item = (quantidade: number, id = 'i') => ({ id, descricao: 'Sabão <neutro>', quantidade })
const cotacao = (id: string, valorTotalCentavos: number, prazoPagamentoDias: number) => ({
  id,
  fornecedorId: id,
  fornecedorNome: id,
  valorTotalCentavos,
  prazoPagamentoDias,
})
/**
 * A is cheaper on the table and paid at once; B costs 3% more and gives 30 days. That tension
 * drives the recommendation cases.
 */
const COTACOES = [cotacao('A', 1_000_00, 0), cotacao('B', 1_030_00, 30)]
const COMPRA: Compra = {
  id: 'abcdefg',
  estado: 'pedido',
  itens: [item(10)],
  cotacoes: COTACOES,
  cotacaoVencedoraId: 'B',
  recebimentos: [],
}

// Weights 1 and 2 split 10000 into 3333 and 6667; 6667 / 2 rounds to 3334. Multiplied back, the
// items total 10001, one centavo over.
test('o total se reparte pela quantidade', () =>
  expect(repartirValorNosItens([item(1), item(2)], 100_00).map(um => um.precoUnitarioCentavos)).toEqual([33_33, 33_34]))

// A dot counts as a thousands mark just when groups of three digits follow a number not starting
// with zero, so 2.5 and 0.125 stay decimals.
test('o ponto de milhar não vira vírgula', () =>
  expect(['10.000', '1.200,5', '2.5', '0.125', 'x'].map(quantidadeDigitada)).toEqual([
    10_000,
    1200.5,
    2.5,
    0.125,
    null,
  ]))

// Columns are options, irregular suppliers, expected recommendation and expected explanation. The
// explanation is undefined when the recommended is also the cheapest, or when nobody can be
// recommended.
test.each([
  [{}, [], 'A', undefined],
  [{ custoDoDinheiroAoMesPct: 4 }, [], 'B', expect.stringContaining('custa 3% a mais na tabela, mas paga em 30 dias')],
  [{}, ['A'], 'B', expect.stringContaining('(A) está com 1 certidão vencida')],
  [{ permitirIrregular: true }, ['A'], 'A', undefined],
  [{}, ['A', 'B'], undefined, undefined],
])('com %j e %j irregular, recomenda-se %s', (opcoes, irregulares, quem, porque) => {
  const situacoes = irregulares.map(fornecedorId => ({ fornecedorId, documentosIrregulares: ['fgts'] }))
  const { recomendada, porQueNaoAMaisBarata, avisos } = avaliarCotacoes(COTACOES, situacoes, opcoes)
  // Two quotations are below the default minimum of three, which accounts for one warning in every
  // case; the second appears when none is recommended.
  expect([recomendada?.id, porQueNaoAMaisBarata, avisos.length]).toEqual([quem, porque, quem ? 1 : 2])
})

test('o prazo não desconta mais que a metade', () =>
  expect(
    avaliarCotacoes([cotacao('A', 100, 1000)], [], { custoDoDinheiroAoMesPct: 5 }).recomendada?.custoEfetivoCentavos,
  ).toBe(50))

test.each([
  [10, 4, 8, 'concluido', 600, 1],
  [10, 4, -1, 'recebido-parcial', 0, 0],
  [0.8, 0.1, 0.7, 'concluido', 70, 0],
])('de %d, com %d recebidos, chegam %d', (pedida, quantidadeRecebida, quantidade, estado, valor, avisos) => {
  const entrega = receberCompra(
    [{ ...item(pedida), quantidadeRecebida, precoUnitarioCentavos: 100 }],
    [{ itemId: 'i', quantidade }],
  )
  expect([entrega.estado, Math.round(entrega.valorRecebidoCentavos), entrega.avisos.length]).toEqual([
    estado,
    valor,
    avisos,
  ])
})

test('corrigida e depois estornada a primeira metade, a segunda não sai de graça', () => {
  // 2.000,00 over 110 pieces is 18,18 each, so the 10 boots of the first delivery come to 181,80.
  const itens = [item(10, 'bota'), item(100, 'luva')].map(um => ({ ...um, precoUnitarioCentavos: 18_18 }))
  const primeira = {
    em: '2026-12-01',
    linhas: [{ itemId: 'bota', quantidade: 10 }],
    valorCentavos: 181_80,
    despesaId: 'compra_abcdefg_0',
  }
  const cotada = { cotacoes: [cotacao('B', 2_000_00, 0)], itens, recebimentos: [primeira] }
  const conta = { id: primeira.despesaId, status: 'Pendente', valorCentavos: 1_500_00 } as const
  // The bill for the boots is corrected from 181,80 to 1.500,00, and this result is the input of
  // the reversal that follows.
  const corrigida = { ...COMPRA, ...cotada, ...comOValorDaConta({ ...COMPRA, ...cotada }, conta.id, conta) }
  const estornada = { ...corrigida, ...comAEntradaEstornada(corrigida, 0, { em: '2026-12-02', itensIds: ['bota'] }) }
  const meiasLuvas = receberCompra(estornada.itens, [{ itemId: 'luva', quantidade: 50 }])
  // Fifty gloves at 18,18 would be 909,00, but 2.000,00 less the corrected 1.500,00 leaves 500,00,
  // which is the expected value.
  expect(valorDaEntrega(estornada, meiasLuvas)).toBe(500_00)
})

// B won with a 30-day term, and 30 days after 30 January 2026 is 1 March, as February has 28 days.
test('a conta vence no prazo da cotação escolhida', () =>
  expect(despesaDaCompra(COMPRA, { em: '2026-01-30', linhas: [], valorCentavos: 1 })).toMatchObject({
    dataVencimento: '2026-03-01',
    fornecedorId: 'B',
    observacao: 'Recebimento parcial do pedido. Lançada automaticamente pela compra.',
  }))

// Search ignores case and accents. Filtering by supplier looks at the winner once there is one, so
// A matches just when no winner is set. A reprovado purchase is left out under the default filter.
test.each([
  [{}, { busca: 'SABAO', fornecedorId: 'B' }, 1],
  [{}, { fornecedorId: 'A' }, 0],
  [{ cotacaoVencedoraId: '' }, { fornecedorId: 'A' }, 1],
  [{ estado: 'reprovado' as const }, {}, 0],
])('%j no filtro %j', (compra, filtro, quantas) =>
  expect(filtrarCompras([{ ...COMPRA, ...compra }], { ...SEM_FILTRO, ...filtro }, () => undefined)).toHaveLength(
    quantas,
  ),
)

// ABCDEF is the start of the id in capitals, and 1.030,00 is the winning quotation, not the
// cheapest.
test('a ordem de compra leva o valor cotado e escapa o que foi digitado', () => {
  const papel = papelOrdemDeCompra({ pedido: COMPRA, marca: { empresa: 'Sol', cor: '#000000' } })
  for (const trecho of ['ABCDEF', 'Sabão &lt;neutro&gt;', '1.030,00', '30 dias após a nota'])
    expect(papel).toContain(trecho)
})

// The name read now takes precedence over the one stored in the purchase; without a post the
// destination is Estrutura.
test.each([
  [{}, undefined, 'Estrutura'],
  [{ postoId: 'p', postoNome: 'Guarita' }, undefined, 'Guarita'],
  [{ postoId: 'p', postoNome: 'Guarita' }, 'Guarita Norte', 'Guarita Norte'],
])('a ordem de %j, para quem lê o posto como "%s", manda entregar em "%s"', (campos, postoNome, destino) =>
  expect(papelOrdemDeCompra({ pedido: { ...COMPRA, ...campos }, postoNome, marca: { empresa: 'Sol' } })).toContain(
    `Entrega/centro de custo: <b>${destino}</b>`,
  ),
)
