// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { CampoNumerico } from './CampoNumerico'

/**
 * Holds the value as a parent would and prints it in an output element, whose implicit role is
 * status, so the test can compare what is typed with what was accepted.
 */
function Segundos() {
  const [valor, setValor] = useState(20)
  return (
    <>
      <CampoNumerico rotulo="Segundos" valor={valor} min={5} max={600} aoMudar={setValor} />
      <output>{valor}</output>
    </>
  )
}

test('o número se digita tecla a tecla, e os limites só valem ao sair do campo ou no Enter', () => {
  render(<Segundos />)
  const campo = screen.getByLabelText<HTMLInputElement>('Segundos')
  const digitar = (...textos: string[]) => {
    for (const value of textos) fireEvent.change(campo, { target: { value } })
  }
  const guardado = () => [campo.value, screen.getByRole('status').textContent]
  // The stored 20 must survive the typing: 1 is below the minimum of 5, and clamping it at once
  // would spoil the way to 120.
  digitar('', '1', '12', '120')
  expect(guardado()).toEqual(['120', '20'])
  fireEvent.blur(campo)
  expect(guardado()).toEqual(['120', '120'])
  digitar('3')
  fireEvent.keyDown(campo, { key: 'Enter' })
  expect(guardado()).toEqual(['5', '5'])
  // An emptied field is not read as zero; it goes back to the last accepted value.
  digitar('')
  fireEvent.blur(campo)
  expect(guardado()).toEqual(['5', '5'])
})
