// @vitest-environment happy-dom

import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { createBrowserRouter, RouterProvider } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import {
  guardarVinculoDoAparelho,
  idDoAparelhoLocal,
  tomarAvisoDoPareamento,
  ultimaRotaDoRelogio,
} from '../aparelho/vinculo'
import { AuthProvider } from './AuthProvider'
import { CascaDoQuiosque } from './CascaDoQuiosque'
import { RotaProtegida } from './guardas'

const RAIZ = 'orgs/alfa'
const servidor = await abrirServidorDosTestes()
let pagina: PaginaDeTeste
// Unmounts before closing the page, so the components drop their subscriptions while the
// connection is still there.
afterEach(async () => {
  cleanup()
  vi.restoreAllMocks()
  await pagina.fechar()
})

/** Um tablet já pareado, com o relógio aberto. */
async function abrirRelogio(): Promise<void> {
  pagina = new PaginaDeTeste(servidor.endereco)
  usarNuvem(pagina.nuvem)
  const { autenticacao } = pagina.nuvem
  await autenticacao.entrarAnonimo()
  const { uid } = autenticacao.usuario!
  // The account must exist before it can be marked, because its uid is only known after the
  // anonymous sign-in.
  await servidor.contas.mudar(uid, { marcas: { orgId: 'alfa' } })
  await servidor.banco.gravar(`${RAIZ}/dispositivos/d1`, { nome: 'Portaria', ativo: true })
  await servidor.banco.gravar(`${RAIZ}/usuarios/${uid}`, {
    uid,
    nome: 'Portaria',
    role: 'Dispositivo',
    dispositivoId: 'd1',
    ativo: true,
  })
  // Forces a new token: the one held since sign-in was issued before orgId was set on the account.
  await autenticacao.token(true)
  // The address has to be in place before createBrowserRouter, which reads the current location
  // when it is created.
  history.replaceState(null, '', '/relogio')
  const roteador = createBrowserRouter([
    { path: '/parear', element: 'tela de pareamento' },
    {
      path: '*',
      element: (
        <RotaProtegida>
          <CascaDoQuiosque>bata o ponto</CascaDoQuiosque>
        </RotaProtegida>
      ),
    },
  ])
  render(
    <AuthProvider>
      <RouterProvider router={roteador} />
    </AuthProvider>,
  )
  await screen.findByText('bata o ponto')
  // The text can appear before the frame's effect has pushed its history entry, so tests that
  // count pushes must wait for it here.
  await waitFor(() => expect(history.state).toMatchObject({ quiosque: true }))
}

const meuRegistro = () => `${RAIZ}/aparelhos/${idDoAparelhoLocal()}`
/**
 * The device writes this record itself after mounting; the tests wait for it before the central
 * changes it.
 */
const registrado = () => waitFor(async () => expect(await servidor.banco.ler(meuRegistro())).toBeTruthy())

test('o aparelho lembra a tela em que estava, até ser pareado de novo', async () => {
  await abrirRelogio()
  expect(ultimaRotaDoRelogio()).toBe('/relogio')
  guardarVinculoDoAparelho({ dispositivoId: 'd2', tipo: 'eventos' })
  expect(ultimaRotaDoRelogio()).toBeNull()
})

test('voltar nunca sai do relógio, e fora dele o histórico volta a ser livre', async () => {
  await abrirRelogio()
  // Spied on only after mounting, so the push made by the mount effect is not counted and one
  // popstate gives exactly one call.
  const empurrar = vi.spyOn(history, 'pushState')
  window.dispatchEvent(new PopStateEvent('popstate'))
  expect(empurrar).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ quiosque: true }), '', location.href)
  cleanup()
  window.dispatchEvent(new PopStateEvent('popstate'))
  // Still 1 after unmounting: the effect's cleanup removed the listener, so the second popstate
  // pushes nothing.
  expect(empurrar).toHaveBeenCalledTimes(1)
})

test('a central bloqueia, pede atualização e remove: o mais grave aparece na frente', async () => {
  // The update screen is shown only inside the native app, so the user agent is replaced before
  // the first render.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android 13; TarvoApp/2.3 (41)')
  await abrirRelogio()
  await registrado()
  await servidor.banco.atualizar(meuRegistro(), { bloqueado: true })
  await screen.findByText('Aparelho bloqueado')

  // Both flags are now true, and the update wins because the frame tests it before the block.
  // Dismissing it brings the block back, since bloqueado was never cleared.
  await servidor.banco.atualizar(meuRegistro(), { atualizar: true })
  await screen.findByText('Atualização disponível')
  fireEvent.click(screen.getByText('Já instalei / depois'))
  await screen.findByText('Aparelho bloqueado')

  // Revocation is tested before the other two signals, so it covers the block that is still set.
  await servidor.banco.apagar(`${RAIZ}/dispositivos/d1`)
  await screen.findByText('Aparelho desconectado')
  // Holds the delivery open by hand, so the test can look at the screen and the session between
  // the click and the end of the upload.
  let entregar = (_tudo: boolean) => {}
  const entrega = new Promise<boolean>(pronto => {
    entregar = pronto
  })
  vi.spyOn(pagina.nuvem, 'esvaziarFila').mockReturnValue(entrega)
  fireEvent.click(screen.getByText('Parear este aparelho'))
  await screen.findByText('Enviando o que este tablet registrou…')
  expect(pagina.nuvem.autenticacao.usuario, 'só sai depois de entregar').not.toBeNull()
  entregar(true)
  await screen.findByText('tela de pareamento')
  expect(tomarAvisoDoPareamento()).toContain('Este tablet foi removido ou desativado pela central.')
})

test('o bloqueio é do aparelho: vale para quem entrar depois nele, que não o tira sozinho', async () => {
  await abrirRelogio()
  await registrado()
  await servidor.banco.atualizar(meuRegistro(), { bloqueado: true })
  cleanup()
  await pagina.fechar()
  // The helper waits for the clock's text, which a blocked device does not keep showing, so its
  // failure is expected here and the next line checks what is on screen instead.
  await abrirRelogio().catch(() => {})
  await screen.findByText('Aparelho bloqueado')
  const registro = documentoPorCaminho(pagina.banco, meuRegistro())
  // Written through the page's own connection, not the server handle used above, so the access
  // rules apply and refuse the change.
  await expect(atualizarDocumento(registro, { bloqueado: false })).rejects.toMatchObject({ code: 'permission-denied' })
})
