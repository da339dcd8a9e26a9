// @vitest-environment happy-dom
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { OrdemServico } from '../ordemDeServico'
import { OrdemAberta } from './OrdemAberta'

/**
 * Signing in happens at module load, before the test renders, because AuthProvider and the order
 * page both depend on that session.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const ORDEM = 'orgs/alfa/ordens_servico/o1'

test('quem marca o último item e pede logo o aceite não ouve que ele falta', async () => {
  // Both items are required and start unticked, so the move to acceptance depends on the two
  // clicks below.
  const item = (id: string) => ({ id, texto: `Item ${id}`, obrigatorio: true, feito: false })
  const ordem = { numero: '2027/0001', titulo: 'Poda', situacao: 'execucao', exigeAceite: true, ativa: true }
  await servidor.banco.gravar(ORDEM, { ...ordem, checklist: [item('a'), item('b')] })
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <OrdemAberta id="o1" aoVoltar={() => {}} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  // findByRole waits for the checkbox to appear, not for its save, so the second tick and the
  // request that follows can overtake earlier writes.
  for (const name of ['Item a', 'Item b']) fireEvent.click(await screen.findByRole('checkbox', { name }))
  fireEvent.click(screen.getByRole('button', { name: 'Pedir o aceite' }))
  // Polls the stored document rather than the screen: the move is done only when the database
  // holds it.
  await waitFor(async () => expect((await servidor.banco.ler<OrdemServico>(ORDEM))?.situacao).toBe('aceite'))
})
