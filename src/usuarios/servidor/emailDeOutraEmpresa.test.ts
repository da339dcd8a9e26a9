/*
 * Plays out what happens when several companies give access to the same e-mail. Three
 * administrators, of alfa, gama and beta, work against one server; links and codes are read from
 * the letters it sends, and signing in shows whose account an address opens. Passwords are named
 * after the company that set them, so a successful entry identifies the account. Letters and
 * accounts pile up across the tests, so each test uses addresses of its own.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { recusa } from '@nuvem/comum/erros'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import { caminhoDasCartasDoDia } from '@/comunicacao/avisar/servidor/cartasDoDia'
import { hoje } from '@/data/calendario/fuso'
import { criarAmbiente } from '@/sessao/servidor/ambientes'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { enderecoInterno } from '@/shell/entrada/enderecoInterno'

const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({
  variaveis: smtp.variaveis,
  enderecoPublico: 'https://sistema.example',
})
const { banco, contas } = servidor
const alfa = await abrirPagina(servidor)
const [gama, beta] = await Promise.all(
  ['gama', 'beta'].map(async id => {
    const email = `admin@${id}.example`
    // The company's name equals its id, which is why its letters say 'A gama' where those of alfa
    // say 'A Alfa Serviços'.
    await criarAmbiente(servidor, { id, nome: id }, { nome: 'Admin', email, senha: SENHA_DE_TESTE })
    const pagina = new PaginaDeTeste(servidor.endereco)
    await pagina.nuvem.autenticacao.entrar(email, SENHA_DE_TESTE)
    return pagina
  }),
)
afterAll(() => Promise.all([smtp, alfa, gama!, beta!].map(aberto => aberto.fechar())))

const nova = { nome: 'Ana', role: 'RH', grupoId: null, funcionarioId: null, postoId: null } as const
const criar = ({ nuvem }: PaginaDeTeste, senha: string, entrada: { email?: string; usuario?: string }) =>
  noServidor<typeof import('./criarAcesso.funcao')>('criarAcesso', { nuvem })({ ...nova, senha, ...entrada })
const mudar = ({ nuvem }: PaginaDeTeste, uid: string, entrada: { email?: string; usuario?: string }) =>
  noServidor<typeof import('./mudarAcesso.funcao')>('mudarAcesso', { nuvem })({ uid, ...entrada })
const perfil = (orgId: string, uid: string) => banco.ler<PerfilDeUsuario>(`orgs/${orgId}/usuarios/${uid}`)
const entra = async (endereco: string, senha: string) => (await contas.entrar(endereco, senha, 'teste')).conta.uid
const cartasPara = (email: string) => smtp.cartas.filter(({ para }) => para.includes(email))
/**
 * Takes the code from the latest letter to the address. A test that needs an older link must read
 * it before the next letter arrives.
 */
const codigoDaCarta = (email: string) => /[?&]c=([\w-]+)/.exec(cartasPara(email).at(-1)!.texto)![1]!

const NAO_ENTRA = { code: 'auth/invalid-credential' }
const LINK_MORTO = { code: 'auth/invalid-action-code' }
const OCUPADO = { code: 'auth/email-already-in-use' }

test('o e-mail que outra empresa só digitou é de quem abre o link que lá chega, e cada lista mostra com que se entra', async () => {
  const email = 'ana@pessoa.example'
  const daGama = await criar(gama!, 'da-gama', { email, usuario: 'ana' })
  // Nobody held the address yet, so gama gets it at once and there is nothing to prove.
  expect(daGama.link).toBeNull()

  const { uid, link } = await criar(alfa, 'da-alfa', { email: 'Ana@Pessoa.example' })
  // The address was typed with capitals and comes back in its clean form, the same that gama's
  // account holds.
  expect(link).toEqual({ para: email })
  expect(cartasPara(email)).toMatchObject([
    { texto: expect.stringMatching(/^A Alfa Serviços criou um acesso para você\./) },
  ])
  // Alfa gave no username, so until the link is opened the profile has no address at all, only the
  // one waiting in `emailPorProvar`.
  expect(await perfil('alfa', uid)).toMatchObject({ email: '', emailPorProvar: email })
  await expect(entra(email, 'da-alfa')).rejects.toMatchObject(NAO_ENTRA)

  // Opening the link moves the address: alfa's account gains it, and gama's falls back to the
  // internal address of 'ana', with its password unchanged.
  await contas.confirmarCodigo(codigoDaCarta(email))
  expect(await entra(email, 'da-alfa')).toBe(uid)
  expect(await perfil('alfa', uid)).toMatchObject({ email, emailPorProvar: '' })
  await expect(entra(email, 'da-gama')).rejects.toMatchObject(NAO_ENTRA)
  const interno = enderecoInterno('ana', 'gama')
  expect(await perfil('gama', daGama.uid)).toMatchObject({ email: interno, loginUsuario: 'ana' })
  expect(await entra(interno, 'da-gama')).toBe(daGama.uid)
  // A proven address no longer yields. The same request that made alfa wait for a link is now
  // refused outright.
  await expect(criar(gama!, 'da-gama', { email })).rejects.toMatchObject(OCUPADO)
})

test('de duas empresas que esperam pelo mesmo e-mail, fica com ele a do primeiro link; e o de um e-mail que mudou outra vez morre', async () => {
  const email = 'bia@pessoa.example'
  const daGama = await criar(gama!, 'da-gama', { email })
  const daBeta = await criar(beta!, 'da-beta', { email, usuario: 'bia' })
  // Read now, because the letter caused by alfa below will become the latest one for this address.
  const doBeta = codigoDaCarta(email)
  const daAlfa = await criar(alfa, 'da-alfa', { usuario: 'bia' })
  expect(await mudar(alfa, daAlfa.uid, { email, usuario: 'bia' })).toEqual({ para: email })
  const primeiro = codigoDaCarta(email)

  // Changing to another e-mail kills the link already sent. Going back to the first address needs
  // a new letter, and only the code in that one works.
  await mudar(alfa, daAlfa.uid, { email: 'bia@alfa.example', usuario: 'bia' })
  await expect(contas.confirmarCodigo(primeiro)).rejects.toMatchObject(LINK_MORTO)
  await mudar(alfa, daAlfa.uid, { email, usuario: 'bia' })
  await contas.confirmarCodigo(codigoDaCarta(email))
  // Beta's link was never used, but it dies as soon as alfa proves the address.
  await expect(contas.confirmarCodigo(doBeta)).rejects.toMatchObject(LINK_MORTO)

  expect(await entra(email, 'da-alfa')).toBe(daAlfa.uid)
  // Alfa enters by both addresses and beta keeps its username, while gama, created with the e-mail
  // alone, is left with no address.
  expect(await entra(enderecoInterno('bia', 'alfa'), 'da-alfa')).toBe(daAlfa.uid)
  expect(await entra(enderecoInterno('bia', 'beta'), 'da-beta')).toBe(daBeta.uid)
  expect(await perfil('gama', daGama.uid)).toMatchObject({ email: '' })
  // Sem nada com que entrar, recebe outro e-mail como qualquer pessoa.
  await mudar(gama!, daGama.uid, { email: 'bia@gama.example' })
  expect(await entra('bia@gama.example', 'da-gama')).toBe(daGama.uid)
})

test('o e-mail de uma conta em que alguém entrou não se tira, nem com um link que já lá estava', async () => {
  const email = 'caio@pessoa.example'
  const { uid } = await criar(gama!, 'da-gama', { email })
  await criar(alfa, 'da-alfa', { email })
  // This sign-in settles the matter: an account that someone has entered stops yielding its
  // e-mail. Alfa's earlier link dies, and beta cannot even start waiting.
  expect(await entra(email, 'da-gama')).toBe(uid)
  await expect(contas.confirmarCodigo(codigoDaCarta(email))).rejects.toMatchObject(LINK_MORTO)
  await expect(criar(beta!, 'da-beta', { email })).rejects.toMatchObject(OCUPADO)
  expect(await entra(email, 'da-gama')).toBe(uid)
})

test('enquanto duas contas querem o mesmo e-mail, "Esqueci a senha" não escolhe por quem o lê', async () => {
  const email = 'dora@pessoa.example'
  const senhaEsquecida = noServidor<typeof import('./senhaEsquecida.funcao')>('senhaEsquecida', alfa)
  const daGama = await criar(gama!, 'da-gama', { email })
  const daAlfa = await criar(alfa, 'da-alfa', { email })
  await senhaEsquecida({ acao: 'pedir', email })
  // The request for RH gives the test something to wait for. Once its letter is in, the earlier
  // request has had its chance to send a code to 'dora' too.
  await senhaEsquecida({ acao: 'pedir', email: servidor.emailDe('RH') })
  await vi.waitFor(() => expect(cartasPara(servidor.emailDe('RH'))).toHaveLength(1))
  await vi.waitFor(() => expect(cartasPara(email)).toHaveLength(2))
  // Creating gama's account sent no letter, so the second one comes from the password request: it
  // speaks of gama's access instead of bringing a code.
  expect(cartasPara(email).map(({ texto }) => texto.split('\n')[0])).toEqual([
    'A Alfa Serviços criou um acesso para você.',
    'A gama criou um acesso para você.',
  ])

  // O link que já não vale não a deixa sem nenhum dos dois.
  vi.useFakeTimers({ now: Date.now() + 4 * 86_400_000, toFake: ['Date'] })
  // Restores the clock even when an assertion fails before the explicit restore below.
  onTestFinished(() => void vi.useRealTimers())
  await senhaEsquecida({ acao: 'pedir', email })
  await vi.waitFor(() => expect(cartasPara(email)).toHaveLength(3))
  vi.useRealTimers()

  // Alfa gives up the e-mail and keeps a username. With a single account left for the address, the
  // request sends a code again, and the new password lands on gama's account.
  await mudar(alfa, daAlfa.uid, { usuario: 'dora' })
  await senhaEsquecida({ acao: 'pedir', email })
  await vi.waitFor(() => expect(cartasPara(email)).toHaveLength(4))
  const codigo = /\b\d{6,12}\b/.exec(cartasPara(email).at(-1)!.texto)![0]
  await senhaEsquecida({ acao: 'trocar', email, codigo, senha: 'so-dela' })
  expect(await entra(email, 'so-dela')).toBe(daGama.uid)
})

test('aberto o link da sua empresa, "Esqueci a senha" volta a mandar códigos a quem outra também deu um acesso', async () => {
  const email = 'duda@pessoa.example'
  const senhaEsquecida = noServidor<typeof import('./senhaEsquecida.funcao')>('senhaEsquecida', alfa)
  await criar(gama!, 'da-gama', { email })
  await criar(alfa, 'da-alfa', { email })
  await senhaEsquecida({ acao: 'pedir', email })
  await vi.waitFor(() => expect(cartasPara(email)).toHaveLength(2))
  // The latest letter is gama's, sent by the password request, so gama's account is the one
  // confirmed, as the final sign-in with its password shows.
  await contas.confirmarCodigo(codigoDaCarta(email))
  await senhaEsquecida({ acao: 'pedir', email })
  await vi.waitFor(() => expect(cartasPara(email)).toHaveLength(3))
  // The `m` flag makes the pattern look for a line made only of digits: a code, not an invitation.
  expect(cartasPara(email).at(-1)!.texto).toMatch(/^\d{6,12}$/m)
  expect(await entra(email, 'da-gama')).toBeTruthy()
})

test('quando a carta com o link não sai, quem deu o acesso sabe-o, e manda-a outra vez', async () => {
  const email = 'enzo@pessoa.example'
  await criar(gama!, 'da-gama', { email })
  // Only the first sending fails. The creation still returns a uid, with the reason in `falha`,
  // and repeating the same e-mail in the change is enough to send the link again.
  const enviar = vi.spyOn(servidor.correio, 'enviar').mockRejectedValueOnce(recusa('O servidor não respondeu.'))
  onTestFinished(() => enviar.mockRestore())
  const { uid, link } = await criar(alfa, 'da-alfa', { email })
  expect(link).toEqual({ para: email, falha: 'O servidor não respondeu.' })
  expect(await mudar(alfa, uid, { email })).toEqual({ para: email })
  await contas.confirmarCodigo(codigoDaCarta(email))
  expect(await entra(email, 'da-alfa')).toBe(uid)
})

test('quem a plataforma põe a administrar um cliente não perde o e-mail pelo link de outra empresa, nem o espera de quem só o digitou', async () => {
  const email = 'gina@epsilon.example'
  const daGama = await criar(gama!, 'da-gama', { email })
  const admin = { nome: 'Gina', email, senha: 'da-plataforma' }
  // The platform's own creation takes the address directly, without a link. Gama loses it, and
  // alfa is refused instead of being put to wait.
  const { uid } = await criarAmbiente(servidor, { id: 'epsilon', nome: 'Épsilon' }, admin)
  expect(await perfil('gama', daGama.uid)).toMatchObject({ email: '' })
  await expect(criar(alfa, 'da-alfa', { email })).rejects.toMatchObject(OCUPADO)
  expect(await entra(email, 'da-plataforma')).toBe(uid)
})

test('sem correio ninguém prova nada: o e-mail digitado primeiro fica onde está', async () => {
  const email = 'eva@pessoa.example'
  await criar(gama!, 'da-gama', { email })
  const comCorreio = (configurado: boolean) => void Object.assign(servidor.correio, { configurado })
  // The mail object is shared by the whole run, so it has to be switched back on for the next
  // test.
  onTestFinished(() => comCorreio(true))
  comCorreio(false)
  // With no mail there is no link to offer, so the creation claims the address directly and meets
  // gama's account.
  await expect(criar(alfa, 'da-alfa', { email })).rejects.toMatchObject(OCUPADO)
})

test('quando já não cabe o aviso a quem perde o acesso, o acesso não muda', async () => {
  const { uid } = await criar(alfa, 'da-alfa', { email: 'flor@alfa.example' })
  const semCarta = await criar(alfa, 'da-alfa', { usuario: 'gil' })
  await criar(gama!, 'da-gama', { email: 'hugo@pessoa.example' })
  // 500 of 500 leaves no room for another notice today.
  const cheio = { cartas: 0, avisosDeAcesso: 500, maximo: 500, pessoasContadasEm: Date.now() }
  await banco.gravar(caminhoDasCartasDoDia('alfa'), { ...cheio, dia: hoje() })
  onTestFinished(async () => void (await banco.apagar(caminhoDasCartasDoDia('alfa'))))

  const redefinir = (quem: string) =>
    noServidor<typeof import('./redefinirSenha.funcao')>('redefinirSenha', alfa)({ uid: quem, senha: 'de-outro' })
  // Each of these needs a notice or a link: changing the e-mail, resetting the password, and
  // creating with an address that gama already holds.
  for (const mexer of [
    () => mudar(alfa, uid, { email: 'intruso@fora.example' }),
    () => redefinir(uid),
    () => criar(alfa, 'da-alfa', { email: 'hugo@pessoa.example' }),
  ])
    await expect(mexer()).rejects.toThrow('Hoje já se mudaram acessos demais nesta empresa. Tente amanhã.')
  // The old address and password still work, and no account of alfa is left waiting for 'hugo', so
  // the refusals came before any write.
  expect(await entra('flor@alfa.example', 'da-alfa')).toBe(uid)
  expect(await contas.comMarcas({ orgId: 'alfa' })).not.toContainEqual(
    expect.objectContaining({ emailPorProvar: 'hugo@pessoa.example' }),
  )
  // A quem não tem caixa de correio nenhum aviso iria.
  await redefinir(semCarta.uid)
  // The e-mail is the same and only a username is added, so nobody loses an address and the full
  // quota does not stand in the way.
  await mudar(alfa, uid, { email: 'flor@alfa.example', usuario: 'flor' })
})
