/*
 * Runs the sending of visit reports end to end, against a test server with database, triggers and
 * files, and a test SMTP server whose letters the tests read. Most tests write an execution with
 * `rodar`, wait for the triggers and then call the server functions as supervisor, as admin or
 * from a page with no role. Accounts, clients, posts and routes are created once and shared, so a
 * test that changes one has to put it back if later ones rely on it. Only the letters and the SMTP
 * mode are reset between tests.
 */
import { guardarArquivo, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { documentoPorCaminho, gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { hoje } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { type ExecucaoVisita, montarVisitasDaRota, type VisitaAoPosto } from '../../visitar/visitaEstado'
import type { EnvioDoRelatorioDaVisita } from '../tipos'

/**
 * Opened before the server, which needs its variables to know where to deliver.
 */
const smtp = await abrirSmtpDeTeste()
/**
 * The public address is what lets a letter carry a link. Without it `mandarRelatorioDaVisita`
 * creates no token and refuses to send when there is no attachment either.
 */
const servidor = await abrirServidorDosTestes({
  variaveis: { ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' },
  enderecoPublico: 'https://atalaia.example',
})
const { uids, banco, gatilhos, arquivos } = servidor
const RAIZ = 'orgs/alfa'
const [supervisor, admin, estranho] = [
  await abrirPagina(servidor, 'Colaborador'),
  await abrirPagina(servidor, 'Admin'),
  new PaginaDeTeste(servidor.endereco),
]
afterAll(async () => {
  await Promise.all([supervisor, admin, estranho].map(pagina => pagina.fechar()))
  await smtp.fechar()
})
// Resets the shared object in place, since the tests hold the same `smtp`. Vitest takes a function
// returned from here as a cleanup, and `void` makes sure nothing is returned.
beforeEach(() => void Object.assign(smtp, { cartas: [], modo: 'aceita' }))

const SINDICO = 'sindico@c1.example'
const ZELADOR = 'zelador@c1.example'
const PDF = new TextEncoder().encode('%PDF-1.4\n%%EOF')

/**
 * `typeof import` is only a type: it gives the call its input and output without loading the
 * server module in the test.
 */
const enviar = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./enviarRelatorioDaVisita.funcao')>('enviarRelatorioDaVisita', { nuvem })
const link = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./linkDoRelatorioDaVisita.funcao')>('linkDoRelatorioDaVisita', { nuvem })
const publico = noServidor<typeof import('./relatorioDaVisitaPublico.funcao')>('relatorioDaVisitaPublico', {
  nuvem: estranho.nuvem,
})
/**
 * The key joins execution and post as `idDoEnvio` does, because a route has one report for each
 * post.
 */
const lerEnvio = (execId: string, postoId = 'p1') =>
  banco.ler<EnvioDoRelatorioDaVisita>(`${RAIZ}/visitas_envios/${execId}__${postoId}`)

async function subirPdf(pagina: PaginaDeTeste, uid: string): Promise<string> {
  // The folder carries the uid of whoever uploads, and a PDF from someone else's folder is
  // refused. The random part keeps uploads from overwriting each other.
  const caminho = `${RAIZ}/relatorios/${uid}/r${Math.random().toString(36).slice(2)}.pdf`
  await guardarArquivo(
    referenciaDeArquivo({ nuvem: pagina.nuvem }, caminho),
    new Blob([PDF], { type: 'application/pdf' }),
  )
  return caminho
}

const parada = (postoId: string, clienteId: string) => ({
  postoId,
  postoNome: postoId,
  clienteId,
  clienteNome: clienteId,
  lat: -22.9,
  lng: -43.2,
  raioM: 100,
  ordem: 1,
})
/**
 * The two posts belong to different clients, so a report or letter that mixes them up shows in the
 * assertions.
 */
const rota = {
  nome: 'Norte',
  supervisorId: 'f1',
  data: '2026-11-10',
  diasSemana: [],
  obrigacoes: ['Fachada'],
  paradas: [parada('p1', 'c1'), parada('p2', 'c2')],
  checklistId: null,
  checklistNome: null,
  status: 'Ativa',
}
const foto = (execId: string, nome: string) => `${RAIZ}/visitas/${execId}/${nome}.jpg`

/**
 * Fills in what makes a visit complete here: arrival, the single obligation with its photo, the
 * summary and the signature. It sets no departure, which the test about time on site adds by
 * itself.
 */
const feita = (execId: string, visita: VisitaAoPosto): VisitaAoPosto => ({
  ...visita,
  chegadaEm: '2026-11-10T12:00:00.000Z',
  obrigacoes: [
    {
      nome: 'Fachada',
      feitaEm: '2026-11-10T12:02:00.000Z',
      fotoUrl: null,
      fotos: [foto(execId, `${visita.postoId}-o0-1`)],
    },
  ],
  resumo: 'Tudo em ordem.',
  assinaturaResponsavel: {
    nome: 'Cláudia',
    cargo: 'Síndica',
    em: '2026-11-10T12:20:00.000Z',
    dataUrl: foto(execId, `${visita.postoId}-assinatura-1`),
  },
})

/**
 * Writes the execution with empty visits first and completes the chosen ones in a second write, so
 * that the trigger sees them become complete. The wait at the end lets automatic letters and their
 * records settle before the test asserts. `rotaId` decides whether anything is sent: `sozinha`
 * asks for it, `r1` does not.
 */
async function rodar(id: string, rotaId: string, completos: readonly string[]): Promise<void> {
  const vazias = montarVisitasDaRota(rota)
  const execucao = {
    rotaId,
    rotaNome: 'Norte',
    supervisorId: 'f1',
    supervisorNome: 'Davi',
    data: '2026-11-10',
    permanenciaMinMin: 15,
    trilha: [],
    iniciadaEm: '2026-11-10T11:00:00.000Z',
    finalizadaEm: null,
    status: 'em_andamento' as const,
    clientesIds: ['c1', 'c2'],
    postosIds: ['p1', 'p2'],
    visitas: vazias,
  } satisfies Omit<ExecucaoVisita, 'id'>
  await banco.gravar(`${RAIZ}/visitas_execucoes/${id}`, execucao)
  const visitas = vazias.map(visita => (completos.includes(visita.postoId) ? feita(id, visita) : visita))
  await banco.atualizar(`${RAIZ}/visitas_execucoes/${id}`, { visitas })
  await gatilhos.esperar()
}

// `visitaNaMesa` lets the supervisor in when the account's `funcionarioId` equals the execution's
// `supervisorId`, here `f1`.
await banco.mesclar(`${RAIZ}/usuarios/${uids.Colaborador}`, { funcionarioId: 'f1' })
for (const [cliente, posto] of [
  ['c1', 'p1'],
  ['c2', 'p2'],
]) {
  // These addresses are where the letters are expected: client `c1` gives the one in `SINDICO`.
  await banco.gravar(`${RAIZ}/clientes/${cliente}`, { nome: `Cliente ${cliente}`, email: `sindico@${cliente}.example` })
  await banco.gravar(`${RAIZ}/postos/${posto}`, { nome: `Posto ${posto}`, clienteId: cliente })
}
const postosIds = ['p1', 'p2']
// The two routes share their stops and differ in `enviarRelatorioAoConcluir`, which separates the
// manual tests from the automatic ones.
await banco.gravar(`${RAIZ}/rotas_visitas/r1`, { ...rota, postosIds, enviarRelatorioAoConcluir: false })
await banco.gravar(`${RAIZ}/rotas_visitas/sozinha`, { ...rota, enviarRelatorioAoConcluir: true })

test('o PDF de uma visita completa vai ao cliente do posto, por quem a fez ou pela central', async () => {
  await rodar('v1', 'r1', ['p1'])
  // `r1` does not ask for automatic sending, so a complete visit alone produces no letter.
  expect(smtp.cartas).toEqual([])
  const caminho = await subirPdf(supervisor, uids.Colaborador)
  // Post `p2` was left empty, and the state of the visit is checked before the PDF.
  await expect(enviar(supervisor)({ execId: 'v1', postoId: 'p2', caminho })).rejects.toThrow('não está completa')
  // The admin may reach the visit, but the file lies in the supervisor's folder.
  await expect(enviar(admin)({ execId: 'v1', postoId: 'p1', caminho })).rejects.toThrow('não está na sua pasta')
  // Under another `funcionarioId` the same account is no longer the one who made the route, and
  // the answer is the same as for a visit that does not exist. The value is restored below because
  // later tests use this account.
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Colaborador}`, { funcionarioId: 'outro' })
  await expect(enviar(supervisor)({ execId: 'v1', postoId: 'p1', caminho })).rejects.toThrow('não existe mais')
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Colaborador}`, { funcionarioId: 'f1' })

  expect(await enviar(supervisor)({ execId: 'v1', postoId: 'p1', caminho })).toMatchObject({
    paraMascarado: 'si***@c1.example',
  })
  expect(smtp.cartas).toEqual([
    expect.objectContaining({ para: [SINDICO], texto: expect.stringContaining('em anexo') }),
  ])
  // A manual letter with an attachment also creates the link, since the public address is
  // configured.
  expect(await lerEnvio('v1')).toMatchObject({
    clienteId: 'c1',
    supervisorId: 'f1',
    temLink: true,
    resumo: { data: '2026-11-10', texto: 'Tudo em ordem.' },
    ultimo: { ok: true, origem: 'manual' },
  })
  // The supervisor's page can read this record, so it holds only the masked address; the full ones
  // go to `visitas_leitores`.
  expect(JSON.stringify(await lerEnvio('v1'))).not.toContain(SINDICO)

  smtp.modo = 'recusa'
  await expect(
    enviar(admin)({ execId: 'v1', postoId: 'p1', caminho: await subirPdf(admin, uids.Admin) }),
  ).rejects.toThrow()
  // A failed send merges only the owner fields and `ultimo`, so the `temLink` of the earlier
  // success survives.
  expect(await lerEnvio('v1')).toMatchObject({ temLink: true, ultimo: { ok: false, porNome: expect.any(String) } })
})

// Arrival is at 12:00 and the last signal on site at 12:29. Leaving at 12:30 gives 30 minutes;
// leaving at 14:00 comes 91 minutes after that signal, so the duration counts as unknown, the
// sentence ends at the date and the summary stores null.
test.each([
  ['medida', '12:30', 'em 10/11/2026 e ficou 30 min no local.', 30],
  ['percebida', '14:00', 'em 10/11/2026.', null],
])('com a saída %s, a carta só diz quanto ele ficou se isso se sabe', async (id, hora, frase, minutos) => {
  await rodar(id, 'r1', ['p1'])
  const { visitas } = (await banco.ler<ExecucaoVisita>(`${RAIZ}/visitas_execucoes/${id}`))!
  const saida = { saidaEm: `2026-11-10T${hora}:00.000Z`, ultimoSinalNoLocalEm: '2026-11-10T12:29:00.000Z' }
  // The array is written whole, so the second visit has to be passed along unchanged.
  await banco.atualizar(`${RAIZ}/visitas_execucoes/${id}`, { visitas: [{ ...visitas[0]!, ...saida }, visitas[1]!] })
  await enviar(admin)({ execId: id, postoId: 'p1', caminho: await subirPdf(admin, uids.Admin) })
  expect(smtp.cartas[0]!.texto).toContain(`visitou Posto p1 ${frase}`)
  expect((await lerEnvio(id))?.resumo?.minutos).toBe(minutos)
})

test('a rota que pede manda sozinha o link de cada posto que fica completo, uma vez', async () => {
  await rodar('v2', 'sozinha', ['p1'])
  expect(smtp.cartas.map(({ para }) => para)).toEqual([[SINDICO]])
  expect(await lerEnvio('v2')).toMatchObject({ ultimo: { ok: true, origem: 'automatico' } })
  // `p2` was never completed, so not even a failed attempt is recorded for it.
  expect(await lerEnvio('v2', 'p2')).toBeNull()
  const { visitas } = (await banco.ler<ExecucaoVisita>(`${RAIZ}/visitas_execucoes/v2`))!
  // Emptying the visits and completing them again repeats the transition that triggers the send,
  // and it must not produce a second letter.
  await banco.atualizar(`${RAIZ}/visitas_execucoes/v2`, { visitas: montarVisitasDaRota(rota) })
  await banco.atualizar(`${RAIZ}/visitas_execucoes/v2`, { visitas })
  await gatilhos.esperar()
  expect(smtp.cartas).toHaveLength(1)
})

/** Pede o código como quem recebeu o link, e responde o relatório. */
async function abrirComo(email: string, token: string) {
  // Takes the first letter addressed to `email`, so older ones to the same address must be cleared
  // before, or the code would be searched for in the wrong text. `expect.fail` throws, which makes
  // `waitFor` try again until the letter arrives.
  await publico({ acao: 'pedirCodigo', token, email })
  const carta = await vi.waitFor(() => smtp.cartas.find(({ para }) => para.includes(email)) ?? expect.fail('sem carta'))
  const codigo = /\b\d{6}\b/.exec(carta.texto)![0]
  const { sessao = '' } = await publico({ acao: 'confirmar', token, email, codigo })
  return { sessao, aberto: await publico({ acao: 'abrir', token, sessao }) }
}

test('a visita feita para um cliente não vai ao que ficou depois com o posto', async () => {
  await banco.gravar(`${RAIZ}/clientes/c3`, { nome: 'Cliente c3', email: 'sindico@c3.example' })
  // The post passes from `c2` to `c3`, while the executions written by `rodar` still list `c1` and
  // `c2`.
  await banco.atualizar(`${RAIZ}/postos/p2`, { clienteId: 'c3' })
  await rodar('v5', 'sozinha', ['p2'])
  expect(smtp.cartas).toEqual([])
  const { ultimo, clienteId } = (await lerEnvio('v5', 'p2'))!
  // The refusal is recorded, but `clienteId` is left out of the record because that field decides
  // which client the link belongs to.
  expect([ultimo?.erro, clienteId]).toEqual(['Este posto mudou de cliente depois desta visita', undefined])
  // Ao de então, só por mão de alguém, com o nome dele no papel.
  const caminhoDeAntes = await subirPdf(admin, uids.Admin)
  // Sent by hand, the same visit goes to `c2`, the client the post had on that date.
  await enviar(admin)({ execId: 'v5', postoId: 'p2', caminho: caminhoDeAntes })
  expect(smtp.cartas.map(({ para }) => para)).toEqual([['sindico@c2.example']])
  smtp.cartas.length = 0
  const ler = noServidor<typeof import('./antesEChecklistDaVisita.funcao')>('antesEChecklistDaVisita', admin)
  expect(await ler({ execId: 'v5', postoId: 'p2' })).toMatchObject({ cliente: { id: 'c2', nome: 'Cliente c2' } })
  // O papel da próxima sai com o nome e o telefone do cliente que a parada diz.
  expect(await banco.ler(`${RAIZ}/rotas_visitas/r1`)).toMatchObject({
    clientesIds: ['c1', 'c3'],
    paradas: [{ clienteId: 'c1' }, { clienteId: 'c3', clienteNome: 'Cliente c3' }],
  })
  // A de hoje é do cliente novo, mesmo que a rota ainda cite o de antes.
  await banco.atualizar(`${RAIZ}/visitas_execucoes/v5`, { data: hoje() })
  const caminho = await subirPdf(admin, uids.Admin)
  await enviar(admin)({ execId: 'v5', postoId: 'p2', caminho })
  // With the execution dated today, the post's own history answers `c3`, although `clientesIds`
  // still names `c2`.
  expect(smtp.cartas.map(({ para }) => para)).toEqual([['sindico@c3.example']])
  // O link é o mesmo, e agora diz o nome e as visitas do novo: quem o recebeu pelo de antes já não o abre.
  const { quemAbre } = await link(admin)({ execId: 'v5', postoId: 'p2', acao: 'ver' })
  // The record said `c2` and now says `c3`, so the earlier readers are dropped before the new
  // recipient is added.
  expect(quemAbre?.autorizados).toEqual(['sindico@c3.example'])
  // Trocado antes de o posto se lembrar, responde a rota.
  await banco.apagar(`${RAIZ}/postos/p2`)
  // Recreating the post erases its memory of former clients. What remains is `clientesIds`, which
  // does not contain `c3`, so the client of that day is unknown and even a manual send is refused.
  await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Posto p2', clienteId: 'c3' })
  await expect(enviar(admin)({ execId: 'v5', postoId: 'p2', caminho })).rejects.toThrow('mudou de cliente')
  // Gives `p2` back to `c2` for the tests that follow.
  await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Posto p2', clienteId: 'c2' })
})

test('o supervisor manda o relatório com as correções e as visitas de antes, que ele não lê', async () => {
  await rodar('v4', 'r1', ['p1'])
  const { visitas } = (await banco.ler<ExecucaoVisita>(`${RAIZ}/visitas_execucoes/v4`))!
  const checklist = { modeloId: 'm', nome: 'Ronda', execId: 'ck4', pct: 50 }
  // `with` returns a copy in which only the first visit gains the checklist. The checklist
  // execution written next points back to the same visit and post.
  await banco.atualizar(`${RAIZ}/visitas_execucoes/v4`, { visitas: visitas.with(0, { ...visitas[0]!, checklist }) })
  await banco.gravar(`${RAIZ}/checklists_execucoes/ck4`, { visitaExecId: 'v4', visitaPostoId: 'p1', respostas: [] })
  await banco.gravar(`${RAIZ}/checklists_acoes/a4`, {
    execId: 'ck4',
    itemId: 'i',
    status: 'aberta',
    prazo: '2026-11-20',
  })
  // An earlier report on the same post and client, made by supervisor `f2`. The server function
  // has to bring it into the history even though the caller is `f1`.
  const deOutro = { postoId: 'p1', clienteId: 'c1', supervisorId: 'f2', execId: 'antes' }
  await banco.gravar(`${RAIZ}/visitas_envios/antes__p1`, { ...deOutro, resumo: { data: '2026-11-03', texto: 'Antes' } })

  const ler = noServidor<typeof import('./antesEChecklistDaVisita.funcao')>('antesEChecklistDaVisita', {
    nuvem: supervisor.nuvem,
  })
  const lido = await ler({ execId: 'v4', postoId: 'p1' })
  expect(lido.checklist?.tratativas).toMatchObject([{ itemId: 'i', prazo: '2026-11-20' }])
  expect(lido.historico.map(({ texto }) => texto)).toContain('Antes')
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Colaborador}`, { funcionarioId: 'outro' })
  // Reading follows the same access rule as sending: another `funcionarioId` gets the answer for a
  // visit that does not exist.
  await expect(ler({ execId: 'v4', postoId: 'p1' })).rejects.toThrow('não existe mais')
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Colaborador}`, { funcionarioId: 'f1' })
})

test('a página pública mostra só a visita do posto, a quem tem acesso, até o link ser desativado', async () => {
  // Both posts are completed, and both get photos below, so that anything of `p2` on the page of
  // `p1` would be noticed.
  await rodar('v3', 'sozinha', ['p1', 'p2'])
  for (const nome of ['p1-o0-1', 'p1-assinatura-1', 'p2-o0-1', 'p2-assinatura-1'])
    await arquivos.guardar({ caminho: foto('v3', nome), bytes: fotoDeExemplo(nome) })
  // Do checklist, só as fotos que ficaram nele.
  const doChecklist = (nome: string) => `${RAIZ}/checklists/ck3/${nome}.jpg`
  // Both files are stored, but only `ficou` is cited by an answer of the checklist, so `tirada`
  // must not appear in the report.
  for (const nome of ['ficou', 'tirada'])
    await arquivos.guardar({ caminho: doChecklist(nome), bytes: fotoDeExemplo(nome) })
  await banco.gravar(`${RAIZ}/checklists_execucoes/ck3`, {
    visitaExecId: 'v3',
    visitaPostoId: 'p1',
    // Como o telefone sem sinal ainda o conhecia.
    clienteNome: 'Cliente c2',
    checklistNome: 'Ronda',
    respostas: [{ itemId: 'i', nome: 'Portão', ok: true, fotos: [doChecklist('ficou')] }],
  })
  const { visitas } = (await banco.ler<ExecucaoVisita>(`${RAIZ}/visitas_execucoes/v3`))!
  const checklist = { modeloId: 'm', nome: 'Ronda', execId: 'ck3', pct: 100 }
  await banco.atualizar(`${RAIZ}/visitas_execucoes/v3`, { visitas: visitas.with(0, { ...visitas[0]!, checklist }) })
  const doSindico = smtp.cartas.find(({ para }) => para.includes(SINDICO))!
  const token = /\/relatorio-da-visita\/(\w+)/.exec(doSindico.texto)![1]!
  // The report letter went to the same address from which `abrirComo` will read the code, so it
  // has to go first.
  smtp.cartas.length = 0
  // The token alone opens nothing: without a session the page only learns that it needs a code.
  expect(await publico({ acao: 'abrir', token, sessao: '' })).toEqual({ precisaDeCodigo: true })

  const { aberto } = await abrirComo(SINDICO, token)
  const { relatorio } = aberto
  expect(relatorio).toMatchObject({
    postoNome: 'Posto p1',
    cliente: { nome: 'Cliente c1' },
    permanenciaMinimaMin: 15,
  })
  expect(relatorio!.exec.visitas.map(({ postoId }) => postoId)).toEqual(['p1'])
  // The exact list of keys proves both sides: the cited checklist photo and the two of `p1` are
  // there, and nothing else is.
  expect(Object.keys(relatorio!.fotos).sort()).toEqual([
    doChecklist('ficou'),
    foto('v3', 'p1-assinatura-1'),
    foto('v3', 'p1-o0-1'),
  ])
  // Sem as assinaturas dos endereços: ao acaso, nelas cabe qualquer texto curto.
  expect(JSON.stringify(relatorio).replace(/&s=[\w-]+/g, '')).not.toMatch(/p2|c2|"f1"/)

  // Quem só cuida de um cliente vê a rota, e não mexe no relatório do outro.
  const limitar = (clientesPermitidos: string[]) =>
    banco.mesclar(`${RAIZ}/usuarios/${uids.Admin}`, { permissoes: { clientesPermitidos } })
  // Limited to `c1`, the admin loses sight of `p2`, which belongs to `c2`. The empty list set
  // afterwards means no limit.
  await limitar(['c1'])
  await expect(link(admin)({ execId: 'v3', postoId: 'p2', acao: 'ver' })).rejects.toThrow('não existe mais')
  await limitar([])

  // "Acesso" deixa entrar mais um, e tira-o na hora.
  const daVisita = { execId: 'v3', postoId: 'p1' }
  await expect(link(admin)({ ...daVisita, acao: 'autorizar', email: 'sem arroba', remover: false })).rejects.toThrow()
  await link(admin)({ ...daVisita, acao: 'autorizar', email: ZELADOR, remover: false })
  const outro = await link(supervisor)({ ...daVisita, acao: 'ver' })
  // `SINDICO` was authorised by the automatic letter and appears in `abriram` because of the
  // opening above; `ZELADOR` has been let in but has not opened it yet.
  expect(outro.quemAbre).toMatchObject({ autorizados: [SINDICO, ZELADOR], abriram: [{ email: SINDICO }] })
  const doLink = /\/relatorio-da-visita\/(\w+)/.exec(outro.link!)![1]!
  const doZelador = await abrirComo(ZELADOR, doLink)
  expect(doZelador.aberto.relatorio).toBeDefined()
  // `aindaAbre` is false because nothing else gives this address access.
  expect(await link(admin)({ ...daVisita, acao: 'autorizar', email: ZELADOR, remover: true })).toMatchObject({
    autorizados: [SINDICO],
    aindaAbre: false,
  })
  // The session was obtained while access was valid, and removing the address ends it too.
  await expect(publico({ acao: 'abrir', token: doLink, sessao: doZelador.sessao })).rejects.toThrow('acesso')

  // Quem está no cadastro do cliente não sai por aqui, e quem o tira fica sabendo.
  expect(await link(admin)({ ...daVisita, acao: 'autorizar', email: SINDICO, remover: true })).toMatchObject({
    autorizados: [],
    aindaAbre: true,
  })

  await link(admin)({ ...daVisita, acao: 'revogar' })
  // The token from the letter and the one returned by `ver` lead to the same report, and revoking
  // has to kill both.
  for (const morto of [token, doLink])
    await expect(publico({ acao: 'abrir', token: morto, sessao: '' })).rejects.toMatchObject({ code: 'not-found' })
  expect(await link(admin)({ ...daVisita, acao: 'ver' })).toMatchObject({ link: null })

  // Quem fez a rota vê como foi o envio; os endereços do cliente, ninguém os lê de uma página.
  const ler = (colecao: string) =>
    lerDocumento(documentoPorCaminho(supervisor.banco, `${RAIZ}/${colecao}/v3__p1`)).then(
      lido => lido.exists(),
      () => false,
    )
  // A refused read counts as false in `ler`, so the second value shows that the supervisor cannot
  // get at the list of addresses.
  expect([await ler('visitas_envios'), await ler('visitas_leitores')]).toEqual([true, false])
})

test('do posto que ficou sem cliente, ou cujo cliente de então se apagou, a visita não passa a ser de outro', async () => {
  // Recreates `p2` so that its history holds nothing but the change made next, from `c2` to no
  // client.
  await banco.apagar(`${RAIZ}/postos/p2`)
  await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Posto p2', clienteId: 'c2' })
  await banco.atualizar(`${RAIZ}/postos/p2`, { clienteId: null })
  await rodar('v6', 'r1', ['p2'])
  const daVisita = { execId: 'v6', postoId: 'p2' }
  await enviar(admin)({ ...daVisita, caminho: await subirPdf(admin, uids.Admin) })
  // The post has no client now, but its history still names `c2` for the day of the visit, and a
  // manual send may use it.
  expect(smtp.cartas.map(({ para }) => para)).toEqual([['sindico@c2.example']])
  await banco.atualizar(`${RAIZ}/postos/p2`, { clienteId: 'c1' })
  await banco.apagar(`${RAIZ}/clientes/c2`)
  const ler = noServidor<typeof import('./antesEChecklistDaVisita.funcao')>('antesEChecklistDaVisita', admin)
  // With `c2` deleted, the id stays and the name is empty. Falling back to the post's present
  // client would put `c1` on the paper.
  expect(await ler(daVisita)).toMatchObject({ cliente: { id: 'c2', nome: '' } })
})

test('de quem já fez sair hoje os e-mails que lhe cabem, o relatório espera que alguém o mande', async () => {
  // The 300 recipients are charged to the supervisor through `causadaPor`, which uses up that
  // account's sends for the day.
  await enviarAviso(servidor, {
    ambiente: 'alfa',
    aviso: 'eventos.convite',
    causadaPor: uids.Colaborador,
    para: Array.from({ length: 300 }, (_, i) => `p${i}@cliente.example`),
    carta: { assunto: 'Convite', texto: 'Venha.' },
  })
  // Discards the invitations so that the count at the end covers only the report.
  smtp.cartas = []
  // Nothing is completed here, because the write that triggers the send must come from the
  // supervisor.
  await rodar('v7', 'sozinha', [])
  const execucao = documentoPorCaminho(supervisor.banco, `${RAIZ}/visitas_execucoes/v7`)
  const [primeira, ...outras] = montarVisitasDaRota(rota)
  // Written from the supervisor's own page, so the automatic letter is attributed to that account
  // and meets its limit.
  await gravarDocumento(execucao, { visitas: [feita('v7', primeira!), ...outras] }, { merge: true })
  await gatilhos.esperar()
  const erro = expect.stringContaining('o que esta pessoa gravou já fez sair hoje 300 e-mails')
  expect(await lerEnvio('v7')).toMatchObject({ ultimo: { ok: false, erro } })
  // The manual send passes no `causadaPor`, so the supervisor's used-up limit does not stop it.
  await enviar(admin)({ execId: 'v7', postoId: 'p1', caminho: await subirPdf(admin, uids.Admin) })
  expect(smtp.cartas).toHaveLength(1)
})
