// @vitest-environment happy-dom

import { cleanup, render } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { TravaDosCampos } from '@/data/contador/useTravaDosCampos'
import { abrirContrato } from './formularioDoContrato'
import { SecaoDasRetencoes } from './SecaoDasRetencoes'

afterEach(cleanup)

const SEM_TRAVA = {
  ligada: false,
  estado: () => null,
  travado: () => false,
  algumTravado: () => false,
} as unknown as TravaDosCampos

// Only the start date changes between rows: a missing one and a recent one show no notice, the
// older one does.
test.each([
  [undefined, false],
  ['2026-11-09', false],
  ['2025-01-01', true],
])('o contrato que começou em %s diz o que vinha retendo: %s', (comecou, diz) => {
  const retencoes = { inssRetido: true, preveMaterial: true }
  // The amount is in cents: 24_691_20 means R$ 24.691,20.
  const form = abrirContrato({ valorMensalCentavos: 24_691_20, retencoes })
  const props = { form, erros: {}, mudar: () => {}, cliente: undefined, trava: SEM_TRAVA }
  const { container } = render(<SecaoDasRetencoes {...props} comecou={comecou} />)
  expect(container.textContent?.includes('o contrato vinha retendo R$')).toBe(diz)
})
