// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test } from 'vitest'
import { addItem } from '@/data/gravacao/itens'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { CampoDePasta } from './CampoDePasta'
import { EscolhaDeEtiquetas } from './EscolhaDeEtiquetas'

// Runs once, before any render, and the role must be one that can insert, or the creation fields
// would not appear. What the tests save stays: the second render below finds the label created in
// the first.
await entrarNoAmbienteDeTeste('RH')
afterEach(cleanup)

/**
 * Holds the ids as a parent would and prints how many there are; an output element has the role
 * status, which is how the test reads the count.
 */
function Etiquetas({ escolhidas = [] }: { escolhidas?: string[] }) {
  const [ids, setIds] = useState(escolhidas)
  return (
    <>
      <EscolhaDeEtiquetas valor={ids} aoMudar={setIds} />
      <output>{ids.length}</output>
    </>
  )
}

/**
 * Uses getBy, which does not wait: the button must already read "Criar", not "Criando…".
 */
function criar(nome: string) {
  fireEvent.change(screen.getByLabelText('Nova etiqueta'), { target: { value: nome } })
  fireEvent.click(screen.getByRole('button', { name: 'Criar' }))
}

/**
 * Waits for the label to be there and marked, not merely listed.
 */
const escolhida = (name: string) => screen.findByRole('button', { name, pressed: true })

test('a etiqueta criada já fica escolhida; a de mesmo nome não se repete; com oito, a nova só se guarda', async () => {
  render(<Etiquetas />, { wrapper: AuthProvider })
  await screen.findByText('Nenhuma etiqueta ainda — crie a primeira ao lado.')
  // Cleaned, this is a single letter, one below the minimum, so the message appears and nothing is
  // written.
  criar(' A ')
  expect((await screen.findByRole('alert')).textContent).toBe('O nome da etiqueta precisa de 2 letras ou mais.')
  criar('  Admissão   2026 ')
  // The click is there to take the mark off, so that finding the label marked again after the next
  // creation shows that the existing one was chosen.
  fireEvent.click(await escolhida('Admissão 2026'))
  criar('ADMISSAO 2026')
  await escolhida('Admissão 2026')
  expect(screen.getAllByRole('button', { name: /admiss/i })).toHaveLength(1)

  cleanup()
  // Eight ids fill the limit; they need not belong to real labels.
  render(<Etiquetas escolhidas={['1', '2', '3', '4', '5', '6', '7', '8']} />, { wrapper: AuthProvider })
  await screen.findByRole('button', { name: 'Admissão 2026' })
  criar('Urgente')
  const nova = await screen.findByRole<HTMLButtonElement>('button', { name: 'Urgente' })
  // The new label exists but cannot be marked, and the count stays at eight.
  expect([nova.disabled, screen.getByRole('status').textContent]).toEqual([true, '8'])
})

function Pasta() {
  const [pasta, setPasta] = useState('')
  return <CampoDePasta valor={pasta} aoMudar={setPasta} extras={['Termos/EPI']} />
}

test('a pasta sugere as que já existem e avisa da que não serve', async () => {
  await addItem('assinaturas_pastas', { caminho: 'Contratos / 2026' })
  render(<Pasta />, { wrapper: AuthProvider })
  const campo = await screen.findByRole<HTMLInputElement>('textbox')
  // The saved path has spaces around the slash and is suggested without them, beside the extra
  // one.
  await waitFor(() =>
    expect(screen.getAllByRole('button').map(b => b.textContent)).toEqual(['Contratos/2026', 'Termos/EPI']),
  )
  // Matches the second level of "Termos/EPI", in another case.
  fireEvent.change(campo, { target: { value: 'epi' } })
  fireEvent.click(screen.getByRole('button', { name: 'Termos/EPI' }))
  expect(campo.value).toBe('Termos/EPI')
  // Five levels, one more than the four allowed.
  fireEvent.change(campo, { target: { value: 'a/b/c/d/e' } })
  expect(screen.getByRole('alert').textContent).toBe('Pasta com nível demais (até 4) ou nome grande demais.')
})
