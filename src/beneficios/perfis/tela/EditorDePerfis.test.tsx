// @vitest-environment happy-dom

import { entrarComo } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { useRascunhoDosParametros } from '@/folha/parametros/tela/useRascunhoDosParametros'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { coberturaDasFuncoes, divergenciasNoPat } from '../cobertura'
import { EditorDePerfis } from './EditorDePerfis'

// With spy: true the module keeps its real behaviour and its exports merely record their calls, so
// the screen shows true results while the test counts computations.
vi.mock('../cobertura', { spy: true })

/**
 * Renders nothing while the draft loads, so EditorDePerfis mounts with the stored profiles already
 * in form.
 */
function Editor() {
  const { form, mudar, carregando } = useRascunhoDosParametros()
  return carregando ? null : <EditorDePerfis form={form} mudar={mudar} />
}

test('digitar num perfil não refaz nenhuma conta sobre as pessoas; mudar as funções dele, sim', async () => {
  const servidor = await abrirServidorDosTestes()
  const raiz = `orgs/${AMBIENTE_DE_TESTE}`
  // Ana, written next, has this profile's function but no profile of her own, which is what makes
  // the "destas funções sem perfil" text appear.
  await servidor.banco.gravar(`${raiz}/config/dp`, { perfis: [{ id: 'p', nome: 'Dia', cargos: ['Vigilante'] }] })
  await servidor.banco.gravar(`${raiz}/funcionarios/ana`, { nome: 'Ana', status: 'Ativo', cargo: 'Vigilante' })
  const pagina = await entrarComo(servidor, 'RH')
  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <Editor />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  // These three waits let the computations caused by loading finish before the call records are
  // cleared. A late one would otherwise be blamed on the typing below.
  await screen.findByText(/destas funções sem perfil/)
  await screen.findByText(/0 fichas/)
  await waitFor(() => expect(divergenciasNoPat).toHaveBeenCalled())
  vi.clearAllMocks()

  fireEvent.change(screen.getByLabelText('Nome do perfil'), { target: { value: 'Noite' } })
  fireEvent.change(screen.getByLabelText('Valor do VR'), { target: { value: '3000' } })
  // Proves that the typed name reached the profile; without it, the two negative checks would also
  // pass if the edit had been ignored.
  expect(screen.getByRole('region', { name: 'Perfil Noite' })).toBeTruthy()
  expect(coberturaDasFuncoes).not.toHaveBeenCalled()
  expect(divergenciasNoPat).not.toHaveBeenCalled()

  // Functions decide who is covered, so this edit must run the coverage again.
  fireEvent.click(screen.getByLabelText('Tirar a função Vigilante'))
  expect(coberturaDasFuncoes).toHaveBeenCalled()
  cleanup()
  await pagina.fechar()
})
