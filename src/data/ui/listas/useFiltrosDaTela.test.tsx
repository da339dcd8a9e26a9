// @vitest-environment happy-dom
import { act, render, renderHook } from '@testing-library/react'
import { type ReactNode, useState } from 'react'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { createMemoryRouter, MemoryRouter, RouterProvider, useBlocker, useLocation, useNavigate } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hoje } from '../../calendario/fuso'
import { useParametrosDaUrl } from '../parametrosDaUrl'
import { periodoDosUltimosDias } from './periodo'
import { useFiltrosDaTela, useVistaDaTela } from './useFiltrosDaTela'

// With the clock held still, the pauses pass when a test advances them through `esperar`.
beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  // An input left in the page with the focus would carry over into the next test.
  document.body.replaceChildren()
  vi.useRealTimers()
})

/**
 * The router opens on the last address of the list; the ones before it are what "back" returns to.
 */
const naTela =
  (...historico: string[]) =>
  ({ children }: { children: ReactNode }) => <MemoryRouter initialEntries={historico}>{children}</MemoryRouter>

/**
 * Changes the parameters it receives and hands them back, so whatever the setter passes in is
 * kept.
 */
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
  // Both setters come from the same render, so the second can't learn of the first through the
  // rendered location. The result must still hold both parameters.
  act(() => {
    result.current.uma(por('setor', 'RH'), { replace: true })
    result.current.outra(por('mes', '2024-01'), { replace: true })
  })
  expect(result.current.lugar.search).toBe('?aba=1&setor=RH&mes=2024-01')
  // With `replace`, the two changes add no history entries, and one step back leaves the screen.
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
  // An empty `situacao=` is a choice in itself and does not turn into 'ativas'; a true flag is
  // written as 'sim'.
  const lista = abrirLista('/lista?aba=2&pagina=3&situacao=&sem=sim')
  expect(lista.current.filtros).toEqual({ busca: '', situacao: '', sem: true })
  // Both values return to their defaults and leave the address. `pagina` goes with them, since
  // another set of rows starts at page one, while `aba` is no filter and stays.
  act(() => lista.current.mudar({ situacao: 'ativas', sem: false }))
  esperar(0)
  expect(lista.current.lugar.search).toBe('?aba=2')
})

test('um mês ou um dia que não existe, num endereço escrito à mão, vale como o de sempre', () => {
  // Month 13 and 30 February fall back to the defaults, but an empty `ate` is a valid value and
  // remains empty.
  const wrapper = naTela('/lista?mes=2026-13&de=2026-02-30&ate=')
  const deSempre = { mes: '2026-12', de: '2026-12-01', ate: '2026-12-31' }
  const [filtros] = renderHook(() => useFiltrosDaTela(deSempre), { wrapper }).result.current
  expect(filtros).toEqual({ ...deSempre, ate: '' })
})

test('o período escolhido pelas datas vai inteiro para o endereço: noutro dia, o de sempre seria outro', () => {
  const abrir = (endereco: string, de: string, ate: string) =>
    renderHook(
      () => {
        const [filtros, mudar] = useFiltrosDaTela({ busca: '', de, ate })
        return { filtros, mudar, endereco: useLocation().search }
      },
      { wrapper: naTela(`/lista${endereco}`) },
    ).result
  const hoje = abrir('', '2026-11-28', '2026-12-28')
  act(() => hoje.current.mudar({ busca: 'ana' }))
  esperar(0)
  expect(hoje.current.endereco).toBe('?busca=ana')
  // `ate` equals the default here and is written all the same. Opened a week later, when the
  // default end is 2027-01-04, an address with `de` alone would stretch the period.
  act(() => hoje.current.mudar({ de: '2026-12-05', ate: '2026-12-28' }))
  esperar(0)
  const depois = abrir(hoje.current.endereco, '2026-12-05', '2027-01-04')
  expect(depois.current.filtros).toEqual({ busca: 'ana', de: '2026-12-05', ate: '2026-12-28' })
  // With both dates equal to the defaults again, the pair leaves the address together.
  act(() => hoje.current.mudar({ de: '2026-11-28' }))
  esperar(0)
  expect(hoje.current.endereco).toBe('?busca=ana')
})

test('na lista aberta de véspera, o período proposto acaba hoje; o que alguém escolheu fica, e um mês também', () => {
  // Ten minutes before midnight, so the waits below land at 23:55 and then at 00:05 on 1 December.
  vi.setSystemTime('2026-11-30T23:50:00-03:00')
  // Counts the renders of both lists, to show that nothing is redrawn while the day is the same.
  let desenhos = 0
  const abrir = (endereco: string) =>
    renderHook(
      () => {
        desenhos++
        return useFiltrosDaTela({ mes: hoje().slice(0, 7), ...periodoDosUltimosDias(30) })[0]
      },
      { wrapper: naTela(endereco) },
    ).result
  const proposto = abrir('/lista')
  const escolhido = abrir('/lista?de=2026-11-16&ate=2026-11-30')
  const aoAbrir = desenhos
  esperar(5 * 60_000)
  expect(desenhos).toBe(aoAbrir)
  esperar(10 * 60_000)
  // Thirty days that end on 1 December start on 2 November. The month stays at November, although
  // `hoje()` would now give December.
  expect(proposto.current).toEqual({ mes: '2026-11', de: '2026-11-02', ate: '2026-12-01' })
  expect(escolhido.current).toEqual({ mes: '2026-11', de: '2026-11-16', ate: '2026-11-30' })
})

test('quem digita vê cada letra na hora, e o endereço espera a pausa ou o gesto seguinte', () => {
  const lista = abrirLista('/lista')
  // The focused input sets this case apart: elsewhere the address is up to date after a wait of
  // zero, here it still lags 100 ms after the last letter.
  document.body.appendChild(document.createElement('input')).focus()
  const digitar = (busca: string) => act(() => lista.current.mudar({ busca }))
  digitar('a')
  // Half a second is enough for 'a' to reach the address; the next two letters then start a new
  // wait.
  esperar(500)
  digitar('an')
  digitar('ana')
  esperar(100)
  expect([lista.current.filtros.busca, lista.current.lugar.search]).toEqual(['ana', '?busca=a'])
  // A press anywhere writes the pending text at once, with no time passing, so whatever the press
  // opens finds the address complete.
  act(() => void dispatchEvent(new Event('pointerdown')))
  expect([lista.current.filtros.busca, lista.current.lugar.search]).toEqual(['ana', '?busca=ana'])
})

test('um link para a mesma tela troca os filtros', () => {
  const lista = abrirLista('/lista?busca=ana')
  act(() => lista.current.mudar({ busca: 'rui' }))
  esperar(0)
  // The link differs from the current address, so its value must win over 'rui', which was set on
  // the screen. Going back brings 'rui' again.
  act(() => void lista.current.navegar('/lista?busca=ana'))
  expect(lista.current.filtros.busca).toBe('ana')
  act(() => void lista.current.navegar(-1))
  expect(lista.current.filtros.busca).toBe('rui')
})

/**
 * Holds the setter outside React, so the test can call it after navigation has begun.
 */
const deAntes: { trocar?: ReturnType<typeof useParametrosDaUrl>[1] } = {}

function TelaDeAntes() {
  deAntes.trocar = useParametrosDaUrl()[1]
  return null
}

test('a tela de que se saiu, ainda à vista, não troca os parâmetros da seguinte', async () => {
  const roteador = createMemoryRouter([
    { path: '/', element: <TelaDeAntes /> },
    { path: '/ficha', element: null },
  ])
  render(<RouterProvider router={roteador} />)
  // The navigation is not awaited, so the first screen is still mounted when its setter runs. Had
  // the change gone through, it would have added `setor` to the new address or undone the
  // navigation.
  await act(async () => {
    void roteador.navigate('/ficha?registro=1')
    deAntes.trocar!(por('setor', 'RH'), { replace: true })
  })
  expect(roteador.state.location).toMatchObject({ pathname: '/ficha', search: '?registro=1' })
})

const ABAS = ['pessoas', 'postos', 'lancamentos']
/**
 * Gathers each pair of tab and record that gets drawn, so even a passing frame leaves a trace.
 */
const registros = { vistos: new Set<string>(), abrirOutro: () => {} }

function TelaComOQueSalvar() {
  // Blocks navigation, and the test never answers, so the address must stay as it was.
  useBlocker(true)
  const [parametros, trocar] = useParametrosDaUrl()
  const [, setAbrindo] = useState(false)
  const [aba, escolherAba] = useVistaDaTela('aba', ABAS)
  registros.vistos.add(`${aba} ${parametros.get('registro')}`)
  registros.abrirOutro = () => {
    trocar(por('registro', '2'))
    // An unrelated state change forces a render between the two requests, which would expose a
    // record or tab shown ahead of the blocked address.
    setAbrindo(true)
    escolherAba('postos')
  }
  return null
}

test('quem tem o que salvar não vê outro registro nem outra aba antes de responder se sai', async () => {
  const rotas = [{ path: '/', element: <TelaComOQueSalvar /> }]
  render(<RouterProvider router={createMemoryRouter(rotas, { initialEntries: ['/?registro=1'] })} />)
  // `flushSync` draws the state changes at once rather than merging them into a later render.
  await act(async () => flushSync(() => registros.abrirOutro()))
  expect([...registros.vistos]).toEqual(['pessoas 1'])
})

/**
 * The bridge between the screen and the test: the current tab, its setter and a hook called on
 * every draw with the address that draw sees.
 */
const comAbas = { aba: '', escolher: (_: string) => {}, aoDesenhar: (_: string) => {} }

function Demorada() {
  comAbas.aoDesenhar(useLocation().search)
  // Keeps the thread busy for 12 ms in each of three siblings. That exceeds React's time slice, so
  // an interruptible render pauses between them and a timer can run halfway through.
  const fim = performance.now() + 12
  while (performance.now() < fim);
  return null
}

function TelaDemorada() {
  const [aba, escolher] = useVistaDaTela('aba', ABAS)
  Object.assign(comAbas, { aba, escolher })
  return ABAS.map(aba => <Demorada key={aba} />)
}

test('quem escolhe outra aba enquanto uma tela demorada ainda desenha o endereço da anterior fica na última', async () => {
  // The busy loop and the timeouts need a clock that moves by itself; with a frozen one the loop
  // might not end.
  vi.useRealTimers()
  // Com `act`, cada desenho corre de uma vez, e ninguém escolhe nada a meio dele.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false)
  // `flushSync` draws the choice immediately, as a real click would.
  const clicar = (aba: string) => flushSync(() => comAbas.escolher(aba))
  comAbas.aoDesenhar = endereco => {
    // Waits for the first draw that sees the address of 'postos', disarms itself so as to fire
    // once, and queues the next click for the first gap in that render.
    if (endereco !== '?aba=postos') return
    comAbas.aoDesenhar = () => {}
    setTimeout(clicar, 0, 'lancamentos')
  }
  const roteador = createMemoryRouter([{ path: '/', element: <TelaDemorada /> }])
  const raiz = createRoot(document.createElement('div'))
  raiz.render(<RouterProvider router={roteador} />)
  await vi.waitFor(() => expect(comAbas.aba).toBe('pessoas'))
  clicar('postos')
  await vi.waitFor(() => expect(roteador.state.location.search).toBe('?aba=lancamentos'))
  // O endereço da aba do meio ainda pode chegar à tela depois deste.
  await new Promise(pronto => setTimeout(pronto, 200))
  // Tab and address are compared together: a late 'postos' could pull either one back.
  expect([comAbas.aba, roteador.state.location.search]).toEqual(['lancamentos', '?aba=lancamentos'])
  raiz.unmount()
  vi.unstubAllGlobals()
})
