/*
 * Exercises the rules of benefit orders end to end on plain objects, with no database. One default
 * purchase is proposed, adjusted to the month's entitlement, mounted and frozen once at load, and
 * the resulting PEDIDO and LINHA are the shared starting point that most cases copy with a few
 * fields changed. From there the tests cover deadlines, manual adjustments, settlements, purchases
 * already made in other orders, storage in blocks and one-off orders. Cases spread these objects
 * instead of mutating them, so they do not depend on running order.
 */
import { expect, test } from 'vitest'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { baseComPublicadas } from '@/data/base/fonte'
import { lerParaResolver } from '@/data/gravacao/paraResolver'
import { ajustarAoDireitoDoMes } from './ajusteAoDireito'
import { BLOCOS_DE_CONTAS, BLOCOS_DE_LINHAS, documentosDoPedido, LINHAS_DOS_PEDIDOS, PEDIDOS } from './blocos'
import { conferirDireito, textoDaTravaDoDireito } from './direito'
import { arquivoEmVigor } from './estados'
import { ajustarLinha } from './linhas'
import { montarPedidoBeneficio } from './montar'
import type { ResultadoDaTransicao } from './movimento'
import { lerLinkDoPedidoAvulso, quemFicouFora, validarPedidoAvulso } from './pedidoAvulso'
import { montarPlanoDoAvulso } from './planoDoAvulso'
import { prazosDoPedido, situacaoDoPrazo } from './prazos'
import { ajustarPessoa, congelarPedido } from './preparo'
import { proporPedidos } from './proposta'
import type { AcertoDaLinha, CompraDaPessoaNoMes, PedidoBeneficio, PropostaDoPedido } from './tipos'
import { encerrarPedido, marcarEnviado } from './transicoes'
import { acertosDoPedido, valorNoCartao } from './valorDaLinha'

const config: ParametrosDoDp = PARAMETROS_DO_DP_PADRAO
const RH = { porUid: 'rh', porNome: 'RH', em: '2026-05-20T12:00:00.000Z' }
const justificativa = 'combinado com o cliente'
const CONTEXTO = { competencia: '2026-06', config, empresas: [], baseLegal: baseComPublicadas([]) }

/**
 * The default line is consistent in itself: 22 days at R$ 10,00 give R$ 220,00, with R$ 44,00
 * discounted. Overrides in mais replace fields without recalculating the others, so a test that
 * changes the daily value must also give the matching load.
 */
const compra = (id: string, mais: object = {}) =>
  ({
    func: { id, nome: id, empresaId: 'e1' },
    posto: null,
    porQue: [],
    explicacao: '',
    credito: null,
    dias: 22,
    valorDiaCentavos: 10_00,
    carregarCentavos: 220_00,
    descontoCentavos: 44_00,
    porCartao: [],
    ...mais,
  }) as unknown as CompraDaPessoaNoMes

/**
 * Takes the first proposal only, which suits purchases that all belong to e1 and go to one
 * operator.
 */
const propor = (compras: CompraDaPessoaNoMes[], operadora = 'flash') =>
  proporPedidos(compras, { ...CONTEXTO, beneficio: 'VR', fornecedoraPorEmpresa: { e1: operadora } })[0]!

/**
 * Throws the refusal's own reason, so a setup step that is refused fails with that sentence rather
 * than with an undefined field later on. The patch is laid over the order as a transition would
 * leave it.
 */
function aplicar(pedido: PedidoBeneficio, resultado: ResultadoDaTransicao) {
  if (!resultado.ok) throw new Error(resultado.motivo)
  return { pedido: { ...pedido, ...resultado.escrita.patch }, linhas: resultado.escrita.linhas! }
}

/**
 * Same order of steps as real use: cut to the entitlement (here with no other orders), mount the
 * draft, then freeze the lines into it.
 */
function congelar(inteira: PropostaDoPedido) {
  const { proposta } = ajustarAoDireitoDoMes(inteira, [])
  const pedido = montarPedidoBeneficio(proposta, { sequencia: 1, recorte: 'todos', forma: 'pix', config }, RH)
  return aplicar(pedido, congelarPedido(pedido, { proposta, config }, RH))
}

const { pedido: PEDIDO, linhas: LINHAS } = congelar(propor([compra('ana')]))
const LINHA = LINHAS.linhas[0]!

// Day 31 in April is held to the 30th, and paying by balance puts all three dates on that day. In
// May the 3rd is a Sunday and the 1st a holiday, so the credit falls back to Thursday 30 April;
// the boleto is then due four working days earlier, on the 24th, and sending one day before that.
// In June the floor of the 20th replaces day 0, and that Saturday moves back to Friday the 19th,
// with pix paid the day before.
test.each([
  ['2026-04', 'saldo', 31, null, { creditoAte: '2026-04-30', pagarAte: '2026-04-30', enviarAte: '2026-04-30' }],
  // Domingo, com a sexta-feira do dia do trabalho antes.
  ['2026-05', 'boleto', 3, null, { creditoEfetivo: '2026-04-30', pagarAte: '2026-04-24', enviarAte: '2026-04-23' }],
  [
    '2026-06',
    'pix',
    0,
    '2026-06-20',
    { creditoAte: '2026-06-20', creditoEfetivo: '2026-06-19', pagarAte: '2026-06-18' },
  ],
] as const)('prazos de %s por %s', (competencia, forma, dia, naoAntesDe, datas) => {
  // The null stands for a line without a credit rule; it must not hide the dated one beside it.
  const creditos = [null, { dia, texto: '', clausula: '', politica: '' }]
  expect(prazosDoPedido({ ...PEDIDO, competencia, forma, creditos, config, naoAntesDe })).toMatchObject(datas)
})

// The state picks which deadline counts: an approved but unsent order is already overdue on 30
// May, while a sent one is still in time on 1 June. Once credited, the credit date decides and not
// the day of viewing: 1 June meets the deadline, 2 June misses it.
test.each([
  ['conferencia', null, '2026-05-25', 'no-prazo'],
  ['conferencia', null, '2026-05-29', 'perto'],
  ['aprovado', null, '2026-05-30', 'vencido'],
  ['enviado', null, '2026-06-01', 'no-prazo'],
  ['creditado', '2026-06-01', '2026-07-01', 'cumprido'],
  ['encerrado', '2026-06-02', '2026-07-01', 'atrasou'],
  ['cancelado', null, '2026-07-01', 'sem-prazo'],
] as const)('%s, creditado em %s, visto em %s: %s', (estado, creditadoEm, hoje, situacao) => {
  expect(situacaoDoPrazo({ ...PEDIDO, estado, creditadoEm }, hoje).situacao).toBe(situacao)
})

test('o pedido que o saldo dos cartões zerou se encerra sem enviar, e não vence', () => {
  const aprovado = { ...PEDIDO, estado: 'aprovado' } as const
  const zerado = { ...aprovado, totais: { ...PEDIDO.totais, totalCentavos: 0 } }
  const envio = { numeroOperadora: '1', formaPagamento: 'boleto', vencimento: '2026-06-30' } as const
  // Each pair reads as may close, may be marked sent. The two exclude each other: a total above
  // zero must be sent, a total of zero can only be closed.
  const deixa = (pedido: typeof aprovado) => [encerrarPedido(pedido, RH).ok, marcarEnviado(pedido, envio, RH).ok]
  expect([aprovado, zerado].map(deixa)).toEqual([
    [false, true],
    [true, false],
  ])
  expect(situacaoDoPrazo(zerado, '2026-07-01').situacao).toBe('sem-prazo')
})

// Zero days is a valid adjustment and becomes 0 centavos, while 22 equals what the line already
// has and so leaves no adjustment. Fractions of a day or of a centavo are refused, as are 63 days.
// The last justification has nine characters once its outer spaces are trimmed, which is too
// short.
test.each([
  ['VT', { paraDias: 0 }, { linha: { ajuste: { paraCentavos: 0 } } }],
  ['VT', { paraDias: 22 }, { linha: { ajuste: null } }],
  ['VT', { paraDias: 63 }, { ok: false }],
  ['VT', { paraDias: 2.5 }, { ok: false }],
  ['VR', { paraCentavos: 1050.5 }, { ok: false }],
  ['VR', { paraCentavos: 1, justificativa: ' nove letr ' }, { ok: false }],
] as const)('ajuste de %s com %o', (beneficio, dados, resultado) => {
  // dados is spread last so that a case can replace the default justification.
  expect(ajustarLinha(LINHA, { beneficio }, { justificativa, ...RH, ...dados })).toMatchObject(resultado)
})

const postos = (a: number, b: number) => [
  { postoId: 'a', centavos: a },
  { postoId: 'b', centavos: b },
]
const mesCorrente = { competencia: '2026-05', centavos: -50_00, postoId: 'b' }

// The line loads R$ 220,00, so a negative settlement can take at most that. In the first case,
// -330,00 is cut to -220,00 and shared one third to two thirds: -73,33 and -146,67, which still
// add up exactly. In the second, the card gets 660,00, so 440,00 of the 880,00 fits, and half of
// the settlement carries half of its payroll discount, 44,00. In the last, the 30,00 that does not
// fit comes out of the current month's part, at posto b, leaving a whole.
test.each([
  [{ centavos: -330_00, porPosto: postos(-110_00, -220_00) }, 0, { porPosto: { a: -73_33, b: -146_67 } }],
  [
    { centavos: 880_00, porPosto: [], descontoNaFolhaCentavos: 88_00 },
    660_00,
    { porPosto: { 'sem-posto': 440_00 }, descontoNaFolhaCentavos: 44_00 },
  ],
  [{ centavos: -300_00, dias: -30, porPosto: postos(-300_00, 0) }, 0, { centavos: -220_00 }],
  [
    { centavos: -250_00, porPosto: postos(-200_00, -50_00), mesCorrente },
    0,
    { porPosto: { a: -200_00, b: -20_00 }, mesCorrente: { centavos: -20_00 } },
  ],
])('do acerto só entra o que cabe na linha: %#', (acerto, noCartao, noPedido) => {
  const linha = { ...LINHA, acerto: acerto as AcertoDaLinha }
  expect(valorNoCartao(linha)).toBe(noCartao)
  expect(acertosDoPedido([linha])).toMatchObject([noPedido])
})

// The load is split by card, 88,00 and 132,00, but the 44,00 discount is not: it goes whole to the
// larger, or the person would be charged twice. Someone without a card has no line and is reported
// beside both proposals.
test('quem tem dois cartões entra em dois pedidos, com o desconto só no maior, e cada um cobre a sua parte', () => {
  const porCartao = [
    { sistema: 'jae', valorDiaCentavos: 4_00, carregarCentavos: 88_00 },
    { sistema: 'riocard', valorDiaCentavos: 6_00, carregarCentavos: 132_00 },
  ]
  const semCartao = { valorCentavos: 220_00, motivo: 'sem cartão' }
  const propostas = proporPedidos([compra('ana', { porCartao }), compra('bia', { semCartao })], {
    ...CONTEXTO,
    beneficio: 'VT',
  })
  const foraDoPedido = [{ funcionarioId: 'bia' }]
  expect(propostas).toMatchObject([
    { operadora: 'jae', linhas: [{ descontoCentavos: 0 }], foraDoPedido },
    { operadora: 'riocard', linhas: [{ descontoCentavos: 44_00 }], foraDoPedido },
  ])
  // The frozen order keeps two figures: the 88,00 this card carries and the 220,00 of the person's
  // whole entitlement, so that the other card's order is not taken for a repeat purchase.
  expect(congelar(propostas[0]!).pedido).toMatchObject({ calculados: { ana: 88_00 }, integral: { ana: 220_00 } })
})

/**
 * Another order that records how many days it bought for ana, valued at R$ 10,00 each.
 */
const comprou = (dias: number, mais: object = {}) =>
  ({ ...PEDIDO, direito: { ana: { dias, centavos: dias * 10_00 } }, ...mais }) as unknown as PedidoBeneficio

// The new proposal is for caju and the earlier order for flash, so the entitlement is counted
// across operators. With 21 of 22 days bought, one day and R$ 10,00 remain. A cancelled order
// gives its days back unless its payable was already paid. An order that does not say how much it
// bought counts as having covered the person entirely.
test.each([
  ['21 de 22', comprou(21), 10_00, 'faltam 1 vale'],
  ['tudo', comprou(22), 0, 'o direito de junho já foi todo comprado: 22 de 22 vales'],
  ['num cancelado', comprou(22, { estado: 'cancelado' }), 220_00, ''],
  ['num cancelado já pago', comprou(22, { estado: 'cancelado', contaAPagar: { fonte: true } }), 0, 'todo comprado'],
  ['sem dizer quanto', comprou(1, { direito: undefined }), 0, 'já está no pedido Mensal de Flash'],
])('outro pedido comprou %s', (_, outro, total, frase) => {
  const { proposta, jaComprados, peloSaldo } = ajustarAoDireitoDoMes(propor([compra('ana')], 'caju'), [outro])
  expect(proposta.totalCentavos).toBe(total)
  expect([...jaComprados, ...peloSaldo].map(({ texto }) => texto).join()).toContain(frase)
})

test('de um mês com refeições de valores diferentes, compra-se o que falta em dinheiro', () => {
  // Dez de R$ 10,00, que já se compraram, e doze de R$ 20,00.
  const misto = compra('ana', { valorDiaCentavos: 20_00, carregarCentavos: 340_00 })
  // The money left is 340,00 - 100,00 = 240,00, matching 12 days at 20,00. Sharing 340,00 evenly
  // over 22 days would give about 185,45 for those 12 and fall short.
  const { proposta, peloSaldo } = ajustarAoDireitoDoMes(propor([misto], 'caju'), [comprou(10)])
  expect(proposta.linhas[0]).toMatchObject({ dias: 12, carregarCentavos: 240_00 })
  expect(peloSaldo[0]!.texto).toContain('faltam 12 vales · R$ 240,00')
})

test('a trava do direito diz quanto passou e até quanto ajustar', () => {
  const outro = { nome: 'pedido Mensal', dias: 10, centavos: 100_00 }
  // This line's 14 days plus the other order's 10 make 24 against 22, so 2 are over, and the most
  // this line can keep is 22 - 10 = 12.
  const veredicto = conferirDireito({ ...LINHA, dias: 14 }, 'VT', outro)
  const texto = textoDaTravaDoDireito('Ana', veredicto, { competencia: '2026-06', beneficio: 'VT', outros: [outro] })
  expect(texto).toContain(
    '24 dias comprados para 22 de direito em junho de 2026 (pedido Mensal: 10 dias; este: 14) — passou 2 dias.',
  )
  // The advice is read back out of the lock's text, so rewording that text can break the reader
  // even when the numbers are right.
  expect(lerParaResolver(texto)?.passos[0]).toBe('Ajuste a linha para 12 dias (o que falta do direito)')
})

test('ajustar uma pessoa regrava um bloco de cada espécie; refeito menor, o pedido apaga os que sobram', () => {
  const congelado = congelar(propor(Array.from({ length: 1_100 }, (_, i) => compra(`p${i}`))))
  const blocosEm = (onde: string) =>
    (documentosDoPedido(congelado).find(({ colecao }) => colecao === onde)!.dados as { blocos: number[] }).blocos
  // The block lists are what a stored order carries; documentosDoPedido compares against them to
  // tell which blocks changed and which are left over.
  const antes = {
    pedido: { ...congelado.pedido, blocos: blocosEm(PEDIDOS) },
    linhas: { ...congelado.linhas, blocos: blocosEm(LINHAS_DOS_PEDIDOS) },
  }
  const ajuste = { linhas: antes.linhas, funcionarioId: 'p7', paraCentavos: 1, justificativa, config }
  const ajustado = aplicar(antes.pedido, ajustarPessoa(antes.pedido, ajuste, RH))
  // With 1,100 people, changing p7 alone rewrites four documents: the two heads and the one block
  // of each kind that holds this person.
  expect(documentosDoPedido(ajustado, antes).map(({ colecao }) => colecao)).toEqual([
    PEDIDOS,
    BLOCOS_DE_CONTAS,
    BLOCOS_DE_LINHAS,
    LINHAS_DOS_PEDIDOS,
  ])
  const refeito = aplicar(
    antes.pedido,
    congelarPedido(antes.pedido, { proposta: propor([compra('ana')]), motivo: justificativa, config }, RH),
  )
  // An entry without dados is a deletion. Shrinking from 1,100 people to one leaves eight blocks
  // to remove; if they stayed, old lines would survive beside the new ones.
  expect(documentosDoPedido(refeito, antes).filter(({ dados }) => !dados)).toHaveLength(1 + 7)
})

// A period may not cross the month, so the message gives the part that fits, up to 31/03. Twenty
// spaces do not count as an explanation. The name toString exists on every plain object, so the
// reason has to be looked up among own keys, not inherited ones.
test.each([
  [{ motivo: 'admissao', de: '2026-03-25', ate: '2026-04-05' }, 'de 25/03/2026 a 31/03'],
  [{ motivo: 'outro', de: '2026-03-25', ate: '2026-03-25', observacao: ' '.repeat(20) }, 'escreva o porquê'],
  [{ motivo: 'toString', de: '2026-03-25', ate: '2026-03-25' }, 'Escolha o motivo'],
])('avulso recusado: %o', (dados, frase) => {
  expect(validarPedidoAvulso(dados)).toEqual({ ok: false, motivo: expect.stringContaining(frase) })
})

test('um pedido de uma versão antiga, sem a lista de arquivos, abre como quem ainda não gerou nenhum', () =>
  expect(arquivoEmVigor({ aprovadoEm: '2026-05-01T10:00:00Z' }, 'vr')).toBeUndefined())

// The order in each case belongs to e1 and holds only dora. In June both newcomers appear, even
// bia, whose company has no order; in July bia drops out for that reason. In May neither had been
// hired yet, while caio, hired on the 29th, had worked days in it.
test.each([
  ['em curso, também onde ninguém pediu nada', '2026-06', ['ana', 'bia'], ['davi']],
  ['que vem, só onde os outros já o têm pedido', '2026-07', ['ana'], ['davi']],
  ['que acabou, só se tiver trabalhado nele', '2026-05', [], ['caio', 'davi']],
])('fica fora dos pedidos do mês %s', (_, competencia, nomes, comDias) => {
  const entrou = (id: string, empresaId: string, admissao = '2026-06-16') =>
    ({ id, nome: id, empresaId, admissao, status: 'Ativo', usaVR: true }) as Funcionario
  const antigos = [entrou('caio', 'nova', '2026-01-05'), entrou('davi', 'e1', '2026-01-05')]
  // For May, caio becomes a late-May hire at e1, which separates a recent admission from one still
  // listed as new: he shows up under comDias.
  const maio = competencia === '2026-05' ? [entrou('caio', 'e1', '2026-05-29'), antigos[1]!] : antigos
  const pedidos = [{ ...PEDIDO, competencia, pessoasIds: ['dora'] }]
  const funcionarios = [entrou('ana', 'e1'), entrou('bia', 'nova'), ...maio]
  const deFora = quemFicouFora({ competencia, hoje: '2026-06-20', pedidos, funcionarios })
  expect(deFora.admitidos.map(({ func }) => func.id)).toEqual(nomes)
  expect(deFora.comDias.map(({ func }) => func.id)).toEqual(comDias)
})

test('do link do avulso só se aproveita o que é válido', () => {
  // Each part is judged alone: ids with a dot or an inner space are dropped, the unknown reason
  // falls back to admissao, and 31 February becomes an empty date instead of rolling into March.
  const lido = lerLinkDoPedidoAvulso(new URLSearchParams('avulso=1&motivo=x&pessoas=a, b,c.d,e f&de=2026-02-31'))
  expect(lido).toEqual({ ids: ['a', 'b'], motivo: 'admissao', de: '', ate: '' })
})

test('o plano do avulso diz de cada um por que não entra', () => {
  // Three people, three outcomes: ana is fully covered by PEDIDO, bia still needs a purchase but
  // the proposal has no operator, and caio was ruled out beforehand. People go in as caio, bia,
  // ana and come out as ana, bia, caio.
  const plano = montarPlanoDoAvulso({
    porBeneficio: [
      {
        beneficio: 'VR',
        foraAntes: new Map([['caio', 'saiu']]),
        propostas: [propor([compra('ana'), compra('bia')], '')],
      },
    ],
    pedidos: [PEDIDO],
    pessoas: ['caio', 'bia', 'ana'].map(id => ({ id, nome: id })),
  })
  expect(plano).toMatchObject({ aCriar: [], totalCentavos: 0, semFornecedora: [{ empresaId: 'e1' }] })
  expect(plano.pessoas.map(({ itens }) => itens[0]!.situacao)).toEqual(['ja-comprado', 'pendente', 'fora'])
})
