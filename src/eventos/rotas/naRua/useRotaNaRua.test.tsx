// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { describe, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { RotaDaNoite } from '../../tipos'
import type { ExecucaoDaRota } from '../../tiposDaNoite'
import { passagensNovas } from './andamento'
import { useRotaNaRua } from './useRotaNaRua'

/**
 * Runs once, before any test, so they all share one signed-in session and one database. They stay
 * apart because each writes its own execution document: `e`, `passou`, `beirada`, `outra-tela`.
 */
const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
const Dentro = ({ children }: { children: ReactNode }) => (
  <AuthProvider>
    <ProvedorDeAvisos>{children}</ProvedorDeAvisos>
  </AuthProvider>
)

/**
 * Does nothing until a hook mounts and calls `watchPosition`, which swaps in a function bound to
 * that hook's callback. Each new mount replaces it, so a reading goes to the latest one.
 */
let ler = (_latitude?: number, _timestamp?: number) => {}
const gps = {
  watchPosition(achou: (posicao: object) => void) {
    // Longitude stays at 0.1, so a test moves along the street by latitude alone.
    ler = (latitude = 0.1, timestamp = Date.now()) =>
      achou({ coords: { latitude, longitude: 0.1, accuracy: 5 }, timestamp })
    return 1
  },
  getCurrentPosition() {},
  clearWatch() {},
}
Object.defineProperty(navigator, 'geolocation', { value: gps, configurable: true })

// The reading at 0.1, 0.1 is hundreds of kilometres from the fence at 5, 5, so it would mark an
// exit if this phone were the one followed. While `aparelho` is `outro`, the hook stops before
// marking anything.
test('o aparelho que ficou aberto noutro lugar não tira o supervisor da casa em que está', async () => {
  const { banco, uids } = servidor
  const caminho = 'orgs/alfa/eventos_rotas_execucoes/e'
  const passagens = [{ localId: 'a', chegadaEm: '2026-12-29T23:00:00.000Z', saidaEm: null, tarefas: [], achados: [] }]
  const guardada = { supervisorUid: uids.Operacional, finalizadaEm: null, passagens, trilha: [], aparelho: 'outro' }
  await banco.gravar(caminho, guardada)
  const lida = async () => (await banco.ler<ExecucaoDaRota>(caminho))!
  const rota = { id: 'r', nome: 'Lapa', paradas: [] } as unknown as RotaDaNoite
  const lugares = new Map([['a', { lat: 5, lng: 5, raioM: 100 }]])
  const { result, rerender, unmount } = renderHook(useRotaNaRua, {
    initialProps: { execucao: await lida(), rota, lugares },
    wrapper: Dentro,
  })
  await act(async () => ler())
  // Emptied before comparing, so that a write still waiting in the queue cannot go unnoticed.
  await pagina.nuvem.esvaziarFila(30_000)
  expect(await lida()).toMatchObject(guardada)

  expect(result.current.noutroAparelho).toBe(true)
  result.current.seguirComEste()
  await vi.waitFor(async () => expect((await lida()).aparelho).not.toBe('outro'))
  // The hook takes the execution from its props, so it learns of the device change only through
  // this rerender. The same far reading then does close the visit.
  rerender({ execucao: await lida(), rota, lugares })
  expect(result.current.noutroAparelho).toBe(false)
  ler()
  await vi.waitFor(async () => expect((await lida()).passagens[0]!.saidaEm).toBeTruthy())
  unmount()
})

describe('numa rua com várias casas', () => {
  const GRAUS_POR_METRO = 1 / 111_195
  const METROS_POR_SEGUNDO = 40 / 3.6
  // Metres along the street. With a 100 m radius, `a` covers -100 to 100 and `vizinha` -40 to 160,
  // so someone at 0 is inside both.
  const METROS = { a: 0, b: 250, c: 500, vizinha: 60 }
  // Two hours back leaves room for readings up to 1210 s: the hook replaces an hour later than
  // now, or earlier than its last reading, with the present one.
  const comeca = Date.now() - 2 * 3_600_000
  const rota = {
    id: 'r',
    nome: 'Lapa',
    permanenciaMinMin: 15,
    obrigacoes: ['Porta'],
    paradas: Object.keys(METROS).map(localId => ({ localId, localNome: localId })),
  } as unknown as RotaDaNoite
  const lugares = new Map(
    Object.entries(METROS).map(([id, metros]) => [id, { lat: metros * GRAUS_POR_METRO, lng: 0.1, raioM: 100 }]),
  )
  const aos = (segundos: number) => new Date(comeca + segundos * 1000).toISOString()
  const estar = (metros: number, segundos: number) =>
    act(async () => ler(metros * GRAUS_POR_METRO, comeca + segundos * 1000))

  async function sair(id: string) {
    const { banco, uids } = servidor
    const caminho = `orgs/alfa/eventos_rotas_execucoes/${id}`
    await banco.gravar(caminho, {
      supervisorUid: uids.Operacional,
      iniciadaEm: aos(0),
      finalizadaEm: null,
      passagens: passagensNovas(rota),
      trilha: [],
    })
    const lida = async () => (await banco.ler<ExecucaoDaRota>(caminho))!
    const abrir = async () =>
      renderHook(useRotaNaRua, { initialProps: { execucao: await lida(), rota, lugares }, wrapper: Dentro })
    // Shows what reached the database. `result.current.passagens` also includes arrivals seen but
    // not yet stored, and the tests rely on that difference.
    const horas = async () => {
      await pagina.nuvem.esvaziarFila(30_000)
      return Object.fromEntries((await lida()).passagens.map(p => [p.localId, [p.chegadaEm, p.saidaEm]]))
    }
    return { lida, abrir, horas }
  }
  const nenhuma = Object.fromEntries(Object.keys(METROS).map(localId => [localId, [null, null]]))

  test('quem só lhes passa à porta não visitou nenhuma, e uma nota prova só a casa de que fala', async () => {
    const { lida, abrir, horas } = await sair('passou')
    const { result, rerender, unmount } = await abrir()
    const chegou = (localId: string) => result.current.passagens.find(p => p.localId === localId)!.chegadaEm
    // A 40 km/h de uma ponta à outra, com um minuto parado no sinal, quase à segunda porta.
    const leituras = Array.from({ length: 60 }, (_, i) => 3 * i)
    const ateOSinal = 48
    for (const segundo of leituras) {
      // Takes the stop out of the driving time: at 78 s he has driven 48 s and stands at 233 m,
      // inside the fence of `b`; at 120 s he has driven 60 s and is at 367 m, out of it.
      const andou = segundo - Math.min(Math.max(segundo - ateOSinal, 0), 60)
      const metros = -300 + andou * METROS_POR_SEGUNDO
      await estar(metros, segundo)
      if (Math.abs(metros) < 50) expect(chegou('a')).not.toBeNull()
    }
    expect(await horas()).toEqual(nenhuma)
    expect(result.current.passagens.filter(({ chegadaEm }) => chegadaEm)).toEqual([])

    // One reading arrives at two houses. The note on `a` stores only the arrival at `a`; the one
    // at `vizinha` is still waiting when he leaves, and is dropped.
    await estar(0, 600)
    expect([chegou('a'), chegou('vizinha'), result.current.continuaEm('a')]).toEqual([aos(600), aos(600), true])
    const anotar = async (localId: string) => {
      await act(async () => void (await result.current.anotar(localId, 'Portão aberto', null)))
      await pagina.nuvem.esvaziarFila(30_000)
      rerender({ execucao: await lida(), rota, lugares })
    }
    await anotar('a')
    expect(await horas()).toEqual({ ...nenhuma, a: [aos(600), null] })
    await estar(900, 660)
    const saiu = { ...nenhuma, a: [aos(600), aos(660)] }
    expect(await horas()).toEqual(saiu)
    // Começou-a à porta da vizinha, e acabou-a já no carro.
    await anotar('vizinha')
    // The note brought back the arrival of 600 s, which the hook remembers per house even after
    // dropping it. That visit is now open and he is far away, so this reading closes it.
    await estar(930, 663)
    expect(await horas()).toEqual({ ...saiu, vizinha: [aos(600), aos(663)] })
    unmount()
  })

  test('quem passou por uma casa e para na seguinte, à beira da cerca dela, não a visitou; o GPS que treme não tira quem lá está', async () => {
    const { abrir, horas } = await sair('beirada')
    const { result, unmount } = await abrir()
    const chegou = () => result.current.passagens.find(p => p.localId === 'c')!.chegadaEm
    await estar(500, 0)
    // At 630 m he is 30 m past the edge of the fence of `c`, which ends at 600. That is too little
    // to drop the arrival at once, but not enough to prove a visit after 15 minutes there.
    await estar(630, 10)
    expect(chegou()).toBe(aos(0))
    await estar(630, 900)
    expect([chegou(), await horas()]).toEqual([null, nenhuma])

    await estar(500, 1000)
    await estar(630, 1100)
    // Back inside before the exit was confirmed, so the visit stays open and keeps its first hour,
    // 1000 s.
    await estar(520, 1200)
    expect(await horas()).toEqual({ ...nenhuma, c: [aos(1000), null] })
    unmount()
  })

  test('a chegada por gravar espera por quem abre outra tela, e conta se só volta à rota já longe', async () => {
    const { abrir, horas } = await sair('outra-tela')
    const antes = await abrir()
    await estar(500, 10)
    antes.unmount()
    // A fresh mount has none of the earlier hook's state; the arrival comes back from the draft
    // kept on the device under the execution's id.
    const depois = await abrir()
    expect(depois.result.current.passagens[2]!.chegadaEm).toBe(aos(10))
    // 1200 s after the arrival, more than the 15 minutes agreed, so it counts even though this
    // first reading is already far off. The exit takes this reading's hour, as no earlier one
    // showed him leaving.
    await estar(2000, 1210)
    expect(await horas()).toEqual({ ...nenhuma, c: [aos(10), aos(1210)] })
    depois.unmount()
  })
})
