/*
 * Calls the access functions over HTTP on a test server, then checks their effect from outside: by
 * signing in, by reading the stored profiles and trail, and by looking at the letters that reached
 * the SMTP server. One server and one database serve the whole run, so what a test leaves in alfa
 * is seen by the next. For that reason new accounts get their own login names, and a test that
 * narrows the administrator's permissions sets them back at its end.
 */
import { rotaDaFuncao } from '@nuvem/comum/rotas'
import { Instante } from '@nuvem/comum/valores'
import { SESSOES } from '@nuvem/servidor/contas/contas'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste, retomarOsGatilhos } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import type { Ambiente, PerfilDeUsuario } from '@/sessao/tipos'
import { enderecoInterno } from '@/shell/entrada/enderecoInterno'
import { AVISOS_DE_ACESSO } from './acessos'

const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
/**
 * The team address matters to the refusal table below, where it is typed with a capital D and must
 * still be recognised.
 */
const servidor = await abrirServidorDosTestes({ equipe: ['dona@plataforma.example'], variaveis: smtp.variaveis })

const chamar = async (nome: string, data: object, papel: PapelDeTeste = 'Admin') =>
  chamarCom((await servidor.entrar(papel)).token, nome, data)

/**
 * Returns the parsed body whatever the HTTP status. A success carries its result under `data`, a
 * refusal carries `code` and `message` at the top, so a test that ignores the body would not
 * notice a refusal.
 */
async function chamarCom(token: string, nome: string, data: object) {
  const resposta = await fetch(servidor.endereco + rotaDaFuncao(nome), {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
    body: JSON.stringify({ data }),
  })
  return resposta.json()
}
const nova = { nome: 'Bia', senha: 'provisoria', role: 'RH', grupoId: null, funcionarioId: null, postoId: null }
/**
 * Keeps only `data`, so it suits creations expected to succeed. Expected refusals go through
 * `chamar`, which preserves the code.
 */
const criar = async (data: object): Promise<{ uid: string; link: object | null }> =>
  (await chamar('criarAcesso', data)).data
const entrar = (endereco: string, senha: string) => servidor.contas.entrar(endereco, senha, 'teste')

test('quem tem usuário e e-mail entra pelos dois, e o perfil nasce ativo', async () => {
  const { uid } = await criar({ ...nova, usuario: 'Bia Lima', email: 'bia@alfa.example' })
  // 'Bia Lima' is normalised to 'bialima' on input, and both the internal address and the stored
  // `loginUsuario` use that form.
  const interno = enderecoInterno('bialima', 'alfa')
  expect((await entrar(interno, nova.senha)).conta).toMatchObject({ uid, email: 'bia@alfa.example' })
  expect((await entrar('bia@alfa.example', nova.senha)).conta.uid).toBe(uid)
  const perfil = await servidor.banco.ler<PerfilDeUsuario>(`orgs/alfa/usuarios/${uid}`)
  expect(perfil).toMatchObject({ nome: 'Bia', role: 'RH', ativo: true, loginUsuario: 'bialima' })

  // Only the username is sent, and that takes the e-mail away: an omitted address is removed, not
  // kept. The old e-mail then fails like any wrong credential.
  await chamar('mudarAcesso', { uid, usuario: 'bia' })
  await expect(entrar('bia@alfa.example', nova.senha)).rejects.toMatchObject({ code: 'auth/invalid-credential' })
  expect((await entrar(enderecoInterno('bia', 'alfa'), nova.senha)).conta.uid).toBe(uid)

  // This session is opened before the reset, to show that a new password also ends the sessions
  // already open: its renewal must be refused.
  const antiga = await entrar(enderecoInterno('bia', 'alfa'), nova.senha)
  await chamar('redefinirSenha', { uid, senha: 'outra-senha' })
  await expect(servidor.contas.renovar(antiga.renovacao)).rejects.toMatchObject({ code: 'auth/user-token-expired' })

  const trilha = await servidor.banco.buscar<Record<string, unknown>>('orgs/alfa/logs')
  // Reads the whole trail of alfa and expects exactly one creation and two changes, so no earlier
  // test may write there. Sorting makes the order of the records irrelevant.
  expect(trilha.map(({ acao }) => acao).sort()).toEqual(['alteracao', 'alteracao', 'criacao'])
  expect(trilha.every(r => r.origem === 'servidor' && r.quemUid === servidor.uids.Admin)).toBe(true)
  expect(JSON.stringify(trilha)).not.toMatch(/outra-senha|provisoria/)
})

test('quem errou a senha até ter de esperar entra logo com a que o administrador lhe deu, pelo usuário ou pelo e-mail', async () => {
  const { uid } = await criar({ ...nova, usuario: 'dora', email: 'dora@alfa.example' })
  const enderecos = [enderecoInterno('dora', 'alfa'), 'dora@alfa.example']
  const emCasa = (endereco: string, senha: string) => servidor.contas.entrar(endereco, senha, '10.1.2.3')
  for (const endereco of enderecos) {
    // Ten wrong attempts are swallowed for each address. The eleventh uses the right password and
    // is still refused, which proves that the wait is in force and not just a bad credential.
    for (let vez = 0; vez < 10; vez++) await emCasa(endereco, 'esqueci').catch(() => {})
    await expect(emCasa(endereco, nova.senha)).rejects.toMatchObject({ code: 'auth/too-many-requests' })
  }
  // The reset names only the uid, yet it has to lift the wait on both addresses of the account.
  await chamar('redefinirSenha', { uid, senha: 'outra-senha' })
  for (const endereco of enderecos) expect((await emCasa(endereco, 'outra-senha')).conta.uid).toBe(uid)
})

test('quem acha aberta a tela de um administrador não fica com a conta: pede-se a senha, e o e-mail de antes sabe', async () => {
  const { uid } = await criar({ ...nova, role: 'Admin', email: 'eva@alfa.example' })
  const { token } = await entrar('eva@alfa.example', nova.senha)
  const trocar = (email: string) => chamarCom(token, 'mudarAcesso', { uid, email })
  const [sessao] = await servidor.banco.buscar(SESSOES, { filtros: [['uid', '==', uid]] })
  // Rewrites the moment when the session last proved its password, so the test can age it without
  // waiting.
  const aberta = (provadaEm: Instante) => servidor.banco.atualizar(`${SESSOES}/${sessao!.id}`, { provadaEm })

  // 3,600,000 ms puts the proof one hour back, too old for changing an e-mail. The refusal must
  // also leave the stored address as it was.
  await aberta(Instante.deMillis(Date.now() - 3_600_000))
  expect(await trocar('intruso@fora.example')).toMatchObject({ code: 'auth/requires-recent-login' })
  expect((await servidor.contas.ler(uid))?.email).toBe('eva@alfa.example')

  await aberta(Instante.agora())
  expect(await trocar('eva.lima@alfa.example')).not.toHaveProperty('code')
  // The notice goes to the address being replaced, the one its owner still reads, and must not
  // reveal the new one.
  const aDeAntes = () => smtp.cartas.filter(({ para }) => para.includes('eva@alfa.example'))
  await vi.waitFor(() => expect(aDeAntes()).toHaveLength(1))
  expect(aDeAntes()[0]!.texto).not.toContain('eva.lima')
})

test('a pessoa sabe que um administrador lhe trocou a senha, e quem, ainda que a caixa da empresa seja dele', async () => {
  // Gives the company a mailbox of its own. The notice must still arrive through the server's
  // SMTP, out of reach of whoever controls that mailbox.
  await servidor.banco.gravar('orgs/alfa/config/email', { host: '127.0.0.1', email: 'caixa@alfa.example' })
  const { uid } = await criar({ ...nova, usuario: 'nina', email: 'nina@alfa.example' })
  await chamar('redefinirSenha', { uid, senha: 'outra-senha' })
  const dela = () => smtp.cartas.filter(({ para }) => para.includes('nina@alfa.example'))
  await vi.waitFor(() => expect(dela()).toHaveLength(1))
  expect(dela()[0]!.texto).toContain('Admin pôs uma senha provisória')
  expect(dela()[0]!.texto).not.toContain('outra-senha')

  // Com o servidor de e-mail em baixo, a senha muda na mesma, e ela sabe-o quando ele voltar.
  await servidor.gatilhos.esperar()
  smtp.modo = 'fora'
  await chamar('redefinirSenha', { uid, senha: 'mais-uma-senha' })
  // The trigger throws before it deletes the notice, so the document stays stored and can be sent
  // on the retry.
  await expect(servidor.gatilhos.esperar()).rejects.toThrow('A carta ainda não saiu')
  smtp.modo = 'aceita'
  await retomarOsGatilhos(servidor)
  expect(dela()).toHaveLength(2)
  // Each notice is deleted only after its sending has been settled, so an empty collection means
  // that none is pending.
  expect(await servidor.banco.buscar(`orgs/alfa/${AVISOS_DE_ACESSO}`)).toEqual([])

  await chamar('mudarAcesso', { uid, email: 'intruso@fora.example' })
  await servidor.gatilhos.esperar()
  expect(dela().at(-1)!.texto).toContain('Admin tirou-o do seu acesso')
})

test('quem é do portal já nasce ligado ao seu cliente', async () => {
  const { uid } = await criar({ ...nova, usuario: 'sindico', role: 'Cliente', clienteId: 'c1' })
  expect(await servidor.banco.ler(`orgs/alfa/usuarios/${uid}`)).toMatchObject({ role: 'Cliente', clienteId: 'c1' })
})

test('se o perfil não muda, o endereço de entrada também não', async () => {
  const { uid } = await criar({ ...nova, usuario: 'caio' })
  const mudanca = servidor.banco.transacao(async t => {
    // The account is changed first, and then the update of a profile that does not exist fails
    // with not-found. Both belong to one transaction, so the new address must vanish too and
    // 'caio' must still enter.
    await servidor.contas.mudarEm(t, uid, { email: enderecoInterno('outro', 'alfa') })
    t.atualizar('orgs/alfa/usuarios/apagado', { loginUsuario: 'outro' })
  })
  await expect(mudanca).rejects.toMatchObject({ code: 'not-found' })
  expect((await entrar(enderecoInterno('caio', 'alfa'), nova.senha)).conta.uid).toBe(uid)
})

test('quem administra só uma empresa cria contas com o mesmo limite, e não entra por uma que alcança mais', async () => {
  const { Admin, RH } = servidor.uids
  const eu = `orgs/alfa/usuarios/${Admin}`
  await servidor.banco.gravar('orgs/alfa/grupos/todas', { nome: 'Todas' })
  await servidor.banco.gravar('orgs/alfa/funcionarios/norte', { nome: 'Rui', empresaId: 'norte' })
  // From here the administrator reaches only 'sul', while the employee saved above belongs to
  // 'norte'.
  await servidor.banco.atualizar(eu, { permissoes: { empresasPermitidas: ['sul'] } })
  const { uid } = await criar({ ...nova, role: 'Admin', usuario: 'socio' })
  // The request named no limits: the new administrator inherits those of its creator. Having the
  // same reach, it can then have its password reset by that creator.
  expect(await servidor.banco.ler(`orgs/alfa/usuarios/${uid}`)).toMatchObject({
    permissoes: { empresasPermitidas: ['sul'] },
  })
  expect(await chamar('redefinirSenha', { uid, senha: 'outra-senha' })).not.toHaveProperty('code')
  // Four ways to reach beyond 'sul': a group saved without limits, an employee of 'norte', and two
  // changes to the RH account, which is not restricted.
  for (const [nome, data] of [
    ['criarAcesso', { ...nova, usuario: 'demais', grupoId: 'todas' }],
    ['criarAcesso', { ...nova, usuario: 'rui', role: 'Colaborador', funcionarioId: 'norte' }],
    ['redefinirSenha', { uid: RH, senha: 'outra-senha' }],
    ['mudarAcesso', { uid: RH, usuario: 'rh' }],
  ] as const)
    expect(await chamar(nome, data)).toMatchObject({ code: 'permission-denied' })
  // Lifts the restriction, since the following tests use the same administrator and expect it
  // unrestricted.
  await servidor.banco.atualizar(eu, { permissoes: {} })
})

// Each row holds the title, the function, its input, the caller's role and the expected code. The
// rows can read `servidor.uids` because the server is already awaited when the table is built.
test.each<[string, string, object, PapelDeTeste, string]>([
  ['um usuário já tomado', 'criarAcesso', { ...nova, email: 'rh@alfa.example' }, 'Admin', 'auth/email-already-in-use'],
  ['senha curta', 'criarAcesso', { ...nova, usuario: 'curta', senha: '12345' }, 'Admin', 'auth/weak-password'],
  [
    'o portal sem cliente',
    'criarAcesso',
    { ...nova, usuario: 'solto', role: 'Cliente' },
    'Admin',
    'failed-precondition',
  ],
  ['nem usuário nem e-mail', 'criarAcesso', nova, 'Admin', 'invalid-argument'],
  [
    'papel de aparelho',
    'criarAcesso',
    { ...nova, usuario: 'tablet', role: 'Dispositivo' },
    'Admin',
    'invalid-argument',
  ],
  ['e-mail da equipe', 'criarAcesso', { ...nova, email: 'Dona@plataforma.example' }, 'Admin', 'permission-denied'],
  [
    'o endereço de um usuário de outra empresa',
    'criarAcesso',
    { ...nova, email: enderecoInterno('ze', 'beta') },
    'Admin',
    'permission-denied',
  ],
  ['quem não administra', 'criarAcesso', { ...nova, usuario: 'x1' }, 'RH', 'permission-denied'],
  [
    'a própria senha, sem a atual',
    'redefinirSenha',
    { uid: servidor.uids.Admin, senha: 'segredo' },
    'Admin',
    'failed-precondition',
  ],
  ['pessoa de fora', 'redefinirSenha', { uid: 'ninguem', senha: 'segredo' }, 'Admin', 'not-found'],
])('recusa %s', async (_, funcao, data, papel, code) => {
  // Besides the code, the message needs at least one visible character, so no refusal reaches the
  // person blank.
  expect(await chamar(funcao, data, papel)).toMatchObject({ code, message: expect.stringMatching(/\S/) })
})

test('só quem administra a empresa toda escolhe se fechar o navegador encerra a sessão', async () => {
  const escolha = async () => (await servidor.banco.ler<Ambiente>('orgs/alfa'))?.sessaoAoFecharNavegador
  expect((await chamar('conservarSessoes', { conserva: true }, 'RH')).code).toBe('permission-denied')
  expect(await escolha()).toBeUndefined()
  await chamar('conservarSessoes', { conserva: true })
  expect(await escolha()).toBe('manter')
  await chamar('conservarSessoes', { conserva: false })
  expect(await escolha()).toBe('encerrar')
  // Called without arguments it stores an empty list, which is how the test undoes the restriction
  // to 'sul'.
  const limitar = (...empresasPermitidas: string[]) =>
    servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.Admin}`, { permissoes: { empresasPermitidas } })
  await limitar('sul')
  expect((await chamar('conservarSessoes', { conserva: true })).code).toBe('permission-denied')
  await limitar()
  // The last accepted choice was 'encerrar'; the refused call in between must not have turned it
  // into 'manter'.
  expect(await escolha()).toBe('encerrar')
})
