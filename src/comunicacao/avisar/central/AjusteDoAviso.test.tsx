// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { avisosPorId } from '../catalogoDeAvisos'
import { AjusteDoAviso } from './AjusteDoAviso'
import { useConfigDaComunicacao } from './useConfigDaComunicacao'

/**
 * A component is needed because the configuration comes from a hook. The non-null assertion relies
 * on this id existing in the catalogue.
 */
const Ajuste = () => (
  <AjusteDoAviso aviso={avisosPorId.get('assinaturas.codigo')!} central={useConfigDaComunicacao(true)} daArea="a" />
)

// The two cases swap the expected and the forbidden text: with mail settings on the server the
// note appears, without them the sender picker does.
test.each([
  [
    { SMTP_URL: 'smtp://127.0.0.1:1', EMAIL_REMETENTE: 'sistema@teste.example' },
    /^Sai pela conta do sistema/,
    'De quem sai este aviso',
  ],
  [{}, 'De quem sai este aviso', /^Sai pela conta do sistema/],
])('quem envia um código só se escolhe num servidor sem conta própria (%#)', async (variaveis, mostra, esconde) => {
  // Sign-in comes before rendering, so the providers start with an administrator session.
  await entrarNoTeste(await abrirServidorDosTestes({ variaveis }), 'Admin')
  const { unmount } = render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <Ajuste />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  // The note is also what shows while the server has not answered, so the second case has to wait
  // for the picker before checking that the note is gone.
  await screen.findByText(mostra)
  expect(screen.queryByText(esconde)).toBeNull()
  unmount()
})
