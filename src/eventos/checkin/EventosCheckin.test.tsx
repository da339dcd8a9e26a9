// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { EventosCheckin } from './EventosCheckin'

const servidor = await abrirServidorDosTestes()
// Clears the page between cases, so a camera section left by the first is not counted in the
// second.
afterEach(cleanup)

test.each([true, false])('a câmera da entrada só se oferece a quem a pode gravar: cadastra %s', async inserir => {
  // Only `inserir` varies; the other rights stay on, so the difference on screen comes from this
  // one alone.
  const acoes = { inserir, editar: true, excluir: true }
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.Operacional}`, { permissoes: { acoes } })
  // The night takes up nearly all of today, so that the test does not depend on the hour it runs.
  const noite = { data: hoje(), horaInicio: '00:00', horaFim: '23:59', localId: 'l', localNome: 'Arena', nome: '' }
  await servidor.banco.gravar('orgs/alfa/eventos/n', { ...noite, status: 'Confirmado', vagas: [], escalados: [] })
  await entrarNoTeste(servidor, 'Operacional')
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <EventosCheckin />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  // The camera section needs a night, so its absence means something only once the night is shown.
  await screen.findByText(/Arena/)
  // `Number` turns true into one expected section and false into none.
  expect(screen.queryAllByRole('region', { name: 'Check-in pelo rosto' })).toHaveLength(Number(inserir))
})
