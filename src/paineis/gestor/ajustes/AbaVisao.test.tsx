// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { porSetor } from '../setores'
import { AbaVisao } from './AbaVisao'
import { normalizarConfigDoSetor } from './configDoGestor'

/**
 * Runs before the test is registered, so the session is already an Admin's when AuthProvider
 * mounts.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Admin')

test('o Admin vê quem disse que não era com ele, também depois de a pessoa dispensar a cobrança', async () => {
  const cobranca = { setor: 'dp', rotulo: 'Férias', destinatarioUid: 'ana', retorno: 'nao-e-comigo' }
  // Stored already dismissed, with the answer kept in retorno: the notice must depend on the
  // answer and not on the charge being open.
  await servidor.banco.gravar('orgs/alfa/gestor_cobrancas/c', { ...cobranca, situacao: 'dispensada' })
  render(
    <MemoryRouter>
      <ProvedorDeAvisos>
        <AuthProvider>
          <AbaVisao setores={porSetor(setor => normalizarConfigDoSetor({}, setor))} equipe={[]} relatorios={[]} />
        </AuthProvider>
      </ProvedorDeAvisos>
    </MemoryRouter>,
  )
  // The team is empty, so no name can be found for 'ana'; the check relies on the rule's label
  // instead.
  expect((await screen.findByText(/Responderam "Não é comigo"/)).textContent).toContain('(Férias)')
  // One per sector card: the dismissed charge feeds the notice but must not count as open.
  expect(screen.getAllByText('Nenhuma cobrança aberta.')).toHaveLength(4)
})
