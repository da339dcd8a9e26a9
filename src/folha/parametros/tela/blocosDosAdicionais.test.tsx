// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { BlocoDoRisco } from './blocosDosAdicionais'

/**
 * Just risco varies between tests. The mocked mudar changes nothing, so a new value reaches the
 * block only through rerender.
 */
const bloco = (risco: ParametrosDoDp['risco']) => (
  <BlocoDoRisco id="risco" form={{ ...PARAMETROS_DO_DP_PADRAO, risco }} mudar={vi.fn()} />
)
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('quem digita o salário mínimo do ano novo sabe desde quando ele vale', () => {
  render(bloco({ baseInsalubridade: 'minimo-nacional' }))
  expect(screen.getByText(/vale desde o mês que disser ao salvar/)).toBeTruthy()
})

// The base 'piso-categoria' has no amount field of its own, so the minimum wage shows up here only
// for lack of a legal value or because one was typed. 1600_00 is 1,600.00 in cents.
test.each([
  ['falta na lei', '2027-01-15', 0, true],
  ['já está na lei', '2026-11-15', 0, false],
  ['se digitou, e talvez se queira apagar', '2026-11-15', 1600_00, true],
])('com a insalubridade sobre o piso, pede-se o salário mínimo que %s', (_, dia, salarioMinimoCentavos, pede) => {
  // Noon at -03:00 is 15:00 UTC, so the date is the same in both zones. Only Date is faked; timers
  // keep running.
  vi.useFakeTimers({ now: new Date(`${dia}T12:00:00-03:00`), toFake: ['Date'] })
  const { rerender } = render(bloco({ baseInsalubridade: 'piso-categoria', salarioMinimoCentavos }))
  expect(!!screen.queryByLabelText('Salário mínimo')).toBe(pede)
  // Apagado para se escrever outro, o campo continua ali.
  rerender(bloco({ baseInsalubridade: 'piso-categoria', salarioMinimoCentavos: 0 }))
  expect(!!screen.queryByLabelText('Salário mínimo')).toBe(pede)
})
