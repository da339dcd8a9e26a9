// @vitest-environment happy-dom
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, entrarComo } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import { afterAll, expect, test, vi } from 'vitest'
import { encaixarTrilhaNasVias, encaixarVariasTrilhas } from './encaixarTrilha'
import { useTrilhaNasVias } from './useTrilhaNasVias'

/**
 * Each entry holds the longitudes of one request that reached the fake service; splice(0) empties
 * it, so a test counts only its own.
 */
const pedidos: number[][] = []
/**
 * Once set, this body answers every request until it goes back to null, even across tests.
 */
let recusa: object | null = null

/** Põe cada ponto um pouco ao norte e, como o serviço de verdade, um ponto a mais entre dois. */
const servico = createServer((pedido, resposta) => {
  // Aqui o servidor divide com a página simulada o `fetch` dela, que antes pergunta se a origem pode.
  resposta.setHeader('access-control-allow-origin', '*')
  // The preflight leaves before being recorded, so `pedidos` counts real queries alone.
  if (pedido.method === 'OPTIONS') return void resposta.end()
  const lngs = new URL(pedido.url ?? '', 'http://servico').searchParams
    .get('path')!
    .split('|')
    .map(ponto => Number(ponto.split(',')[1]))
  pedidos.push(lngs)
  // Three points come back as 2 × 3 − 1 = 5; the added midpoints have no originalIndex, which the
  // joining of pieces has to cope with.
  const snappedPoints = lngs.flatMap((longitude, originalIndex) => [
    { location: { latitude: -22.8, longitude }, originalIndex },
    ...(originalIndex < lngs.length - 1 ? [{ location: { latitude: -22.8, longitude: longitude + 0.0005 } }] : []),
  ])
  resposta.end(JSON.stringify(recusa ?? { snappedPoints }))
})
// Port 0 lets the system pick a free one, so the service must be listening before its address is
// read below.
await new Promise<void>(pronto => servico.listen(0, '127.0.0.1', pronto))
afterAll(() => void servico.close())

/**
 * The running server reads this same object on each call, which is why a test can take the key
 * away halfway through.
 */
const variaveis: Record<string, string | undefined> = {
  ROTAS_CHAVE: 'chave-de-teste',
  VIAS_ENDERECO: `http://127.0.0.1:${(servico.address() as AddressInfo).port}/`,
}
const servidor = await abrirServidorDosTestes({ variaveis })
const pagina = await entrarComo(servidor, 'Operacional')
afterAll(() => pagina.fechar())

/**
 * Points lie 0.001 degrees and 30 seconds apart. Latitude −22.9 against the service's −22.8 tells
 * a measured point from a snapped one.
 */
const trilha = (quantas: number) =>
  Array.from({ length: quantas }, (_, i) => ({
    lat: -22.9,
    lng: i / 1000,
    em: new Date(1_772_445_600_000 + i * 30_000).toISOString(),
  }))

test('o mapa começa pela linha do GPS, passa para as ruas e segue com as leituras novas, sem perguntar de novo', async () => {
  const { result, rerender } = renderHook(({ ate }) => useTrilhaNasVias('carro', trilha(ate)), {
    initialProps: { ate: 3 },
  })
  expect(result.current.linha).toHaveLength(3)
  expect(result.current.nasVias).toBeNull()
  await waitFor(() => expect(result.current.nasVias).toHaveLength(5))
  rerender({ ate: 5 })
  // Five snapped points cover the first three readings; the two readings after them are added as
  // measured. Two new readings, moments later, are too few to ask again.
  expect(result.current.nasVias?.map(({ lat }) => lat)).toEqual([-22.8, -22.8, -22.8, -22.8, -22.8, -22.9, -22.9])
  expect(pedidos.splice(0)).toHaveLength(1)
})

test('uma trilha comprida vai em pedaços que se repetem na emenda, e volta inteira, sem ponto dobrado', async () => {
  const caminho = await encaixarTrilhaNasVias(trilha(250))
  // Pedem-se ao mesmo tempo, e chegam por qualquer ordem.
  pedidos.sort(([um], [outro]) => um! - outro!)
  // The pieces are 0–99, 90–189 and 180–249: each later one starts ten points back.
  expect(pedidos.map(({ length }) => length)).toEqual([100, 100, 70])
  // 250 points and 249 midpoints make 499. The later pieces lose their first 19 points (ten
  // repeated and the nine between them), giving 199 + 180 + 120.
  expect(caminho?.map(({ lng }) => Math.round(lng * 10_000))).toEqual(Array.from({ length: 499 }, (_, i) => i * 5))

  recusa = { error: { status: 'RESOURCE_EXHAUSTED' } }
  const motivos = vi.fn()
  expect(
    await encaixarVariasTrilhas(
      [
        { id: 'a', trilha: trilha(3) },
        { id: 'b', trilha: trilha(3) },
      ],
      motivos,
    ),
  ).toEqual(new Map())
  // Both trails are refused, yet the reason is told once.
  expect(motivos.mock.calls).toEqual([['a cota do serviço de vias acabou']])
})

test('sem a chave do serviço fica a linha do GPS', async () => {
  variaveis.ROTAS_CHAVE = undefined
  const motivos = vi.fn()
  expect(await encaixarTrilhaNasVias(trilha(3), motivos)).toBeNull()
  expect(motivos.mock.calls).toEqual([['não configurado']])
})

test('quem não tem mapas de trajetos nas telas não gasta o serviço pago', async () => {
  const colaborador = await abrirPagina(servidor, 'Colaborador')
  const encaixar = noServidor<typeof import('./servidor/encaixarNasVias.funcao')>('encaixarNasVias', colaborador)
  await expect(encaixar({ pontos: trilha(2) })).rejects.toMatchObject({ code: 'permission-denied' })
  await colaborador.fechar()
})

test('cada pessoa gasta o serviço pago até um limite, por mais comprida que seja a trilha de cada chamada', async () => {
  // Earlier tests leave the key removed, the refusal on and requests recorded, so all three are
  // reset here.
  variaveis.ROTAS_CHAVE = 'chave-de-teste'
  recusa = null
  pedidos.splice(0)
  const cliente = await abrirPagina(servidor, 'Cliente')
  const encaixar = noServidor<typeof import('./servidor/encaixarNasVias.funcao')>('encaixarNasVias', cliente)
  const semana = { pontos: trilha(5_000) }
  // 5,000 points make 56 pieces, so five calls spend 280 of the 300 allowed and a sixth would
  // reach 336.
  for (let vez = 0; vez < 5; vez++) expect((await encaixar(semana)).origem).toBe('vias')
  await expect(encaixar(semana)).rejects.toMatchObject({ code: 'resource-exhausted' })
  expect(pedidos.length).toBeLessThanOrEqual(300)
  // 500 points make 6 pieces, and 286 still fits: the refused call must not have used up the
  // allowance.
  expect((await encaixar({ pontos: trilha(500) })).origem).toBe('vias')
  await cliente.fechar()
})
