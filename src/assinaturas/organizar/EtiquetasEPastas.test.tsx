// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { addItem } from '@/data/gravacao/itens'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { EscolhaDeEtiquetas } from '../pecas/EscolhaDeEtiquetas'
import { EtiquetasEPastas } from './EtiquetasEPastas'

/**
 * The server is created once for the whole file, and both tests write to it. The second test
 * counts on the first having left no folders behind.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
afterEach(cleanup)
const abrir = () =>
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <EtiquetasEPastas />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )

test('duas pastas apagadas uma logo a seguir à outra saem as duas', async () => {
  for (const caminho of ['RH', 'Termos']) await addItem('assinaturas_pastas', { caminho })
  abrir()
  // The list of buttons is read once and clicked without waiting in between, so the second delete
  // starts before the first has settled.
  for (const apagar of await screen.findAllByRole('button', { name: /^Apagar a pasta/ })) fireEvent.click(apagar)
  await waitFor(() => expect(screen.queryAllByRole('button', { name: /^Apagar a pasta/ })).toEqual([]))
  // An empty screen is not enough: the records must be gone from the database too.
  await waitFor(async () =>
    expect(await servidor.banco.buscar(`orgs/${lerOrgIdAtual()}/assinaturas_pastas`)).toEqual([]),
  )
})

test('a quem não pode criar não se oferece criar', async () => {
  await servidor.banco.mesclar(`orgs/${lerOrgIdAtual()}/usuarios/${servidor.uids.RH}`, {
    permissoes: { acoes: { inserir: false } },
  })
  // Signs in again after the permission has been changed and before rendering, so that the session
  // starts with inserir set to false.
  await entrarNoTeste(servidor, 'RH')
  abrir()
  // Waits for the empty-list sentence first. While the skeleton is showing there is no create
  // button either, and the check below would pass for the wrong reason.
  await screen.findByText(/^Nenhuma pasta criada/)
  expect(screen.queryByRole('button', { name: /^Criar/ })).toBeNull()
  cleanup()
  render(<EscolhaDeEtiquetas valor={[]} aoMudar={() => {}} />, { wrapper: AuthProvider })
  await screen.findByText('Nenhuma etiqueta ainda.')
  expect(screen.queryByRole('button', { name: 'Criar' })).toBeNull()
})
