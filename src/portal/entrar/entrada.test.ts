/*
 * Exercises portal access end to end, against a test server and a test mail server: inviting,
 * creating a password by link or by mailed code, signing in, revoking, and the letters that warn
 * people. The HR page calls portalAcao, and a page that is not signed in calls portalEntrada.
 * Cases share one database, its accounts and one mailbox; before each, pending triggers finish,
 * the mailbox is emptied and Ana's card is written again. Access records and accounts carry over,
 * so cases create or compare what they need. The last three check the pure functions of acesso.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, retomarOsGatilhos } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { caminhoDasCartasDoDia } from '@/comunicacao/avisar/servidor/cartasDoDia'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { RegistroDeAuditoria } from '@/data/trilha/mudanca'
import type { PerfilDeUsuario, PessoaDoPortal } from '@/sessao/tipos'
import { enderecoDeEntradaDoPortal, lugarDaEntrada, problemaDaSenhaDoPortal } from './acesso'

const smtp = await abrirSmtpDeTeste()
/**
 * The mail server has to open first, because its variables are part of the environment this server
 * starts with.
 */
const servidor = await abrirServidorDosTestes({ variaveis: { ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' } })
const { banco, contas } = servidor
const org = AMBIENTE_DE_TESTE
const RAIZ = `orgs/${org}`
const rh = await abrirPagina(servidor, 'RH')
const estranho = new PaginaDeTeste(servidor.endereco)
afterAll(() => Promise.all([rh.fechar(), estranho.fechar(), smtp.fechar()]))

const CPF = '529.982.247-25'
const DE_OUTRO = '111.444.777-35'
const SENHA = 'Minha senha 1'
const entrada = noServidor<typeof import('./servidor/portalEntrada.funcao')>('portalEntrada', { nuvem: estranho.nuvem })
const acao = noServidor<typeof import('../acessos/servidor/portalAcao.funcao')>('portalAcao', { nuvem: rh.nuvem })
const convidar = async () => (await acao({ acao: 'convidar', funcionarioId: 'ana' })).token!
const acesso = () => banco.ler<PessoaDoPortal>(`${RAIZ}/portal_pessoas/ana`)
/**
 * Signs in directly through the server's accounts, so the shared page that calls portalEntrada
 * stays signed out.
 */
const entrar = async (senha: string, cpf = CPF) =>
  contas.entrar((await enderecoDeEntradaDoPortal(org, cpf))!, senha, 'teste')
/**
 * Each field has its own default, so a case can change only the CPF or only the password.
 */
const criarPeloLink = (token: string, { cpf = CPF, senha = SENHA } = {}) =>
  entrada({ acao: 'senhaPeloLink', org, token, cpf, senha })
/**
 * Picks the letters that have a line of exactly six digits. Other letters add nothing to the list,
 * so positions count codes and not letters.
 */
const codigos = () => smtp.cartas.flatMap(({ texto }) => /^\d{6}$/m.exec(texto)?.[0] ?? [])
/**
 * The position starts at zero: 1 waits until two codes have arrived and returns the second.
 */
const codigoDaCarta = async (qual: number) => {
  await vi.waitFor(() => expect(codigos().length).toBeGreaterThan(qual))
  return codigos()[qual]!
}
const comAssunto = (fim: string) => smtp.cartas.filter(({ assunto }) => assunto.endsWith(fim))

beforeEach(async () => {
  // Must come before the mailbox is emptied, or a letter still on its way from the previous case
  // would be counted in the next one.
  await servidor.gatilhos.esperar()
  smtp.cartas.length = 0
  await banco.gravar(`${RAIZ}/empresas/norte`, { nome: 'Atalaia Norte' })
  // Written without triggers, so that putting back an e-mail changed by an earlier case does not
  // itself send a letter.
  await banco.semGatilhos().gravar(`${RAIZ}/funcionarios/ana`, {
    nome: 'Ana Lima',
    cpf: CPF,
    email: 'ana@casa.example',
    empresaId: 'norte',
  })
})

test('o link do RH cria a senha uma vez; um novo a troca, na mesma conta, e tira quem estava dentro', async () => {
  // Two invitations in a row: issuing the second makes the first link stop opening, as the
  // not-found below shows.
  const velho = await convidar()
  const token = await convidar()
  expect(await acesso()).toMatchObject({ situacao: 'convidado', ativo: false, empresaDaPessoa: 'norte' })
  await expect(entrada({ acao: 'abrirLink', org, token: velho })).rejects.toMatchObject({ code: 'not-found' })
  await expect(entrada({ acao: 'abrirLink', org: 'outra', token })).rejects.toMatchObject({ code: 'not-found' })
  expect(await entrada({ acao: 'abrirLink', org, token })).toEqual({ empresa: 'Atalaia Norte' })
  // A refused password does not use up the link, since the next line succeeds with the same token.
  await expect(criarPeloLink(token, { senha: 'semnumero' })).rejects.toThrow('Use letras e números na senha.')
  await criarPeloLink(token)
  const { conta, renovacao } = await entrar(SENHA)
  expect(await acesso()).toMatchObject({ situacao: 'ativo', ativo: true, uid: conta.uid })
  // The same token again, now spent by the password it created.
  await expect(criarPeloLink(token)).rejects.toMatchObject({ code: 'not-found' })

  const novo = await convidar()
  // A new invitation alone does not interrupt someone who already has access; the change comes
  // when the link is used.
  expect(await acesso()).toMatchObject({ situacao: 'ativo', ativo: true })
  await criarPeloLink(novo, { senha: 'Outra senha 2' })
  // The renewal token came from the sign-in before the password change, so that older session
  // cannot be extended.
  await expect(contas.renovar(renovacao)).rejects.toMatchObject({ code: 'auth/user-token-expired' })
  await expect(entrar(SENHA)).rejects.toMatchObject({ code: 'auth/invalid-credential' })
  expect((await entrar('Outra senha 2')).conta.uid).toBe(conta.uid)
})

test('de cada senha que se cria, a pessoa é avisada, e o início dela e a trilha dizem de quem era o link', async () => {
  // The access record outlives beforeEach; deleting it makes this case start from someone with no
  // access yet.
  await banco.apagar(`${RAIZ}/portal_pessoas/ana`)
  await criarPeloLink(await convidar())
  const { nome } = (await banco.ler<PerfilDeUsuario>(`${RAIZ}/usuarios/${servidor.uids.RH}`))!
  const peloLink = `pelo link que ${nome} gerou`
  await entrada({ acao: 'pedirCodigo', org, cpf: CPF })
  await entrada({ acao: 'senhaPeloCodigo', org, cpf: CPF, codigo: await codigoDaCarta(0), senha: SENHA })
  const peloCodigo = 'pelo código mandado a ana@casa.example'
  // Letters leave in the background, hence the wait. The array must match in length and order:
  // exactly two letters, first the link's and then the code's.
  await vi.waitFor(() =>
    expect(comAssunto('senha criada')).toMatchObject(
      [peloLink, peloCodigo].map(como => ({ para: ['ana@casa.example'], texto: expect.stringContaining(como) })),
    ),
  )

  const ana = new PaginaDeTeste(servidor.endereco, { privada: true })
  onTestFinished(() => ana.fechar())
  await ana.nuvem.autenticacao.entrar((await enderecoDeEntradaDoPortal(org, CPF))!, SENHA)
  const resumo = await noServidor<typeof import('../meu/servidor/portalMeu.funcao')>('portalMeu', { nuvem: ana.nuvem })(
    {
      acao: 'resumo',
    },
  )
  // The pattern wants the code before the link, that is, the latest password first.
  expect(resumo).toMatchObject({ dados: { senhaNova: expect.stringMatching(`${peloCodigo}.*${peloLink}`) } })
  const trilha = await banco.buscar<RegistroDeAuditoria>(`${RAIZ}/logs`, { filtros: [['docId', '==', 'ana']] })
  // The trail also keeps entries from earlier cases, so the check is that both sentences are
  // present, not that they are alone.
  expect(trilha.map(({ resumo }) => resumo)).toEqual(
    expect.arrayContaining([peloLink, peloCodigo].map(como => `Senha do Portal do Colaborador criada ${como}.`)),
  )
})

test('corrigido o CPF na ficha, a pessoa continua com a conta dela, ainda que outro entrasse por aquele número', async () => {
  await criarPeloLink(await convidar())
  const { uid } = (await acesso())!
  const outro = (await enderecoDeEntradaDoPortal(org, DE_OUTRO))!
  // Takes, for another account, the very address that the corrected CPF will produce for Ana.
  await contas.criar({
    email: outro,
    senha: 'de outro 1',
    marcas: { tipo: 'portal', orgId: org, funcionarioId: 'bia' },
  })
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { cpf: DE_OUTRO })
  await criarPeloLink(await convidar(), { cpf: DE_OUTRO })
  // The same uid proves that Ana's account moved to the new address and that she was not signed in
  // to the one already there.
  expect((await entrar(SENHA, DE_OUTRO)).conta.uid).toBe(uid)
})

test('o CPF que esteve por engano na ficha de outra pessoa não dá a conta dela a ninguém', async () => {
  const bia = { nome: 'Bia Reis', empresaId: 'norte' }
  // Writes Bia's card with the given CPF, invites her, creates the password and returns the uid
  // she signs in to, so that two calls can be compared.
  const daBia = async (cpf: string, senha: string) => {
    await banco.gravar(`${RAIZ}/funcionarios/bia`, { ...bia, cpf })
    await criarPeloLink((await acao({ acao: 'convidar', funcionarioId: 'bia' })).token!, { cpf, senha })
    return (await entrar(senha, cpf)).conta.uid
  }
  const trocado = '390.533.447-05'
  // Bia gets her account under the wrong number. Her card is then corrected and Caio's receives
  // that number: his sign-in must reach a different uid, hers must keep the first one under the
  // right number, and his must still work after that.
  const uid = await daBia(trocado, 'De Bia 1')
  await banco.gravar(`${RAIZ}/funcionarios/bia`, { ...bia, cpf: '168.995.350-09' })
  await banco.gravar(`${RAIZ}/funcionarios/caio`, { nome: 'Caio Sá', cpf: trocado, empresaId: 'norte' })
  const doCaio = (await acao({ acao: 'convidar', funcionarioId: 'caio' })).token!
  await criarPeloLink(doCaio, { cpf: trocado, senha: 'De Caio 1' })
  expect((await entrar('De Caio 1', trocado)).conta.uid).not.toBe(uid)
  expect(await daBia('168.995.350-09', 'De Bia 2')).toBe(uid)
  await entrar('De Caio 1', trocado)
})

test('quem errou a senha até ter de esperar entra logo com a que criou', async () => {
  await criarPeloLink(await convidar())
  const endereco = (await enderecoDeEntradaDoPortal(org, CPF))!
  const { autenticacao } = estranho.nuvem
  // Ten wrong passwords, each rejection swallowed so the loop goes on. After them even the right
  // password is refused with too-many-requests, until creating a new one lifts the wait.
  for (let vez = 0; vez < 10; vez++) await autenticacao.entrar(endereco, 'esqueci').catch(() => {})
  await expect(autenticacao.entrar(endereco, SENHA)).rejects.toMatchObject({ code: 'auth/too-many-requests' })
  await criarPeloLink(await convidar(), { senha: 'Outra senha 2' })
  await autenticacao.entrar(endereco, 'Outra senha 2')
  // This page is shared, and the later cases need it signed out.
  await autenticacao.sair()
})

test('cinco CPFs errados, ainda que juntos, e o link não abre mais', async () => {
  const token = await convidar()
  // The five calls start together, so counting must hold even when attempts overlap. allSettled
  // collects the rejections, where Promise.all would stop at the first.
  const erros = await Promise.allSettled(Array.from({ length: 5 }, () => criarPeloLink(token, { cpf: DE_OUTRO })))
  expect(erros.map(({ status }) => status)).toEqual(Array(5).fill('rejected'))
  // Which of the five calls reports the closed link is not fixed, so the sentence is looked for in
  // all the messages joined.
  expect(JSON.stringify(erros.map(erro => (erro as PromiseRejectedResult).reason.message))).toContain(
    'Peça um novo ao RH',
  )
  // Even the right CPF is refused now.
  await expect(criarPeloLink(token)).rejects.toMatchObject({ code: 'not-found' })
})

test('sem link, só o código mandado ao e-mail da ficha cria a senha; quem não trabalha aqui ouve o mesmo', async () => {
  const pedir = (cpf: string) => entrada({ acao: 'pedirCodigo', org, cpf })
  const criar = (cpf: string, codigo: string) => entrada({ acao: 'senhaPeloCodigo', org, cpf, codigo, senha: SENHA })
  await convidar()
  expect(await pedir(CPF)).toEqual(await pedir(DE_OUTRO))
  const codigo = await codigoDaCarta(0)
  // Keeps the wrong code wrong in the rare case that the one drawn is 000000.
  const errado = codigo === '000000' ? '000001' : '000000'
  // One attempt has the right person and a wrong code, the other a real code and someone else's
  // CPF. Equal messages keep the answer from telling who works here.
  const recusas = await Promise.allSettled([criar(CPF, errado), criar(DE_OUTRO, codigo)])
  const [primeira, segunda] = recusas.map(recusa => (recusa as PromiseRejectedResult).reason.message)
  expect(primeira).toBe(segunda)
  // The single wrong attempt above did not cancel the code.
  await criar(CPF, codigo)
  await entrar(SENHA)

  await pedir(CPF)
  // The code is requested before access is revoked and used after: revoking also cancels what was
  // already mailed, and only a new link brings access back.
  const deAntes = await codigoDaCarta(1)
  await acao({ acao: 'revogar', funcionarioId: 'ana' })
  expect(await acesso()).toMatchObject({ situacao: 'revogado', ativo: false })
  await expect(criar(CPF, deAntes)).rejects.toThrow('peça um link novo ao RH')
  await criarPeloLink(await convidar())
  expect(await acesso()).toMatchObject({ situacao: 'ativo', ativo: true })
})

test('de quem já entra no portal, o e-mail que a ficha tinha é avisado de que a senha se cria por outro', async () => {
  const mudar = (email: string) => banco.atualizar(`${RAIZ}/funcionarios/ana`, { email })
  await criarPeloLink(await convidar())
  // The same address in other capitals and with a stray semicolon does not count as a change; only
  // the next update does, hence a single letter.
  await mudar('Ana@casa.example;')
  await mudar('outra@fora.example')
  await vi.waitFor(() => expect(comAssunto('e-mail mudou')).toHaveLength(1))
  const [carta] = comAssunto('e-mail mudou')
  expect(carta).toMatchObject({ para: ['ana@casa.example'] })
  // The old address learns that the e-mail changed, but not what the new one is.
  expect(carta!.texto).not.toContain('outra@fora')
})

/**
 * Five days in milliseconds: 5 × 86,400,000 = 432,000,000.
 */
const DIAS = 5 * 86_400_000

test('a carta que diz a alguém que outro pode entrar por si espera que o servidor de e-mail volte', async () => {
  const token = await convidar()
  // With mail down, two letters get stuck: the one about the created password and the one about
  // the changed e-mail.
  smtp.modo = 'fora'
  await criarPeloLink(token)
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { email: 'outra@fora.example' })
  await expect(servidor.gatilhos.esperar()).rejects.toThrow('A carta ainda não saiu')
  // Espera horas, e no console ninguém lê que um trabalho parou.
  await expect(retomarOsGatilhos(servidor, 2 * 3_600_000)).rejects.toThrow('A carta ainda não saiu')
  expect(await banco.buscar('plataforma_alertas', { filtros: [['especie', '==', 'gatilho']] })).toEqual([])

  // O que não cabe nos e-mails do dia não se perde por passarem dias.
  smtp.modo = 'aceita'
  // Fills the day's allowance, 500 of 500, on the date five days ahead, which is when the next
  // retry runs. That retry is put off and sends nothing; one more day, 518,400,000 ms in total,
  // finds room and both letters leave.
  const cheio = { cartas: 0, avisosDeAcesso: 500, maximo: 500, pessoasContadasEm: Date.now() + DIAS }
  await banco.gravar(caminhoDasCartasDoDia(AMBIENTE_DE_TESTE), { ...cheio, dia: diaNoFuso(Date.now() + DIAS) })
  await expect(retomarOsGatilhos(servidor, DIAS)).rejects.toThrow('Mande amanhã')
  expect(smtp.cartas).toEqual([])
  await retomarOsGatilhos(servidor, DIAS + 86_400_000)
  const avisos = smtp.cartas.map(({ assunto }) => assunto.replace('Portal do Colaborador: ', ''))
  // Sorted because the order in which the two letters leave is not fixed.
  expect(avisos.sort()).toEqual(['o seu e-mail mudou', 'senha criada'])
  expect(await banco.buscar(`${RAIZ}/avisos_a_pessoas`, { ordem: [['criadoEm', 'desc']], limite: 1 })).toMatchObject([
    { estado: 'enviada', canal: 'email' },
  ])
})

test('também o é de quem ainda só foi convidado, e de quem tinha a ficha que se juntou à repetida, com outro e-mail', async () => {
  // Counts only letters to Ana's earlier address. The count accumulates within the case, so the
  // second wait expects 2 and not 1.
  const aDeAntes = () => comAssunto('e-mail mudou').filter(({ para }) => para.includes('ana@casa.example'))
  await convidar()
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { email: 'outra@fora.example' })
  await vi.waitFor(() => expect(aDeAntes()).toHaveLength(1))

  const repetida = `${RAIZ}/funcionarios/a-repetida`
  await banco.gravar(repetida, { nome: 'Ana Lima', email: 'ana@casa.example' })
  // Ana's card names the duplicate before it is deleted; the second letter then goes to the
  // address that the deleted card had.
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { juntouFichas: ['a-repetida'] })
  await banco.apagar(repetida)
  await vi.waitFor(() => expect(aDeAntes()).toHaveLength(2))
})

test('quem voltou com outra ficha cria a senha da de agora', async () => {
  const antiga = { nome: 'Ana Lima', cpf: CPF, email: 'ana@casa.example', status: 'Desligado', empresaId: 'norte' }
  await banco.gravar(`${RAIZ}/funcionarios/a-antiga`, antiga)
  // beforeEach rewrites only Ana's card, so an extra one with the same CPF would stay and affect
  // later cases.
  onTestFinished(async () => void (await banco.apagar(`${RAIZ}/funcionarios/a-antiga`)))
  await entrada({ acao: 'pedirCodigo', org, cpf: CPF })
  await entrada({ acao: 'senhaPeloCodigo', org, cpf: CPF, codigo: await codigoDaCarta(0), senha: SENHA })
  expect((await entrar(SENHA)).conta.uid).toBe((await acesso())?.uid)
})

/**
 * The given fields come last and override the defaults. The cleanup is registered here, so this
 * has to be called from inside a running test.
 */
const outraFicha = async (id: string, dados: object) => {
  const caminho = `${RAIZ}/funcionarios/${id}`
  await banco.gravar(caminho, { nome: 'Ana Lima', cpf: CPF, email: 'rh@casa.example', empresaId: 'sul', ...dados })
  onTestFinished(async () => void (await banco.apagar(caminho)))
}

test.each([
  ['trabalham aqui', 'Ativo'],
  ['saíram', 'Desligado'],
])('de duas fichas do mesmo CPF que %s, o código vai para a de quem já entra no portal', async (_, status) => {
  // Both cards get the same status, so it cannot settle the choice. What sets Ana's apart is the
  // access created from it, and the code must go to her e-mail and not to the other card's.
  await banco.mesclar(`${RAIZ}/funcionarios/ana`, { status })
  await criarPeloLink(await convidar())
  await outraFicha('a-do-outro-rh', { status })
  await entrada({ acao: 'pedirCodigo', org, cpf: CPF })
  await codigoDaCarta(0)
  expect(smtp.cartas.find(({ texto }) => /^\d{6}$/m.test(texto))?.para).toEqual(['ana@casa.example'])
})

test('pela ficha de quem saiu, o RH de uma empresa não tira do portal quem trabalha noutra', async () => {
  await criarPeloLink(await convidar())
  await outraFicha('a-antiga', { status: 'Ativo' })
  const pelaAntiga = () => acao({ acao: 'convidar', funcionarioId: 'a-antiga' })
  // This link is issued while the old card is still active. Once that card is marked as dismissed,
  // both a new invitation and the link already issued are refused, and Ana's password keeps
  // working.
  const { token } = await pelaAntiga()
  await banco.mesclar(`${RAIZ}/funcionarios/a-antiga`, { status: 'Desligado' })
  await expect(pelaAntiga()).rejects.toThrow('trabalha aqui com outra ficha')
  await expect(criarPeloLink(token!, { senha: 'Senha do RH 1' })).rejects.toThrow('trabalha aqui com outra ficha')
  expect((await entrar(SENHA)).conta.uid).toBe((await acesso())?.uid)
  // With neither card active, there is no current job to protect and the invitation goes through
  // again.
  await banco.mesclar(`${RAIZ}/funcionarios/ana`, { status: 'Desligado' })
  expect(await pelaAntiga()).toHaveProperty('token')
})

test('só quem cuida da empresa da pessoa lhe dá acesso, e só a quem pode tê-lo', async () => {
  // Ana's card belongs to norte, so an HR user limited to sul is denied.
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['sul'] } })
  await expect(convidar()).rejects.toMatchObject({ code: 'permission-denied' })
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: [] } })
  // The changes pile up on the same card, so the third entry clears vinculo to leave the
  // three-digit CPF as the reason for refusal.
  for (const ficha of [{ vinculo: 'PJ / Terceirizado' }, { vinculo: 'Freelancer' }, { vinculo: '', cpf: '123' }]) {
    await banco.mesclar(`${RAIZ}/funcionarios/ana`, ficha)
    await expect(convidar()).rejects.toThrow('não pode ter acesso ao portal')
  }
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { acoes: { editar: false } } })
  await expect(convidar()).rejects.toMatchObject({ code: 'permission-denied' })
  // Restored because beforeEach does not touch the HR user's profile.
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { acoes: { editar: true } } })
  const cliente = await abrirPagina(servidor, 'Cliente')
  const deFora = noServidor<typeof import('../acessos/servidor/portalAcao.funcao')>('portalAcao', {
    nuvem: cliente.nuvem,
  })
  await expect(deFora({ acao: 'revogar', funcionarioId: 'ana' })).rejects.toMatchObject({ code: 'permission-denied' })
  await cliente.fechar()
})

test('o CPF dá um endereço por empresa, escrito como for', async () => {
  // The code is trimmed and lowercased before hashing, and the CPF is reduced to digits, so both
  // spellings give one address. Ten digits or an empty company give null.
  const endereco = await enderecoDeEntradaDoPortal(' Alfa ', CPF)
  expect(endereco).toMatch(/^p[0-9a-f]{24}@alfa\.portal\.invalid$/)
  expect(await enderecoDeEntradaDoPortal('alfa', '52998224725')).toBe(endereco)
  expect(await enderecoDeEntradaDoPortal('beta', CPF)).not.toBe(endereco)
  expect(await enderecoDeEntradaDoPortal('alfa', '5299822472')).toBeNull()
  expect(await enderecoDeEntradaDoPortal('', CPF)).toBeNull()
})

// The third password has 2 + 127 = 129 characters, one over the limit. Of the accented ones, the
// first passes thanks to its plain a, while the other has no letter from A to Z. null is treated
// as empty text, hence too short.
test.each([
  ['abcdefgh', 'Use letras e números na senha.'],
  ['abc123', 'A senha precisa ter ao menos 8 caracteres.'],
  [`a1${'x'.repeat(127)}`, 'Senha longa demais.'],
  ['éçãa1234', ''],
  ['éçãõ1234', 'Use letras e números na senha.'],
  [null, 'A senha precisa ter ao menos 8 caracteres.'],
])('a senha nova %j', (senha, problema) => expect(problemaDaSenhaDoPortal(senha)).toBe(problema))

// Only the fields named in each row are compared. In /portal/empresa-x/acesso/abc the piece after
// acesso becomes the token, and a token sets the mode to link.
test.each([
  ['/portal', { org: '', valido: false, modo: 'entrar' }],
  ['/portal/EMPRESA-X', { org: 'empresa-x', valido: true, modo: 'entrar' }],
  ['/portal/empresa-x/cadastro', { org: 'empresa-x', modo: 'cadastro' }],
  ['/portal/empresa-x/acesso/abc', { modo: 'link', token: 'abc' }],
  ['/portal/x', { valido: false }],
  ['/portal/-empresa', { valido: false }],
])('%s', (caminho, lugar) => expect(lugarDaEntrada(caminho)).toMatchObject(lugar))
