// @vitest-environment happy-dom

import { expect, test } from 'vitest'
import { mostrarTextoCortado } from './textoCortado'

test('o ponteiro mostra inteiro o texto que não coube, e só ele', () => {
  document.body.innerHTML =
    '<p class="truncate">Condomínio Solar das Palmeiras</p><p class="truncate" title="Seu">x</p>'
  const [texto, comTitulo] = document.querySelectorAll('p')
  let largura = 300
  // happy-dom computes no layout, so scrollWidth is faked by a getter that follows largura.
  // clientWidth stays 0: 300 > 0 counts as cut off, 0 > 0 as fitting.
  for (const p of [texto!, comTitulo!]) Object.defineProperty(p, 'scrollWidth', { get: () => largura })
  mostrarTextoCortado()
  const passar = (p: Element) => p.dispatchEvent(new Event('pointerover', { bubbles: true }))

  passar(texto!)
  passar(comTitulo!)
  expect([texto!.title, comTitulo!.title]).toEqual(['Condomínio Solar das Palmeiras', 'Seu'])

  // The text now fits, and the title goes because the watcher itself wrote it.
  largura = 0
  passar(texto!)
  expect(texto!.hasAttribute('title')).toBe(false)
})
