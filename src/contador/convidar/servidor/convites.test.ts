/*
 * Runs the invitation cycle against a test server and a test mailbox: inviting, viewing,
 * accepting, changing and revoking. One server and one database serve the whole file, so tests use
 * different addresses to keep apart and undo any shared setting they alter. Tokens are obtained as
 * a contador would get them, from the last letter sent. Direct database access prepares situations
 * or confirms what was stored, while the actions under test go through the callable functions.
 */
import { atualizarDocumento, documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { SESSOES } from '@nuvem/servidor/contas/contas'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { admitir, criarConta, ligarACentral, SENHA, vincularContador } from '../../paraTestes'
import type { AcessoDoContador } from '../../tipos'

/**
 * Opened before the server, which needs its variables to know where to send.
 */
const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({
  variaveis: { ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' },
  enderecoPublico: 'https://sistema.example',
  equipe: ['ana@plataforma.example'],
})
const { banco, contas } = servidor
const admin = await abrirPagina(servidor)
/**
 * A page without a session, as the contador has when opening the link.
 */
const ninguem = new PaginaDeTeste(servidor.endereco)
afterAll(() => Promise.all([smtp.fechar(), admin.fechar(), ninguem.fechar()]))
for (const id of ['sul', 'norte']) await banco.gravar(`orgs/alfa/empresas/${id}`, { nome: id })
await ligarACentral(servidor, 'alfa')

const RECUSADA = { code: 'permission-denied' }
/**
 * The data is spread after orgId, so a test can aim at another ambiente, as the one for beta does.
 */
const chamar = (nome: string, dados: object, { nuvem } = admin) =>
  noServidor(`contabil${nome}`, { nuvem })({ orgId: 'alfa', ...dados } as never)
/**
 * A complete form that passes the rules. Its password differs from SENHA, which lets the tests
 * tell which of the two an account kept.
 */
const CADASTRO = {
  nome: 'Rita Lemos',
  crc: '1',
  uf: 'RJ',
  senha: 'outra-senha-2',
  senha2: 'outra-senha-2',
  aceite: true,
}
const aceitar = (token: string, campos = {}) => chamar('AceitarConvite', { token, ...CADASTRO, ...campos }, ninguem)
const vinculosDe = (email: string) =>
  banco.buscar<AcessoDoContador>('orgs/alfa/contabil_vinculos', { filtros: [['email', '==', email]] })

/**
 * Reads only the latest letter, so it must be called before another one is sent. The m flag lets $
 * match at the end of the link's own line.
 */
const tokenDaCarta = () => /convite\/([\w-]{43})$/m.exec(smtp.cartas.at(-1)!.texto)![1]!

/**
 * The null answer shows that the token is not returned to the admin; it has to be read from the
 * letter.
 */
async function convidar(email: string, campos = {}): Promise<string> {
  expect(await chamar('Convidar', { email, perfil: 'responsavel', empresas: ['sul'], ...campos })).toBeNull()
  return tokenDaCarta()
}

test('reenviado, cancelado ou inventado, o link ouve a mesma recusa; dois aceites juntos fazem um vínculo só', async () => {
  const email = 'nova@escritorio.example'
  const reenviado = await convidar(email)
  const cancelado = await convidar(email)
  // The second invitation reused the record of the first, so the address has a single vínculo to
  // cancel.
  await chamar('RevogarVinculo', { uid: (await vinculosDe(email))[0]!.id })
  const token = await convidar(email)
  // A replaced link, a cancelled one and one that never existed give the same code, so the answer
  // does not reveal which it was.
  for (const morto of [reenviado, cancelado, 'a'.repeat(43)])
    await expect(aceitar(morto)).rejects.toMatchObject({ code: 'not-found' })
  // The refusal must not consume the link, as the same token is accepted right below.
  await expect(aceitar(token, { senha: 'curta1', senha2: 'curta1' })).rejects.toThrow('10 ou mais caracteres')

  const aceites = await Promise.allSettled([aceitar(token), aceitar(token)])
  // Sorted because either of the two may win the race.
  expect(aceites.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  const conta = await contas.lerPorEmail(email)
  expect([conta?.emailVerificado, conta?.marcas]).toEqual([true, { tipo: 'contador' }])
  // An array of one also shows that the invitation record was removed when the access was written.
  expect(await vinculosDe(email)).toMatchObject([{ id: conta?.uid, situacao: 'ATIVO', termo: { versao: '1' } }])
  await expect(convidar(email, { perfil: 'assistente' })).rejects.toThrow('já tem acesso')
})

test('quem é de fora lê o nome com que a empresa se apresenta, e não o do ambiente', async () => {
  await banco.mesclar('orgs/alfa/config/layout', { nomeExibicao: 'Grupo Sentinela' })
  const token = await convidar('curioso@escritorio.example')
  // The display name set in the layout replaces the ambiente's own name in the subject, and in
  // what the link shows.
  expect(smtp.cartas.at(-1)!.assunto).toMatch(/^Grupo Sentinela convidou você/)
  expect(await chamar('VerConvite', { token }, ninguem)).toMatchObject({ orgNome: 'Grupo Sentinela' })
})

test('o convite para um acesso de poucos dias acaba com ele: ninguém aceita o que já não abre nada', async () => {
  const email = 'breve@escritorio.example'
  // Today as the last day puts the end of access at tonight, well before the usual term of an
  // invitation.
  const token = await convidar(email, { validade: hoje() })
  const [{ validoAte, conviteExpiraEm }] = (await vinculosDe(email)) as [AcessoDoContador]
  expect(conviteExpiraEm).toEqual(validoAte)
  // 25 hours pass the end of today whatever the time of the run. Only Date is replaced, so real
  // timers keep the network calls going.
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: Date.now() + 25 * 3_600_000 })
  onTestFinished(() => void vi.useRealTimers())
  await expect(aceitar(token)).rejects.toMatchObject({ code: 'not-found' })
})

test('quem já é contador ganha o vínculo e fica com a senha; a conta de outro tipo nunca é convertida', async () => {
  // The contador starts with an account tied to beta, and alfa then invites the same address.
  const { email, uid } = await vincularContador(servidor, 'beta', { empresas: ['x'] })
  await aceitar(await convidar(email))
  // The form sent another password, yet the old one still opens the account: accepting changed
  // nothing in it.
  await contas.entrar(email, SENHA, 'teste')
  // The new ambiente is added after the existing one instead of replacing it.
  expect(await banco.ler(`contadores/${uid}`)).toMatchObject({ ambientes: ['beta', 'alfa'] })

  // Um endereço da equipe da plataforma é dela ainda antes de lá entrar.
  for (const outro of [servidor.emailDe('RH'), 'ana@plataforma.example'])
    await expect(convidar(outro)).rejects.toThrow('outra conta')
  // The address is free when invited and gains an account of another kind before acceptance, so
  // this refusal can come only from the second check.
  const token = await convidar('depois@escritorio.example')
  await criarConta(servidor, 'depois@escritorio.example', { orgId: 'beta' })
  await expect(aceitar(token)).rejects.toThrow('outra conta')
})

test('o endereço que outra empresa digitou num acesso em que ninguém entrou não fecha a porta ao contador', async () => {
  const email = 'rita@contas.example'
  // Creates an account that carries only the company's mark and in which nobody has signed in.
  const digitado = (orgId: string, endereco: string) =>
    contas.criar({ email: endereco, senha: 'da-empresa', marcas: { orgId } })
  const daGama = await digitado('gama', email)
  const token = await convidar(email)
  // The account typed in by gama exists, but is not counted as the contador's own.
  expect(await chamar('VerConvite', { token }, ninguem)).toMatchObject({ jaTemConta: false })
  await aceitar(token)
  // The password chosen in the form opens the account of the vínculo, so acceptance created a new
  // one instead of taking over gama's.
  expect((await contas.entrar(email, CADASTRO.senha, 'teste')).conta.uid).toBe((await vinculosDe(email))[0]!.id)
  // Gama's account survives and only gives up the address.
  expect(await contas.ler(daGama.uid)).toMatchObject({ email: null, anonima: false })

  // O da própria empresa, ela o tira de lá; e sem correio o convite não prova nada.
  await digitado('alfa', 'casa@contas.example')
  // The same kind of account, when it belongs to the inviting company itself, stops the invitation
  // at once.
  await expect(convidar('casa@contas.example')).rejects.toThrow('outra conta')
  await digitado('gama', 'sem@contas.example')
  // Sent while the server has mail, so the invitation is born proven; the update below marks it as
  // unproven by hand.
  const semProva = await convidar('sem@contas.example')
  await banco.atualizar(`orgs/alfa/contabil_vinculos/${(await vinculosDe('sem@contas.example'))[0]!.id}`, {
    semProva: true,
  })
  // Without proof of the address, the account typed in by gama is not displaced and acceptance is
  // refused.
  await expect(aceitar(semProva)).rejects.toThrow('outra conta')
})

/** A caixa por onde a empresa manda as suas cartas. */
async function conectarACaixa(): Promise<string> {
  const email = 'geral@alfa.example'
  // The test mailbox accepts this login, which lets the letters below show whether the company's
  // account was used.
  smtp.senhas = { [email]: 'abcd' }
  const conta = { host: '127.0.0.1', porta: smtp.porta, usuario: email, email, senha: 'abcd' }
  await noServidor('emailConectar', admin)({ ...conta, remetenteNome: '', responderPara: '' } as never)
  return email
}

test('a empresa não lê o convite que manda a um contador, e só ele entra quando outra o convida', async () => {
  const email = 'caio@contas.example'
  await conectarACaixa()
  // Emptied after connecting, so the comparison below covers the invitation letter alone.
  smtp.cartas = []
  await convidar(email)
  // The sender is the server's own and no login was used, so the letter did not pass through the
  // mailbox the company can read.
  expect(smtp.cartas).toMatchObject([{ para: [email], de: smtp.variaveis.EMAIL_REMETENTE, usuario: undefined }])
  // Inviting alone creates no account; that waits for acceptance.
  expect(await contas.lerPorEmail(email)).toBeNull()

  await ligarACentral(servidor, 'beta')
  await banco.gravar('orgs/beta/empresas/leste', { nome: 'leste' })
  const { uid } = await criarConta(servidor, 'dona@beta.example', { orgId: 'beta' })
  // The account mark only ties her to beta; the Admin role comes from this document.
  await banco.gravar(`orgs/beta/usuarios/${uid}`, { uid, role: 'Admin', ativo: true })
  const daBeta = new PaginaDeTeste(servidor.endereco)
  onTestFinished(() => daBeta.fechar())
  await daBeta.nuvem.autenticacao.entrar('dona@beta.example', SENHA)
  await chamar('Convidar', { orgId: 'beta', email, perfil: 'responsavel', empresas: ['leste'] }, daBeta)
  // The last letter is now the one from beta, so alfa's invitation remains unanswered.
  await aceitar(tokenDaCarta())
  await contas.entrar(email, CADASTRO.senha, 'teste')
  // Only beta appears: an invitation left pending in alfa gives no entry there.
  expect(await banco.ler(`contadores/${(await contas.lerPorEmail(email))!.uid}`)).toMatchObject({ ambientes: ['beta'] })
})

test('sem conta no servidor, o convite passa pela caixa da empresa: quem já tem conta só o aceita com a senha dela', async () => {
  const [email, daEmpresa] = ['davi@contas.example', await conectarACaixa()]
  // Switches the server's own mail on or off in the running server.
  const comConta = (configurado: boolean) => void Object.assign(servidor.correio, { configurado })
  // Later tests share this server, so the flag is restored even if an assertion fails.
  onTestFinished(() => comConta(true))
  const convidarDeNovo = async () => {
    // An active access blocks a new invitation, so whatever the address holds is revoked first.
    // Those already revoked pass through unchanged.
    for (const { id } of await vinculosDe(email)) await chamar('RevogarVinculo', { uid: id })
    return convidar(email)
  }
  const ver = (token: string) => chamar('VerConvite', { token }, ninguem)

  comConta(false)
  const primeiro = await convidar(email)
  // The login shows that the letter left through the company's mailbox this time.
  expect(smtp.cartas.at(-1)).toMatchObject({ usuario: daEmpresa })
  // A new account has no password to confirm, even when the invitation is unproven.
  expect(await ver(primeiro)).toMatchObject({ jaTemConta: false, pedeSenha: false })
  await aceitar(primeiro)
  const { uid } = (await contas.lerPorEmail(email))!

  const segundo = await convidarDeNovo()
  // Now the account exists and the invitation proves nothing, so its password is required.
  expect(await ver(segundo)).toMatchObject({ jaTemConta: true, pedeSenha: true })
  // The empty password produces only this message: the rule for new passwords and the repetition
  // are skipped for an existing account.
  await expect(aceitar(segundo, { senha: '' })).rejects.toThrow('Falta a senha da sua conta.')
  // The wrong password stops the acceptance without spending the link, which is used again on the
  // next line.
  await expect(aceitar(segundo, { senha: 'de-outra-1' })).rejects.toMatchObject({ code: 'auth/invalid-credential' })
  await aceitar(segundo)
  // The access returns under the same uid, so the revoked record is overwritten and not
  // duplicated.
  expect(await vinculosDe(email)).toMatchObject([{ id: uid, situacao: 'ATIVO' }])
  // Confirming the password opens a session and closes it at once, so none may be left behind.
  expect(await banco.buscar(SESSOES, { filtros: [['uid', '==', uid]] })).toEqual([])

  // Com a conta do servidor, o convite já prova de quem é o e-mail; a conta que nasceu antes dela continua por provar.
  comConta(true)
  const terceiro = await convidarDeNovo()
  expect(smtp.cartas.at(-1)).toMatchObject({ de: smtp.variaveis.EMAIL_REMETENTE, usuario: undefined })
  // The third invitation is proven, but the account was created from an unproven one, so the
  // password is still asked.
  expect(await ver(terceiro)).toMatchObject({ jaTemConta: true, pedeSenha: true })
  // Eleven wrong guesses are enough to meet the sign-in limit; catch turns each failure into its
  // code so that they can be compared.
  const palpites = Array.from({ length: 11 }, () => aceitar(terceiro, { senha: 'de-outra-1' }).catch(erro => erro.code))
  // Both codes must appear: ordinary refusals at first, then the limit. A set ignores which guess
  // got which.
  expect(new Set(await Promise.all(palpites))).toEqual(new Set(['auth/invalid-credential', 'auth/too-many-requests']))
})

test('só o Admin do próprio ambiente age, e nas empresas que vê', async () => {
  // The access is limited to norte, so an Admin who sees only sul has no part in it.
  const { uid } = await vincularContador(servidor, 'alfa', { empresas: ['norte'], email: 'norte@escritorio.example' })
  const convite = { email: 'mais@escritorio.example', perfil: 'assistente', empresas: ['norte'] }
  await expect(chamar('Convidar', { ...convite, empresas: ['de-outro-ambiente'] })).rejects.toThrow('não existe')
  // Even the Admin is denied when writing the Central's mark directly; the test changes it
  // elsewhere through Desligar and Ativar.
  await expect(
    atualizarDocumento(documentoPorCaminho(admin.banco, 'orgs/alfa'), { centralContador: {} }),
  ).rejects.toMatchObject(RECUSADA)

  // Opens a signed-in page in alfa. The user document is optional, as a person from outside the
  // ambiente has none there.
  const entrar = async (email: string, marcas: Record<string, string>, perfil?: object) => {
    const conta = await criarConta(servidor, email, marcas)
    if (perfil) await banco.gravar(`orgs/alfa/usuarios/${conta.uid}`, { uid: conta.uid, ativo: true, ...perfil })
    const pagina = new PaginaDeTeste(servidor.endereco)
    onTestFinished(() => pagina.fechar())
    await pagina.nuvem.autenticacao.entrar(email, SENHA)
    pagina.nuvem.escolherAmbiente('alfa')
    return pagina
  }
  const permissoes = { empresasPermitidas: ['sul'] }
  // An Admin by role, but restricted to sul. He is refused even in Desligar, which names no
  // company.
  const doSul = await entrar('sul@alfa.example', { orgId: 'alfa' }, { role: 'Admin', permissoes })
  // Three ways of falling short: a support account, a user with another role, and an Admin who
  // sees part of the companies.
  for (const quem of [
    await entrar('suporte@plataforma.example', { equipe: 'alfa' }),
    await entrar('caixa@alfa.example', { orgId: 'alfa' }, { role: 'Financeiro' }),
    doSul,
  ])
    for (const [nome, dados] of Object.entries({
      Convidar: convite,
      MudarAcesso: { uid, empresas: ['sul'], validade: 'manter' },
      RevogarVinculo: { uid },
      Desligar: { confirmacao: 'DESLIGAR' },
      ConfigurarCentral: { duplaAprovacao: true },
    }))
      await expect(chamar(nome, dados, quem), nome).rejects.toMatchObject(RECUSADA)

  const contador = await entrar('norte@escritorio.example', {})
  await admitir(servidor, contador.nuvem, 'alfa')
  // Leaves the access record that is read back on the next line.
  await chamar('RegistrarAcesso', {}, contador)
  const [entrada] = await banco.buscar('orgs/alfa/contabil_acessos')
  for (const caminho of [`contabil_vinculos/${uid}`, `contabil_acessos/${entrada!.id}`]) {
    // Reads through the page's own connection, so the access rules apply, unlike with the server's
    // banco.
    const le = async ({ banco }: PaginaDeTeste) =>
      (await lerDocumento(documentoPorCaminho(banco, `orgs/alfa/${caminho}`))).exists()
    // Both records concern norte: the unrestricted Admin reads them and the one limited to sul
    // does not.
    expect([await le(admin), await le(doSul)], caminho).toEqual([true, false])
  }
  // A conta serve a outros clientes: não é do Admin deste.
  await expect(
    noServidor('redefinirSenha', { nuvem: admin.nuvem })({ uid, senha: SENHA } as never),
  ).rejects.toMatchObject({ code: 'not-found' })
})

test('desligada, a Central não convida nem aceita; religada, guarda a data e os ajustes', async () => {
  const marca = async () => (await banco.ler<{ centralContador: { ativadaEm: string } }>('orgs/alfa'))!.centralContador
  // The date and a valid link are taken while the Central is on, to be compared after it goes off
  // and on.
  const [{ ativadaEm }, token] = [await marca(), await convidar('tarde@escritorio.example')]
  // Sets a value that must survive switching off, checked in the last assertion.
  await chamar('ConfigurarCentral', { duplaAprovacao: true })
  await expect(chamar('Desligar', { confirmacao: 'ATIVAR' })).rejects.toThrow('Digite DESLIGAR')
  // Surrounding spaces and lowercase are tolerated in the confirmation word.
  await chamar('Desligar', { confirmacao: ' desligar ' })
  await expect(convidar('outra@escritorio.example')).rejects.toThrow('Ligue a Central')
  // The link itself was not revoked, but with the Central off it gets the same answer as an
  // unknown one.
  await expect(aceitar(token)).rejects.toMatchObject({ code: 'not-found' })
  await chamar('Ativar', { confirmacao: 'ATIVAR' })
  // The date equals the one read at the start, so switching on again does not count as a first
  // activation.
  expect(await marca()).toMatchObject({ acesso: true, ativadaEm })
  expect(await banco.ler('orgs/alfa/contabil_config/geral')).toMatchObject({ duplaAprovacao: true })
})
