// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { type ComponentProps, useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ligarAtor } from '@/sessao/atual'
import type { Ator } from '@/sessao/permissoes/ator'
import { ErrorBoundary } from './ErrorBoundary'

const MINUTO = 60_000
/**
 * The wording matters: the boundary recognises a missing chunk from the error, and takes the
 * reload path instead of drawing the children again.
 */
const FALTOU_UM_PEDACO = new TypeError('Failed to fetch dynamically imported module: https://x/assets/Rondas-a1.js')

const apagar = vi.fn(async () => true)
const recarregar = vi.fn()
/**
 * These three are the switches of the simulated world: whether the server answers, which script
 * its page names, and what Tela throws on its next render.
 */
let servidorResponde = true
let publicada = 'index-A1'
let falha: unknown = null

function Tela() {
  // Clicking the textarea forces a render, so a test can mount a healthy screen, set falha and
  // then make it break in place.
  const [, redesenhar] = useState(0)
  // null already means no failure, so the string 'null' stands for throwing null itself.
  if (falha !== null) throw falha === 'null' ? null : falha
  return (
    <label>
      Relato <textarea onClick={() => redesenhar(n => n + 1)} />
    </label>
  )
}

const comTela = (props: ComponentProps<typeof ErrorBoundary> = {}) => (
  <ErrorBoundary {...props}>
    <Tela />
  </ErrorBoundary>
)

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(location, 'reload').mockImplementation(recarregar)
  // Three caches exist, but the version test expects 'tarvo-1' alone to be deleted.
  vi.stubGlobal('caches', { keys: async () => ['tarvo-1', 'modelos-do-rosto', 'telas-do-aparelho'], delete: apagar })
  // The server's page names the published script. Against the index-A1 placed in the head below,
  // 'index-A1' means the same version and 'index-B2' a newer one.
  vi.stubGlobal(
    'fetch',
    vi.fn(async () => {
      if (!servidorResponde) throw new TypeError('Failed to fetch')
      return new Response(`<script src="/assets/${publicada}.js"></script>`)
    }),
  )
  const script = document.createElement('script')
  // A type the browser does not execute: the element is there for its src.
  script.type = 'texto/inerte'
  script.src = '/assets/index-A1.js'
  document.head.replaceChildren(script)
  servidorResponde = true
  publicada = 'index-A1'
  falha = null
  sessionStorage.clear()
})

afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  apagar.mockClear()
  recarregar.mockClear()
})

/**
 * Advances the fake clock and lets pending promises settle inside act, so state updates are drawn
 * before the next assertion.
 */
const esperar = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

function escrever(texto: string) {
  const campo = screen.getByLabelText('Relato') as HTMLTextAreaElement
  campo.value = texto
  const evento = new Event('input', { bubbles: true })
  // Só o que a pessoa digita conta, e num teste ninguém digita de verdade.
  Object.defineProperty(evento, 'isTrusted', { value: true })
  act(() => void campo.dispatchEvent(evento))
  return campo
}

test('a falha fica contida, e tentar de novo redesenha a tela', () => {
  falha = new Error('Total inválido')
  render(
    comTela({
      // A reporter that throws must not take the recovery screen down with it.
      aoFalhar: () => {
        throw new Error('nem o aviso saiu')
      },
    }),
  )
  expect(screen.getByRole('alert').textContent).toContain('Algo deu errado neste móduloTotal inválido')
  falha = null
  fireEvent.click(screen.getByText('Tentar novamente'))
  screen.getByLabelText('Relato')
})

// null, a message that is not text and a loose string give no usable sentence, so the fallback is
// shown.
test.each([['null'], [{ message: { nao: 'é texto' } }], ['texto solto']])(
  'qualquer coisa lançada tem tela: %s',
  lancado => {
    falha = lancado
    render(comTela())
    screen.getByText('Erro inesperado.')
  },
)

test('o texto escrito na tela que falhou continua à mão, também depois de recarregar', async () => {
  ligarAtor({ uid: 'ana' } as Ator)
  const { unmount } = render(comTela())
  const campo = escrever('Portão 3 arrombado às 02:10')
  falha = new Error('quebrou')
  fireEvent.click(campo)
  screen.getByText('Portão 3 arrombado às 02:10')
  await act(async () => fireEvent.click(screen.getByText(/Recarregar tudo/)))
  expect(recarregar).toHaveBeenCalledOnce()
  unmount()
  falha = null
  // With nobody signed in the kept text stays hidden, yet it is not lost: it comes back when 'ana'
  // is connected again.
  ligarAtor(null)
  render(comTela())
  expect(screen.queryByText('Portão 3 arrombado às 02:10')).toBeNull()
  ligarAtor({ uid: 'ana' } as Ator)
  render(comTela())
  screen.getByText('Portão 3 arrombado às 02:10')
  fireEvent.click(screen.getByTitle('Fechar'))
  expect(screen.queryByText('Portão 3 arrombado às 02:10')).toBeNull()
})

test('a aba que não chegou e se recarrega não leva o que se escreveu no resto da tela', async () => {
  ligarAtor({ uid: 'ana' } as Ator)
  const tela = render(comTela())
  escrever('Portão 3 arrombado às 02:10')
  falha = FALTOU_UM_PEDACO
  // A second boundary beside the first fails and reloads the page. The healthy one never failed,
  // so its text has to be saved by the reload itself.
  const aba = render(comTela())
  await esperar(0)
  await act(async () => fireEvent.click(screen.getByText('Tentar novamente')))
  expect(recarregar).toHaveBeenCalledOnce()
  tela.unmount()
  aba.unmount()
  falha = null
  render(comTela())
  screen.getByText('Portão 3 arrombado às 02:10')
})

test('o texto de uma pessoa não aparece para a próxima que entra na mesma aba', () => {
  ligarAtor({ uid: 'ana' } as Ator)
  const { unmount } = render(comTela())
  const campo = escrever('Salário da Joana')
  falha = new Error('quebrou')
  fireEvent.click(campo)
  unmount()
  falha = null
  ligarAtor({ uid: 'bia' } as Ator)
  render(comTela())
  expect(screen.queryByText('Salário da Joana')).toBeNull()
})

test('sem o servidor, recarregar não apaga a cópia do aparelho', async () => {
  servidorResponde = false
  falha = new Error('quebrou')
  render(comTela())
  // The button is the same one that would load a new version; with the server silent it must
  // settle for a plain reload.
  await act(async () => fireEvent.click(screen.getByText(/Recarregar tudo/)))
  expect(recarregar).toHaveBeenCalledOnce()
  expect(apagar).not.toHaveBeenCalled()
})

test('sozinha, a tela tenta cada vez mais devagar, e do começo depois de um bom tempo', async () => {
  falha = new Error('quebrou')
  const aoFalhar = vi.fn()
  render(comTela({ aoFalhar, tentarSozinhoEmMs: 1000 }))
  // The first failure plus retries after 1000, 2000 and 4000 ms make 4 calls. The next wait is
  // 8000, so nothing happens at 7999 and the screen recovers 1 ms later.
  for (const ms of [1000, 2000, 4000]) await esperar(ms)
  expect(aoFalhar).toHaveBeenCalledTimes(4)
  await esperar(7999)
  expect(aoFalhar).toHaveBeenCalledTimes(4)
  falha = null
  await esperar(1)
  screen.getByLabelText('Relato')
  // 20 minutes exceeds the 15 after which retries are forgotten, so the next wait is 1000 ms again
  // and not 16000.
  await esperar(20 * MINUTO)
  falha = new Error('quebrou de novo')
  fireEvent.click(screen.getByLabelText('Relato'))
  aoFalhar.mockClear()
  await esperar(1000)
  expect(aoFalhar).toHaveBeenCalledOnce()
})

test('versão antiga: espera a conexão, e uma versão quebrada não recarrega sem parar', async () => {
  servidorResponde = false
  publicada = 'index-B2'
  falha = FALTOU_UM_PEDACO
  const abrir = () => render(comTela({ tentarSozinhoEmMs: 1000 }))
  const { unmount } = abrir()
  // Ten seconds without a server bring probes but no reload, and these do not lengthen the wait:
  // one more second is enough once the server answers.
  await esperar(10_000)
  screen.getByText('A conexão caiu')
  expect(recarregar).not.toHaveBeenCalled()
  servidorResponde = true
  await esperar(1000)
  expect(apagar).toHaveBeenCalledExactlyOnceWith('tarvo-1')
  expect(recarregar).toHaveBeenCalledOnce()
  // Unmounting and opening again plays the part of the reloaded page, still broken.
  unmount()
  abrir()
  // One reload is already counted, so the wait is now 2000 ms: still at 1999, reloaded 1 ms later.
  await esperar(1999)
  screen.getByText('Saiu uma versão nova do sistema')
  expect(recarregar).toHaveBeenCalledOnce()
  await esperar(1)
  expect(recarregar).toHaveBeenCalledTimes(2)
})

test.each([
  ['quem está na frente dela', undefined],
  ['ninguém', 1000],
])('a conexão caiu a meio da tela, e a versão é a mesma: %s a recarrega, e nada se apaga', async (_, sozinha) => {
  falha = FALTOU_UM_PEDACO
  render(comTela({ tentarSozinhoEmMs: sozinha }))
  // No time passes, but the version check gets to finish and replaces the waiting message.
  await esperar(0)
  screen.getByText('A conexão caiu')
  if (sozinha) await esperar(sozinha)
  else fireEvent.click(screen.getByText('Tentar novamente'))
  expect(recarregar).toHaveBeenCalledOnce()
  expect(apagar).not.toHaveBeenCalled()
})
