// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { EnvioEmMassaPage } from '../emMassa/EnvioEmMassaPage'
import { NovoDocumento } from './NovoDocumento'

// Both screens get null capabilities, so the test does not depend on which sending channels exist.
vi.mock('../useCapacidadesDeEnvio', () => ({ useCapacidadesDeEnvio: () => null }))
/**
 * Runs once for the file, so both cases share the same pagina and its cloud.
 */
const { pagina } = await entrarNoAmbienteDeTeste('RH')

// Without unmounting between cases, the second screen would be searched together with the first
// and the title label would match twice.
afterEach(cleanup)

test.each([
  ['num documento', NovoDocumento],
  ['num envio em massa', EnvioEmMassaPage],
])('%s, "Tentar de novo" lê os modelos que faltaram, e deixa o que já se escreveu', async (_, Tela) => {
  // The real method is kept, bound to its object, before the spy takes its place; other
  // collections still go through it.
  const assinar = pagina.nuvem.assinar.bind(pagina.nuvem)
  const semModelos = vi.spyOn(pagina.nuvem, 'assinar').mockImplementation((consulta, assinante) => {
    if (!consulta.colecao.endsWith('/assinaturas_modelos')) return assinar(consulta, assinante)
    // Fails in a microtask so that the caller already holds the unsubscribe function when the
    // error arrives.
    queueMicrotask(() => assinante.aoFalhar(new Error()))
    return () => {}
  })
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <Tela />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  const titulo = () => screen.findByLabelText<HTMLInputElement>(/^Título/)
  fireEvent.change(await titulo(), { target: { value: 'Contrato da Ana' } })
  // Restored before the click, so the retry reaches the real subscription.
  semModelos.mockRestore()
  fireEvent.click(screen.getByRole('button', { name: 'Tentar de novo' }))
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Tentar de novo' })).toBeNull())
  expect((await titulo()).value).toBe('Contrato da Ana')
})
