// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, test } from 'vitest'
import { useFocoNoTitulo } from './useFocoNoTitulo'

// Checks where the focus lands when the focused button leaves the page. Each case gives the page
// before, the page after and the text expected in the focused element. The test focuses the
// button, renders the second page in place of the first, waits, and reads document.activeElement.
afterEach(cleanup)

/** O bastante para quem trata do próprio foco já o ter feito. */
const esperar = () => act(() => new Promise<void>(pronto => setTimeout(pronto, 100)))

function Pagina({ children }: { children: ReactNode }) {
  useFocoNoTitulo()
  return <main>{children}</main>
}

const BOTAO = <button type="button">Confirmar</button>
/**
 * This h1 comes last in the page, so a search that began at the top and took the last title would
 * land on "Documentos". Starting from the section the button was in gives "Contracheque".
 */
const LISTA = (
  <section>
    <h1>Documentos</h1>
  </section>
)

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
  const { rerender } = render(<Pagina>{antes}</Pagina>)
  await esperar()
  // Nothing may take the focus on the first render, or the later result would prove nothing.
  expect(document.activeElement).toBe(document.body)
  screen.getByRole('button').focus()
  rerender(<Pagina>{depois}</Pagina>)
  await esperar()
  const { activeElement } = document
  const nome = activeElement instanceof HTMLInputElement ? activeElement.value : activeElement?.textContent
  // The body has textContent too, so it is turned into undefined: that is how a case says the
  // focus went nowhere.
  expect(activeElement === document.body ? undefined : nome).toBe(comFoco)
})
