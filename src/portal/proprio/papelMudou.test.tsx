// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { usePapelConferido } from './papelMudou'

function Tela({ hash }: { hash: string }) {
  return usePapelConferido({ hash }) ?? <button type="button">Responder</button>
}

test('a quem lia um papel que mudou, pede-se que leia o novo antes de responder', () => {
  const { rerender } = render(<Tela hash="antigo" />)
  expect(screen.getByText('Responder')).toBeTruthy()
  // Rerendering keeps the component mounted, so its state still holds 'antigo' while the prop says
  // 'novo', and the notice replaces the button. A fresh render would start with 'novo' already
  // accepted and show no notice.
  rerender(<Tela hash="novo" />)
  expect(screen.getByRole('alert').textContent).toContain('Este papel mudou')
  expect(screen.queryByText('Responder')).toBeNull()
  fireEvent.click(screen.getByText('Já li o novo'))
  expect(screen.getByText('Responder')).toBeTruthy()
})
