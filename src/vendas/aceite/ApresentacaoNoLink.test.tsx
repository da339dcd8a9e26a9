/*
 * Renders the component to static markup and checks that the full-screen button follows
 * `document.fullscreenEnabled`.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import { afterEach, expect, test, vi } from 'vitest'
import { ApresentacaoNoLink } from './ApresentacaoNoLink'

afterEach(() => vi.unstubAllGlobals())

test.each([true, false])('"Tela cheia" só aparece onde o navegador a dá: %s', fullscreenEnabled => {
  // Static rendering runs no effects, so this one property is enough.
  vi.stubGlobal('document', { fullscreenEnabled })
  const html = renderToStaticMarkup(
    <ApresentacaoNoLink orgId="alfa" propostaId="p" token="t" enviar={async () => {}} />,
  )
  expect(html.includes('Tela cheia')).toBe(fullscreenEnabled)
})
