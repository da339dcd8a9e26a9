// @vitest-environment happy-dom

import { entrarNoTeste, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { idDoAparelhoLocal } from '../aparelho/vinculo'
import { AuthProvider } from '../inicio/AuthProvider'
import { rotasDe } from '../inicio/rotas'
import { ContextoDasSalas, type Salas, tela } from '../inicio/salas'

const Ferias = () => <p>as férias</p>
const Aprovacoes = () => <p>o que aprovar</p>
const Caixa = () => <p>a caixa</p>
/**
 * It fails while rendering, not while loading, so the error arises inside the screen already
 * mounted in the shell.
 */
const Quebrada = (): never => {
  throw new Error('quebrou')
}
/**
 * Takes the place of a dynamic import: one module with several exports, from which each `tela`
 * picks its own by name.
 */
const modulo = async () => ({ Ferias, Aprovacoes, Caixa, Quebrada })

/**
 * These four are the only screens that exist here. Others the system knows by name count as not
 * made yet, which the menu and the development-queue tests depend on.
 */
const salas: Salas = {
  telas: {
    ferias: tela(modulo, 'Ferias'),
    aprovacoes: tela(modulo, 'Aprovacoes'),
    'gestor-caixa': tela(modulo, 'Caixa'),
    identidade: tela(modulo, 'Quebrada'),
  },
  lugares: {},
}

/**
 * Opened once, for every test below; each `abrir` signs a new page in to it.
 */
const servidor = await abrirServidorDosTestes()
let pagina: PaginaDeTeste
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

/**
 * Signs in with the given role and mounts the real routes at that address, in memory. The same
 * `salas` goes to the routes and to the context, so both agree on which screens exist.
 */
async function abrir(papel: PapelDeTeste, endereco: string) {
  pagina = await entrarNoTeste(servidor, papel)
  const roteador = createMemoryRouter(rotasDe(salas), { initialEntries: [endereco] })
  render(
    <ContextoDasSalas value={salas}>
      <AuthProvider>
        <ProvedorDeAvisos>
          <RouterProvider router={roteador} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </ContextoDasSalas>,
  )
  // The menu is the sign that the shell has been drawn; the tests can then query it without
  // waiting.
  await screen.findByRole('navigation', { name: 'Telas' })
  // Read at each call, not captured once, so it gives the address after any redirect.
  return { onde: () => roteador.state.location.pathname + roteador.state.location.search }
}

const noMenu = () =>
  within(screen.getByRole('navigation', { name: 'Telas' }))
    .getAllByRole('link')
    .map(link => link.textContent)

test('o menu lista só o que a pessoa abre e já existe; a tela recusada diz por que se abriu outra', async () => {
  const { onde } = await abrir('RH', '/app/usuarios')
  await screen.findByText('as férias')
  expect(onde()).toBe('/app/ferias')
  // The comparison is exact, order included: one extra link, such as a screen not made yet, would
  // fail it.
  expect(noMenu()).toEqual(['Minhas pendências', 'Férias'])
  // The menu has just been shown not to list this name, so it can only come from the notice.
  expect(screen.getByText('Usuários & Permissões')).toBeTruthy()
  fireEvent.click(screen.getByTitle('Fechar o aviso'))
  expect(screen.queryByText('Usuários & Permissões')).toBeNull()
})

test('quem perde um direito lê porque saiu da tela; recebendo-o de volta, deixa de o ler', async () => {
  // Writes to the person's document while the page is open. A list limits them to those modules;
  // null removes the limit and the role's own rights apply again.
  const podeSo = (modulos: string[] | null) =>
    servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, { permissoes: modulos && { modulos } })
  await abrir('RH', '/app/ferias')
  await podeSo(['gestor-caixa'])
  await screen.findByTitle('Fechar o aviso')
  await podeSo(null)
  // Nobody closed the notice: it checks the permission again at each drawing and disappears once
  // the screen is allowed.
  await waitFor(() => expect(screen.queryByTitle('Fechar o aviso')).toBeNull())
})

test('quem começa o dia vai para uma tela que já funciona, sem aviso nenhum', async () => {
  const { onde } = await abrir('Admin', '/app')
  await screen.findByText('o que aprovar')
  expect(onde()).toBe('/app/aprovacoes')
  // Being sent on from `/app` is not a refusal, so there is nothing to explain.
  expect(screen.queryByTitle('Fechar o aviso')).toBeNull()
})

test('a tela que ninguém fez diz isso; a chave antiga leva à nova com a mesma busca', async () => {
  const { onde } = await abrir('Admin', '/app/contas-a-pagar?mes=2024-01')
  expect(await screen.findByText('Este módulo está na fila de desenvolvimento (Fase 2).')).toBeTruthy()
  // The old key `contas-a-pagar` became `despesas`, and the month in the search survived the
  // redirect.
  expect(onde()).toBe('/app/despesas?mes=2024-01')
})

test('o endereço que ninguém conhece diz isso, a qualquer um, e leva ao início', async () => {
  const { onde } = await abrir('RH', '/app/feriaz')
  await screen.findByText('Esta página não existe')
  // Looks only inside the main area, so that the link followed is the one the page itself offers.
  fireEvent.click(within(screen.getByRole('main')).getByRole('link', { name: 'Início' }))
  await screen.findByText('as férias')
  expect(onde()).toBe('/app/ferias')
})

test('uma tela quebrada não leva o menu junto, nem fica na frente da seguinte', async () => {
  // React logs the errors thrown in rendering; the spy keeps the expected one out of the output,
  // and `afterEach` restores the console.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await abrir('Admin', '/app/identidade')
  await screen.findByText('Algo deu errado neste módulo')
  // Finding this link already proves that the menu outlived the broken screen.
  fireEvent.click(screen.getByRole('link', { name: 'Férias' }))
  expect(await screen.findByText('as férias')).toBeTruthy()
  // The error must be cleared on navigation, or it would go on covering a screen that works.
  expect(screen.queryByText('Algo deu errado neste módulo')).toBeNull()
})

test('a tela de aprovações abre para quem não a tem, só enquanto algo espera por ele', async () => {
  const { onde } = await abrir('Operacional', '/app/aprovacoes')
  // With nothing waiting for this person, the address is left behind; the redirect may take a
  // moment, hence the wait.
  await waitFor(() => expect(onde()).not.toBe('/app/aprovacoes'))
  cleanup()
  // The first page is unmounted and closed before the approval is written, so the second visit
  // starts with something already waiting.
  await pagina.fechar()
  await servidor.banco.gravar('orgs/alfa/aprovacoes/p1', { aprovadores: [servidor.uids.Operacional] })
  await abrir('Operacional', '/app/aprovacoes')
  expect(await screen.findByText('o que aprovar')).toBeTruthy()
  // Quem decide a última não é posto fora da tela. O sino muda depois: a página já soube do pedido apagado.
  await servidor.banco.apagar('orgs/alfa/aprovacoes/p1')
  const cobranca = { destinatarioUid: servidor.uids.Operacional, situacao: 'aberta' }
  await servidor.banco.gravar('orgs/alfa/gestor_cobrancas/c1', cobranca)
  await screen.findByLabelText('Minhas pendências: 1 aberta')
  expect(screen.getByText('o que aprovar')).toBeTruthy()
})

test('o sino conta as pendências da pessoa, e só as dela', async () => {
  const cobranca = (destinatarioUid: string) => ({ destinatarioUid, situacao: 'aberta' })
  await abrir('Financeiro', '/app/ferias')
  // The title stays the same whatever the count, so it finds the bell; the number is only in the
  // `aria-label`.
  expect(screen.getByTitle('Minhas pendências').getAttribute('aria-label')).toBe('Minhas pendências: nada aberto')
  await servidor.banco.gravar('orgs/alfa/gestor_cobrancas/c1', cobranca(servidor.uids.Financeiro))
  // This one belongs to someone else and must not raise the count to 2.
  await servidor.banco.gravar('orgs/alfa/gestor_cobrancas/c2', cobranca(servidor.uids.RH))
  await waitFor(() =>
    expect(screen.getByTitle('Minhas pendências').getAttribute('aria-label')).toBe('Minhas pendências: 1 aberta'),
  )
})

test('sair pergunta antes, e a central fica sabendo', async () => {
  await abrir('RH', '/app/ferias')
  const aparelho = () => servidor.banco.ler(`orgs/alfa/aparelhos/${idDoAparelhoLocal()}`)
  // Registration runs on its own after sign-in. Waiting for it ensures there is a device record on
  // which leaving can be marked.
  await waitFor(async () => expect(await aparelho()).toMatchObject({ usuarioNome: 'RH' }))
  fireEvent.click(screen.getByRole('button', { name: 'Sair' }))
  // The button that opened the dialog is also called `Sair`, so the confirmation is looked up
  // inside the dialog.
  const janela = within(await screen.findByRole('dialog', { name: 'Sair do sistema?' }))
  fireEvent.click(janela.getByText('Sair'))
  await waitFor(() => expect(pagina.nuvem.autenticacao.usuario).toBeNull())
  // Read with no further wait: once the user is gone, the record must already say `saiu`, so the
  // mark has to be written before the session ends.
  expect(await aparelho()).toMatchObject({ sessaoEncerradaPor: 'saiu' })
})
