/*
 * Exercises the daily e-mail limits from end to end, sending through a test SMTP server and
 * reading the counters back from the database. Each test writes under environment names of its
 * own, because the counters last for the whole day and would otherwise add up across tests. The
 * SMTP server is shared, so its letters, mode and passwords are reset before each test. Limits
 * that end with the day are checked by moving the clock one day ahead.
 */
import { Correio } from '@nuvem/servidor/correio/correio'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AlertaDaPlataforma } from '@/plataforma/situacao/alertas'
import { tituloDoAlerta } from '@/plataforma/situacao/alertas'
import { linhaDoEmail } from '../historico/linhasDoHistorico'
import { ALERTA_DO_LIMITE, type EmailEnviado } from '../tipos'
import { caminhoDasCartasDoDia, contarQuemRecebeCodigo, reservarAvisoDeAcesso } from './cartasDoDia'
import { guardarLigacao } from './contasDoAmbiente'
import { enviarAviso, enviarAvisoOuRecusar, type PedidoDeAviso } from './enviarAviso'
import { nenhumaSaiAgora, podeIrMaisTarde } from './podeIrMaisTarde'

const smtp = await abrirSmtpDeTeste()
const variaveis = { ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' }
const meios = await abrirServidorDosTestes({ variaveis })
const { banco } = meios
afterAll(smtp.fechar)
beforeEach(() => void Object.assign(smtp, { cartas: [], modo: 'aceita', adiados: [], senhas: {} }))
// Some tests leave the clock a day ahead, and the next one must count from the real day.
afterEach(() => void vi.useRealTimers())

const UM_DIA = 86_400_000
/**
 * In lower case because it matches the motivo as enviarAviso returns it; the history shows the
 * same sentence with a capital.
 */
const LIMITE = /^a empresa já mandou hoje os e-mails que cabem na conta do sistema\. Mande amanhã, ou conecte/
/**
 * The same number gives the same addresses, so a slice taken past 480 shares none with
 * enderecos(480).
 */
const enderecos = (quantos: number) => Array.from({ length: quantos }, (_, i) => `p${i}@cliente.example`)

/**
 * What comes in resto wins: when it brings para, quantos no longer matters.
 */
const mandar = (ambiente: string, quantos: number, resto: Partial<PedidoDeAviso> = {}) =>
  enviarAviso(meios, {
    ambiente,
    aviso: 'eventos.convite',
    para: enderecos(quantos),
    carta: { assunto: 'Convite', texto: 'Venha.' },
    ...resto,
  })
const naConta = async (ambiente: string) =>
  (await banco.ler<{ cartas: number }>(caminhoDasCartasDoDia(ambiente)))?.cartas

/** Três pessoas ativas: cabem 530 cartas num dia. */
async function criarEmpresa(ambiente: string): Promise<void> {
  const raiz = `orgs/${ambiente}`
  await banco.gravar(raiz, { nome: 'Gama Serviços' })
  await banco.gravar(`${raiz}/config/layout`, { nomeExibicao: 'Receita Federal do Brasil' })
  // Someone on 'Férias' still counts as active and someone 'Desligado' does not; lia, saved below
  // without a status, counts, and the blocked eva does not. That makes 500 + 3 × 10 = 530.
  for (const [id, status] of Object.entries({ ana: 'Ativo', rui: 'Férias', saiu: 'Desligado' }))
    await banco.gravar(`${raiz}/funcionarios/${id}`, { nome: id, status })
  await banco.gravar(`${raiz}/prestadores/lia`, { nome: 'Lia' })
  await banco.gravar(`${raiz}/prestadores/eva`, { nome: 'Eva', status: 'Bloqueado' })
  await banco.gravar(`${raiz}/usuarios/dono`, { email: 'dono@gama.example', role: 'Admin', ativo: true })
}

test('pela conta do servidor uma empresa manda o que lhe cabe num dia, em seu nome, e não cala os códigos nem as outras', async () => {
  await criarEmpresa('gama')
  // Exactly 500 fits the base limit, so nobody's records have been counted yet.
  expect(await mandar('gama', 500)).toEqual({ ok: true })
  // Por vários servidores ao mesmo tempo, passam só as que cabem.
  const juntas = await Promise.all(Array.from({ length: 12 }, () => mandar('gama', 5)))
  // The first five of these would make 505, over 500, which forces the count of people and raises
  // the limit to 530. The 30 left hold six letters of five.
  expect(juntas.filter(({ ok }) => ok)).toHaveLength(6)
  // The sender's name is the organisation's own nome, not the nomeExibicao from its layout, where
  // a company could write the name of another.
  expect(smtp.cartas[0]).toMatchObject({ nomeDeQuemManda: 'Gama Serviços', de: smtp.variaveis.EMAIL_REMETENTE })

  // Os administradores ouvem-no uma vez.
  const aosDonos = smtp.cartas.filter(({ para }) => para[0] === 'dono@gama.example')
  expect(aosDonos).toMatchObject([{ texto: expect.stringMatching(/^A empresa já mandou hoje .*→ Remetentes\.\n?$/) }])
  smtp.cartas = []
  // The chave is what the history keeps in its motivo field, by which the record is searched
  // below.
  const segurada = await mandar('gama', 1, { chave: 'link/1' })
  expect(segurada).toEqual({ ok: false, motivo: expect.stringMatching(LIMITE) })
  expect(nenhumaSaiAgora(segurada.ok ? '' : segurada.motivo)).toBe(true)
  const deEcra = { ambiente: 'gama', aviso: 'eventos.convite', para: 'a@b.example', carta: { assunto: '', texto: '' } }
  // The same refusal reaches a screen as a thrown error, here ending with where to connect an
  // account.
  await expect(enviarAvisoOuRecusar(meios, deEcra as PedidoDeAviso)).rejects.toThrow(/→ Remetentes\.$/)
  // Neither refused letter reached the server, and the administrators were not told a second time.
  expect(smtp.cartas).toEqual([])
  const historico = await banco.buscar<EmailEnviado>('orgs/gama/emails_enviados', {
    filtros: [['motivo', '==', 'link/1']],
  })
  // The stored motivo is the key, but the line shown to people gives the reason for the failure.
  expect(historico.map(linhaDoEmail)).toMatchObject([{ motivo: expect.stringMatching(/^A empresa já mandou hoje/) }])

  // Uma ficha com trezentos endereços não manda um código a cada um.
  expect(await mandar('gama', 300, { aviso: 'assinaturas.codigo' })).toEqual({ ok: true })
  // With the day's letters used up, a portal password still goes out, and so does a letter from
  // another company.
  expect(await mandar('gama', 1, { aviso: 'pessoas.senha-do-portal' })).toEqual({ ok: true })
  expect(await mandar('beta', 1)).toEqual({ ok: true })
  // One letter per send: the code asked for 300 addresses went to only five of them.
  expect(smtp.cartas.map(({ para }) => para.length)).toEqual([5, 1, 1])

  const alerta = () => banco.ler<AlertaDaPlataforma>(`plataforma_alertas/correio-${ALERTA_DO_LIMITE.nome}`)
  expect(await alerta()).toMatchObject({ ambientes: ['gama'] })
  expect(tituloDoAlerta((await alerta())!)).toBe('Um cliente chegou ao limite de e-mails do dia')
  // Only Date is faked, so the timers that the network and the database may wait on keep running.
  // With another day in hoje(), the stored counter is ignored and counting restarts from zero.
  vi.useFakeTimers({ now: Date.now() + UM_DIA, toFake: ['Date'] })
  // The key refused yesterday is free to go: a refusal does not count as already sent.
  expect(await mandar('gama', 1, { chave: 'link/1' })).toEqual({ ok: true })
  // A letter that goes out again closes the alert.
  expect(await alerta()).toMatchObject({ resolvidoEm: expect.any(String) })
})

test('a empresa do dono do servidor, que nasce com um nome provisório, escreve com o que se lhe deu', async () => {
  // In the default environment alone nomeExibicao is expected to win, as its nome is still the
  // provisional one.
  const dela = meios.ajustes.ambientePadrao
  await banco.gravar(`orgs/${dela}`, { nome: 'Minha empresa' })
  await banco.gravar(`orgs/${dela}/config/layout`, { nomeExibicao: 'Brilho Bom' })
  await mandar(dela, 1)
  expect(smtp.cartas).toMatchObject([{ nomeDeQuemManda: 'Brilho Bom' }])
})

test('só conta o que saiu, e uma vez; a recusada pelo endereço também, e repetida não conta outra', async () => {
  const repetida = { chave: 'a' }
  await mandar('conta', 2, repetida)
  // The same key to the same addresses is not sent again, so the count stays at 2.
  await mandar('conta', 2, repetida)
  expect(await naConta('conta')).toBe(2)
  // Nothing answers at this port, so the two letters counted beforehand have to be given back.
  const fora = new Correio(meios.saida, { variaveis: { ...variaveis, SMTP_URL: 'smtp://127.0.0.1:1' } }, () => {})
  const pedido = { ambiente: 'conta', aviso: 'eventos.convite', carta: { assunto: 'a', texto: 'b' } } as const
  await enviarAviso({ ...meios, correio: fora }, { ...pedido, para: enderecos(2) })
  // An address the server puts off is not counted either; the total is still 2.
  smtp.adiados = ['p0@cliente.example']
  await mandar('conta', 1)
  expect(await naConta('conta')).toBe(2)
  // The first and third addresses are refused for good and count one each; the second repeats key
  // and address and adds nothing, so 2 becomes 4.
  for (const para of ['inexistente1@x.example', 'inexistente1@x.example', 'inexistente2@x.example'])
    await enviarAviso(meios, { ...pedido, para, chave: 'escolta' })
  expect(await naConta('conta')).toBe(4)
})

test('o que sai pela conta da empresa não conta; quando a do servidor já não a pode substituir, só espera o que por ela sairia', async () => {
  const [email, senha] = ['op@zeta.example', 'abcd']
  smtp.senhas = { [email]: senha }
  const lote = banco.lote()
  await guardarLigacao(meios, 'zeta', 'op', { host: '127.0.0.1', porta: smtp.porta, usuario: email, senha }, lote)
  await banco.escrever(lote)
  // Sent before the area is tied to the company's own account, so these 500 fill the limit of the
  // server's account.
  await mandar('zeta', 500)
  await banco.gravar('orgs/zeta/config/comunicacao', { remetentes: [{ id: 'op', email }], areas: { eventos: 'op' } })
  expect(await mandar('zeta', 3)).toEqual({ ok: true })
  const errada = { ok: false, motivo: 'o servidor de e-mail recusou a mensagem' }
  // An address refused through the company's account gives its own reason, not the daily limit:
  // that letter is not tried again through the server.
  expect(await mandar('zeta', 1, { para: 'inexistente@x.example' })).toEqual(errada)
  // Now the company's account can no longer log in, and the server's account that would replace it
  // is already full.
  smtp.senhas = { [email]: 'outra' }
  expect(await mandar('zeta', 1)).toEqual({ ok: false, motivo: expect.stringMatching(LIMITE) })
  expect(await naConta('zeta')).toBe(500)
})

test('antes de mexer num acesso pergunta-se se o aviso ainda cabe hoje; as outras cartas não os gastam', async () => {
  await criarEmpresa('delta')
  await mandar('delta', 530)
  // The access notices have a counter of their own, compared with the same maximo of 530: from
  // 525, only five of the twenty reservations fit.
  await banco.mesclar(caminhoDasCartasDoDia('delta'), { avisosDeAcesso: 525 })
  const perguntadas = await Promise.all(Array.from({ length: 20 }, () => reservarAvisoDeAcesso(meios, 'delta')))
  expect(perguntadas.filter(Boolean)).toHaveLength(5)
  const aviso = 'usuarios.senha-redefinida'
  // Without jaContada the notice tries to count itself again and finds no room; with it, the place
  // reserved earlier is used.
  expect(await mandar('delta', 1, { aviso })).toMatchObject({ ok: false })
  expect(await mandar('delta', 1, { aviso, jaContada: true })).toEqual({ ok: true })
  // Sem a conta do servidor, o aviso sai pela da empresa, que não tem este limite.
  const semConta = { ...meios, correio: new Correio(meios.saida, { variaveis: {} }, () => {}) }
  // With no server account configured the answer is true before any counting, although the counter
  // is full.
  expect(await reservarAvisoDeAcesso(semConta, 'delta')).toBe(true)
})

test('a quem uma empresa manda códigos tem limite; os códigos de quem já hoje recebeu um, não', async () => {
  const aviso = 'assinaturas.codigo'
  const pedir = async (para: string) => (await mandar('eta', 1, { aviso, para })).ok
  await mandar('eta', 500)
  // With no people on record the limit is 500; 480 addresses leave room for 20 new ones, whatever
  // the 500 letters already used.
  expect(await contarQuemRecebeCodigo(meios, 'eta', enderecos(480))).toBe(true)
  const inventados = enderecos(520).slice(480)
  const saidos = await Promise.all(inventados.map(pedir))
  expect(saidos.filter(Boolean)).toHaveLength(20)
  // One address that got its code and one that did not, whichever they were in the race.
  const [quemTeve, quemNao] = [true, false].map(saiu => inventados[saidos.indexOf(saiu)]!) as [string, string]
  // Capitals make no difference, because the address is lowered before it is digested.
  const mais = await Promise.all(Array.from({ length: 40 }, () => pedir(quemTeve.toUpperCase())))
  expect(mais).not.toContain(false)
  const segurado = await mandar('eta', 1, { aviso, para: quemNao })
  expect(segurado).toEqual({ ok: false, motivo: expect.stringMatching(LIMITE) })
  expect(await mandar('teta', 1, { aviso })).toEqual({ ok: true })
  vi.useFakeTimers({ now: Date.now() + UM_DIA, toFake: ['Date'] })
  expect(await pedir(quemNao)).toBe(true)
})

test('na empresa em que milhares já assinaram hoje, trezentos que pedem o código ao mesmo tempo têm todos o seu', async () => {
  // Creates today's document first: a maximo merged into one without today's dia would be ignored.
  await mandar('capa', 1)
  await banco.mesclar(caminhoDasCartasDoDia('capa'), { maximo: 10_000 })
  expect(await contarQuemRecebeCodigo(meios, 'capa', enderecos(5_000))).toBe(true)
  const pedidos = enderecos(5_300).slice(5_000)
  const contados = await Promise.allSettled(pedidos.map(email => contarQuemRecebeCodigo(meios, 'capa', [email])))
  // Only rejections matter here: too many transactions fighting over one document would fail
  // instead of answering.
  expect(contados.filter(({ status }) => status === 'rejected')).toEqual([])
})

test('o que uma conta gravou faz sair 300 e-mails num dia, também pela caixa da empresa; o que não saiu não conta, e o das outras sai', async () => {
  const [email, senha] = ['op@iota.example', 'abcd']
  smtp.senhas = { [email]: senha }
  const lote = banco.lote()
  await guardarLigacao(meios, 'iota', 'op', { host: '127.0.0.1', porta: smtp.porta, usuario: email, senha }, lote)
  await banco.escrever(lote)
  await banco.gravar('orgs/iota/config/comunicacao', { remetentes: [{ id: 'op', email }], areas: { eventos: 'op' } })
  const doGuarda = { causadaPor: 'guarda' }
  smtp.modo = 'fora'
  // 600 e-mails that never left, under one key; had they counted, the 300 below would not pass.
  for (let vez = 0; vez < 3; vez++) await mandar('iota', 200, { ...doGuarda, chave: 'adiada' })
  smtp.modo = 'aceita'
  for (const quantos of [200, 100]) expect(await mandar('iota', quantos, doGuarda)).toEqual({ ok: true })

  const segurada = await mandar('iota', 1, { ...doGuarda, chave: 'checklist/1' })
  const motivo = 'o que esta pessoa gravou já fez sair hoje 300 e-mails'
  expect(segurada).toEqual({ ok: false, motivo })
  // Unlike the company's daily limit, this refusal is not one to try again later.
  expect(podeIrMaisTarde(motivo)).toBe(false)
  const historico = await banco.buscar('orgs/iota/emails_enviados', { filtros: [['motivo', '==', 'checklist/1']] })
  expect(historico.map(linhaDoEmail)).toMatchObject([
    { situacao: 'falha', motivo: 'O que esta pessoa gravou já fez sair hoje 300 e-mails.' },
  ])
  // The limit belongs to whoever caused the sending: another person, or nobody named, still gets
  // through.
  expect(await mandar('iota', 1, { causadaPor: 'outro' })).toEqual({ ok: true })
  expect(await mandar('iota', 1)).toEqual({ ok: true })
  vi.useFakeTimers({ now: Date.now() + UM_DIA, toFake: ['Date'] })
  expect(await mandar('iota', 1, doGuarda)).toEqual({ ok: true })
})
