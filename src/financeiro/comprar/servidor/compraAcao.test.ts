/*
 * Exercises the purchase actions from the call down to the database, including the triggers and a
 * routine that react to them. Most tests follow one path: guardar writes a purchase directly at
 * the stage wanted, agir or receber calls the action, and the purchase, its bills and the stock
 * documents are read back. Database and session are shared by the whole file, so many tests use a
 * purchase id of their own, and the order counts: numbering is checked first, the RH test leaves
 * that role signed in until a later one signs in again, and the last test takes a right away.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { chamarAlmoxarifado } from '@/almoxarifado/saldos/chamarAlmoxarifado'
import { saldoDoItem } from '@/almoxarifado/saldos/saldo'
import { gravarDeTeste } from '@/almoxarifado/servidor/paraTestes'
import { proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { despesaAcao, despesaGravar } from '../../pagar/chamadas'
import { compraAcao } from '../compraAcao'
import type { Compra } from '../tipos'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`

/**
 * The quantity is large on purpose: 1_049_00 over 10,000 cups is 10.49 centavos each, which whole
 * centavos cannot hold, so rounding shows in the totals.
 */
const requisicao = { itens: [{ id: 'i', descricao: 'Copo', quantidade: 10_000 }] }
const cotacao = { id: 'c', fornecedorNome: 'Sol', valorTotalCentavos: 1_049_00 }
/**
 * The cast lets the tests send requests that the types would refuse. The default compraId comes
 * before the spread, so a request can name another purchase.
 */
const agir = (pedido: object) => compraAcao({ compraId: 'p', ...pedido } as never)
/**
 * entregasVistas is how many deliveries the caller had seen, so each test passes 0, then 1, and so
 * on. A reversed delivery still counts.
 */
const receber = (quantidade: number, entregasVistas: number, compraId = 'p') =>
  compraAcao({ acao: 'receber', compraId, linhas: [{ itemId: 'i', quantidade }], entregasVistas })
/**
 * Writes past the actions and their checks, which allows a purchase to start at any stage. The
 * extra fields come last and win over the defaults.
 */
const guardar = (estado: string, campos?: object, id = 'p') =>
  banco.gravar(`${RAIZ}/compras/${id}`, { ...requisicao, estado, cotacoes: [cotacao], recebimentos: [], ...campos })

// The list is sorted because either call may get the first number. It expects 001 and 002, so no
// purchase may be created through the action before this test.
test('dois pedidos criados juntos têm números seguidos', async () => {
  const criados = await Promise.all([1, 2].map(() => compraAcao({ acao: 'criar', requisicao })))
  expect(criados.map(({ numero }) => numero).sort()).toEqual(['001', '002'].map(n => `PC-${hoje().slice(0, 4)}/${n}`))
})

// Each row gives the starting stage, the request and a piece of the error message. The first two
// show that approving and refusing cannot be done through mudar.
test.each([
  ['aguardando-aprovacao', { acao: 'mudar', estado: 'aprovado' }, 'não é possível'],
  ['aguardando-aprovacao', { acao: 'mudar', estado: 'reprovado' }, 'não é possível'],
  ['cotacao', { acao: 'mudar', estado: 'pedido' }, 'não é possível'],
  ['aguardando-aprovacao', { acao: 'editar', requisicao }, 'mudou de etapa'],
  [
    'cotacao',
    { acao: 'editar', requisicao: { itens: [{ id: 'i', descricao: 'X', quantidade: 0 }] } },
    'quantidade de "X"',
  ],
  ['aprovado', { acao: 'cotar', cotacao }, 'não recebe mais'],
  ['cotacao', { acao: 'cotar', cotacao: { ...cotacao, fornecedorId: 'sumiu' } }, 'escolha outro'],
  ['pedido', { acao: 'escolher', cotacaoId: 'c' }, 'não pode receber cotação vencedora'],
  ['aprovado', { acao: 'receber', linhas: [{ itemId: 'i', quantidade: 1 }], entregasVistas: 0 }, 'não é possível'],
  ['pedido', { acao: 'receber', linhas: [{ itemId: 'outro', quantidade: 1 }], entregasVistas: 0 }, 'o que chegou'],
])('em %s, %j é recusado', async (estado, pedido, frase) => {
  await guardar(estado)
  await expect(agir(pedido)).rejects.toThrow(frase)
})

// Both editors send the same aoAbrir, the request as they opened it, and only what differs from it
// counts as their change.
test('dois editam a requisição: o que cada um mudou fica', async () => {
  await guardar('requisicao', { justificativa: 'Obra' })
  const aoAbrir = { ...requisicao, justificativa: 'Obra' }
  const outro = { id: 'j', descricao: 'Prato', quantidade: 5 }
  await agir({ acao: 'editar', aoAbrir, requisicao: { ...aoAbrir, justificativa: 'Festa' } })
  // This one still carries the old justification, but as it equals the one in aoAbrir it does not
  // undo the first edit.
  const editada = await agir({ acao: 'editar', aoAbrir, requisicao: { ...aoAbrir, itens: [...aoAbrir.itens, outro] } })
  expect(editada).toMatchObject({ justificativa: 'Festa', itens: [{ id: 'i' }, { id: 'j' }] })
})

// The second half edits with no postoId at all: the name has to be emptied together with the id,
// or the purchase would go on showing a post it no longer has.
test('o pedido guarda o nome do posto a que se destina, e solta-o com ele', async () => {
  await banco.gravar(`${RAIZ}/postos/guarita`, { nome: 'Guarita' })
  const criado = await compraAcao({ acao: 'criar', requisicao: { ...requisicao, postoId: 'guarita' } })
  expect(criado).toMatchObject({ postoId: 'guarita', postoNome: 'Guarita' })
  expect(await agir({ acao: 'editar', compraId: criado.id, requisicao })).toMatchObject({ postoId: '', postoNome: '' })
})

// The approval and the reason for refusal belonged to the earlier choice, so both are cleared when
// a winner is chosen.
test('outra vencedora recomeça a aprovação', async () => {
  await guardar('reprovado', { aprovacao1: { porUid: 'a' }, motivoReprovacao: 'Caro' })
  expect(await agir({ acao: 'escolher', cotacaoId: 'c' })).toMatchObject({
    estado: 'aguardando-aprovacao',
    aprovacao1: null,
    motivoReprovacao: '',
  })
})

// Columns are the quoted total, the first quantity and the bills expected. At 10.49 the unit price
// rounds to 10, so 4,000 cups give 400_00 and the last delivery takes the remaining 649_00. At
// 10.51 it rounds to 11, and 9,999 cups would cost 1_099_89: the bill is capped at the quoted
// 1_051_00 and nothing is left for the second.
test.each([
  [1_049_00, 4_000, [400_00, 649_00]],
  [1_051_00, 9_999, [1_051_00]],
  [40_00, 4_000, [40_00]],
])(
  'cotado em %d, com a primeira entrega de %d repetida, as contas somam a cotação',
  async (total, primeira, contas) => {
    const compraId = `p${total}`
    // empresaId repeats the purchase id only so that the bills of this row can be picked out
    // further down.
    await guardar('cotacao', { cotacoes: [{ ...cotacao, valorTotalCentavos: total }], empresaId: compraId }, compraId)
    await agir({ acao: 'escolher', cotacaoId: 'c', compraId })
    // Set by hand to skip the approval, which this action does not perform.
    await banco.atualizar(`${RAIZ}/compras/${compraId}`, { estado: 'pedido' })
    // Both calls say they have seen no delivery, so only one may count. allSettled lets the other
    // be refused without failing the test.
    await Promise.allSettled([receber(primeira, 0, compraId), receber(primeira, 0, compraId)])
    // More than what is missing is sent on purpose: the excess is dropped and the order still
    // completes.
    expect((await receber(10_000, 1, compraId)).estado).toBe('concluido')
    const lancadas = (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(({ empresaId }) => empresaId === compraId)
    expect(lancadas.map(({ valorCentavos }) => valorCentavos)).toEqual(contas)
  },
)

// The expected estimates come from splitting 2_000_00 between 10 boots and 100 gloves. Without
// costs, each of the 110 units gets 18.18, so the boots make 181_80. With costs, the weights are
// 1_450_00 and 480_00, the boots take about 1_502_59, and the rounded unit price of 150_26 times
// 10 gives 1_502_60.
test.each([
  ['pela quantidade, sem custos no almoxarifado', {}, 181_80],
  ['pelo que cada coisa costuma custar', { bota: 145_00, luva: 4_80 }, 1_502_60],
])(
  'a primeira metade estima-se %s; corrigida pela nota, a segunda deve só o que sobra',
  async (_, custos, estimada) => {
    const compraId = `metade${estimada}`
    // These balances hold an average cost and no stock. They must exist before the winner is
    // chosen, because that is when the total is shared among the items.
    for (const [id, custoMedioCentavos] of Object.entries(custos))
      await banco.gravar(`${RAIZ}/almox_saldos/${compraId}-${id}`, { porLocal: {}, custoMedioCentavos })
    const itens = [
      { id: 'bota', descricao: 'Bota', quantidade: 10, almoxItemId: `${compraId}-bota` },
      { id: 'luva', descricao: 'Luva', quantidade: 100, almoxItemId: `${compraId}-luva` },
    ]
    await guardar('cotacao', { itens, cotacoes: [{ ...cotacao, valorTotalCentavos: 2_000_00 }] }, compraId)
    for (const { almoxItemId, descricao } of itens)
      await banco.gravar(`${RAIZ}/almox_itens/${almoxItemId}`, { nome: descricao })
    await agir({ acao: 'escolher', cotacaoId: 'c', compraId })
    await banco.atualizar(`${RAIZ}/compras/${compraId}`, { estado: 'pedido' })
    const chegar = (itemId: string, quantidade: number, entregasVistas: number) =>
      agir({ acao: 'receber', compraId, linhas: [{ itemId, quantidade }], entregasVistas })
    // The id follows idDaEntrega, with deliveries counted from 0.
    const conta = (entrega: number) => banco.ler<Despesa>(`${RAIZ}/despesas/compra_${compraId}_${entrega}`)
    // The purchase follows the bill through a trigger, so the wait is needed before reading the
    // value back. The figure returned is the one kept in the delivery, not the one in the bill.
    async function corrigir(valorCentavos: number) {
      await despesaGravar({ operacoes: [{ op: 'mudar', id: `compra_${compraId}_0`, campos: { valorCentavos } }] })
      await servidor.gatilhos.esperar()
      return (await banco.ler<Compra>(`${RAIZ}/compras/${compraId}`))!.recebimentos[0]!.valorCentavos
    }

    // The three corrections below meet different rules of comOValorDaConta. A rise to 15_000_00 is
    // accepted. The drop to 1_500_00 is accepted because the earlier figure was more than twice
    // the quoted 2_000_00. The drop to 500_00 is under 90% of 1_500_00 with no such mistake behind
    // it, so the delivery keeps 1_500_00.
    await chegar('bota', 10, 0)
    expect(await conta(0)).toMatchObject({
      valorCentavos: estimada,
      observacao: expect.stringContaining('Valor estimado pelo pedido: confira pela nota do fornecedor.'),
    })
    // Um zero a mais, e a correção dele; depois, a conta divide-se em três parcelas.
    expect([await corrigir(15_000_00), await corrigir(1_500_00), await corrigir(500_00)]).toEqual([
      15_000_00, 1_500_00, 1_500_00,
    ])
    // This delivery completes the order and is charged what remains of the quotation: 2_000_00
    // less 1_500_00.
    await chegar('luva', 100, 1)
    expect(await conta(1)).toMatchObject({ valorCentavos: 500_00 })
  },
)

// Four paid bills of the same supplier are stored and only the first may be mentioned. The others
// are a fixed bill, one paid the day before the approval, and one that belongs to another purchase
// by its id.
test('o que se pagou adiantado diz-se na conta da entrega, e a quem recebe', async () => {
  const paga = { status: 'Pago', valorPagoCentavos: 3_000_00, dataPagamento: '2026-12-15', fornecedorId: 'malharia' }
  await banco.gravar(`${RAIZ}/despesas/adiantada`, { ...paga, descricao: 'Adiantamento do pedido' })
  await banco.gravar(`${RAIZ}/despesas/fixa`, { ...paga, contaFixaId: 'aluguel' })
  await banco.gravar(`${RAIZ}/despesas/antes`, { ...paga, dataPagamento: '2026-12-09' })
  await banco.gravar(`${RAIZ}/despesas/compra_outra_0`, paga)
  const daMalharia = { ...cotacao, valorTotalCentavos: 3_000_00, fornecedorId: 'malharia', fornecedorNome: 'Malharia' }
  const aprovada = { cotacoes: [daMalharia], cotacaoVencedoraId: 'c', aprovadoEm: '2026-12-10' }
  await guardar('pedido', aprovada, 'adiantado')
  const aviso =
    'ATENÇÃO: em 15/12/2026 já se pagaram R$ 3.000,00 a Malharia (Adiantamento do pedido). Se foi por este pedido, cancele esta conta, ou deixe nela só o resto.'
  // The bill keeps its full value: the advance is only pointed out, in the reply and in the last
  // line of the bill's note.
  expect(await receber(10_000, 0, 'adiantado')).toMatchObject({ estado: 'concluido', aviso })
  const conta = await banco.ler<Despesa>(`${RAIZ}/despesas/compra_adiantado_0`)
  expect([conta?.valorCentavos, conta?.observacao?.split('\n').at(-1)]).toEqual([3_000_00, aviso])
})

// The advance of 400_00 equals the first delivery, 4 cups at 100_00. Nothing records which
// delivery it was for, so the second one mentions it again, with wording that asks whether it
// belonged to the earlier delivery.
test('o que se adiantou pela primeira entrega não faz pagar a menos a segunda', async () => {
  const paga = { status: 'Pago', valorPagoCentavos: 400_00, dataPagamento: '2026-12-15', fornecedorId: 'copos' }
  await banco.gravar(`${RAIZ}/despesas/da-primeira`, { ...paga, descricao: 'Sinal' })
  const itens = [{ id: 'i', descricao: 'Copo', quantidade: 10, precoUnitarioCentavos: 100_00 }]
  const deles = { ...cotacao, valorTotalCentavos: 1_000_00, fornecedorId: 'copos', fornecedorNome: 'Copos' }
  await guardar('pedido', { itens, cotacoes: [deles], cotacaoVencedoraId: 'c', aprovadoEm: '2026-12-10' }, 'copos')
  expect(await receber(4, 0, 'copos')).toMatchObject({ aviso: expect.stringContaining('Se foi por este pedido,') })
  expect(await receber(6, 1, 'copos')).toMatchObject({
    aviso: expect.stringMatching(
      /Se foi adiantado por esta entrega, e não pela anterior, cancele esta conta, ou deixe nela só o resto\.$/,
    ),
  })
})

/**
 * The amount is the total still open, so it serves both the single bills of 6_000_00 and the pair
 * of 3_000_00.
 */
const EM_ABERTO = 'ATENÇÃO: já há em aberto, para Calçados Sul, R$ 6.000,00'

// Each row gives the bills posted beforehand, the invoice of the delivery and the warning
// expected, undefined when there should be none. When both sides have an invoice number, the
// number alone decides, whatever its prefix or leading zeros. Otherwise the bill must have been
// posted since the approval and suit the company of the purchase. The paid row exceeds the
// quotation by 150_00 and is still mentioned because its invoice matches. With two instalments,
// the earlier due date is the one quoted, although it is stored second.
test.each([
  [
    'com a mesma nota',
    [{ referencia: 'NF 4471' }],
    '004471',
    `${EM_ABERTO} (NF 4471, vence em 04/02/2027). Se é desta entrega, exclua uma das duas contas.`,
  ],
  ['com outra nota', [{ referencia: '4470' }], '4471', undefined],
  [
    'já pago, com o frete',
    [
      {
        referencia: '4471',
        descricao: 'Cintos',
        status: 'Pago',
        valorPagoCentavos: 6_150_00,
        dataPagamento: '2027-01-08',
      },
    ],
    '4471',
    'ATENÇÃO: em 08/01/2027 já se pagaram R$ 6.150,00 a Calçados Sul (Cintos). Se foi por este pedido, cancele esta conta, ou deixe nela só o resto.',
  ],
  [
    'sem nota, depois do pedido',
    [{ fornecedorId: '' }],
    '4471',
    `${EM_ABERTO} (vence em 04/02/2027). Se é desta entrega, exclua uma das duas contas.`,
  ],
  ['sem nota, de antes do pedido', [{ criadoEm: new Date('2027-01-04T12:00:00Z') }], '4471', undefined],
  ['sem nota, de outra empresa', [{ empresaId: 'filial' }], '4471', undefined],
  ['de uma conta fixa', [{ contaFixaId: 'f' }], '4471', undefined],
  [
    'refeita em parcelas',
    [
      { valorCentavos: 3_000_00, dataVencimento: '2027-03-04' },
      { valorCentavos: 3_000_00, referencia: '4471' },
    ],
    '4471',
    `${EM_ABERTO} em 2 contas (NF 4471, a primeira vence em 04/02/2027). Se são desta entrega, exclua-as, ou exclua esta.`,
  ],
])('o boleto que se lançou antes de a mercadoria chegar, %s', async (caso, lancadas, notaFiscal, aviso) => {
  // The case name also serves as supplier id, and as part of document paths once its other
  // characters become hyphens.
  const compraId = caso.replace(/\W+/g, '-')
  const deles = { fornecedorId: caso, fornecedorNome: 'Calçados Sul' }
  // The fields of the row come last, so they can replace any default, including the supplier id
  // and the creation time.
  for (const [i, campos] of lancadas.entries())
    await banco.gravar(`${RAIZ}/despesas/${compraId}-${i}`, {
      ...deles,
      status: 'Pendente',
      valorCentavos: 6_000_00,
      dataVencimento: '2027-02-04',
      criadoEm: new Date('2027-01-07T12:00:00Z'),
      ...campos,
    })
  const daSul = { ...cotacao, ...deles, valorTotalCentavos: 6_000_00 }
  const aprovado = { cotacoes: [daSul], cotacaoVencedoraId: 'c', aprovadoEm: '2027-01-05', empresaId: 'matriz' }
  await guardar('pedido', aprovado, compraId)
  const linhas = [{ itemId: 'i', quantidade: 10_000 }]
  const recebida = await agir({ acao: 'receber', compraId, linhas, notaFiscal, entregasVistas: 0 })
  // Currency formatting puts a non-breaking space after the symbol, while the expected texts use a
  // plain one.
  expect((recebida as { aviso?: string }).aviso?.replaceAll('\u00a0', ' ')).toBe(aviso)
  const conta = await banco.ler<Despesa>(`${RAIZ}/despesas/compra_${compraId}_0`)
  // The bill carries a warning exactly when the person receiving was given one.
  expect(conta?.observacao?.includes('ATENÇÃO')).toBe(!!aviso)
  // Bills are also searched by supplier name, which the rows share, so one left behind could turn
  // up in the next row.
  await Promise.all(lancadas.map((_, i) => banco.apagar(`${RAIZ}/despesas/${compraId}-${i}`)))
})

// Starts with one delivery whose bill is still to be posted, then receives the rest. The items
// have no unit price, so the second value comes from the winning quotation: 1_049_00 less 500_00
// leaves 549_00.
test('com o mês fechado, a conta do que chegou conta no seguinte; lança-se uma vez só', async () => {
  const mes = hoje().slice(0, 7)
  const chegada = { em: hoje(), linhas: [], valorCentavos: 500_00, despesaPendente: true }
  await guardar('recebido-parcial', { cotacaoVencedoraId: 'c', recebimentos: [chegada] })
  // Closing the current month pushes the accrual of both bills to the first day of the next one.
  // The due date stays at today, since the quotation gives no payment term.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: mes })
  expect(await receber(10_000, 1)).toMatchObject({ recebimentos: [{}, { despesaPendente: false }] })
  expect(await agir({ acao: 'lancar', entrega: 0 })).toMatchObject({ temEntregaPorLancar: false })
  for (const entrega of [0, 1])
    expect(await banco.ler(`${RAIZ}/despesas/compra_p_${entrega}`)).toMatchObject({
      dataCompetencia: `${proximaCompetencia(mes)}-01`,
      dataVencimento: hoje(),
    })
  // The month is reopened because this setting is shared with the tests that follow.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '' })
  // The delivery already has its bill, so posting it again is refused instead of making a second
  // one.
  await expect(agir({ acao: 'lancar', entrega: 0 })).rejects.toThrow('não tem despesa por lançar')
})

// The session stays with this role until the next test signs in again.
test('o RH não compra', async () => {
  await entrarNoTeste(servidor, 'RH')
  await expect(compraAcao({ acao: 'criar', requisicao })).rejects.toMatchObject({ code: 'permission-denied' })
})

// The three items cover the ways into stock. The cup points to a stockroom item. The bucket has
// only an old stock id, but its legado_ item exists, so it enters there. The squeegee has no such
// item and stays in the old stock.
test('o que chega entra no almoxarifado na mesma gravação, também o que vinha do estoque antigo', async () => {
  await entrarNoTeste(servidor, 'Financeiro')
  await banco.gravar(`${RAIZ}/almox_itens/copo`, { nome: 'Copo', grade: ['300 ml'] })
  await banco.gravar(`${RAIZ}/almox_itens/legado_balde`, { nome: 'Balde' })
  for (const id of ['balde', 'rodo']) await banco.gravar(`${RAIZ}/estoque/${id}`, { nome: id, quantidade: 1 })
  const itens = [
    {
      id: 'i',
      descricao: 'Copo',
      quantidade: 10,
      precoUnitarioCentavos: 50,
      almoxItemId: 'copo',
      almoxTamanho: '300 ml',
    },
    { id: 'j', descricao: 'Balde', quantidade: 2, estoqueId: 'balde' },
    { id: 'k', descricao: 'Rodo', quantidade: 3, estoqueId: 'rodo' },
  ]
  await guardar('pedido', { itens, numero: 'PC-1' }, 'estocado')
  const chegar = (linhas: [string, number][], entregasVistas: number) =>
    agir({
      acao: 'receber',
      compraId: 'estocado',
      notaFiscal: '77',
      entregasVistas,
      linhas: linhas.map(([itemId, quantidade]) => ({ itemId, quantidade })),
    })
  await chegar([['i', 4]], 0)
  // Sixty cups are sent with only six missing: the balance must end at 4 + 6 = 10, and not at 64.
  await chegar(
    [
      ['i', 60],
      ['j', 2],
      ['k', 3],
    ],
    1,
  )
  const saldo = async (id: string) => saldoDoItem(await banco.ler(`${RAIZ}/almox_saldos/${id}`), 'central').saldo
  expect([await saldo('copo'), await saldo('legado_balde')]).toEqual([10, 2])
  expect(await banco.ler(`${RAIZ}/almox_saldos/copo`)).toMatchObject({ custoMedioCentavos: 50 })
  // The bucket's old record stays at 1, because its two units went to the new item. The squeegee's
  // goes from 1 to 4 in the old stock.
  expect(await banco.ler(`${RAIZ}/estoque/balde`)).toMatchObject({ quantidade: 1 })
  expect(await banco.ler(`${RAIZ}/estoque/rodo`)).toMatchObject({ quantidade: 4 })
  // The stock document shares its id with the second delivery and its bill, which is how a later
  // reversal finds the delivery.
  expect(await banco.ler(`${RAIZ}/almox_documentos/compra_estocado_1`)).toMatchObject({
    notaFiscal: '77',
    compraId: 'estocado',
    observacao: 'Recebimento do pedido PC-1',
  })
})

// Covers the same invoice entering twice, at the counter and through the purchase, in both orders.
// The entry is accepted either way, and the warning says which of the two documents to reverse.
test('a nota que já entrou pelo balcão não dobra o estoque sem ninguém o saber', async () => {
  await banco.gravar(`${RAIZ}/almox_itens/cinto-40`, { nome: 'Cinto' })
  const itens = [{ id: 'i', descricao: 'Cinto', quantidade: 80, almoxItemId: 'cinto-40' }]
  await guardar(
    'pedido',
    { itens, cotacoes: [{ ...cotacao, fornecedorId: 'sul' }], cotacaoVencedoraId: 'c' },
    'do-balcao',
  )
  const noBalcao = (notaFiscal: string) =>
    gravarDeTeste({
      tipo: 'entrada',
      fornecedorId: 'sul',
      notaFiscal,
      linhas: [{ itemId: 'cinto-40', tamanho: null, quantidade: 40 }],
    })
  const chegar = (entregasVistas: number) =>
    agir({
      acao: 'receber',
      compraId: 'do-balcao',
      linhas: [{ itemId: 'i', quantidade: 40 }],
      notaFiscal: 'NF 4471',
      entregasVistas,
    })
  const { id, numero, paraConferir } = await noBalcao('4471')
  // Neither counter entry has anything to be compared with yet. The second has another invoice
  // number, so the later warning must name only the first.
  expect([paraConferir, (await noBalcao('4472')).paraConferir]).toEqual([undefined, undefined])
  const frase = `O documento ${numero} já deu entrada a 40 Cinto desta nota. Se é o mesmo material, estorne-o: a entrada que vale é a do pedido de compra.`
  // The purchase writes the invoice with a prefix and the counter without it, and they still
  // match.
  expect(await chegar(0)).toMatchObject({ aviso: frase })
  const daCompra = () => banco.ler(`${RAIZ}/almox_documentos/compra_do-balcao_0`)
  expect(await daCompra()).toMatchObject({ paraConferir: [frase] })
  expect(await daCompra()).not.toHaveProperty('chegouEm')
  const estornar = (documentoId: string) => chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'em dobro' })
  await estornar(id)
  // Once the counter entry is reversed there is no duplicate left, so the pending check disappears
  // from the purchase's document.
  expect(await daCompra()).toMatchObject({ paraConferir: [] })
  // Now the counter entry comes second, and the advice turns round: this new one is to be
  // reversed, since the purchase's entry is the one that stands.
  const outraVez = await noBalcao('4471')
  expect(outraVez.paraConferir).toEqual([
    expect.stringMatching(/ 40 Cinto desta nota\. .* estorne este, e não aquele, que é do pedido de compra\.$/),
  ])
  await estornar(outraVez.id)
  await estornar('compra_do-balcao_0')
  await servidor.gatilhos.esperar()
  // With both entries of this invoice reversed, receiving again has nothing to warn about.
  expect(await chegar(1)).not.toHaveProperty('aviso')
})

// The order was placed without a size, so each delivery has to bring one, and it must belong to
// the grid the item has now.
test('o item que ganhou tamanhos depois do pedido entra no que chegou, e cada entrega diz o seu', async () => {
  await banco.gravar(`${RAIZ}/almox_itens/bota`, { nome: 'Bota', grade: ['39', '40'] })
  await guardar('pedido', { itens: [{ id: 'i', descricao: 'Bota', quantidade: 5, almoxItemId: 'bota' }] }, 'botas')
  const chegar = (quantidade: number, entregasVistas: number, tamanho?: string) =>
    agir({ acao: 'receber', compraId: 'botas', linhas: [{ itemId: 'i', quantidade, tamanho }], entregasVistas })
  await expect(chegar(2, 0)).rejects.toThrow('Bota: escolha o tamanho.')
  await expect(chegar(2, 0, '50')).rejects.toThrow('não está na grade')
  // The count is still 0 because the two refused attempts recorded no delivery.
  await chegar(2, 0, '39')
  expect(await chegar(3, 1, '40')).toMatchObject({
    estado: 'concluido',
    recebimentos: [{ linhas: [{ tamanho: '39' }] }, { linhas: [{ tamanho: '40' }] }],
  })
  expect(await banco.ler(`${RAIZ}/almox_saldos/bota`)).toMatchObject({
    porLocal: { central: { 39: { saldo: 2 }, 40: { saldo: 3 } } },
  })
})

test('o que entra no estoque pede-se na unidade em que lá se conta: duas caixas não entram como dois pares', async () => {
  await banco.gravar(`${RAIZ}/almox_itens/luva-nitrilica`, { nome: 'Luva', unidade: 'par' })
  const pedir = (quantidade: number, unidade: string) => {
    const item = { id: 'i', descricao: 'Luva', quantidade, unidade, almoxItemId: 'luva-nitrilica' }
    return compraAcao({ acao: 'criar', requisicao: { itens: [item] } })
  }
  // While the request is being created the unit can still be corrected, so a mismatch is refused.
  await expect(pedir(2, 'cx')).rejects.toThrow('"Luva": no almoxarifado conta-se em par.')
  const { id, itens } = await pedir(200, 'par')
  expect(itens).toMatchObject([{ quantidade: 200 }])

  // Já pedido, o almoxarifado passa a contar em caixas.
  await banco.atualizar(`${RAIZ}/almox_itens/luva-nitrilica`, { unidade: 'cx' })
  await banco.atualizar(`${RAIZ}/compras/${id}`, { estado: 'pedido' })
  // After the order is placed the goods are already here, so the same mismatch no longer blocks
  // the delivery and becomes a warning.
  expect(await receber(200, 0, id)).toMatchObject({
    aviso: '"Luva": pediu-se em par, e entrou em cx. Confira o saldo.',
  })
})

// The order still says 2 m, but the item's grid is now empty. The entry ignores the old size and
// goes under unico.
test('o item que deixou de ter tamanhos depois do pedido entra sem eles', async () => {
  await banco.gravar(`${RAIZ}/almox_itens/cabo`, { nome: 'Cabo', grade: [] })
  const itens = [{ id: 'i', descricao: 'Cabo', quantidade: 5, almoxItemId: 'cabo', almoxTamanho: '2 m' }]
  await guardar('pedido', { itens }, 'cabos')
  await receber(5, 0, 'cabos')
  expect(await banco.ler(`${RAIZ}/almox_saldos/cabo`)).toMatchObject({ porLocal: { central: { unico: { saldo: 5 } } } })
})

// Ten gloves at 5_00 make 50_00. The first four are billed at 20_00 and then reversed in stock.
// Their bill is kept, so the same four arriving again are charged 0, and the last six get the
// remaining 30_00.
test('estornada a entrada no estoque, o pedido volta a esperá-la, quem paga é avisado, e a mesma entrega não se cobra outra vez', async () => {
  await banco.gravar(`${RAIZ}/almox_itens/luva`, { nome: 'Luva' })
  const itens = [{ id: 'i', descricao: 'Luva', quantidade: 10, precoUnitarioCentavos: 5_00, almoxItemId: 'luva' }]
  const vencedora = { cotacoes: [{ ...cotacao, valorTotalCentavos: 50_00 }], cotacaoVencedoraId: 'c' }
  await guardar('pedido', { itens, ...vencedora }, 'luvas')
  await receber(4, 0, 'luvas')
  await chamarAlmoxarifado({ acao: 'estornar', documentoId: 'compra_luvas_0', motivo: 'era de outro pedido' })
  // The purchase learns of the reversal through a trigger, so reading it before this wait could
  // show the old state.
  await servidor.gatilhos.esperar()
  // The order goes back to waiting and its received quantity to zero, but the delivery stays
  // listed with its value, since its bill exists.
  expect(await banco.ler(`${RAIZ}/compras/luvas`)).toMatchObject({
    estado: 'pedido',
    itens: [{ quantidadeRecebida: 0 }],
    recebimentos: [{ valorCentavos: 20_00, entradaEstornada: { itensIds: ['i'] } }],
  })
  const conta = await banco.ler<Despesa>(`${RAIZ}/despesas/compra_luvas_0`)
  expect(conta).toMatchObject({ status: 'Pendente', observacao: expect.stringContaining('era de outro pedido') })

  // valorDaEntrega counts 4 × 5_00 received less the 20_00 already charged, which leaves nothing
  // to bill.
  expect((await receber(4, 1, 'luvas')).recebimentos[1]).toMatchObject({ valorCentavos: 0 })
  const oQueDiz = async () => (await banco.ler<Despesa>(`${RAIZ}/despesas/compra_luvas_0`))?.observacao
  expect(await oQueDiz()).toMatch(/ATENÇÃO.*\n.*a conta dele é esta/)
  expect(await receber(6, 2, 'luvas')).toMatchObject({
    estado: 'concluido',
    recebimentos: [{}, {}, { valorCentavos: 30_00 }],
  })
  // The last delivery also updates the notes, and must not write the same sentence a second time.
  expect((await oQueDiz())?.match(/a conta dele é esta/g)).toHaveLength(1)
})

// The stock document is reversed whole, so all ten boots go out and the good ones come back in two
// deliveries, 5 and 3. Those are charged nothing, as the first bill of 1_500_00 already covers
// them.
test('de dez botas voltam duas: a conta diz quanto é das oito, e, acabado o pedido, quanto cobra a mais', async () => {
  await banco.gravar(`${RAIZ}/almox_itens/botina`, { nome: 'Botina' })
  const itens = [{ id: 'i', descricao: 'Botina', quantidade: 10, precoUnitarioCentavos: 150_00, almoxItemId: 'botina' }]
  const vencedora = { cotacoes: [{ ...cotacao, valorTotalCentavos: 1_500_00 }], cotacaoVencedoraId: 'c' }
  // Each change adds to the end of the note, so its last line tells how matters stand now.
  const ultimaNota = async () =>
    (await banco.ler<Despesa>(`${RAIZ}/despesas/compra_botinas_0`))?.observacao?.split('\n').at(-1)
  await guardar('pedido', { itens, ...vencedora }, 'botinas')
  await receber(10, 0, 'botinas')
  await chamarAlmoxarifado({ acao: 'estornar', documentoId: 'compra_botinas_0', motivo: 'duas com defeito' })
  await servidor.gatilhos.esperar()
  await receber(5, 1, 'botinas')
  await receber(3, 2, 'botinas')
  // Eight of ten at 150_00 is 1_200_00, the part of the first bill that corresponds to goods
  // received.
  expect(await ultimaNota()).toMatch(/^ATENÇÃO: .*chegaram 8 de 10: R\$ 1\.200,00 de R\$ 1\.500,00/)
  await receber(2, 3, 'botinas')
  expect(await ultimaNota()).toContain('este material chegou, e a conta dele é esta')
  // Outra vez: essa entrega não tem conta sua, e quem paga a primeira também o lê.
  await chamarAlmoxarifado({ acao: 'estornar', documentoId: 'compra_botinas_3', motivo: 'também com defeito' })
  await servidor.gatilhos.esperar()
  expect(await ultimaNota()).toMatch(/^ATENÇÃO: .*também com defeito/)
  // Closing the order by hand means the two missing boots are no longer expected, so the note
  // changes from waiting to a difference: 2 × 150_00 = 300_00.
  await agir({ acao: 'mudar', compraId: 'botinas', estado: 'concluido' })
  expect(await ultimaNota()).toBe('ATENÇÃO: não chegaram 2: são R$ 300,00 a menos.')
})

// The counterpart of keeping the bill: once it is cancelled, its 20_00 no longer counts as
// charged. The four hats that arrive later are billed 20_00 again, and the last six take the other
// 30_00 of the quotation.
test('cancelada a conta de uma entrada estornada, o que afinal chega volta a dever-se', async () => {
  await banco.gravar(`${RAIZ}/almox_itens/gorro`, { nome: 'Gorro' })
  const itens = [{ id: 'i', descricao: 'Gorro', quantidade: 10, precoUnitarioCentavos: 5_00, almoxItemId: 'gorro' }]
  const vencedora = { cotacoes: [{ ...cotacao, valorTotalCentavos: 50_00 }], cotacaoVencedoraId: 'c' }
  await guardar('pedido', { itens, ...vencedora }, 'gorros')
  await receber(4, 0, 'gorros')
  await chamarAlmoxarifado({ acao: 'estornar', documentoId: 'compra_gorros_0', motivo: 'não chegou' })
  await servidor.gatilhos.esperar()
  await banco.atualizar(`${RAIZ}/despesas/compra_gorros_0`, { status: 'Cancelada' })
  // The cancellation has to reach the delivery as contaCancelada before the next receipt. Without
  // the wait, the four hats could still be charged 0.
  await servidor.gatilhos.esperar()
  expect((await receber(4, 1, 'gorros')).recebimentos[1]).toMatchObject({ valorCentavos: 20_00 })
  expect((await receber(6, 2, 'gorros')).recebimentos[2]).toMatchObject({ valorCentavos: 30_00 })
})

// A bill may be restored as long as its goods have not come back under another one. There is no
// chosen quotation here, so values come from the unit price alone.
test('restaurar a conta do que não chegou não a põe ao lado da do que afinal chegou', async () => {
  await banco.gravar(`${RAIZ}/almox_itens/cinto`, { nome: 'Cinto' })
  const itens = [{ id: 'i', descricao: 'Cinto', quantidade: 10, precoUnitarioCentavos: 5_00, almoxItemId: 'cinto' }]
  await guardar('pedido', { itens }, 'cintos')
  await receber(4, 0, 'cintos')
  await receber(2, 1, 'cintos')
  await chamarAlmoxarifado({ acao: 'estornar', documentoId: 'compra_cintos_0', motivo: 'não chegou' })
  // Waits on both sides: first for the pending reversal to reach the purchase, then for the change
  // in the bill to do the same.
  const naLixeira = async (acao: 'excluir' | 'restaurar') => {
    await servidor.gatilhos.esperar()
    await despesaAcao({ acao, despesaId: 'compra_cintos_0', motivo: 'não chegou' })
    await servidor.gatilhos.esperar()
  }
  // A outra entrega já tinha chegado antes do estorno: não é o mesmo material.
  for (const acao of ['excluir', 'restaurar', 'excluir'] as const) await naLixeira(acao)
  // Received so far are 2 + 4 belts, worth 30_00. The second delivery already charged 10_00 and
  // the cancelled bill does not count, so 20_00 is due.
  expect((await receber(4, 2, 'cintos')).recebimentos[2]).toMatchObject({ valorCentavos: 20_00 })
  // The four belts now have a bill of their own, so bringing the first one back is refused.
  await expect(naLixeira('restaurar')).rejects.toThrow('seria pago duas vezes')
})

// Here the bill is deleted before the stock entry is reversed. The document is read without being
// restored, which shows that the reason is written even while it is deleted.
test('a entrada estornada enquanto a conta estava excluída lê-se nela, quando se restaura', async () => {
  await banco.gravar(`${RAIZ}/almox_itens/touca`, { nome: 'Touca' })
  const itens = [{ id: 'i', descricao: 'Touca', quantidade: 10, precoUnitarioCentavos: 5_00, almoxItemId: 'touca' }]
  await guardar('pedido', { itens }, 'toucas')
  await receber(4, 0, 'toucas')
  await despesaAcao({ acao: 'excluir', despesaId: 'compra_toucas_0', motivo: 'engano' })
  await chamarAlmoxarifado({ acao: 'estornar', documentoId: 'compra_toucas_0', motivo: 'não chegou' })
  await servidor.gatilhos.esperar()
  expect(await banco.ler(`${RAIZ}/despesas/compra_toucas_0`)).toMatchObject({
    observacao: expect.stringContaining('não chegou'),
  })
})

// Prepares two purchases whose stock entry was reversed without them being told, one with a paid
// bill and one with an open bill, and leaves it to the routine to bring them up to date.
test('o que se estornou antes de os pedidos o saberem acerta-se uma vez, sem tocar no que já se pagou', async () => {
  await banco.gravar(`${RAIZ}/almox_itens/capa`, { nome: 'Capa' })
  const itens = [{ id: 'i', descricao: 'Capa', quantidade: 4, precoUnitarioCentavos: 5_00, almoxItemId: 'capa' }]
  for (const compraId of ['paga', 'aberta']) {
    await guardar('pedido', { itens }, compraId)
    await receber(4, 0, compraId)
    const entrada = await banco.ler(`${RAIZ}/almox_documentos/compra_${compraId}_0`)
    const estorno = { ...entrada, estornaDocumentoId: entrada!.id, observacao: 'não chegou' }
    // Written without triggers, otherwise the purchases would learn of the reversal at once and
    // the routine would have nothing to do.
    await banco.semGatilhos().gravar(`${RAIZ}/almox_documentos/estorno_${entrada!.id}`, estorno)
  }
  await banco.atualizar(`${RAIZ}/despesas/compra_paga_0`, { status: 'Pago' })
  const ler = () => Promise.all(['paga', 'aberta'].map(id => banco.ler<Despesa>(`${RAIZ}/despesas/compra_${id}_0`)))
  // The copy is taken after the bill is marked as paid and before the routine runs, so that the
  // comparison below covers the whole document.
  const [paga] = await ler()
  // The second run must change nothing: the single warning counted at the end would otherwise
  // appear twice.
  for (let vez = 0; vez < 2; vez++) await servidor.rotinas.rodar('entradasEstornadas', AMBIENTE_DE_TESTE)
  for (const compraId of ['paga', 'aberta'])
    expect(await banco.ler(`${RAIZ}/compras/${compraId}`)).toMatchObject({
      estado: 'pedido',
      itens: [{ quantidadeRecebida: 0 }],
    })
  const [depois, aberta] = await ler()
  expect(depois).toEqual(paga)
  expect(aberta?.observacao?.match(/ATENÇÃO/g)).toHaveLength(1)
})

// Stock entry and purchase are written together, so lacking the right to one refuses both and the
// purchase stays as it was.
test('sem o direito de dar entrada, a entrega inteira não se registra', async () => {
  const { Financeiro } = servidor.uids
  await banco.atualizar(`${RAIZ}/usuarios/${Financeiro}`, { 'permissoes.acoes': { almoxReceber: false } })
  // Signs in again after the change of permissions, so that the session used below is opened with
  // the right already removed. It is not given back, so a test placed after this one would run
  // without it.
  await entrarNoTeste(servidor, 'Financeiro')
  const itens = [{ id: 'i', descricao: 'Copo', quantidade: 10, almoxItemId: 'copo', almoxTamanho: '300 ml' }]
  await guardar('pedido', { itens }, 'semDireito')
  await expect(receber(5, 0, 'semDireito')).rejects.toThrow('Dar entrada de material no almoxarifado')
  expect(await banco.ler(`${RAIZ}/compras/semDireito`)).toMatchObject({ estado: 'pedido', recebimentos: [] })
})
