/*
 * Sends made-up requests to a throwaway Fastify server and checks which warning, if one, the proxy
 * hook logs. Each row of the table gives the headers, peer address and setting, with the text
 * expected. The shared body builds a new app for each row, because the hook remembers what it has
 * already said, and collects the log messages in an array to compare at the end.
 */
import { Writable } from 'node:stream'
import Fastify from 'fastify'
import { expect, test } from 'vitest'
import { ROTA_DO_CANAL } from '../../comum/rotas'
import { avisarDoProxy } from './proxyDaFrente'

const NAVEGADOR = { 'user-agent': 'Mozilla/5.0 (Android 10; Mobile)' }
const DE_LONGE = { ...NAVEGADOR, 'x-forwarded-for': '203.0.113.7' }
/**
 * What remains of a WebSocket opening once a proxy drops Upgrade and Connection: the hook tells a
 * lost channel by the key left behind.
 */
const CANAL = { 'sec-websocket-key': 'x', 'sec-websocket-version': '13' }
const INTEIRO = { ...CANAL, upgrade: 'websocket', connection: 'keep-alive, Upgrade' }

interface Caso {
  atrasDeProxy?: boolean
  de?: string
  url?: string
  headers: Record<string, string>
  /**
   * Null means the hook must stay silent.
   */
  diz: RegExp | null
}

test.each<[string, Caso]>([
  ['o cabeçalho sem o ajuste', { headers: DE_LONGE, diz: /^Há um proxy na frente, e falta ATRAS_DE_PROXY=sim/ }],
  ['o mesmo, de um proxy em IPv4 escrito como IPv6', { de: '::ffff:10.0.0.2', headers: DE_LONGE, diz: /^Há um proxy/ }],
  ['o mesmo, escrito por um estranho', { de: '::ffff:8.8.8.8', headers: DE_LONGE, diz: null }],
  ['sem proxy nenhum', { headers: NAVEGADOR, diz: null }],
  [
    'o ajuste sem o cabeçalho',
    { atrasDeProxy: true, headers: NAVEGADOR, diz: /^Chegou um pedido sem X-Forwarded-For/ },
  ],
  ['quem vigia o servidor sem passar pelo proxy', { atrasDeProxy: true, headers: {}, diz: null }],
  ['o proxy bem regulado', { atrasDeProxy: true, url: ROTA_DO_CANAL, headers: { ...DE_LONGE, ...INTEIRO }, diz: null }],
  ['o canal sem Upgrade', { url: ROTA_DO_CANAL, headers: CANAL, diz: /não deixa passar WebSockets/ }],
  [
    'o canal com Upgrade, e sem o Connection que o pede',
    { url: ROTA_DO_CANAL, headers: { ...INTEIRO, connection: 'close' }, diz: /não deixa passar WebSockets/ },
  ],
  ['quem abre o endereço do canal como uma página', { url: ROTA_DO_CANAL, headers: NAVEGADOR, diz: null }],
])('%s: o servidor di-lo uma vez, ou cala-se, e responde a todos', async (_, caso) => {
  // Loopback counts as inside, so rows without `de` play a proxy on the same machine.
  const { atrasDeProxy = false, de = '127.0.0.1', url = '/', headers, diz } = caso
  const linhas: string[] = []
  const stream = new Writable({
    write(linha, _, pronto) {
      linhas.push(JSON.parse(String(linha)).msg)
      pronto()
    },
  })
  const app = Fastify({ logger: { level: 'warn', stream }, trustProxy: atrasDeProxy })
  avisarDoProxy(app, { atrasDeProxy })
  for (const rota of ['/', ROTA_DO_CANAL]) app.get(rota, async () => 'bem')
  // The second identical request must add no line, or the comparison below fails. The 200 shows
  // that a warning refuses nobody.
  for (let vez = 0; vez < 2; vez++) expect((await app.inject({ url, headers, remoteAddress: de })).statusCode).toBe(200)
  expect(linhas).toEqual(diz ? [expect.stringMatching(diz)] : [])
})
