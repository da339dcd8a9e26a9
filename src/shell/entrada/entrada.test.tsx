// @vitest-environment happy-dom

import { entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDeTeste, SENHA_DE_TESTE, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { StrictMode } from 'react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { criarPessoa } from '@/sessao/servidor/ambientes'
import { AuthProvider } from '../inicio/AuthProvider'
import { CartaoConfirmarEmail } from './CartaoConfirmarEmail'
import { ConfirmarEmailPage } from './ConfirmarEmailPage'
import { empresaDoQr } from './codigoDaEmpresa'
import { destinoSeguro } from './confirmarEmail'
import { enderecoInterno } from './enderecoInterno'
import { enviarLogin } from './enviarLogin'
import { TrocarMinhaSenha } from './TrocarMinhaSenha'

/**
 * One server and one signed-in page serve the whole file, so what a test changes in an account is
 * still changed in the tests after it.
 */
let servidor: ServidorDeTeste
let pagina: PaginaDeTeste

beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  await criarPessoa(servidor, 'alfa', {
    nome: 'Zélia',
    role: 'Colaborador',
    email: 'zelia@alfa.example',
    apelido: enderecoInterno('zelia', 'alfa'),
    senha: SENHA_DE_TESTE,
  })
  pagina = await entrarComo(servidor)
})
afterEach(cleanup)
afterAll(async () => {
  await pagina.fechar()
  await servidor.fechar()
})

/**
 * An asymmetric matcher, which toEqual accepts in the same column as the plain '' of a successful
 * login.
 */
const NAO_CONFERE = expect.stringContaining('não conferem')

test.each([
  ['pelo usuário', { empresa: ' ALFA ', usuario: 'Zélia' }, SENHA_DE_TESTE, ''],
  ['pelo e-mail, no lugar do usuário', { empresa: 'alfa', usuario: 'zelia@alfa.example' }, SENHA_DE_TESTE, ''],
  ['com a senha errada', { empresa: 'alfa', usuario: 'zelia' }, 'errada', NAO_CONFERE],
  ['com um usuário que não existe', { empresa: 'alfa', usuario: 'ninguem' }, SENHA_DE_TESTE, NAO_CONFERE],
])('entrar %s', async (_, quem, senha, resposta) => {
  // The real server call: its rejection passes through here to enviarLogin, which turns it into
  // the sentence compared below.
  const entrar = async (endereco: string, digitada: string) => {
    await servidor.contas.entrar(endereco, digitada, 'teste')
  }
  expect(await enviarLogin({ modo: 'empresa', email: '', senha, ...quem }, entrar)).toEqual(resposta)
})

test('sem empresa ou sem usuário, nem pergunta ao servidor', async () => {
  const entrar = vi.fn()
  const vazio = { modo: 'empresa' as const, empresa: 'alfa', usuario: ' ', email: '', senha: 'x' }
  expect(await enviarLogin(vazio, entrar)).toBe('Preencha empresa e usuário.')
  // Even a user that is an e-mail needs the company in this mode, because the empty check comes
  // before the address is built.
  expect(await enviarLogin({ ...vazio, empresa: ' ', usuario: 'a@b.c' }, entrar)).toBe('Preencha empresa e usuário.')
  expect(entrar).not.toHaveBeenCalled()
})

// A bare code is trimmed and lowercased. A link counts only with the site's own origin and the
// /login path; other text gives null.
test.each([
  ['o código', ' Atalaia-Sul ', 'atalaia-sul'],
  ['o endereço de entrada', 'https://site.example/login?empresa=atalaia&app=campo', 'atalaia'],
  ['outro site', 'https://outro.example/login?empresa=atalaia', null],
  ['outra página', 'https://site.example/app?empresa=atalaia', null],
  ['um texto qualquer', 'javascript:alert(1)', null],
])('o QR com %s', (_, texto, empresa) => expect(empresaDoQr(texto, 'https://site.example')).toBe(empresa))

// '/app/../login' has to be judged after the dots are resolved, and '/appx' shows that sharing the
// first letters with /app is not enough. What is refused falls back to /app.
test.each([
  ['/contador/clientes/a-1', '/contador/clientes/a-1'],
  [' /app/ ', '/app/'],
  ['/app/../login', '/app'],
  ['/appx', '/app'],
  ['https://outro.example/app', '/app'],
  [null, '/app'],
])('a confirmação volta de %s para %s', (pedido, destino) => expect(destinoSeguro(pedido)).toBe(destino))

/**
 * The '*' route catches wherever the page navigates to, and the returned router lets a test read
 * the address. StrictMode runs effects twice in development, which would spend a single-use code
 * twice if the page did not guard against it.
 */
function abrirLink(endereco: string) {
  const roteador = createMemoryRouter(
    [
      { path: '/confirmar-email', element: <ConfirmarEmailPage /> },
      { path: '*', element: <p>voltou</p> },
    ],
    { initialEntries: [endereco] },
  )
  render(
    <StrictMode>
      <RouterProvider router={roteador} />
    </StrictMode>,
  )
  return roteador
}

test('o link confirma o e-mail uma vez só, some do endereço, e a aba já sabe', async () => {
  const { codigo } = await servidor.contas.codigoDeConfirmacao(servidor.uids.Admin)
  const roteador = abrirLink(`/confirmar-email?c=${codigo}&v=/contador`)
  await screen.findByText('E-mail confirmado')
  // The code must leave the address once used, while the v parameter still decides where the
  // button leads.
  expect(roteador.state.location.search).toBe('')
  expect(pagina.nuvem.autenticacao.usuario?.emailVerificado).toBe(true)
  fireEvent.click(screen.getByText('Voltar ao sistema'))
  expect(roteador.state.location.pathname).toBe('/contador')
})

// padEnd(17) gives 'c=' plus 15 letters, one short of the 16 in the next row. That one is long
// enough to be asked about, and is then refused as unknown.
test.each([
  ['curto demais', 'c='.padEnd(17, 'a'), 'Link incompleto'],
  ['já usado', `c=${'a'.repeat(16)}`, 'Este link já foi usado ou não vale mais'],
])('link com código %s', async (_, busca, titulo) => {
  abrirLink(`/confirmar-email?${busca}`)
  await screen.findByText(titulo)
})

test('o cartão diz por que não mandou o link, e segue quando o e-mail já está confirmado', async () => {
  const aoConfirmar = vi.fn()
  const { uid } = pagina.nuvem.autenticacao.usuario!
  // The link test above left this account confirmed, so the flag is put back first.
  await servidor.contas.mudar(uid, { emailVerificado: false })
  render(
    <AuthProvider>
      <CartaoConfirmarEmail voltarPara="/contador" aoConfirmar={aoConfirmar} />
    </AuthProvider>,
  )
  fireEvent.click(await screen.findByText(/^Enviar link de confirmação/))
  expect((await screen.findByRole('alert')).textContent).toContain('não configurado')
  fireEvent.click(screen.getByText('Já confirmei'))
  await screen.findByText(/A confirmação ainda não chegou/)
  // Confirmed behind the card's back, as if from another device: the next click on send must lead
  // to aoConfirmar instead of the earlier alert.
  await servidor.contas.mudar(uid, { emailVerificado: true })
  fireEvent.click(screen.getByText(/^Enviar link de confirmação/))
  await vi.waitFor(() => expect(aoConfirmar).toHaveBeenCalledOnce())
})

test('troca a própria senha, com a atual conferida', async () => {
  const fechar = vi.fn()
  render(
    <ProvedorDeAvisos>
      <TrocarMinhaSenha open aoFechar={fechar} />
    </ProvedorDeAvisos>,
  )
  const digitar = (dica: string, texto: string) =>
    fireEvent.change(screen.getByPlaceholderText(dica), { target: { value: texto } })
  const trocar = () => fireEvent.click(screen.getByText('Trocar senha'))

  digitar('A senha que você usa hoje', 'errada')
  // 'nova1' has 5 characters, one under the minimum, and both fields agree, so length is what
  // fails first.
  digitar('Sua nova senha', 'nova1')
  digitar('Repita a nova senha', 'nova1')
  trocar()
  // getAllByText throws when nothing matches, so the bare call is the assertion; it also tolerates
  // the message appearing more than once.
  screen.getAllByText('A nova senha precisa ter pelo menos 6 caracteres.')
  // The repeated field still holds 'nova1', which brings out the mismatch.
  digitar('Sua nova senha', 'nova-senha')
  trocar()
  screen.getAllByText('A confirmação não confere com a nova senha.')
  digitar('Repita a nova senha', 'nova-senha')
  trocar()
  // The wrong current password was there from the start, but it surfaces only once the form's own
  // checks pass, and after a wait.
  await screen.findByText('Senha atual incorreta.')
  digitar('A senha que você usa hoje', SENHA_DE_TESTE)
  trocar()
  await screen.findByText('Senha alterada! Use a nova senha no próximo acesso.')
  expect(fechar).toHaveBeenCalledOnce()
  // Resolving proves that the new password works. From here on Admin no longer has SENHA_DE_TESTE,
  // which matters to a test added below.
  await servidor.contas.entrar(servidor.emailDe('Admin'), 'nova-senha', 'teste')
})
