// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import type { Evento } from '@/eventos/tipos'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { RelatorioDaNoite } from '../tipos'
import { useRelatorioDaNoite } from './useRelatorioDaNoite'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
const RAIZ = `orgs/${lerOrgIdAtual()}`
const evento = { id: 'n1', localId: 'l', clienteId: null, data: '2026-10-20', escalados: [] } as unknown as Evento
/**
 * The id is the last part of the document's path, so it is taken out of the stored content.
 */
const { id: _, ...noite } = evento
await servidor.banco.gravar(`${RAIZ}/eventos/n1`, noite)

const Dentro = ({ children }: { children: ReactNode }) => (
  <ProvedorDeAvisos>
    <AuthProvider>{children}</AuthProvider>
  </ProvedorDeAvisos>
)
/**
 * Reads straight from the server's store, so the checks do not rely on what the hook shows.
 */
const guardado = () => servidor.banco.ler<RelatorioDaNoite>(`${RAIZ}/eventos_fechamentos/n1`)

test('o que se escreve sem sinal, em várias vezes, chega inteiro; o que um colega mudou em outro campo fica', async () => {
  const { result, unmount } = renderHook(() => useRelatorioDaNoite(evento), { wrapper: Dentro })
  await vi.waitFor(() => expect(result.current.carregando).toBe(false))
  const escrever = (mudanca: Parameters<typeof result.current.mudar>[0]) => act(() => result.current.mudar(mudanca))
  // 900 ms is longer than the hook's 700 ms pause, so each call lets one automatic save start.
  const pausa = () => act(() => new Promise(pronto => setTimeout(pronto, 900)))

  escrever({ equipamentos: [{ item: 'Rádio', quantidade: 2 }] })
  await act(() => result.current.esperarGravar())
  // Plays the colleague: another field changes on the server after the first save, and the later
  // offline edits must not undo it.
  await servidor.banco.atualizar(`${RAIZ}/eventos_fechamentos/n1`, { houveFurto: true })
  await vi.waitFor(() => expect(result.current.f.houveFurto).toBe(true))

  pagina.semRede()
  escrever({ equipamentos: [{ item: 'Rádio', quantidade: 3 }] })
  await pausa()
  // The second offline edit builds on the first, whose save is still waiting, so two writes of the
  // same list are queued.
  escrever({
    equipamentos: [
      { item: 'Rádio', quantidade: 3 },
      { item: 'Colete', quantidade: 8 },
    ],
  })
  await pausa()
  expect(result.current.f.equipamentos).toHaveLength(2)
  // A última tecla, e a tela fechada logo depois.
  escrever({ publicoAproximado: 900 })
  // Unmounting comes before the 700 ms pause ends, so the last change depends on the save made in
  // the hook's cleanup.
  unmount()
  await new Promise(pronto => setTimeout(pronto, 300))
  // The server still holds the list from before the connection dropped, which proves that the
  // later edits waited on the device.
  expect((await guardado())?.equipamentos).toEqual([{ item: 'Rádio', quantidade: 2 }])
  pagina.voltarRede()
  // Once back online, the waiting edits must all arrive, in order, next to the colleague's
  // houveFurto.
  await vi.waitFor(async () =>
    expect(await guardado()).toMatchObject({
      houveFurto: true,
      publicoAproximado: 900,
      equipamentos: [{ quantidade: 3 }, { item: 'Colete' }],
    }),
  )
})
