/*
 * Exercises the failure telemetry from the bucket on the device to the records in the test
 * server's database. The first test calls the pure function alone; the other two start the
 * telemetry for clock `r` and stop it when they finish. They share one server and the module's
 * state, so failures already recorded there carry over from test to test.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { type BaldesDoAparelho, type FalhasDoRelogio, MS_POR_HORA, registrarFalhaNoBalde } from './falhas'
import {
  conferirArmazenamento,
  enviarFalhasDoRelogio,
  iniciarTelemetriaDoRelogio,
  registrarFalhaDoRelogio,
} from './telemetria'

vi.mock('@/shell/sessao/versao', () => ({ versaoDaPagina: () => 'v1' }))

const { servidor } = await entrarNoAmbienteDeTeste('RH')
await servidor.banco.semGatilhos().gravar('orgs/alfa/dispositivos/r', { ativo: true })
await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, { role: 'Dispositivo', dispositivoId: 'r' })

afterEach(() => {
  vi.unstubAllGlobals()
})

/**
 * Adds up one stage over all the hours, so the result does not depend on the hour in which the
 * test runs.
 */
async function naCentral(etapa: keyof FalhasDoRelogio['contagem']): Promise<number> {
  const horas = await servidor.banco.buscar<FalhasDoRelogio>('orgs/alfa/relogios_falhas')
  return horas.reduce((soma, { contagem }) => soma + (contagem[etapa] ?? 0), 0)
}

test('cada hora tem o seu balde, com a sua última falha; os velhos saem', () => {
  const falhas = [
    ['tela', 1],
    ['cerca', 100.1],
    ['cerca', 100.8],
    ['inventada', 100.9],
    ['ia', 101],
  ] as const
  // Hour 1 falls out once hour 100 is recorded, because the limit is then 28. The times 100.1 and
  // 100.8 share bucket 100, and the unknown stage leaves no trace.
  const { baldes } = falhas.reduce<BaldesDoAparelho>(
    (estado, [etapa, hora]) => registrarFalhaNoBalde(estado, etapa, new TypeError(`às ${hora}`), hora * MS_POR_HORA),
    { baldes: {} },
  )
  expect(Object.values(baldes)).toMatchObject([
    { horaIndice: 100, contagem: { cerca: 2 }, versao: 2, ultima: { codigo: 'TypeError', mensagem: 'às 100.8' } },
    { horaIndice: 101, contagem: { ia: 1 } },
  ])
})

test('sem rede nada sai, e a falha contada durante um envio vai no seguinte', async () => {
  onTestFinished(iniciarTelemetriaDoRelogio('r'))
  registrarFalhaDoRelogio('camera', { codigo: 'negada' })
  vi.stubGlobal('navigator', { onLine: false })
  await enviarFalhasDoRelogio()
  expect(await naCentral('camera')).toBe(0)
  vi.unstubAllGlobals()

  // Not awaited on purpose: the send has already picked its bucket, at version 1, when the second
  // failure raises it to version 2. The server gets 1 first, and the next send brings 2.
  const enviando = enviarFalhasDoRelogio()
  registrarFalhaDoRelogio('camera', { codigo: 'negada' })
  await enviando
  expect(await naCentral('camera')).toBe(1)
  await enviarFalhasDoRelogio()
  expect(await naCentral('camera')).toBe(2)
})

test('o armazenamento quase cheio chega à central', async () => {
  onTestFinished(iniciarTelemetriaDoRelogio('r'))
  // 95 of 100 is 0.95, above the 0.9 limit, so a `fila` failure is recorded.
  vi.stubGlobal('navigator', { storage: { estimate: async () => ({ usage: 95, quota: 100 }) } })
  await conferirArmazenamento()
  await enviarFalhasDoRelogio()
  expect((await servidor.banco.buscar('orgs/alfa/relogios_falhas')).at(-1)).toMatchObject({
    ultimaEtapa: 'fila',
    ultimaMensagem: '95% usado',
  })
})
