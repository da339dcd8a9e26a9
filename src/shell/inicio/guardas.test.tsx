// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { createMemoryRouter, RouterProvider, useLocation } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type ContextoDaPagina, ContextoDeQuemEntrou } from '@/sessao/contexto'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { guardarVinculoDoAparelho, haAvisoDoPareamento, lembrarRotaDoRelogio } from '../aparelho/vinculo'
import { lembrar } from '../entrada/lembranca'
import { RedirecionarInicio, RotaDoLogin, RotaProtegida } from './guardas'
import { guardarAmbienteDoSuporte } from './suporte'

/**
 * Base for every case, with nobody signed in. carregando is false so the guards decide on the
 * first render instead of showing the waiting screen.
 */
const NINGUEM: ContextoDaPagina = {
  user: null,
  uid: null,
  profile: null,
  role: null,
  permissoes: null,
  isSuperAdmin: false,
  extrasDoGrupo: [],
  orgId: 'alfa',
  orgMeta: null,
  carregando: false,
  contador: null,
  portal: null,
  ator: null,
  trocarAmbiente: async () => {},
  signIn: async () => {},
  signOut: async () => {},
}

const conta = (isAnonymous = false) => ({
  uid: 'u1',
  email: isAnonymous ? null : 'ana@alfa.example',
  displayName: null,
  isAnonymous,
  getIdToken: async () => '',
})
/**
 * The given fields are spread last, so a case can override the active default, even with ativo:
 * undefined.
 */
const com = (perfil: Partial<PerfilDeUsuario>, anonima = false): Partial<ContextoDaPagina> => ({
  user: conta(anonima),
  profile: { uid: 'u1', nome: 'Ana', ativo: true, ...perfil },
})

const PESSOA = com({ role: 'RH' })
/**
 * No profile on purpose: the guard lets a missing profile through only when isSuperAdmin is true.
 */
const EQUIPE = { user: conta(), isSuperAdmin: true }
const CONTADOR = { user: conta(), contador: { uid: 'u1', email: 'c@c.example', emailVerificado: true } }
/**
 * Anonymous but with an active profile. Both matter: an anonymous account without an active
 * profile is sent back to pairing.
 */
const RELOGIO = com({ role: 'Dispositivo', dispositivoTipo: 'ponto' }, true)
const PORTA = com({ role: 'Dispositivo', dispositivoTipo: 'eventos' }, true)

/**
 * Prints the place reached and its navigation state as JSON. An output element has the implicit
 * role "status", which is how abrir finds it.
 */
function Parou() {
  const { pathname, search, state } = useLocation()
  return <output>{JSON.stringify({ em: pathname + search, ...state })}</output>
}

/**
 * Opens a path as the given person and tells where the guards left them. If the probe was drawn,
 * the result is its JSON, query included; otherwise it is the router's pathname and state plus the
 * page's text under tela, as on the login screen.
 */
function abrir(quem: Partial<ContextoDaPagina>, caminho: string, state?: object): Record<string, unknown> {
  const [pathname, search] = caminho.split('?')
  const roteador = createMemoryRouter(
    [
      { path: '/login', element: <RotaDoLogin /> },
      { path: '/parear', element: <Parou /> },
      { path: '/', element: <RedirecionarInicio /> },
      {
        path: '*',
        element: (
          <RotaProtegida>
            <Parou />
          </RotaProtegida>
        ),
      },
    ],
    { initialEntries: [{ pathname, search: search && `?${search}`, state }] },
  )
  render(
    <ContextoDeQuemEntrou value={{ ...NINGUEM, ...quem }}>
      <RouterProvider router={roteador} />
    </ContextoDeQuemEntrou>,
  )
  const parou = screen.queryByRole('status')
  // The tag is checked too, because another element on a real screen could carry the same role.
  if (parou?.tagName === 'OUTPUT') return JSON.parse(parou.textContent!)
  const { pathname: em, state: ficou } = roteador.state.location
  return { em, ...ficou, tela: document.body.textContent }
}

// The device binding, remembered route, pairing notice and support environment outlive a render,
// so each case starts with empty storage.
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
})
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

// Matches partially, so extra keys such as tela are ignored. The accountant rows differ in negado:
// '/app/dashboard' is an opening screen and gives null, while '/app/esocial' was really asked for
// and is reported back.
test.each<[string, Partial<ContextoDaPagina>, string, object]>([
  ['ninguém volta ao que pediu', {}, '/app/logs?setor=RH', { em: '/login', voltarPara: '/app/logs?setor=RH' }],
  ['ninguém, num relógio', {}, '/relogio', { em: '/parear' }],
  ['pessoa do escritório', PESSOA, '/app/logs', { em: '/app/logs' }],
  ['contador numa tela de abertura', CONTADOR, '/app/dashboard', { em: '/contador', negado: null }],
  ['contador numa tela do escritório', CONTADOR, '/app/esocial', { em: '/contador', negado: '/app/esocial' }],
  ['contador na área dele', CONTADOR, '/contador/clientes', { em: '/contador/clientes' }],
  ['relógio fora do lugar', RELOGIO, '/app/logs', { em: '/relogio' }],
  ['relógio no espelho', RELOGIO, '/meu-espelho', { em: '/meu-espelho' }],
  ['porta de eventos no relógio', PORTA, '/relogio', { em: '/evento-relogio' }],
  ['equipe da plataforma, sem perfil', EQUIPE, '/app/logs', { em: '/app/logs' }],
  ['tablet cujo perfil foi apagado', { user: conta(true) }, '/relogio', { em: '/parear' }],
])('guarda: %s', (_, quem, caminho, parou) => expect(abrir(quem, caminho)).toMatchObject(parou))

// A missing ativo counts as inactive, and a missing profile passes only for platform staff, so all
// three accounts stop at the same screen.
test.each<[string, Partial<ContextoDaPagina>]>([
  ['desativada', com({ ativo: false })],
  ['sem o campo', com({ ativo: undefined })],
  ['sem perfil nenhum', { user: conta() }],
])('conta %s não passa', (_, quem) =>
  expect(abrir(quem, '/app/logs')).toMatchObject({ tela: expect.stringContaining('Conta aguardando liberação') }),
)

/**
 * Four characters repeated 10 times plus 'abc' make 43, the exact length destinoDoContador
 * accepts. Cutting one leaves 42, which falls back to '/contador'.
 */
const CONVITE = `/contador/convite/${'a-_Z'.repeat(10)}abc`
// Compares with toEqual, so the probe must have been reached and no state may be left over:
// voltarPara must not travel on past the login route.
test.each<[string, Partial<ContextoDaPagina>, unknown, object]>([
  ['de volta ao que pediu', PESSOA, '/app/ferias?mes=2024-01', { em: '/app/ferias?mes=2024-01' }],
  ['nunca para outro site', PESSOA, '//mau.example', { em: '/app/dashboard' }],
  ['nem com barra invertida', PESSOA, '/\\mau.example', { em: '/app/dashboard' }],
  ['nem de novo à entrada', PESSOA, '/login', { em: '/app/dashboard' }],
  ['equipe no console', EQUIPE, undefined, { em: '/console' }],
  ['contador com convite', CONTADOR, CONVITE, { em: CONVITE }],
  ['contador com convite curto', CONTADOR, CONVITE.slice(0, -1), { em: '/contador' }],
  ['contador com outra volta', CONTADOR, '/app/logs', { em: '/contador' }],
])('depois de entrar: %s', (_, quem, voltarPara, parou) => expect(abrir(quem, '/login', { voltarPara })).toEqual(parou))

const [PELO_CODIGO, PELO_EMAIL] = ['O código e o usuário estão no convite', 'Use o e-mail cadastrado na sua conta']
test.each([
  ['à área do contador, que não tem código de empresa nenhuma', '/contador/clientes', PELO_EMAIL],
  ['ao escritório', '/app/logs', PELO_CODIGO],
])('num aparelho em que se entrou pelo código, quem ia %s', (_, ia, pede) => {
  // Both memories would make the login screen open on the company code; the accountant's path must
  // still get the e-mail form.
  lembrar('empresa', 'alfa')
  lembrar('modo', 'empresa')
  expect(abrir({}, ia)).toMatchObject({ em: '/login', tela: expect.stringContaining(pede) })
})

// The clock's account is anonymous, and the login route treats that like nobody being signed in,
// so it draws the form instead of redirecting.
test('um aparelho com sessão ainda pode mostrar a entrada', () =>
  expect(abrir(RELOGIO, '/login')).toMatchObject({ em: '/login' }))

const noAplicativo = () => vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android 13; TarvoApp/2.3 (41)')
const modulos = (...lista: string[]) => com({ role: 'Operacional', permissoes: { modulos: lista } })

// Preparations are functions because they must run inside the test, after beforeEach has emptied
// the storage. With nobody signed in, telaInicial answers '/app/dashboard' and the redirect turns
// it into '/login'; '/parear' is kept as it is.
test.each<[string, Partial<ContextoDaPagina>, () => void, string]>([
  ['ninguém', {}, () => {}, '/login'],
  ['pessoa do escritório', PESSOA, () => {}, '/app/dashboard'],
  ['só o aplicativo de eventos', modulos('eventos-campo', 'eventos-campo-agenda'), () => {}, '/app/eventos-campo'],
  ['só a televisão', modulos('painel-tv'), () => {}, '/tv'],
  ['equipe', EQUIPE, () => {}, '/console'],
  ['equipe atendendo um cliente', EQUIPE, () => guardarAmbienteDoSuporte('beta'), '/app/dashboard'],
  ['aplicativo nunca pareado', {}, noAplicativo, '/parear'],
  [
    'aplicativo pareado, na última rota dele',
    RELOGIO,
    () => {
      noAplicativo()
      // The binding goes before the route, since pairing again makes the remembered route read as
      // null.
      guardarVinculoDoAparelho({ dispositivoId: 'd1', tipo: 'ponto' })
      lembrarRotaDoRelogio('/relogio/portaria')
    },
    '/relogio/portaria',
  ],
])('em "/": %s', (_, quem, preparar, parou) => {
  preparar()
  expect(abrir(quem, '/')).toMatchObject({ em: parou })
})

// With no notice waiting, the redirect from a clock route to '/parear' leaves one from an effect,
// for the pairing screen to show.
test('quem volta a parear lê por quê', () => {
  abrir({}, '/relogio')
  expect(haAvisoDoPareamento()).toBe(true)
})
