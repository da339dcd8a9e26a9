/*
 * Exercises the attendance access rules from the client's side: each test enters as a role or as a
 * tablet, writes or reads under orgs/alfa, and checks what was stored or that the call was
 * refused. One server serves the whole run, so records and role accounts carry over from test to
 * test, and ids are chosen not to collide. Test data goes in through the server's own database,
 * which takes records the rules would refuse to a page. The later tests pass what a page can read
 * to the real month calculation and compare it with what the RH or the server gets.
 */
import {
  apagarDocumento,
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  onde,
  type Restricao,
} from '@nuvem/cliente/banco'
import { abrirPagina, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { Filtro } from '@nuvem/comum/consulta'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { Ler } from '@/data/leituras/colecoes'
import { lerRegistrosCom } from '@/escalas/batidas/registrosDoPonto'
import type { Lotacao } from '@/escalas/tipos'
import type { BatidasReunidas, Ponto } from '../tipos'
import { abrirDiarias, buscaDasDiarias } from './diariasReunidas'
import { frequenciaDaPessoa } from './frequenciaDaPessoa'
import { batidasDoTexto } from './paraTestes'
import { lerFolhasPagas, lerRegistrosDoPonto } from './servidor/lerRegistrosDoPonto'

/**
 * Matches on the code alone, so the wording of a refusal can change without breaking the tests.
 */
const RECUSADA = { code: 'permission-denied' }
const servidor = await abrirServidorDosTestes()
const guardar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/alfa/${caminho}`, dados)
const ler = (caminho: string) => servidor.banco.ler<Ponto>(`orgs/alfa/${caminho}`)
const em = ({ banco }: PaginaDeTeste, caminho: string) => documentoPorCaminho(banco, `orgs/alfa/${caminho}`)

/**
 * The profile is written before the page opens, so the session starts with it. There is one
 * account per role: entering again with the same role rewrites the same user. The name 'Marta' is
 * the one the signature tests expect to find.
 */
async function entrar(papel: PapelDeTeste, perfil: object = {}): Promise<PaginaDeTeste> {
  const uid = servidor.uids[papel]
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${uid}`, { nome: 'Marta', permissoes: {}, ...perfil })
  const pagina = await abrirPagina(servidor, papel)
  onTestFinished(() => pagina.fechar())
  return pagina
}

/**
 * The order matters: the anonymous login gives the uid, the uid receives its organisation and its
 * Dispositivo profile, and the token is then renewed so that the session carries the new mark.
 * Both kinds of tablet use device d1, so dispositivoTipo is all that tells them apart.
 */
async function tablet(dispositivoTipo: string): Promise<PaginaDeTeste> {
  const pagina = new PaginaDeTeste(servidor.endereco)
  onTestFinished(() => pagina.fechar())
  const { autenticacao } = pagina.nuvem
  await autenticacao.entrarAnonimo()
  const { uid } = autenticacao.usuario!
  await servidor.contas.mudar(uid, { marcas: { orgId: 'alfa' } })
  await guardar('dispositivos/d1', { ativo: true })
  await guardar(`usuarios/${uid}`, { uid, role: 'Dispositivo', dispositivoId: 'd1', dispositivoTipo, ativo: true })
  await autenticacao.token(true)
  await pagina.recarregar()
  return pagina
}

const DIGITADA = { funcionarioId: 'ana', tipo: 'Entrada', data: '2026-01-12T11:00:37.000Z', metodo: 'manual' }
/**
 * Meets each condition that bate sets for tablet d1. The refusal cases below start from it and
 * spoil one thing at a time.
 */
const BATIDA = { ...DIGITADA, metodo: 'facial', dispositivoId: 'd1', nsr: 7, hash: 'A'.repeat(24) }

test('o relógio só cria batidas suas, inteiras, e a hora da chegada é do servidor', async () => {
  const relogio = await tablet('ponto')
  // The tablet claims to have delivered in 1970; the check below finds a time from the last
  // minute, because the signature replaces the field.
  await gravarDocumento(em(relogio, 'pontos/r1'), { ...BATIDA, dataRegisto: new Date(0) })
  expect((await ler('pontos/r1'))?.dataRegisto?.toMillis()).toBeGreaterThan(Date.now() - 60_000)
  // Each entry breaks one rule: another device, a typed method, a fractional nsr, a malformed
  // hash, an unknown type, an instant written with an offset instead of in UTC, an id with a
  // slash, and two fields that are not in the tablet's list.
  const tortas = [
    { dispositivoId: 'd2' },
    { metodo: 'manual' },
    { nsr: 1.5 },
    { hash: 'x' },
    { tipo: 'Cochilo' },
    { data: '2026-01-12T08:00:00-03:00' },
    { funcionarioId: 'a/b' },
    { desconsiderada: true },
    { loteImportacaoId: 'l' },
  ]
  for (const torta of tortas)
    await expect(gravarDocumento(em(relogio, 'pontos/r2'), { ...BATIDA, ...torta })).rejects.toMatchObject(RECUSADA)
  // Same device and a new nsr, but r1 already exists: a device may create a punch, not write over
  // one.
  await expect(gravarDocumento(em(relogio, 'pontos/r1'), { ...BATIDA, nsr: 8 })).rejects.toMatchObject(RECUSADA)
  await expect(apagarDocumento(em(relogio, 'pontos/r1'))).rejects.toMatchObject(RECUSADA)
  await expect(gravarDocumento(em(await tablet('eventos'), 'pontos/r3'), BATIDA)).rejects.toMatchObject(RECUSADA)
})

test('pelo celular, o colaborador bate por si e o supervisor por qualquer um; nenhum deles corrige', async () => {
  const doCelular = (papel: PapelDeTeste) => ({ ...BATIDA, dispositivoId: `cel-${servidor.uids[papel]}` })
  const ana = await entrar('Colaborador', { funcionarioId: 'ana' })
  const supervisor = await entrar('Operacional')
  await gravarDocumento(em(ana, 'pontos/c1'), doCelular('Colaborador'))
  await gravarDocumento(em(supervisor, 'pontos/c2'), doCelular('Operacional'))
  // The reasons differ: Ana punching for someone else, a field that phones may not send, a typed
  // punch without the right to correct, a supervisor using the tablet's device id instead of the
  // phone's own, and a role that has no device to punch with.
  const recusadas = [
    [ana, { ...doCelular('Colaborador'), funcionarioId: 'bia' }],
    [ana, { ...doCelular('Colaborador'), cobertura: { postoId: 'p' } }],
    [ana, DIGITADA],
    [supervisor, BATIDA],
    [supervisor, DIGITADA],
    [await entrar('Financeiro'), doCelular('Financeiro')],
  ] as const
  for (const [quem, batida] of recusadas)
    await expect(gravarDocumento(em(quem, 'pontos/c3'), batida)).rejects.toMatchObject(RECUSADA)
})

test('ninguém bate por uma hora que ainda não chegou; a que passou dias no aparelho entra, marcada', async () => {
  const ana = await entrar('Colaborador', { funcionarioId: 'ana' })
  const dispositivoId = `cel-${servidor.uids.Colaborador}`
  // Reads the mark from the monthly copy, not from the punch, so this also proves that chegouTarde
  // gets there. The copy's id uses the month of the punch in the local time zone, which may not be
  // the current month.
  const bater = async (id: string, horas: number, mais: object = {}) => {
    const data = new Date(Date.now() + horas * 3_600_000).toISOString()
    await gravarDocumento(em(ana, `pontos/${id}`), { ...BATIDA, dispositivoId, data, ...mais })
    const reunida = await servidor.banco.ler<BatidasReunidas>(
      `orgs/alfa/pontos_do_mes/ana_${diaNoFuso(data).slice(0, 7)}`,
    )
    return reunida?.batidas.find(batida => batida.id === id)?.chegouTarde
  }
  // The tolerance is one hour ahead: 2 hours and 30 days are refused, while the half hour below
  // goes in.
  for (const horas of [2, 24 * 30]) await expect(bater('futura', horas)).rejects.toMatchObject(RECUSADA)
  // The wait limit is 48 hours, so 47 hours leave no mark and 49 do.
  expect([await bater('adiantada', 0.5), await bater('ontem', -47)]).toEqual([undefined, undefined])
  // The phone says false and true is stored: the signature overrides the client. It also has to
  // come before the rule, since bate refuses a punch whose chegouTarde is false.
  expect(await bater('antiga', -49, { chegouTarde: false })).toBe(true)
})

test('a batida de um colega que só chega quando o supervisor já perdeu o acesso entra, marcada para conferir', async () => {
  const supervisor = await entrar('Operacional', { funcionarioId: 'sergio' })
  const uid = servidor.uids.Operacional
  const data = new Date().toISOString()
  const chegouTarde = async (funcionarioId: string) => {
    const caminho = `pontos/${crypto.randomUUID()}`
    await gravarDocumento(em(supervisor, caminho), { ...BATIDA, dispositivoId: `cel-${uid}`, funcionarioId, data })
    return (await ler(caminho))?.chegouTarde
  }
  // The Operacional account serves other tests too. Registering this before the changes restores
  // it even if an expectation fails.
  onTestFinished(async () => {
    await guardar(`usuarios/${uid}`, { ativo: true, role: 'Operacional' })
  })
  expect(await chegouTarde('ana')).toBeUndefined()
  // The page stays open while the account changes under it, first switched off and then demoted.
  // In both cases Ana's punch is marked for checking, and the supervisor's own is not.
  for (const acesso of [{ ativo: false }, { ativo: true, role: 'Colaborador' }]) {
    await guardar(`usuarios/${uid}`, acesso)
    expect([await chegouTarde('ana'), await chegouTarde('sergio')]).toEqual([true, undefined])
  }
})

test('o RH assina o que digita; a batida numerada ele só desconsidera, uma vez e em seu nome', async () => {
  const rh = await entrar('RH')
  await guardar('pontos/n', BATIDA)
  await gravarDocumento(em(rh, 'pontos/m'), { ...DIGITADA, lancadoPor: 'Outra' })
  expect(await ler('pontos/m')).toMatchObject({ lancadoPor: 'Marta' })
  // Functions rather than promises, so each attempt starts when its turn comes and no refusal is
  // left unhandled.
  const recusadas = [
    () => gravarDocumento(em(rh, 'pontos/x'), BATIDA),
    () => atualizarDocumento(em(rh, 'pontos/m'), { metodo: 'facial' }),
    () => atualizarDocumento(em(rh, 'pontos/m'), { geo: { lat: 1, lng: 1 } }),
    () => atualizarDocumento(em(rh, 'pontos/n'), { data: '2026-01-12T10:00:00.000Z', desconsiderada: true }),
    () => gravarDocumento(em(rh, 'pontos/n'), DIGITADA),
    () => apagarDocumento(em(rh, 'pontos/n')),
  ]
  for (const tentar of recusadas) await expect(tentar()).rejects.toMatchObject(RECUSADA)
  // Tries to forge the author in two ways, as a whole object and as a dotted path; the signature
  // has to beat both.
  await atualizarDocumento(em(rh, 'pontos/n'), { desconsiderada: { por: 'Outra' }, 'desconsiderada.por': 'Outra' })
  // toEqual compares the whole record, so the punch must keep its original values and gain nothing
  // but the mark.
  expect(await ler('pontos/n')).toEqual({
    ...BATIDA,
    id: 'n',
    desconsiderada: { por: 'Marta', em: expect.any(String) },
  })
  // Disregarding has no way back: clearing the mark is refused as well.
  await expect(atualizarDocumento(em(rh, 'pontos/n'), { desconsiderada: null })).rejects.toMatchObject(RECUSADA)
  // The typed punch has no nsr, so RH may delete it, unlike the numbered one.
  await apagarDocumento(em(rh, 'pontos/m'))
})

test('um lançamento é de um dia, sai assinado, e a falta pede o seu próprio direito', async () => {
  const rh = await entrar('RH', { permissoes: { acoes: { pontoEditar: true } } })
  const abono = { funcionarioId: 'ana', data: '2026-01-12', status: 'abono', porNome: 'Outra' }
  const dia = 'frequencia_ajustes/ana_2026-01-12'
  await gravarDocumento(em(rh, dia), abono)
  expect(await ler(dia)).toMatchObject({ porNome: 'Marta', autoriaConferida: true })
  // This RH has the right to edit but not pontoLancarFalta, so 'falta' fails. 'extra' is not a
  // situation one can enter by hand, and the 13th does not match an id that ends in the 12th.
  for (const torto of [{ status: 'falta' }, { status: 'extra' }, { data: '2026-01-13' }])
    await expect(gravarDocumento(em(rh, dia), { ...abono, ...torto })).rejects.toMatchObject(RECUSADA)
  await expect(apagarDocumento(em(await entrar('Operacional'), dia))).rejects.toMatchObject(RECUSADA)
})

/**
 * Lets the production reading code run with a page's own access. The limites join each query,
 * because a query that does not state its restriction may be refused whole, as the end of the next
 * test shows.
 */
const leitorNa = (banco: PaginaDeTeste['banco'], ...limites: Restricao[]) =>
  (async <T>(colecao: string, ...filtros: Filtro[]) => {
    const restricoes = [...filtros.map(filtro => onde(...filtro)), ...limites]
    const { docs } = await lerConsulta(consulta(colecaoPorCaminho(banco, 'orgs/alfa', colecao), ...restricoes))
    return docs.map(doc => ({ ...doc.data<object>(), id: doc.id }) as T)
  }) as Ler

test('quem só cuida de um posto apura com o que aconteceu nos outros, na virada do mês também, e nada de outra empresa', async () => {
  await guardar('funcionarios/bia', { empresaId: 'e1' })
  await guardar('funcionarios/caio', { empresaId: 'e2' })
  // Three nights of two punches each, indexes 0 to 5. The exit of 31 May falls on 1 June and that
  // of 30 June on 1 July, so both nights cross the edge of the month being read.
  const noites = ['2026-05-20', '2026-05-31', '2026-06-30'].flatMap(dia => batidasDoTexto('E22:00 +S06:00', dia))
  for (const funcionarioId of ['bia', 'caio']) {
    const noOutro = { funcionarioId, postoId: 'outro' }
    for (const [i, { id: _, ...batida }] of noites.entries())
      await guardar(`pontos/${funcionarioId}${i}`, { ...batida, ...noOutro })
    await guardar(`ocorrencias/${funcionarioId}`, { ...noOutro, data: '2026-06-10', status: 'Atestado' })
  }
  const junho = { de: '2026-06-01', ate: '2026-06-30' }
  // Everything above happened at 'outro', while this supervisor has only the post 'meu' and the
  // company e1.
  const { banco } = await entrar('Operacional', {
    permissoes: { postosPermitidos: ['meu'], empresasPermitidas: ['e1'] },
  })
  const naPagina = await lerRegistrosCom(leitorNa(banco, onde('empresaDaPessoa', '==', 'e1')), junho)
  // One 'bia' from the punches and one from the occurrences; Caio, of company e2, is in neither.
  expect([...naPagina.pontos.keys(), ...naPagina.ocorrencias.keys()]).toEqual(['bia', 'bia'])
  // slice(2) drops the night of 20 May, which does not touch June, and keeps the two that cross a
  // month's edge, entry and exit. The comparison is exact, so a postoId of 'outro' coming through
  // would fail it.
  expect(naPagina.pontos.get('bia')).toEqual(
    noites.slice(2).map((b, i) => ({ ...b, id: `bia${i + 2}`, funcionarioId: 'bia' })),
  )
  expect(await lerRegistrosDoPonto(servidor.banco, 'alfa', junho, 'bia')).toEqual(naPagina)
  // Without the company filter the copies refuse the query rather than return a part of it.
  for (const colecao of ['pontos_do_mes', 'pontos_da_virada', 'ocorrencias_do_ponto'])
    await expect(lerConsulta(colecaoPorCaminho(banco, 'orgs/alfa', colecao))).rejects.toMatchObject(RECUSADA)
})

test('a diária feita noutro posto não é banco de horas, nem para quem só cuida do posto da pessoa', async () => {
  const dela = { funcionarioId: 'dora', postoId: 'outro', horario: '08:00–20:00' }
  await guardar('extras/diaria', { ...dela, data: '2026-06-07', status: 'enviado' })
  await guardar('extras/recusada', { ...dela, data: '2026-06-14', status: 'cancelado' })
  // Three Sundays, her day off, with 12 hours worked on each. The 7th has a diária that was sent,
  // the 14th a cancelled one, and the 21st none.
  for (const data of ['2026-06-07', '2026-06-14', '2026-06-21'])
    for (const [i, { id: _, ...batida }] of batidasDoTexto('E08:00 S20:00', data).entries())
      await guardar(`pontos/${data}${i}`, { ...batida, funcionarioId: 'dora', postoId: 'outro' })

  const lotacao = {
    id: 'l',
    funcionarioId: 'dora',
    postoId: 'meu',
    status: 'Ativo',
    tipoJornada: '6x1',
    diasFolga: [0],
  }
  const junho = { de: '2026-06-01', ate: '2026-06-30' }
  const apurar = async (papel: PapelDeTeste, permissoes: object) => {
    const { banco } = await entrar(papel, { permissoes })
    // Hides the outer ler on purpose of scope: in here, reads go through the page and its access.
    const ler = leitorNa(banco)
    const { freq } = frequenciaDaPessoa(
      {
        ...(await lerRegistrosCom(ler, junho, 'dora')),
        mes: '2026-06',
        escalas: [{ ...lotacao, horaEntrada: '08:00', horaSaida: '16:00' } as Lotacao],
        calendarios: calendariosDosPostos([], null),
        diarias: abrirDiarias(await ler('diarias_do_mes', ...buscaDasDiarias(junho, 'dora').filtros)),
      },
      { id: 'dora', admissao: '2026-06-01' },
      new Date('2026-07-10T12:00:00Z'),
    )
    return freq
  }
  const doRh = await apurar('RH', {})
  // 3 × 720 = 2160 minutes worked, of which only the 720 of the 7th count as diária.
  expect(doRh).toMatchObject({ horasTrabalhadasMin: 3 * 720, horasDeDiariaMin: 720 })
  expect(await apurar('Operacional', { postosPermitidos: ['meu'] })).toEqual(doRh)
  // A single document with a single diária: the cancelled one never reaches the copy.
  expect(await servidor.banco.buscar('orgs/alfa/diarias_do_mes')).toMatchObject([
    { funcionarioId: 'dora', diarias: [{ id: 'diaria', data: '2026-06-07', horario: '08:00–20:00' }] },
  ])
})

test('o banco de horas sabe das extras que alguém lançou na folha, e só das horas', async () => {
  const lancar = (id: string, mais: object) =>
    guardar(`lancamentos_previa/${id}`, {
      funcionarioId: 'ana',
      competencia: '2026-01',
      situacao: 'ativo',
      natureza: 'horaExtraMes',
      quantidadeMinutos: 90,
      valorCentavos: 0,
      descricao: 'plantão',
      ...mais,
    })
  // The three entries differ only in situacao or natureza, and just this one, active and of
  // overtime, may come out.
  await lancar('vale', {})
  await lancar('cancelado', { situacao: 'cancelado' })
  await lancar('noturno', { natureza: 'adicionalNoturnoMes' })
  const { extras } = await lerFolhasPagas(servidor.banco, 'alfa', { de: '2026-01-01', ate: '2026-01-31' }, 'ana')
  // The exact comparison also proves that the amount and the description stay behind.
  expect(extras.map(({ horas }) => horas)).toEqual([[{ id: 'vale', quantidadeMinutos: 90 }]])
})
