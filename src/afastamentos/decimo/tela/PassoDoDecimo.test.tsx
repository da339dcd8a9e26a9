// @vitest-environment happy-dom

import { fireEvent, render, screen } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { expect, test } from 'vitest'
import { PassoDoDecimo } from './PassoDoDecimo'

/**
 * The props type is taken from the component itself, so it needs no export of its own.
 */
type Props = ComponentProps<typeof PassoDoDecimo>

test('reaberto com a tela ainda aberta, o 13º não propõe à diferença o dia que se escolheu para o que já se pagou', () => {
  const acoes = { ocupado: false, fechando: false, fechar: () => {}, reabrir: () => {} }
  // Builds the step with only the fields this scenario touches, hence the cast through `unknown`.
  // The single line is worth 900_00 cents, or R$ 900,00, so there is an amount to compare with an
  // earlier closing.
  const passoCom = (fechamento?: object) => {
    const passo = { fechamento, linhas: [{ funcionarioId: 'bia', primeiraParcelaCentavos: 900_00 }] }
    const resto = { fora: [], mudariam: [], escolhidos: [], fechada: false }
    const props = {
      ano: 2026,
      parcela: 'primeira',
      diaSugerido: '2026-11-30',
      pensoes: [],
      daVez: true,
      impedimento: null,
    }
    const tudo = { ...props, passo: { ...passo, ...resto }, escolha: { marcadas: [] }, aoEscolher: () => {}, acoes }
    return <PassoDoDecimo {...(tudo as unknown as Props)} />
  }
  const { rerender } = render(passoCom())
  // The field is looked up again at each use, so the assertion reads what is on screen after each
  // `rerender`.
  const dia = () => screen.getByLabelText<HTMLInputElement>(/dia do pagamento/i)
  fireEvent.change(dia(), { target: { value: '20/11/2026' } })
  expect(dia().value).toBe('20/11/2026')

  // The closing has no lines, so bia's R$ 900,00 is still to be paid after the reopening.
  const paga = { parcela: 'primeira', pagamentoEm: '2026-11-20', linhas: [] }
  rerender(passoCom({ ...paga, situacao: 'fechada' }))
  // `rerender` keeps the component's state, so the 20/11 typed earlier is still stored, but it was
  // chosen with no reopening time and no longer matches. The field must therefore be blank.
  rerender(passoCom({ ...paga, situacao: 'reaberta', reabertaEm: '2026-11-20T18:00:00Z' }))
  expect(dia().value).toBe('')
})
