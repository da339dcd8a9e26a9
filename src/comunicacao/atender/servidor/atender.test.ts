import {
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  onde,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarComo, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { Filtro } from '@nuvem/comum/consulta'
import { abrirServidorDosTestes, outroInstante } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { ConversaWhatsApp, ItemDaFilaWhatsApp, MensagemWhatsApp } from '../../tipos'
import { atendimentoPadrao } from '../robo/atendimento'
import { enviarPeloOficial } from './enviarPeloOficial'
import { abrirPlataformaDeTeste, CREDENCIAIS } from './paraTestes'

const plataforma = await abrirPlataformaDeTeste()
const servidor = await abrirServidorDosTestes({
  variaveis: plataforma.variaveis,
  enderecoPublico: 'https://alfa.example',
})
// The server needs the platform's variables to start, and the platform needs the server's address
// to deliver, so the address is filled in afterwards.
plataforma.servidor = servidor.endereco
afterAll(plataforma.fechar)
// Uma resposta da plataforma demora sempre: duas mensagens seguidas não saem no mesmo instante.
plataforma.antesDeCortar = outroInstante

const orgId = 'alfa'
const RAIZ = `orgs/${orgId}`
const { banco, uids } = servidor
await banco.gravar(`${RAIZ}/grupos/g-fin`, { nome: 'Financeiro' })
// Puts the Financeiro user in the group the bot will forward to. RH stays without a group, which
// makes it the one who should not see those conversations.
await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { grupoId: 'g-fin', gruposIds: ['g-fin'] })
const [admin, financeiro, rh] = (await Promise.all([
  entrarComo(servidor, 'Admin'),
  entrarComo(servidor, 'Financeiro'),
  entrarComo(servidor, 'RH'),
])) as [PaginaDeTeste, PaginaDeTeste, PaginaDeTeste]
afterAll(() => Promise.all([admin, financeiro, rh].map(pagina => pagina.fechar())))

/**
 * `typeof import` brings in just the types of the server function; the call itself goes by name,
 * through the page's own session.
 */
const conectar = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./whatsappConectar.funcao')>('whatsappConectar', { nuvem })
const enviar = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./whatsappEnviar.funcao')>('whatsappEnviar', { nuvem })
const encaminhar = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./waEncaminhar.funcao')>('waEncaminhar', { nuvem })
const modelos = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./whatsappModelos.funcao')>('whatsappModelos', { nuvem })

const conversa = (id: string) => banco.ler<ConversaWhatsApp>(`${RAIZ}/wa_conversas/${id}`)
const mensagens = async (conversaId: string) =>
  (await banco.buscar<MensagemWhatsApp>(`${RAIZ}/wa_mensagens`, { filtros: [['conversaId', '==', conversaId]] })).sort(
    (a, b) => (a.em < b.em ? -1 : 1),
  )
/**
 * Delivers a message as the customer would and waits for the triggers, so the bot's replies are
 * already stored when the next line checks them. Moving to another instant first keeps the
 * messages in a sure order.
 */
const chegar = async (...dados: Parameters<typeof plataforma.escrever>) => {
  await outroInstante()
  expect(await plataforma.escrever(...dados)).toBe(200)
  await servidor.gatilhos.esperar()
}
/**
 * Only the first line of each text is kept, so the menu is compared by its call alone, without its
 * options.
 */
const textos = async (id: string) => (await mensagens(id)).map(({ texto }) => texto.split('\n')[0])

/** O que a pessoa recebe de uma coleção, com os filtros que a regra lhe pede. */
async function le({ banco: daPagina }: PaginaDeTeste, colecao: string, etiquetas?: string[], ...filtros: Filtro[]) {
  // Without labels or filters the query goes out bare, which lets a test check that the rules
  // refuse it. A refusal rejects the promise, while a permitted query with no matches gives 0.
  const restricoes = [
    ...(etiquetas ? [onde('visivelPara', 'array-contains-any', etiquetas)] : []),
    ...filtros.map(filtro => onde(...filtro)),
  ]
  return (await lerConsulta(consulta(colecaoPorCaminho(daPagina, `${RAIZ}/${colecao}`), ...restricoes))).docs.length
}

test('conectar guarda os segredos no cofre, confere o endereço e é só do Admin', async () => {
  await expect(conectar(financeiro)({ orgId, ...CREDENCIAIS })).rejects.toThrow('Só um administrador')
  const eu = `${RAIZ}/usuarios/${servidor.uids.Admin}`
  // Limits the Admin to one company, which is not enough to connect the account of the whole
  // organization. The limit is removed two lines below, because the rest of the file counts on an
  // unrestricted Admin.
  await banco.atualizar(eu, { permissoes: { empresasPermitidas: ['sul'] } })
  await expect(conectar(admin)({ orgId, ...CREDENCIAIS })).rejects.toThrow('quem administra a empresa toda')
  await banco.atualizar(eu, { permissoes: {} })
  await expect(conectar(admin)({ orgId, ...CREDENCIAIS, token: 'errado' })).rejects.toThrow('O token de acesso venceu')
  expect(await conectar(admin)({ orgId, ...CREDENCIAIS })).toEqual({
    nome: 'Alfa Serviços',
    numero: '+55 21 98765-4321',
    inscricaoWaba: { ok: true },
  })
  expect(await conectar(financeiro)({ orgId, acao: 'status' })).toMatchObject({ conectado: true, inscrito: true })
  // The connection document may describe the account, but the app secret must not appear anywhere
  // in it.
  expect(JSON.stringify(await banco.ler(`${RAIZ}/config/whatsapp`))).not.toContain(CREDENCIAIS.appSecret)
})

test('a assinatura falsa e o número de outro não mudam nada; a entrega repetida dá uma mensagem', async () => {
  const quem = { wa_id: '5511911112222' }
  const falsa = { contacts: [quem], messages: [{ id: 'f', from: quem.wa_id, timestamp: '1', type: 'text' }] }
  // A body signed with another secret is refused with 403. One with the right signature but for
  // another number is accepted with 200 and ignored, so neither creates a conversation.
  expect(await plataforma.entregar(falsa, { appSecret: 'outro' })).toBe(403)
  expect(await plataforma.entregar(falsa, { numero: '9' })).toBe(200)
  await servidor.gatilhos.esperar()
  // Conversations are keyed without the ninth digit: 5511911112222 is kept as 551111112222.
  expect(await conversa('551111112222')).toBeNull()

  // The same message id arrives twice at once and a third time later. One message and one unread
  // mark must remain, so both the race and the late repeat are covered.
  await Promise.all([chegar('5511933334444', 'Oi', 'a='), chegar('5511933334444', 'Oi', 'a=')])
  await chegar('5511933334444', 'Oi', 'a=')
  expect(await textos('551133334444')).toEqual(['Oi'])
  expect(await conversa('551133334444')).toMatchObject({
    naoLidas: 1,
    visivelPara: ['fila'],
    telefone: '+5511933334444',
  })
})

test('o robô leva ao setor, que responde; depois de chamar alguém, ele não fala por cima', async () => {
  const padrao = atendimentoPadrao('Alfa')
  const opcoes = padrao.opcoes.map(opcao => (opcao.id === 'financeiro' ? { ...opcao, setorId: 'g-fin' } : opcao))
  await banco.gravar(`${RAIZ}/config/whatsapp_atendimento`, { ...padrao, ativa: true, opcoes })
  const ana = '552198765432'
  // The telephone is saved with punctuation and no country code, and must still be matched to the
  // number that writes.
  await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana Souza', tel: '(21) 99876-5432' })

  await chegar('5521998765432', 'Bom dia')
  expect(await conversa(ana)).toMatchObject({ nome: 'Ana Souza', vinculo: { tipo: 'funcionario', id: 'ana' } })
  // '3' is Financeiro, the third active option of the default menu, now tied to the group 'g-fin'.
  await chegar('5521998765432', '3')
  // Arrives just after the bot called someone, so it is stored without a reply: six messages in
  // all, three from Ana and three from the bot.
  await chegar('5521998765432', 'é sobre o holerite de maio')
  expect(await textos(ana)).toEqual([
    'Bom dia',
    padrao.saudacao,
    padrao.chamadaMenu,
    '3',
    padrao.transferindo,
    'é sobre o holerite de maio',
  ])
  expect((await conversa(ana))?.visivelPara).toEqual(['grupo:g-fin'])
  // É por aqui que a conversa inteira sai com a ficha da pessoa.
  expect(await mensagens(ana)).toMatchObject(Array.from({ length: 6 }, () => ({ funcionarioId: 'ana' })))

  // The labels each person may ask for: their own, those of their groups and the general queue. RH
  // gets zero with its own labels, and a refusal when it uses those of Financeiro or none at all.
  const doFinanceiro = [`uid:${uids.Financeiro}`, 'grupo:g-fin', 'fila']
  const doRh = [`uid:${uids.RH}`, 'fila']
  const daAna: Filtro = ['conversaId', '==', ana]
  expect(await le(financeiro, 'wa_mensagens', doFinanceiro, daAna)).toBe(6)
  expect(await le(rh, 'wa_mensagens', doRh, daAna)).toBe(0)
  await expect(le(rh, 'wa_mensagens', doFinanceiro, daAna)).rejects.toThrow()
  await expect(le(rh, 'wa_conversas')).rejects.toThrow()
  const resposta = { orgId, telefone: '5521998765432', texto: 'Já vejo.', tipo: 'texto' } as const
  await expect(enviar(rh)(resposta)).rejects.toThrow('não está com você')

  plataforma.waIds['5521998765432'] = '552198765432'
  await enviar(financeiro)(resposta)
  const posicao = plataforma.mandadas.length - 1
  // What goes to the customer carries the sender's name in bold above the text, while the stored
  // message keeps the text alone and the name in `autorNome`.
  expect(plataforma.mandadas[posicao]!.text!.body).toBe('*Financeiro:*\nJá vejo.')
  // The notices arrive in reverse, and the message must stay as read: a late 'delivered' or 'sent'
  // may not take it back.
  for (const status of ['read', 'delivered', 'sent'] as const) await plataforma.contar(posicao, status)
  await servidor.gatilhos.esperar()
  expect((await mensagens(ana)).at(-1)).toMatchObject({ texto: 'Já vejo.', status: 'lida', autorNome: 'Financeiro' })
  // A plataforma conhece este número sem o nono dígito.
  await enviar(financeiro)(resposta)
  expect(plataforma.mandadas.at(-1)!.to).toBe('552198765432')
})

test('quem responde da fila, sem assumir, não perde a conversa para o robô até a resolver', async () => {
  const id = '551177770033'
  // Makes time pass without waiting: the dates in the bot's memory move back by `horas`, then a
  // message arrives. Only text values are moved, since the counter and flags are not dates. The
  // result is what was stored beyond that message, that is, the bot's replies; the `+ 1` skips the
  // message itself.
  const depoisDe = async (horas: number, texto: string) => {
    const { robo } = (await conversa(id))!
    const atras = (em?: string) => em && new Date(Date.parse(em) - horas * 3_600_000).toISOString()
    const antes = Object.entries(robo ?? {}).map(([campo, valor]) => [
      campo,
      typeof valor === 'string' ? atras(valor) : valor,
    ])
    await banco.atualizar(`${RAIZ}/wa_conversas/${id}`, { robo: Object.fromEntries(antes) })
    const jaHavia = (await textos(id)).length
    await chegar('5511977770033', texto)
    return (await textos(id)).slice(jaHavia + 1)
  }
  await chegar('5511977770033', 'Oi')
  await enviar(rh)({ orgId, telefone: id, texto: 'De que mês é?', tipo: 'texto' })
  expect(await depoisDe(1, 'Segue o comprovante')).toEqual([])
  // The shifts add up: one hour and then twenty put the staff reply 21 hours back, well within the
  // 72 during which the bot keeps quiet.
  expect(await depoisDe(20, 'É para o pagamento de maio')).toEqual([])
  expect(await conversa(id)).toMatchObject({ visivelPara: ['fila'] })
  await enviar(rh)({ orgId, telefone: id, texto: 'Recebido.', tipo: 'texto' })

  await banco.atualizar(`${RAIZ}/wa_conversas/${id}`, { status: 'resolvida' })
  const { transferindo, saudacao, chamadaMenu } = atendimentoPadrao('Alfa')
  // Once the conversation is resolved, the bot answers again. The call it makes here holds it back
  // for 30 minutes, so a message an hour later finds it starting over with greeting and menu.
  expect(await depoisDe(0, 'atendente')).toEqual([transferindo])
  expect(await depoisDe(1, 'Alguém aí?')).toEqual([saudacao, chamadaMenu])
})

test('a opção de um setor que já se apagou deixa a conversa na fila de todos', async () => {
  const { opcoes } = atendimentoPadrao()
  const semSetor = opcoes.map(opcao => (opcao.id === 'rh' ? { ...opcao, setorId: 'apagado' } : opcao))
  // Replaces the options of the shared settings: from here on, Financeiro has no group and RH
  // points to one that does not exist.
  await banco.atualizar(`${RAIZ}/config/whatsapp_atendimento`, { opcoes: semSetor })
  await chegar('5511988889999', 'Oi')
  await chegar('5511988889999', '1')
  // The count of 2 is one per round: greeting and menu together, then the answer to '1'.
  expect(await conversa('551188889999')).toMatchObject({ visivelPara: ['fila'], robo: { automaticasSeguidas: 2 } })
})

test('o número que passou de quem saiu a quem entrou é de quem está na casa', async () => {
  const tel = '(11) 97777-0022'
  // Both records have the same number, and the id of the one who left sorts first, so taking the
  // first match would give the wrong name.
  await banco.gravar(`${RAIZ}/funcionarios/a-saiu`, { nome: 'Rui', tel, status: 'Desligado' })
  await banco.gravar(`${RAIZ}/funcionarios/b-esta`, { nome: 'Bia', tel, status: 'Ativo' })
  await chegar('5511977770022', 'Oi')
  expect(await conversa('551177770022')).toMatchObject({ nome: 'Bia', funcionarioId: 'b-esta' })
})

test('a conversa que só via quem saiu, ou um setor que se apagou, volta à fila de todos', async () => {
  const id = '551177770011'
  await chegar('5511977770011', 'Oi')
  const perfil = `${RAIZ}/usuarios/${uids.Operacional}`
  // Two ways of no longer attending: the account is switched off, or the role becomes one that
  // does not. The conversation is forwarded again in each round because the round before sent it
  // back to the queue, and the profile is restored at the end.
  for (const [saiu, voltou] of [
    [{ ativo: false }, { ativo: true }],
    [{ role: 'Colaborador' }, { role: 'Operacional' }],
  ] as const) {
    await encaminhar(admin)({ orgId, chave: id, paraUid: uids.Operacional })
    expect(await conversa(id)).toMatchObject({ visivelPara: [`uid:${uids.Operacional}`] })
    await banco.atualizar(perfil, saiu)
    await servidor.gatilhos.esperar()
    expect(await conversa(id)).toMatchObject({ visivelPara: ['fila'], atribuidoA: null })
    await banco.atualizar(perfil, voltou)
  }

  await banco.gravar(`${RAIZ}/grupos/acabou`, { nome: 'Obras' })
  await encaminhar(admin)({ orgId, chave: id, paraSetorId: 'acabou' })
  await banco.apagar(`${RAIZ}/grupos/acabou`)
  await servidor.gatilhos.esperar()
  expect(await conversa(id)).toMatchObject({ visivelPara: ['fila'] })
})

test('fora da janela só sai modelo; a nota sai sempre; a recusa diz por quê e não deixa rastro', async () => {
  // One hour past the 24-hour window, which counts from the customer's last message and not from
  // when it was delivered.
  const ontem = Date.now() - 25 * 3_600_000
  await chegar('5511955556666', 'Oi', 'velha=', ontem)
  const id = '551155556666'
  const para = { orgId, telefone: id, texto: 'Olá' }
  await expect(enviar(admin)({ ...para, tipo: 'texto' })).rejects.toThrow('Janela de 24h fechada')
  await enviar(admin)({ ...para, tipo: 'nota' })
  const antes = await textos(id)
  const modelo = { ...para, tipo: 'template', templateNome: 'retomar_conversa', templateIdioma: 'pt_BR' } as const
  // Makes the platform refuse the template. The error must be explained to the user and the
  // history stay as it was, with no failed message left in it. The refusal is lifted before the
  // next send.
  plataforma.recusa = 132000
  await expect(enviar(admin)({ ...modelo, templateParams: ['Ana'] })).rejects.toThrow('número de variáveis')
  expect(await textos(id)).toEqual(antes)
  plataforma.recusa = 0
  await enviar(admin)({ ...modelo, templateParams: ['Ana', 'Alfa'] })
  // The history keeps the template with its variables filled in, not the 'Olá' passed in `texto`.
  expect((await textos(id)).at(-1)).toBe('Olá, Ana! Aqui é da Alfa. Podemos continuar a nossa conversa por aqui?')
})

test('a que atrasou não passa por última, e um emoji numa mensagem não reabre a conversa nem acorda o robô', async () => {
  const id = '551166667777'
  await chegar('5511966667777', 'Agora')
  // A message dated three hours ago takes its place by date in the history, but must not replace
  // the latest text shown for the conversation.
  await chegar('5511966667777', 'De manhã', 'atrasada=', Date.now() - 3 * 3_600_000)
  expect((await textos(id))[0]).toBe('De manhã')
  expect((await conversa(id))?.ultimaMsgTexto).not.toBe('De manhã')

  await banco.atualizar(`${RAIZ}/wa_conversas/${id}`, { status: 'resolvida', naoLidas: 0 })
  const antes = (await textos(id)).length
  const reagir = async (emoji: string | undefined, mensagem: string) => {
    const reacao = { id: mensagem, from: '5511966667777', type: 'reaction', timestamp: String(Date.now() / 1000) }
    await plataforma.entregar({ messages: [{ ...reacao, reaction: { message_id: 'x', emoji } }] })
    await servidor.gatilhos.esperar()
  }
  await reagir('👍', 'pôs=')
  // A reaction without an emoji is its removal. It stores nothing and adds no unread mark, so the
  // count stays at 1 after both events.
  await reagir(undefined, 'tirou=')
  expect((await textos(id)).slice(antes)).toEqual(['👍'])
  expect(await conversa(id)).toMatchObject({ status: 'resolvida', naoLidas: 1 })
  // Quem volta a escrever na conversa resolvida a reabre: a resposta é para essa pessoa.
  await outroInstante()
  await enviar(admin)({ orgId, telefone: id, texto: 'Mais uma coisa', tipo: 'texto' })
  await chegar('5511966667777', 'Diga')
  expect((await textos(id)).slice(-2)).toEqual(['Mais uma coisa', 'Diga'])
})

test('a resposta da plataforma se perdeu: a notícia que chegou antes, ou depois, diz que a mensagem saiu', async () => {
  const id = '551166667777'
  const mandar = async () => {
    await outroInstante()
    return enviar(admin)({ orgId, telefone: id, texto: 'Chegou?', tipo: 'texto' })
  }
  const ultima = async () => (await mensagens(id)).at(-1)
  // The position the next send will take in the platform's list, read beforehand so that the
  // notices can point to it.
  const posicao = plataforma.mandadas.length
  plataforma.cortaAResposta = true
  await expect(mandar()).rejects.toThrow('pode ter sido atendido')
  // With no reply there is no telling whether the message went out, so it is marked as an error
  // until the 'sent' notice arrives, corrects the status and clears the error text.
  expect(await ultima()).toMatchObject({ status: 'erro' })
  await plataforma.contar(posicao, 'sent')
  await servidor.gatilhos.esperar()
  expect(await ultima()).toMatchObject({ status: 'enviada', erro: '' })

  // Now the notice comes before the reply is cut. By then the message is known to be delivered, so
  // the same lost reply no longer makes the send fail.
  plataforma.antesDeCortar = async () => {
    await plataforma.contar(posicao + 1, 'delivered')
    await servidor.gatilhos.esperar()
  }
  await mandar()
  expect(await ultima()).toMatchObject({ status: 'entregue' })
  // Both settings belong to the platform that all tests share, so they go back to what they were.
  Object.assign(plataforma, { cortaAResposta: false, antesDeCortar: outroInstante })
})

test('quem é de vários setores vê as conversas de todos eles', async () => {
  const perfil = `${RAIZ}/usuarios/${uids.RH}`
  // The conversation belongs to 'g-fin', the second group in the list, so looking at `grupoId`
  // alone would refuse the note. With the groups removed, the same call must fail.
  await banco.atualizar(perfil, { grupoId: 'g-rh', gruposIds: ['g-rh', 'g-fin'] })
  const doFinanceiro = { orgId, telefone: '552198765432', texto: 'Vi', tipo: 'nota' } as const
  await enviar(rh)(doFinanceiro)
  await banco.atualizar(perfil, { grupoId: null, gruposIds: [] })
  await expect(enviar(rh)(doFinanceiro)).rejects.toThrow('não está com você')
})

test('quem esconde o número é respondido pelo id, e quem passa a escondê-lo fica na mesma conversa', async () => {
  await chegar({ userId: 'BR.77' }, 'Oi')
  // Without a telephone the conversation is keyed by 'lid_' plus the user id, and the reply goes
  // out with `recipient` and no `to`.
  await enviar(admin)({ orgId, telefone: 'lid_BR.77', texto: 'Olá', tipo: 'texto' })
  expect(plataforma.mandadas.at(-1)).toMatchObject({ recipient: 'BR.77' })
  expect(plataforma.mandadas.at(-1)!.to).toBeUndefined()
  // Ties the user id to a conversation that already has a number. A message that brings just the
  // id must land there instead of opening 'lid_BR.88'.
  await banco.atualizar(`${RAIZ}/wa_conversas/551133334444`, { userId: 'BR.88' })
  await chegar({ userId: 'BR.88' }, 'Sou eu')
  expect(await conversa('lid_BR.88')).toBeNull()
  expect((await conversa('551133334444'))?.ultimaMsgTexto).not.toBe('Oi')
})

test('SAIR vale com o robô calado, e só VOLTAR o desfaz', async () => {
  // The bot stays off from here to the end of the file, so the messages in later tests get no
  // automatic replies.
  await banco.atualizar(`${RAIZ}/config/whatsapp_atendimento`, { ativa: false })
  const recebe = async () =>
    (await banco.ler<{ recebeMassa: boolean }>(`${RAIZ}/wa_contatos/551177778888`))?.recebeMassa
  await chegar('5511977778888', 'Sair')
  expect(await recebe()).toBe(false)
  // Contains a word that asks for a person, but the opt-out is undone only by VOLTAR as the whole
  // message.
  await chegar('5511977778888', 'vocês erraram de pessoa')
  expect(await recebe()).toBe(false)
  await chegar('5511977778888', 'VOLTAR')
  expect(await recebe()).toBe(true)
})

test('encaminhar troca quem vê; a uma pessoa, só o Admin', async () => {
  const chave = '551133334444'
  // RH can forward it while it is in the general queue. Once it belongs to Financeiro, RH no
  // longer sees it, and the same call is refused.
  await encaminhar(rh)({ orgId, chave, paraSetorId: 'g-fin' })
  await expect(encaminhar(rh)({ orgId, chave, paraSetorId: 'g-fin' })).rejects.toThrow('não está com você')
  await expect(encaminhar(financeiro)({ orgId, chave, paraUid: uids.RH })).rejects.toThrow('Só um administrador')
  expect(await encaminhar(admin)({ orgId, chave, paraUid: uids.RH })).toEqual({ destino: 'RH' })
  expect(await conversa(chave)).toMatchObject({ visivelPara: [`uid:${uids.RH}`], atribuidoA: { uid: uids.RH } })
})

test('a conversa com um colaborador é da empresa dele: nem o Admin que só cuida de outra a lê, nem se lhe encaminha', async () => {
  const chave = '551155556666'
  await banco.gravar(`${RAIZ}/funcionarios/de-outra`, { nome: 'Léo', tel: '(11) 95555-6666', empresaId: 'outra' })
  await chegar('5511955556666', 'Recebi menos este mês')
  const perfil = `${RAIZ}/usuarios/${uids.RH}`
  await banco.atualizar(perfil, { role: 'Admin', permissoes: { empresasPermitidas: ['sua'] } })
  // A limited Admin has to ask for their own company or for conversations tied to none. Without
  // the filter the query is refused; with it, the conversation of the other company is left out.
  const DA_SUA: Filtro = ['empresaDaPessoa', 'in', ['sua', null, '']]
  for (const [colecao, campo] of [
    ['wa_conversas', 'chave'],
    ['wa_mensagens', 'conversaId'],
  ] as const) {
    await expect(le(rh, colecao)).rejects.toThrow()
    expect(await le(rh, colecao, undefined, DA_SUA, [campo, '==', chave])).toBe(0)
    expect(await le(admin, colecao, undefined, [campo, '==', chave])).toBeGreaterThan(0)
  }
  await expect(encaminhar(rh)({ orgId, chave, paraUid: uids.Financeiro })).rejects.toThrow('não está com você')
  // The full Admin may forward to people, but not to someone whose limits would keep them from
  // seeing the conversation.
  await expect(encaminhar(admin)({ orgId, chave, paraUid: uids.RH })).rejects.toThrow('não veria a conversa')
  // Mudou de empresa: a conversa inteira vai com ele.
  await banco.atualizar(`${RAIZ}/funcionarios/de-outra`, { empresaId: 'sua' })
  expect(await le(rh, 'wa_mensagens', undefined, DA_SUA, ['conversaId', '==', chave])).toBeGreaterThan(0)
  // Gives RH back its role and limits, which the next tests start from.
  await banco.atualizar(perfil, { role: 'RH', permissoes: {} })
})

test('a conversa de um colaborador que passou a ser de outra empresa volta também à fila, se ninguém que a tinha a vê', async () => {
  const chave = '551155557777'
  const [ficha, perfil] = [`${RAIZ}/funcionarios/muda`, `${RAIZ}/usuarios/${uids.RH}`]
  await banco.gravar(ficha, { nome: 'Bel', tel: '(11) 95555-7777', empresaId: 'sua' })
  await banco.atualizar(perfil, { permissoes: { empresasPermitidas: ['sua'] } })
  await chegar('5511955557777', 'Oi')
  await encaminhar(admin)({ orgId, chave, paraUid: uids.RH })
  await servidor.gatilhos.esperar()
  expect(await conversa(chave)).toMatchObject({ visivelPara: [`uid:${uids.RH}`] })
  await banco.atualizar(ficha, { empresaId: 'outra' })
  await servidor.gatilhos.esperar()
  // The label of the one who had it stays and the queue is added, so someone can see the
  // conversation again. The assignment is cleared, as that person no longer sees it.
  expect(await conversa(chave)).toMatchObject({ visivelPara: [`uid:${uids.RH}`, 'fila'], atribuidoA: null })
  await banco.atualizar(perfil, { permissoes: {} })
})

test('a conversa não fica com quem deixou de cuidar da empresa do colaborador, ou de trabalhar aqui', async () => {
  const [chave, perfil] = ['551155558888', `${RAIZ}/usuarios/${uids.RH}`]
  const soDaOutra = { permissoes: { empresasPermitidas: ['outra'] } }
  const comORH = { atribuidoA: { uid: uids.RH, nome: 'RH' } }
  const mudar = async (caminho: string, dados: object) => {
    await banco.atualizar(caminho, dados)
    await servidor.gatilhos.esperar()
  }
  await banco.gravar(`${RAIZ}/funcionarios/fica`, { nome: 'Rui', tel: '(11) 95555-8888', empresaId: 'sua' })
  await banco.gravar(`${RAIZ}/grupos/g-dp`, { nome: 'DP', permissoes: {} })
  await chegar('5511955558888', 'Oi')
  const noSetor = (id: string | null) => mudar(perfil, { grupoId: id, gruposIds: id ? [id] : [] })
  const semLimite = { permissoes: {} }
  // Each case says who has the conversation, which document changes, how, and how to undo it. The
  // person loses it through their own limits, with or without a label of their own, by being
  // switched off, or through the limits of their group.
  const casos = [
    { deu: [`uid:${uids.RH}`], onde: perfil, muda: soDaOutra, volta: semLimite },
    { deu: ['fila'], onde: perfil, muda: soDaOutra, volta: semLimite },
    { deu: ['fila'], onde: perfil, muda: { ativo: false }, volta: { ativo: true } },
    { deu: ['grupo:g-dp'], setor: 'g-dp', onde: `${RAIZ}/grupos/g-dp`, muda: soDaOutra, volta: semLimite },
  ]
  for (const { deu, setor = null, onde, muda, volta } of casos) {
    await noSetor(setor)
    // Labels and assignment are set again in each case, since the one before cleared the
    // assignment.
    await mudar(`${RAIZ}/wa_conversas/${chave}`, { visivelPara: deu, ...comORH })
    expect(await conversa(chave)).toMatchObject({ visivelPara: deu, ...comORH })
    await mudar(onde, muda)
    // The set avoids a double 'fila': where the conversation was already in the queue, the labels
    // stay the same and only the assignment goes.
    expect(await conversa(chave)).toMatchObject({ visivelPara: [...new Set([...deu, 'fila'])], atribuidoA: null })
    await mudar(onde, volta)
  }
  await noSetor(null)
})

test('quem começa uma conversa a vê, e não escreve por cima da que não vê', async () => {
  const uid = uids.RH
  // Writes straight from the RH page, so the database rules decide and no server function is
  // involved.
  const nova = (chave: string, telefone: string, visivelPara = [`uid:${uid}`]) =>
    gravarDocumento(documentoPorCaminho(rh.banco, `${RAIZ}/wa_conversas/${chave}`), {
      chave,
      telefone,
      visivelPara,
      nome: 'Novo',
      vinculo: null,
      naoLidas: 0,
      status: 'aberta',
    })
  await nova('551144445555', '5511944445555')
  // Three refusals: a key that does not match the telephone, a new conversation labelled for the
  // queue instead of its creator, and one that already exists and RH cannot see.
  await expect(nova('551144446666', '5511944445555')).rejects.toThrow()
  await expect(nova('551144447777', '5511944447777', ['fila'])).rejects.toThrow()
  await expect(nova('552198765432', '5521998765432')).rejects.toThrow()
  const doc = documentoPorCaminho(rh.banco, `${RAIZ}/wa_conversas/551144445555`)
  await atualizarDocumento(doc, { atribuidoA: { uid, nome: 'RH' }, status: 'resolvida' })
  // Whoever attends may take the conversation and resolve it, but not move the customer's window,
  // raise the unread count or assign it to somebody else.
  for (const mudanca of [{ janelaClienteEm: '2030-01-01' }, { naoLidas: 3 }, { atribuidoA: { uid: 'x', nome: 'X' } }])
    await expect(atualizarDocumento(doc, mudanca)).rejects.toThrow()

  // O que o cliente escreveu enquanto quem atendia lia, ou a dava por resolvida, continua por ler, e a conversa aberta. O que a
  // empresa lhe mandou não a reabre.
  const [antes, depois, doSistema] = [12, 18, 19].map(hora => `2027-01-04T${hora}:00:00.000Z`)
  const chegou = { naoLidas: 2, status: 'aberta', atribuidoA: { uid, nome: 'RH' } } as const
  await banco.atualizar(`${RAIZ}/wa_conversas/551144445555`, {
    ...chegou,
    janelaClienteEm: depois,
    ultimaMsgEm: doSistema,
  })
  const marcas = [{ naoLidas: 0 }, { status: 'resolvida', atribuidoA: null }]
  // Read up to 12:00 while the customer wrote at 18:00: the write is accepted, but neither the
  // unread count nor the status changes.
  for (const marca of marcas) await atualizarDocumento(doc, { ...marca, lidaAte: antes })
  expect(await conversa('551144445555')).toMatchObject(chegou)
  // Read up to 18:00 covers the customer's last message, so both marks take effect. The company's
  // message at 19:00 does not hold them back.
  for (const marca of marcas) await atualizarDocumento(doc, { ...marca, lidaAte: depois })
  expect(await conversa('551144445555')).toMatchObject({ naoLidas: 0, status: 'resolvida', atribuidoA: null })
  // `lidaAte` serves the comparison and is not kept in the conversation.
  expect(await conversa('551144445555')).not.toHaveProperty('lidaAte')
})

test('os modelos que faltam vão para análise, e a recusa de um não para os outros', async () => {
  plataforma.modeloRecusado = 'retomar_conversa'
  const { criados, erros } = await modelos(admin)({ orgId, acao: 'criarFaltantes' })
  expect(criados).toContain('recado_da_equipe')
  expect(erros).toEqual([{ nome: 'retomar_conversa', motivo: expect.stringContaining('não cabe na categoria') }])
  plataforma.modeloRecusado = ''
  // The second run creates just the one refused before, which shows that the others were created
  // and are not sent again.
  expect((await modelos(admin)({ orgId, acao: 'criarFaltantes' })).criados).toEqual(['retomar_conversa'])
})

test('o aviso que a plataforma não entregou fica como erro na fila', async () => {
  const item = { estado: 'enviado' } satisfies Partial<ItemDaFilaWhatsApp>
  await banco.gravar(`${RAIZ}/wa_fila/aviso`, item)
  const corpo = { modelo: { nome: 'recado_da_equipe', idioma: 'pt_BR', valores: ['Bia', 'a escala'] } }
  // `filaId` ties the message to its queue item. The failure comes later, as a notice, and through
  // that tie it turns an item already marked as sent into an error with a reason people can read.
  await enviarPeloOficial(servidor, orgId, { para: { telefone: '+51 987 654 321' }, corpo, filaId: 'aviso' })
  expect(plataforma.mandadas.at(-1)!.to).toBe('51987654321')
  await plataforma.contar(plataforma.mandadas.length - 1, 'failed', [{ code: 131026, message: 'Undeliverable' }])
  await servidor.gatilhos.esperar()
  expect(await banco.ler(`${RAIZ}/wa_fila/aviso`)).toMatchObject({
    estado: 'erro',
    motivo: expect.stringContaining('pode não ter WhatsApp'),
  })
})

// Has to be the last test: once disconnected, deliveries get 403 and sends are refused.
test('desconectado, o que ainda chega é recusado', async () => {
  await conectar(admin)({ orgId, acao: 'desconectar' })
  expect(await plataforma.escrever('5511933334444', 'Oi')).toBe(403)
  await expect(enviar(admin)({ orgId, telefone: '551133334444', texto: 'Oi', tipo: 'texto' })).rejects.toThrow(
    'WhatsApp ainda não conectado',
  )
})
