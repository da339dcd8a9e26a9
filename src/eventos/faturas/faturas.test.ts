/*
 * Exercises an event invoice from the choice of chargeable nights through issue, payment,
 * cancellation, new signature and deletion. Some tests call pure functions on nights and presences
 * built in memory; others store them with guardarNoite and drive a test server through its
 * callable functions as Financeiro or Operacional. Server, database and mailbox are shared and not
 * reset between tests, so invoices, clients and settings left by one are seen by the next. That is
 * why several tests put permissions or settings back before they end.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { faturaVencida } from '@/faturamento/fatura/vencimento'
import { saldoEmAbertoDaFatura } from '@/faturamento/retencoes/retencoesNaBaixa'
import { descontoConcedido } from '@/financeiro/demonstrativos/dinheiroDosTitulos'
import { alertasDoEvento } from '../agenda/alertas'
import { lerNoitesPorAcertar } from '../livros/servidor/lerNoitesPorAcertar'
import { numerosDoEvento } from '../noite/contasDaNoite'
import type { Evento } from '../tipos'
import type { FaturaDeEvento, PresencaDeEvento } from '../tiposDaNoite'
import { faturadoPorMes } from './eventosAFaturar'
import {
  eventosFaturaveis,
  itensDaFatura,
  noitesSemContratante,
  receberDaFatura,
  textoDoRecebidoEmParte,
  totaisDasFaturas,
  valorPorExtensoDaFatura,
} from './fatura'
import { faturaDeEventoComoFatura } from './faturaDeEventoComoFatura'
import { mensagemDoFaturamentoAssinado } from './faturamentoAssinado'
import { noitesForaDaFatura } from './foraDaFatura'
import { porQueSaiSemPix, recebimentoDosEventos } from './pixDaFatura'
import { folhasDaFatura } from './servidor/folhasDaFatura'

/**
 * The order matters: the server takes its mail variables from the SMTP double, and the two pages
 * need the server running.
 */
const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis, enderecoPublico: 'https://sistema.example' })
const { banco } = servidor
/**
 * Must match the organisation in the public link and in lerNoitesPorAcertar, both of which pass
 * 'alfa' on its own.
 */
const RAIZ = 'orgs/alfa'
const financeiro = await abrirPagina(servidor, 'Financeiro')
const operacao = await abrirPagina(servidor, 'Operacional')
afterAll(() => Promise.all([financeiro.fechar(), operacao.fechar(), smtp.fechar()]))

/**
 * Binds the same three server functions to one page's session, so a test can repeat a call under
 * another role and compare the answers. The imports are type arguments and vanish at run time; the
 * functions are reached through the server by name.
 */
const como = ({ nuvem }: typeof financeiro) => ({
  agir: noServidor<typeof import('./servidor/faturaDoEvento.funcao')>('faturaDoEvento', { nuvem }),
  faturarAssinado: noServidor<typeof import('./servidor/faturarEventoAssinado.funcao')>('faturarEventoAssinado', {
    nuvem,
  }),
  publica: noServidor<typeof import('./servidor/faturaEventoPublica.funcao')>('faturaEventoPublica', { nuvem }),
})
const { agir, publica } = como(financeiro)
const aFaturar = noServidor<typeof import('./servidor/eventosAFaturar.funcao')>('eventosAFaturar', {
  nuvem: financeiro.nuvem,
})

/**
 * The standard night: two Vigilante at 25_000 make the 50_000 that pedido expects by default,
 * while Copa has no price and adds nothing.
 */
const VAGAS = [
  { funcao: 'Vigilante', quantidade: 2, cobradoCentavos: 25_000 },
  { funcao: 'Copa', quantidade: 1 },
]
/**
 * Values in mais come last and win. The cast lets a test leave out fields of Evento that it does
 * not use.
 */
const noite = (id: string, mais: Partial<Evento> = {}) =>
  ({
    id,
    nome: '',
    localId: 'l',
    localNome: 'Clube',
    clienteId: 'casa',
    data: '2026-10-20',
    status: 'Encerrado',
    encerradoEm: '2026-10-21T08:00:00Z',
    vagas: VAGAS,
    escalados: [],
    ...mais,
  }) as unknown as Evento
/**
 * The id joins night and person with two underscores. Later tests build the same key by hand, as
 * in n13__rui, to change or remove one presence.
 */
const presente = (eventoId: string, prestadorId: string, funcao = 'Vigilante') =>
  ({
    id: `${eventoId}__${prestadorId}`,
    eventoId,
    prestadorId,
    prestadorNome: prestadorId,
    funcao,
    entradaEm: '2026-10-21T01:00:00Z',
    saidaEm: '2026-10-21T07:00:00Z',
  }) as PresencaDeEvento

/**
 * Stores a night the way the server reads it, split in three: the event without prices, the prices
 * under eventos_valores, and the presences. The people are fixed, ana and rui as Vigilante and bia
 * as Copa, whatever vagas says, so a test that prices another function changes who counts towards
 * the total.
 */
async function guardarNoite(id: string, mais: Partial<Evento> = {}) {
  const { id: _, vagas, ...evento } = noite(id, mais)
  const semDinheiro = vagas!.map(({ funcao, quantidade }) => ({ funcao, quantidade }))
  await banco.gravar(`${RAIZ}/eventos/${id}`, { ...evento, vagas: semDinheiro })
  // The index i ties a price to its place in vagas, and a function with no price is stored as
  // zero.
  const valores = vagas!.map(({ funcao, cobradoCentavos = 0 }, i) => ({ i, funcao, cobradoCentavos }))
  await banco.gravar(`${RAIZ}/eventos_valores/${id}`, { vagas: valores, localId: 'l', data: '2026-10-20' })
  for (const { id: presencaId, ...dados } of [presente(id, 'ana'), presente(id, 'rui'), presente(id, 'bia', 'Copa')])
    await banco.gravar(`${RAIZ}/eventos_presencas/${presencaId}`, dados)
}

/**
 * The chave does two jobs: repeating it repeats the same request, and it becomes the id of the
 * invoice, which is why tests read the result with fatura(chave). totalVistoCentavos is the total
 * the user had on screen, and the server refuses to issue when its own sum differs.
 */
const pedido = (chave: string, eventoIds: string[], mais = {}) => ({
  acao: 'emitir' as const,
  chave,
  eventoIds,
  clienteId: 'casa',
  empresaId: '',
  descontoCentavos: 0,
  acrescimoCentavos: 0,
  diasDeVencimento: 10,
  observacao: '',
  totalVistoCentavos: 50_000,
  ...mais,
})
const fatura = (id: string) => banco.ler<FaturaDeEvento>(`${RAIZ}/eventos_faturas/${id}`)

// Common ground for the server tests: e1 has a Pix key and a city, so it can produce a Pix code,
// and the client asks for invoice and term together, hence two PDFs per letter.
beforeAll(async () => {
  await banco.gravar(`${RAIZ}/empresas/e1`, {
    nome: 'Alfa Eventos',
    cnpj: '11222333000181',
    chavePix: 'pix@alfa.example',
    pixCidade: 'Rio',
    emailContato: 'eventos@alfa.example',
    ativo: true,
  })
  // Makes e1 the issuer when a request names none. Tests that alter this choice have to restore
  // it.
  await banco.mesclar(`${RAIZ}/config/eventos`, { empresaEmissoraId: 'e1' })
  await banco.gravar(`${RAIZ}/eventos_clientes/casa`, {
    nome: 'Clube Azul',
    email: 'casa@clube.example',
    envioDaFatura: 'fatura_e_termo',
    contatos: [],
  })
})

test('cobra-se a noite encerrada que tem preço, cada função numa linha; a cancelada não', () => {
  // Night a is in October and already invoiced, b is cancelled, and c falls on 1 November, outside
  // the first period asked for.
  const noites = [noite('a'), noite('b', { status: 'Cancelado' }), noite('c', { data: '2026-11-01' })]
  // One Vigilante and one Copa per night: two people, yet 25_000 in value, because Copa is
  // unpriced.
  const presencas = noites.flatMap(({ id }) => [presente(id, 'ana'), presente(id, 'bia', 'Copa')])
  const emitida = {
    numero: 'EV-1',
    eventoIds: ['a'],
    status: 'emitida',
    totalCentavos: 25_000,
    dataVencimento: '2026-10-30',
  }
  // The second invoice is a cancelled copy over the same night. It must neither hide EV-1 nor add
  // its 25_000 to the totals below.
  const faturas = [emitida, { ...emitida, status: 'cancelada' }] as FaturaDeEvento[]
  const faturaveis = eventosFaturaveis(noites, presencas, faturas, 'casa', { de: '2026-10-01', ate: '2026-10-31' })
  expect(faturaveis).toMatchObject([{ evento: { id: 'a' }, valorCentavos: 25_000, pessoas: 2, faturaNumero: 'EV-1' }])
  expect(noitesSemContratante(noites, presencas, faturas, [{ id: 'casa' }])).toEqual([])
  // With no client called casa in the list, a and c both lack a contractor. Night a drops out
  // because it is invoiced and b because it is cancelled, which leaves c.
  expect(noitesSemContratante(noites, presencas, faturas, [{ id: 'outra' }]).map(n => n.evento.id)).toEqual(['c'])
  const daquiEmDiante = eventosFaturaveis(noites, presencas, faturas, 'casa', { de: '2026-10-01', ate: '' })
  expect(daquiEmDiante).toEqual(expect.arrayContaining(faturaveis))
  // The array must match in length too, so this also proves that the unpriced Copa gets no line.
  expect(itensDaFatura([noite('a')], presencas)).toMatchObject([{ descricao: 'Vigilante', quantidade: 1 }])
  // The due date itself is still on time: the invoice of the 30th counts as aVencer on the 30th
  // and as vencido on the 31st.
  expect(totaisDasFaturas(faturas, faturaveis, '2026-10-30')).toMatchObject({ aVencer: 25_000, naoFaturado: 0 })
  expect(totaisDasFaturas(faturas, faturaveis, '2026-10-31')).toMatchObject({ vencido: 25_000, emAberto: 25_000 })
  const meioPaga = [{ ...emitida, valorPagoCentavos: 10_000 }] as FaturaDeEvento[]
  // On the 31st the invoice is overdue, so the R$ 100,00 already received is mentioned under
  // vencida and not under emitida.
  expect(textoDoRecebidoEmParte(meioPaga, '2026-10-31', 'vencida')).toMatch(/^já entraram R\$\s100,00$/)
  expect(textoDoRecebidoEmParte(meioPaga, '2026-10-31', 'emitida')).toBeUndefined()
  // Amounts are in cents: 105_000 is 1.050,00 and 100_101 is 1.001,01, which also tries the
  // singular "um centavo". Zero must still give a phrase.
  expect([120_000, 105_000, 0, 100_101].map(valorPorExtensoDaFatura)).toEqual([
    'mil duzentos reais',
    'mil e cinquenta reais',
    'zero reais',
    'mil e um reais e um centavo',
  ])
})

test('um recebimento a 49 centavos do total quita; um a 51 acima dele é recusado', () => {
  // Half of the 10_000 is already in, so the amounts below are judged by the sum: 4_951 makes
  // 9_951, 49 short, and settles; 4_900 makes 9_900, 100 short, and stays partial; 5_051 makes
  // 10_051, 51 over, and is refused.
  const aberta = { numero: '1', status: 'emitida', totalCentavos: 10_000, valorPagoCentavos: 5_000 } as FaturaDeEvento
  const receber = (valorCentavos: number) => receberDaFatura(aberta, { em: '2026-10-20', valorCentavos })
  expect(receber(4_951)).toMatchObject({ mudanca: { status: 'paga' } })
  expect(receber(4_900)).toMatchObject({ mudanca: { valorPagoCentavos: 9_900 } })
  expect(receber(5_051)).toHaveProperty('recusa')
  // NaN makes every comparison false, so a plain upper limit would let it through; it needs a
  // refusal of its own.
  expect(receber(Number.NaN)).toHaveProperty('recusa')
})

// The contract billing functions read the converted invoice, so the conversion has to carry
// status, payments and due date in a form that gives the same answers: 10_000 less 4_000 leaves
// 6_000, it is overdue from the day after, and nothing is owed once cancelled.
test('como fatura de contrato, vence e deve o mesmo', () => {
  const aberta = { status: 'emitida', totalCentavos: 10_000, dataVencimento: '2026-10-20' } as FaturaDeEvento
  const comParte = faturaDeEventoComoFatura({
    ...aberta,
    valorPagoCentavos: 4_000,
    ultimoRecebimentoEm: '2026-10-10',
  })
  expect(saldoEmAbertoDaFatura(comParte)).toBe(6_000)
  expect(['2026-10-20', '2026-10-21'].map(dia => faturaVencida(comParte, dia))).toEqual([false, true])
  expect(saldoEmAbertoDaFatura(faturaDeEventoComoFatura({ ...aberta, status: 'cancelada' }))).toBe(0)
})

test('a chave de reserva só serve à empresa para que foi digitada, e nunca a de outro CNPJ', () => {
  // This company has no key of its own, which is what brings the reserve key into play.
  const empresa = { id: 'e1', nome: 'Alfa', cnpj: '11222333000181', pixCidade: 'Rio' } as Parameters<
    typeof recebimentoDosEventos
  >[0]
  // pixEmpresaId is the company the reserve key was typed for. With e1 it matches and is used;
  // with e2 it is ignored and the origin becomes nenhuma.
  const de = (pixEmpresaId: string, pixChave = 'a@b.example') =>
    recebimentoDosEventos(empresa, [], { pixChave, pixEmpresaId })
  expect(de('e1')).toMatchObject({ origem: 'reserva', pix: { chave: 'a@b.example' } })
  expect(de('e2').origem).toBe('nenhuma')
  // Even with the right company id, a key that is itself a CNPJ must be the company's own. This
  // one differs, so the key is blanked and the reason is given in recusa.
  expect(de('e1', '45.723.174/0001-10')).toMatchObject({
    pix: { chave: '' },
    recusa: expect.stringContaining('OUTRO CNPJ'),
  })
})

test('a mesma noite não se cobra duas vezes, nem com dois cliques, e a fatura cancelada a devolve', async () => {
  await guardarNoite('n1')
  // The night is worth 50_000, so a seen total of 1 is refused, and so is a discount of 60_000 on
  // the next line. Neither attempt may use the night up, since it is issued right after.
  await expect(agir(pedido('chave-mentira', ['n1'], { totalVistoCentavos: 1 }))).rejects.toThrow('Os eventos mudaram')
  await expect(agir(pedido('chave-desconto', ['n1'], { descontoCentavos: 60_000 }))).rejects.toThrow('desconto passa')
  // Two different keys for one night, sent together. Either may win, so the outcomes are sorted
  // before comparing and the winner's key is worked out afterwards.
  const [uma, outra] = await Promise.allSettled([agir(pedido('chave-um', ['n1'])), agir(pedido('chave-dois', ['n1']))])
  expect([uma!.status, outra!.status].sort()).toEqual(['fulfilled', 'rejected'])
  const id = uma!.status === 'fulfilled' ? 'chave-um' : 'chave-dois'
  // Sending the winning key again answers as the first time did, although the night is now
  // invoiced: a repeat is not a second charge.
  expect(await agir(pedido(id, ['n1']))).toMatch(/^Fatura EV-\d{4}\/\d{4} emitida/)
  // The mark left by a signed night is also set when the invoice is issued by hand.
  expect(await banco.ler(`${RAIZ}/eventos/n1`)).toMatchObject({ faturamentoAuto: { gerada: true } })

  // Two guards are tried. The same chave twice counts once, giving 20_000 and not 40_000. A new
  // chave that still claims nothing had been received is refused, because the stored amount has
  // moved to 20_000 since.
  const baixa = { acao: 'receber' as const, faturaId: id, valorCentavos: 20_000, recebidoVistoCentavos: 0 }
  await agir({ ...baixa, chave: 'receber-1' })
  await agir({ ...baixa, chave: 'receber-1' })
  await expect(agir({ ...baixa, chave: 'receber-2' })).rejects.toThrow('acabou de receber outra baixa')
  expect(await fatura(id)).toMatchObject({ valorPagoCentavos: 20_000, status: 'emitida' })

  // The spy records calls and still runs the original, so real PDFs are made. It stays in place
  // until mockRestore, to cover the letter's two attachments and the PDF asked for on the public
  // page.
  const trabalhos = vi.spyOn(servidor.trabalhos, 'fazer')
  expect(await agir({ acao: 'mandar', chave: 'mandar-1', faturaId: id })).toContain('casa@clube.example')
  const carta = smtp.cartas.findLast(({ para }) => para.includes('casa@clube.example'))!
  expect(carta.anexos.map(({ tipo }) => tipo)).toEqual(['application/pdf', 'application/pdf'])
  // The letter leaves from the configured sender, but replies go to the issuing company's own
  // address.
  expect(carta).toMatchObject({ de: smtp.variaveis.EMAIL_REMETENTE, responderPara: 'eventos@alfa.example' })
  // Ninguém assinou esta noite.
  expect(carta.texto).toMatch(/em campo\.\s+Total: R\$\s500,00\nFalta pagar: R\$\s300,00\nVencimento: /)
  // The token is read from the letter itself, so the link being tested is the one the house would
  // receive.
  const [, token] = new RegExp(`/fatura-evento/alfa/${id}/(\\w+)`).exec(carta.texto)!
  const link = { orgId: 'alfa', faturaId: id, token: token!, acao: 'ver' as const }
  // Of 50_000, 20_000 is paid; the balance of 30_000 and the amount inside the Pix code have to
  // agree.
  expect(await publica(link)).toMatchObject({
    recebidoCentavos: 20_000,
    saldoCentavos: 30_000,
    pix: expect.stringContaining('300.00'),
  })
  expect(await publica({ ...link, acao: 'pdf' })).toMatchObject({ pdfBase64: expect.stringMatching(/^JVBERi/) })
  // Sem dizer de quem são, os PDFs de uma empresa faziam esperar os das outras.
  expect(trabalhos.mock.calls.map(([, , opcoes]) => opcoes?.ambiente)).toEqual(['alfa', 'alfa', 'alfa'])
  trabalhos.mockRestore()
  // One part of the link is wrong at a time, and all three answers carry the same code, so the
  // reply does not tell which part failed.
  for (const errado of [{ orgId: 'beta' }, { faturaId: 'outra' }, { token: `${token}x` }])
    await expect(publica({ ...link, ...errado })).rejects.toMatchObject({ code: 'not-found' })

  await agir({ acao: 'cancelar', faturaId: id })
  // Cancelling an invoice that had received money stamps pagoEm with today. The old link keeps
  // working, but shows nothing owed and no Pix.
  expect(await fatura(id)).toMatchObject({ status: 'cancelada', pagoEm: hoje() })
  expect(await publica(link)).toMatchObject({ status: 'cancelada', saldoCentavos: 0, pix: null })
  // The cancelled invoice has released the night, so a new key can charge it again.
  expect(await agir(pedido('chave-tres', ['n1']))).toContain('emitida')
  // Excluir é um direito à parte: quem só tem esse exclui, e não cancela.
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Financeiro}`
  await banco.atualizar(perfil, { permissoes: { acoes: { inserir: false, editar: false, excluir: true } } })
  await agir({ acao: 'excluir', faturaId: id })
  // With the right to delete but not to edit, a live invoice is refused for its status, while
  // cancelling is refused for lack of permission.
  await expect(agir({ acao: 'excluir', faturaId: 'chave-tres' })).rejects.toThrow('Só se exclui')
  await expect(agir({ acao: 'cancelar', faturaId: 'chave-tres' })).rejects.toMatchObject({ code: 'permission-denied' })
  // Gives the shared Financeiro user its ordinary rights back; the tests that follow use the same
  // page.
  await banco.atualizar(perfil, { permissoes: {} })
})

test('o check-in que chega depois da fatura fica por cobrar à vista, até as somas se acertarem', async () => {
  // Just Copa is priced here, so of the three stored people bia alone counts and the night starts
  // at 30_000.
  const vagas = [{ funcao: 'Copa', quantidade: 2, cobradoCentavos: 30_000 }] as Evento['vagas']
  await guardarNoite('tarde', { vagas })
  await agir(pedido('chave-cedo', ['tarde'], { totalVistoCentavos: 30_000 }))
  const emitida = (await fatura('chave-cedo'))!
  // The in-memory event must carry the same vagas as the stored one, or the sum in the alert would
  // not match the invoice.
  const evento = noite('tarde', { vagas })
  // Reads the presences anew on each call, so a check-in stored between two calls changes the sum.
  // The non-breaking space in formatted money is replaced to allow comparison with ordinary text.
  const alerta = async (...faturas: FaturaDeEvento[]) => {
    const presencas = await banco.buscar<PresencaDeEvento>(`${RAIZ}/eventos_presencas`, {
      filtros: [['eventoId', '==', 'tarde']],
    })
    const numeros = numerosDoEvento(evento, presencas)
    const foraDaFatura = noitesForaDaFatura([evento], () => numeros, faturas)
    const contexto = { hoje: hoje(), agora: Date.now(), pessoas: new Map(), foraDaFatura }
    return alertasDoEvento(evento, numeros, contexto)
      .find(({ chave, grave }) => grave && chave.includes('fora-da-fatura'))
      ?.texto.replaceAll('\u00a0', ' ')
  }
  expect(await alerta(emitida)).toBeUndefined()
  // A second Copa raises the night from 30_000 to 60_000 while the invoice stays at 30_000.
  const { id, ...leo } = presente('tarde', 'leo', 'Copa')
  await banco.gravar(`${RAIZ}/eventos_presencas/${id}`, leo)
  const cobra = `Clube: A fatura ${emitida.numero} cobra R$ 300,00, e a noite soma R$ 600,00.`
  expect(await alerta(emitida)).toBe(
    `${cobra} Cancele-a e emita outra, ou ponha a diferença como acréscimo na próxima.`,
  )
  // Once the invoice is paid, the advice to cancel it disappears and the surcharge is the one way
  // left.
  expect(await alerta({ ...emitida, status: 'paga' })).toBe(`${cobra} Ponha a diferença como acréscimo na próxima.`)
  // An invoice for another night whose surcharge equals the missing 30_000 silences the alert,
  // though it never names this night.
  const proxima = { ...emitida, id: 'x', numero: 'EV-9999/0001', eventoIds: ['outra'], acrescimoCentavos: 30_000 }
  expect(await alerta(emitida, proxima)).toBeUndefined()
  expect(await alerta({ ...emitida, status: 'cancelada' })).toBeUndefined()
})

test('o acréscimo que junta as diferenças de várias noites acerta-as todas, e o que se souber depois ainda se diz', () => {
  const noites = ['a', 'b', 'c', 'd'].map(id => noite(id))
  // What each night is worth beyond the 50_000 charged for it. The first three add up to 28_000 -
  // 10_000 + 30_000 = 48_000, the surcharge of the next invoice, so a, b and c are settled
  // together and d, with 7_000, remains.
  const falta: Record<string, number> = { a: 28_000, b: -10_000, c: 30_000, d: 7_000 }
  const cobrada = { clienteId: 'casa', status: 'paga', acrescimoCentavos: 0, descontoCentavos: 0 } as const
  const itens = noites.map(({ id }) => ({ eventoId: id, totalCentavos: 50_000 }))
  const primeira = { ...cobrada, numero: 'EV-2026/0001', eventoIds: ['a', 'b', 'c', 'd'], itens }
  const seguinte = { ...cobrada, numero: 'EV-2026/0002', eventoIds: ['x'], itens: [], acrescimoCentavos: 48_000 }
  const fora = (...faturas: object[]) => [
    ...noitesForaDaFatura(noites, ({ id }) => ({ receita: 50_000 + falta[id]! }), faturas as FaturaDeEvento[]).keys(),
  ]
  expect(fora(primeira)).toEqual(['a', 'b', 'c', 'd'])
  expect(fora(primeira, seguinte)).toEqual(['d'])
  // A surcharge that matches no sum of differences settles nothing.
  expect(fora(primeira, { ...seguinte, acrescimoCentavos: 1 })).toEqual(['a', 'b', 'c', 'd'])

  // O desconto do que a casa já pagou pela mesma noite não acerta outra.
  const paraMenos = (...faturas: object[]) =>
    noitesForaDaFatura(noites.slice(0, 1), () => ({ receita: 30_000 }), faturas as FaturaDeEvento[]).get('a')
  // Both invoices below cover night x and carry the same 20_000 discount. Alone, refeita can be
  // read as the refund for night a. Next to a cancelled invoice on which x had already paid
  // 20_000, that discount is explained by x, and a is still to be settled.
  const daNoiteX = { ...cobrada, eventoIds: ['x'], itens: [], descontoCentavos: 20_000 }
  const refeita = { ...daNoiteX, numero: 'EV-2026/0003' }
  const cancelada = { ...daNoiteX, numero: 'EV-2026/0002', status: 'cancelada', valorPagoCentavos: 20_000 }
  expect(paraMenos(primeira, refeita)).toBeUndefined()
  expect(paraMenos(primeira, cancelada, refeita)).toMatch(/ponha a diferença como desconto na próxima\.$/i)

  // Uma delas muda depois de acertada: quem acerta o resto não cobra outra vez o que já foi.
  const frases = (faturas: object[]) =>
    noitesForaDaFatura(noites.slice(0, 1), () => ({ receita: 80_000 }), faturas as FaturaDeEvento[]).get('a')
  // A surcharge of 28_000 does not equal the missing 30_000, so the night stays on the list, but
  // the text mentions it. Without that hint someone could charge the full 30_000 and collect
  // 28_000 twice.
  const mudou = frases([primeira, { ...seguinte, acrescimoCentavos: 28_000 }])?.replaceAll('\u00a0', ' ')
  expect(mudou).toContain('Já vai um acréscimo de R$ 280,00 na EV-2026/0002: se foi por isto, ponha só o que falta.')
  expect(frases([primeira])).not.toContain('Já vai')
})

test('a assinatura da casa emite a fatura uma vez, ainda que quem a registra não veja valores', async () => {
  const { faturarAssinado, agir: semValores } = como(operacao)
  await guardarNoite('n2', {
    assinaturaLocal: { nome: 'Rita', em: '2026-10-21T09:00:00Z' } as Evento['assinaturaLocal'],
  })
  // Two requests at once must end in one invoice: neither fails, and both come back with the same
  // number.
  const [uma, outra] = await Promise.all([faturarAssinado({ eventoId: 'n2' }), faturarAssinado({ eventoId: 'n2' })])
  expect(uma).toMatchObject({ gerada: true, emissor: { nome: 'Alfa Eventos' } })
  expect(outra.numero).toBe(uma.numero)
  // A carta é uma só: o outro pedido pode encontrá-la a caminho.
  expect([uma, outra].some(({ email }) => email?.enviado)).toBe(true)
  // The same user may trigger the invoice of a signed night, yet is refused when issuing one by
  // hand.
  await expect(semValores(pedido('chave-proibida', ['n2']))).rejects.toMatchObject({ code: 'permission-denied' })

  // This time the night is stored unsigned and the signature is merged in afterwards. Nobody calls
  // faturarAssinado, so the invoice has to come from the server reacting to that write, and the
  // test waits for it.
  await guardarNoite('n3')
  const em = '2026-10-22T09:00:00.000Z'
  await banco.mesclar(`${RAIZ}/eventos/n3`, { assinaturaLocal: { nome: 'Rita', em }, assinaturaTokenUsadoEm: em })
  await expect.poll(() => banco.ler(`${RAIZ}/eventos/n3`)).toMatchObject({ faturamentoAuto: { gerada: true } })
})

test('a fatura que sai de uma assinatura vence como a última da casa, ou no prazo que se propõe a quem emite', async () => {
  // A client with no earlier invoice, so the first signed night has no previous term to follow.
  await banco.gravar(`${RAIZ}/eventos_clientes/nova`, { nome: 'Bar Novo', contatos: [] })
  // Stores a signed night, has Operacional invoice it, and finds the invoice by number, since a
  // signed night's invoice has no chave chosen by the test.
  const assinada = async (id: string) => {
    await guardarNoite(id, {
      clienteId: 'nova',
      assinaturaLocal: { nome: 'Rita', em: '2026-10-21T09:00:00Z' } as Evento['assinaturaLocal'],
    })
    const { numero } = await como(operacao).faturarAssinado({ eventoId: id })
    return (await banco.buscar<FaturaDeEvento>(`${RAIZ}/eventos_faturas`, { filtros: [['numero', '==', numero]] }))[0]!
  }
  const emDias = (dias: number) => somarDias(hoje(), dias)
  // With no history the term is 10 days.
  expect(await assinada('p1')).toMatchObject({ dataVencimento: emDias(10), status: 'emitida' })

  await guardarNoite('p2', { clienteId: 'nova' })
  const faturaId = 'fatura-a-mao'
  await agir(pedido(faturaId, ['p2'], { clienteId: 'nova', diasDeVencimento: 21 }))
  const baixa = { acao: 'receber' as const, chave: 'parte-da-nova', faturaId, valorCentavos: 1_000 }
  // The partial payment moves the due date of the remainder to 60 days. The next signed invoice
  // must still follow the 21 days agreed at issue, not this postponement.
  await agir({ ...baixa, recebidoVistoCentavos: 0, restoVenceEm: emDias(60) })
  expect(await assinada('p3')).toMatchObject({ dataVencimento: emDias(21) })

  // Quem quis o mesmo dia fica com ele; cancelada, não diz o prazo de mais nenhuma.
  await guardarNoite('p4', { clienteId: 'nova' })
  // Zero days is a real choice: it must give today and not be taken for a missing value. After its
  // cancellation the term falls back to the 21 days of the invoices still standing.
  const noMesmoDia = pedido('fatura-no-mesmo-dia', ['p4'], { clienteId: 'nova', diasDeVencimento: 0 })
  await agir(noMesmoDia)
  expect(await fatura('fatura-no-mesmo-dia')).toMatchObject({ dataVencimento: hoje() })
  await agir({ acao: 'cancelar', faturaId: 'fatura-no-mesmo-dia' })
  expect(await assinada('p5')).toMatchObject({ dataVencimento: emDias(21) })
})

test('a casa que assina de novo não paga outra vez o que já tinha pago pela fatura cancelada', async () => {
  // Signing again is a merge with a new time in em, followed by the same call. The second signing
  // therefore runs the same path as the first, with the cancelled invoice as the one difference.
  const assinar = async (em: string) => {
    await banco.mesclar(`${RAIZ}/eventos/n11`, { assinaturaLocal: { nome: 'Rita', em } })
    const { numero } = await como(operacao).faturarAssinado({ eventoId: 'n11' })
    return (await banco.buscar<FaturaDeEvento>(`${RAIZ}/eventos_faturas`, { filtros: [['numero', '==', numero]] }))[0]!
  }
  await guardarNoite('n11')
  const { id: faturaId, numero, totalCentavos } = await assinar('2026-10-21T09:00:00Z')
  expect(totalCentavos).toBe(50_000)
  // Of 50_000, 20_000 is received before cancelling. The new invoice keeps the full night, takes
  // the 20_000 off as a discount, asks for 30_000 and names the old number in its note.
  await agir({ acao: 'receber', chave: 'antes-de-refazer', faturaId, valorCentavos: 20_000, recebidoVistoCentavos: 0 })
  await agir({ acao: 'cancelar', faturaId })
  expect(await assinar('2026-10-22T09:00:00Z')).toMatchObject({
    descontoCentavos: 20_000,
    totalCentavos: 30_000,
    observacao: expect.stringContaining(`já pagos pela fatura cancelada ${numero}.`),
  })
})

test('duas pessoas cobram cada uma sua noite da mesma fatura cancelada: o que a casa pagou desconta-se uma vez', async () => {
  for (const id of ['d1', 'd2']) await guardarNoite(id)
  const faturaId = 'fatura-das-duas'
  await agir(pedido(faturaId, ['d1', 'd2'], { totalVistoCentavos: 100_000 }))
  await agir({ acao: 'receber', chave: 'baixa-das-duas', faturaId, valorCentavos: 20_000, recebidoVistoCentavos: 0 })
  await agir({ acao: 'cancelar', faturaId })
  // Each request takes the same 20_000 off its own 50_000 night and states, in
  // jaPagoVistoCentavos, that it saw that money as available.
  const comDesconto = { descontoCentavos: 20_000, totalVistoCentavos: 30_000, jaPagoVistoCentavos: 20_000 }
  // Sent together, both saw the 20_000 unused, but one has to fail: granting both would take
  // 40_000 off for 20_000 received.
  const feitas = await Promise.allSettled(['d1', 'd2'].map(id => agir(pedido(`fatura-de-${id}`, [id], comDesconto))))
  expect(feitas.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  expect(feitas.find(um => um.status === 'rejected')?.reason.message).toContain('não há mais nada a descontar')

  // O dinheiro que não entrou já se descontou: quem exclui a cancelada refaz antes a que o desconta.
  const excluir = () => agir({ acao: 'excluir', faturaId })
  await expect(excluir()).rejects.toThrow('desconta o que esta recebeu')
  // allSettled keeps the order of its input, so the position of the fulfilled result tells which
  // night got the discount.
  const comODesconto = ['d1', 'd2'][feitas.findIndex(um => um.status === 'fulfilled')]
  // Once the invoice using the discount is cancelled, nothing depends on the older one and it can
  // be deleted.
  await agir({ acao: 'cancelar', faturaId: `fatura-de-${comODesconto}` })
  expect(await excluir()).toContain('excluída')
})

test('a casa contesta metade: o desconto quita a fatura, e os livros ficam com a noite inteira e o desconto no dia em que se deu', async () => {
  await guardarNoite('n12')
  await agir(pedido('chave-contesta', ['n12']))
  const baixa = { acao: 'receber' as const, faturaId: 'chave-contesta', em: '2026-11-06' }
  await agir({ ...baixa, chave: 'metade-1', valorCentavos: 25_000, recebidoVistoCentavos: 0 })
  // A settlement with no money at all: 25_000 was received in November and the other 25_000 is
  // forgiven on 3 December. What was already in has to be stated here as well.
  const desconto = { valorCentavos: 0, descontoCentavos: 25_000, em: '2026-12-03', recebidoVistoCentavos: 25_000 }
  // One real more than the balance: 25_000 + 25_100 = 50_100, so payment and discount are checked
  // as one sum against the total.
  const demais = { ...desconto, descontoCentavos: 25_100 }
  await expect(agir({ ...baixa, ...demais, chave: 'metade-2' })).rejects.toThrow('passa do total')
  expect((await agir({ ...baixa, ...desconto, chave: 'metade-3' })).replaceAll('\u00a0', ' ')).toMatch(
    /QUITADA — R\$ 250,00 recebidos, com R\$ 250,00 de desconto\.$/,
  )
  // In the books the value stays at the full 50_000, and the discount is a separate entry dated by
  // the day it was given, not by the day of the November payment.
  const quitada = faturaDeEventoComoFatura((await fatura('chave-contesta'))!)
  expect(quitada).toMatchObject({ status: 'Paga', valorCentavos: 50_000, dataPagamento: '2026-12-03' })
  expect(descontoConcedido(quitada)).toEqual({ dia: '2026-12-03', mes: '2026-12', centavos: 25_000 })

  const motivo = 'a casa vai pagar tudo'
  // The amount seen is 50_000 and not 25_000, because the discount counts in the settled total
  // along with the money. Undoing removes both, so the whole balance returns and no discount is
  // left.
  await agir({ acao: 'desfazer-baixa', faturaId: 'chave-contesta', motivo, recebidoVistoCentavos: 50_000 })
  const aberta = faturaDeEventoComoFatura((await fatura('chave-contesta'))!)
  expect([saldoEmAbertoDaFatura(aberta), descontoConcedido(aberta)]).toEqual([50_000, null])
})

test('cancelada e assinada de novo pelo que a casa já pagou, a noite não volta à fila de cobrança', async () => {
  const { faturarAssinado } = como(operacao)
  // Asks the server for the charging queue again each time, as Financeiro, and looks for this
  // night alone because other tests leave nights there too.
  const naFila = async () => {
    const { pendentes } = await aFaturar({ desde: '2026-10-01', empresaId: null })
    return pendentes.some(({ id }) => id === 'n13')
  }
  await guardarNoite('n13')
  await agir(pedido('chave-refeita', ['n13']))
  const { numero } = (await fatura('chave-refeita'))!
  const baixa = { acao: 'receber' as const, chave: 'so-a-metade', valorCentavos: 25_000, recebidoVistoCentavos: 0 }
  await agir({ ...baixa, faturaId: 'chave-refeita' })
  const cancelar = { acao: 'cancelar', faturaId: 'chave-refeita' } as const
  // A cancellation that states an outdated received amount is refused. The call after it leaves
  // the amount out and goes through.
  await expect(agir({ ...cancelar, recebidoVistoCentavos: 0 })).rejects.toThrow('outra baixa')
  await agir(cancelar)
  expect(await naFila()).toBe(true)

  // Removing rui brings the night down to 25_000, exactly what was paid on the cancelled invoice,
  // so signing again finds nothing to charge. This must happen before the signature is stored and
  // invoiced.
  await banco.apagar(`${RAIZ}/eventos_presencas/n13__rui`)
  await banco.mesclar(`${RAIZ}/eventos/n13`, { assinaturaLocal: { nome: 'Rita', em: '2026-10-23T09:00:00Z' } })
  const resposta = await faturarAssinado({ eventoId: 'n13' })
  // Having nothing to charge is a good outcome, so erro is false although no invoice was issued.
  expect(mensagemDoFaturamentoAssinado(resposta)).toEqual({
    texto: expect.stringContaining(`já pagos pela fatura cancelada ${numero}. Não há mais nada a cobrar.`),
    erro: false,
  })
  expect(await naFila()).toBe(false)
  const faturas = await banco.buscar<FaturaDeEvento>(`${RAIZ}/eventos_faturas`)
  const daNoite = (presencas: PresencaDeEvento[]) =>
    eventosFaturaveis([noite('n13')], presencas, faturas, 'casa', { de: '', ate: '' })[0]
  // The in-memory calculation has to agree with the server's queue: with ana alone the night is
  // covered by the cancelled invoice, and its number is the one shown.
  expect(daNoite([presente('n13', 'ana')])).toMatchObject({ jaFaturado: true, faturaNumero: numero })
  // Chegou outra presença: a diferença cobra-se.
  expect(daNoite([presente('n13', 'ana'), presente('n13', 'rui')])).toMatchObject({ jaFaturado: false })
})

test('o que a casa pagou a mais pela fatura cancelada diz-se; e o que pagou por várias noites não passa pela fatura de uma', async () => {
  const { faturarAssinado } = como(operacao)
  // Leaves a cancelled invoice with money on it. The seen total grows with the nights, 50_000 for
  // one and 100_000 for two, or the issue would be refused.
  const pagarECancelar = async (faturaId: string, eventoIds: string[], valorCentavos: number) => {
    await agir(pedido(faturaId, eventoIds, { totalVistoCentavos: 50_000 * eventoIds.length }))
    await agir({ acao: 'receber', chave: `${faturaId}-baixa`, faturaId, valorCentavos, recebidoVistoCentavos: 0 })
    await agir({ acao: 'cancelar', faturaId })
  }
  const assinar = async (eventoId: string) => {
    await banco.mesclar(`${RAIZ}/eventos/${eventoId}`, {
      assinaturaLocal: { nome: 'Rita', em: '2026-10-23T09:00:00Z' },
    })
    return mensagemDoFaturamentoAssinado(await faturarAssinado({ eventoId })).texto.replaceAll('\u00a0', ' ')
  }
  await guardarNoite('s1')
  await pagarECancelar('fatura-com-sobra', ['s1'], 40_000)
  // The night falls to 25_000 with 40_000 already paid, which leaves the 150,00 that the message
  // must report.
  await banco.apagar(`${RAIZ}/eventos_presencas/s1__rui`)
  expect(await assinar('s1')).toContain('nada a cobrar. ATENÇÃO: A casa pagou R$ 150,00 a mais')

  for (const id of ['s2', 's3']) await guardarNoite(id)
  // The 70_000 paid covers s2 at 50_000 and leaves 20_000, but s3 is still waiting to be charged.
  // Signing s2 alone is therefore refused, so that the remainder is not lost from sight.
  await pagarECancelar('fatura-de-duas', ['s2', 's3'], 70_000)
  expect(await assinar('s2')).toContain('NÃO foi emitida: a casa já pagou mais do que esta noite vale')
  // Com a outra reaberta, ainda não se sabe se há sobra.
  await banco.mesclar(`${RAIZ}/eventos/s3`, { status: 'Confirmado', encerradoEm: null })
  expect(await assinar('s2')).toMatch(/nada a cobrar\.$/)
  // The exact comparison also shows that no reason remains on the night after the second signing.
  expect((await banco.ler<Evento>(`${RAIZ}/eventos/s2`))?.faturamentoAuto).toEqual({ gerada: false })
})

test('o que um contratante pagou pela noite não quita o que passou a responder por ela', async () => {
  const { faturarAssinado } = como(operacao)
  await guardarNoite('s4')
  await banco.gravar(`${RAIZ}/eventos_clientes/nova`, { nome: 'Clube Verde', contatos: [] })
  // The night is charged to casa, which pays 40_000, and then to nova, which pays 10_000; both
  // invoices are cancelled. It ends in the hands of nova because that is the last turn of the
  // loop.
  for (const [clienteId, valorCentavos] of [
    ['casa', 40_000],
    ['nova', 10_000],
  ] as const) {
    await banco.mesclar(`${RAIZ}/eventos/s4`, { clienteId })
    const faturaId = `fatura-da-${clienteId}`
    await agir(pedido(faturaId, ['s4'], { clienteId }))
    await agir({ acao: 'receber', chave: `${faturaId}-baixa`, faturaId, valorCentavos, recebidoVistoCentavos: 0 })
    await agir({ acao: 'cancelar', faturaId })
  }
  // At 25_000 the night would be covered if casa's 40_000 counted. Nova has paid just 10_000, so
  // an invoice is still due.
  await banco.apagar(`${RAIZ}/eventos_presencas/s4__rui`)
  await banco.mesclar(`${RAIZ}/eventos/s4`, { assinaturaLocal: { nome: 'Rita', em: '2026-10-23T09:00:00Z' } })
  expect(await faturarAssinado({ eventoId: 's4' })).toMatchObject({ gerada: true })
})

test('a noite da fatura paga e cancelada que passou a outro contratante já não conta no que o primeiro deve', async () => {
  const { faturarAssinado } = como(operacao)
  for (const id of ['s5', 's6']) await guardarNoite(id)
  const faturaId = 'fatura-de-dois'
  await agir(pedido(faturaId, ['s5', 's6'], { totalVistoCentavos: 100_000 }))
  // Of the 100_000 for two nights, 70_000 comes in: enough for one night at 50_000, not for both.
  await agir({ acao: 'receber', chave: 'baixa-de-dois', faturaId, valorCentavos: 70_000, recebidoVistoCentavos: 0 })
  await agir({ acao: 'cancelar', faturaId })
  await banco.gravar(`${RAIZ}/eventos_clientes/nova`, { nome: 'Clube Verde', contatos: [] })
  // With s6 moved to nova, casa answers for s5 alone. Its 70_000 covers that night, so s5 leaves
  // the queue, while s6 waits to be charged to nova.
  await banco.mesclar(`${RAIZ}/eventos/s6`, { clienteId: 'nova' })
  const naFila = async () =>
    (await aFaturar({ desde: '2026-10-01', empresaId: null })).pendentes
      .map(({ id }) => id)
      .filter(id => ['s5', 's6'].includes(id))
  expect(await naFila()).toEqual(['s6'])
  const faturas = await banco.buscar<FaturaDeEvento>(`${RAIZ}/eventos_faturas`)
  const noites = [noite('s5'), noite('s6', { clienteId: 'nova' })]
  const presencas = noites.flatMap(({ id }) => [presente(id, 'ana'), presente(id, 'rui'), presente(id, 'bia', 'Copa')])
  // The same answer is expected from the in-memory calculation: one night for casa, already
  // covered.
  const daCasa = eventosFaturaveis(noites, presencas, faturas, 'casa', { de: '', ate: '' })
  expect(daCasa).toMatchObject([{ jaFaturado: true }])

  // O desconto que se deu ao outro não sai do que este pagou.
  const comDesconto = { clienteId: 'nova', descontoCentavos: 10_000, totalVistoCentavos: 40_000 }
  await agir(pedido('fatura-da-outra', ['s6'], comDesconto))
  await banco.mesclar(`${RAIZ}/eventos/s5`, { assinaturaLocal: { nome: 'Rita', em: '2026-10-23T09:00:00Z' } })
  // The surplus is 70_000 - 50_000 = 20_000. If nova's 10_000 discount were drawn from casa's
  // money, the message would say 100,00 instead.
  const { texto } = mensagemDoFaturamentoAssinado(await faturarAssinado({ eventoId: 's5' }))
  expect(texto.replaceAll('\u00a0', ' ')).toContain('nada a cobrar. ATENÇÃO: A casa pagou R$ 200,00 a mais')
})

test('a chave própria que não dá para usar diz-se, ainda que só lhe falte a cidade', () => {
  const empresa = { id: 'e1', nome: 'Alfa', chavePix: 'a@b.example' } as Parameters<typeof recebimentoDosEventos>[0]
  // Builds the company with a key but no city, and lets a case fill in or replace fields. No
  // reserve key is given, so the answer depends on the company's own data.
  const semPix = (mais: object) => porQueSaiSemPix(recebimentoDosEventos({ ...empresa!, ...mais }, [], null))
  expect(semPix({})).toBe('Falta a cidade do recebedor.')
  expect([semPix({ pixCidade: 'Rio' }), semPix({ chavePix: '' })]).toEqual([null, null])
})

test('num mês fechado: a fatura conta no seguinte, e o que ainda o muda di-lo; antes de fechar, pergunta-se pelas noites', async () => {
  // Reads the three lists for September in a fixed order: nights still open, closed nights without
  // an invoice, and people without a daily rate.
  const porAcertar = async () => {
    const { abertas, semFatura, semDiaria } = await lerNoitesPorAcertar(banco, 'alfa', {
      de: '2026-09',
      ate: '2026-09',
    })
    return [abertas, semFatura, semDiaria]
  }
  const deSetembro = { data: '2026-09-12', localNome: 'Bar' }
  // The id s1 was used by an earlier test; storing it again gives it the September date and its
  // three people back.
  await guardarNoite('s1', deSetembro)
  await guardarNoite('s2', { ...deSetembro, data: '2026-09-19', status: 'Planejado', encerradoEm: null })
  // Three states of a daily rate: ana has one, rui has none, and bia has none but carries a
  // correction mark. The expected list holds rui alone, so the mark counts as settled.
  for (const [quem, mais] of Object.entries({
    ana: { diariaCentavos: 15_000 },
    rui: {},
    bia: { diariaCorrigidaEm: 'x' },
  }))
    await banco.mesclar(`${RAIZ}/eventos_presencas/s1__${quem}`, { ...deSetembro, ...mais })
  expect(await porAcertar()).toEqual([['Bar, 19/09/2026'], ['Bar, 12/09/2026'], ['rui (Bar, 12/09/2026)']])

  // September is now closed. The night took place in it, but the invoice goes to the next month,
  // so the 50_000 appears under 2026-10 and the closed figures do not move.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '2026-09' })
  await agir(pedido('chave-atrasada', ['s1']))
  const emitida = (await fatura('chave-atrasada'))!
  expect([emitida.competencia, faturadoPorMes([emitida])]).toEqual(['2026-10', { '2026-10': 50_000 }])
  expect(await porAcertar()).toEqual([['Bar, 19/09/2026'], [], ['rui (Bar, 12/09/2026)']])
  const corrigir = noServidor<typeof import('../pagar/servidor/acaoDasDiarias.funcao')>('acaoDasDiarias', {
    nuvem: financeiro.nuvem,
  })
  // Correcting a rate in a closed month is allowed, but the reply has to say what it does to that
  // month: rui goes from nothing to 10_000, so the cost rises by R$ 100,00.
  const correcao = { acao: 'corrigir' as const, presencaId: 's1__rui', diariaCentavos: 10_000, motivo: 'faltava' }
  expect((await corrigir(correcao)).replaceAll('\u00a0', ' ')).toContain(
    '09/2026 já fechou: o custo dele aumenta R$ 100,00.',
  )
  const cancelar = { acao: 'cancelar' as const, faturaId: 'chave-atrasada' }
  // Closing October as well puts the invoice's own month behind the line, so cancelling it must
  // announce the R$ 500,00 of revenue that month loses.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '2026-10' })
  expect((await agir(cancelar)).replaceAll('\u00a0', ' ')).toContain(
    '10/2026 já fechou: a receita dele diminui R$ 500,00.',
  )
  // Reopens the months; otherwise later tests would have their invoices moved to another month.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: null })
})

test('sem empresa escolhida, a fatura da casa que assina sai pela única ativa; havendo duas, a noite diz por que não saiu', async () => {
  const assinar = async (id: string) => {
    await guardarNoite(id)
    const em = '2026-10-23T09:00:00.000Z'
    await banco.mesclar(`${RAIZ}/eventos/${id}`, { assinaturaLocal: { nome: 'Rita', em }, assinaturaTokenUsadoEm: em })
    // Waits for the server's reactions to finish before reading. A poll for success would not do,
    // because one of the cases is expected to end without an invoice.
    await servidor.gatilhos.esperar()
    return (await banco.ler<Evento>(`${RAIZ}/eventos/${id}`))?.faturamentoAuto
  }
  await banco.mesclar(`${RAIZ}/config/eventos`, { empresaEmissoraId: '' })
  // With e2 inactive, e1 is the one possible issuer and is taken without being chosen. Activating
  // e2 makes it ambiguous, and the server records the reason on the night instead of picking one.
  await banco.gravar(`${RAIZ}/empresas/e2`, { nome: 'Beta Eventos', ativo: false })
  expect(await assinar('n6')).toMatchObject({ gerada: true })
  await banco.mesclar(`${RAIZ}/empresas/e2`, { ativo: true })
  const motivo = 'Escolha a empresa que emite as faturas dos eventos, em "Dados de cobrança".'
  expect(await assinar('n7')).toEqual({ gerada: false, motivo })
  // Issuing by hand with a named company resolves it, and the night's mark changes from the
  // failure to the new number.
  await agir(pedido('chave-motivo', ['n7'], { empresaId: 'e1' }))
  expect(await banco.ler(`${RAIZ}/eventos/n7`)).toMatchObject({
    faturamentoAuto: { gerada: true, numero: expect.any(String) },
  })
  // Puts the chosen issuer back. Company e2 stays active and is used again further down.
  await banco.mesclar(`${RAIZ}/config/eventos`, { empresaEmissoraId: 'e1' })
})

test('a casa não é cobrada por mais do que assinou, e a noite cobrada não se apaga', async () => {
  await guardarNoite('n5', {
    assinaturaLocal: { nome: 'Rita', em: '2026-10-21T09:00:00Z' } as Evento['assinaturaLocal'],
  })
  // Rewrites the total the house agreed to when signing, held next to the prices. At 25_000
  // against a night of 50_000 the issue is refused; at 50_000 it passes.
  const assinar = (totalGeralCentavos: number) =>
    banco.mesclar(`${RAIZ}/eventos_valores/n5`, {
      assinaturaResumo: { porFuncao: [], totalGeralCentavos, totalPessoas: 1 },
    })
  await assinar(25_000)
  await expect(agir(pedido('chave-assinado', ['n5']))).rejects.toThrow(/assinou R\$\s250,00/)
  await assinar(50_000)
  await agir(pedido('chave-assinado', ['n5']))
  const excluir = noServidor('acaoDoEvento', { nuvem: operacao.nuvem }) as unknown as (
    pedido: object,
  ) => Promise<string>
  // An invoiced night cannot be deleted, since the invoice would point to an event that is gone.
  await expect(excluir({ eventoId: 'n5', pedido: { acao: 'excluir' } })).rejects.toThrow('já tem FATURA')
})

test('a baixa guarda o dia e a conta em que o dinheiro entrou; a que o extrato confirmou não se cancela', async () => {
  await guardarNoite('n8')
  await agir(pedido('chave-baixa', ['n8']))
  // Recebida em parte quando ainda não se guardava cada recebimento.
  const antiga = { valorPagoCentavos: 20_000, ultimoRecebimentoEm: '2026-11-10' }
  await banco.mesclar(`${RAIZ}/eventos_faturas/chave-baixa`, antiga)
  await banco.gravar(`${RAIZ}/contas_financeiras/cc`, { apelido: 'Conta', empresaId: 'e1' })
  await banco.gravar(`${RAIZ}/contas_financeiras/outra`, { apelido: 'Outra', empresaId: 'e2' })
  const baixa = {
    acao: 'receber' as const,
    faturaId: 'chave-baixa',
    valorCentavos: 10_000,
    recebidoVistoCentavos: 20_000,
  }
  // The base for three attempts. One is refused for a date in the future, one for an account
  // belonging to e2 while the invoice is from e1, and the third is accepted.
  const deSexta = { ...baixa, em: '2026-11-06', contaBancariaId: 'cc' }
  await expect(agir({ ...deSexta, chave: 'baixa-futura', em: '2099-01-01' })).rejects.toThrow('futur')
  await expect(agir({ ...deSexta, chave: 'baixa-alheia', contaBancariaId: 'outra' })).rejects.toThrow('Entendi')
  await agir({ ...deSexta, chave: 'baixa-certa' })
  // The old total becomes the first entry of the list, so the entries still add up to 30_000. The
  // payment entered now is dated 6 November, earlier than the one on record, so the last payment
  // date stays at the 10th.
  expect(await fatura('chave-baixa')).toMatchObject({
    status: 'emitida',
    valorPagoCentavos: 30_000,
    ultimoRecebimentoEm: '2026-11-10',
    recebimentos: [
      { em: '2026-11-10', valorCentavos: 20_000 },
      { em: '2026-11-06', valorCentavos: 10_000, contaBancariaId: 'cc' },
    ],
  })
  // A match with the bank statement locks the invoice: neither cancelling nor undoing the payment
  // passes until it is removed.
  await banco.mesclar(`${RAIZ}/eventos_faturas/chave-baixa`, {
    conciliacao: { fitid: 'x', em: '2026-11-06', memo: '' },
  })
  const preso = 'Desfaça antes a conciliação com o extrato de 06/11/2026.'
  await expect(agir({ acao: 'cancelar', faturaId: 'chave-baixa' })).rejects.toThrow(preso)
  const desfazer = {
    acao: 'desfazer-baixa' as const,
    faturaId: 'chave-baixa',
    motivo: 'era de outra casa',
    recebidoVistoCentavos: 30_000,
  }
  await expect(agir(desfazer)).rejects.toThrow(preso)
  await banco.mesclar(`${RAIZ}/eventos_faturas/chave-baixa`, { conciliacao: null })

  // Lançada por engano, sai inteira, e os livros com ela.
  await agir({ ...baixa, chave: 'baixa-do-resto', valorCentavos: 20_000, recebidoVistoCentavos: 30_000 })
  await expect(agir(desfazer)).rejects.toThrow('mudou desde que a lista se abriu')
  expect(await agir({ ...desfazer, recebidoVistoCentavos: 50_000 })).toBe(
    'Baixa desfeita — a fatura voltou para "em aberto".',
  )
  const aberta = (await fatura('chave-baixa'))!
  // Undoing does not erase the trace: the 50_000 and the reason move to estornos, while the books
  // see no payments and the full balance again.
  expect(aberta).toMatchObject({
    status: 'emitida',
    estornos: [{ motivo: 'era de outra casa', valorPagoCentavos: 50_000 }],
  })
  expect(faturaDeEventoComoFatura(aberta)).toMatchObject({ status: 'Emitida', recebimentos: [], dataPagamento: null })
  expect(saldoEmAbertoDaFatura(faturaDeEventoComoFatura(aberta))).toBe(50_000)
  await expect(agir({ ...desfazer, recebidoVistoCentavos: 0 })).rejects.toThrow('não tem baixa a desfazer')
})

test('uma fatura cancelada não diz como pagá-la, e quem só cuida de outra casa não mexe nela', async () => {
  await guardarNoite('n4')
  await agir(pedido('chave-limite', ['n4']))
  const emitida = (await fatura('chave-limite'))!
  // Builds the printed sheets twice from one invoice, changing the status alone, so any difference
  // in the text comes from it. Turning them into a single JSON line lets the pattern below search
  // everything at once.
  const papelDa = (status: FaturaDeEvento['status']) =>
    JSON.stringify(
      folhasDaFatura({
        fatura: { ...emitida, status },
        comoPagar: 'na agência',
        recebimento: { pix: {}, origem: 'nenhuma', recusa: null },
      }),
    )
  expect(papelDa('emitida')).toContain('na agência')
  // The lookahead first rejects the payment text anywhere in the line, then CANCELADA has to
  // appear.
  expect(papelDa('cancelada')).toMatch(/^(?!.*na agência).*CANCELADA/)

  const perfil = `${RAIZ}/usuarios/${servidor.uids.Financeiro}`
  // Limits Financeiro to one place, compared with the localId of the night, which is l in the
  // stored nights. Outside that limit the invoice is answered as if it did not exist.
  const limitar = (casa: string) => banco.mesclar(perfil, { permissoes: { casasPermitidas: [casa] } })
  await limitar('outra')
  await expect(agir({ acao: 'cancelar', faturaId: 'chave-limite' })).rejects.toThrow('não existe mais')
  await limitar('l')
  expect(await agir({ acao: 'cancelar', faturaId: 'chave-limite' })).toContain('cancelada')
})

test('quem só cuida de uma empresa não emite em nome de outra, nem mexe no que ela cobrou; a fatura da assinatura sai pela dos ajustes', async () => {
  const perfil = (papel: 'Financeiro' | 'Operacional') => `${RAIZ}/usuarios/${servidor.uids[papel]}`
  // Both users are limited to e2. The empty list of places replaces the limit left by the test
  // before, so the company is the one restriction at work.
  const permissoes = { casasPermitidas: [], empresasPermitidas: ['e2'] }
  for (const papel of ['Financeiro', 'Operacional'] as const) await banco.mesclar(perfil(papel), { permissoes })
  await guardarNoite('n9')
  // Naming e1 is refused, and so is naming none, which would fall to the e1 of the settings.
  // Nothing is stored by either attempt, so the night is still free for e2.
  for (const empresaId of ['e1', ''])
    await expect(agir(pedido('chave-alheia', ['n9'], { empresaId }))).rejects.toThrow('não alcança esta empresa')
  expect(await fatura('chave-alheia')).toBeNull()
  expect(await agir(pedido('chave-propria', ['n9'], { empresaId: 'e2' }))).toContain('emitida')

  const assinaturaLocal = { nome: 'Rita', em: '2026-10-21T09:00:00Z' } as Evento['assinaturaLocal']
  await guardarNoite('n10', { assinaturaLocal })
  // The user is limited to e2, yet the signed night goes out under the company in the settings.
  // The signature decides the invoice, not the reach of whoever records it.
  const deOutra = await como(operacao).faturarAssinado({ eventoId: 'n10' })
  expect(deOutra).toMatchObject({ gerada: true, emissor: { nome: 'Alfa Eventos' } })
  const { id: faturaId } = (
    await banco.buscar(`${RAIZ}/eventos_faturas`, { filtros: [['numero', '==', deOutra.numero]] })
  )[0]!
  // Financeiro cannot touch that invoice in either direction, receiving or cancelling, because e1
  // issued it.
  const baixa = { acao: 'receber', chave: 'baixa-de-outra', valorCentavos: 1, recebidoVistoCentavos: 0 } as const
  for (const acao of [baixa, { acao: 'cancelar' } as const])
    await expect(agir({ ...acao, faturaId })).rejects.toThrow('não alcança esta empresa')
})
