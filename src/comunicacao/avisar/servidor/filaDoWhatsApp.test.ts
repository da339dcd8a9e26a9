import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import type { TipoDeEnvio } from '@/data/salas/aviso'
import { abrirPlataformaDeTeste, ligarNumeroDeTeste } from '../../atender/servidor/paraTestes'
import { enderecoDoWebhook } from '../../atender/webhook'
import { chaveDaConversa } from '../../conversas/telefone'
import type { ItemDaFilaWhatsApp, MensagemWhatsApp } from '../../tipos'
import { proximoDaFila } from '../filaDoWhatsApp'
import { andarComAFila, mandarAPessoa } from './andarComAFila'
import { mandarPorWhatsApp } from './mandarPorWhatsApp'

const plataforma = await abrirPlataformaDeTeste()
const meios = await abrirServidorDosTestes({ variaveis: plataforma.variaveis })
// Assigned afterwards because each side needs the other: the server starts with the platform's
// variables, and its address exists only once it is up.
plataforma.servidor = meios.endereco
afterAll(plataforma.fechar)

const ambiente = 'alfa'
const RAIZ = `orgs/${ambiente}`
const { banco } = meios
await ligarNumeroDeTeste(meios, ambiente, ['assinaturas_link'])
/**
 * Flips the flag that `impedimentoDe` reads, both on queueing and again when the turn comes.
 */
const ligar = (conectado: boolean) => banco.atualizar(`${RAIZ}/config/whatsapp`, { conectado })
plataforma.entregarEm = meios.endereco + enderecoDoWebhook(ambiente)

const ANA = '21987654321'
const valores = ['Ana', 'Alfa', 'Contrato', '15/03/2027']
const CODIGO = '918273'

/**
 * The key becomes the id of the queue item, so asking twice with one `chave` touches the same
 * document.
 */
const porLink = (chave: string, telefone = ANA) =>
  mandarPorWhatsApp(meios, {
    ambiente,
    chave,
    valores,
    botao: `alfa/${chave}`,
    aviso: 'assinaturas.link',
    para: { nome: 'Ana', telefone },
  })
/**
 * Without a `chave`, each call gets a new id and is a separate message.
 */
const porCodigo = () =>
  mandarPorWhatsApp(meios, {
    ambiente,
    valores: [CODIGO],
    botao: CODIGO,
    aviso: 'assinaturas.codigo',
    para: { nome: 'Ana', telefone: ANA },
  })
const fila = () => banco.buscar<ItemDaFilaWhatsApp>(`${RAIZ}/wa_fila`, { ordem: [['criadoEm', 'asc']] })
const estados = async () => (await fila()).map(({ estado }) => estado)
/**
 * The button text is read from the last component of each template, in the order the platform
 * received them.
 */
const botoes = () => plataforma.mandadas.map(({ template }) => template?.components.at(-1)?.parameters[0]?.text)
const DEZ_DA_MANHA = new Date('2027-01-04T13:00:00Z')
// Only `Date` is faked: real timers keep running, so network calls and waits still finish. Time
// stands still until `passar` or `setSystemTime` moves it.
vi.useFakeTimers({ toFake: ['Date'], now: DEZ_DA_MANHA })
afterAll(() => vi.useRealTimers())
const passar = (minutos: number) => vi.setSystemTime(Date.now() + minutos * 60_000)

beforeEach(async () => {
  for (const colecao of ['wa_fila', 'wa_mensagens', 'wa_contatos'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  plataforma.mandadas.length = 0
  Object.assign(plataforma, { recusa: 0, cortaAResposta: false })
  vi.setSystemTime(DEZ_DA_MANHA)
  await ligar(true)
})

test('cada aviso sai uma vez, na ordem, ainda que dois servidores o queiram mandar; o que levava não fica guardado', async () => {
  // Ainda à noite: a fila enche sem que nada saia.
  vi.setSystemTime(new Date('2027-01-05T02:00:00Z'))
  // The minute between messages gives each a different `criadoEm`, which is what the order is
  // judged by.
  for (const chave of ['um', 'dois', 'três']) {
    expect(await porLink(chave)).toEqual({ ok: true })
    passar(1)
  }
  // The item is still `pendente`, so this answers ok without writing a fourth.
  await porLink('um')
  await meios.gatilhos.esperar()
  expect(await estados()).toEqual(['pendente', 'pendente', 'pendente'])
  // The filled-in template is stored apart by `guardarConteudo`; the queue item carries none of
  // it.
  expect(JSON.stringify(await fila())).not.toContain('alfa/um')

  vi.setSystemTime(new Date('2027-01-05T11:00:00Z'))
  const chave = chaveDaConversa(ANA)
  // Four runs compete for the same person at 08:00 in Brazil (11:00 UTC). Three messages in order,
  // and no repeats, show that a message taken by one run is left alone by the others.
  await Promise.all([
    ...[1, 2, 3].map(() => mandarAPessoa(meios, ambiente, chave, false)),
    andarComAFila(meios, ambiente),
  ])
  expect(botoes()).toEqual(['alfa/um', 'alfa/dois', 'alfa/três'])
  const guardados = await fila()
  expect(guardados.map(({ estado, enviadoEm }) => [estado, !!enviadoEm])).toEqual(Array(3).fill(['enviado', true]))
  // Só o segredo do próprio número.
  expect(await banco.contar(`${RAIZ}/cofre`)).toBe(1)
  // `enviado` also counts as still valid, so a key already sent is not queued again.
  await porLink('um')
  await meios.gatilhos.esperar()
  expect(plataforma.mandadas).toHaveLength(3)
})

test('o código sai a qualquer hora, passa à frente dos avisos, e não fica em registro nenhum', async () => {
  vi.setSystemTime(new Date('2027-01-05T02:00:00Z'))
  await porLink('noite')
  passar(1)
  await porCodigo()
  await meios.gatilhos.esperar()
  expect(botoes()).toEqual([CODIGO])
  // Sorted by creation: the link, asked for first at 23:00, still waits, while the later code has
  // gone.
  expect(await estados()).toEqual(['pendente', 'enviado'])
  for (const colecao of ['wa_fila', 'wa_mensagens', 'wa_conversas'])
    expect(JSON.stringify(await banco.buscar(`${RAIZ}/${colecao}`))).not.toContain(CODIGO)
  await ligar(false)
  expect(await porCodigo()).toMatchObject({ ok: false, motivo: expect.stringContaining('não está conectado') })
  // A refused request is still recorded, but its content is never stored, so the code cannot be
  // found there.
  expect(JSON.stringify(await fila())).not.toContain(CODIGO)
})

test('a plataforma aceitou e a resposta se perdeu: não se repete, e a notícia de que chegou resolve a dúvida', async () => {
  plataforma.cortaAResposta = true
  await porLink('dúvida')
  await meios.gatilhos.esperar()
  plataforma.cortaAResposta = false
  expect(await fila()).toMatchObject([{ estado: 'erro', incerto: true, motivo: expect.stringContaining('pode') }])
  // `erro` alone would let the key be queued again; `incerto` is what makes `mandarPorWhatsApp`
  // return the earlier reason instead.
  expect(await porLink('dúvida')).toMatchObject({ ok: false })
  passar(60)
  await andarComAFila(meios, ambiente)
  expect(plataforma.mandadas).toHaveLength(1)
  // The delivery notice arrives through the webhook and turns the doubtful item into `enviado`,
  // with no second sending.
  await plataforma.contar(0, 'delivered')
  await meios.gatilhos.esperar()
  expect(await estados()).toEqual(['enviado'])
})

test('sem lugar na plataforma, tenta-se de novo algumas vezes, e o seguinte espera; depois fica como erro', async () => {
  plataforma.recusa = 130429
  await porLink('primeiro')
  passar(1)
  await porLink('segundo')
  await meios.gatilhos.esperar()
  expect(await fila()).toMatchObject([
    { estado: 'pendente', tentativas: 1, motivo: expect.stringContaining('limite') },
    { estado: 'pendente' },
  ])
  plataforma.recusa = 0
  // No time has passed since the refusal, so the first is not yet due and the second stays behind
  // it, even though the platform would now accept both.
  await andarComAFila(meios, ambiente)
  expect(plataforma.mandadas).toHaveLength(0)
  passar(5)
  await andarComAFila(meios, ambiente)
  expect(botoes()).toEqual(['alfa/primeiro', 'alfa/segundo'])

  plataforma.recusa = 130429
  await porLink('terceiro')
  await meios.gatilhos.esperar()
  // The trigger made the first attempt; these four waits allow one more each, and the fifth
  // refusal ends in `erro`.
  for (const espera of [5, 15, 60, 180]) {
    passar(espera)
    await andarComAFila(meios, ambiente)
  }
  expect((await fila()).at(-1)).toMatchObject({ estado: 'erro', tentativas: 5 })
})

// The `wa_mensagens` record decides the outcome: none means sending never began, one without a
// status leaves doubt, and `enviada` proves it left. The last column counts what is sent during
// recovery.
test.each([
  ['antes de começar, e volta à fila', null, 'enviado', 1],
  ['sem saber se saiu, e não se repete', {}, 'erro', 0],
  ['depois de sair, e está enviada', { status: 'enviada' }, 'enviado', 0],
] satisfies [string, Partial<MensagemWhatsApp> | null, string, number][])(
  'o servidor morreu com a mensagem nas mãos: %s',
  async (_, mensagem, estado, mandadas) => {
    vi.setSystemTime(new Date('2027-01-05T02:00:00Z'))
    await porLink('queda')
    await meios.gatilhos.esperar()
    const [{ id }] = (await fila()) as [ItemDaFilaWhatsApp]
    vi.setSystemTime(new Date('2027-01-05T11:00:00Z'))
    // Imitates a server that took the item and stopped, with `mensagemId` pointing to the record
    // written below.
    const tomada = { estado: 'saindo', tentativas: 1, tomadoEm: new Date().toISOString(), mensagemId: 'm' }
    await banco.atualizar(`${RAIZ}/wa_fila/${id}`, tomada)
    if (mensagem) await banco.gravar(`${RAIZ}/wa_mensagens/m`, { filaId: id, em: tomada.tomadoEm, ...mensagem })
    // Two minutes after being taken, the item may still be in use and is left alone; at six (2 +
    // 4) it is treated as abandoned.
    passar(2)
    await andarComAFila(meios, ambiente)
    expect(await estados()).toEqual(['saindo'])
    passar(4)
    await andarComAFila(meios, ambiente)
    expect(await estados()).toEqual([estado])
    expect(plataforma.mandadas).toHaveLength(mandadas)
  },
)

test('o que deixou de poder sair enquanto esperava não sai, e diz por quê', async () => {
  vi.setSystemTime(new Date('2027-01-05T02:00:00Z'))
  await porLink('velho')
  await porLink('velho também', '21911112222')
  await meios.gatilhos.esperar()
  vi.setSystemTime(new Date('2027-01-05T11:00:00Z'))
  await ligar(false)
  await andarComAFila(meios, ambiente)
  // A disconnected number is a passing obstacle, so the items wait instead of being cancelled.
  expect(await estados()).toEqual(['pendente', 'pendente'])
  await ligar(true)
  // By the next pass the first two are 33 hours old and the new one 8.5, so only the first two run
  // out of time.
  vi.setSystemTime(new Date('2027-01-06T02:30:00Z'))
  await porLink('desligado depois', '21933334444')
  await meios.gatilhos.esperar()
  vi.setSystemTime(new Date('2027-01-06T11:00:00Z'))
  await banco.atualizar(`${RAIZ}/config/whatsapp_envios`, { ligado: false })
  await andarComAFila(meios, ambiente)
  // Turned back on here because `beforeEach` does not restore this document.
  await banco.atualizar(`${RAIZ}/config/whatsapp_envios`, { ligado: true })
  const motivos = (await fila()).map(({ estado, motivo }) => `${estado}: ${motivo}`)
  // The old ones keep the reason found while disconnected, although the number is connected again
  // by now.
  expect(motivos).toEqual([
    ...Array(2).fill('erro: Não saiu a tempo: o número oficial do WhatsApp não está conectado'),
    'cancelado: este aviso está desligado na Conexão do WhatsApp',
  ])
  expect(plataforma.mandadas).toHaveLength(0)
})

test('quem escreveu SAIR depois de a mensagem entrar na fila já não recebe o que é para muitos', async () => {
  vi.setSystemTime(new Date('2027-01-05T02:00:00Z'))
  await porLink('para muitos')
  await meios.gatilhos.esperar()
  const [{ id }] = (await fila()) as [ItemDaFilaWhatsApp]
  // Changed by hand to `massa`, since `impedimentoDe` looks for a SAIR only on that kind of
  // sending.
  await banco.atualizar(`${RAIZ}/wa_fila/${id}`, { envio: 'massa' })
  await banco.gravar(`${RAIZ}/wa_contatos/${chaveDaConversa(ANA)}`, { recebeMassa: false })
  vi.setSystemTime(new Date('2027-01-05T11:00:00Z'))
  await andarComAFila(meios, ambiente)
  expect(await fila()).toMatchObject([{ estado: 'cancelado', motivo: 'a pessoa escreveu SAIR' }])
})

// The number is the index expected from `proximoDaFila`; -1 finds nothing in the array and so
// becomes `null`.
test.each([
  ['o que espera a hora dele não segura os outros', ['massa', 'transacional'], 1],
  ['o que está saindo segura', ['saindo', 'transacional'], -1],
] as [string, (TipoDeEnvio | 'saindo')[], number][])('%s', (_, tipos, qual) => {
  const dela = tipos.map((tipo, i) => ({
    id: String(i),
    criadoEm: `2027-01-05T10:00:0${i}Z`,
    ...(tipo === 'saindo'
      ? { estado: tipo, envio: 'transacional' as const }
      : { estado: 'pendente' as const, envio: tipo }),
  }))
  // 10:30 UTC is 07:30 in Brazil: too early for the older `massa` item, but not for the
  // `transacional` one behind it.
  const seteEMeia = Date.parse('2027-01-05T10:30:00Z')
  expect(proximoDaFila(dela, false, seteEMeia)).toBe(dela[qual] ?? null)
})
