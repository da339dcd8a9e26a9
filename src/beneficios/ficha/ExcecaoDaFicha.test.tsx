// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import { ExcecaoDaFicha } from './ExcecaoDaFicha'

afterEach(cleanup)

// A row holds the marks already on the form, the field's label, the typed text and the whole
// change expected. Typed digits are cents, so 3000 is 30,00.
test.each([
  ['em branco, marca-a', {}, 'VR por dia', '3000', { usaVR: true, beneficioExcecao: { vrValorDiaCentavos: 3000 } }],
  [
    'com um "não", respeita-o',
    { usaVR: false },
    'VR por dia',
    '3000',
    { beneficioExcecao: { vrValorDiaCentavos: 3000 } },
  ],
  ['que segue a do VR, deixa-a assim', { usaVR: true }, 'VA', '100', { beneficioExcecao: { vaValorCentavos: 100 } }],
  ['em branco, um zero não a marca', {}, 'VT por dia', '0,00', { beneficioExcecao: { vtValorDiaCentavos: 0 } }],
])('o valor só desta pessoa, ao lado de uma caixa %s', (_, marcas, campo, value, muda) => {
  // Comparing the full list of calls also proves that mudar ran once, and that no box was marked
  // in the rows that expect none.
  const mudar = vi.fn()
  const ficha = { form: { ...marcas, beneficioExcecao: {} }, mudar, erros: {}, vale: {} } as unknown as FichaAberta
  render(<ExcecaoDaFicha ficha={ficha} />)
  fireEvent.change(screen.getByLabelText(campo), { target: { value } })
  expect(mudar.mock.calls).toEqual([[muda]])
})
