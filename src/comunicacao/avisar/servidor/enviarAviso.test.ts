/*
 * These tests send notices through enviarAviso and its callers to a local SMTP server that can
 * accept, refuse, postpone or drop the connection, then compare the letters received with the
 * history stored in the database. They cover repetition by key, the choice between the area's
 * account, the main one and the server's, recipients, reply addresses and what each person may
 * see. Server and database are shared by the file, and some settings deliberately carry over from
 * one step to the next. Several tests use an ambiente of their own to keep accounts and users
 * apart.
 */
import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { rotaDaFuncao } from '@nuvem/comum/rotas'
import { Correio } from '@nuvem/servidor/correio/correio'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import { areasDeComunicacao, type IdDoAviso } from '@/data/salas/aviso'
import { temLimites } from '@/sessao/permissoes/alcance'
import { acesso } from '../../acesso'
import { LIMITE_DO_PROVEDOR } from '../classificarFalhaDeEmail'
import { type EmailEnviado, remetentePrincipal } from '../tipos'
import { cartaDoCodigo } from './cartaDoCodigo'
import { guardarLigacao, temComoEnviar } from './contasDoAmbiente'
import { enviarAviso, enviarAvisoOuRecusar } from './enviarAviso'
import { enviarPorTipo } from './enviarPorTipo'
import type { TipoDeEmail } from './tipoDeEmail'

const smtp = await abrirSmtpDeTeste()
const variaveis = { ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' }
const meios = await abrirServidorDosTestes({ variaveis })
afterAll(smtp.fechar)
// Letters, mode and room per account start afresh in each test. Passwords and postponed addresses
// do not: they stay as the last test left them.
beforeEach(() => void Object.assign(smtp, { cartas: [], modo: 'aceita', cabem: {} }))

const RAIZ = 'orgs/alfa'
const CARTA = { assunto: 'Convite', texto: 'Abra o link.' }
const CONVITE = {
  ambiente: 'alfa',
  aviso: 'sistema.convite-do-contador' as const,
  carta: CARTA,
  para: 'ana@cliente.example',
}
const RELOGIO = { ambiente: 'alfa', aviso: 'operacoes.relogio-parado' as const, carta: CARTA }

/**
 * The same services, but with no mail account configured on the server.
 */
const semConta = { ...meios, correio: new Correio(meios.saida, { variaveis: {} }, () => {}) }
/**
 * The server's account points to port 1, where no mail server is expected to answer, so connecting
 * fails.
 */
const semResposta = {
  ...meios,
  correio: new Correio(meios.saida, { variaveis: { ...variaveis, SMTP_URL: 'smtp://127.0.0.1:1' } }, () => {}),
}

/**
 * A notice sent with a key and no motivo is found here by its key.
 */
const historico = (motivo: string) =>
  meios.banco.buscar<EmailEnviado>(`${RAIZ}/emails_enviados`, { filtros: [['motivo', '==', motivo]] })

/**
 * Goes over HTTP with a real session, so that role and limits are checked as for any client. The
 * text comes back raw because refusals are read as well as successes.
 */
async function chamar(nome: string, data: object, papel: 'Admin' | 'Financeiro' = 'Admin') {
  const { token } = await meios.entrar(papel)
  const resposta = await fetch(meios.endereco + rotaDaFuncao(nome), {
    method: 'POST',
    headers: { authorization: `Bearer ${token}` },
    body: JSON.stringify({ data }),
  })
  return { status: resposta.status, texto: await resposta.text() }
}

test('pedida de novo, mesmo em dois servidores de uma vez, sai uma carta só; outro ambiente manda a sua', async () => {
  const pedido = { ...CONVITE, chave: 'convite/1' }
  // The copy is a second object over the same database, so the two calls compete for the key as
  // two servers would.
  await Promise.all([meios, { ...meios }].map(c => enviarAviso(c, pedido)))
  // A repeat answers ok although nothing new is sent: the caller cannot tell it from the first
  // time.
  expect(await enviarAviso(meios, pedido)).toEqual({ ok: true })
  expect(smtp.cartas).toHaveLength(1)
  // The same key in another ambiente is another letter.
  await enviarAviso(meios, { ...pedido, ambiente: 'beta' })
  expect(smtp.cartas).toHaveLength(2)
  const [registro, ...outros] = await historico('convite/1')
  expect(outros).toEqual([])
  expect(registro).toMatchObject({ ok: true, area: 'sistema', assunto: 'Convite', para: 'ana@cliente.example' })
  // The history keeps subject and recipient, but not the body.
  expect(JSON.stringify(registro)).not.toContain(CARTA.texto)
})

test('quem só alcança uma empresa não vê no histórico a quem as outras escreveram', async () => {
  await meios.banco.gravar(`${RAIZ}/faturas/f1`, { empresaId: 'e1', clienteId: 'c1' })
  await meios.banco.gravar(`${RAIZ}/faturas/f2`, { empresaId: 'e2', clienteId: 'c1' })
  const deQuem = {
    e1: { colecao: 'faturas', id: 'f1' },
    e2: { colecao: 'faturas', id: 'f2' },
    ninguem: undefined,
  } as const
  // The key doubles as the motivo, so each record can later be recognised as e1, e2 or ninguem.
  for (const [chave, origem] of Object.entries(deQuem)) await enviarAviso(meios, { ...CONVITE, chave, origem })
  const vistas = async (permissoes: object) => {
    const filtros = acesso.emails_enviados!.linhas!({ papeis: ['Admin'], role: 'Admin', permissoes } as never, false)
    const cartas = await meios.banco.buscar<EmailEnviado>(`${RAIZ}/emails_enviados`, { filtros })
    // The collection also holds letters from other tests; only the three sent here count.
    return cartas.map(({ motivo }) => motivo).filter(motivo => motivo in deQuem)
  }
  expect(await vistas({ empresasPermitidas: ['e1'] })).toEqual(['e1'])
  // A limit by posto on top does not hide the invoice of the permitted company.
  expect(await vistas({ empresasPermitidas: ['e1'], postosPermitidos: ['p'] })).toEqual(['e1'])
  // The letter with no origem appears only to someone without limits: nothing ties it to a
  // company.
  expect((await vistas({})).toSorted()).toEqual(['e1', 'e2', 'ninguem'])
})

// Each row gives the expected motivo, the services used for the first attempt and its request. The
// motivo also serves as the key, so rows do not disturb each other.
test.each([
  ['não configurado', semConta, CONVITE],
  ['sem-email', meios, { ...CONVITE, para: ['joao@alfa.acesso.interno', ' '] }],
  ['o servidor de e-mail não respondeu', semResposta, CONVITE],
  ['o servidor de e-mail recusou a mensagem', meios, CONVITE],
  ['o servidor de e-mail pediu para tentar mais tarde', meios, { ...CONVITE, para: 'adiada@cliente.example' }],
])('a carta que não saiu (%s) sai na vez seguinte', async (motivo, primeira, pedido) => {
  // Refusal mode matters only to the rows that reach this server; the postponed address gets its
  // own answer even while the mode is refusal.
  Object.assign(smtp, { modo: 'recusa', adiados: ['adiada@cliente.example'] })
  expect(await enviarAviso(primeira, { ...pedido, chave: motivo })).toEqual({ ok: false, motivo })
  smtp.modo = 'aceita'
  // The second attempt keeps the key but uses working services and a good address. The failure
  // must not have used the key up.
  expect(await enviarAviso(meios, { ...CONVITE, chave: motivo })).toEqual({ ok: true })
  expect(smtp.cartas).toHaveLength(1)
  // One record, now ok: success takes the place of the failure instead of adding a line.
  expect(await historico(motivo)).toMatchObject([{ ok: true }])
})

test('se a ligação cai depois de a carta ir inteira, ela não se repete nem se dá por enviada', async () => {
  const incerta = { ok: false, motivo: 'o servidor de e-mail não confirmou o envio' }
  // In this mode the server takes the whole letter and drops the connection before confirming, so
  // one letter is counted although the sender saw a failure.
  smtp.modo = 'cai'
  expect(await enviarAviso(meios, { ...CONVITE, chave: 'cobrança' })).toEqual(incerta)
  smtp.modo = 'aceita'
  // The server would accept now, but the key remembers the doubt: the answer is the same and the
  // count stays at one.
  expect(await enviarAviso(meios, { ...CONVITE, chave: 'cobrança' })).toEqual(incerta)
  expect(smtp.cartas).toHaveLength(1)
})

test('um código que chega por e-mail abre uma sessão, e não fica no histórico', async () => {
  const destino = { ambiente: 'alfa', finalidade: 'relatorio', alvo: 'visita-1' }
  const codigo = await meios.codigos.criar(destino, CONVITE.para, '10.0.0.1')
  const carta = cartaDoCodigo(codigo, { empresa: 'Alfa', paraQue: 'abrir o relatório' })
  await enviarAviso(meios, { ...CONVITE, carta, motivo: 'codigo' })
  // The code is read from the letter, as the recipient would do: six digits alone on a line.
  const recebido = /^\d{6}$/m.exec(smtp.cartas[0]!.texto)![0]
  const sessao = await meios.codigos.conferir(destino, CONVITE.para, recebido, 60, '10.0.0.1')
  expect(await meios.codigos.sessao(destino, sessao)).toBe(CONVITE.para)
  // The motivo was given explicitly, so the record can be found without the code being part of it.
  expect(JSON.stringify(await historico('codigo'))).not.toContain(codigo)
})

test('o e-mail por tipo só chega a quem o tipo diz', async () => {
  const tipo: TipoDeEmail = {
    aviso: CONVITE.aviso,
    // Anyone may ask for this type, so the refusal below can come only from alcanca.
    quem: () => true,
    alcanca: async ({ para, referencia }) => referencia === 'evento-1' && para === 'bia@cliente.example',
    escrever: async ({ variaveis }) => ({ assunto: `Convite, ${variaveis.nome}`, texto: 'Venha.' }),
  }
  // The sender's orgId is all this path needs from the ator here, hence the cast.
  const contexto = { ...meios, ator: { orgId: 'alfa' } } as unknown as Contexto
  const mandar = (para: string, nome = 'conviteEvento') =>
    enviarPorTipo(
      { conviteEvento: async () => tipo },
      { tipo: nome, para, referencia: 'evento-1', variaveis: { nome: 'Bia' } },
      contexto,
    )
  await mandar('bia@cliente.example')
  await expect(mandar('estranho@fora.example')).rejects.toThrow('não é de quem')
  // "constructor" exists on every plain object by inheritance, so looking the type up by name
  // alone would find something. It must be refused like an unknown type.
  await expect(mandar('bia@cliente.example', 'constructor')).rejects.toThrow('não manda')
  expect(smtp.cartas).toMatchObject([{ assunto: 'Convite, Bia' }])
  // The motivo joins type and reference. The refused request to the stranger left no record under
  // it.
  expect(await historico('conviteEvento:evento-1')).toHaveLength(1)
})

test('o aviso sai pelo remetente da área; quando a senha dele deixa de valer, pela conta principal, e a central sabe', async () => {
  // The fake server accepts these pairs of user and password; removing one later is how a password
  // stops being valid.
  smtp.senhas = { 'geral@alfa.example': 'abcd', 'op@alfa.example': 'minha senha' }
  const conta = { porta: smtp.porta, responderPara: '' }
  const principal = { ...conta, host: '127.0.0.1', usuario: 'geral@alfa.example', senha: 'abcd', remetenteNome: 'Alfa' }
  const daArea = { ...conta, acao: 'conectar', servidor: '127.0.0.1', usuario: 'op@alfa.example', nome: 'Operações' }
  expect((await chamar('emailConectar', principal, 'Financeiro')).status).toBe(403)
  // Por onde passam as cartas de todas as empresas, quem só cuida de uma não mexe.
  const eu = `${RAIZ}/usuarios/${meios.uids.Admin}`
  await meios.banco.atualizar(eu, { permissoes: { empresasPermitidas: ['e1'] } })
  const pagina = await abrirPagina(meios)
  const listas = documentoPorCaminho(pagina.banco, `${RAIZ}/config_privada/comunicacao`)
  await expect(gravarDocumento(listas, { avisos: {} })).rejects.toMatchObject({ code: 'permission-denied' })
  // Both bodies are complete, so the 403 comes from the limit to one company and not from a
  // missing field.
  for (const [nome, conta] of Object.entries({ emailConectar: principal, comunicacaoRemetente: daArea }))
    expect((await chamar(nome, { ...conta, email: 'op@alfa.example', senha: 'abcd' })).status).toBe(403)
  await pagina.fechar()
  await meios.banco.atualizar(eu, { permissoes: {} })
  // The login is tried while connecting, so a wrong password is reported at once instead of on the
  // first letter.
  expect((await chamar('emailConectar', { ...principal, senha: 'outra' })).texto).toContain('não aceitou o usuário')
  expect((await chamar('emailConectar', principal)).status).toBe(200)
  const email = 'op@alfa.example'
  const { texto } = await chamar('comunicacaoRemetente', { ...daArea, email, senha: 'minha senha' })
  const { id } = JSON.parse(texto).data
  // From here the notices of operacoes leave by the account just connected.
  await meios.banco.mesclar(`${RAIZ}/config/comunicacao`, { areas: { operacoes: id } })
  await meios.banco.gravar(`${RAIZ}/config_privada/comunicacao`, {
    avisos: { [RELOGIO.aviso]: { papeis: ['RH'], emails: ['plantao@alfa.example'] } },
  })
  const para = ['plantao@alfa.example', meios.emailDe('RH')]

  // The central has a list for this notice, so the legado address is ignored: the letter goes to
  // the written address and to whoever has the RH role.
  expect(await enviarAviso(meios, { ...RELOGIO, chave: 'relogio/1', legado: ['x@alfa.example'] })).toEqual({ ok: true })
  // The area's account can no longer log in, while the main one still can.
  smtp.senhas = { 'geral@alfa.example': 'abcd' }
  expect(await enviarAviso(meios, { ...RELOGIO, chave: 'relogio/2' })).toEqual({ ok: true })
  expect(smtp.cartas).toMatchObject([
    { usuario: email, de: email, para },
    { usuario: 'geral@alfa.example', de: 'geral@alfa.example', para },
  ])
  expect(await historico('relogio/1')).toMatchObject([{ ok: true, de: email }])
  // reserva marks that the letter left by the fallback account, and de shows which one.
  expect(await historico('relogio/2')).toMatchObject([{ ok: true, de: 'geral@alfa.example', reserva: true }])
  const guardado = await meios.banco.buscar(`${RAIZ}/config`)
  // The failed login is also written to the account's health, under its id, even though the letter
  // itself went out.
  expect(guardado).toContainEqual(
    expect.objectContaining({
      saude: expect.objectContaining({ [id]: expect.objectContaining({ situacao: 'erro' }) }),
    }),
  )
  // The connection data the browser can read must not contain the password.
  expect(JSON.stringify(guardado)).not.toContain('minha senha')

  // Com a da área no limite do provedor, também; se a principal não manda nada, a carta ainda espera pela primeira.
  Object.assign(smtp, {
    cartas: [],
    adiados: [email],
    senhas: { 'geral@alfa.example': 'abcd', [email]: 'minha senha' },
  })
  expect(await enviarAviso(meios, { ...RELOGIO, chave: 'relogio/3' })).toEqual({ ok: true })
  expect(smtp.cartas).toMatchObject([{ de: 'geral@alfa.example' }])
  // Now the main account cannot log in, and the area's is still postponed: neither can send.
  smtp.senhas = { [email]: 'minha senha' }
  const adiada = { ok: false, motivo: 'o servidor de e-mail pediu para tentar mais tarde' }
  expect(await enviarAviso(meios, { ...RELOGIO, chave: 'relogio/4' })).toEqual(adiada)

  // O limite que o provedor diz como se fosse para sempre também passa; o endereço que não existe, não.
  smtp.adiados = []
  // No room for letters from the area's account, and the main one is still without a valid
  // password.
  smtp.cabem = { [email]: 0 }
  expect(await enviarAviso(meios, { ...RELOGIO, chave: 'relogio/6' })).toEqual({
    ok: false,
    motivo: LIMITE_DO_PROVEDOR,
  })
  smtp.senhas = { 'geral@alfa.example': 'abcd', [email]: 'minha senha' }
  // The same key as the failure above: reaching the limit leaves it open for another attempt.
  expect(await enviarAviso(meios, { ...RELOGIO, chave: 'relogio/6' })).toEqual({ ok: true })
  // Here the fault lies with the recipient, so changing accounts would not help and the first
  // refusal is the answer.
  const inexistente = { ...CONVITE, aviso: 'operacoes.relatorio-visita', para: 'inexistente@x.example' } as const
  expect(await enviarAviso(meios, inexistente)).toEqual({
    ok: false,
    motivo: 'o servidor de e-mail recusou a mensagem',
  })

  // Na dúvida, a outra conta não repete a carta.
  smtp.senhas = { 'geral@alfa.example': 'abcd', [email]: 'minha senha' }
  // The area's account drops after taking the letter. One letter in total shows that the main
  // account was not tried afterwards.
  Object.assign(smtp, { cartas: [], cabem: {}, modo: 'cai' })
  expect(await enviarAviso(meios, { ...RELOGIO, chave: 'relogio/5' })).toMatchObject({ ok: false })
  expect(smtp.cartas).toHaveLength(1)
})

test('pela conta do servidor, a resposta chega à empresa de que a carta fala; a um código, e ao que é da plataforma, não', async () => {
  const raiz = 'orgs/resposta'
  const mandar = async (resto: Partial<Parameters<typeof enviarAviso>[1]>) => {
    const pedido = { ambiente: 'resposta', aviso: 'eventos.fatura', carta: CARTA, para: CONVITE.para } as const
    expect(await enviarAviso(meios, { ...pedido, ...resto })).toEqual({ ok: true })
    return smtp.cartas.at(-1)!.responderPara
  }
  // With no company registered there is nobody to reply to, and the field stays empty.
  expect(await mandar({})).toBe('')
  // One case each: inactive but with a good address, active without one, an address mixed with a
  // phone number, and a plain one.
  const empresas = {
    antiga: { emailContato: 'antiga@casa.example', ativo: false },
    nova: { emailContato: 'a combinar' },
    oeste: { emailContato: 'Cobranca@oeste.example / (21) 3333-0101' },
    sul: { emailContato: 'sul@casa.example' },
  }
  for (const [id, ficha] of Object.entries(empresas)) await meios.banco.gravar(`${raiz}/empresas/${id}`, ficha)
  await meios.banco.gravar(`${raiz}/assinaturas/termo`, { empresas: ['sul'] })
  const origem = { colecao: 'assinaturas', id: 'termo' } as const
  const responderPara = 'Ana@casa.example / ramal 3'
  // With no hint, antiga is passed over as inactive and nova for lack of an address. Oeste's text
  // is reduced to the address, in lower case.
  expect(await mandar({})).toBe('cobranca@oeste.example')
  // The company named has no usable address, so the choice falls back to the one made without a
  // hint.
  expect(await mandar({ empresaId: 'nova' })).toBe('cobranca@oeste.example')
  // The company named outright wins over the one in origem, and being inactive does not rule it
  // out.
  expect(await mandar({ empresaId: 'antiga', origem })).toBe('antiga@casa.example')
  expect(await mandar({ origem })).toBe('sul@casa.example')
  // Um posto não é de nenhuma empresa: responde-se à que hoje atende o cliente dele.
  await meios.banco.gravar(`${raiz}/postos/portaria`, { clienteId: 'clube' })
  // Both companies have a contract with this client, but only sul's is in force, so the reply goes
  // there.
  for (const [empresaId, status] of Object.entries({ oeste: 'Encerrado', sul: 'Ativo' }))
    await meios.banco.gravar(`${raiz}/contratos/${empresaId}`, { clienteId: 'clube', empresaId, status })
  expect(await mandar({ origem: { colecao: 'postos', id: 'portaria' } })).toBe('sul@casa.example')
  // A reply address written in the letter wins over the companies, and is cleaned in the same way.
  expect(await mandar({ origem, carta: { ...CARTA, responderPara } })).toBe('ana@casa.example')
  for (const aviso of ['assinaturas.codigo', CONVITE.aviso, 'plataforma.lembrete-da-implantacao'] as const)
    expect([aviso, await mandar({ aviso, origem })]).toEqual([aviso, ''])
})

test('um servidor de e-mail que responde sem parar não prende os outros', { timeout: 10_000 }, async () => {
  // A single reply line of about 900,000 characters (5 times 180,000), far more than a mail server
  // normally sends.
  const tagarela = createServer(ligacao => ligacao.end(`554 ${'auth '.repeat(180_000)}\r\n`))
  onTestFinished(() => void tagarela.close())
  await once(tagarela.listen(0, '127.0.0.1'), 'listening')
  const { port: porta } = tagarela.address() as AddressInfo
  const conta = { acao: 'conectar', servidor: '127.0.0.1', porta, email: 'caixa@alfa.example', senha: 'abcd' }
  // The reply text must not be passed on whole to whoever asked for the connection.
  expect((await chamar('comunicacaoRemetente', conta)).texto.length).toBeLessThan(1_000)
})

test('o teste de uma conta chega ao e-mail de quem o pede, que nunca o confirmou; quem entra só com um usuário lê-o nela', async () => {
  const caixa = 'caixa@alfa.example'
  smtp.senhas[caixa] = 'abcd'
  const conta = { acao: 'conectar', servidor: '127.0.0.1', porta: smtp.porta, email: caixa, senha: 'abcd' }
  const { id } = JSON.parse((await chamar('comunicacaoRemetente', conta)).texto).data
  const eu = `${RAIZ}/usuarios/${meios.uids.Admin}` as const
  // Each pair is the address in the profile and where the test letter should arrive. The last two
  // are sign-in names rather than mailboxes, so the tested account writes to itself.
  for (const [email, para] of [
    [meios.emailDe('Admin'), meios.emailDe('Admin')],
    ['ana@alfa.acesso.interno', caixa],
    ['admin@alfa.local', caixa],
  ]) {
    await meios.banco.atualizar(eu, { email })
    expect(JSON.parse((await chamar('comunicacaoRemetente', { acao: 'testar', id })).texto)).toMatchObject({
      data: { para },
    })
    // usuario shows that the letter left by the account under test, not by the server's.
    expect(smtp.cartas.at(-1)).toMatchObject({ usuario: caixa, para: [para] })
  }
  await meios.banco.atualizar(eu, { email: meios.emailDe('Admin') })
})

test.each([
  'sistema.convite-do-contador',
  'assinaturas.codigo',
  'pessoas.codigo-do-portal',
  'operacoes.codigo-do-relatorio',
  'plataforma.codigo-da-implantacao',
  'usuarios.email-de-acesso-mudou',
  'usuarios.senha-redefinida',
  'pessoas.senha-do-portal',
  'pessoas.email-do-portal-mudou',
] as const)(
  '%s é só de quem o recebe: não passa pela caixa da empresa, nem quando a conta do servidor falha',
  async aviso => {
    const [ambiente, config] = ['delta', 'orgs/delta/config']
    const conta = { host: '127.0.0.1', porta: smtp.porta, senha: 'abcd' }
    const [geral, op] = ['geral@delta.example', 'op@delta.example']
    // Added to the passwords already there, so accounts from earlier tests keep working.
    Object.assign(smtp.senhas, { [geral]: 'abcd', [op]: 'abcd' })
    const lote = meios.banco.lote()
    await guardarLigacao(meios, ambiente, remetentePrincipal, { ...conta, usuario: geral }, lote)
    await guardarLigacao(meios, ambiente, 'op', { ...conta, usuario: op }, lote)
    await meios.banco.escrever(lote.gravar(`${config}/email`, { host: conta.host, email: geral }))
    const remetentes = [{ id: 'op', email: op }]
    // Points every area to op, so that a notice leaving by another sender can only do so because
    // of its own rule.
    const areas = Object.fromEntries(areasDeComunicacao.map(({ id }) => [id, 'op']))
    // splice empties the list while reading it, so each call sees just its own letter; with none,
    // the sender is undefined.
    const mandar = (pelo = meios, qual: IdDoAviso = aviso) =>
      enviarAviso(pelo, { ...CONVITE, ambiente, aviso: qual }).then(({ ok }) => [ok, smtp.cartas.splice(0)[0]?.de])

    // No choice, the area's account and the main one: none of the three may move these notices
    // away from the server's sender.
    for (const escolhido of ['', 'op', remetentePrincipal]) {
      const avisos = { [aviso]: { remetenteId: escolhido } }
      await meios.banco.gravar(`${config}/comunicacao`, { remetentes, areas, avisos })
      expect(await mandar()).toEqual([true, smtp.variaveis.EMAIL_REMETENTE])
      // The server's account fails and the company's accounts are working, yet the letter does not
      // go out by them.
      expect(await mandar(semResposta)).toEqual([false, undefined])
    }
    // Quem só tem a conta da empresa continua a usá-la; e o que não prova nada sai como sempre.
    expect(await mandar(semConta)).toEqual([true, geral])
    expect(await mandar(meios, 'sistema.teste-de-conexao')).toEqual([true, op])
  },
)

test('o endereço escrito à mão de quem já foi bloqueado não recebe; sem outro, recebem os administradores que o podem ver', async () => {
  const ambiente = 'gama'
  // One blocked user, one Admin with no limits, one limited to sul and one blocked Admin. Of the
  // Admins, only dono is both active and allowed by podeVer.
  const usuario = (nome: string, resto: object) =>
    meios.banco.gravar(`orgs/gama/usuarios/${nome}`, { nome, email: `${nome}@gama.example`, ativo: true, ...resto })
  await usuario('eva', { role: 'Financeiro', ativo: false })
  await usuario('dono', { role: 'Admin' })
  await usuario('do-sul', { role: 'Admin', permissoes: { empresasPermitidas: ['sul'] } })
  await usuario('antigo', { role: 'Admin', ativo: false })
  const [eva, contador] = ['Eva@gama.example', 'contador@fora.example']
  const recebem = async (pedido: Partial<Parameters<typeof enviarAviso>[1]>) => {
    smtp.cartas = []
    await enviarAviso(meios, {
      ambiente,
      aviso: RELOGIO.aviso,
      carta: CARTA,
      podeVer: quem => !temLimites(quem),
      ...pedido,
    })
    return smtp.cartas.flatMap(({ para }) => para)
  }
  // Eva's address is written with a capital and still matches her blocked account; the outside
  // address belongs to no user and stays.
  expect(await recebem({ legado: [eva, contador] })).toEqual([contador])
  expect(await recebem({ legado: [eva] })).toEqual(['dono@gama.example'])
  // An empty list stays empty: the Admins step in when a written address was removed, not when
  // there was none.
  expect(await recebem({ legado: [] })).toEqual([])
  const naCentral = { avisos: { [RELOGIO.aviso]: { papeis: [], emails: [eva] } } }
  await meios.banco.gravar('orgs/gama/config_privada/comunicacao', naCentral)
  // The central's list takes the place of the legado one even though its single address is
  // blocked, so contador receives nothing.
  expect(await recebem({ legado: [contador] })).toEqual(['dono@gama.example'])
  // Outra conta com o mesmo endereço ainda entra.
  await usuario('eva-de-novo', { role: 'RH', email: 'eva@gama.example' })
  // One active account with the address is enough, whatever happened to the other.
  expect(await recebem({})).toEqual(['eva@gama.example'])
})

/** A área dos convites escreve por "op"; a principal é a reserva. */
async function comReserva(ambiente: string) {
  const [host, geral, op] = ['127.0.0.1', `geral@${ambiente}.example`, `op@${ambiente}.example`]
  Object.assign(smtp.senhas, { [geral]: 'abcd', [op]: 'abcd' })
  const conta = { host, porta: smtp.porta, senha: 'abcd' }
  // Returned to the caller as well, so that a test can reconnect an account later with another
  // port.
  const ligar = async (id: string, usuario: string, porta = smtp.porta) => {
    const lote = meios.banco.lote()
    await guardarLigacao(meios, ambiente, id, { ...conta, usuario, porta }, lote)
    await meios.banco.escrever(lote)
  }
  await ligar(remetentePrincipal, geral)
  await ligar('op', op)
  await meios.banco.gravar(`orgs/${ambiente}/config/email`, { host, email: geral })
  const remetentes = [{ id: 'op', email: op }]
  await meios.banco.gravar(`orgs/${ambiente}/config/comunicacao`, { remetentes, areas: { eventos: 'op' } })
  return { geral, op, ligar }
}

test('o endereço errado diz-se errado, ainda que a conta de reserva já não mande nada', async () => {
  const { geral, op, ligar } = await comReserva('lambda')
  const pedido = { ...CONVITE, ambiente: 'lambda', aviso: 'eventos.convite', para: 'inexistente@x.example' } as const
  const mandar = async (motivo: string) => {
    expect(await enviarAviso(meios, { ...pedido, motivo })).toEqual({
      ok: false,
      motivo: 'o servidor de e-mail recusou a mensagem',
    })
    const filtros = [['motivo', '==', motivo]] as [string, '==', string][]
    return meios.banco.buscar<EmailEnviado>('orgs/lambda/emails_enviados', { filtros })
  }
  // Breaks the reserve's login. The area's account works, and it is the one that finds out the
  // address does not exist.
  smtp.senhas[geral] = 'outra'
  expect(await mandar('senha vencida')).toMatchObject([{ de: op, erro: expect.stringContaining('Não existe') }])
  // The reserve now points to a port with no server, so it fails by connection instead of by
  // password.
  await ligar(remetentePrincipal, geral, 1)
  // The record still names op and its error: the reserve's own trouble must not cover the real
  // reason.
  expect(await mandar('servidor que acabou')).toMatchObject([{ de: op, erro: expect.stringContaining('Não existe') }])
})

test('com a da área no limite, a carta que a principal talvez tenha entregado não se repete', async () => {
  const { op } = await comReserva('mi')
  // The area's account has no room, so the letter passes to the main one, which drops after taking
  // it.
  Object.assign(smtp, { cabem: { [op]: 0 }, modo: 'cai' })
  const pedido = { ...CONVITE, ambiente: 'mi', aviso: 'eventos.convite', chave: 'talvez' } as const
  const incerta = { ok: false, motivo: 'o servidor de e-mail não confirmou o envio' }
  expect(await enviarAviso(meios, pedido)).toEqual(incerta)
  Object.assign(smtp, { cabem: {}, modo: 'aceita' })
  // The area's account has room again, but the key is the same and the doubt still holds: no
  // second letter.
  expect(await enviarAviso(meios, pedido)).toEqual(incerta)
  expect(smtp.cartas).toHaveLength(1)
})

test('de uma carta a vários setores, o histórico só diz os que a receberam', async () => {
  const [certo, errado] = ['contas@cliente.example', 'inexistente@cliente.example']
  const paraPorSetor = [
    { setor: 'financeiro', emails: [certo, errado] },
    { setor: 'operacoes', emails: [errado] },
  ]
  const pedido = { ...CONVITE, chave: 'setores', para: [certo, errado], paraPorSetor }
  // One accepted address is enough for ok; the refused one is returned so that the caller can say
  // so.
  expect(await enviarAviso(meios, pedido)).toEqual({ ok: true, recusados: [errado] })
  // The financeiro sector keeps only the good address, and operacoes, left with none, disappears
  // from the record.
  expect(await historico('setores')).toMatchObject([
    { para: certo, paraPorSetor: [{ setor: 'financeiro', emails: [certo] }] },
  ])
})

test('com o envio desligado só sai o que a janela promete, e o histórico diz que foi por isso', async () => {
  await meios.banco.mesclar(`${RAIZ}/config/email`, { envioDesligado: true })
  const prometidos = (['codigo', 'link', 'lembrete', 'copia'] as const).map(qual => `assinaturas.${qual}` as const)
  // Six notices that still go out with sending switched off; the invitation below is the one held
  // back.
  for (const aviso of [...prometidos, 'eventos.fatura', 'sistema.teste-de-conexao'] as const)
    expect([aviso, await enviarAviso(meios, { ...CONVITE, aviso })]).toEqual([aviso, { ok: true }])
  expect(await enviarAviso(meios, { ...CONVITE, chave: 'parado' })).toMatchObject({ ok: false, bloqueado: true })
  expect(await historico('parado')).toMatchObject([{ ok: false, bloqueado: true }])
  await meios.banco.mesclar(`${RAIZ}/config/email`, { envioDesligado: false })
  smtp.senhas = { 'geral@alfa.example': 'abcd' }
  // Being held back does not use the key up: once sending is on again, the same request goes out.
  expect(await enviarAviso(meios, { ...CONVITE, chave: 'parado' })).toEqual({ ok: true })
  // Again a single record, with the blocked one replaced by the success.
  expect(await historico('parado')).toMatchObject([{ ok: true }])
})

test('basta o remetente de uma área para haver por onde enviar', async () => {
  const remetentes = [{ id: 'cobranca', email: 'cobranca@beta.example' }]
  // No server account and nothing configured in beta yet, so there is no way out for a letter.
  expect(await temComoEnviar(semConta, 'beta')).toBe(false)
  await expect(enviarAvisoOuRecusar(semConta, { ...CONVITE, ambiente: 'beta' })).rejects.toThrow('→ Remetentes')
  // Only the list of senders is written, with no password or connection: the answer below depends
  // on the list alone.
  await meios.banco.gravar('orgs/beta/config/comunicacao', { remetentes })
  expect(await temComoEnviar(semConta, 'beta')).toBe(true)
})
