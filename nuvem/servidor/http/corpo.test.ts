/*
 * Exercises the HTTP entry of functions and web addresses by sending real requests to a server
 * kept in memory, mostly to check how large a body each kind of caller may send and when it is
 * refused. Small functions made here are registered beside the real ones, and the mandar helper
 * posts a text of a chosen size to them by name. The tests share one server, its tokens, and
 * falhas, which gathers logged errors and is not cleared between tests, so an error logged in one
 * also breaks the later ones that expect it empty. The memory test near the end releases a promise
 * that cannot be held again.
 */
import { subscribe } from 'node:diagnostics_channel'
import { once } from 'node:events'
import { IncomingMessage, request, type Server } from 'node:http'
import { Writable } from 'node:stream'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { z } from 'zod'
import { salas } from '@/servidor'
import { rotaDaFuncao } from '../../comum/rotas'
import { enderecoWeb, funcao, funcaoPublica } from '../funcoes/funcao'
import { abrirServidorCom, type Servidor } from '../servidor'

const DOZE_MIB = 12 * 1_048_576
const entrada = z.object({ texto: z.string() })
const contar = async ({ texto }: { texto: string }) => texto.length
/**
 * The Promise executor runs at once, so this empty function is replaced before any test starts.
 * Calls to daCasaDemorada then stay open until the memory test calls it.
 */
let acabar = () => {}
const esperaPorTodos = new Promise<void>(pronto => {
  acabar = pronto
})
const proprias = {
  publica: funcaoPublica({ entrada, executar: contar }),
  publicaGrande: funcaoPublica({
    entrada,
    corpoMaximo: DOZE_MIB,
    quemManda: async passe => passe === 'link-certo',
    executar: contar,
  }),
  curta: funcaoPublica({
    entrada: z.object({ texto: z.string().max(5), dia: z.string('Diga o dia.'), id: z.string() }),
    executar: contar,
  }),
  daCasa: funcao({ entrada, quem: () => true, executar: contar }),
  daCasaComArquivo: funcao({ entrada, longos: ['texto'], quem: () => true, executar: contar }),
  daCasaGrande: funcao({ entrada, quem: () => true, corpoMaximo: DOZE_MIB, executar: contar }),
  daCasaDemorada: funcao({ entrada, quem: () => true, executar: dados => esperaPorTodos.then(() => contar(dados)) }),
  demorada: funcaoPublica({
    entrada,
    // Half a second is deliberately longer than the 100 ms silence allowed in the timeout test,
    // which shows that the limit does not cut the work done after a complete body.
    executar: dados => new Promise(pronto => setTimeout(() => pronto(contar(dados)), 500)),
  }),
  aviso: enderecoWeb({ metodos: ['POST'], executar: async pedido => new Response(await pedido.text()) }),
  avisoGrande: enderecoWeb({
    metodos: ['POST'],
    corpoMaximo: DOZE_MIB,
    // Yields false for the wrong key and null when the x-passe header is missing; either one
    // refuses the request before its body is accepted.
    quemManda: async ({ url, headers }) => url.endsWith('?chave=certa') && headers.get('x-passe'),
    executar: async pedido => Response.json((await pedido.json()).data.texto.length),
  }),
}
/**
 * The test functions take the same path form as the real modules, since the name in the URL is
 * looked up from it: './x/publica.funcao.ts' answers as 'publica'.
 */
const funcoes = {
  ...salas.modulos.funcoes,
  ...Object.fromEntries(
    Object.entries(proprias).map(([nome, feita]) => [`./x/${nome}.funcao.ts`, async () => ({ default: feita })]),
  ),
}

let servidor: Servidor
let falhas = ''
const registro = new Writable({
  write(linha, _, pronto) {
    // Levels from 50 up are errors in the logger's numbering. Information and warnings are
    // ignored, so a refused request may be logged without counting as a failure.
    if (JSON.parse(linha).level >= 50) falhas += linha
    pronto()
  },
})
const tokens: Record<string, string> = {}
beforeAll(async () => {
  // Port 0 lets the system pick a free one, which is why requests are built from
  // servidor.endereco.
  const ajustes = { porta: 0, memoria: true, registro }
  servidor = await abrirServidorCom({ ...salas, modulos: { ...salas.modulos, funcoes } }, ajustes)
  await servidor.contas.criar({ email: 'ana@alfa.example', senha: 'segredo1' })
  tokens.ana = (await servidor.contas.entrar('ana@alfa.example', 'segredo1', 'teste')).token
  await servidor.contas.criar({ email: 'bia@alfa.example', senha: 'segredo1' })
  tokens.bia = (await servidor.contas.entrar('bia@alfa.example', 'segredo1', 'teste')).token
  tokens.anonima = (await servidor.contas.entrarAnonimo('teste')).token
})
afterAll(() => servidor.fechar())

/** Em pedaços, o pedido não diz antes o tamanho que tem. */
async function mandar(
  nome: string,
  bytes: number,
  { quem = '', passe = '', consulta = '', emPedacos = false, letra = 'x' } = {},
) {
  // The JSON around the text adds 21 bytes, so 15 KB becomes 15,381 bytes, still under the 16,384
  // of a stranger's message, while 17 KB goes over it.
  const corpo = JSON.stringify({ data: { texto: letra.repeat(bytes) } })
  const resposta = await fetch(servidor.endereco + rotaDaFuncao(nome) + consulta, {
    method: 'POST',
    headers: { ...(quem && { authorization: `Bearer ${tokens[quem]}` }), ...(passe && { 'x-passe': passe }) },
    body: emPedacos ? new Blob([corpo]).stream() : corpo,
    duplex: 'half',
  } as RequestInit)
  return { status: resposta.status, corpo: await resposta.json() }
}

const KB = 1_024
const MIB = 1_048_576
// Each size sits just inside a limit: 15 KB under the 16 KB of a stranger, 9 MiB under the 10 MiB
// of someone logged in, and 11 MiB under the 12 MiB that a function may declare for itself.
test.each([
  ['publica', 15 * KB, {}],
  ['publica', 15 * KB, { emPedacos: true }],
  ['publicaGrande', 15 * KB, {}],
  ['publicaGrande', 11 * MIB, { passe: 'link-certo' }],
  ['daCasa', 9 * MIB, { quem: 'ana' }],
  ['daCasa', 9 * MIB, { quem: 'ana', emPedacos: true }],
  ['daCasaGrande', 11 * MIB, { quem: 'ana' }],
])('%s recebe %i bytes inteiros (%o)', async (nome, bytes, como) => {
  expect(await mandar(nome, bytes, como)).toEqual({ status: 200, corpo: { data: bytes } })
})

// The expected code tells which check stopped the request. For publicaGrande, 17 KB without a
// proof gives failed-precondition, 1 MiB with a wrong one gives permission-denied, and 13 MiB with
// the right one is simply too large.
test.each([
  ['publica', 17 * KB, {}, 'invalid-argument'],
  ['publica', MIB, { quem: 'ana' }, 'invalid-argument'],
  ['publica', MIB, { emPedacos: true }, 'invalid-argument'],
  ['publicaGrande', 17 * KB, { quem: 'ana' }, 'failed-precondition'],
  ['publicaGrande', MIB, { passe: 'outro' }, 'permission-denied'],
  ['publicaGrande', 13 * MIB, { passe: 'link-certo' }, 'invalid-argument'],
  ['avisoGrande', MIB, { passe: 'x', consulta: '?chave=errada' }, 'permission-denied'],
  ['daCasa', MIB, {}, 'unauthenticated'],
  ['daCasaGrande', MIB, { quem: 'anonima' }, 'permission-denied'],
  ['daCasa', 11 * MIB, { quem: 'ana' }, 'invalid-argument'],
  ['aviso', 17 * KB, {}, 'invalid-argument'],
  ['assinaturaPublica', MIB, { passe: 'x' }, 'not-found'],
  ['assinaturaArquivo', MIB, { consulta: '?org=alfa&token=x' }, 'not-found'],
  ['assinaturaApi', MIB, {}, 'unauthenticated'],
  ['escoltaPublica', MIB, { passe: 'x' }, 'not-found'],
  ['implantacaoPublica', MIB, { passe: 'x' }, 'not-found'],
  ['portalFinanceiro', MIB, {}, 'invalid-argument'],
  ['atestoMedicao', MIB, {}, 'invalid-argument'],
  ['contabilVerConvite', MIB, {}, 'invalid-argument'],
  ['contabilAceitarConvite', MIB, {}, 'invalid-argument'],
  ['arquivoProtegido', MIB, {}, 'invalid-argument'],
])('%s recusa %i bytes sem os abrir (%o)', async (nome, bytes, como, code) => {
  // The server runs in this same process, so the spy sees its parsing too. Short texts, such as
  // log lines, are allowed; one above 16 KB would mean that the refused body had been opened.
  const abrir = vi.spyOn(JSON, 'parse')
  onTestFinished(() => abrir.mockRestore())
  expect((await mandar(nome, bytes, como)).corpo).toMatchObject({ code })
  expect(abrir.mock.calls.filter(([texto]) => texto.length > 16 * KB)).toHaveLength(0)
})

test('a página de antes, que não diz o link no cabeçalho, ouve o que fazer', async () => {
  const { corpo } = await mandar('publicaGrande', 17 * KB)
  expect(corpo.message).toBe('Esta página é de uma versão antiga. Abra o link de novo.')
})

test('um endereço web vê o endereço e os cabeçalhos antes de receber o resto', async () => {
  const certo = { passe: 'x', consulta: '?chave=certa' }
  expect(await mandar('avisoGrande', 11 * MIB, certo)).toEqual({ status: 200, corpo: 11 * MIB })
})

test('o pedido de que já não vem nada acaba; quem mandou tudo espera a resposta', async () => {
  // The original is kept before the spy replaces it, and is then called with 100 ms whatever delay
  // was asked for. The replacement needs its own "this", so it cannot be an arrow function.
  const esperar = IncomingMessage.prototype.setTimeout
  const prazo = vi.spyOn(IncomingMessage.prototype, 'setTimeout')
  prazo.mockImplementation(function (this: IncomingMessage, _, acabar) {
    return esperar.call(this, 100, acabar)
  })
  onTestFinished(() => prazo.mockRestore())
  const parado = request(servidor.endereco + rotaDaFuncao('publica'), { method: 'POST' })
  parado.write('{"data":')
  const [erro] = await once(parado, 'error')
  expect(erro).toMatchObject({ code: 'ECONNRESET' })
  expect(await mandar('demorada', 5)).toEqual({ status: 200, corpo: { data: 5 } })
  expect(falhas).toBe('')
})

test('a recusa de um campo leva as palavras da função, o limite de um texto, e nunca o inglês de quem confere', async () => {
  // Six letters break the limit of five, and dia and id are not sent. Only dia has a phrase in its
  // schema, so id comes back with an empty message.
  const { corpo } = await mandar('curta', 6)
  expect(corpo.details).toMatchObject([
    { campo: 'texto', mensagem: expect.stringContaining('até 5 letras') },
    { campo: 'dia', mensagem: 'Diga o dia.' },
    { campo: 'id', mensagem: '' },
  ])
})

test('um texto sem fim não chega a quem o confere; um arquivo, onde a função o espera, sim', async () => {
  const ler = vi.spyOn(entrada, 'safeParse')
  onTestFinished(() => ler.mockRestore())
  const recusa = 'Um dos textos ficou longo demais: aqui cabem até 20.000 letras. Encurte-o e tente de novo.'
  const semFim = { quem: 'ana', letra: ' ' }
  expect((await mandar('daCasa', 100_000, semFim)).corpo).toMatchObject({ details: [{ mensagem: recusa }] })
  // Must be checked before the next two calls, which do reach the schema. The last one shows that
  // exactly 20,000 letters still fit.
  expect(ler).not.toHaveBeenCalled()
  expect((await mandar('daCasaComArquivo', 100_000, semFim)).corpo).toEqual({ data: 100_000 })
  expect((await mandar('daCasa', 20_000, semFim)).corpo).toEqual({ data: 20_000 })
})

test('quem perde o sinal no meio do envio não é falha do servidor', async () => {
  const headers = { 'content-length': 5_000 }
  const pedido = request(servidor.endereco + rotaDaFuncao('publica'), { method: 'POST', headers })
  // Destroying the request below emits an error on it; without a listener, that would fail the
  // test run.
  pedido.on('error', () => {})
  pedido.write('{"data":')
  // The first wait lets the 8 bytes of the promised 5,000 reach the server; the second gives it
  // time to notice the loss and log it.
  await new Promise(pronto => setTimeout(pronto, 100))
  pedido.destroy()
  await new Promise(pronto => setTimeout(pronto, 100))
  expect(falhas).toBe('')
})

test.each(['[', 'a:99999', 'ana@site.example'])('o site "%s", que não existe, é erro de quem pede', async host => {
  // The first two hosts do not form a valid URL (99999 is above the highest port), and the third
  // parses with a user name, which atender also refuses.
  const pedido = request(servidor.endereco + rotaDaFuncao('aviso'), { method: 'POST', headers: { host } }).end('{}')
  const [{ statusCode }] = await once(pedido, 'response')
  expect([statusCode, falhas]).toEqual([400, ''])
})

test('um pedido que nunca acaba tem prazo', async () => {
  // The subscription is made as the promise is created, before the request below, or the start
  // event would be missed. In Node a requestTimeout of 0 means no limit.
  const atendeu = new Promise<Server>(achou =>
    subscribe('http.server.request.start', dados => achou((dados as { server: Server }).server)),
  )
  await mandar('publica', 1)
  expect((await atendeu).requestTimeout).toBeGreaterThan(0)
})

test('uma pessoa só não enche a memória do servidor com os seus envios, e as outras continuam a mandar', async () => {
  // Quem passa de metade do maior pedido já ocupa o lugar dele inteiro.
  const dela = Array.from({ length: 14 }, () => mandar('daCasaDemorada', 5.5 * MIB, { quem: 'ana' }))
  // Os que couberam esperam pelo fim do trabalho; os outros ouvem já que não cabem.
  const recusados: number[] = []
  // While the accepted calls are held open, only refusals can settle. Each 5.5 MiB upload takes a
  // full 10 MiB place and one person has 120 MiB, so 12 of the 14 fit and two hear 429.
  for (const pedido of dela) void pedido.then(({ status }) => recusados.push(status))
  await vi.waitFor(() => expect(recusados).toEqual([429, 429]), 120_000)
  expect((await mandar('daCasa', 5.5 * MIB, { quem: 'bia' })).status).toBe(200)
  // Has to come before waiting for all the calls, since the twelve accepted ones end only after
  // it. The final request shows that their places were given back.
  acabar()
  const situacoes = (await Promise.all(dela)).map(({ status }) => status).sort()
  expect(situacoes).toEqual([...Array.from({ length: 12 }, () => 200), 429, 429])
  expect((await mandar('daCasa', 5.5 * MIB, { quem: 'ana' })).status).toBe(200)
})
