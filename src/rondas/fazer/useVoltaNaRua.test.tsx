// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { useIntervaloDaPosicaoMs } from '@/cadastro/organizacao/intervaloDoGps'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { useVoltaNaRua } from './useVoltaNaRua'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Admin')
const Dentro = ({ children }: { children: ReactNode }) => (
  <AuthProvider>
    <ProvedorDeAvisos>{children}</ProvedorDeAvisos>
  </AuthProvider>
)

let ler = () => {}
const gps = {
  watchPosition(achou: (posicao: object) => void) {
    ler = () => achou({ coords: { latitude: 0.1, longitude: 0.1, accuracy: 5 }, timestamp: Date.now() })
    return 1
  },
  clearWatch() {},
}
Object.defineProperty(navigator, 'geolocation', { value: gps, configurable: true })

test.each([
  [10, [true, true, true]],
  [50, [false, true, false]],
] as const)(
  'com %i segundos entre duas posições, o mapa recebe a dos 20, 55 e 70',
  async (intervaloRastreioSeg, esperado) => {
    const id = `e${intervaloRastreioSeg}`
    const caminho = `orgs/alfa/rondas_execucoes/${id}`
    const execucao = { rondaId: 'r', status: 'em_andamento', passagens: [], trilha: [], totalCheckpoints: 1 }
    await servidor.banco.gravar('orgs/alfa/config/dp', { intervaloRastreioSeg })
    await servidor.banco.gravar(caminho, execucao)
    const ronda = { id: 'r', nome: 'Pátio', checkpoints: [{ id: 'c', nome: 'Portão', lat: 5, lng: 5 }] }
    const volta = { ...execucao, id }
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
    await vi.waitFor(() => expect(result.current).toBe(intervaloRastreioSeg * 1000))
    const inicio = Date.now()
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
