// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { DispositivoPareado } from '../../tipos'
import { useLugares } from '../useLugares'
import { EditorDoRelogio } from './EditorDoRelogio'

/**
 * Opened once for the whole file, so the records written by one case are still there in the next.
 */
const servidor = await abrirServidorDosTestes()
const { banco, uids } = servidor
afterEach(cleanup)

/**
 * No post is ever written under "apagado", so the clock keeps a reference to a post that does not
 * exist. That is the id the two cases treat differently.
 */
const RELOGIO = { nome: 'Doca', clienteId: 'c', postoId: 'a', postosIds: ['a', 'apagado', 'b'] }

/**
 * Mounts the editor after some post has been read; with an empty map no post could be shown by
 * name. The clock is a fixed object, so saving does not feed back into the form.
 */
function Editor() {
  const lugares = useLugares()
  const relogio: DispositivoPareado = { id: 'r', ...RELOGIO }
  return (
    lugares.postos.size > 0 && <EditorDoRelogio relogio={relogio} lugares={lugares} podeEditar aoFechar={() => {}} />
  )
}

// Each row gives the posts the user may see (an empty list restricts nothing), the posts that must
// remain after saving, and the names on the remove buttons. In the second row neither "a" nor
// "apagado" is visible, so neither gets a button and both must survive.
test.each([
  ['quem vê todos tira só o apagado', [], ['a', 'b'], ['a', 'o posto', 'b']],
  ['quem só vê um posto não tira os outros', ['b'], ['a', 'apagado', 'b'], ['b']],
])('ao mudar o nome do relógio, %s', async (_, postosPermitidos, ficam, podeTirar) => {
  for (const id of ['a', 'b']) await banco.gravar(`orgs/alfa/postos/${id}`, { nome: id, clienteId: 'c' })
  // Written again in each case, because the previous one leaves the name as "Doca 2".
  await banco.gravar('orgs/alfa/dispositivos/r', RELOGIO)
  await banco.atualizar(`orgs/alfa/usuarios/${uids.Operacional}`, { 'permissoes.postosPermitidos': postosPermitidos })
  await entrarNoTeste(servidor, 'Operacional')
  render(<Editor />, {
    wrapper: ({ children }) => (
      <MemoryRouter>
        <AuthProvider>
          <ProvedorDeAvisos>{children}</ProvedorDeAvisos>
        </AuthProvider>
      </MemoryRouter>
    ),
  })
  fireEvent.change(await screen.findByDisplayValue('Doca'), { target: { value: 'Doca 2' } })
  // Waiting for the exact buttons also waits until deleted and merely hidden posts can be told
  // apart. Saving earlier could keep "apagado" in the first case.
  await waitFor(() =>
    expect(screen.getAllByLabelText(/^Tirar /).map(botao => botao.getAttribute('aria-label'))).toEqual(
      podeTirar.map(posto => `Tirar ${posto} do aparelho`),
    ),
  )
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  // The save is asynchronous, so the database is read again until both the new name and the
  // expected list are there.
  await waitFor(async () =>
    expect(await banco.ler('orgs/alfa/dispositivos/r')).toMatchObject({ nome: 'Doca 2', postosIds: ficam }),
  )
})
