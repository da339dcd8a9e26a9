// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { RotaDaNoite } from '../../tipos'
import type { ExecucaoDaRota } from '../../tiposDaNoite'
import { useRotaNaRua } from './useRotaNaRua'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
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
  getCurrentPosition() {},
  clearWatch() {},
}
Object.defineProperty(navigator, 'geolocation', { value: gps, configurable: true })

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
  await pagina.nuvem.esvaziarFila(30_000)
  expect(await lida()).toMatchObject(guardada)

  expect(result.current.noutroAparelho).toBe(true)
  result.current.seguirComEste()
  await vi.waitFor(async () => expect((await lida()).aparelho).not.toBe('outro'))
  rerender({ execucao: await lida(), rota, lugares })
  expect(result.current.noutroAparelho).toBe(false)
  ler()
  await vi.waitFor(async () => expect((await lida()).passagens[0]!.saidaEm).toBeTruthy())
  unmount()
})
