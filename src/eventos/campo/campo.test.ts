/*
 * Exercises eventosAcao, and two of the central's functions, against a test server with pages
 * opened as Admin, Operacional and RH. The tests share one database and depend on their order: the
 * first creates the single night that the others fetch through noites, and each leaves its changes
 * for the next. The last one narrows the Operacional user's permissions, so a test placed after it
 * would run with almost none.
 */
import { documentoPorCaminho, gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { RegistroDeAuditoria } from '@/data/trilha/mudanca'
import { linhaDoTempoDoEvento } from '../noite/historicoDoEvento'
import type { Evento, ValoresDoEvento } from '../tipos'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = 'orgs/alfa'
const [admin, operacao, rh] = await Promise.all([
  abrirPagina(servidor, 'Admin'),
  abrirPagina(servidor, 'Operacional'),
  abrirPagina(servidor, 'RH'),
])
afterAll(() => servidor.fechar())

/**
 * Binds the calls to one page's connection, so the same action can be tried as different users.
 */
const agir = (de: typeof admin) =>
  noServidor<typeof import('./servidor/eventosAcao.funcao')>('eventosAcao', { nuvem: de.nuvem })
const coordenador = agir(operacao)

/**
 * A day ahead, so the night hasn't begun when a later test puts someone on the team without giving
 * a motivo.
 */
const AMANHA = somarDias(hoje(), 1)
/**
 * The end is earlier on the clock than the start because the night crosses midnight.
 */
const HORAS = { horaChegada: '20:00', horaInicio: '21:00', horaFim: '04:00', horaLiberaSaida: '' }
/**
 * The charged value is double the daily one, so 12_000 gives 24_000. A null clienteId makes it the
 * general price rather than one client's.
 */
const preco = (funcao: string, diariaCentavos: number, clienteId: string | null) => ({
  funcao,
  diariaCentavos,
  cobradoCentavos: diariaCentavos * 2,
  refeicaoCentavos: 0,
  comissaoCentavos: 0,
  clienteId,
  ativo: true,
})

beforeAll(async () => {
  // The place belongs to client 'casa', and Copa has both a general price and one for that client.
  // The two differ on purpose: 12_000 in the result proves that the client's table was used, and
  // 10_000 would show the general one.
  await banco.gravar(`${RAIZ}/eventos_locais/arena`, { nome: 'Arena', clienteId: 'casa', status: 'Ativo' })
  await banco.gravar(`${RAIZ}/eventos_precos/geral`, preco('Copa', 10_000, null))
  await banco.gravar(`${RAIZ}/eventos_precos/dela`, preco('Copa', 12_000, 'casa'))
  await banco.gravar(`${RAIZ}/prestadores/ana`, { nome: 'Ana Lima', cpf: '529.982.247-25', status: 'Ativo' })
})

/**
 * The default chave is fixed, so calling this twice repeats the same request. Fields in mudanca
 * come last and replace the defaults.
 */
const criar = (mudanca = {}) =>
  coordenador({
    acao: 'criarEvento',
    chave: 'uma',
    localId: 'arena',
    data: AMANHA,
    modoConvite: 'disponibilidade',
    vagas: [{ funcao: 'Copa', quantidade: 2 }],
    ...HORAS,
    ...mudanca,
  })
const noites = () => banco.buscar<Evento>(`${RAIZ}/eventos`)

test('quem não vê dinheiro marca uma noite, e o preço é o da tabela da casa', async () => {
  // Two simultaneous requests with the same chave must leave a single night, hence outra being
  // undefined.
  await Promise.all([criar(), criar()])
  const [noite, outra] = await noites()
  expect(outra).toBeUndefined()
  const valores = await banco.ler<ValoresDoEvento>(`${RAIZ}/eventos_valores/${noite!.id}`)
  expect(valores!.vagas).toMatchObject([{ funcao: 'Copa', diariaCentavos: 12_000, cobradoCentavos: 24_000 }])

  // The edit sends places and hours but no price. Going from 2 to 5 people must leave the stored
  // daily value at 12_000.
  await coordenador({
    acao: 'editarEvento',
    eventoId: noite!.id,
    data: AMANHA,
    modoConvite: 'disponibilidade',
    vagas: [{ funcao: 'Copa', quantidade: 5 }],
    ...HORAS,
    horaFim: '05:00',
  })
  expect((await noites())[0]).toMatchObject({ horaFim: '05:00', vagas: [{ quantidade: 5 }] })
  const depois = await banco.ler<ValoresDoEvento>(`${RAIZ}/eventos_valores/${noite!.id}`)
  expect(depois!.vagas).toMatchObject([{ diariaCentavos: 12_000 }])
  const { eventos } = await coordenador({ acao: 'agenda' })
  // Dropping the first letter lets the search match both "Centavos" inside names such as
  // diariaCentavos and a lowercase "centavos".
  expect(JSON.stringify(eventos)).not.toContain('entavos')
})

test('o link por ordem de chegada é só de quem pode abri-lo', async () => {
  // Each attempt has its own chave, so neither is taken for a repeat of the night already created.
  // The second fails because Palco has no price in the table.
  await expect(criar({ chave: 'duas', modoConvite: 'confirmacao' })).rejects.toThrow('Peça à central')
  await expect(criar({ chave: 'tres', vagas: [{ funcao: 'Palco', quantidade: 1 }] })).rejects.toThrow('não tem preço')
  const [noite] = await noites()
  // Written directly to the database, since the coordinator has just been refused this mode. The
  // same request is then denied to the coordinator and answered for the admin.
  await banco.mesclar(`${RAIZ}/eventos/${noite!.id}`, { modoConvite: 'confirmacao' })
  const convite = { acao: 'linkConvite', eventoId: noite!.id } as const
  await expect(coordenador(convite)).rejects.toThrow('Peça à central')
  expect((await agir(admin)(convite)).convite).toMatchObject({ token: noite!.conviteToken, modo: 'confirmacao' })
})

test('quem se ofereceu é escalado uma vez, e só por quem mexe na escala', async () => {
  const [noite] = await noites()
  const oferta = { prestadorId: 'ana', nome: 'Ana Lima', funcao: 'Copa', em: '2026-12-01T12:00:00.000Z' }
  await banco.mesclar(`${RAIZ}/eventos/${noite!.id}`, { disponiveis: [oferta] })
  const escalar = { acao: 'escalarDisponivel', eventoId: noite!.id, prestadorId: 'ana' } as const
  // The refusal is tried first, while the offer is still there; the successful call after it
  // empties disponiveis.
  await expect(agir(rh)(escalar)).rejects.toMatchObject({ code: 'permission-denied' })
  const { evento } = await coordenador(escalar)
  expect(evento).toMatchObject({ confirmados: 1, disponiveis: [], escalados: [{ nome: 'Ana Lima' }] })
  const registros = await banco.buscar<RegistroDeAuditoria>(`${RAIZ}/logs`, { filtros: [['docId', '==', noite!.id]] })
  const historico = linhaDoTempoDoEvento((await noites())[0]!, registros)
  expect(historico.map(({ texto, onde }) => [texto, onde])).toEqual(
    expect.arrayContaining([
      ['aceitou Ana Lima (Copa) da lista de disponíveis — entrou na equipe já confirmado', 'aplicativo'],
      ['criou o evento', 'aplicativo'],
    ]),
  )
  // Everything so far was done through the app's action, so no line of the history may be
  // attributed to the computer.
  expect(historico.filter(({ onde }) => onde === 'computador')).toEqual([])
  // The search uses the first five digits of the stored cpf without its punctuation.
  expect((await coordenador({ acao: 'prestadores', termo: '52998' })).prestadores).toMatchObject([{ id: 'ana' }])
})

test('quem edita pelo celular não desfaz o que a central mudou entretanto', async () => {
  const [noite] = await noites()
  const eventoId = noite!.id
  const { eventos } = await coordenador({ acao: 'agenda' })
  const { data, modoConvite, vagas, horaChegada, horaInicio, horaFim, horaLiberaSaida } = eventos![0]!
  // A picture of the night as the phone read it, taken before the central's change below. It still
  // holds 05:00 as the end and 5 places.
  const aoAbrir = { data, modoConvite, vagas, horaChegada, horaInicio, horaFim, horaLiberaSaida }
  await banco.mesclar(`${RAIZ}/eventos/${eventoId}`, { horaFim: '06:00', modoConvite: 'disponibilidade' })
  // Sends the whole form plus the picture it started from. The end time is equal in both, so it
  // doesn't count as an edit and the central's 06:00 survives; the arrival time differs, so 19:30
  // is saved.
  const editar = (quantidade: number) =>
    coordenador({
      acao: 'editarEvento',
      eventoId,
      ...aoAbrir,
      horaChegada: '19:30',
      vagas: [{ funcao: 'Copa', quantidade }],
      aoAbrir,
    })
  await editar(6)
  expect((await noites())[0]).toMatchObject({
    horaChegada: '19:30',
    horaFim: '06:00',
    modoConvite: 'disponibilidade',
    vagas: [{ quantidade: 6 }],
  })
  // The picture still says 5 places while the database now has 6, so asking for 7 is a conflict
  // and is refused instead of overwriting.
  await expect(editar(7)).rejects.toThrow('Outra pessoa mudou as vagas de Copa')
})

test('quem só tem uma aba do aplicativo não ganha as outras, nem as funções da central', async () => {
  const [noite] = await noites()
  const eventoId = noite!.id
  // Leaves the Operacional user with a single module, the one given here.
  const comSo = (aba: string) =>
    banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Operacional}`, { permissoes: { modulos: [aba] } })
  await comSo('eventos-campo-criar')
  const negado = { code: 'permission-denied' }
  const { nuvem } = operacao
  const termoNaCentral = noServidor<typeof import('../termo/servidor/acaoDoTermo.funcao')>('acaoDoTermo', {
    nuvem,
  })
  const equipeNaCentral = noServidor<typeof import('../escalar/servidor/mudarEquipe.funcao')>('mudarEquipe', {
    nuvem,
  })
  await expect(coordenador({ acao: 'prestadores', termo: '' })).rejects.toMatchObject(negado)
  await expect(coordenador({ acao: 'termo', eventoId })).rejects.toMatchObject(negado)
  await expect(coordenador({ acao: 'linkConvite', eventoId })).rejects.toMatchObject(negado)
  // The central's own functions must refuse this user as well, not just the app's action.
  await expect(termoNaCentral({ eventoId, pedido: { acao: 'ler' } })).rejects.toMatchObject(negado)
  await expect(
    equipeNaCentral({ eventoId, mudanca: { acao: 'descartarDisponivel', prestadorId: 'ana' } }),
  ).rejects.toMatchObject(negado)
  // Read through the user's own connection, not the server's: the night can be read, but the
  // invite token isn't in it.
  const lida = (await lerDocumento(documentoPorCaminho(operacao.banco, `${RAIZ}/eventos/${eventoId}`))).data()
  expect(lida).toMatchObject({ localId: 'arena' })
  expect(lida).not.toHaveProperty('conviteToken')

  const rosto = documentoPorCaminho(operacao.banco, `${RAIZ}/biometria_eventos/ana`)
  // The same write is tried twice. It fails with the creation tab and passes with the face tab, so
  // the permission is the only thing that changed.
  const trocarRosto = () =>
    gravarDocumento(rosto, { funcionarioId: 'ana', ativo: true, descriptor: Array.from({ length: 128 }, () => 0.1) })
  await expect(trocarRosto()).rejects.toMatchObject(negado)
  await comSo('eventos-campo-rosto')
  await trocarRosto()
})
