// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { useIntervaloDaPosicaoMs } from '@/cadastro/organizacao/intervaloDaPosicao'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { useVoltaNaRua } from './useVoltaNaRua'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Admin')
const emCurso = { rondaId: 'r', status: 'em_andamento', passagens: [], trilha: [], totalCheckpoints: 1 }
const Dentro = ({ children }: { children: ReactNode }) => (
  <AuthProvider>
    <ProvedorDeAvisos>{children}</ProvedorDeAvisos>
  </AuthProvider>
)

type Achou = (posicao: object) => void
const dizerOnde = (achou: Achou) =>
  achou({ coords: { latitude: 0.1, longitude: 0.1, accuracy: 5 }, timestamp: Date.now() })
/**
 * Replaced when the hook calls `watchPosition`; from then on each `ler()` delivers one position,
 * stamped with the current `Date`. The watch says nothing by itself, so the tests decide when the
 * GPS speaks.
 */
let ler = () => {}
const gps = {
  watchPosition(achou: Achou) {
    ler = () => dizerOnde(achou)
    return 1
  },
  getCurrentPosition: dizerOnde,
  clearWatch() {},
}
Object.defineProperty(navigator, 'geolocation', { value: gps, configurable: true })

// The gap counts from the last position sent, not the last one read. With 50 s and a first send at
// 0, 20 is too soon, 55 passes, and 70 is only 15 s after 55. Counting from the read at 20 would
// have refused 55 too.
test.each([
  [10, [true, true, true]],
  [50, [false, true, false]],
] as const)(
  'com %i segundos entre duas posições, o mapa recebe a dos 20, 55 e 70',
  async (intervaloRastreioSeg, esperado) => {
    // Both rows write to the same server, so each has its own execution.
    const id = `e${intervaloRastreioSeg}`
    const caminho = `orgs/alfa/rondas_execucoes/${id}`
    await servidor.banco.gravar('orgs/alfa/config/dp', { intervaloRastreioSeg })
    await servidor.banco.gravar(caminho, emCurso)
    const ronda = { id: 'r', nome: 'Pátio', checkpoints: [{ id: 'c', nome: 'Portão', lat: 5, lng: 5 }] }
    const volta = { ...emCurso, id }
    const { result, unmount } = renderHook(
      () => {
        useVoltaNaRua({
          execucao: volta as unknown as ExecucaoRonda,
          ronda: ronda as unknown as Ronda,
          aoBater: () => {},
        })
        return useIntervaloDaPosicaoMs()
      },
      { wrapper: Dentro },
    )
    // The configured interval arrives asynchronously; a position read before it would be judged by
    // another value.
    await vi.waitFor(() => expect(result.current).toBe(intervaloRastreioSeg * 1000))
    const inicio = Date.now()
    // The clock stands still at the chosen second, so an equal `em` proves that this very position
    // was written, not an earlier one. The queue is emptied first because the write reaches the
    // server through it.
    const chegou = async (segundos: number) => {
      vi.setSystemTime(inicio + segundos * 1000)
      const em = new Date().toISOString()
      await act(async () => ler())
      await pagina.nuvem.esvaziarFila(30_000)
      return (await servidor.banco.ler<ExecucaoRonda>(caminho))?.ultimaPosicao?.em === em
    }
    expect(await chegou(0)).toBe(true)
    expect([await chegou(20), await chegou(55), await chegou(70)]).toEqual(esperado)
    vi.useRealTimers()
    unmount()
  },
)

test('quem fica parado no ponto base continua a ser visto, ainda que o GPS só fale uma vez', async () => {
  const caminho = 'orgs/alfa/rondas_execucoes/base'
  await servidor.banco.gravar(caminho, emCurso)
  // Must come before the hook mounts, so that the intervals it creates are the fake ones.
  // `setTimeout` stays real.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: Date.now() })
  // The same coordinates the fake GPS reports, so the phone is standing on the point.
  const checkpoints = [{ id: 'c', nome: 'Guarita', lat: 0.1, lng: 0.1 }]
  const janelasBase = [{ id: 'j', inicio: '00:00', fim: '00:00', pontoIds: ['c'] }]
  const ronda = { id: 'r', nome: 'Noite', tipo: 'permanencia', checkpoints, janelasBase } as unknown as Ronda
  const execucao = { ...emCurso, id: 'base', iniciadaEm: new Date().toISOString() } as unknown as ExecucaoRonda
  const { unmount } = renderHook(() => useVoltaNaRua({ execucao, ronda, aoBater: () => {} }), { wrapper: Dentro })
  const vistoHa = async () => {
    await pagina.nuvem.esvaziarFila(30_000)
    const { ultimaPosicao } = (await servidor.banco.ler<ExecucaoRonda>(caminho))!
    return Date.now() - Date.parse(ultimaPosicao!.em)
  }
  await act(async () => ler())
  expect(await vistoHa()).toBe(0)
  // Ten minutes without another `ler()`: the watch stays silent and only `getCurrentPosition` can
  // still answer. If nothing renewed the position, its age would be 600000 ms, far over the 60000
  // accepted below.
  await act(() => vi.advanceTimersByTimeAsync(10 * 60_000))
  expect(await vistoHa()).toBeLessThanOrEqual(60_000)
  unmount()
  vi.useRealTimers()
})
