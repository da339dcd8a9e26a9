// @vitest-environment happy-dom

import type { OuvintesDoPush, PonteDoAplicativo } from '@nuvem/cliente/aparelho'
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import { idDoAparelhoLocal } from '@/shell/aparelho/vinculo'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { ChamadosDaCentral } from './ChamadosDaCentral'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * One server serves all the tests, and documents written by one are still there for the next;
 * afterEach only resets the page and the bridge.
 */
const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const uid = servidor.uids.Colaborador
/**
 * The component under test works out the same local device id, so both sides meet in this
 * document.
 */
const meuAparelho = `${RAIZ}/aparelhos/${idDoAparelhoLocal()}`
const meuAviso = `${RAIZ}/equipe_avisos/${uid}`

afterEach(() => {
  cleanup()
  globalThis.ponteDoAplicativo = undefined
})

/** O telefone de quem está na rua, com o que o aplicativo instalado põe na página. */
async function abrirTelefone(registrar?: (pagina: PaginaDeTeste) => Promise<unknown>) {
  // Filled in when the code under test calls ouvir. Tests then use it to play the phone's part and
  // deliver pushes and taps.
  let ouvintes: OuvintesDoPush | undefined
  const avisar = vi.fn(async () => {})
  globalThis.ponteDoAplicativo = {
    avisar,
    push: {
      // Permission starts out denied and is granted when asked for, so registration has to go
      // through the request.
      permitido: async () => false,
      pedirPermissao: async () => true,
      // Creating the channel fails on purpose: the token still has to reach the device document.
      criarCanal: () => Promise.reject(new Error('canal recusado')),
      ouvir: novos => {
        ouvintes = novos
        return () => {}
      },
      // The token is handed over at once, so it is lost unless ouvir was called before registrar.
      registrar: async () => ouvintes?.aoRegistrar('endereço do telefone'),
    },
  } satisfies Partial<PonteDoAplicativo> as unknown as PonteDoAplicativo
  // With a registrar callback the device starts out belonging to someone else, and the component
  // must hold back its push registration until the callback changes the owner.
  await banco.gravar(meuAparelho, { usuarioUid: registrar ? 'outra pessoa' : uid })
  const pagina = await entrarComo(servidor, 'Colaborador')
  render(
    <MemoryRouter>
      <AuthProvider>
        <ChamadosDaCentral />
      </AuthProvider>
    </MemoryRouter>,
  )
  await registrar?.(pagina)
  // Each test passes through this check, so none goes on before the token is stored on the server.
  await waitFor(async () =>
    expect(await banco.ler<Aparelho>(meuAparelho)).toMatchObject({ fcmToken: 'endereço do telefone' }),
  )
  // The token can only have arrived through ouvintes, so by now it is set.
  return { pagina, avisar, push: ouvintes! }
}

test('o aviso de outro aparelho não aparece neste; o deste chama uma vez e some quando é lido', async () => {
  const aviso = { texto: 'Volte à base', de: 'Marta', criadoEm: '2026-12-01T13:05:00.000Z', lidoEm: null }
  await banco.gravar(meuAviso, { ...aviso, aparelhoId: 'outro' })
  const { pagina, avisar } = await abrirTelefone()
  expect(screen.queryByRole('alertdialog')).toBeNull()

  await banco.gravar(meuAviso, { ...aviso, aparelhoId: idDoAparelhoLocal() })
  await screen.findByRole('alertdialog', { name: 'Aviso da central' })
  // The notice was created at 13:05 UTC and is shown at 10:05, three hours behind.
  screen.getByText('Marta · 10:05')
  // Changing a notice already on screen updates the dialog and turns it into an alarm, but the
  // phone is not notified again: the single call still carries the first text.
  await banco.atualizar(meuAviso, { texto: 'Volte já à base', alarme: true })
  await screen.findByRole('alertdialog', { name: '🚨 ALARME DA CENTRAL' })
  expect(avisar).toHaveBeenCalledExactlyOnceWith({ titulo: '📢 Aviso da central', texto: 'Volte à base' })

  fireEvent.click(screen.getByText('Entendi ✔'))
  await waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull())
  await waitFor(async () => expect(await banco.ler(meuAviso)).toMatchObject({ lidoEm: expect.any(String) }))
  await pagina.fechar()
})

// The proof is the wait inside abrirTelefone: the token must end up in the device document even
// though the ownership write reaches the server late.
test('o telefone que passa para outra pessoa só lhe guarda os avisos quando o servidor sabe que está com ela', async () => {
  const { armazem } = servidor
  // Bound before the spy is installed, so the slowed version can still call the real write instead
  // of itself.
  const gravar = armazem.gravar.bind(armazem)
  const { pagina } = await abrirTelefone(async pagina => {
    // A página já mostra o que gravou, e o servidor ainda não o tem.
    const demorada = vi.spyOn(armazem, 'gravar').mockImplementation(async (...gravacao) => {
      // Leaves 300 ms in which the page sees its own write and the server does not have it yet.
      await new Promise(pronto => setTimeout(pronto, 300))
      return gravar(...gravacao)
    })
    await gravarDocumento(documentoPorCaminho(pagina.banco, meuAparelho), { usuarioUid: uid }, { merge: true })
    demorada.mockRestore()
  })
  await pagina.fechar()
})

test('no aplicativo, o push pergunta a posição, e o toque nele só abre telas do sistema', async () => {
  const { pagina, push } = await abrirTelefone()
  const ping = `${RAIZ}/equipe_pings/${uid}`
  await banco.gravar(ping, { atendidoEm: 'antes' })
  push.aoReceber({ tipo: 'ping' })
  // Any new value will do: the answer is recognised by the old mark having gone.
  await waitFor(async () => expect(await banco.ler(ping)).not.toMatchObject({ atendidoEm: 'antes' }))

  const abrir = vi.spyOn(location, 'assign').mockReturnValue()
  // Four names must be refused: a path that climbs out, a capital letter, 61 characters and no
  // name at all. Only the last one may navigate.
  for (const tela of ['../login', 'Escalas', 'a'.repeat(61), undefined, 'escalas']) push.aoTocar({ tela })
  expect(abrir.mock.calls).toEqual([['/app/escalas']])
  await pagina.fechar()
})

test('quem recebe os alarmes dos eventos os ouve, também sem o aplicativo de campo', async () => {
  // The 'campo' module is left out, so the alert permission alone has to bring the component up.
  const permissoes = { modulos: ['eventos-campo'], recebeAlertasEventos: true }
  await banco.atualizar(`${RAIZ}/usuarios/${uid}`, { permissoes })
  await banco.gravar(meuAviso, { texto: '2 pessoa(s) sem check-out', alarme: true, criadoEm: '2026-12-06T08:05:00Z' })
  const { pagina } = await abrirTelefone()
  await screen.findByRole('alertdialog', { name: '🚨 ALARME DA CENTRAL' })
  await pagina.fechar()
})
