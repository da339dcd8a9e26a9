// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { MemoryRouter, useLocation, useNavigate } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useParametrosDaUrl } from '../parametrosDaUrl'
import { useFiltrosDaTela } from './useFiltrosDaTela'

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  document.body.replaceChildren()
  vi.useRealTimers()
})

const naTela =
  (...historico: string[]) =>
  ({ children }: { children: ReactNode }) => <MemoryRouter initialEntries={historico}>{children}</MemoryRouter>

const por = (nome: string, valor: string) => (atuais: URLSearchParams) => {
  atuais.set(nome, valor)
  return atuais
}

test('duas trocas seguidas no endereço se somam, também as de peças diferentes, e voltar sai da tela', () => {
  const { result } = renderHook(
    () => ({
      lugar: useLocation(),
      uma: useParametrosDaUrl()[1],
      outra: useParametrosDaUrl()[1],
      navegar: useNavigate(),
    }),
    { wrapper: naTela('/antes', '/lista?aba=1') },
  )
  act(() => {
    result.current.uma(por('setor', 'RH'), { replace: true })
    result.current.outra(por('mes', '2024-01'), { replace: true })
  })
  expect(result.current.lugar.search).toBe('?aba=1&setor=RH&mes=2024-01')
  act(() => void result.current.navegar(-1))
  expect(result.current.lugar.pathname).toBe('/antes')
})

const abrirLista = (endereco: string) =>
  renderHook(
    () => {
      const [filtros, mudar] = useFiltrosDaTela({ busca: '', situacao: 'ativas', sem: false })
      return { filtros, mudar, lugar: useLocation(), navegar: useNavigate() }
    },
    { wrapper: naTela(endereco) },
  ).result

const esperar = (ms: number) => act(() => vi.advanceTimersByTime(ms))

test('o endereço guarda só o que não é o de sempre, mantém o resto e volta à primeira página', () => {
  const lista = abrirLista('/lista?aba=2&pagina=3&situacao=&sem=sim')
  expect(lista.current.filtros).toEqual({ busca: '', situacao: '', sem: true })
  act(() => lista.current.mudar({ situacao: 'ativas', sem: false }))
  esperar(0)
  expect(lista.current.lugar.search).toBe('?aba=2')
})

test('um mês ou um dia que não existe, num endereço escrito à mão, vale como o de sempre', () => {
  const wrapper = naTela('/lista?mes=2026-13&de=2026-02-30&ate=')
  const deSempre = { mes: '2026-12', de: '2026-12-01', ate: '2026-12-31' }
  const [filtros] = renderHook(() => useFiltrosDaTela(deSempre), { wrapper }).result.current
  expect(filtros).toEqual({ ...deSempre, ate: '' })
})

test('quem digita vê cada letra na hora, e o endereço espera a pausa ou o gesto seguinte', () => {
  const lista = abrirLista('/lista')
  document.body.appendChild(document.createElement('input')).focus()
  const digitar = (busca: string) => act(() => lista.current.mudar({ busca }))
  digitar('a')
  esperar(500)
  digitar('an')
  digitar('ana')
  esperar(100)
  expect([lista.current.filtros.busca, lista.current.lugar.search]).toEqual(['ana', '?busca=a'])
  act(() => void dispatchEvent(new Event('pointerdown')))
  expect([lista.current.filtros.busca, lista.current.lugar.search]).toEqual(['ana', '?busca=ana'])
})

test('um link para a mesma tela troca os filtros', () => {
  const lista = abrirLista('/lista?busca=ana')
  act(() => lista.current.mudar({ busca: 'rui' }))
  esperar(0)
  act(() => void lista.current.navegar('/lista?busca=ana'))
  expect(lista.current.filtros.busca).toBe('ana')
  act(() => void lista.current.navegar(-1))
  expect(lista.current.filtros.busca).toBe('rui')
})
