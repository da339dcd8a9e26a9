/*
 * Exercises Saida against a real HTTP service on this machine, which misbehaves in a different way
 * at each path. Plain http to loopback is only possible through SAIDA_LIBERADA, so one instance
 * has nothing released and another releases two loopback addresses. The connection counter shows
 * whether a call reached the network at all.
 */
import { lookup } from 'node:dns/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { networkInterfaces } from 'node:os'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { Saida } from './saida'

// Spied on, not replaced: the real functions still answer until a test queues a result for the
// next call.
vi.mock('node:dns/promises', { spy: true })
vi.mock('node:os', { spy: true })

const saida = new Saida({ variaveis: {} })
const comUmLiberado = new Saida({ variaveis: { SAIDA_LIBERADA: '127.0.0.2, 127.0.0.1' } })
let conexoes = 0
const servico = createServer((pedido, resposta) => {
  if (pedido.url === '/desvia') return resposta.writeHead(302, { location: '/outro?a=1' }).end()
  if (pedido.url === '/cala') return
  if (pedido.url === '/onde') return resposta.end(pedido.socket.localAddress)
  // Promises 10 bytes, sends 3 and drops the connection.
  if (pedido.url === '/corta')
    return resposta.writeHead(200, { 'content-length': 10 }).write('abc', () => resposta.destroy())
  if (pedido.url === '/muda') return resposta.writeHead(101, { connection: 'upgrade', upgrade: 'outro' }).end()
  if (pedido.url === '/enche') return resposta.end(Buffer.alloc(5_000))
  // The echo answers only when a body arrives, so a bodiless request to a path not listed above
  // gets no reply.
  pedido
    .setEncoding('utf8')
    .on('data', texto => resposta.writeHead(418, { 'x-eco': String(pedido.headers['x-chave']) }).end(texto))
}).on('connection', () => conexoes++)
const local = (caminho: string) => `http://127.0.0.1:${(servico.address() as AddressInfo).port}${caminho}`

beforeAll(() => new Promise<void>(pronto => servico.listen(0, '0.0.0.0', pronto)))
// Aberto, atenderia quem procurasse noutro teste um servidor que já teve esta porta.
afterAll(() => {
  servico.close()
  servico.closeAllConnections()
})

describe('um endereço de dentro é recusado, seja de aviso, de e-mail ou de push', () => {
  const meu = Object.values(networkInterfaces()).flatMap(placa => placa ?? [])
  test.each([
    'localhost',
    '127.0.0.1',
    '127.1',
    '2130706433',
    '0x7f000001',
    '0.0.0.0',
    '10.1.2.3',
    '172.31.0.1',
    '192.168.0.10',
    '169.254.169.254',
    '100.100.1.1',
    '::1',
    '::ffff:127.0.0.1',
    '::ffff:7f00:1',
    'fe80::1',
    'fd00::1',
    '64:ff9b::7f00:1',
    '2002:7f00:1::',
    ...meu.filter(({ scopeid }) => !scopeid).map(({ address }) => address),
  ])('%s', async host => {
    // The URL carries the live service's port, so a connection made before the refusal would show
    // in the counter.
    const antes = conexoes
    const { port } = servico.address() as AddressInfo
    const url = `https://${host.includes(':') ? `[${host}]` : host}:${port}/`
    await expect(saida.chamar(url)).rejects.toMatchObject({ code: 'invalid-argument' })
    await expect(saida.resolver(host)).rejects.toMatchObject({ code: 'invalid-argument' })
    expect(conexoes).toBe(antes)
  })
})

test('o endereço público desta máquina é recusado como quer que se escreva', async () => {
  // This address is in the public IPv6 range, so only the comparison with the machine's interfaces
  // can refuse it.
  const placa = { address: '2804:14c::5', family: 'IPv6' }
  vi.mocked(networkInterfaces).mockReturnValueOnce({ eth0: [placa as never] })
  await expect(saida.resolver('2804:14C:0:0:0:0:0:5')).rejects.toMatchObject({ code: 'invalid-argument' })
})

test('um endereço público passa', async () => {
  expect(await saida.resolver('200.160.2.3')).toBe('200.160.2.3')
  expect(await saida.resolver('2606:4700::1111')).toBe('2606:4700::1111')
})

test.each(['http://200.160.2.3/', 'file:///etc/passwd', 'ftp://200.160.2.3/', 'exemplo'])(
  'só https sai: %s',
  async url => {
    // The first row has an accepted protocol and is refused later, for not being a released
    // address; the others fail at once.
    await expect(saida.chamar(url)).rejects.toMatchObject({
      code: 'invalid-argument',
      message: expect.stringContaining('https'),
    })
  },
)

test('o pedido vai e a resposta volta inteira, também a de erro', async () => {
  const pedido = { method: 'POST', headers: { 'x-chave': 'abc' }, body: 'olá' } as const
  const { status, headers, corpo } = await comUmLiberado.chamar(local('/'), pedido)
  expect([status, headers['x-eco'], corpo.toString()]).toEqual([418, 'abc', 'olá'])
})

test('um desvio não é seguido: quem chamou recebe para onde ia', async () => {
  const antes = conexoes
  expect(await comUmLiberado.chamar(local('/desvia'))).toMatchObject({ status: 302, desvio: local('/outro?a=1') })
  expect(conexoes).toBe(antes + 1)
})

test.each([
  ['que não responde', '/cala', 'deadline-exceeded', 300],
  ['que responde demais', '/enche', 'resource-exhausted'],
  ['que para no meio', '/corta', 'unavailable'],
  ['que muda de protocolo', '/muda', 'unavailable'],
])('um serviço %s não prende nem enche o servidor', async (_, caminho, code, prazoMs = 30_000) => {
  // The service sends 5,000 bytes, one more than the 4,999 allowed. Only the silent path gets a
  // 300 ms deadline; with 30 seconds, the other rows must fail for their own reason.
  await expect(comUmLiberado.chamar(local(caminho), { prazoMs, maximo: 4_999 })).rejects.toMatchObject({ code })
})

test('o nome que muda de endereço no meio só leva ao que foi conferido', async () => {
  const em = (...ips: string[]) => ips.map(address => ({ address, family: 4 })) as never
  const soUm = new Saida({ variaveis: { SAIDA_LIBERADA: '127.0.0.2' } })
  const url = local('/onde').replace('127.0.0.1', 'muda.example')
  const buscas = vi.mocked(lookup).mockClear()
  buscas.mockResolvedValueOnce(em('127.0.0.2')).mockResolvedValueOnce(em('127.0.0.1'))
  expect((await soUm.chamar(url)).corpo.toString()).toBe('127.0.0.2')
  await expect(soUm.chamar(url)).rejects.toMatchObject({ code: 'invalid-argument' })
  // Of the two addresses found, only the released one may be used, though it comes second.
  buscas.mockResolvedValueOnce(em('127.0.0.1', '127.0.0.2'))
  expect((await soUm.chamar(url)).corpo.toString()).toBe('127.0.0.2')
})
