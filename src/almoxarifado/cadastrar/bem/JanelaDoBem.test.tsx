// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Ativo } from '../../tipos'
import { JanelaDoBem } from './JanelaDoBem'

/**
 * The environment is created once, when the module loads, and the test uses the same server for
 * its data, its user and its checks.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
afterEach(cleanup)

test('quem edita e não cadastra salva o que editou', async () => {
  // The same object is written to the database and passed as the bem prop, so the window opens
  // with what is stored.
  const radio = { patrimonio: 'PAT-1', categoria: 'Rádio HT', derivadoEm: '2026-01-01T12:00:00Z' }
  await banco.gravar(`${RAIZ}/ativos/r1`, radio)
  // Grants the edit action by itself, and does so before signing in, so the session starts with
  // the permission under test.
  await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Operacional}`, { permissoes: { acoes: { editar: true } } })
  await entrarNoTeste(servidor, 'Operacional')
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <JanelaDoBem bem={{ id: 'r1', ...radio }} aoFechar={() => {}} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  fireEvent.change(await screen.findByLabelText('Marca'), { target: { value: 'Sertão' } })
  const salvar = screen.getByRole<HTMLButtonElement>('button', { name: 'Salvar' })
  // The button is disabled while the collection loads or the user lacks permission, and a click on
  // a disabled button does nothing.
  await waitFor(() => expect(salvar.disabled).toBe(false))
  fireEvent.click(salvar)
  // The click does not wait for the write, so the record is read repeatedly until the new marca is
  // there.
  await waitFor(async () => expect(await banco.ler<Ativo>(`${RAIZ}/ativos/r1`)).toMatchObject({ marca: 'Sertão' }))
})
