// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import type { DadosDaProposta, EspacoDoLayout, ValorDoEspaco } from '../../apresentacao/tipos'
import { ConteudoDoEspaco } from './ConteudoDoEspaco'

/**
 * vi.mock calls are lifted above the module's other statements, so the object its factory closes
 * over has to be created with vi.hoisted. The test swaps acabar for the resolver of the pending
 * upload.
 */
const { envio } = vi.hoisted(() => ({ envio: { acabar: (_id: string) => {} } }))
vi.mock('../../apresentacao/imagensGuardadas', () => ({
  enviarImagemDoEstudio: () =>
    new Promise<string>(pronto => {
      // The upload stays pending until the test calls acabar with an id, which leaves room to type
      // in between.
      envio.acabar = pronto
    }),
}))

afterEach(cleanup)

const ITENS = { chave: 'itens', rotulo: 'Itens', tipo: 'lista' } as EspacoDoLayout
let guardado: ValorDoEspaco | undefined

function Painel() {
  const [valor, setValor] = useState<ValorDoEspaco | undefined>({ t: 'lista', itens: [{ titulo: '', texto: '' }] })
  // Copied out on each render, so the assertion sees the state after both edits.
  guardado = valor
  return (
    <ConteudoDoEspaco espaco={ITENS} valor={valor} dados={{} as DadosDaProposta} aoMudar={setValor} foco={vi.fn()} />
  )
}

test('o que se escreve num item enquanto a foto dele sobe não se perde', async () => {
  render(<Painel />, { wrapper: ProvedorDeAvisos })
  const foto = new File(['x'], 'posto.png', { type: 'image/png' })
  await act(async () => void fireEvent.change(screen.getByLabelText('Pôr uma foto'), { target: { files: [foto] } }))
  fireEvent.change(screen.getByLabelText('Título do item 1'), { target: { value: 'Portaria' } })
  // The photo lands after the title was typed. Merging it into the items as they were when the
  // upload began would bring back titulo ''.
  await act(async () => envio.acabar('foto-1'))
  expect(guardado).toEqual({ t: 'lista', itens: [{ titulo: 'Portaria', texto: '', img: 'foto-1' }] })
})
