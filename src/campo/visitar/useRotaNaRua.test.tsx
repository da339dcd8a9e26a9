// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { useIntervaloDaPosicaoMs } from '@/cadastro/organizacao/intervaloDaPosicao'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { lerExecucaoVisita, lerRotaDeVisita } from './leitura'
import { useRotaNaRua } from './useRotaNaRua'

/**
 * The environment and its database are set up once and shared by the tests below, so each test
 * writes its visit under a document id of its own: v, dois and volta.
 */
const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
const Dentro = ({ children }: { children: ReactNode }) => (
  <AuthProvider>
    <ProvedorDeAvisos>{children}</ProvedorDeAvisos>
  </AuthProvider>
)

/**
 * About 0.1 degrees against posts at 5 degrees with a 100 m radius: far outside the fence, and
 * precise enough that in the second test one reading is enough to record the departure.
 */
const EXATA = { latitude: 0.1, longitude: 0.1, accuracy: 5 }
/**
 * Does nothing until the hook starts watching; watchPosition then swaps in a function that feeds
 * the hook's own callback.
 */
let ler = (_coords: typeof EXATA) => {}
const gps = {
  watchPosition(achou: (posicao: object) => void) {
    // The timestamp comes from Date.now, so it follows the clock the tests move.
    ler = coords => achou({ coords, timestamp: Date.now() })
    return 1
  },
  getCurrentPosition() {},
  clearWatch() {},
}
// Has to be in place before a hook renders, because watching starts from navigator.geolocation.
Object.defineProperty(navigator, 'geolocation', { value: gps, configurable: true })

/** A posição chega ao telefone, e o que ele tiver para dizer dela, ao servidor. */
async function lerPosicao(coords = EXATA) {
  await act(async () => ler(coords))
  // The write caused by a reading is not awaited by the hook, so the queue is emptied here before
  // a test looks at the database.
  await pagina.nuvem.esvaziarFila(30_000)
}

test('o mapa recebe a posição de tanto em tanto tempo quanto a empresa escolheu, e a trilha não cresce com isso', async () => {
  const { banco, uids } = servidor
  await banco.atualizar(`orgs/alfa/usuarios/${uids.Operacional}`, { funcionarioId: 'f1' })
  await banco.gravar('orgs/alfa/config/dp', { intervaloRastreioSeg: 30 })
  const parada = { postoId: 'a', postoNome: 'Portaria', lat: 5, lng: 5, raioM: 100, ordem: 1 }
  const guardada = { rotaId: 'r1', supervisorId: 'f1', status: 'em_andamento', visitas: [{ postoId: 'a' }], trilha: [] }
  await banco.gravar('orgs/alfa/visitas_execucoes/v', guardada)
  const execucao = lerExecucaoVisita({ ...guardada, id: 'v' })
  const rota = lerRotaDeVisita({ id: 'r1', paradas: [parada] })
  const seguir = () => [useIntervaloDaPosicaoMs(), useRotaNaRua({ execucao, rota, veiculos: [] })] as const
  const { result, unmount } = renderHook(seguir, { wrapper: Dentro })
  // The interval comes from the company settings and arrives later than the first render. Readings
  // made before that would be measured against another interval.
  await vi.waitFor(() => expect(result.current[0]).toBe(30_000))

  const inicio = Date.now()
  const depoisDe = async (segundos: number) => {
    // Without fake timers this replaces just the date, which then stands still; real timers keep
    // running, so the queue and waitFor still work. The frozen clock is also what lets em be
    // compared exactly.
    vi.setSystemTime(inicio + segundos * 1000)
    const em = new Date().toISOString()
    await lerPosicao()
    const { ultimaPosicao, trilha } = (await banco.ler<typeof execucao>('orgs/alfa/visitas_execucoes/v'))!
    return [ultimaPosicao?.em === em, trilha.length]
  }
  // With a 30 s interval: at 0 s the position goes up and opens the trail; at 20 s nothing is
  // sent; at 40 s the position is refreshed without a new point; at 300 s the trail gains its
  // second point.
  expect([await depoisDe(0), await depoisDe(20), await depoisDe(40), await depoisDe(300)]).toEqual([
    [true, 1],
    [false, 1],
    [true, 1],
    [true, 2],
  ])
  vi.useRealTimers()
  unmount()
})

test('o aparelho que ficou aberto noutro lugar não diz que o supervisor saiu do posto em que está', async () => {
  const { banco } = servidor
  const caminho = 'orgs/alfa/visitas_execucoes/dois'
  const parada = { postoId: 'a', postoNome: 'Portaria', lat: 5, lng: 5, raioM: 100, ordem: 1 }
  const visitas = [{ postoId: 'a', chegadaEm: new Date().toISOString() }]
  const guardada = { rotaId: 'r1', supervisorId: 'f1', status: 'em_andamento', visitas, trilha: [], aparelho: 'outro' }
  await banco.gravar(caminho, guardada)
  const rota = lerRotaDeVisita({ id: 'r1', paradas: [parada] })
  const naRua = (dados: object) => ({ execucao: lerExecucaoVisita({ ...dados, id: 'dois' }), rota, veiculos: [] })
  const { result, rerender, unmount } = renderHook(useRotaNaRua, { initialProps: naRua(guardada), wrapper: Dentro })
  const depoisDeLer = async () => {
    await lerPosicao()
    return (await banco.ler<typeof result.current.execucao>(caminho))!
  }
  // Equality with the whole stored document proves that the reading wrote nothing: no position, no
  // trail point, no departure.
  expect(await depoisDeLer()).toEqual({ id: 'dois', ...guardada })

  expect(result.current.noutroAparelho).toBe(true)
  result.current.seguirComEste()
  await vi.waitFor(async () => expect((await banco.ler<typeof guardada>(caminho))?.aparelho).not.toBe('outro'))
  // The hook learns who follows the route from its props, so the document just changed has to be
  // handed back to it.
  rerender(naRua((await banco.ler(caminho))!))
  expect(result.current.noutroAparelho).toBe(false)
  const seguida = await depoisDeLer()
  // The same far reading that was ignored before now gives one trail point and closes the visit.
  expect([seguida.trilha.length, !!seguida.visitas[0]?.saidaEm]).toEqual([1, true])
  unmount()
})

test('a saída de que um aparelho desconfiava, antes de a pessoa andar com outro, não se confirma horas depois', async () => {
  const { banco } = servidor
  const caminho = 'orgs/alfa/visitas_execucoes/volta'
  const parada = { postoId: 'a', postoNome: 'Portaria', lat: 5, lng: 5, raioM: 100, ordem: 1 }
  const visitas = [{ postoId: 'a', chegadaEm: new Date().toISOString() }]
  const guardada = { rotaId: 'r1', supervisorId: 'f1', status: 'em_andamento', visitas, trilha: [] }
  await banco.gravar(caminho, guardada)
  const rota = lerRotaDeVisita({ id: 'r1', paradas: [parada] })
  // Built from the initial document each time, so the props differ just in the device; what the
  // hook wrote is checked in the database.
  const com = (aparelho?: string) => ({
    execucao: lerExecucaoVisita({ ...guardada, id: 'volta', ...(aparelho && { aparelho }) }),
    rota,
    veiculos: [],
  })
  const { rerender, unmount } = renderHook(useRotaNaRua, { initialProps: com(), wrapper: Dentro })
  const inicio = Date.now()
  const saiu = async (segundos: number) => {
    vi.setSystemTime(inicio + segundos * 1000)
    // 0.01 degrees of latitude is about 1.1 km, well beyond the 100 m radius, but an accuracy of
    // 100 m leaves the first reading as a suspicion that a later one must confirm.
    await lerPosicao({ latitude: 5.01 + segundos / 1e6, longitude: 5, accuracy: 100 })
    return !!(await banco.ler<ReturnType<typeof com>['execucao']>(caminho))!.visitas[0]!.saidaEm
  }
  const vezes = [await saiu(0)]
  rerender(com('outro'))
  vezes.push(await saiu(1_800))
  rerender(com())
  vezes.push(await saiu(3_600), await saiu(3_620))
  // The suspicion from 0 s is dropped at 1,800 s, when another device has the route. The reading
  // at 3,600 s therefore starts a new one, and 3,620 s confirms it.
  expect(vezes).toEqual([false, false, false, true])
  vi.useRealTimers()
  unmount()
})
