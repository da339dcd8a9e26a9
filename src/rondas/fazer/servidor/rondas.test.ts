/*
 * Exercises rounds end to end on a test server: pages signed in with different profiles read and
 * write under the access rules, while banco acts as the server and triggers and routines do their
 * work behind. Everything shares one server, one post phone (guarda), one office page (central)
 * and the seeded post p1 with round r1. The tests run in order and some lean on what earlier ones
 * left, such as execution v2 or the device da-central. Effects of triggers are read only after
 * gatilhos.esperar.
 */
import {
  atualizarDocumento,
  documentoPorCaminho,
  gravarDocumento,
  lerDocumento,
  unirNaLista,
} from '@nuvem/cliente/banco'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirPushDeTeste } from '@nuvem/servidor/avisos/paraTestes'
import { SESSOES } from '@nuvem/servidor/contas/contas'
import { abrirServidorDosTestes, outroInstante } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje, horaDoInstante, paraISO } from '@/data/calendario/fuso'
import type { ComPassado } from '@/data/passado/passado'
import { semAsEmDobro } from '../../acompanhar/semAsEmDobro'
import { instanteDaHora } from '../../baseamento/janelas'
import type { EquipeDaRonda, ExecucaoRonda, JustificativaRonda, PassagemRonda, PontoDeRonda, Ronda } from '../../tipos'
import { COMECO_DO_JPEG } from '../rondaAlteracao'
import { carimbarRegra } from '../rondaRegra'

/**
 * Opened before the server, which needs its variables to start.
 */
const push = await abrirPushDeTeste()
const servidor = await abrirServidorDosTestes({ variaveis: push.variaveis })
const { uids, banco, gatilhos, rotinas } = servidor
const RAIZ = 'orgs/alfa'
const NEGADO = { code: 'permission-denied' }

// O telefone do posto: sem ficha, só com o posto.
await banco.atualizar(`${RAIZ}/usuarios/${uids.Colaborador}`, { funcionarioId: null, postoId: 'p1' })
const guarda = await abrirPagina(servidor, 'Colaborador')
const central = await abrirPagina(servidor, 'Operacional')
afterAll(() => Promise.all([guarda.fechar(), central.fechar(), push.fechar()]))

/**
 * Goes through the page's own connection, so the access rules apply to whatever is done with this
 * path.
 */
const em = (pagina: PaginaDeTeste, caminho: string) => documentoPorCaminho(pagina.banco, `${RAIZ}/${caminho}`)
/**
 * Reads as the server, past the page's rules, to see what was really stored.
 */
const ler = async (id: string) => (await banco.ler<ExecucaoRonda>(`${RAIZ}/rondas_execucoes/${id}`))!

/**
 * Two checkpoints at the same coordinates: what tells them apart in these tests is the id and the
 * order.
 */
const checkpoints = ['a', 'b'].map((id, i): PontoDeRonda => ({ id, nome: id, lat: 1, lng: 1, raioM: 30, ordem: i + 1 }))
/**
 * The base that the tests spread and override. Its 60 minutes matter below: executions moved 71
 * minutes back are past their duration.
 */
const ronda = {
  nome: 'Noite',
  tipo: 'percurso',
  clienteId: 'c1',
  postoId: 'p1',
  funcionarioId: null,
  funcionarioNome: null,
  horarios: ['08:00'],
  duracaoMin: 60,
  checkpoints,
  visivelA: ['p1', 'f2'],
  status: 'Ativo',
  guardas: [{ funcionarioId: 'f2', nome: 'Bia', prestador: true }],
} as const
// Ana is assigned without a working pattern, so lerQuandoNaoVem leaves her out and her team entry
// carries no hours off.
await banco.gravar(`${RAIZ}/escalas/e1`, {
  funcionarioId: 'f1',
  funcionarioNome: 'Ana',
  postoId: 'p1',
  status: 'Ativo',
})
await banco.gravar(`${RAIZ}/biometria/b1`, { funcionarioId: 'f1', ativo: true, descriptor: [1, 2] })
await banco.gravar(`${RAIZ}/rondas/r1`, ronda)

/**
 * Writes a complete execution as a page would. `resto` comes last and can override any field,
 * which is how the tests forge a wrong client, date or person. The rule stamped is that of the
 * base round, whatever the rondaId.
 */
const comecar = (id: string, resto: object = {}, pagina = guarda) =>
  gravarDocumento(em(pagina, `rondas_execucoes/${id}`), {
    rondaId: 'r1',
    rondaNome: 'Noite',
    clienteId: 'c1',
    postoId: 'p1',
    visivelA: ['p1', 'f2'],
    funcionarioId: 'f1',
    funcionarioNome: 'Ana',
    iniciadaPorUid: 'outro',
    data: hoje(),
    iniciadaEm: agoraEmISO(),
    finalizadaEm: null,
    status: 'em_andamento',
    passagens: [],
    trilha: [],
    totalCheckpoints: 2,
    justificativa: null,
    regra: carimbarRegra(ronda as never),
    ...resto,
  })
/**
 * Goes through the post phone, so each change is also a test of what that phone may write.
 */
const mudar = (id: string, campos: Record<string, unknown>) =>
  atualizarDocumento(em(guarda, `rondas_execucoes/${id}`), campos)
/**
 * Takes the time at the moment of the call, so two calls for the same checkpoint may give
 * different passages.
 */
const passagem = (checkpointId: string): PassagemRonda => ({
  checkpointId,
  nome: checkpointId,
  em: agoraEmISO(),
  lat: 1,
  lng: 1,
  distanciaM: 3,
})

test('o telefone do posto lê a equipe dele com os rostos, e ela acompanha o cadastro', async () => {
  // The seeding above fired triggers; the team exists only after they finish.
  await gatilhos.esperar()
  const equipe = async (posto = 'p1') =>
    (await lerDocumento(em(guarda, `rondas_equipe/${posto}`))).data<EquipeDaRonda>()
  // Ana comes from her assignment, with a face; Bia is only named by the round and has none yet.
  expect((await equipe())?.pessoas).toEqual([
    { funcionarioId: 'f1', nome: 'Ana', lotada: true, descriptor: [1, 2] },
    { funcionarioId: 'f2', nome: 'Bia', prestador: true },
  ])
  // Bia is a provider, so her face is looked for in biometria_eventos too. Ana's assignment ends
  // in the next step, and with it her place.
  await banco.gravar(`${RAIZ}/biometria_eventos/b2`, { funcionarioId: 'f2', ativo: true, descriptor: [3] })
  await banco.atualizar(`${RAIZ}/escalas/e1`, { status: 'Inativo' })
  await gatilhos.esperar()
  expect((await equipe())?.pessoas).toEqual([{ funcionarioId: 'f2', nome: 'Bia', prestador: true, descriptor: [3] }])
  // The record is written first so that undefined below means a refused read, and not a team that
  // does not exist.
  await banco.gravar(`${RAIZ}/rondas_equipe/p2`, { pessoas: [] })
  expect(await equipe('p2').catch(() => undefined)).toBeUndefined()
})

test('quem cobre o posto entra na equipe com o rosto, e quem sai da empresa deixa-a, com o lugar a quem ficou', async () => {
  const noPosto = { postoId: 'p5', status: 'Ativo' }
  // Rui is the designated person, and with 'designado' the others at the post depend on whether he
  // is still there.
  const daRonda = { ...ronda, postoId: 'p5', visivelA: ['p1', 'p5'], guardas: [], inicioManual: 'designado' }
  // Waits for the triggers on each call, so every comparison sees the team after the last write.
  // Faces are reduced to yes or no.
  const equipe = async () => {
    await gatilhos.esperar()
    const { pessoas } = (await banco.ler<EquipeDaRonda>(`${RAIZ}/rondas_equipe/p5`))!
    return pessoas.map(({ funcionarioId, descriptor }) => [funcionarioId, !!descriptor])
  }
  await banco.gravar(`${RAIZ}/funcionarios/g1`, { nome: 'Rui', status: 'Ativo' })
  await banco.gravar(`${RAIZ}/escalas/g1`, { ...noPosto, funcionarioId: 'g1', funcionarioNome: 'Rui' })
  await banco.gravar(`${RAIZ}/escalas/g2`, { ...noPosto, funcionarioId: 'g2', funcionarioNome: 'Eva' })
  await banco.gravar(`${RAIZ}/rondas/r5`, { ...daRonda, funcionarioId: 'g1', funcionarioNome: 'Rui' })
  // Ana now has two active face records with the same numbers; lerRostos keeps the first it meets.
  await banco.gravar(`${RAIZ}/biometria/f1`, { funcionarioId: 'f1', ativo: true, descriptor: [1, 2] })
  expect(await equipe()).toEqual([
    ['g1', false],
    ['g2', false],
  ])
  // Two days ahead falls inside turnosPorPerto, which runs from yesterday to eight days from now,
  // so the cover counts already.
  const turno = { postoId: 'p5', funcionarioId: 'f1', funcionarioNome: 'Ana', origem: 'avulso', estado: 'publicado' }
  await banco.gravar(`${RAIZ}/turnos/cobre`, { ...turno, data: somarDias(hoje(), 2), horario: '07:00–19:00' })
  expect(await equipe()).toContainEqual(['f1', true])
  // Ana is not assigned to p5, so losing the shift removes her; someone assigned there would have
  // stayed.
  await banco.atualizar(`${RAIZ}/turnos/cobre`, { estado: 'recusado' })
  expect(await equipe()).not.toContainEqual(['f1', true])

  const daEva = { rondaId: 'r5', postoId: 'p5', visivelA: ['p1', 'p5'], funcionarioId: 'g2', funcionarioNome: 'Eva' }
  // Refused while Rui, the designated one, is still in the team. The same write passes further
  // down, once he has left.
  await expect(comecar('eva', daEva)).rejects.toMatchObject(NEGADO)
  // The leaving date is yesterday, so today he has already gone and no shift holds him at the
  // post.
  await banco.atualizar(`${RAIZ}/funcionarios/g1`, { status: 'Desligado', desligamentoEm: somarDias(hoje(), -1) })
  expect(await equipe()).toEqual([['g2', false]])
  await comecar('eva', daEva)
  // O que muda com o dia, traz a rotina da noite.
  await banco.semGatilhos().atualizar(`${RAIZ}/funcionarios/g1`, { status: 'Ativo', desligamentoEm: null })
  // The change above fired no trigger, so only the routine can bring Rui back to the team.
  await rotinas.rodar('equipesDosPostos', 'alfa')
  expect(await equipe()).toHaveLength(2)
})

test('quem só cuida de um cliente, ou posto, não lê quem faz as rondas dos outros; os rostos, só o telefone do posto', async () => {
  const caio = { funcionarioId: 'm1', nome: 'Caio' }
  // Caio does have a face on record, which is what gives meaning to its absence from what the
  // office reads below.
  await banco.gravar(`${RAIZ}/biometria/m1`, { funcionarioId: 'm1', ativo: true, descriptor: [7] })
  await banco.gravar(`${RAIZ}/postos/p8`, { nome: 'Cais', clienteId: 'c8', status: 'Ativo' })
  await banco.gravar(`${RAIZ}/rondas/r8`, {
    ...ronda,
    clienteId: 'c8',
    postoId: 'p8',
    visivelA: ['p8'],
    guardas: [caio],
  })
  await gatilhos.esperar()
  // Both lists are written each time, so a limit from one call does not survive into the next.
  const limitar = (permissoes: object) =>
    banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, {
      permissoes: { clientesPermitidos: [], postosPermitidos: [], ...permissoes },
    })
  // A refused read becomes undefined, to be compared like any other result.
  const equipe = () =>
    lerDocumento(em(central, 'rondas_equipe/p8')).then(
      lida => lida.data<EquipeDaRonda>()?.pessoas,
      () => undefined,
    )
  // One limit by client and one by post, neither reaching p8 or its client c8.
  for (const permissoes of [{ clientesPermitidos: ['c1'] }, { postosPermitidos: ['p1'] }]) {
    await limitar(permissoes)
    expect(await equipe()).toBeUndefined()
  }
  await limitar({ clientesPermitidos: ['c8'] })
  // The comparison is exact: a descriptor in the answer would make it fail, so it also shows that
  // the office does not receive the face.
  expect(await equipe()).toEqual([caio])
  // Later tests use this same office page and expect it without limits.
  await limitar({})
})

test('o freelancer que a ronda nomeia começa-a pelo rosto que tem no ponto, e só enquanto trabalha aqui', async () => {
  // Marked as a provider, but her face is stored in biometria and not among those of the events.
  const lia = { funcionarioId: 'l1', nome: 'Lia', prestador: true }
  const equipe = async () => {
    await gatilhos.esperar()
    return (await banco.ler<EquipeDaRonda>(`${RAIZ}/rondas_equipe/p7`))!.pessoas
  }
  await banco.gravar(`${RAIZ}/funcionarios/l1`, { nome: 'Lia', vinculo: 'Freelancer', status: 'Ativo' })
  await banco.gravar(`${RAIZ}/biometria/l1`, { funcionarioId: 'l1', ativo: true, descriptor: [5] })
  await banco.gravar(`${RAIZ}/rondas/r7`, { ...ronda, postoId: 'p7', visivelA: ['p7', 'l1'], guardas: [lia] })
  expect(await equipe()).toEqual([{ ...lia, descriptor: [5] }])
  await banco.atualizar(`${RAIZ}/funcionarios/l1`, { status: 'Desligado', desligamentoEm: somarDias(hoje(), -1) })
  // The round is still active, so the record stays, with an empty list; it would be deleted only
  // if the post had no active round.
  expect(await equipe()).toEqual([])
})

test('com o responsável de férias, quem está no posto faz a ronda dele, também a que só se entrega dias depois', async () => {
  // Nem o fim de semana nem um feriado lhes dão folga hoje.
  const jornada = { tipoJornada: '12x36', diaBase: hoje(), horaEntrada: '00:00', horaSaida: '23:00', status: 'Ativo' }
  await banco.gravar(`${RAIZ}/postos/p6`, { nome: 'Doca', clienteId: 'c1', status: 'Ativo' })
  for (const [id, nome] of Object.entries({ h1: 'Rui', h2: 'Eva' })) {
    await banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome, status: 'Ativo', admissao: '2024-01-01' })
    await banco.gravar(`${RAIZ}/escalas/${id}`, { ...jornada, postoId: 'p6', funcionarioId: id, funcionarioNome: nome })
  }
  const doRui = { funcionarioId: 'h1', funcionarioNome: 'Rui', inicioManual: 'designado', guardas: [] }
  // Only Rui is designated and nobody else is named, so Eva can start it only because he is away.
  await banco.gravar(`${RAIZ}/rondas/r6`, { ...ronda, ...doRui, postoId: 'p6', visivelA: ['p1', 'p6'] })
  const daEva = { rondaId: 'r6', postoId: 'p6', visivelA: ['p1', 'p6'], funcionarioId: 'h2', funcionarioNome: 'Eva' }
  // Starts at noon of the given day, with the date to match, as a phone would deliver it late.
  const andarHa = (dias: number) => {
    const data = somarDias(hoje(), -dias)
    return comecar(`eva-ha-${dias}`, { ...daEva, data, iniciadaEm: `${data}T12:00:00-03:00` })
  }
  // Began six days ago, so the round of five days ago falls inside it, and also within the eight
  // days back that diasQueContam covers.
  const ferias = { funcionarioId: 'h1', inicio: somarDias(hoje(), -6), fim: somarDias(hoje(), 20), status: 'Paga' }
  await banco.gravar(`${RAIZ}/ferias/f6`, ferias)
  await gatilhos.esperar()
  await andarHa(0)
  await andarHa(5)
  // Sem dizer porquê.
  expect((await banco.ler<EquipeDaRonda>(`${RAIZ}/rondas_equipe/p6`))?.pessoas[0]).toEqual({
    ...{ funcionarioId: 'h1', nome: 'Rui', lotada: true, horaEntrada: '00:00', horaSaida: '23:00' },
    fora: [{ deMs: expect.any(Number), ateMs: expect.any(Number) }],
  })
  // With the vacation cancelled Rui is expected again, and Eva loses the right she had a moment
  // ago.
  await banco.atualizar(`${RAIZ}/ferias/f6`, { status: 'Cancelada' })
  await gatilhos.esperar()
  await expect(comecar('x', daEva)).rejects.toMatchObject(NEGADO)
})

test('a volta começa como é a ronda, só cresce, e nunca volta a abrir', async () => {
  await expect(comecar('x', { clienteId: 'c2' })).rejects.toMatchObject(NEGADO)
  await comecar('v1')
  // comecar sent 'outro'; the stored uid is that of the signed-in account.
  expect(await ler('v1')).toMatchObject({ iniciadaPorUid: uids.Colaborador })
  await mudar('v1', { passagens: unirNaLista(passagem('a')) })
  // The same checkpoint with its time an hour earlier: a passage already recorded cannot be
  // replaced by another version.
  const noutraHora = { passagens: [{ ...passagem('a'), em: paraISO(Date.now() - 3_600_000) }] }
  // Emptying the passages, swapping one, changing the person and changing the start are all
  // refused.
  for (const proibido of [{ passagens: [] }, noutraHora, { funcionarioId: 'f9' }, { iniciadaEm: 'x' }])
    await expect(mudar('v1', proibido)).rejects.toMatchObject(NEGADO)

  // O servidor a fechou pelo tempo; a passagem que o telefone guardava chega depois, duas vezes, e a completa.
  await banco.atualizar(`${RAIZ}/rondas_execucoes/v1`, { iniciadaEm: paraISO(Date.now() - 71 * 60_000) })
  // Started 71 minutes ago for a round of 60, with only one of two checkpoints passed: the routine
  // closes it as incomplete.
  await rotinas.rodar('encerrarRondas', 'alfa')
  expect(await ler('v1')).toMatchObject({
    status: 'incompleta',
    justificativa: expect.stringMatching(/^Encerrada auto/),
  })
  // The phone cannot reopen it, yet the passages sent next are still accepted on the closed
  // execution.
  await expect(mudar('v1', { status: 'em_andamento' })).rejects.toMatchObject(NEGADO)
  const b = passagem('b')
  await mudar('v1', { passagens: unirNaLista(b) })
  // Differs from the first in time and photo, so joining the lists keeps both; the trigger has to
  // leave one per checkpoint.
  await mudar('v1', { passagens: unirNaLista({ ...b, em: agoraEmISO(), fotoId: 'f' }) })
  await gatilhos.esperar()
  const { status, justificativa, passagens } = await ler('v1')
  // Completing the checkpoints also removes the automatic reason, which no longer holds.
  expect([status, justificativa, passagens.map(p => p.checkpointId)]).toEqual(['concluida', null, ['a', 'b']])
})

test('o que o telefone guardou sem sinal entra, e é do cliente que a ronda tinha no dia em que se fez', async () => {
  const ontem = somarDias(hoje(), -1)
  await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Doca', clienteId: 'c1' })
  // Begun while the post still belonged to c1, and caught by the change halfway.
  await comecar('a-meio')
  // Changes the post's client and waits for the triggers to carry it to the rounds and what hangs
  // from them.
  const passar = async (clienteId: string) => {
    await banco.atualizar(`${RAIZ}/postos/p1`, { clienteId })
    await gatilhos.esperar()
  }
  await passar('c3')
  // Still declares c1, as a phone that has not heard of the change would, and is accepted.
  await comecar('tarde')
  // O telefone já sabia do cliente novo quando acabou de entregar a véspera.
  await comecar('de-ontem', { data: ontem, clienteId: 'c3' })
  // The id joins round, day and time without the colon.
  const motivo = `r1_${hoje()}_0800`
  // Always declares c1, even after the post has gone to c3, to see which client the server keeps.
  const explicar = (dito: string, pendente: boolean) =>
    gravarDocumento(em(guarda, `rondas_justificativas/${motivo}`), {
      ...{ rondaId: 'r1', clienteId: 'c1', postoId: 'p1', visivelA: ['p1', 'f2'] },
      ...{ data: hoje(), hora: '08:00', motivo: dito, pendente, porUid: 'x' },
    })
  await explicar('Emergência', true)
  // Quem inventa o cliente de uma foto não a põe no portal dele.
  for (const [execucaoId, clienteId] of [
    ['a-meio', 'c1'],
    ['tarde', 'c2'],
    ['de-ontem', 'c3'],
  ])
    await gravarDocumento(em(guarda, `rondas_fotos/${execucaoId}`), {
      ...{ execucaoId, rondaId: 'r1', clienteId, postoId: 'p1', visivelA: ['p1', 'f2'] },
      ...{ data: hoje(), porUid: 'x', foto: `${COMECO_DO_JPEG}AA` },
    })
  // Ten owners in a fixed order: three executions in each of three collections, and the
  // justification at the end.
  const donos = async () => {
    await gatilhos.esperar()
    const caminhos = ['execucoes', 'sem_trilha', 'fotos'].flatMap(colecao =>
      ['a-meio', 'tarde', 'de-ontem'].map(id => `${colecao}/${id}`),
    )
    const lidos = [...caminhos, `justificativas/${motivo}`].map(caminho =>
      banco.ler<ExecucaoRonda>(`${RAIZ}/rondas_${caminho}`),
    )
    return (await Promise.all(lidos)).map(lido => lido?.clienteId)
  }
  // For each collection, the two from today go to c3 and yesterday's stays with c1, although it
  // was delivered as c3: what decides is the day of the round, not the client declared.
  const deCadaUm = [...Array(3).fill(['c3', 'c3', 'c1']).flat(), 'c3']
  expect(await donos()).toEqual(deCadaUm)
  // Ainda sem saber do cliente novo, completa a emergência.
  await explicar('Chuva', false)
  expect(await donos()).toEqual(deCadaUm)
  // A client that the round never had, and a date two days ahead, are refused.
  for (const resto of [{ clienteId: 'c2' }, { data: somarDias(hoje(), 2) }])
    await expect(comecar('x', resto)).rejects.toMatchObject(NEGADO)
  // O posto que ficou um tempo sem cliente não deixa as rondas sem nenhum.
  await passar('')
  await passar('c1')
  // Back at c1, no record is left with c3 or with an empty client.
  expect(new Set(await donos())).toEqual(new Set(['c1']))
  expect(await banco.ler(`${RAIZ}/rondas/r1`)).toMatchObject({ clienteId: 'c1' })
})

test('nem se perde a volta de quem já não faz a ronda, ou da que se apagou, se foi antes disso', async () => {
  const outra = { rondaId: 'r7', rondaNome: 'Galpão' }
  // The time enters both the id, without the colon, and the body.
  const justificar = (hora: string) =>
    gravarDocumento(em(guarda, `rondas_justificativas/r7_${hoje()}_${hora.replace(':', '')}`), {
      rondaId: 'r7',
      clienteId: 'c1',
      postoId: 'p1',
      visivelA: ['p1', 'f2'],
      data: hoje(),
      hora,
      motivo: 'Chuva',
      pendente: false,
      porUid: 'x',
    })
  await banco.gravar(`${RAIZ}/rondas/r7`, ronda)
  // The round leaves p1 altogether, so the phone there is delivering something that is no longer
  // in its post.
  await banco.atualizar(`${RAIZ}/rondas/r7`, { postoId: 'p2', visivelA: ['p2'] })
  await comecar('mudou', outra)
  // Midnight had already passed when the round moved, so p1 may still explain that time.
  await justificar('00:00')
  // As voltas que faltavam naquele dia já são do outro posto: o motivo delas é ele que o diz.
  await expect(justificar('23:59')).rejects.toMatchObject(NEGADO)
  await banco.apagar(`${RAIZ}/rondas/r7`)
  // Accepted even though the round no longer exists, because it belonged to this post until now.
  await comecar('apagou', outra)
  await justificar('00:01')
  // Being late does not excuse a wrong client, a future date or a round that was never at this
  // post.
  for (const resto of [{ clienteId: 'c2' }, { data: somarDias(hoje(), 1) }, { rondaId: 'r8' }])
    await expect(comecar('x', { ...outra, ...resto })).rejects.toMatchObject(NEGADO)
})

test('a central que muda a ronda a meio da noite não perde a de quem, sem sinal, a fez como era', async () => {
  const naRonda = { rondaId: 'r10', rondaNome: 'Pátio' }
  const sozinha = { ...naRonda, inicioAutomatico: true }
  await banco.gravar(`${RAIZ}/rondas/r10`, { ...ronda, inicioAutomatico: { ativo: true } })
  // Turns off the automatic start and hands the round to f2 alone, so neither of the next two
  // starts would fit it as it is now.
  const designada = { inicioManual: 'designado', funcionarioId: 'f2', inicioAutomatico: null }
  await banco.atualizar(`${RAIZ}/rondas/r10`, designada)
  // Both are accepted by the round as it was before the change: one started by itself, the other
  // by Ana, who is not the designated person.
  await comecar('sozinha', sozinha)
  await comecar('de-outra', naRonda)
  // Created already as designated, it has no earlier form to appeal to, and the same two starts
  // are refused.
  await banco.gravar(`${RAIZ}/rondas/r11`, { ...ronda, ...designada })
  for (const resto of [sozinha, naRonda])
    await expect(comecar('x', { ...resto, rondaId: 'r11' })).rejects.toMatchObject(NEGADO)
  // Mudou na véspera à noite, e ele andou depois da meia-noite.
  const [mudanca] = await banco.buscar(`${RAIZ}/rondas_anteriores`, { filtros: [['rondaId', '==', 'r10']] })
  // Moves the end of the old form to yesterday; a start dated today must still be accepted.
  await banco.atualizar(`${RAIZ}/rondas_anteriores/${mudanca!.id}`, { ate: somarDias(hoje(), -1) })
  await comecar('de-madrugada', naRonda)
})

test('o telefone há dias sem sinal num posto que passou a outro cliente não perde as voltas, e elas são do novo', async () => {
  const haDias = somarDias(hoje(), -5)
  await banco.gravar(`${RAIZ}/rondas/r12`, ronda)
  // The change of client is dated five days back, and so is the end of the old form below, as if
  // the phone had been without signal since then.
  await banco.atualizar(`${RAIZ}/rondas/r12`, { clienteId: 'c3', valeDesde: haDias })
  const [mudanca] = await banco.buscar(`${RAIZ}/rondas_anteriores`, { filtros: [['rondaId', '==', 'r12']] })
  await banco.atualizar(`${RAIZ}/rondas_anteriores/${mudanca!.id}`, { ate: haDias })
  // Declares c1, the old client; the start is accepted and the server passes it to c3.
  await comecar('ha-dias', { rondaId: 'r12' })
  await gatilhos.esperar()
  expect(await ler('ha-dias')).toMatchObject({ clienteId: 'c3' })
  // Tolerance covers only what the round once was: c2 never had it, and it was never at p2.
  for (const resto of [{ clienteId: 'c2' }, { postoId: 'p2' }])
    await expect(comecar('x', { rondaId: 'r12', ...resto })).rejects.toMatchObject(NEGADO)
})

test('quem só cuida de um cliente acaba a volta que começou, ainda que a ronda passe a outro entretanto', async () => {
  const limitar = (clientesPermitidos: string[]) =>
    banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { clientesPermitidos } })
  await limitar(['c1'])
  await banco.gravar(`${RAIZ}/rondas/r13`, ronda)
  // Started from the office page itself; the next one comes from the post phone. That is the only
  // difference that matters further on.
  await comecar('dele', { rondaId: 'r13' }, central)
  await comecar('de-outro', { rondaId: 'r13' })
  // From here on the round belongs to a client outside the office user's limit.
  await banco.atualizar(`${RAIZ}/rondas/r13`, { clienteId: 'c3' })
  await gatilhos.esperar()
  const passou = { passagens: [passagem('a')] }
  // Accepted for being their own execution; the same change to the other one is refused.
  await atualizarDocumento(em(central, 'rondas_execucoes/dele'), passou)
  await expect(atualizarDocumento(em(central, 'rondas_execucoes/de-outro'), passou)).rejects.toMatchObject(NEGADO)
  // Photos follow the execution: allowed on the one the user started, refused on the other.
  const fotografar = (execucaoId: string) =>
    gravarDocumento(em(central, `rondas_fotos/${execucaoId}-13`), {
      ...{ execucaoId, rondaId: 'r13', clienteId: 'c1', postoId: 'p1', visivelA: ['p1', 'f2'] },
      ...{ data: hoje(), porUid: 'x', foto: `${COMECO_DO_JPEG}AA` },
    })
  await fotografar('dele')
  await expect(fotografar('de-outro')).rejects.toMatchObject(NEGADO)
  // Removes the limit for the tests that follow.
  await limitar([])
  expect(await ler('dele')).toMatchObject({ clienteId: 'c3', passagens: [{ checkpointId: 'a' }] })
})

test('a volta que o telefone já concluíra, e o servidor fechou sem saber, não fica com o motivo dele', async () => {
  await comecar('v3')
  // 71 minutes back, past the 60 of the round, so that the routine closes it before the phone has
  // its say.
  await banco.atualizar(`${RAIZ}/rondas_execucoes/v3`, { iniciadaEm: paraISO(Date.now() - 71 * 60_000) })
  await rotinas.rodar('encerrarRondas', 'alfa')
  await mudar('v3', { passagens: unirNaLista(passagem('a')) })
  // Unlike reopening, finishing is accepted over the server's closing.
  await mudar('v3', { passagens: unirNaLista(passagem('b')), status: 'concluida', finalizadaEm: agoraEmISO() })
  await gatilhos.esperar()
  // The automatic reason must go, as the round was in fact completed.
  expect(await ler('v3')).toMatchObject({ status: 'concluida', justificativa: null })
})

test('a volta que começou sozinha num telefone, e que alguém fez com outro sem sinal, é uma só, até o primeiro trazer o que guardou', async () => {
  const data = somarDias(hoje(), -1)
  // Turns an hour of yesterday into an instant, so the result does not depend on when the test
  // runs.
  const as = (hora: string) => paraISO(instanteDaHora(data, hora))
  await banco.gravar(`${RAIZ}/rondas/r-dois`, {
    ...{ ...ronda, horarios: ['08:00', '15:00'] },
    inicioAutomatico: { ativo: true },
  })
  // One automatic execution for each scheduled time, both without passages.
  for (const hora of ['08:00', '15:00'])
    await comecar(`das-${hora}`, { rondaId: 'r-dois', data, hora, inicioAutomatico: true, iniciadaEm: as(hora) })
  await rotinas.rodar('encerrarRondas', 'alfa')
  // Three minutes after the automatic one of 08:00, so both stand for the same scheduled round.
  await comecar('a-mao', { rondaId: 'r-dois', data, iniciadaEm: as('08:03') })
  await gatilhos.esperar()
  const daRonda = [(await banco.ler<Ronda>(`${RAIZ}/rondas/r-dois`))!]
  // Sorted, so the comparison does not depend on the order in which the search returns them.
  const aVista = async () => {
    const feitas = await banco.buscar<ExecucaoRonda>(`${RAIZ}/rondas_execucoes`, {
      filtros: [['rondaId', '==', 'r-dois']],
    })
    return semAsEmDobro(feitas, daRonda)
      .map(({ id }) => id)
      .sort()
  }
  // The empty one of 08:00 gives way to the one done by hand; that of 15:00 has no rival and
  // stays.
  expect(await aVista()).toEqual(['a-mao', 'das-15:00'])
  // Now the first phone brings a passage of its own, so its execution is no longer an empty double
  // and shows again.
  await mudar('das-08:00', { passagens: unirNaLista({ ...passagem('a'), em: as('08:10') }) })
  expect(await aVista()).toEqual(['a-mao', 'das-08:00', 'das-15:00'])
})

test('o vigilante justifica uma vez, e não por cima da coordenação', async () => {
  const justificar = (pagina: PaginaDeTeste, id: string, resto: Partial<JustificativaRonda> = {}) =>
    gravarDocumento(em(pagina, `rondas_justificativas/${id}`), {
      rondaId: 'r1',
      clienteId: 'c1',
      postoId: 'p1',
      visivelA: ['p1', 'f2'],
      data: '2026-11-30',
      hora: '08:00',
      motivo: 'Chuva',
      pendente: false,
      porUid: 'x',
      ...resto,
    })
  // The id says 0900 and the body says 08:00; the two must agree.
  await expect(justificar(guarda, 'r1_2026-11-30_0900')).rejects.toMatchObject(NEGADO)
  // The guard signs with someone else's name, and the server stores the name of the account
  // instead.
  await justificar(guarda, 'r1_2026-11-30_0800', { pendente: true, porNome: 'Marta (coordenação)' })
  expect(await banco.ler(`${RAIZ}/rondas_justificativas/r1_2026-11-30_0800`)).toMatchObject({ porNome: 'Colaborador' })
  // The office writes over the guard's reason, and after that the guard can no longer change it.
  await justificar(central, 'r1_2026-11-30_0800', { motivo: 'Sem efetivo' })
  await expect(justificar(guarda, 'r1_2026-11-30_0800')).rejects.toMatchObject(NEGADO)
  expect(await banco.ler(`${RAIZ}/rondas_justificativas/r1_2026-11-30_0800`)).toMatchObject({
    motivo: 'Sem efetivo',
    porUid: uids.Operacional,
  })
})

test('o cliente lê o motivo das suas rondas, e o de mais ninguém', async () => {
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Cliente}`, { clienteId: 'c1' })
  // Belongs to c2, while this reader is tied to c1.
  await banco.gravar(`${RAIZ}/rondas_justificativas/de-outro`, { clienteId: 'c2', motivo: 'Chuva' })
  const cliente = await abrirPagina(servidor, 'Cliente')
  const motivo = async (id: string) =>
    (await lerDocumento(em(cliente, `rondas_justificativas/${id}`))).data<JustificativaRonda>()?.motivo
  // Reads the text that the office left in the previous test.
  expect(await motivo('r1_2026-11-30_0800')).toBe('Sem efetivo')
  expect(await motivo('de-outro').catch(() => undefined)).toBeUndefined()
  // Da que já foi de outro, sabe desde quando é sua, e não de quem era.
  await banco.gravar(`${RAIZ}/rondas/herdada`, { ...ronda, clienteId: 'c2' })
  await banco.atualizar(`${RAIZ}/rondas/herdada`, { clienteId: 'c1' })
  const herdada = (await lerDocumento(em(cliente, 'rondas/herdada'))).data<ComPassado>()
  // An exact comparison: the entry tells the field and the last day, and would fail if it also
  // carried the earlier client.
  expect(herdada?.anteriores).toEqual([{ campo: 'clienteId', ate: somarDias(hoje(), -1) }])
  // Even an update with no fields is refused: the client only reads.
  await expect(atualizarDocumento(em(cliente, 'rondas_justificativas/r1_2026-11-30_0800'), {})).rejects.toBeDefined()
  await cliente.fechar()
})

test('a central sabe nos telefones quando uma volta começa e acaba, se a ronda o pede', async () => {
  const telefone = push.novoNavegador()
  await banco.gravar(`${SESSOES}/da-central`, { uid: uids.Operacional })
  // The device points to the session by fcmSessao and to the user by uid; the next test reuses
  // this record.
  await banco.gravar(`${RAIZ}/aparelhos/da-central`, {
    usuarioUid: uids.Operacional,
    fcmToken: telefone.assinatura,
    fcmSessao: 'da-central',
  })
  await comecar('v2')
  await gatilhos.esperar()
  // Turned off after the start was announced and before the end, so only the end goes quiet.
  await banco.atualizar(`${RAIZ}/rondas/r1`, { alertas: { aoConcluir: false } })
  await mudar('v2', { status: 'concluida', finalizadaEm: agoraEmISO() })
  await gatilhos.esperar()
  // The list must have exactly one notice, so a second one for the end would fail here.
  expect(telefone.avisos).toMatchObject([{ titulo: 'Noite: ronda iniciada', tela: 'rondas' }])
})

test('o que o vigilante acha conta-se na volta, e chega aos telefones da central enquanto é notícia', async () => {
  // A new browser starts with no notices, so the one from the previous test does not count.
  const telefone = push.novoNavegador()
  await banco.atualizar(`${RAIZ}/aparelhos/da-central`, { fcmToken: telefone.assinatura })
  // Attached to v2, which is already finished: findings are accepted after the round ends.
  const achar = (id: string, quando: string) =>
    gravarDocumento(em(guarda, `rondas_alteracoes/${id}`), {
      ...{
        execucaoId: 'v2',
        rondaId: 'r1',
        rondaNome: 'Noite',
        clienteId: 'c1',
        postoId: 'p1',
        visivelA: ['p1', 'f2'],
      },
      ...{ categoria: 'Iluminação apagada', descricao: 'Refletor apagado', fotos: [`${COMECO_DO_JPEG}AA`] },
      ...{ data: hoje(), em: quando, guardaNome: 'Ana', porNome: 'Posto', porUid: 'x' },
    })
  // One from now and one from 31 minutes ago, to tell what is still news from what is not.
  const [agora, cedo] = [agoraEmISO(), paraISO(Date.now() - 31 * 60_000)]
  await achar('a1', agora)
  await achar('a2', cedo)
  await gatilhos.esperar()
  // Only the recent one reaches the phone, though both are counted in the execution.
  expect(telefone.avisos).toMatchObject([
    { titulo: 'Noite: Iluminação apagada', texto: `Ana, às ${horaDoInstante(agora)}`, tela: 'rondas' },
  ])
  const contadas = [
    { id: 'a1', em: agora, data: hoje() },
    { id: 'a2', em: cedo, data: hoje() },
  ]
  expect((await ler('v2')).alteracoes).toEqual(contadas)
  // The copy without the trail must carry the same findings as the execution.
  expect((await banco.ler<ExecucaoRonda>(`${RAIZ}/rondas_sem_trilha/v2`))?.alteracoes).toEqual(contadas)
})

test('a volta de uma ronda apagada a meio acaba pela regra que guardou', async () => {
  await banco.gravar(`${RAIZ}/rondas/r3`, ronda)
  await comecar('v6', { rondaId: 'r3' })
  await banco.apagar(`${RAIZ}/rondas/r3`)
  // The round is gone but the execution has just begun, so the stored rule does not close it yet.
  await rotinas.rodar('encerrarRondas', 'alfa')
  expect(await ler('v6')).toMatchObject({ status: 'em_andamento' })
  // Now past the 60 minutes of the stored rule, which is all the routine has left to go by.
  await banco.atualizar(`${RAIZ}/rondas_execucoes/v6`, { iniciadaEm: paraISO(Date.now() - 71 * 60_000) })
  await rotinas.rodar('encerrarRondas', 'alfa')
  expect(await ler('v6')).toMatchObject({ status: 'incompleta' })
})

test('ninguém faz, nem explica, a ronda de outro posto', async () => {
  await banco.gravar(`${RAIZ}/rondas/r2`, { ...ronda, postoId: 'p2', visivelA: ['p2'], guardas: [] })
  // Puts p1 in visivelA to pass for its own; the post of the round is still p2.
  const deOutro = { rondaId: 'r2', clienteId: 'c1', postoId: 'p2', visivelA: ['p1'] }
  await expect(comecar('x', deOutro)).rejects.toMatchObject(NEGADO)
  await expect(
    gravarDocumento(em(guarda, 'rondas_justificativas/r2_2026-11-30_0800'), {
      ...deOutro,
      data: '2026-11-30',
      hora: '08:00',
      motivo: 'Chuva',
    }),
  ).rejects.toMatchObject(NEGADO)
  // Sozinha, só começa a que a central ligou.
  await expect(comecar('x', { inicioAutomatico: true })).rejects.toMatchObject(NEGADO)
})

test('no telefone de uma pessoa começa ela, e o servidor diz se estava fora da escala publicada', async () => {
  // From here on the same page stands for Bia's personal phone, no longer for the post's.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Colaborador}`, { funcionarioId: 'f2', postoId: null })
  // The 'escala' regime is what makes the server compare starts with the published shifts.
  await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Galpão', regimeEscala: 'escala' })
  await banco.atualizar(`${RAIZ}/rondas/r1`, { guardas: [...ronda.guardas, { funcionarioId: 'f3', nome: 'Caio' }] })
  // Today's only shift at p1 is Caio's, so Bia will be outside the schedule.
  await banco.gravar(`${RAIZ}/turnos/t1`, { funcionarioId: 'f3', funcionarioNome: 'Caio', postoId: 'p1', data: hoje() })
  await gatilhos.esperar()
  await outroInstante()
  await expect(comecar('x', { funcionarioId: 'f1' })).rejects.toMatchObject(NEGADO)
  await comecar('v4', { funcionarioId: 'f2' })
  await gatilhos.esperar()
  // The shift passes to Bia, and her next start is within the schedule.
  await banco.atualizar(`${RAIZ}/turnos/t1`, { funcionarioId: 'f2' })
  await gatilhos.esperar()
  await comecar('v5', { funcionarioId: 'f2' })
  await gatilhos.esperar()
  // The mark is written only when it applies, hence undefined and not false for v5.
  expect([(await ler('v4')).foraDaEscala, (await ler('v5')).foraDaEscala]).toEqual([true, undefined])
})

test('mudar os horários guarda os de antes, e só o servidor os escreve', async () => {
  await banco.gravar(`${RAIZ}/rondas/r8`, { ...ronda, horarios: ['08:00'], status: 'Ativo' })
  // Hides the outer mudar: this one writes from the office page and returns the schedules the
  // server has kept.
  const mudar = async (mudanca: Partial<Record<keyof Ronda, unknown>>) => {
    await outroInstante()
    await atualizarDocumento(em(central, 'rondas/r8'), mudanca)
    await gatilhos.esperar()
    return (await banco.ler<Ronda>(`${RAIZ}/rondas/r8`))!.programasAnteriores
  }
  const ate = expect.stringMatching(/Z$/)
  // A new name does not alter the schedule, so nothing is kept.
  expect(await mudar({ nome: 'Outro nome' })).toBeUndefined()
  expect(await mudar({ horarios: ['08:00', '20:00'] })).toEqual([expect.objectContaining({ horarios: ['08:00'], ate })])
  // The newest goes last: the second entry holds the two times that were in force until the
  // weekdays changed.
  expect(await mudar({ diasSemana: [1] })).toMatchObject([{ ate }, { horarios: ['08:00', '20:00'], ate }])
  await expect(mudar({ programasAnteriores: [] })).rejects.toMatchObject(NEGADO)
})

test('suspender e retomar a ronda guarda de quando até quando ela esteve parada', async () => {
  const pausas = async () => (await banco.ler<Ronda>(`${RAIZ}/rondas/r9`))!.pausas
  const janelasBase = [{ id: 'j', inicio: '00:00', fim: '00:00', pontoIds: ['a'] }]
  await banco.gravar(`${RAIZ}/rondas/r9`, { ...ronda, tipo: 'permanencia', janelasBase, status: 'Ativo' })
  // Written as the server and with no stored rule, so the round itself is what decides when it
  // ends.
  await banco.gravar(`${RAIZ}/rondas_execucoes/v9`, {
    rondaId: 'r9',
    status: 'em_andamento',
    iniciadaEm: paraISO(Date.now() - 3_600_000),
    passagens: [],
  })
  await rotinas.rodar('encerrarRondas', 'alfa')
  // An hour has gone by and the routine still leaves it open.
  expect(await ler('v9')).toMatchObject({ status: 'em_andamento' })
  await atualizarDocumento(em(central, 'rondas/r9'), { status: 'Inativo' })
  await gatilhos.esperar()
  // Suspending opens a pause with no end.
  expect(await pausas()).toEqual([{ de: expect.stringMatching(/Z$/), ate: null }])
  await rotinas.rodar('encerrarRondas', 'alfa')
  // Pode ter sido engano: quem lá está ainda não a perde.
  expect(await ler('v9')).toMatchObject({ status: 'em_andamento' })
  // Moves the start of the pause 11 minutes back, instead of waiting, and now the routine does
  // close the execution.
  await banco.atualizar(`${RAIZ}/rondas/r9`, { pausas: [{ de: paraISO(Date.now() - 11 * 60_000), ate: null }] })
  await rotinas.rodar('encerrarRondas', 'alfa')
  // Closed as completed, and not as incomplete, though it has no passages.
  expect(await ler('v9')).toMatchObject({ status: 'concluida' })
  await expect(atualizarDocumento(em(central, 'rondas/r9'), { pausas: [] })).rejects.toMatchObject(NEGADO)
  await atualizarDocumento(em(central, 'rondas/r9'), { status: 'Ativo' })
  await gatilhos.esperar()
  // Resuming fills in the end of the open pause instead of adding another.
  expect(await pausas()).toEqual([{ de: expect.any(String), ate: expect.stringMatching(/Z$/) }])
})
