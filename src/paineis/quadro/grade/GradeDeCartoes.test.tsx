// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { GradeDeCartoes } from './GradeDeCartoes'

afterEach(() => {
  // Each test must start with no remembered heights and with the real offsetHeight, because both
  // outlive a render.
  cleanup()
  vi.restoreAllMocks()
  localStorage.clear()
})

/** As linhas em que fica cada cartão; nulo, o que não toma lugar. Um número é a altura do que já chegou. */
function linhasDe(cartoes: Readonly<Record<string, number | 'espera'>>) {
  // happy-dom computes no layout, so heights are supplied here, looked up by the cell's
  // data-bloco. A waiting card measures 84.
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockImplementation(function (this: HTMLElement) {
    const cartao = cartoes[this.dataset.bloco ?? '']
    return cartao === 'espera' ? 84 : (cartao ?? 0)
  })
  // Each card spans all 12 columns, so they stack and each starting row shows the space reserved
  // above it.
  const { container } = render(
    <GradeDeCartoes>
      {Object.entries(cartoes).map(([id, cartao]) => (
        <div key={id} data-bloco={id} style={{ gridColumnEnd: 'span 12' }}>
          {cartao === 'espera' ? <p className="animate-esperar" /> : cartao > 0 && <p />}
        </div>
      ))}
    </GradeDeCartoes>,
  )
  const linhas = [...container.querySelectorAll<HTMLElement>('[data-bloco]')].map(({ style }) =>
    style.visibility === 'hidden' ? null : style.gridRow,
  )
  cleanup()
  return linhas
}

test('enquanto um cartão espera, guarda-se-lhe o lugar que teve; e nenhum ao que nada disse', () => {
  // Nothing is remembered yet, so waiting cards use their measured height: (84 + 16) / 4 = 25
  // rows.
  expect(linhasDe({ ponto: 'espera', frota: 'espera', caixa: 84 })).toEqual([
    '1 / span 25',
    '26 / span 25',
    '51 / span 25',
  ])
  const depoisDeLer = ['1 / span 75', null, '76 / span 25']
  expect(linhasDe({ ponto: 284, frota: 0, caixa: 84 })).toEqual(depoisDeLer)
  // While waiting, 'ponto' keeps its 284 pixels, or 75 rows, and 'frota' keeps its zero and stays
  // hidden.
  expect(linhasDe({ ponto: 'espera', frota: 'espera', caixa: 84 })).toEqual(depoisDeLer)
  // A card remembered as empty gets a place once it has content: (184 + 16) / 4 = 50 rows.
  expect(linhasDe({ ponto: 'espera', frota: 184, caixa: 84 })).toEqual(['1 / span 75', '76 / span 50', '126 / span 25'])
})
