// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { vigiarCliquesRepetidos } from './cliqueRepetido'

test('o segundo clique de um duplo clique não passa de uma janela para a tela, nem da tela para uma janela', () => {
  document.body.innerHTML = '<button id="tela"></button><div role="dialog"><button id="janela"></button></div>'
  vigiarCliquesRepetidos()
  const agiu = vi.fn()
  // The guard listens on document in the capture phase, so a click it stops never gets down to
  // this listener on body.
  document.body.addEventListener('click', ({ target }) => agiu((target as Element).id))
  const clicar = (id: string, detail: number) =>
    document.getElementById(id)!.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail }))

  // In the first two rows the second click changes place and is dropped; in the third both fall in
  // the same dialog and pass.
  for (const [primeiro, segundo, agem] of [
    ['janela', 'tela', ['janela']],
    ['tela', 'janela', ['tela']],
    ['janela', 'janela', ['janela', 'janela']],
  ] as const) {
    agiu.mockClear()
    clicar(primeiro, 1)
    clicar(segundo, 2)
    expect(agiu.mock.calls.flat()).toEqual(agem)
  }
  agiu.mockClear()
  clicar('janela', 1)
  clicar('tela', 1)
  // A detail of 0, as a keyboard press gives, is under 2 and so counts as a first click.
  clicar('janela', 0)
  expect(agiu).toHaveBeenCalledTimes(3)
})
