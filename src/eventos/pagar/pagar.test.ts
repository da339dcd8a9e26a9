/*
 * Tests the payment of nightly rates in two halves. The first calls plain functions on presences
 * made by a small factory: eligibility reasons, grouping into Pix payments, the sheet for paying
 * by hand and the receipt's HTML. The second calls the remittance functions on a test server, as a
 * Financeiro or an Operacional user, and reads its database back. The server tests share one
 * organisation and depend on order: p1 must still be unpaid when the last one starts, and that one
 * ends by marking it paid.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { hoje } from '@/data/calendario/fuso'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { pixTrocadoHaPouco } from '../alinhar/pixTrocado'
import { CONFIG_DO_RECIBO } from '../recibo/chaveDoRecibo'
import type { ReciboDoLote } from '../recibo/inss'
import { montarReciboDoPrestador, valorPorExtensoDoRecibo } from '../recibo/reciboDoPrestador'
import type { PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import { elegibilidadeDoPagamento, fraseDosSemValor, pagamentosDasDiarias } from './elegibilidade'
import { montarListaDePagamento, nomeDaListaDePagamento } from './listaDePagamento'
import type { PreviaDoRecibo } from './servidor/gerarRemessaDeDiarias.funcao'

/**
 * The default is a payable night of R$ 150,00 with entry and exit. The person's id equals the
 * presence id, so two nights of one person need an explicit prestadorId.
 */
const presenca = (id: string, mais: Partial<PresencaDeEvento> = {}): PresencaDeEvento => ({
  id,
  eventoId: 'n',
  localId: 'c1',
  localNome: 'Arena',
  data: '2026-03-14',
  clienteId: null,
  prestadorId: id,
  prestadorNome: id,
  cpf: '',
  funcao: 'Copa',
  diariaCentavos: 15000,
  entradaEm: '2026-03-14T23:00:00.000Z',
  saidaEm: '2026-03-15T08:00:00.000Z',
  entradaGeo: null,
  foraDaEscala: false,
  ...mais,
})
/**
 * The ficha has no cpf, so the reason about a key with another CPF does not appear unless a test
 * adds one.
 */
const pessoa = (id: string, pixChave = '529.982.247-25'): Prestador => ({ id, nome: id, pixTipo: 'cpf', pixChave })
const mapa = (...pessoas: Prestador[]) => new Map(pessoas.map(p => [p.id, p]))

// Order matters in these rows: 'pago' with an empty key expects 'sem chave PIX', because the key
// is checked before the payment state. A zero corrected on purpose means nothing to pay. An
// untouched zero, or one corrected on the 16th before the function changed on the 17th, gives no
// reason here and is left to the missing-rate check.
test.each<[Partial<PresencaDeEvento>, string, string]>([
  [{}, 'x', ''],
  [{ saidaEm: null }, '', 'sem saída registrada'],
  [{ saidaEm: null, saidaJustificada: 'foi embora mal' }, 'x', ''],
  [{ pagamento: 'pago' }, '', 'sem chave PIX'],
  [{ pagamento: 'em_remessa' }, 'x', 'já está numa remessa gerada'],
  // Corrigida para nada, não impede o arquivo dos outros; o preço por preencher, sim.
  [{ diariaCentavos: 0, diariaCorrigidaEm: '2026-03-16T12:00:00.000Z' }, 'x', 'nada a pagar'],
  [{ diariaCentavos: 0 }, 'x', ''],
  // Corrigiu-se o valor, e depois a função, para uma que ainda não tem preço.
  [{ diariaCentavos: 0, diariaCorrigidaEm: '2026-03-16', funcaoCorrigidaEm: '2026-03-17' }, 'x', ''],
])('%j com a chave "%s": %s', (mais, pix, motivo) =>
  expect(elegibilidadeDoPagamento([presenca('ana', mais)], mapa(pessoa('ana', pix)))[0]!.motivo).toBe(motivo),
)

test('a lista para pagar à mão diz quem já recebeu, está numa remessa, ou espera o recibo', () => {
  // What follows the last semicolon is the Situacao cell of the single row, still in its CSV
  // quotes.
  const linha = (mais: Partial<PresencaDeEvento>, recibo: PreviaDoRecibo = null) =>
    montarListaDePagamento(elegibilidadeDoPagamento([presenca('ana', mais)], mapa(pessoa('ana'))), recibo)
      .split(';')
      .at(-1)
  expect([linha({}), linha({ pagamento: 'pago' }), linha({ pagamento: 'em_remessa' })]).toEqual([
    '"OK"',
    '"JA PAGO"',
    '"JA NA REMESSA"',
  ])
  // An entry in bloqueadas is enough to turn a row that would read OK into one to check.
  const semTabela = { porPresenca: {}, bloqueadas: { ana: 'falta a tabela do INSS' } } as unknown as PreviaDoRecibo
  expect(linha({}, semTabela)).toBe('"RECIBO PENDENTE - CONFERIR"')
})

test('a chave que ficou com o CPF errado não recebe; a de outro tipo pode ser o CPF de quem a pessoa escolheu', () => {
  // The default key is 529.982.247-25 with type 'cpf', so it can be compared with this different
  // CPF.
  const corrigida = { ...pessoa('ana'), cpf: '111.444.777-35' }
  const itens = (ficha: Prestador) => elegibilidadeDoPagamento([presenca('ana')], mapa(ficha))
  const motivo = (ficha: Prestador) => itens(ficha)[0]!.motivo
  expect(motivo(corrigida)).toBe('a chave PIX é outro CPF: confira na ficha')
  expect(montarListaDePagamento(itens(corrigida))).toContain('PIX DE OUTRO CPF - CONFERIR')
  expect(motivo({ ...corrigida, pixTipo: 'aleatoria' })).toBe('')
  // The same digits without punctuation are the same CPF.
  expect(motivo({ ...corrigida, cpf: '52998224725' })).toBe('')
})

test('duas diárias na mesma chave saem num Pix; a planilha não executa o nome; a chave nova pede cuidado 15 dias', () => {
  const itens = elegibilidadeDoPagamento(
    [presenca('ana', { prestadorNome: '=A"b' }), presenca('ana2', { prestadorId: 'ana', localNome: 'Espaço Zé' })],
    mapa(pessoa('ana')),
  )
  // 15000 + 15000 under one key makes a single Pix of 30000, and its reference counts the nights
  // instead of naming one.
  expect(pagamentosDasDiarias(itens)).toMatchObject([{ valorCentavos: 30000, referencia: '2 DIARIAS' }])
  // O banco corta a nota: o dia vem antes da casa.
  const nota = pagamentosDasDiarias(itens.slice(1))[0]!.referencia
  expect(nota).toBe('14/03 Espaço Zé')
  // The apostrophe before = makes a spreadsheet read text instead of a formula, and the inner
  // quote is doubled. The instants 23:00Z and 08:00Z appear as 20:00 and 05:00, local time.
  expect(montarListaDePagamento(itens)).toContain(`"'=A""b";"";"Copa";"20:00";"05:00"`)
  expect(nomeDaListaDePagamento(itens[1]!.presenca)).toBe('pagamento-espa-o-z--2026-03-14.csv')
  // A change 14 days old still asks for care; at 15 days it no longer does.
  const ha = (dias: number) => ({ pixAlteradoPeloLink: { em: new Date(Date.now() - dias * 86_400_000).toISOString() } })
  expect([14, 15].map(dias => pixTrocadoHaPouco(ha(dias) as Prestador))).toEqual([true, false])
})

test('o recibo soma, escreve por extenso e não acredita no que a pessoa digitou', () => {
  // In cents: 100_100 is R$ 1.001,00, written without 'um' before 'mil', and 50 still names the
  // zero reais.
  expect([50, 100_100, 115_000].map(valorPorExtensoDoRecibo)).toEqual([
    'zero reais e cinquenta centavos',
    'mil e um reais',
    'mil cento e cinquenta reais',
  ])
  // The nights go in with the later one first, yet the period must read from the 14th to the 20th.
  // Their two rates of R$ 150,00 give the 'trezentos reais' in words.
  const papel = montarReciboDoPrestador({
    presencas: [presenca('b', { data: '2026-03-20', saidaEm: null, lancadaPelaCoordenacao: true }), presenca('a')],
    prestador: { nome: 'Ana <b>', cpf: '', endereco: '' },
    layout: { nomeExibicao: 'Grupo', corPrimaria: '#123456', logoDataUrl: '', slogan: '' },
    centralLigada: false,
  })
  expect(papel).toContain('14/03/2026 a 20/03/2026')
  expect(papel).toContain('trezentos reais')
  // The receipt is HTML, so markup inside a name must come out as text.
  expect(papel).toContain('Ana &lt;b&gt;')
  expect(papel).toContain('não é RPA')
  expect(papel).toContain('Em 1 diária(s), o horário foi lançado pela coordenação.')
})

test('o recibo só diz que houve reconhecimento facial onde o houve', () => {
  // Gives the sentence on how the times were recorded, without its bold tags, and whether
  // 'biometria facial' appears anywhere in the receipt.
  const declara = (...presencas: Partial<PresencaDeEvento>[]) => {
    const papel = montarReciboDoPrestador({
      presencas: presencas.map((mais, i) => presenca(`p${i}`, mais)),
      prestador: { nome: 'Ana', cpf: '', endereco: '' },
      layout: { nomeExibicao: 'Grupo', corPrimaria: '#123456', logoDataUrl: '', slogan: '' },
      centralLigada: false,
    })
    return [/à realidade — (.*?)<\/p>/.exec(papel)?.[1]?.replace(/<\/?b>/g, ''), papel.includes('biometria facial')]
  }
  const PELO_ROSTO = 'apurados por reconhecimento facial no local da prestação.'
  const DIGITOU = ' Em 1 diária(s), o prestador digitou o CPF e foi fotografado.'
  expect(declara({})).toEqual([PELO_ROSTO, true])
  // One typed CPF among two nights keeps the facial sentence for the other night, but the general
  // mention of biometrics must go.
  expect(declara({}, { checkinPorCpf: true })).toEqual([`${PELO_ROSTO}${DIGITOU}`, false])
  expect(declara({ checkinPorCpf: true })).toEqual([`registrados no local da prestação.${DIGITOU}`, false])
})

test('o recibo diz o que se descontou no pagamento, e não o que a chave de hoje descontaria', () => {
  // centralLigada is today's switch, while descontoCentavos is what remittance r1 recorded; the
  // cases below set one against the other. Non-breaking spaces become plain ones so the expected
  // amounts can be typed normally.
  const papel = (mais: object, centralLigada: boolean, descontoCentavos = 0) =>
    montarReciboDoPrestador({
      presencas: [presenca('a', { diariaCentavos: 17_335, remessaId: 'r1', ...mais })],
      prestador: { nome: 'Ana', cpf: '', endereco: '' },
      layout: { nomeExibicao: 'Grupo', corPrimaria: '#123456', logoDataUrl: '', slogan: '' },
      centralLigada,
      remessas: [
        {
          id: 'r1',
          recibo: { porPresenca: { a: { descontoCentavos } } } as unknown as ReciboDoLote,
        } as RemessaDeEvento,
      ],
    }).replaceAll('\u00a0', ' ')
  // The switch is on, but the payment recorded no discount: the full R$ 173,35 was received and
  // INSS must not be mentioned as deducted.
  const inteira = papel({ pagamento: 'pago' }, true)
  expect(inteira).toContain('<span>Valor recebido</span><b>R$ 173,35</b>')
  expect(inteira).not.toMatch(/desconto do INSS|INSS descontado/)
  // The switch is off, but 1_907 was withheld: 17_335 − 1_907 = 15_428, and the amount in words
  // follows this net value.
  const descontada = papel({ pagamento: 'pago' }, false, 1_907)
  expect(descontada).toMatch(
    /antes do desconto do INSS\)<\/span><b>R\$ 173,35<.*INSS descontado<\/span><b>R\$ 19,07<.*Valor recebido<\/span><b>R\$ 154,28<.*cento e cinquenta e quatro reais/,
  )
  // Nothing has been paid yet, so here today's switch decides and the receipt announces a smaller
  // deposit.
  expect(papel({ pagamento: 'pendente' }, true)).toContain('o valor que cai na conta é o deste número menos')
})

test.each<[string, Partial<RemessaDeEvento>, string | undefined]>([
  ['trocou-a depois de receber', { chavesPix: { PIX1: 'ana@x.com' } }, 'ana@x.com'],
  ['não a trocou', { chavesPix: { PIX1: '52998224725' } }, '529.982.247-25'],
  ['recebeu por fora', { semArquivo: true }, undefined],
])('no recibo de quem %s, a chave é a que recebeu', (_, mais, chave) => {
  // vinculos ties label PIX1 to presence 'a', and chavesPix holds the key that label was paid to.
  // A CPF stored as bare digits is printed with punctuation.
  const papel = montarReciboDoPrestador({
    presencas: [presenca('a', { pagamento: 'pago', remessaId: 'r1' })],
    prestador: pessoa('ana'),
    layout: { nomeExibicao: 'Grupo', corPrimaria: '#123456', logoDataUrl: '', slogan: '' },
    centralLigada: false,
    remessas: [{ id: 'r1', vinculos: { PIX1: 'a' }, ...mais } as unknown as RemessaDeEvento],
  })
  // Without a bank file no key received the money, so the PIX line is absent and the match gives
  // undefined.
  expect(/PIX: ([^<]+)/.exec(papel)?.[1]).toBe(chave)
})

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = 'orgs/alfa'
const [financeiro, operacao] = await Promise.all([
  abrirPagina(servidor, 'Financeiro'),
  abrirPagina(servidor, 'Operacional'),
])
afterAll(() => servidor.fechar())

/**
 * Calls a server function by name with the page's own session, so the user's role decides what is
 * allowed.
 */
const chamar = (pagina: typeof financeiro, nome: string) =>
  noServidor(nome, { nuvem: pagina.nuvem }) as unknown as (pedido: object) => Promise<{ conteudo: string }>
const gerar = chamar(financeiro, 'gerarRemessaDoEvento')
const conta = {
  nomeEmpresa: 'Grupo',
  cnpj: '11222333000181',
  bancoCodigo: '341',
  agencia: '1234',
  conta: '567890',
  contaDv: '1',
}
/**
 * chave identifies the attempt: repeating it asks for the same result again. Of the two presences
 * p2 has no exit, so the total the user saw is p1's 15000 alone.
 */
const pedido = (chave: string) => ({
  chave,
  presencaIds: ['p1', 'p2'],
  contaQuePaga: chaveDaContaQuePaga(conta),
  dataPagamento: hoje(),
  totalVistoCentavos: 15000,
})

beforeAll(async () => {
  await banco.gravar(`${RAIZ}/config/remessa`, { contas: [conta] })
  const noite = { nome: '', localId: 'c1', localNome: 'Arena', data: '2026-03-14', vagas: [], escalados: [] }
  await banco.gravar(`${RAIZ}/eventos/n`, { ...noite, status: 'Encerrado' })
  await banco.gravar(`${RAIZ}/prestadores/ana`, { ...pessoa('ana') })
  for (const [id, mais] of [
    ['p1', {}],
    ['p2', { saidaEm: null }],
  ] as const)
    await banco.gravar(`${RAIZ}/eventos_presencas/${id}`, { ...presenca(id, { prestadorId: 'ana', ...mais }) })
})

test('a diária por preencher não se dá por paga num Pix com outra da mesma pessoa', async () => {
  // p0 belongs to the same person as p1, so one Pix of 15000 would otherwise settle both and mark
  // the unpriced night as paid.
  const semPreco = { ...presenca('p0', { prestadorId: 'ana', prestadorNome: 'Ana', diariaCentavos: 0 }) }
  await banco.gravar(`${RAIZ}/eventos_presencas/p0`, semPreco)
  const frase = 'Ana está sem valor: corrija no lápis, em "Diárias a pagar".'
  await expect(gerar({ ...pedido('com zero'), presencaIds: ['p1', 'p0'] })).rejects.toThrow(frase)
  // O zero que alguém escreveu é um zero.
  expect(fraseDosSemValor([{ ...semPreco, diariaCorrigidaEm: '2026-03-15T12:00:00Z' }])).toBe(false)
  // The next test shares this database, so the unpriced night must not stay in it.
  await banco.apagar(`${RAIZ}/eventos_presencas/p0`)
})

test('duas pessoas ao mesmo tempo pagam uma vez; a resposta perdida volta igual; a segunda via só antes de pagar', async () => {
  await expect(chamar(operacao, 'gerarRemessaDoEvento')(pedido('x'))).rejects.toMatchObject({
    code: 'permission-denied',
  })
  // The user claims to have seen 1 cent where the payable total is 15000, so nothing may be
  // generated.
  await expect(gerar({ ...pedido('y'), totalVistoCentavos: 1 })).rejects.toThrow('As diárias mudaram')
  await banco.mesclar(RAIZ, { centralContador: { acesso: true } })
  await banco.gravar(`${RAIZ}/config/${CONFIG_DO_RECIBO}`, { ligada: true })
  // With the INSS discount on, this request is refused; the switch goes off again because the
  // steps below expect the full 15000.
  await expect(gerar(pedido('com recibo'))).rejects.toThrow('desconta o INSS')
  await banco.gravar(`${RAIZ}/config/${CONFIG_DO_RECIBO}`, { ligada: false })
  // Two different keys compete for the same presences, as two people clicking at once would. If
  // both succeeded, p1 would be paid twice.
  const feitas = await Promise.allSettled([gerar(pedido('a')), gerar(pedido('b'))])
  const saiu = feitas.find(f => f.status === 'fulfilled')!
  expect(feitas.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
  // allSettled keeps the order of the requests, so index 0 is key 'a'. Repeating the winner's key
  // must return the same file instead of failing because p1 is already in a remittance.
  const repetida = feitas[0]!.status === 'fulfilled' ? 'a' : 'b'
  expect((await gerar(pedido(repetida))).conteudo).toBe(saiu.value.conteudo)

  const [remessa, ...outras] = await banco.buscar<RemessaDeEvento>(`${RAIZ}/eventos_remessas`)
  expect(outras).toEqual([])
  // p2 was requested but has no exit, so it stays out of the file and of the total.
  expect(remessa).toMatchObject({ presencaIds: ['p1'], totalCentavos: 15000, eventoId: 'n', status: 'gerada' })
  expect(await banco.ler<PresencaDeEvento>(`${RAIZ}/eventos_presencas/p1`)).toMatchObject({
    pagamento: 'em_remessa',
    remessaId: remessa!.id,
  })
  // The second copy is checked against the current event, ficha and payment. Each change below is
  // undone before the next, so each refusal has a single cause.
  const segundaVia = () => chamar(financeiro, 'segundaViaDaRemessaDoEvento')({ remessaId: remessa!.id })
  expect((await segundaVia()).conteudo).toBe(saiu.value.conteudo)
  await banco.atualizar(`${RAIZ}/eventos/n`, { status: 'Cancelado' })
  await expect(segundaVia()).rejects.toThrow('Arena: o evento foi cancelado.')
  await banco.atualizar(`${RAIZ}/eventos/n`, { status: 'Encerrado' })
  const { pixChave } = pessoa('ana')
  await banco.atualizar(`${RAIZ}/prestadores/ana`, { pixChave: 'nova@pix.example', pixTipo: 'email' })
  await expect(segundaVia()).rejects.toThrow('já não é a deste arquivo')
  // The whole ficha is written back because the key type changed along with the key.
  await banco.gravar(`${RAIZ}/prestadores/ana`, { ...pessoa('ana'), pixChave })
  expect((await segundaVia()).conteudo).toBe(saiu.value.conteudo)
  await banco.atualizar(`${RAIZ}/eventos_presencas/p1`, { pagamento: 'pago' })
  await expect(segundaVia()).rejects.toThrow('já foi paga')
})
