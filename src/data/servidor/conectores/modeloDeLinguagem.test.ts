/*
 * Exercises `perguntarAoModelo` against a real local HTTP server instead of a mocked `fetch`, so
 * headers, time limits and redirects behave as they do on the network. Each test sets `proxima` to
 * choose the next answer, calls `perguntar`, and may look at what the server recorded in
 * `pedidos`. Both are shared by the whole file, so the tests depend on running one after the
 * other.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { perguntarAoModelo } from './modeloDeLinguagem'

const usage = { input_tokens: 2_000, output_tokens: 100 }
const mensagem = (stop_reason: string, text = 'Olá') => ({ content: [{ type: 'text', text }], stop_reason, usage })
/**
 * With neither `corpo` nor `vaiPara` the server never answers, which is how the time limit is
 * tested.
 */
let proxima: { status?: number; corpo?: object; vaiPara?: string } = {}
const pedidos: { chave: unknown; corpo: unknown }[] = []
const servico = createServer(async (pedido, resposta) => {
  const partes = await pedido.toArray()
  pedidos.push({ chave: pedido.headers['x-api-key'], corpo: JSON.parse(Buffer.concat(partes).toString()) })
  const { status = 200, corpo, vaiPara } = proxima
  if (vaiPara) resposta.writeHead(307, { location: vaiPara }).end()
  else if (corpo) resposta.writeHead(status).end(JSON.stringify(corpo))
})
// Port 0 lets the system pick a free one; `perguntar` reads it from the server afterwards.
beforeAll(() => new Promise<void>(pronto => servico.listen(0, '127.0.0.1', pronto)))
// Aberto, atenderia quem procurasse noutro teste um servidor que já teve esta porta.
afterAll(() => {
  servico.close()
  servico.closeAllConnections()
})

const registro = { info: vi.fn(), error: vi.fn() }
function perguntar(variaveis: Record<string, string> = {}, prazoMs = 30_000) {
  const IA_ENDERECO = `http://127.0.0.1:${(servico.address() as AddressInfo).port}`
  // `variaveis` is spread last, so a test can blank the key or point to another address.
  const ajustes = { variaveis: { IA_CHAVE: 'segredo-da-ia', IA_MODELO: 'modelo-1', IA_ENDERECO, ...variaveis } }
  const pergunta = { instrucoes: 'Resuma.', dados: 'Três faltas.', maximo: 500, prazoMs }
  return perguntarAoModelo({ ajustes: ajustes as never, registro }, pergunta)
}

test('a resposta vem com o que custou, e as instruções vão separadas dos dados', async () => {
  proxima = { corpo: mensagem('end_turn') }
  // At 3 and 15 dollars per million tokens, 2_000 read cost 0.006 and 100 written cost 0.0015.
  const consumo = { entrada: 2_000, saida: 100, dolares: 0.0075 }
  expect(await perguntar({ IA_PRECOS: '3/15' })).toEqual({ ok: true, texto: 'Olá', consumo })
  expect(await perguntar()).toMatchObject({ ok: true, consumo: { dolares: null } })
  // Index 0 is the first request the server got, so this test has to stay ahead of the others that
  // reach it.
  expect(pedidos[0]).toEqual({
    chave: 'segredo-da-ia',
    corpo: {
      model: 'modelo-1',
      max_tokens: 500,
      system: 'Resuma.',
      messages: [{ role: 'user', content: 'Três faltas.' }],
    },
  })
})

test.each([
  ['sem chave', 'nao-configurado', {}, { IA_CHAVE: '' }],
  ['sem modelo', 'nao-configurado', {}, { IA_MODELO: '' }],
  ['cortada no tamanho', 'cortada', { corpo: mensagem('max_tokens') }, {}],
  ['vazia', 'falhou', { corpo: mensagem('end_turn', ' ') }, {}],
  ['recusada pelo modelo', 'recusou', { corpo: mensagem('refusal') }, {}],
  ['sem cota', 'cota', { status: 429, corpo: {} }, {}],
  ['com a chave errada', 'falhou', { status: 401, corpo: { error: { type: 'authentication_error' } } }, {}],
  ['que não é a esperada', 'falhou', { corpo: {} }, {}],
  ['que não chega', 'prazo', {}, {}, 300],
  ['sem ninguém do outro lado', 'falhou', {}, { IA_ENDERECO: 'http://127.0.0.1:1' }],
])(
  'resposta %s: diz o motivo, sem lançar nem mostrar a chave',
  async (_, motivo, dada, variaveis, prazoMs?: number) => {
    proxima = dada
    const resposta = await perguntar(variaveis, prazoMs)
    expect(resposta).toMatchObject({ ok: false, motivo, frase: expect.stringMatching(/\bIA\b/) })
    // The log is searched along with the answer, since a failure writes to both places.
    expect(JSON.stringify([resposta, registro.error.mock.calls])).not.toContain('segredo-da-ia')
  },
)

test('a chave não segue um desvio', async () => {
  const antes = pedidos.length
  proxima = { vaiPara: '/outro' }
  expect(await perguntar()).toMatchObject({ ok: false, motivo: 'falhou' })
  // A 307 repeats the POST at the new address, here on the same server, so following it would have
  // recorded more than one extra request.
  expect(pedidos).toHaveLength(antes + 1)
})
