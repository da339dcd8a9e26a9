/*
 * Exercises the transport route request from the client call through the server function to a fake
 * routes service on a local port. The tests share `resposta`, which the fake service returns to
 * each request, and `pedido`, which keeps the last request it received; a test sets the first
 * before calling and may read the second after. They also share one signed-in page, opened by the
 * first test, so their order matters.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { tracarRotaTransporte } from '../transporte/rotaTransporte'

/**
 * With an empty short name, as in the BRT step below, the expected line comes from `name`.
 */
const onibus = (nameShort: string, name = '') => ({
  travelMode: 'TRANSIT',
  transitDetails: { transitLine: { name, nameShort, agencies: [{ name: 'Viação' }], vehicle: { type: 'BUS' } } },
})
const PEDIDO = {
  origem: 'Rua das Laranjeiras, 210',
  destinoLat: -22.9,
  destinoLng: -43.2,
  chegadaISO: '2026-06-01T10:00:00.000Z',
}

let servico: Server
let servidor: ServidorDeTeste
let pagina: PaginaDeTeste
let resposta: unknown
let pedido: { corpo: { travelMode?: string; arrivalTime?: string }; chave: unknown }

beforeAll(async () => {
  servico = createServer((req, res) => {
    let corpo = ''
    req.on('data', parte => {
      corpo += parte
    })
    req.on('end', () => {
      pedido = { corpo: JSON.parse(corpo), chave: req.headers['x-goog-api-key'] }
      res.end(JSON.stringify(resposta))
    })
  })
  // Port 0 lets the system pick a free one, so the address can be built only after listening has
  // started.
  await new Promise<void>(pronto => servico.listen(0, '127.0.0.1', pronto))
  const ROTAS_ENDERECO = `http://127.0.0.1:${(servico.address() as AddressInfo).port}/`
  servidor = await abrirServidorDeTeste({ variaveis: { ROTAS_CHAVE: 'chave-de-teste', ROTAS_ENDERECO } })
})
afterAll(async () => {
  await pagina.fechar()
  await servidor.fechar()
  servico.close()
})

test('o serviço recebe a hora de chegar, e a página, só os trechos que se pagam', async () => {
  pagina = await entrarComo(servidor, 'RH')
  // The walk is not a paid leg: its 300 s appear only as caminhadaMin 5, while the route's 3120 s
  // give duracaoMin 52. The second route, nothing but a walk, is left out of the result.
  const steps = [{ travelMode: 'WALK', staticDuration: '300s' }, onibus('483'), onibus('', 'BRT Transoeste')]
  resposta = {
    routes: [
      { duration: '3120s', legs: [{ steps }] },
      { duration: '60s', legs: [{ steps: [steps[0]] }] },
    ],
  }
  expect(await tracarRotaTransporte(PEDIDO)).toEqual({
    rotas: [
      {
        trechos: [
          { modo: 'onibus', linha: '483', operadora: 'Viação' },
          { modo: 'brt', linha: 'BRT Transoeste', operadora: 'Viação' },
        ],
        duracaoMin: 52,
        caminhadaMin: 5,
      },
    ],
  })
  expect(pedido).toMatchObject({
    corpo: { travelMode: 'TRANSIT', arrivalTime: PEDIDO.chegadaISO },
    chave: 'chave-de-teste',
  })
})

test('um lote inteiro passa, de três em três', async () => {
  resposta = { routes: [] }
  let faltam = 400
  const tracar = async () => {
    // The three loops share one counter. Test and decrement run before the await, so no turn is
    // taken twice and 400 calls are made in total, at most three at once.
    while (faltam-- > 0) expect(await tracarRotaTransporte(PEDIDO)).toEqual({ rotas: [] })
  }
  await Promise.all([tracar(), tracar(), tracar()])
})

test.each([
  ['RESOURCE_EXHAUSTED', 'A cota do serviço de rotas acabou por hoje.'],
  ['UNKNOWN', 'O serviço de rotas não respondeu.'],
])('a recusa %s vira uma frase para a tela', async (status, frase) => {
  resposta = { error: { status } }
  await expect(tracarRotaTransporte(PEDIDO)).rejects.toMatchObject({ name: 'RotaIndisponivelError', message: frase })
})

test('o endereço de alguém só sai pela mão de quem pode ler a ficha', async () => {
  // The page is replaced by one without access to employee records. It stays that way, so this
  // test has to come last.
  await pagina.fechar()
  pagina = await entrarComo(servidor, 'Operacional')
  await expect(tracarRotaTransporte(PEDIDO)).rejects.toThrow('Não consegui traçar a rota')
})
