// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { BlocoDoRisco } from './blocosDosAdicionais'

test('quem digita o salário mínimo do ano novo sabe desde quando ele vale', () => {
  const form = { ...PARAMETROS_DO_DP_PADRAO, risco: { baseInsalubridade: 'minimo-nacional' as const } }
  render(<BlocoDoRisco id="risco" form={form} mudar={vi.fn()} />)
  expect(screen.getByText(/vale desde o mês que disser ao salvar/)).toBeTruthy()
})
