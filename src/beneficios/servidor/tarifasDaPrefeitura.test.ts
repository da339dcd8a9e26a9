/*
 * Checks how the city's fare package is downloaded, parsed, cached for a day and guarded by
 * permission. A local HTTP server plays the city and serves whatever `publicado` holds, so a test
 * changes the published package by reassigning it. The saved copy lives on in the test server
 * between tests: later ones rely on what the first stored.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { strToU8, zipSync } from 'fflate'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { baixarFeed } from './conectores/feedDeTarifas'

const buscar = noServidor<typeof import('./tarifasDaPrefeitura.funcao')>('tarifasDaPrefeitura')

/**
 * The rules table mixes awkward input: a byte order mark, a repeated row, a quoted value and an
 * empty route. BUC still counts 2 uses, routes 483 and 100, and BRT counts 1. The validity table
 * uses CRLF line ends.
 */
const pacote = (fareAttributes: string) =>
  zipSync({
    'gtfs/fare_attributes.txt': strToU8(fareAttributes),
    'gtfs/fare_rules.txt': strToU8('\uFEFFfare_id,route_id\nBUC,483\nBUC,483\nBUC,"100"\nBUC,\nBRT,10'),
    'gtfs/feed_info.txt': strToU8('feed_start_date,feed_end_date\r\n20260501,20261231'),
  })

let publicado: Uint8Array = pacote('fare_id,price\nBUC,4.70')
const prefeitura = createServer((_, res) =>
  res.setHeader('Last-Modified', 'Wed, 20 May 2026 12:00:00 GMT').end(publicado),
)
let servidor: ServidorDeTeste
let pagina: PaginaDeTeste

beforeAll(async () => {
  await new Promise<void>(pronto => prefeitura.listen(0, '127.0.0.1', pronto))
  const TARIFAS_RIO_ENDERECO = `http://127.0.0.1:${(prefeitura.address() as AddressInfo).port}/`
  servidor = await abrirServidorDeTeste({ variaveis: { TARIFAS_RIO_ENDERECO } })
  pagina = await entrarComo(servidor, 'RH')
})
afterAll(async () => {
  await pagina.fechar()
  await servidor.fechar()
  prefeitura.close()
})

test('o pacote é lido uma vez por dia, a não ser que se peça de novo', async () => {
  const primeiro = await buscar({ fonte: 'rio' })
  expect(primeiro).toMatchObject({
    usos: { BUC: 2, BRT: 1 },
    dataFeed: '2026-05-20',
    validoDe: '2026-05-01',
    validoAte: '2026-12-31',
  })
  publicado = pacote('fare_id,price\nBUC,5.00')
  // The new price is already published, yet the answer equals the first one: it came from the
  // saved copy. Only `forcar` on the next line reaches the 5.00.
  expect(await buscar({ fonte: 'rio' })).toEqual(primeiro)
  expect((await buscar({ fonte: 'rio', forcar: true })).fareAttributes).toContain('5.00')
})

test.each([
  ['uma página no lugar do pacote', strToU8('<html>Em manutenção</html>'), 'não é um pacote GTFS'],
  ['uma tabela que incha', pacote(' '.repeat(300_000)), 'grande demais'],
])('%s não estraga a cópia guardada', async (_, bytes, frase) => {
  publicado = bytes
  await expect(buscar({ fonte: 'rio', forcar: true })).rejects.toMatchObject({
    message: expect.stringContaining(frase),
    details: { pagina: expect.stringMatching(/^https:/) },
  })
  // Without `forcar` the saved copy answers. Neither bad package contains BUC, so finding it shows
  // that the failed download overwrote nothing.
  expect((await buscar({ fonte: 'rio' })).fareAttributes).toContain('BUC')
})

test('o endereço é do servidor, e a busca, de quem muda os parâmetros', async () => {
  await expect(baixarFeed({ variaveis: {} }, 'rio')).rejects.toThrow('não configurado')
  // The caller picks a source by key, never by address; a URL is not among the enum's keys and is
  // refused as invalid input.
  await expect(buscar({ fonte: 'http://127.0.0.1/' as never })).rejects.toMatchObject({ code: 'invalid-argument' })
  await pagina.fechar()
  pagina = await entrarComo(servidor, 'Operacional')
  await expect(buscar({ fonte: 'rio' })).rejects.toMatchObject({ code: 'permission-denied' })
})
