/*
 * Exercises keys and webhooks against a running test server, with a test mailbox and a small HTTP
 * listener in the place of the other system. The tests share one database and run in order: the
 * second takes the document that the first created. Notices pass through triggers, so the tests
 * wait for those to finish before they look at what the listener received.
 */
import { createHmac } from 'node:crypto'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { rotaDaFuncao } from '@nuvem/comum/rotas'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { jsPDF } from 'jspdf'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { DOCUMENTO_DA_CONEXAO } from '@/comunicacao/conversas/conexao'
import type { AcoesDasIntegracoes, Atende, Contrato } from '../../contratos'
import { naMesa } from '../../servidor/naMesa'
import type { Envelope } from '../../tipos'
import type { CorpoDoAviso } from './corpoDoAviso'
import type { WebhookGuardado } from './guardados'

const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({
  variaveis: { ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' },
  enderecoPublico: 'https://atalaia.example',
})
const { banco, gatilhos, rotinas, endereco } = servidor
const RAIZ = 'orgs/alfa'
const [admin, rh] = [await abrirPagina(servidor, 'Admin'), await abrirPagina(servidor, 'RH')]

/**
 * The listener reads this object on each request, so a test changes the answer by assigning to it;
 * replacing the object would leave the listener with the old one.
 */
const outroSistema = { status: 200, recebidos: [] as { corpo: string; assinatura: string }[] }
const ouvinte = createServer(async (pedido, resposta) => {
  let corpo = ''
  for await (const parte of pedido) corpo += parte
  outroSistema.recebidos.push({ corpo, assinatura: String(pedido.headers['x-tarvo-assinatura']) })
  resposta.writeHead(outroSistema.status).end()
})
// Port 0 lets the system pick a free port, which can only be read once the listener is up.
await new Promise<void>(pronto => ouvinte.listen(0, '127.0.0.1', pronto))
const urlDoOuvinte = `http://127.0.0.1:${(ouvinte.address() as AddressInfo).port}/avisos`

afterAll(async () => {
  await Promise.all([admin.fechar(), rh.fechar(), smtp.fechar()])
  ouvinte.close()
})
beforeEach(() => void Object.assign(outroSistema, { status: 200, recebidos: [] }))

/**
 * The type A ties the data and the answer to the same action. `acao` comes last in the object, so
 * nothing in `dados` can replace it.
 */
const pedir = <A extends keyof AcoesDasIntegracoes>(
  { nuvem }: typeof admin,
  acao: A,
  dados: AcoesDasIntegracoes[A]['pede'],
) =>
  noServidor<Atende<Contrato<object, unknown>>>('assinaturaIntegracoes', { nuvem })({ ...dados, acao }) as Promise<
    AcoesDasIntegracoes[A]['responde']
  >

const pdf = new jsPDF()
// A line of 30 underscores with the name 8 units below it gives the server a place to find for the
// signature.
pdf.text('Contrato', 20, 20).text('_'.repeat(30), 20, 200).text('Ana Lima', 20, 208)
const conteudo = Buffer.from(pdf.output('arraybuffer')).toString('base64')
const CONTRATO = {
  titulo: 'Contrato de fora',
  documentos: [{ nome: 'contrato.pdf', conteudo }],
  pessoas: [{ nome: 'Ana Lima', email: 'ana@fora.com.br' }],
}
/**
 * Calls that leave out the last argument share the key "pedido-1" and so count as the same
 * request.
 */
const criar = (segredo: string, corpo: object, chave = 'pedido-1') =>
  fetch(`${endereco}${rotaDaFuncao('assinaturaApi')}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${segredo}`, 'idempotency-key': chave },
    body: JSON.stringify(corpo),
  })

test('com a chave, outro sistema cria um documento, e só um por pedido; revogada, já não entra', async () => {
  const eu = `${RAIZ}/usuarios/${servidor.uids.Admin}`
  // Limited to one company, even the Admin is refused, as RH is by role; the full reach is given
  // back before the rest of the test, which needs it.
  await banco.atualizar(eu, { permissoes: { empresasPermitidas: ['sul'] } })
  for (const [quem, nome] of [
    [rh, 'Do RH'],
    [admin, 'De quem só cuida de uma empresa'],
  ] as const)
    await expect(pedir(quem, 'criarChave', { nome })).rejects.toMatchObject({ code: 'permission-denied' })
  await banco.atualizar(eu, { permissoes: {} })
  const { chave, segredo } = await pedir(admin, 'criarChave', { nome: 'Sistema de vendas' })
  expect(segredo.startsWith(chave.prefixo)).toBe(true)

  const resposta = await criar(segredo, CONTRATO)
  const criado = await resposta.json()
  expect([resposta.status, criado]).toMatchObject([201, { links: [{ nome: 'Ana Lima', enviadoPor: 'email' }] }])
  // The same key and body again: the answer carries the first id, and the checks below find one
  // letter and one document.
  expect((await (await criar(segredo, CONTRATO)).json()).id).toBe(criado.id)
  const envelope = await banco.ler<Envelope>(`${RAIZ}/assinaturas/${criado.id}`)
  expect(envelope).toMatchObject({ criadoPorNome: 'Sistema de vendas', origem: { tipo: 'api', chave: chave.id } })
  expect(envelope!.campos).toMatchObject([{ tipo: 'assinatura', pagina: 1 }])
  expect(smtp.cartas.filter(({ texto }) => texto.includes('/assinatura/alfa/'))).toHaveLength(1)
  expect(await banco.buscar(`${RAIZ}/assinaturas`)).toHaveLength(1)

  // "AAAA" passes the Base64 check of the schema, so the refusal comes later, from the content.
  // The new key keeps it from being taken for a repeat of the first request.
  const semArquivo = await criar(
    segredo,
    { ...CONTRATO, documentos: [{ nome: 'x.pdf', conteudo: 'AAAA' }] },
    'pedido-2',
  )
  expect(semArquivo.status).toBeGreaterThanOrEqual(400)
  // This one does reuse "pedido-1", but the body is checked before the repetition is looked up, so
  // the missing lists still give 400.
  expect((await criar(segredo, { titulo: 'Só isto' })).status).toBe(400)

  const [guardada] = (await pedir(admin, 'listar', {})).chaves
  expect(guardada).toMatchObject({ nome: 'Sistema de vendas', ultimoUsoEm: expect.any(String) })
  // The 8 matches LETRAS_A_VISTA: the prefix is stored, and what follows it must not be in the
  // record.
  expect(JSON.stringify(await banco.ler(`${RAIZ}/assinaturas_chaves/${chave.id}`))).not.toContain(segredo.slice(8))
  await pedir(admin, 'revogarChave', { id: chave.id })
  // The caller is checked before anything else, so even a repeat of a request that once worked
  // gets 401.
  expect((await criar(segredo, CONTRATO)).status).toBe(401)
})

/**
 * Records a view by p1 and waits for the chain it starts: the history entry creates the delivery,
 * and the delivery is sent.
 */
const visto = async (id: string) => {
  await naMesa(banco, 'alfa', id, ({ anotar }) => anotar({ tipo: 'visualizado', signatarioId: 'p1' }))
  await gatilhos.esperar()
}

test('o aviso chega assinado; o endereço que falha para, e o que esperava sai depois', async () => {
  const novo = { id: null, eventos: ['documento.visualizado' as const], ativo: true, escopo: 'todos' as const }
  // Refused in turn: plain http, the local machine, a private address, and a URL with a user and
  // password.
  for (const url of [
    'http://sistema.com.br/avisos',
    'https://localhost/avisos',
    'https://10.0.0.1/',
    'https://a:b@x.com',
  ])
    await expect(pedir(admin, 'salvarWebhook', { ...novo, url })).rejects.toThrow(/https/)
  const { id, segredo } = await pedir(admin, 'salvarWebhook', { ...novo, url: 'https://sistema.com.br/avisos' })
  const caminho = `${RAIZ}/assinaturas_webhooks/${id}`
  // Written straight to the database because the listener speaks plain http, which salvarWebhook
  // has just been seen to refuse.
  await banco.atualizar(caminho, { url: urlDoOuvinte })

  const daApi = (await banco.buscar<Envelope>(`${RAIZ}/assinaturas`))[0]!
  await banco.gravar(`${RAIZ}/assinaturas/daTela`, { ...daApi, origem: { tipo: 'avulso' } })
  await visto(daApi.id)
  await visto('daTela')
  const corpos = outroSistema.recebidos.map(({ corpo }) => JSON.parse(corpo) as CorpoDoAviso)
  expect(corpos.map(({ documento }) => documento?.codigoVerificacao)).toEqual([daApi.codigoVerificacao, undefined])
  expect(corpos[0]).toMatchObject({ evento: 'documento.visualizado', pessoa: { nome: 'Ana Lima' } })
  const [{ corpo, assinatura }] = outroSistema.recebidos as [(typeof outroSistema.recebidos)[0]]
  const [, segundos, selo] = /^t=(\d+),s=(\w+)$/.exec(assinatura)!
  // Redoes what a receiver does: HMAC over the seconds, a dot and the body exactly as it arrived,
  // since parsing and rewriting the JSON could change the bytes.
  expect(selo).toBe(createHmac('sha256', segredo!).update(`${segundos}.${corpo}`).digest('hex'))

  Object.assign(outroSistema, { status: 500, recebidos: [] })
  // Six views make six deliveries. The fifth failure in a row pauses the webhook, so the sixth
  // waits without being tried and the listener counts 5.
  for (let vez = 0; vez < 6; vez++) await visto(daApi.id)
  expect(outroSistema.recebidos).toHaveLength(5)
  const [parado] = (await pedir(admin, 'listar', {})).webhooks
  expect(parado).toMatchObject({ pausadoAte: expect.any(String), ultimaEntrega: { status: 500, erro: null } })

  Object.assign(outroSistema, { status: 204, recebidos: [] })
  // The other system is well again, but the pause still holds, so the routine skips the webhook
  // and nothing arrives.
  await rotinas.rodar('avisosAtrasados', 'alfa')
  await gatilhos.esperar()
  expect(outroSistema.recebidos).toHaveLength(0)
  // Moves the end of the pause into the past instead of waiting an hour. All six then go out, the
  // five that failed and the one never tried, and success clears the count.
  await banco.atualizar(caminho, { pausadoAte: new Date(Date.now() - 1).toISOString() })
  await rotinas.rodar('avisosAtrasados', 'alfa')
  await gatilhos.esperar()
  expect(outroSistema.recebidos).toHaveLength(6)
  expect(await banco.ler<WebhookGuardado>(caminho)).toMatchObject({ falhas: 0, pausadoAte: null })

  expect(await pedir(admin, 'testarWebhook', { id })).toEqual({ status: 204, erro: null })
  // Also written directly, to show that the address is checked again when sending and not just
  // when saving.
  await banco.atualizar(caminho, { url: 'https://192.168.0.1/' })
  expect((await pedir(admin, 'testarWebhook', { id })).erro).toContain('interno')
  await pedir(admin, 'apagarWebhook', { id })
  expect((await pedir(admin, 'listar', {})).webhooks).toEqual([])
})

test('o que outro sistema cria segue os ajustes do ambiente: a ordem, o prazo do tipo, o lembrete e o canal do código', async () => {
  // Without an available WhatsApp, the phone number below would be dropped from the channels in
  // favour of the e-mail.
  await banco.gravar(`${RAIZ}/config/${DOCUMENTO_DA_CONEXAO}`, { conectado: true })
  // Each value differs from what the request carries, which leaves out order, deadline and
  // reminder, so what is found in the document came from here.
  await banco.gravar(`${RAIZ}/config/assinaturas`, {
    prazosPorTipo: { ciencia: 4 },
    lembretePadrao: { vezesPorDia: 0, porDias: 0 },
    lembreteACadaDiasPadrao: 5,
    canalDiferenteDoLink: true,
    ordemPadrao: 'sequencial',
  })
  const { segredo } = await pedir(admin, 'criarChave', { nome: 'Outro sistema' })
  const pessoas = [{ ...CONTRATO.pessoas[0], celular: '21987654321' }]
  const { id } = await (await criar(segredo, { ...CONTRATO, modo: 'ciencia', pessoas }, 'pedido-3')).json()
  const envelope = await banco.ler<Envelope>(`${RAIZ}/assinaturas/${id}`)
  // The link goes by e-mail, so canalDiferenteDoLink leaves WhatsApp alone for the code. The 4
  // days are those set for 'ciencia'.
  expect(envelope).toMatchObject({
    ordem: 'sequencial',
    prazoDias: 4,
    lembreteACadaDias: 5,
    signatarios: [{ canalDoLink: 'email', canais: ['whatsapp'] }],
  })
  // With vezesPorDia at 0 the creation sends only lembreteACadaDias, here 5, and no `lembrete` at
  // all.
  expect(envelope).not.toHaveProperty('lembrete')
})
