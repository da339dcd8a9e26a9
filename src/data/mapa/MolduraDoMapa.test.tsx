// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { createRef } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { MolduraDoMapa } from './MolduraDoMapa'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

/**
 * The frame publishes its mode in this attribute, so the tests need not depend on its styling
 * classes.
 */
const estado = () => document.querySelector('[data-mapa-moldura]')?.getAttribute('data-mapa-moldura')
const escapar = () => fireEvent.keyDown(document, { key: 'Escape' })

test('a tela cheia abre pelo botão e fecha pelo botão ou pelo Escape', () => {
  render(<MolduraDoMapa divRef={createRef()} mapaRef={createRef()} altura={280} />)
  // Escape before opening must do nothing, because the part that handles it is mounted only in
  // full screen.
  escapar()
  expect(estado()).toBe('normal')
  fireEvent.click(screen.getByRole('button', { name: 'Abrir o mapa em tela cheia' }))
  expect(estado()).toBe('cheia')
  escapar()
  expect(estado()).toBe('normal')
  fireEvent.click(screen.getByRole('button', { name: 'Abrir o mapa em tela cheia' }))
  fireEvent.click(screen.getByRole('button', { name: 'Fechar a tela cheia do mapa' }))
  expect(estado()).toBe('normal')
})

test('quando a caixa muda de tamanho, o mapa mede de novo', () => {
  let aoMudar = () => {}
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(ouvir: () => void) {
        aoMudar = ouvir
      }
      observe() {}
      disconnect() {}
    },
  )
  const invalidateSize = vi.fn()
  render(<MolduraDoMapa divRef={createRef()} mapaRef={{ current: { invalidateSize } }} semTelaCheia />)
  // With semTelaCheia there is no button left, as the full screen one is the only button the frame
  // draws.
  expect(screen.queryByRole('button')).toBeNull()
  aoMudar()
  expect(invalidateSize).toHaveBeenCalledOnce()
})
