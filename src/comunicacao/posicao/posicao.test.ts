/*
 * Exercises position sharing against a test server, signed in as one Colaborador. The tests share
 * that server's database and run in order, so what one leaves behind is there for the next: the
 * live position written by the first is what the ping test compares before and after. Reads
 * through banco look at stored data directly, while the client functions are subject to the access
 * rules. Browser globals and the clock are replaced per test and restored after it.
 */
import {
  apagarDocumento,
  atualizarDocumento,
  bancoDeDados,
  documentoPorCaminho,
  gravarDocumento,
} from '@nuvem/cliente/banco'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { compartilharPosicao } from './compartilhar'
import { lerEstadoDoRastreador } from './estadoDoRastreador'
import { DIAS_DO_RASTRO } from './historico'
import { responderPing } from './posicaoAoVivo'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const { servidor } = await entrarNoAmbienteDeTeste('Colaborador')
const { banco, uids } = servidor
const MEU = uids.Colaborador
const EU = { uid: MEU, nome: 'Marta', role: 'Colaborador' }
const aoVivo = () => banco.ler(`${RAIZ}/equipe_localizacoes/${MEU}`)
const rastro = () => banco.buscar<{ dia: string }>(`${RAIZ}/equipe_rastro`)

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('três telas pedem e o aparelho é seguido uma vez; a central recebe uma posição a cada meio minuto', async () => {
  // Only Date is faked, so the real timers behind vi.waitFor keep running while the test moves the
  // clock by hand.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  const clearWatch = vi.fn()
  const watchPosition = vi.fn((_aoLer: (lida: object) => void) => 7)
  vi.stubGlobal('navigator', { geolocation: { watchPosition, clearWatch } })
  // The third caller passes a copy, so the single watch expected at the end cannot depend on
  // callers sharing one object.
  const [parar, ...outras] = [compartilharPosicao(EU), compartilharPosicao(EU), compartilharPosicao({ ...EU })]
  const ler = (lat: number, segundos: number) => {
    vi.setSystemTime(Date.now() + segundos * 1000)
    watchPosition.mock.calls[0]![0]({ coords: { latitude: lat, longitude: -43.2, accuracy: 9.6 }, timestamp: 0 })
  }
  // The readings land at 0, 10, 10 and 30 seconds. The expected peso of 2 with parado true fits
  // the first and last, -22.9 and -22.90001; the jump to -22.8 and the zero latitude must leave no
  // mark. Accuracy 9.6 is expected back as 10.
  ler(-22.9, 0)
  ler(-22.8, 10)
  ler(0, 0)
  ler(-22.90001, 20)
  await vi.waitFor(async () => expect(await aoVivo()).toMatchObject({ ...EU, precisaoM: 10, parado: true, peso: 2 }))
  expect(await rastro()).toMatchObject([{ uid: MEU, nome: 'Marta', lat: -22.9, precisaoM: 10, dia: hoje() }])

  // The callback captured earlier still delivers readings. Without a connection
  // gravarPosicaoAoVivo returns before writing, so peso stays 2 while the trail gains a point.
  vi.stubGlobal('navigator', { onLine: false })
  ler(-22.7, 60)
  await vi.waitFor(async () => expect(await rastro()).toHaveLength(2))
  expect(await aoVivo()).toMatchObject({ peso: 2 })

  // Releasing two of the three callers must keep the watch alive; only the last release clears it,
  // with the id 7 that the stub returned.
  for (const soltar of outras) soltar()
  expect(clearWatch).not.toHaveBeenCalled()
  parar()
  expect([watchPosition.mock.calls.length, clearWatch.mock.calls]).toEqual([1, [[7]]])
})

test('sem GPS, o pedido da central fica respondido e a última posição continua como estava', async () => {
  // responderPing updates the ping and swallows failures, so the document is put there first.
  await banco.gravar(`${RAIZ}/equipe_pings/${MEU}`, { criadoEm: 'x' })
  const antes = await aoVivo()
  vi.stubGlobal('navigator', {})
  await responderPing(MEU, 'Marta', 'Colaborador', 50)
  expect(await banco.ler(`${RAIZ}/equipe_pings/${MEU}`)).toMatchObject({ atendidoEm: expect.any(String) })
  expect(await aoVivo()).toEqual(antes)
})

test('cada um só diz onde ele mesmo está, e só marca o que a central lhe mandou', async () => {
  const doc = (caminho: string) => documentoPorCaminho(bancoDeDados, `${RAIZ}/${caminho}`)
  const outro = uids.Operacional
  await banco.gravar(`${RAIZ}/equipe_avisos/${MEU}`, { texto: 'Volte à base' })
  await banco.gravar(`${RAIZ}/equipe_rastro/${MEU}_1`, { uid: MEU, dia: hoje() })
  // These are functions rather than started promises, so each write begins inside the loop, with
  // its expect already attached to catch the rejection.
  const recusadas = [
    () => gravarDocumento(doc(`equipe_localizacoes/${outro}`), { uid: outro, lat: 1, lng: 1 }),
    () => gravarDocumento(doc(`equipe_localizacoes/${MEU}`), { uid: outro, lat: 1, lng: 1 }),
    () => gravarDocumento(doc(`equipe_rastro/${outro}_1`), { uid: outro }),
    () => atualizarDocumento(doc(`equipe_rastro/${MEU}_1`), { lat: 1 }),
    () => atualizarDocumento(doc(`equipe_avisos/${MEU}`), { texto: 'Pode ir embora' }),
    () => gravarDocumento(doc(`equipe_pings/${outro}`), {}),
  ]
  for (const gravar of recusadas) await expect(gravar()).rejects.toMatchObject({ code: 'permission-denied' })
  // The same notice whose texto could not be changed above accepts lidoEm from its recipient.
  await atualizarDocumento(doc(`equipe_avisos/${MEU}`), { lidoEm: 'agora' })

  const central = await abrirPagina(servidor, 'Operacional')
  onTestFinished(() => central.fechar())
  const daCentral = (colecao: string) => documentoPorCaminho(central.nuvem.banco, `${RAIZ}/${colecao}/${MEU}`)
  await gravarDocumento(daCentral('equipe_pings'), {})
  await expect(atualizarDocumento(daCentral('equipe_localizacoes'), { lat: 1 })).rejects.toThrow()
  await apagarDocumento(daCentral('equipe_localizacoes'))

  const cliente = await abrirPagina(servidor, 'Cliente')
  onTestFinished(() => cliente.fechar())
  // Path and data both carry the client's own uid, so the refusal cannot come from writing for
  // someone else.
  const noMapa = documentoPorCaminho(cliente.nuvem.banco, `${RAIZ}/equipe_localizacoes/${uids.Cliente}`)
  await expect(gravarDocumento(noMapa, { uid: uids.Cliente, lat: 1, lng: 1 })).rejects.toThrow()
})

test('o rastro antigo é esquecido', async () => {
  // With 90 days of retention these are today, 90 and 91 days ago. The routine deletes strictly
  // before the cutoff, so day 90 stays and day 91 goes.
  const dias = [0, DIAS_DO_RASTRO, DIAS_DO_RASTRO + 1].map(atras => somarDias(hoje(), -atras))
  for (const dia of dias) await banco.gravar(`${RAIZ}/equipe_rastro/antigo_${dia}`, { uid: 'antigo', dia })
  await servidor.rotinas.rodar('esquecerRastro', AMBIENTE_DE_TESTE)
  // Earlier tests left their own trail entries, hence the prefix filter.
  const ficaram = (await rastro()).filter(({ id }) => id.startsWith('antigo_'))
  expect(ficaram.map(({ dia }) => dia).sort()).toEqual([dias[1], dias[0]])
})

// In the first row -5 becomes 0 and 'sim' becomes false, since only a real true counts. In the
// second, Number.isFinite does not convert the string '3', so the whole answer is null.
test.each([
  [
    { pendentes: 3, semGpsDesde: -5, ultimaLeitura: 9, gpsDesligado: 'sim' },
    { pendentes: 3, semGpsDesde: 0, ultimaLeitura: 9, gpsDesligado: false },
  ],
  [{ pendentes: '3' }, null],
])('o que o rastreador do aplicativo responde: %j', async (estado, lido) => {
  vi.stubGlobal('ponteDoAplicativo', { rastreador: { estado: async () => estado } })
  const resposta = await lerEstadoDoRastreador()
  if (lido) expect(resposta).toMatchObject(lido)
  else expect(resposta).toBeNull()
})
