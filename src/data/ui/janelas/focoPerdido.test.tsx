// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { startTransition, useLayoutEffect, useState } from 'react'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { vigiarFocoPerdido } from './focoPerdido'
import { Janela } from './Janela'

// The listeners go on document, which outlives the cleanup after each test, so one registration
// serves them all.
beforeAll(vigiarFocoPerdido)
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

/** O bastante para quem trata do próprio foco já o ter feito. */
const esperar = () => act(() => new Promise<void>(pronto => setTimeout(pronto, 100)))

const BOTAO = <button type="button">Confirmar</button>
const LISTA = (
  <section>
    <h1>Documentos</h1>
  </section>
)

// A new key replaces the whole piece, while a repeated key keeps its nodes and lets the button
// alone go. In the second row the nearest surviving ancestor is the section, so its own h1 is
// found before the one of the list beside it. An undefined at the end means that focus stays on
// body.
test.each([
  ['o passo seguinte', <p key="1">{BOTAO}</p>, <h1 key="2">Contrato</h1>, 'Contrato'],
  [
    'o papel ao lado da lista',
    <div key="1">
      <section>
        <h1>Contracheque</h1>
        {BOTAO}
      </section>
      {LISTA}
    </div>,
    <div key="1">
      <section>
        <h1>Contracheque</h1>
      </section>
      {LISTA}
    </div>,
    'Contracheque',
  ],
  [
    'o resto da sua região',
    <div key="1">
      <h1>Contrato</h1>
      <section tabIndex={-1}>A sua resposta {BOTAO}</section>
    </div>,
    <div key="1">
      <h1>Contrato</h1>
      <section tabIndex={-1}>A sua resposta</section>
    </div>,
    'A sua resposta',
  ],
  [
    'um campo que toma o foco',
    BOTAO,
    <div key="2">
      <h1>Código</h1>
      {/* biome-ignore lint/a11y/noAutofocus: é o que se prova */}
      <input autoFocus defaultValue="campo" />
    </div>,
    'campo',
  ],
  [
    'uma janela por cima',
    BOTAO,
    <div key="2">
      <h1>Contrato</h1>
      <div role="dialog" aria-modal="true" />
    </div>,
    undefined,
  ],
])('some o botão que se apertou, e vem %s', async (_, antes, depois, comFoco) => {
  const { rerender } = render(<main>{antes}</main>)
  screen.getByRole('button').focus()
  rerender(<main>{depois}</main>)
  await esperar()
  const { activeElement } = document
  const nome = activeElement instanceof HTMLInputElement ? activeElement.value : activeElement?.textContent
  // The textContent of body would be the whole page, so focus on body is turned into undefined
  // before comparing.
  expect(activeElement === document.body ? undefined : nome).toBe(comFoco)
})

test('a quem clicou fora dele antes de ele sumir, não se muda o lugar de onde segue', async () => {
  const tela = (botao: React.ReactNode) => (
    <main>
      <h1>Contrato</h1>
      <p>Cláusula primeira</p>
      {botao}
    </main>
  )
  const { rerender } = render(tela(BOTAO))
  screen.getByRole('button').focus()
  // Focus has to be on body before the click, or largar would not forget the button. Once it is
  // forgotten, its removal moves nothing.
  screen.getByRole('button').blur()
  fireEvent.click(screen.getByText('Cláusula primeira'))
  rerender(tela(null))
  await esperar()
  expect(document.activeElement).toBe(document.body)
})

function Escritorio({ porPagar, pagando }: { porPagar: boolean; pagando: boolean }) {
  return (
    <>
      <h1>Contas a pagar</h1>
      <main tabIndex={-1}>{porPagar && <button type="button">Dar baixa</button>}</main>
      <Janela open={pagando} aoFechar={() => {}} title="Dar baixa" />
    </>
  )
}

test('a janela que levou embora o botão que a abriu deixa o foco na tela', async () => {
  const { rerender } = render(<Escritorio porPagar pagando={false} />)
  screen.getByRole('button').focus()
  rerender(<Escritorio porPagar pagando />)
  await esperar()
  expect(document.activeElement?.closest('[role=dialog]')).toBeTruthy()
  // Focus inside a modal window does not replace the path noted before it, which still begins with
  // the button and then main. The button is gone, and main accepts focus through its tabIndex of
  // -1.
  rerender(<Escritorio porPagar={false} pagando={false} />)
  await esperar()
  expect(document.activeElement).toBe(screen.getByRole('main'))
})

/** Prende a página por mais tempo do que se espera por quem trata do seu foco. */
function Demorada() {
  // A layout effect runs in the same stretch as the change to the DOM, so no timer can fire
  // between the window leaving and the end of the loop.
  useLayoutEffect(() => {
    const ate = performance.now() + 100
    while (performance.now() < ate);
  }, [])
  return null
}

function Agenda({ aoAbrir }: { aoAbrir: (fechar: () => void) => void }) {
  const [aberta, setAberta] = useState(false)
  const abrir = () => {
    setAberta(true)
    // As a transition, the closing is rendered later by React's scheduler and not inside the call
    // to fechar.
    aoAbrir(() => startTransition(() => setAberta(false)))
  }
  return (
    <main tabIndex={-1}>
      <button type="button" onClick={abrir}>
        Dia 30
      </button>
      {aberta ? <Janela open aoFechar={() => {}} title="Posto" /> : <Demorada />}
    </main>
  )
}

test('numa máquina ocupada, a janela que se fecha ainda devolve o foco ao botão que a abriu', async () => {
  let fechar = () => {}
  render(<Agenda aoAbrir={pronto => (fechar = pronto)} />)
  const dia = screen.getByRole('button', { name: 'Dia 30' })
  dia.focus()
  fireEvent.click(dia)
  await esperar()
  expect(document.activeElement?.closest('[role=dialog]')).toBeTruthy()
  // Without act's flag, React works through its own scheduler, as in a browser. The closing below
  // therefore runs outside act, and afterEach puts the flag back.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false)
  // Outra coisa muda na página no instante em que ela se fecha.
  document.body.append(document.createElement('i'))
  // Gives way for a microtask turn, so the change above and the closing are not one single stretch
  // of work.
  await null
  fechar()
  await vi.waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  // A plain wait in place of esperar, which goes through act.
  await new Promise(pronto => setTimeout(pronto, 100))
  expect(document.activeElement).toBe(dia)
})
