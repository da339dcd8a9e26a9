// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Evento } from '../tipos'
import type { RelatorioDaNoite } from '../tiposDaNoite'
import { useRelatorioDaNoite } from './useRelatorioDaNoite'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
const RAIZ = `orgs/${lerOrgIdAtual()}`
async function abrirNoite(id: string): Promise<Evento> {
  const noite = { localId: 'l', clienteId: null, data: '2026-10-20', escalados: [] }
  await servidor.banco.gravar(`${RAIZ}/eventos/${id}`, noite)
  return { id, ...noite } as unknown as Evento
}

const Dentro = ({ children }: { children: ReactNode }) => (
  <ProvedorDeAvisos>
    <AuthProvider>{children}</AuthProvider>
  </ProvedorDeAvisos>
)
const guardado = (id = 'n1') => servidor.banco.ler<RelatorioDaNoite>(`${RAIZ}/eventos_fechamentos/${id}`)

test('o que se escreve sem sinal, em várias vezes, chega inteiro; o que um colega mudou em outro campo fica', async () => {
  const evento = await abrirNoite('n1')
  const { result, unmount } = renderHook(() => useRelatorioDaNoite(evento), { wrapper: Dentro })
  await vi.waitFor(() => expect(result.current.carregando).toBe(false))
  const escrever = (mudanca: Parameters<typeof result.current.mudar>[0]) => act(() => result.current.mudar(mudanca))
  const pausa = () => act(() => new Promise(pronto => setTimeout(pronto, 900)))

  escrever({ equipamentos: [{ item: 'Rádio', quantidade: 2 }] })
  await act(() => result.current.esperarGravar())
  await servidor.banco.atualizar(`${RAIZ}/eventos_fechamentos/n1`, { houveFurto: true })
  await vi.waitFor(() => expect(result.current.f.houveFurto).toBe(true))

  pagina.semRede()
  escrever({ equipamentos: [{ item: 'Rádio', quantidade: 3 }] })
  await pausa()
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
  unmount()
  await new Promise(pronto => setTimeout(pronto, 300))
  expect((await guardado())?.equipamentos).toEqual([{ item: 'Rádio', quantidade: 2 }])
  pagina.voltarRede()
  await vi.waitFor(async () =>
    expect(await guardado()).toMatchObject({
      houveFurto: true,
      publicoAproximado: 900,
      equipamentos: [{ quantidade: 3 }, { item: 'Colete' }],
    }),
  )
})

test('dois começam o mesmo relatório, um deles sem sinal: fica o que cada um escreveu', async () => {
  const evento = await abrirNoite('n2')
  const { result } = renderHook(() => useRelatorioDaNoite(evento), { wrapper: Dentro })
  await vi.waitFor(() => expect(result.current.carregando).toBe(false))
  pagina.semRede()
  const achado = (id: string) => ({
    id,
    descricao: id,
    entregueA: '',
    entregueAs: null,
    devolvidoA: null,
    confirmado: false,
  })
  const { dinamica, encerramento } = result.current.f
  act(() =>
    result.current.mudar({
      publicoAproximado: 900,
      dinamica: { ...dinamica, briefingAs: '21:00' },
      achados: [achado('bolsa')],
    }),
  )
  await act(() => new Promise(pronto => setTimeout(pronto, 900)))
  const doColega = {
    eventoId: 'n2',
    localId: 'l',
    clienteId: null,
    data: '2026-10-20',
    houveFurto: true,
    dinamica: { ...dinamica, texto: 'Noite calma' },
    encerramento: { ...encerramento, varreduraAs: '05:10' },
    achados: [achado('chave')],
  }
  await servidor.banco.gravar(`${RAIZ}/eventos_fechamentos/n2`, doColega)
  pagina.voltarRede()
  await vi.waitFor(async () => expect((await guardado('n2'))?.publicoAproximado).toBe(900))
  expect(await guardado('n2')).toMatchObject({
    houveFurto: true,
    dinamica: { briefingAs: '21:00', texto: 'Noite calma' },
    encerramento: { varreduraAs: '05:10' },
    achados: [{ id: 'chave' }, { id: 'bolsa' }],
  })
  // O que veio só em parte se edita como um inteiro.
  act(() => result.current.mudar({ riscos: ['Chuva'] }))
  await act(() => result.current.esperarGravar())
  expect((await guardado('n2'))?.riscos).toEqual(['Chuva'])
})

test('não se fecha o relatório enquanto algo dele espera no aparelho, mesmo com a tela reaberta', async () => {
  const evento = await abrirNoite('n3')
  const abrir = () => renderHook(() => useRelatorioDaNoite(evento), { wrapper: Dentro })
  const antes = abrir()
  await vi.waitFor(() => expect(antes.result.current.carregando).toBe(false))
  pagina.semRede()
  act(() => antes.result.current.mudar({ publicoAproximado: 900 }))
  antes.unmount()
  const { result } = abrir()
  await vi.waitFor(() => expect(result.current.f.publicoAproximado).toBe(900))
  await expect(result.current.esperarGravar()).rejects.toThrow('ainda não chegou ao servidor')
  pagina.voltarRede()
  await result.current.esperarGravar()
  expect((await guardado('n3'))?.publicoAproximado).toBe(900)
})

test('com o relatório fechado, o coordenador vê as ocorrências que a casa lê, e quantas vieram depois', async () => {
  const evento = await abrirNoite('n4')
  const gravar = (caminho: string, dados: object) => servidor.banco.gravar(`${RAIZ}/${caminho}`, dados)
  const ocorrencia = { eventoId: 'n4', localId: 'l', texto: 'Briga', foto: null, autorNome: 'Rui', em: '2026-10-21' }
  await gravar('eventos_fechamentos/n4', {
    eventoId: 'n4',
    localId: 'l',
    status: 'fechado',
    fechadoEm: '2026-10-21T09:00:00Z',
  })
  await gravar('eventos_ocorrencias/antes', { ...ocorrencia, criadoEm: new Date('2026-10-21T02:00:00Z') })
  await gravar('eventos_ocorrencias/depois', { ...ocorrencia, criadoEm: new Date('2026-10-21T10:00:00Z') })
  const { result } = renderHook(() => useRelatorioDaNoite(evento), { wrapper: Dentro })
  await vi.waitFor(() => expect(result.current.ocorrenciasDepois).toBe(1))
  expect(result.current.ocorrencias.map(({ id }) => id)).toEqual(['antes'])
})
