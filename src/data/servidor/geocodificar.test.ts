/*
 * Exercises the geocoding functions end to end against a local HTTP server that plays the external
 * geocoder. A test queues the replies in `respostas`; the server takes one off per request and
 * records the query parameters in `pedidos`. Both are shared by the tests, so each one fills the
 * queue it needs and clears `pedidos` before counting. The test server and its database live
 * through the whole file, so usage recorded by one test is still there for the next.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { enderecoDaPosicao, geocodificarEndereco } from '../endereco/geocodeGoogle'

/**
 * The number appears in the address text and in its own component. The latitude has ten decimals
 * so that rounding shows: -23.5512345678 must come back as -23.551235.
 */
const achado = (numero: string) => ({
  formatted_address: `Rua Augusta, ${numero} - Consolação, São Paulo - SP`,
  geometry: { location: { lat: -23.5512345678, lng: -46.65 } },
  address_components: [
    { long_name: numero, short_name: numero, types: ['street_number'] },
    { long_name: 'Rua Augusta', short_name: 'R. Augusta', types: ['route'] },
    { long_name: 'São Paulo', short_name: 'SP', types: ['administrative_area_level_1', 'political'] },
  ],
})

let servico: Server
let servidor: ServidorDeTeste
let pagina: PaginaDeTeste
let respostas: unknown[] = []
let pedidos: URLSearchParams[] = []

beforeAll(async () => {
  // Replies go out in order of arrival. With the queue empty, the body is empty and not JSON, so a
  // test must queue one reply per expected request.
  servico = createServer((pedido, resposta) => {
    pedidos.push(new URL(pedido.url ?? '', 'http://servico').searchParams)
    resposta.end(JSON.stringify(respostas.shift()))
  })
  // Port 0 lets the system choose a free port. Listening has to finish first, because `address()`
  // supplies the port written into the variables below.
  await new Promise<void>(pronto => servico.listen(0, '127.0.0.1', pronto))
  servidor = await abrirServidorDeTeste({
    variaveis: {
      GEOCODIFICADOR_CHAVE: 'chave-de-teste',
      GEOCODIFICADOR_ENDERECO: `http://127.0.0.1:${(servico.address() as AddressInfo).port}/`,
    },
  })
  pagina = await entrarComo(servidor, 'Operacional')
})

afterAll(async () => {
  await pagina.fechar()
  await servidor.fechar()
  servico.close()
})

test('a página recebe o endereço com o número pedido na frente, e a consulta entra na conta do cliente', async () => {
  respostas = [
    { status: 'OK', results: [achado('12'), achado('500')] },
    { status: 'OK', results: [achado('12')] },
  ]
  pedidos = []
  const resposta = await geocodificarEndereco('Rua Augusta 500', '500')
  // The service answers with 12 before 500; the match with the requested '500' must move to the
  // front, which gives true, then false.
  expect(resposta?.resultados.map(r => r.numeroConfere)).toEqual([true, false])
  expect(resposta?.resultados[0]).toMatchObject({ lat: -23.551235, partes: { logradouro: 'Rua Augusta', uf: 'SP' } })
  expect(await enderecoDaPosicao(-23.55, -46.65)).toContain('Rua Augusta, 12')
  expect(pedidos.map(p => p.get('address') ?? p.get('latlng'))).toEqual(['Rua Augusta 500', '-23.55,-46.65'])
  const [uso] = await servidor.banco.buscar<{ orgId: string; consultas: number }>('uso_geocodificador')
  // One search by address and one by position make 2. The exact count holds because no earlier
  // test has consulted the service.
  expect(uso).toMatchObject({ orgId: 'alfa', consultas: 2 })
})

test('só consulta quem tem mapas nas suas telas, e ninguém gasta sem fim', async () => {
  const colaborador = await abrirPagina(servidor, 'Colaborador')
  const doColaborador = noServidor<typeof import('./geocodificar.funcao')>('geocodificar', colaborador)
  await expect(doColaborador({ endereco: 'Rua' })).rejects.toMatchObject({ code: 'permission-denied' })
  await colaborador.fechar()

  const rh = await abrirPagina(servidor, 'RH')
  const doRh = noServidor<typeof import('./geocodificar.funcao')>('geocodificar', rh)
  // 400 replies for 310 calls: the queue cannot run out, so a refusal can only come from the
  // limit.
  respostas = Array.from({ length: 400 }, () => ({ status: 'OK', results: [] }))
  pedidos = []
  const todas = await Promise.allSettled(Array.from({ length: 310 }, () => doRh({ endereco: 'Rua' })))
  const recusas = todas.flatMap(uma => (uma.status === 'rejected' ? [uma.reason.code] : []))
  // 300 requests arrive and 10 calls are refused, which also shows that a refused call never
  // reaches the service.
  expect([pedidos.length, recusas]).toEqual([300, Array(10).fill('resource-exhausted')])
  await rh.fechar()
})

test.each([
  ['OVER_QUERY_LIMIT', 'resource-exhausted'],
  ['REQUEST_DENIED', 'failed-precondition'],
  ['UNKNOWN_ERROR', 'unavailable'],
])('a recusa %s chega como %s, sem a chave', async (status, code) => {
  respostas = [{ status }]
  const chamar = noServidor<typeof import('./geocodificar.funcao')>('geocodificar')
  // The rejection becomes a value so that both its code and its text can be examined. A call that
  // succeeded would fail the check on `code`.
  const erro = await chamar({ endereco: 'Rua Augusta' }).catch((e: Error) => e)
  expect(erro).toMatchObject({ code })
  // JSON leaves out an Error's own `message`, which is not enumerable; `String` adds it to the
  // text searched for the key.
  expect(JSON.stringify(erro) + String(erro)).not.toContain('chave-de-teste')
})
