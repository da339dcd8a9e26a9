/*
 * Runs visit routes from start to end against a test server, with three signed-in pages acting as
 * supervisor, admin and guard. Writes made through a page are the ones that can be refused; the
 * server's own banco prepares states and reads results. Triggers run after a write, so a test
 * waits on gatilhos.esperar() before it checks what they changed. The tests share one database and
 * run in order: the second goes on with the execution v1 that the first created, and changes to
 * accounts are undone at the end of the test that made them.
 */
import {
  apagarDocumento,
  atualizarDocumento,
  documentoPorCaminho,
  gravarDocumento,
  tirarDaLista,
  unirNaLista,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje, paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { Ator } from '@/sessao/permissoes/ator'
import { decideEncerramento } from '../direitos'
import { lerExecucaoVisita } from '../leitura'
import {
  aindaSeFaz,
  type ExecucaoVisita,
  montarVisitasDaRota,
  pedirEncerramento,
  situacaoDaExecucaoVisita,
  type VisitaAoPosto,
} from '../visitaEstado'

/**
 * The mail server has to be open first, because its variables are spread into those the test
 * server starts with.
 */
const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({ variaveis: { ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' } })
const { uids, banco, gatilhos } = servidor
const RAIZ = 'orgs/alfa'
const NEGADO = { code: 'permission-denied' }
const [supervisor, admin, guarda] = [
  await abrirPagina(servidor, 'Operacional'),
  await abrirPagina(servidor, 'Admin'),
  await abrirPagina(servidor, 'Colaborador'),
]
afterAll(async () => {
  await Promise.all([supervisor, admin, guarda].map(pagina => pagina.fechar()))
  await smtp.fechar()
})
// Gives each test an empty list of letters, so that the exact count checked after a decision holds
// no letter from an earlier test.
beforeEach(() => void Object.assign(smtp, { cartas: [], modo: 'aceita' }))

/**
 * Builds the reference on the page's own connection, so a write through it is made as that user.
 * The same path written through banco would not show whether the user may do it.
 */
const em = (pagina: PaginaDeTeste, caminho: string) => documentoPorCaminho(pagina.banco, `${RAIZ}/${caminho}`)
const decidir = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./decidirEncerramentoDaRota.funcao')>('decidirEncerramentoDaRota', { nuvem })
const ler = (id: string) => banco.ler<ExecucaoVisita>(`${RAIZ}/visitas_execucoes/${id}`)

// Ties the accounts to the employees f1 and f2 used as supervisorId below. The e-mail is where
// avisarSupervisor will find the person who did the route.
await banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, { funcionarioId: 'f1', email: 'davi@atalaia.example' })
await banco.mesclar(`${RAIZ}/usuarios/${uids.Colaborador}`, { funcionarioId: 'f2' })
// The client of a post is read from here by clientesDoDia, so these two pairs, p1 with c1 and p2
// with c2, must agree with the stops the tests build.
await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })
await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Doca', clienteId: 'c2' })

/**
 * The stops all share one point and one ordem: arrivals and departures are written by hand in
 * these tests, and no position is run through the fence.
 */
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
const rota = {
  nome: 'Norte',
  supervisorId: 'f1',
  data: hoje(),
  diasSemana: [],
  obrigacoes: ['Fachada'],
  status: 'Ativa',
  paradas: [parada('p1', 'c1')],
  checklistId: null,
  checklistNome: null,
}
await gravarDocumento(em(admin, 'rotas_visitas/r1'), rota)

/**
 * Writes what a phone would send on starting a route. resto is spread last and can replace any
 * field; postosIds is left out on purpose of the checks, since the server has to fill it in.
 */
const comecar = (pagina: PaginaDeTeste, id: string, resto: object = {}) =>
  gravarDocumento(em(pagina, `visitas_execucoes/${id}`), {
    rotaId: 'r1',
    rotaNome: 'Norte',
    supervisorId: 'f1',
    supervisorNome: 'Davi',
    data: hoje(),
    trilha: [],
    iniciadaEm: agoraEmISO(),
    finalizadaEm: null,
    status: 'em_andamento',
    clientesIds: ['c1'],
    visitas: montarVisitasDaRota(rota),
    ...resto,
  })

test('só o supervisor da rota a faz, e ninguém a apaga enquanto isso', async () => {
  await comecar(supervisor, 'v1')
  // Neither the execution nor the route was sent with postosIds, and the route came without
  // clientesIds too, so these values can only have been derived from the visits and stops.
  expect(await ler('v1')).toMatchObject({ postosIds: ['p1'] })
  expect(await banco.ler(`${RAIZ}/rotas_visitas/r1`)).toMatchObject({ postosIds: ['p1'], clientesIds: ['c1'] })
  // The guard's account is f2. It is refused both when it names f1 as supervisor and when it names
  // itself; the supervisor is then refused for naming c2, a client that r1, with its single stop
  // p1, does not have.
  await expect(comecar(guarda, 'v2')).rejects.toMatchObject(NEGADO)
  await expect(comecar(guarda, 'v2', { supervisorId: 'f2' })).rejects.toMatchObject(NEGADO)
  await expect(comecar(supervisor, 'v2', { clientesIds: ['c2'] })).rejects.toMatchObject(NEGADO)
  await expect(apagarDocumento(em(admin, 'rotas_visitas/r1'))).rejects.toThrow('ela está sendo feita agora')

  // Um posto acrescentado a meio traz o cliente dele.
  const visitas = [...(await ler('v1'))!.visitas, { postoId: 'p2', chegadaEm: null, saidaEm: null, obrigacoes: [] }]
  // p2 enters through the visits alone, with its client c2 declared beside it. The copy without
  // the trail is read straight after the update, with no wait for triggers, so it has to be up to
  // date by then.
  await atualizarDocumento(em(supervisor, 'visitas_execucoes/v1'), { visitas, clientesIds: ['c1', 'c2'] })
  expect(await ler('v1')).toMatchObject({ postosIds: ['p1', 'p2'] })
  const semTrilha = await banco.ler<ExecucaoVisita>(`${RAIZ}/visitas_sem_trilha/v1`)
  expect(semTrilha).toMatchObject({ data: hoje(), visitas, postosIds: ['p1', 'p2'], clientesIds: ['c1', 'c2'] })
  expect(semTrilha).not.toHaveProperty('trilha')
})

test('quem pede não decide; recusada, a rota continua, e o supervisor recebe a resposta', async () => {
  // The request is built from the stored execution each time, so the second one, made after the
  // refusal, already carries the refused request in encerramentosAnteriores.
  const pedir = async () => {
    const pedido = pedirEncerramento((await ler('v1'))!, {
      motivo: 'Posto fechado',
      justificativa: 'O portão não abriu.',
      porUid: uids.Operacional,
      porNome: 'Davi',
      agoraISO: agoraEmISO(),
    })
    if (!pedido.ok) throw new Error(pedido.erro)
    return pedido.patch
  }
  const minha = em(supervisor, 'visitas_execucoes/v1')
  // The same patch is sent twice. With the status raised to encerrada_justificada it is refused,
  // and as pedirEncerramento built it it goes through, so the status alone makes the difference.
  const aprovado = { ...(await pedir()), status: 'encerrada_justificada' }
  await expect(atualizarDocumento(minha, aprovado)).rejects.toMatchObject(NEGADO)
  await atualizarDocumento(minha, await pedir())
  await gatilhos.esperar()

  const pedido = { execId: 'v1', decisao: 'recusar', motivo: 'Volte ao posto depois das 20h.' } as const
  // The three failures stop at different steps. The supervisor gets past the role, reach and
  // pending checks and falls on decideEncerramento; the guard is stopped by role; the admin's
  // empty reason fails before the transaction starts. None of them touches the request, which is
  // still pending for the real decision below.
  await expect(decidir(supervisor)(pedido)).rejects.toMatchObject({
    message: expect.stringContaining('peça a um colega'),
  })
  await expect(decidir(guarda)(pedido)).rejects.toMatchObject(NEGADO)
  await expect(decidir(admin)({ ...pedido, motivo: '' })).rejects.toMatchObject({
    message: expect.stringContaining('Escreva o motivo'),
  })
  expect(await banco.ler(`${RAIZ}/aprovacoes/rota-visita__v1`)).toMatchObject({ aprovadores: [uids.Admin] })
  await decidir(admin)(pedido)
  expect(situacaoDaExecucaoVisita((await ler('v1'))!)).toBe('recusada')
  // One letter exactly: the failed attempts above sent none, since the notice is only reached when
  // the transaction succeeds.
  expect(smtp.cartas).toEqual([expect.objectContaining({ para: ['davi@atalaia.example'] })])
  // The first refusal put the status back to em_andamento, so the repeated call no longer finds a
  // route waiting for approval.
  await expect(decidir(admin)(pedido)).rejects.toMatchObject({ message: 'Este pedido já foi decidido.' })

  // O pedido recusado fica na história, e ela não se reescreve.
  const outro = await pedir()
  // Emptying encerramentosAnteriores would wipe out the refusal. Only the patch that keeps it is
  // accepted, and the approval that follows must still show that refusal with its reason.
  await expect(atualizarDocumento(minha, { ...outro, encerramentosAnteriores: [] })).rejects.toMatchObject(NEGADO)
  await atualizarDocumento(minha, outro)
  await decidir(admin)({ execId: 'v1', decisao: 'aprovar', motivo: null })
  expect(await ler('v1')).toMatchObject({
    status: 'encerrada_justificada',
    encerramento: { decisao: 'aprovada', decididoPorUid: uids.Admin },
    encerramentosAnteriores: [{ decisao: 'recusada', motivoRecusa: pedido.motivo }],
  })
  await expect(atualizarDocumento(minha, { status: 'em_andamento' })).rejects.toMatchObject(NEGADO)
})

// No visit of v3 was made, so its concluida is judged concluida_sem_completar and the
// rotaConcluida trigger turns it into a request. The request takes its pedidoEm from the
// finalizadaEm the phone sent, not from the moment the trigger ran.
test('a que chega concluída sem estar completa vira um pedido', async () => {
  await comecar(supervisor, 'v3')
  const finalizadaEm = agoraEmISO()
  await atualizarDocumento(em(supervisor, 'visitas_execucoes/v3'), { status: 'concluida', finalizadaEm })
  await gatilhos.esperar()
  expect(await ler('v3')).toMatchObject({
    status: 'aguardando_aprovacao',
    encerramento: { origem: 'servidor', decisao: 'pendente', pedidoEm: finalizadaEm },
  })
  await expect(decidir(supervisor)({ execId: 'v3', decisao: 'aprovar', motivo: null })).rejects.toThrow()
})

// Here the actor has no perfil and the execution names no supervisor. Having nothing on both sides
// must not be taken for being the same person, or nobody without a record could decide.
test('a rota de quem já saiu do sistema decide-a qualquer um da base, também quem não tem ficha', () => {
  const semFicha = { papeis: ['Admin'], uid: 'u', perfil: null } as unknown as Ator
  expect(decideEncerramento(semFicha, lerExecucaoVisita({ status: 'aguardando_aprovacao' }))).toBe(true)
})

test('a rota feita sem sinal entra, mesmo que a base já a tenha apagado ou passado a outra pessoa', async () => {
  const deAntes = { rotaId: 'r2', clientesIds: ['c1'] }
  await gravarDocumento(em(admin, 'rotas_visitas/r2'), rota)
  // The route passes from f1 with p1 to f2 with p2. What the first supervisor still holds on the
  // phone is the earlier state, and v4 is started with that: client c1 and supervisor f1.
  await atualizarDocumento(em(admin, 'rotas_visitas/r2'), { supervisorId: 'f2', paradas: [parada('p2', 'c2')] })
  await comecar(supervisor, 'v4', deAntes)
  await atualizarDocumento(em(supervisor, 'visitas_execucoes/v4'), { status: 'concluida', finalizadaEm: agoraEmISO() })
  // Deleting works now because v4 has left em_andamento. v5 then starts on a route that is gone,
  // while r3, which never existed, is refused, and so is c2, which r2 only had after it passed to
  // f2.
  await apagarDocumento(em(admin, 'rotas_visitas/r2'))
  await comecar(supervisor, 'v5', deAntes)
  expect(await ler('v5')).toMatchObject({ status: 'em_andamento' })
  await expect(comecar(supervisor, 'v6', { ...deAntes, rotaId: 'r3' })).rejects.toMatchObject(NEGADO)
  await expect(comecar(supervisor, 'v6', { ...deAntes, clientesIds: ['c2'] })).rejects.toMatchObject(NEGADO)
  // O que não é um dia não abre a porta a quem a teve há meses.
  const haMeses = { rotaId: 'r4', supervisorId: 'f1', clientesIds: ['c1'], ate: somarDias(hoje(), -90) }
  // Written directly to stand for a route that stopped being this supervisor's 90 days ago.
  await banco.gravar(`${RAIZ}/rotas_visitas_anteriores/r4`, haMeses)
  const torta = { ...deAntes, rotaId: 'r4', data: `${somarDias(hoje(), -1)}x` }
  await expect(comecar(supervisor, 'v6', torta)).rejects.toMatchObject(NEGADO)
})

test('a visita que chega tarde é do cliente que o posto tinha no dia, e não do que o telefone conhecia', async () => {
  const [vespera, virada] = [somarDias(hoje(), -2), somarDias(hoje(), -1)]
  await banco.gravar(`${RAIZ}/postos/p9`, { nome: 'Pátio', clienteId: 'c1' })
  await gravarDocumento(em(admin, 'rotas_visitas/r9'), { ...rota, paradas: [parada('p9', 'c1')] })
  // p9 belongs to c2 from yesterday on and to c1 before that. Both executions below are sent with
  // c1: the one dated two days ago keeps it, and the one dated yesterday has to end with c2.
  await banco.atualizar(`${RAIZ}/postos/p9`, { clienteId: 'c2', valeDesde: virada })
  await gatilhos.esperar()
  const visitas = montarVisitasDaRota({ ...rota, paradas: [parada('p9', 'c1')] })
  const doTelefone = { rotaId: 'r9', clientesIds: ['c1'], visitas }
  await comecar(supervisor, 'de-antes', { ...doTelefone, data: vespera })
  await comecar(supervisor, 'de-depois', { ...doTelefone, data: virada })
  // O telefone ainda não leu a resposta, e repete o que sabia.
  await gatilhos.esperar()
  // The phone sends c1 over the c2 already corrected. That changes clientesIds again, so the
  // clientesDaRota trigger runs once more and has to reach c2 a second time.
  await atualizarDocumento(em(supervisor, 'visitas_execucoes/de-depois'), {
    visitas,
    clientesIds: ['c1'],
    visitasLidas: visitas,
  })
  await gatilhos.esperar()
  expect(await ler('de-antes')).toMatchObject({ clientesIds: ['c1'] })
  expect(await ler('de-depois')).toMatchObject({ clientesIds: ['c2'] })
  expect(await banco.ler(`${RAIZ}/visitas_sem_trilha/de-depois`)).toMatchObject({ clientesIds: ['c2'] })

  // Há dias sem sinal, ainda diz o cliente que o posto tinha quando leu a rota.
  await banco.gravar(`${RAIZ}/postos/p8`, { nome: 'Portaria', clienteId: 'c1' })
  // The client changed five days ago while the phone still says c1 for a route dated today. With
  // the account limited to c1, the start must be accepted and the stored client must still become
  // c2.
  await banco.atualizar(`${RAIZ}/postos/p8`, { clienteId: 'c2', valeDesde: somarDias(hoje(), -5) })
  await gatilhos.esperar()
  const comoE = { ...rota, paradas: [parada('p8', 'c2')] }
  await gravarDocumento(em(admin, 'rotas_visitas/r8'), comoE)
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { clientesPermitidos: ['c1'] } })
  await comecar(supervisor, 'ha-dias', { rotaId: 'r8', clientesIds: ['c1'], visitas: montarVisitasDaRota(comoE) })
  await gatilhos.esperar()
  expect(await ler('ha-dias')).toMatchObject({ clientesIds: ['c2'] })
  // Quem só cuida do cliente de antes acaba a que começou.
  await atualizarDocumento(em(supervisor, 'visitas_execucoes/ha-dias'), { finalizadaEm: agoraEmISO() })
  // Lifts the limit to c1, which would otherwise hold for every later test that uses the
  // supervisor's account.
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { clientesPermitidos: [] } })
})

test('com dois telefones na mesma rota, o que chega por último não desfaz o que o outro fez', async () => {
  const paradas = [parada('p1', 'c1'), parada('p2', 'c2')]
  await comecar(supervisor, 'v7', { visitas: montarVisitasDaRota({ ...rota, paradas }) })
  const visitasLidas = lerExecucaoVisita(await ler('v7')).visitas
  // Sends the whole list of visits, as a phone does, with one visit changed, plus visitasLidas,
  // the list the phone had read. The difference between the two tells what this phone did and what
  // it merely repeats.
  const fazer = (postoId: string, feito: object) =>
    atualizarDocumento(em(supervisor, 'visitas_execucoes/v7'), {
      visitas: visitasLidas.map(visita => (visita.postoId === postoId ? { ...visita, ...feito } : visita)),
      clientesIds: ['c1'],
      visitasLidas,
    })
  // Both writes start from the same reading. The one for p2 still carries p1 without an arrival,
  // and the one for p1 carries p2 without a summary; if the last list simply replaced the other,
  // one of the two would be lost.
  await Promise.all([fazer('p1', { chegadaEm: agoraEmISO() }), fazer('p2', { resumo: 'Tudo certo.' })])
  const feita = {
    postosIds: ['p1', 'p2'],
    visitas: [{ chegadaEm: expect.any(String) }, { chegadaEm: null, resumo: 'Tudo certo.' }],
  }
  expect(await ler('v7')).toMatchObject(feita)
  // visitasLidas only serves the merge and must not stay in the stored document.
  expect(await ler('v7')).not.toHaveProperty('visitasLidas')
  expect(await banco.ler(`${RAIZ}/visitas_sem_trilha/v7`)).toMatchObject(feita)

  // O que um entrega tarde não diz com qual a pessoa anda agora, nem por onde; o que tem o relógio adiantado não segura os outros.
  const estava = (aparelho: string, haMin: number) => {
    const aparelhoEm = paraISO(Date.now() - haMin * 60_000)
    return { aparelho, aparelhoEm, ultimaPosicao: { lat: -22.9, lng: -43.2, em: aparelhoEm } }
  }
  const [tarde, este, adiantado, depois] = [estava('um', 90), estava('este', 30), estava('um', -90), estava('este', 5)]
  // Each row starts from the state the row before left, so their order matters. The reading from
  // 90 minutes ago does not replace the one from 30 minutes ago. The one 90 minutes ahead is
  // accepted, yet the next, 5 minutes old, still replaces it although its time is earlier.
  for (const [chega, fica] of [
    [este, este],
    [tarde, este],
    [adiantado, adiantado],
    [depois, depois],
  ]) {
    await atualizarDocumento(em(supervisor, 'visitas_execucoes/v7'), { ...chega })
    expect(await ler('v7')).toMatchObject({ ...fica })
  }

  // Um já pediu o encerramento quando o outro volta a ter sinal.
  await banco.atualizar(`${RAIZ}/visitas_execucoes/v7`, { status: 'aguardando_aprovacao' })
  // The base of this write is still the first reading, where p2 had no summary. The new summary of
  // p1 goes in during the wait for approval, and that of p2 stays.
  await fazer('p1', { resumo: 'Portão trocado.' })
  expect(await ler('v7')).toMatchObject({ visitas: [{ resumo: 'Portão trocado.' }, { resumo: 'Tudo certo.' }] })
  await expect(
    atualizarDocumento(em(supervisor, 'visitas_execucoes/v7'), { status: 'em_andamento' }),
  ).rejects.toMatchObject(NEGADO)
})

test('a rota que dois telefones acabaram sem saberem um do outro fecha-se na última saída; de carro, espera pelo painel', async () => {
  const comOsDois = { ...rota, paradas: [parada('p1', 'c1'), parada('p2', 'c2')] }
  // Ao que já fechou ninguém vai, e a rota começa sem ele.
  await banco.gravar(`${RAIZ}/postos/fechado`, { nome: 'Fechado', clienteId: 'c1', status: 'Inativo' })
  // The route has three stops and the execution begins with two. fecharSeAcabou leaves closed
  // posts out before comparing, so the inactive one does not count as a new stop and does not keep
  // the route open.
  const comOFechado = { ...comOsDois, paradas: [...comOsDois.paradas, parada('fechado', 'c1')] }
  await gravarDocumento(em(admin, 'rotas_visitas/r2'), comOFechado)
  const [cedo, tarde] = [20, 5].map(haMin => paraISO(Date.now() - haMin * 60_000)) as [string, string]
  const acabar = async (id: string, resto: object = {}) => {
    await comecar(supervisor, id, { rotaId: 'r2', visitas: montarVisitasDaRota(comOsDois), ...resto })
    // Read once, before either visit: both calls to fazer use it, so the second does not know of
    // the first, like two phones that have not heard of each other.
    const visitasLidas = lerExecucaoVisita(await ler(id)).visitas
    const fazer = (postoId: string, saidaEm: string) => {
      const obrigacoes = [{ nome: 'Fachada', feitaEm: cedo, fotoUrl: null, fotos: [] }]
      const assinaturaResponsavel = { nome: 'Rita', cargo: '', dataUrl: 'data:image/png;base64,iVBORw0KGgo=', em: cedo }
      const feita = {
        chegadaEm: cedo,
        saidaEm,
        obrigacoes,
        resumo: 'Tudo certo.',
        resumoEm: cedo,
        assinaturaResponsavel,
      }
      const visitas = visitasLidas.map(visita => (visita.postoId === postoId ? { ...visita, ...feita } : visita))
      return atualizarDocumento(em(supervisor, `visitas_execucoes/${id}`), {
        visitas,
        clientesIds: ['c1'],
        visitasLidas,
      })
    }
    // The later departure is written first. After it p1 is still to be visited and the route stays
    // open; then p1 arrives with a departure 20 minutes old. finalizadaEm has to be the latest
    // departure, 5 minutes ago, and not that of the last write.
    await fazer('p2', tarde)
    await gatilhos.esperar()
    expect(await ler(id)).toMatchObject({ status: 'em_andamento' })
    await fazer('p1', cedo)
    await gatilhos.esperar()
    return ler(id)
  }
  expect(await acabar('a-dois')).toMatchObject({ status: 'concluida', finalizadaEm: tarde })
  // The same two complete visits, but with the person's own car faltaOPainelFinal still asks for
  // the final panel, so acabou is false and no trigger closes the route.
  expect(await acabar('de-carro', { veiculoProprio: true })).toMatchObject({ status: 'em_andamento' })
})

test('o posto que a base acrescenta a meio e volta a tirar só conta se alguém já lá foi, ainda que se saiba tarde', async () => {
  const [iniciadaEm, cedo, tarde] = [60, 20, 5].map(haMin => paraISO(Date.now() - haMin * 60_000)) as [
    string,
    string,
    string,
  ]
  const visitada = {
    ...{ chegadaEm: cedo, saidaEm: tarde, resumo: 'Tudo certo.', resumoEm: cedo },
    obrigacoes: [{ nome: 'Fachada', feitaEm: cedo, fotoUrl: null, fotos: [] }],
    assinaturaResponsavel: { nome: 'Rita', cargo: '', dataUrl: 'rita.png', em: cedo },
  }
  const daRota = em(admin, 'rotas_visitas/r7')
  const comAMais = [parada('p1', 'c1'), parada('p2', 'c2')]
  await gravarDocumento(daRota, rota)
  const ids = ['meio-escrita', 'por-visitar', 'visitado', 'sem-sinal', 'por-acabar', 'so-na-rota', 'a-caminho'] as const
  // paradas records the stops each execution began with; semAsTiradas removes nothing without it.
  // They also share one iniciadaEm, and since foiAUltima looks for a strictly later start, each of
  // them counts as the last one of r7.
  for (const id of ids) await comecar(supervisor, id, { rotaId: 'r7', paradas: rota.paradas, iniciadaEm })
  await atualizarDocumento(daRota, { paradas: comAMais })
  // Sends both stops, whatever the execution holds: a visit comes from the reading if it is there,
  // otherwise new from the route, and feitas is laid over it. Passing lidas makes the phone work
  // from an old reading instead of what is stored now.
  const fazer = async (id: string, feitas: Record<string, object>, lidas?: VisitaAoPosto[]) => {
    const visitasLidas = lidas ?? lerExecucaoVisita(await ler(id)).visitas
    const visitas = montarVisitasDaRota({ ...rota, paradas: comAMais }).map(visita => ({
      ...(visitasLidas.find(({ postoId }) => postoId === visita.postoId) ?? visita),
      ...feitas[visita.postoId],
    }))
    const campos = { visitas, clientesIds: ['c1', 'c2'], visitasLidas }
    await atualizarDocumento(em(supervisor, `visitas_execucoes/${id}`), campos)
    await gatilhos.esperar()
  }
  await fazer('por-visitar', { p1: visitada })
  await fazer('visitado', { p1: visitada, p2: { ...visitada, saidaEm: null } })
  await fazer('sem-sinal', {})
  await fazer('por-acabar', {})
  await fazer('a-caminho', { p1: visitada })
  // Esta acabou antes de o telefone saber do posto novo.
  const visitasLidas = lerExecucaoVisita(await ler('so-na-rota')).visitas
  const soComUm = { visitas: visitasLidas.map(visita => ({ ...visita, ...visitada })), clientesIds: ['c1'] }
  await atualizarDocumento(em(supervisor, 'visitas_execucoes/so-na-rota'), { ...soComUm, visitasLidas })
  await gatilhos.esperar()
  // All its visits are complete, but r7 has p2, which the execution does not know.
  // comAsParadasNovas therefore returns something new and fecharSeAcabou leaves it open.
  expect(await ler('so-na-rota')).toMatchObject({ status: 'em_andamento', postosIds: ['p1'] })
  // A list of visits set to null is among the ongoing executions that postoTirado goes through one
  // by one. If reading it threw, the loop would stop and the ones after it would not be handled.
  await atualizarDocumento(em(supervisor, 'visitas_execucoes/meio-escrita'), { visitas: null })
  // Kept as the memory of a phone that knows both stops and has visited neither. Later writes use
  // it as their reading after p2 has left the route.
  const comOsDois = lerExecucaoVisita(await ler('sem-sinal')).visitas
  expect(await ler('por-visitar')).toMatchObject({ status: 'em_andamento', postosIds: ['p1', 'p2'] })

  // p2 leaves the route. Unvisited, it goes from the visits too, and postosTirados notes when.
  // What is left in these three is p1 alone, already done, so they close with its departure as
  // finalizadaEm.
  await atualizarDocumento(daRota, { paradas: rota.paradas })
  await gatilhos.esperar()
  const como = async (id: string) => {
    const { status, postosIds, clientesIds } = (await ler(id))!
    return [status, postosIds, clientesIds]
  }
  // Era só o que lhes faltava: fecham-se com a última saída.
  for (const id of ['por-visitar', 'so-na-rota', 'a-caminho']) {
    expect(await como(id)).toEqual(['concluida', ['p1'], ['c1']])
    expect(await ler(id)).toMatchObject({ finalizadaEm: tarde })
  }
  // De volta na rota que passou a outra pessoa, é ela que lá vai.
  await atualizarDocumento(daRota, { paradas: comAMais, supervisorId: 'f2' })
  await gatilhos.esperar()
  expect(await como('por-visitar')).toEqual(['concluida', ['p1'], ['c1']])
  await atualizarDocumento(daRota, { paradas: rota.paradas, supervisorId: 'f1' })
  // Tirado por engano: de volta à rota, ainda se lá vai. À que já lá foi não falta nada.
  await atualizarDocumento(daRota, { paradas: comAMais })
  await gatilhos.esperar()
  for (const id of ['por-visitar', 'so-na-rota']) {
    expect(await ler(id)).toMatchObject({ status: 'em_andamento', finalizadaEm: null })
  }
  await atualizarDocumento(daRota, { paradas: rota.paradas })
  await gatilhos.esperar()
  expect(await como('por-visitar')).toEqual(['concluida', ['p1'], ['c1']])
  // In visitado someone had arrived at p2, and an arrival is enough for semAsTiradas to keep it.
  // In sem-sinal nobody had, so only p1 remains.
  expect(await como('visitado')).toEqual(['em_andamento', ['p1', 'p2'], ['c1', 'c2']])
  expect(await como('sem-sinal')).toEqual(['em_andamento', ['p1'], ['c1']])
  // Sem sinal, um telefone ainda conta com ele, e o outro já lá tinha ido.
  await fazer('por-acabar', {}, lerExecucaoVisita({ visitas: montarVisitasDaRota(rota) }).visitas)
  expect(await como('por-acabar')).toEqual(['em_andamento', ['p1'], ['c1']])
  // Here p2 comes with an arrival, so it stays although the route no longer has it, and its client
  // c2 returns with it. The route remains open because p1 has not been visited.
  await fazer('sem-sinal', { p2: visitada }, comOsDois)
  expect(await como('sem-sinal')).toEqual(['em_andamento', ['p1', 'p2'], ['c1', 'c2']])
  // The late visit also enters a route already concluded, and being complete it does not change
  // the status. The empty object leaves p1 out of the comparison.
  await fazer('por-visitar', { p2: visitada }, comOsDois)
  expect(await ler('por-visitar')).toMatchObject({ status: 'concluida', visitas: [{}, { resumo: 'Tudo certo.' }] })
  // O sinal volta com ele ainda no posto: acaba a visita.
  const comoVai = async () => {
    const execucao = lerExecucaoVisita(await ler('a-caminho'))
    return [situacaoDaExecucaoVisita(execucao), aindaSeFaz(execucao)]
  }
  // Only an arrival at p2 reaches a route that is already concluida. It now counts as
  // concluida_sem_completar, but the rotaConcluida trigger requires a status that was not
  // concluida before, so no request is opened and the visit can still be finished.
  await fazer('a-caminho', { p2: { chegadaEm: tarde } }, comOsDois)
  expect(await comoVai()).toEqual(['concluida_sem_completar', true])
  // With the tasks, summary and signature in, the visit is complete even though saidaEm is still
  // null, and there is nothing left to do on the route.
  await fazer('a-caminho', { p2: { ...visitada, chegadaEm: tarde, saidaEm: null } })
  expect(await comoVai()).toEqual(['concluida', false])
  // Começada de novo, é nessa que se vai ao posto que volta.
  await comecar(supervisor, 'de-novo', { rotaId: 'r7', paradas: rota.paradas })
  await atualizarDocumento(daRota, { paradas: comAMais })
  await gatilhos.esperar()
  expect(await como('so-na-rota')).toEqual(['concluida', ['p1'], ['c1']])
})

test('a rota que ficou aberta noutro dia sem quem a acabe espera pela base, que só a pode encerrar', async () => {
  // The days sit on either side of the limit: seven days back is still left alone and eight is
  // closed. The order of the keys is the order of the results that passarAManha returns, with
  // today's route last.
  const dias = { ontem: somarDias(hoje(), -1), limite: somarDias(hoje(), -7), antiga: somarDias(hoje(), -8) }
  for (const [id, data] of Object.entries(dias)) {
    const ultimaPosicao = { lat: -22.9, lng: -43.2, em: `${data}T21:00:00.000Z` }
    await comecar(supervisor, `esquecida-${id}`, { data, iniciadaEm: `${data}T12:00:00.000Z`, ultimaPosicao })
  }
  await comecar(supervisor, 'esquecida-hoje')
  const passarAManha = async () => {
    await servidor.rotinas.rodar('rotasEsquecidas', 'alfa')
    const todas = await Promise.all([...Object.keys(dias), 'hoje'].map(id => ler(`esquecida-${id}`)))
    // null stands for a route still em_andamento; otherwise the justification shows who closed it
    // and why.
    return todas.map(rota => (rota?.status === 'em_andamento' ? null : rota?.encerramento?.justificativa))
  }
  const haDias = `A rota ficou aberta desde ${diaBr(dias.antiga)}.`
  expect(await passarAManha()).toEqual([null, null, haDias, null])
  // The end is the time of the last known position, 21:00 on that day, and not the morning the
  // routine ran.
  expect(await ler('esquecida-antiga')).toMatchObject({ finalizadaEm: `${dias.antiga}T21:00:00.000Z` })

  // O telefone que a acabou sem sinal entrega o que fez.
  const { visitas } = lerExecucaoVisita(await ler('esquecida-antiga'))
  const feitas = visitas.map(visita => ({ ...visita, resumo: 'Tudo certo.' }))
  // The phone believes the route is finished while the server already has a request waiting. The
  // summary goes in, but concluida does not replace aguardando_aprovacao.
  await atualizarDocumento(em(supervisor, 'visitas_execucoes/esquecida-antiga'), {
    ...{ visitas: feitas, clientesIds: ['c1'], visitasLidas: visitas },
    ...{ status: 'concluida', finalizadaEm: agoraEmISO() },
  })
  expect(await ler('esquecida-antiga')).toMatchObject({
    status: 'aguardando_aprovacao',
    visitas: [{ resumo: 'Tudo certo.' }],
  })
  // E o pedido que ele tinha escrito diz à base o que aconteceu, sem apagar o do servidor.
  const pedido = {
    motivo: null,
    justificativa: 'O carro avariou na estrada.',
    porUid: uids.Operacional!,
    porNome: 'Sup',
  }
  const pedir = (justificativa: string) => {
    // The request is built on the state the phone remembers, still em_andamento and with no
    // earlier requests, so its patch knows nothing of the one the server made.
    const comecada = { status: 'em_andamento' as const, visitas, encerramento: null, encerramentosAnteriores: [] }
    const feito = pedirEncerramento(comecada, { ...pedido, justificativa, agoraISO: agoraEmISO() })
    const patch = feito.ok ? feito.patch : {}
    const comAsVisitas = { ...patch, visitas: feitas, clientesIds: ['c1'], visitasLidas: feitas }
    return atualizarDocumento(em(supervisor, 'visitas_execucoes/esquecida-antiga'), comAsVisitas)
  }
  const comOsDois = {
    status: 'aguardando_aprovacao',
    encerramento: { decisao: 'pendente', origem: 'app', justificativa: pedido.justificativa },
    encerramentosAnteriores: [{ origem: 'servidor', justificativa: haDias }],
  }
  // The first request from the phone takes the place of the server's, which moves to
  // encerramentosAnteriores. The second changes nothing: the first justification stays and the
  // history still holds a single entry.
  for (const justificativa of [pedido.justificativa, 'Outro telefone dele também pediu.']) {
    await pedir(justificativa)
    expect(await ler('esquecida-antiga')).toMatchObject(comOsDois)
  }

  const conta = `${RAIZ}/usuarios/${uids.Operacional}`
  // With the account inactive, yesterday's route and the one from seven days ago no longer wait
  // for the limit. The oldest keeps the request already written, and today's is still left alone.
  await banco.atualizar(conta, { ativo: false })
  const saiu = 'Quem fazia a rota já não entra no sistema.'
  expect(await passarAManha()).toEqual([saiu, saiu, pedido.justificativa, null])
  const execId = 'esquecida-ontem'
  // Refusing would send the route back to someone who cannot go on with it, so only approval is
  // accepted. The failed call leaves the request pending for the approval below.
  await expect(decidir(admin)({ execId, decisao: 'recusar', motivo: 'Volte lá amanhã.' })).rejects.toMatchObject({
    message: 'Esta rota já não pode continuar: aprove o encerramento.',
  })
  await decidir(admin)({ execId, decisao: 'aprovar', motivo: null })
  expect(await ler(execId)).toMatchObject({ status: 'encerrada_justificada' })
  await banco.atualizar(conta, { ativo: true })
})

test('depois de a rota se encerrar ainda entra o que outro telefone fez antes sem sinal, e nada do que lá está sai ou muda', async () => {
  const paradas = [parada('p1', 'c1'), parada('p2', 'c2')]
  const as = (hora: string) => `${hoje()}T${hora}:00.000Z`
  const ponto = (hora: string) => ({ lat: -22.9, lng: -43.2, em: as(hora) })
  const visitas = lerExecucaoVisita({ visitas: montarVisitasDaRota({ ...rota, paradas }) }).visitas
  const [p1, p2] = visitas as [(typeof visitas)[0], (typeof visitas)[0]]
  const achado = (hora: string) => ({ texto: hora, fotoUrl: null, fotos: [], em: as(hora) })
  const feita = {
    ...p1,
    ...{ chegadaEm: as('10:00'), saidaEm: as('10:30'), resumo: 'Tudo certo.', resumoEm: as('10:20') },
    ocorrencia: { resposta: 'nao' as const, em: as('10:20') },
    obrigacoes: [{ ...p1.obrigacoes[0]!, feitaEm: as('10:10'), fotos: ['fachada.jpg'] }],
    assinaturaResponsavel: { nome: 'Rui', cargo: null, dataUrl: 'rui.png', em: as('10:25') },
  }
  // In both endings the line falls at 12:00. For the route closed by the base that is decididoEm
  // and not finalizadaEm: the point from 11:00 comes after 10:30 and still has to enter.
  const fins = {
    // O segundo posto, acrescentado a meio, só o outro telefone o conhecia.
    concluida: { status: 'concluida', finalizadaEm: as('12:00') },
    // A base encerrou a que parecia largada desde as 10:30.
    encerrada_justificada: {
      ...{ status: 'encerrada_justificada', finalizadaEm: as('10:30') },
      encerramento: { decisao: 'aprovada', decididoEm: as('12:00') },
    },
  }
  for (const [id, fim] of Object.entries(fins)) {
    const conhecidas = id === 'concluida' ? [p1] : [p1, p2]
    const guardadas = [feita, ...conhecidas.slice(1)]
    await comecar(supervisor, id, { visitas: guardadas, trilha: [ponto('10:00')], iniciadaEm: as('09:00') })
    // The ending is set directly, because the visits alone would not bring the execution to either
    // of these states.
    await banco.atualizar(`${RAIZ}/visitas_execucoes/${id}`, fim)
    const minha = em(supervisor, `visitas_execucoes/${id}`)
    const semSinal = {
      ultimaPosicao: ponto('11:00'),
      aparelho: 'outro',
      status: 'concluida',
      finalizadaEm: as('13:00'),
    }

    // Of the two points only the one from 11:00 enters; 12:30 is past the end. The status and the
    // finalizadaEm of 13:00 sent along are accepted without changing the ending.
    await atualizarDocumento(minha, { ...semSinal, trilha: unirNaLista(ponto('11:00'), ponto('12:30')) })
    // p1 was already done by the first phone, so its arrival and summary stand and only the
    // observation is added. p2 had nothing and enters whole, even with a departure at 12:40, since
    // the visit began at 11:10, before the end.
    const aqui = [
      { ...p1, chegadaEm: as('10:10'), resumo: 'Outro.', resumoEm: as('11:00'), observacoes: [achado('11:00')] },
      {
        ...{ ...p2, chegadaEm: as('11:10'), saidaEm: as('12:40') },
        obrigacoes: [{ ...p2.obrigacoes[0]!, feitaEm: as('11:20'), fotos: ['doca.jpg'] }],
      },
    ]
    const perdeuAHora = { paraConferir: unirNaLista('Horas aproximadas.') }
    const comAqui = { ...semSinal, ...perdeuAHora, visitas: aqui, clientesIds: ['c1', 'c2'] }
    await atualizarDocumento(minha, { ...comAqui, visitasLidas: conhecidas })
    // With the observation added, the occurrence answered nao becomes sim and keeps its time of
    // 10:20, so the answer does not contradict what was found.
    const completa = {
      ...fim,
      trilha: [ponto('10:00'), ponto('11:00')],
      paraConferir: ['Horas aproximadas.'],
      visitas: [
        { ...feita, observacoes: [achado('11:00')], ocorrencia: { resposta: 'sim', em: as('10:20') } },
        { chegadaEm: as('11:10'), saidaEm: as('12:40'), obrigacoes: [{ feitaEm: as('11:20'), fotos: ['doca.jpg'] }] },
      ],
    }
    expect(await ler(id)).toMatchObject(completa)

    // Como a rota ia, e que também aqui se acabou, não é trabalho que se perca.
    const deSempre = { aparelho: 'outro', atualizadoEm: 'agora' }
    // A repeated list, a point after the end, the removal of a point and empty lists must all
    // resolve without an error and leave the document as it was. If one were refused, the await
    // would fail the test.
    for (const passageira of [
      { ...comAqui, visitasLidas: aqui },
      { trilha: unirNaLista(ponto('12:30')), ultimaPosicao: ponto('12:30') },
      { trilha: tirarDaLista(ponto('10:00')) },
      { trilha: [], visitas: [], visitasLidas: aqui, clientesIds: [] },
    ])
      await atualizarDocumento(minha, { ...deSempre, ...passageira })

    // O que se fez e não entra recusa-se: quem o fez fica a saber.
    const mexidas = [
      { visitas: [{ ...feita, resumo: 'Reescrito.' }] },
      { visitas: [{ ...feita, saidaEm: null }], visitasLidas: aqui },
      { 'visitas.0': null },
      { postosIds: [], encerramento: null },
      { status: 'em_andamento', finalizadaEm: null },
      { iniciadaEm: as('08:00') },
    ]
    // These try to rewrite a summary, erase a departure, reach into the list by path, clear
    // derived or decided fields, reopen the route or move its start. They must fail aloud, unlike
    // the writes above, which are accepted and ignored.
    for (const mexida of mexidas) await expect(atualizarDocumento(minha, mexida)).rejects.toMatchObject(NEGADO)
    // The point from 11:30 is before the end and would be accepted from the supervisor, so here it
    // is the person that is refused, not the time.
    await expect(
      atualizarDocumento(em(guarda, `visitas_execucoes/${id}`), { trilha: unirNaLista(ponto('11:30')) }),
    ).rejects.toMatchObject(NEGADO)
    expect(await ler(id)).toMatchObject(completa)

    const haMuito = `${somarDias(hoje(), -40)}T09:00:00.000Z`
    // p2 is put back to unvisited so that there is something to add again. The same kind of late
    // visit that entered before is now refused, and what differs is a start 40 days ago.
    await banco.atualizar(`${RAIZ}/visitas_execucoes/${id}`, { iniciadaEm: haMuito, visitas: [feita, p2] })
    await expect(atualizarDocumento(minha, { visitas: aqui, visitasLidas: [p1, p2] })).rejects.toMatchObject(NEGADO)
  }
})
