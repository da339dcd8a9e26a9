// @vitest-environment happy-dom
import { render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { JanelaDoLote } from './JanelaDoLote'

const { pagina } = await entrarNoAmbienteDeTeste('Financeiro')

test('o arquivo não se pede antes de lidas as contas que pagam', async () => {
  const { nuvem } = pagina
  // Kept, and bound, before the spy takes its place: calling nuvem.assinar from inside the mock
  // would call the mock again.
  const assinar = nuvem.assinar.bind(nuvem)
  let lerAsContas = () => {}
  // Hands the resolver out of the promise, so the test decides when the accounts are read.
  const sinal = new Promise<void>(pronto => {
    lerAsContas = pronto
  })
  vi.spyOn(nuvem, 'assinar').mockImplementation((consulta, assinante) => {
    // Only queries that mention "remessa" are held back; the others subscribe at once and let the
    // rest of the window load.
    if (!JSON.stringify(consulta).includes('"remessa"')) return assinar(consulta, assinante)
    // A janela pode pedi-las só depois do sinal.
    void sinal.then(() => assinar(consulta, assinante))
    // The caller expects a function to unsubscribe with, even while the real subscription is still
    // waiting.
    return () => {}
  })
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <JanelaDoLote linhas={[]} periodo={{ de: '', ate: '' }} aoGerar={() => {}} aoFechar={() => {}} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  const gerar = await screen.findByRole('button', { name: 'Gerar o arquivo' })
  // O recibo já se calculou, ou já se disse que não.
  await waitFor(() => expect(screen.queryByRole('status', { name: 'Carregando' })).toBeNull())
  // Loading has ended by now, so the button is disabled because of the accounts being held back.
  expect(gerar).toHaveProperty('disabled', true)
  lerAsContas()
  await waitFor(() => expect(gerar).toHaveProperty('disabled', false))
})
