// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { useRef } from 'react'
import { createMemoryRouter, RouterProvider, useLocation } from 'react-router'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { vigiarFocoPerdido } from '@/data/ui/janelas/focoPerdido'
import { useFocoDaTela } from './useFocoDaTela'

beforeAll(vigiarFocoPerdido)
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

/**
 * The rows carry `tabIndex={0}` because the hook looks for buttons, links and that attribute when
 * it returns focus. With no label, a row is remembered by its text, such as "Beta Vigilância".
 */
const LISTA = (
  <>
    <button type="button">Imprimir</button>
    <table>
      <tbody>
        <tr tabIndex={0}>
          <td>Alfa Serviços</td>
        </tr>
        <tr tabIndex={0}>
          <td>Beta Vigilância</td>
        </tr>
      </tbody>
    </table>
  </>
)

/**
 * Any search string swaps the list for a paragraph. The focused element leaves the document, and
 * going back builds new nodes, so the hook has to find the old place by name.
 */
function Tela() {
  const conteudo = useRef<HTMLElement>(null)
  const { search } = useLocation()
  useFocoDaTela(conteudo, 'fechamento')
  return (
    <main ref={conteudo} tabIndex={-1} aria-label="Fechamento">
      {search ? <p>A folha dela</p> : LISTA}
    </main>
  )
}

/**
 * Returns a function that navigates inside `act`, so effects have run before the next assertion. A
 * string goes to a new address and a number moves through the history.
 */
async function abrir(Desenho: () => React.ReactNode) {
  const rotas = createMemoryRouter([{ path: '*', element: <Desenho /> }])
  render(<RouterProvider router={rotas} />)
  return (para: string | number) => act(() => (typeof para === 'number' ? rotas.navigate(para) : rotas.navigate(para)))
}

test.each([
  ['a linha', () => screen.getByRole('row', { name: 'Beta Vigilância' })],
  ['o botão', () => screen.getByRole('button', { name: 'Imprimir' })],
])('quem volta a uma lista continua de onde saiu: %s', async (_, deOndeSaiu) => {
  const ir = await abrir(Tela)
  deOndeSaiu().focus()
  await ir('?empresa=beta')
  // The new entry has no remembered name, so focus lost with the list lands on the content area.
  expect(document.activeElement).toBe(screen.getByRole('main'))
  await ir(-1)
  expect(document.activeElement).toBe(deOndeSaiu())
})

/**
 * Unlike `Tela`, both parts stay mounted and are merely hidden, so the button that had focus is
 * still in the document after the change.
 */
function Ficha() {
  const conteudo = useRef<HTMLElement>(null)
  const { search } = useLocation()
  useFocoDaTela(conteudo, 'ficha')
  return (
    <main ref={conteudo} tabIndex={-1}>
      <section tabIndex={-1} aria-label={search ? 'Contrato' : 'Identificação'}>
        <div hidden={!!search}>
          <button type="button">Cargo</button>
        </div>
        <div hidden={!search}>
          <input aria-label="Admissão" />
        </div>
      </section>
    </main>
  )
}

test('quem passa a outra parte da mesma tela ouve qual é', async () => {
  const ir = await abrir(Ficha)
  // Replaces layout for this test: an element inside `[hidden]` has no boxes and any other has
  // one, which makes "Cargo" count as not displayed once the address changes.
  vi.spyOn(Element.prototype, 'getClientRects').mockImplementation(function (this: Element) {
    return (this.closest('[hidden]') ? [] : [new DOMRect()]) as unknown as DOMRectList
  })
  screen.getByRole('button', { name: 'Cargo' }).focus()
  await ir('?aba=contrato')
  expect(document.activeElement).toBe(screen.getByRole('region', { name: 'Contrato' }))
})
