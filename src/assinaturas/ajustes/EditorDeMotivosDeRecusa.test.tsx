// @vitest-environment happy-dom

import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { EditorDeMotivosDeRecusa } from './EditorDeMotivosDeRecusa'

/**
 * Keeps the list in state, so each change comes back as the next props, just as in the real form.
 */
function Tela() {
  const [motivos, setMotivos] = useState(['Prazo', 'Outro'])
  return <EditorDeMotivosDeRecusa motivos={motivos} aoMudar={setMotivos} />
}

test('quem escreve um motivo que começa por "Outro" não perde a linha no meio da palavra', () => {
  render(<Tela />)
  const digitar = (value: string) => fireEvent.change(screen.getByLabelText('Motivo 1'), { target: { value } })
  // Stopping at exactly "Outro" makes the list ['Outro', 'Outro']; if every "Outro" were filtered
  // out, the row would be gone before the next change.
  digitar('Outro')
  digitar('Outro assinante')
  expect(screen.getByLabelText<HTMLInputElement>('Motivo 1').value).toBe('Outro assinante')
})
