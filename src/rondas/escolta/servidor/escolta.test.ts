/*
 * Exercises the escort functions end to end, with calls from two logged-in pages, a test database,
 * triggers, scheduled routines, a local route service and a test mail server. The tests share the
 * organisation `alfa` and the records written at the top, so some depend on order. They often set
 * a mission's status straight in the database to jump to a later stage, then read what was stored.
 * After a write that fires triggers, `gatilhos.esperar()` must run before the result is read;
 * routines are run by hand.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { hoje } from '@/data/calendario/fuso'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { dadosGuardados } from '../dadosGuardados'
import { normalizarEscolta } from '../normalizar'
import type { AlertaDeEscolta, Escolta } from '../tipos'

/**
 * Longitude comes first here, as in GeoJSON, while the route test expects the stored points with
 * latitude first.
 */
const TRACADO = [
  [-43.2, -22.9],
  [-43.25, -22.85],
  [-43.2, -22.8],
]
/**
 * Gives the same 15 km, 1200 s route to whatever is asked, so tests can tell that a route was
 * fetched but not that it fits a new destination.
 */
const servicoDeRotas = createServer((_, resposta) =>
  resposta.end(
    JSON.stringify({
      routes: [
        { distanceMeters: 15_000, duration: '1200s', polyline: { geoJsonLinestring: { coordinates: TRACADO } } },
      ],
    }),
  ),
)
// Port 0 lets the system pick a free port, so the service must be listening before its address is
// read for `ROTAS_ENDERECO`.
await new Promise<void>(pronto => servicoDeRotas.listen(0, '127.0.0.1', pronto))
const smtp = await abrirSmtpDeTeste()
/**
 * The server receives this very object, and the route test later empties `ROTAS_CHAVE` in it to
 * switch the route service off. A copy would break that test.
 */
const variaveis: Record<string, string | undefined> = {
  ...smtp.variaveis,
  SAIDA_LIBERADA: '127.0.0.1',
  ROTAS_CHAVE: 'chave-de-teste',
  ROTAS_ENDERECO: `http://127.0.0.1:${(servicoDeRotas.address() as AddressInfo).port}/`,
}
/**
 * The public address is needed for the letters: without one, `dizerQuePassou` returns before
 * sending anything.
 */
const servidor = await abrirServidorDosTestes({ variaveis, enderecoPublico: 'https://atalaia.example' })
const { banco, uids, gatilhos, rotinas } = servidor
const RAIZ = 'orgs/alfa'
const central = await abrirPagina(servidor, 'Operacional')
const guarda = await abrirPagina(servidor, 'Colaborador')
afterAll(() => Promise.all([central.fechar(), guarda.fechar(), servicoDeRotas.close(), smtp.fechar()]))

/**
 * Joins fields from the replies of different actions; one reply need not have them all, so read
 * just those the called action returns.
 */
interface Resposta {
  id: string
  codigo: string
  mensagem: string
  faltas: { chave: string }[]
}

/**
 * All actions go through the single function `escoltaAcao`, with the action's name travelling as
 * `acao` beside its data.
 */
const chamar = async (pagina: typeof central, acao: string, dados: object = {}) =>
  (await noServidor<typeof import('./escoltaAcao.funcao')>('escoltaAcao', pagina)({ acao, ...dados })) as Resposta
/**
 * A key joins the kind of shortfall to the id it concerns, as in `cnv-f1` for a person or
 * `guarnicao-v1` for a vehicle.
 */
const chaves = ({ faltas }: Resposta) => faltas.map(({ chave }) => chave)

const ASSINATURA = assinaturaDeExemplo('Ana')
const TERMO = { justificativa: 'O cliente pediu a escolta agora à noite', assinaturaPng: ASSINATURA, assumo: true }

// Ties the guard's login to file `f1`, so a mission with `f1` in its crew is expected to list this
// uid in `equipeUids`.
await banco.atualizar(`${RAIZ}/usuarios/${uids.Colaborador}`, { funcionarioId: 'f1' })
await banco.gravar(`${RAIZ}/clientes/c1`, { nome: 'Porto Seco' })
// The course ran out in 2020, whereas nothing is said of the CNV: the first test relies on expired
// and absent being treated differently.
await banco.gravar(`${RAIZ}/funcionarios/f1`, { nome: 'Ana', status: 'Ativo', cursoEscoltaValidade: '2020-01-01' })
await banco.gravar(`${RAIZ}/veiculos/v1`, { placa: 'ABC1D23', modelo: 'SUV', situacao: 'ativo' })
// Two weapons, so that one can be swapped for the other; their far-off validity keeps them out of
// the expected shortfalls.
for (const id of ['a1', 'a2'])
  await banco.gravar(`${RAIZ}/ativos/${id}`, {
    categoria: 'Arma de fogo',
    serie: id,
    especificacoes: { validadeCR: '2999-01-01' },
  })

const lugar = (lat: number) => ({ nome: '', endereco: '', lat, lng: -43.2 })
/**
 * Base form that the tests spread and change. `clienteNome` disagrees with the client's record,
 * and the saved mission must carry the record's name. With `baixaPeloCliente` on, a new mission
 * needs a countersign, so tests not concerned with it turn it off.
 */
const dados = {
  clienteId: 'c1',
  clienteNome: 'outro nome',
  carga: { descricao: 'Carga', nota: '', apolice: '' },
  origem: lugar(-22.9),
  destino: lugar(-22.8),
  pontos: [],
  saidaPrevista: `${hoje()}T22:00`,
  ufAutorizada: 'RJ',
  interestadual: false,
  avisoInterestadualEm: '',
  viaturas: [{ veiculoId: 'v1', placa: 'ABC1D23', nome: 'SUV' }],
  equipe: [{ funcionarioId: 'f1', veiculoId: 'v1', papel: 'chefe', armaId: 'a1', coleteId: '' }],
  observacoes: '',
  baixaPeloCliente: true,
  avisarClienteNosPontos: false,
  confirmacaoFacial: false,
  fotoDoRostoNoRelatorio: false,
}
const ler = async (id: string) => (await banco.ler<Escolta>(`${RAIZ}/escoltas/${id}`))!

// Follows one mission from planning to the road; each step builds on what the previous ones
// stored.
test('a central planeja: código próprio, contra-senha fora da missão, e o que o termo libera', async () => {
  await expect(chamar(guarda, 'salvar', { dados })).rejects.toMatchObject({ code: 'permission-denied' })
  await expect(chamar(central, 'salvar', { dados })).rejects.toThrow('Escreva a contra-senha')
  const pedido = { chave: 'nova1', dados: { ...dados, contraSenha: 'girassol', emailsDoAcompanhamento: ['a@b.com'] } }
  const nova = await chamar(central, 'salvar', pedido)
  const { id, codigo } = nova
  // Sending the same `chave` again must return the same mission, as a retry after a lost reply
  // would need, and not open a second one.
  expect(await chamar(central, 'salvar', pedido)).toMatchObject({ id, codigo })
  // Expects the first number of the year, so no earlier test may save a mission, and the two
  // refused saves above must not use a number up.
  expect(codigo).toBe(`ESC-${hoje().slice(0, 4)}-0001`)
  // One person alone in `v1`, no CNV, an expired course and no vest make four shortfalls, compared
  // in this order.
  expect(chaves(nova)).toEqual(['guarnicao-v1', 'cnv-f1', 'curso-f1', 'colete-f1'])
  const salva = await ler(id)
  expect(salva).toMatchObject({ clienteNome: 'Porto Seco', temContraSenha: true, equipeUids: [uids.Colaborador] })
  // The mission may say that a countersign exists, through `temContraSenha`, but its text must
  // show neither there nor in the follow-up record.
  expect(JSON.stringify(salva)).not.toContain('girassol')
  expect(JSON.stringify(await banco.ler(`${RAIZ}/escoltas_acompanhamento/${id}`))).not.toContain('girassol')
  expect(await chamar(central, 'emails', { escoltaId: id })).toEqual({ emails: ['a@b.com'] })

  const liberar = (chaves: string[]) =>
    chamar(central, 'liberar', { escoltaId: id, funcionarioId: 'f1', chaves, ...TERMO })
  // A signed term can release a document that is absent, such as the CNV just below, but not one
  // that has expired.
  await expect(liberar(['curso'])).rejects.toThrow('o vencido precisa ser renovado')
  await liberar(['cnv'])
  await chamar(central, 'autorizarGuarnicaoReduzida', { escoltaId: id, ...TERMO })
  // Asked by the guard, who belongs to the crew. The released CNV and the authorised crew are
  // gone, leaving two of the four shortfalls.
  const restam = await chamar(guarda, 'pendencias', { escoltaId: id })
  expect(chaves(restam)).toEqual(['curso-f1', 'colete-f1'])
  await chamar(central, 'revogarLiberacao', { escoltaId: id, funcionarioId: 'f1' })
  expect((await ler(id)).liberacoes).toEqual([])

  // Trocada a arma, a confirmação da outra já não vale.
  const cautela = { armaId: 'a1', coleteId: '', cargas: 3 }
  await banco.atualizar(`${RAIZ}/escoltas/${id}`, { cautelaSaida: { [uids.Colaborador]: cautela } })
  await chamar(central, 'salvar', { id, dados, aoAbrir: dados })
  // Saving with the same weapon keeps the confirmation, which shows that the empty object further
  // down comes from the swap and not from saving as such.
  expect(Object.keys((await ler(id)).cautelaSaida)).toHaveLength(1)
  const outraArma = { ...dados, equipe: [{ ...dados.equipe[0], armaId: 'a2' }] }
  await chamar(central, 'salvar', { id, dados: outraArma, aoAbrir: dados })
  expect((await ler(id)).cautelaSaida).toEqual({})

  await banco.atualizar(`${RAIZ}/escoltas/${id}`, { status: 'em_rota' })
  // The stored crew now has `a2`, so this form would put `a1` back, which is refused on the road.
  // The next save keeps `a2` and just adds a note, so it passes.
  await expect(chamar(central, 'salvar', { id, dados })).rejects.toThrow('A missão já saiu')
  await chamar(central, 'salvar', { id, dados: { ...outraArma, observacoes: 'Portão 3' } })
  // Só o chefe entrega e encerra: a missão não pode ficar sem um.
  const semChefe = { ...outraArma, equipe: [{ ...outraArma.equipe[0], papel: 'motorista' }] }
  await expect(chamar(central, 'salvar', { id, dados: semChefe })).rejects.toThrow('Escolha o chefe')
  await expect(chamar(central, 'cancelar', { escoltaId: id, motivo: 'Chuva' })).rejects.toThrow('ainda não saiu')
})

test('dois da central na mesma missão: o e-mail que um pôs fica; encerrada, só a baixa ainda muda', async () => {
  // What both people saw on opening the form. Each save sends it along with one change, so the
  // server can tell what that person altered from what was merely out of date.
  const aoAbrir = { ...dados, baixaPeloCliente: false, emailsDoAcompanhamento: ['a@b.com'] }
  const { id } = await chamar(central, 'salvar', { dados: aoAbrir })
  const salvar = (mudanca: object) => chamar(central, 'salvar', { id, aoAbrir, dados: { ...aoAbrir, ...mudanca } })
  await salvar({ emailsDoAcompanhamento: ['a@b.com', 'c@d.com'] })
  await salvar({ observacoes: 'Portão 3' })
  await salvar({ emailsDoAcompanhamento: ['e@f.com'] })
  expect(await chamar(central, 'emails', { escoltaId: id })).toEqual({ emails: ['c@d.com', 'e@f.com'] })

  await banco.atualizar(`${RAIZ}/escoltas/${id}`, { status: 'encerrada' })
  await expect(salvar({ observacoes: 'Portão 4' })).rejects.toThrow('A missão terminou')
  await salvar({ baixaPeloCliente: true, contraSenha: 'girassol' })
  // The form sent an empty note, the same as on opening, so it counts as unchanged and the stored
  // `Portão 3` stays.
  expect(await ler(id)).toMatchObject({ status: 'encerrada', baixaPeloCliente: true, observacoes: 'Portão 3' })
  // Once a `baixa` is recorded, even the one field that could still change after the end is
  // locked.
  await banco.atualizar(`${RAIZ}/escoltas/${id}`, { baixa: { por: 'empresa' } })
  await expect(salvar({ baixaPeloCliente: true })).rejects.toThrow('não muda mais')
})

test('liberado um documento de cada vez, os dois ficam liberados, cada um com quem assinou por ele', async () => {
  // Unlike `f1`, this file has no course date at all, so a term can release the course as well as
  // the CNV.
  await banco.gravar(`${RAIZ}/funcionarios/f3`, { nome: 'Caio', status: 'Ativo' })
  const equipe = [{ ...dados.equipe[0], funcionarioId: 'f3' }]
  const { id } = await chamar(central, 'salvar', { dados: { ...dados, baixaPeloCliente: false, equipe } })
  const liberar = (...chaves: string[]) =>
    chamar(central, 'liberar', { escoltaId: id, funcionarioId: 'f3', chaves, ...TERMO })
  await liberar('cnv')
  await liberar('curso')
  const restam = chaves(await chamar(central, 'pendencias', { escoltaId: id }))
  // Looks at the two released kinds alone; the crew and vest shortfalls may well remain and are
  // not under test here.
  expect(restam.filter(chave => /^(cnv|curso)/.test(chave))).toEqual([])
  // Assinado outra vez, vale o termo novo.
  await liberar('cnv', 'curso')
  // The new term covers both keys and takes the place of the two earlier releases: one entry is
  // left, not three.
  expect((await ler(id)).liberacoes.map(liberacao => liberacao.chaves)).toEqual([['cnv', 'curso']])
})

test('quem só ganha o login depois de a missão estar planejada também a vê no telefone; depois da saída, ela fica como saiu', async () => {
  await banco.gravar(`${RAIZ}/funcionarios/f4`, { nome: 'Davi', status: 'Ativo' })
  const equipe = [...dados.equipe, { ...dados.equipe[0]!, funcionarioId: 'f4', papel: 'vigilante' }]
  const { id } = await chamar(central, 'salvar', { dados: { ...dados, baixaPeloCliente: false, equipe } })
  // Changes the login of `f4`, waits for the triggers, and returns the mission's uid list beside
  // the uid of each crew member. The first call is also what creates the user.
  const comOLogin = async (mudanca: object) => {
    await banco.mesclar(`${RAIZ}/usuarios/u4`, { nome: 'Davi', role: 'Colaborador', funcionarioId: 'f4', ...mudanca })
    await gatilhos.esperar()
    const { equipeUids, equipe: salva } = await ler(id)
    return [equipeUids, salva.map(({ uid }) => uid)]
  }
  const [ana, ambos] = [uids.Colaborador, [uids.Colaborador, 'u4']]
  expect(await comOLogin({ ativo: true })).toEqual([ambos, ambos])
  // A deactivated login leaves `equipeUids`, but the person stays in the crew with an empty uid,
  // so the two lists differ in length.
  expect(await comOLogin({ ativo: false })).toEqual([[ana], [ana, '']])
  // Active again before departure, so that the last deactivation would show if it still reached
  // the mission.
  await comOLogin({ ativo: true })
  await banco.atualizar(`${RAIZ}/escoltas/${id}`, { status: 'em_rota' })
  expect(await comOLogin({ ativo: false })).toEqual([ambos, ambos])
})

test('a placa que se corrige na frota passa à missão por sair; depois da saída, fica a com que o carro saiu', async () => {
  await banco.gravar(`${RAIZ}/veiculos/v9`, { placa: 'ZZZ1A11', modelo: 'Van', situacao: 'ativo' })
  // Two vehicles, so the expectations also show that correcting `v9` leaves the plate of `v1`
  // alone.
  const viaturas = [...dados.viaturas, { veiculoId: 'v9', placa: 'ZZZ1A11', nome: 'Van' }]
  const { id } = await chamar(central, 'salvar', { dados: { ...dados, baixaPeloCliente: false, viaturas } })
  const comAPlaca = async (placa: string) => {
    await banco.atualizar(`${RAIZ}/veiculos/v9`, { placa })
    await gatilhos.esperar()
    return (await ler(id)).viaturas.map(viatura => viatura.placa)
  }
  expect(await comAPlaca('ZZZ2B22')).toEqual(['ABC1D23', 'ZZZ2B22'])
  await banco.atualizar(`${RAIZ}/escoltas/${id}`, { status: 'em_rota' })
  // The fleet record now says `ZZZ3C33`, yet the mission keeps `ZZZ2B22`, the plate it had when it
  // left.
  expect(await comAPlaca('ZZZ3C33')).toEqual(['ABC1D23', 'ZZZ2B22'])
})

test('corrigida a placa de um carro na frota, ainda se troca, ou se acrescenta, a viatura da missão que já o tinha', async () => {
  await banco.gravar(`${RAIZ}/veiculos/v2`, { placa: 'DEF4G56', modelo: 'Van', situacao: 'ativo' })
  const planejada = { ...dados, baixaPeloCliente: false }
  const { id } = await chamar(central, 'salvar', { dados: planejada })
  // O formulário diz a placa como está hoje na frota.
  const viaturas = [{ veiculoId: 'v1', placa: 'ABC1D24', nome: 'SUV' }]
  const mais = [...viaturas, { veiculoId: 'v2', placa: 'DEF4G56', nome: 'Van' }]
  // The opening form already carries the corrected plate of `v1`, though the mission was saved
  // with `ABC1D23`. Compared with this form, the one addition is `v2`, and the save must go
  // through.
  const aoAbrir = { ...planejada, viaturas }
  await chamar(central, 'salvar', { id, aoAbrir, dados: { ...planejada, viaturas: mais } })
  expect((await ler(id)).viaturas).toEqual(mais)

  await banco.atualizar(`${RAIZ}/escoltas/${id}`, { status: 'encerrada' })
  // The same plates go in the opening form and in the saved one, so they don't count as a change
  // to a closed mission: `baixaPeloCliente` is accepted and the stored plates stay.
  const outraPlaca = { ...planejada, viaturas: mais.map(viatura => ({ ...viatura, placa: 'XYZ9A99' })) }
  const peloCliente = { ...outraPlaca, baixaPeloCliente: true, contraSenha: 'girassol' }
  await chamar(central, 'salvar', { id, aoAbrir: outraPlaca, dados: peloCliente })
  expect(await ler(id)).toMatchObject({ baixaPeloCliente: true, viaturas: mais })
})

test('quem só cuida de uma empresa muda a missão em que vai também gente de outra, e não põe lá mais ninguém dela', async () => {
  // `fa` belongs to one company, `fb` and `fc` to another. The mission starts with `fa` and `fb`,
  // before the user's reach is narrowed to `ea`.
  for (const [id, empresaId] of [
    ['fa', 'ea'],
    ['fb', 'eb'],
    ['fc', 'eb'],
  ])
    await banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: id, status: 'Ativo', empresaId })
  const vao = (...ids: string[]) => ids.map(funcionarioId => ({ ...dados.equipe[0], funcionarioId }))
  const mista = { ...dados, baixaPeloCliente: false, equipe: vao('fa', 'fb') }
  const { id } = await chamar(central, 'salvar', { dados: mista })
  const limitar = (empresasPermitidas: string[]) =>
    banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, { permissoes: { empresasPermitidas } })
  await limitar(['ea'])
  // Turns success and refusal alike into text, so both outcomes can be compared in the same way.
  const salvar = (mudanca: object) =>
    chamar(central, 'salvar', { id, aoAbrir: mista, dados: { ...mista, ...mudanca } }).then(
      () => 'salva',
      (erro: Error) => erro.message,
    )
  expect(await salvar({ observacoes: 'Portão 3' })).toBe('salva')
  // `fb` was already on the mission and may stay, as the save above shows; `fc`, from the same
  // company, would be new and is refused.
  expect(await salvar({ equipe: vao('fa', 'fb', 'fc') })).toContain('não alcança esta pessoa')
  // Lifts the limit again, because the later tests act through this same user.
  await limitar([])
})

test('a rota segue as estradas; sem o serviço, é uma reta, e diz que o é', async () => {
  const { id } = await chamar(central, 'salvar', { dados: { ...dados, baixaPeloCliente: false } })
  const tracar = async () => (await chamar(central, 'planejarRota', { escoltaId: id })).mensagem
  expect(await tracar()).toBe('Rota traçada.')
  expect((await ler(id)).rota).toEqual({
    pontos: [
      [-22.9, -43.2],
      [-22.85, -43.25],
      [-22.8, -43.2],
    ],
    distanciaM: 15_000,
    duracaoS: 1200,
    fonte: 'google',
  })
  // Desviada no caminho, a missão não fica sem corredor: traça-se a rota nova ao salvar.
  const desviada = { ...dados, baixaPeloCliente: false, destino: lugar(-22.7) }
  await chamar(central, 'salvar', { id, dados: desviada })
  // While the mission is still planned, a new destination just clears the route, and it has to be
  // traced again on request.
  expect((await ler(id)).rota.fonte).toBe('')
  await tracar()
  await banco.atualizar(`${RAIZ}/escoltas/${id}`, { status: 'em_rota' })
  await chamar(central, 'salvar', { id, dados: { ...desviada, destino: lugar(-22.8) } })
  expect((await ler(id)).rota.fonte).toBe('google')

  // Nothing sets the key again, so the tests after this one also run without the route service.
  variaveis.ROTAS_CHAVE = undefined
  expect(await tracar()).toContain('Em linha reta, o corredor não é vigiado.')
  // Both ends share a longitude and lie 0.1° of latitude apart, about 11,119 m in a straight line.
  // A precision of -2 accepts a difference under 50 m.
  expect((await ler(id)).rota).toMatchObject({ fonte: 'reta', distanciaM: expect.closeTo(11_119, -2) })
})

test('na rua: o pânico abre um alerta só, o silêncio abre outro, e o que ninguém assume sobe', async () => {
  const uid = uids.Colaborador
  const rota = {
    pontos: [
      [-22.9, -43.2],
      [-22.8, -43.2],
    ],
    fonte: 'google',
  }
  const equipe = [{ uid, funcionarioId: 'f1', nome: 'Ana', papel: 'chefe', veiculoId: 'v1' }]
  const viaturas = [{ veiculoId: 'v1', placa: 'ABC1D23', nome: '' }]
  const naRua = { codigo: 'ESC-9', status: 'em_rota', equipe, equipeUids: [uid], viaturas, rota }
  await banco.gravar(`${RAIZ}/escoltas/rua`, naRua)
  // Sorted by type, so the expected lists below are in alphabetical order whatever order the
  // alerts were opened in.
  const alertas = async () =>
    (await banco.buscar<AlertaDeEscolta>(`${RAIZ}/escoltas_alertas`, { filtros: [['escoltaId', '==', 'rua']] })).sort(
      (a, b) => a.tipo.localeCompare(b.tipo),
    )

  const evento = { escoltaId: 'rua', tipo: 'panico', uid, nome: 'Ana', em: new Date().toISOString() }
  // The alert takes its id from the event, which is why `ev1` serves further down as an alert id.
  await banco.gravar(`${RAIZ}/escoltas_eventos/ev1`, evento)
  // O relógio do telefone está adiantado; a hora que vale é a do servidor.
  const atualizadoEm = new Date().toISOString()
  // The route runs along longitude -43.2 and the phone is at -43.1, some 10 km to the side, hence
  // the alert for leaving the corridor.
  const longe = { uid, lat: -22.85, lng: -43.1, precisaoM: 10, em: '2999-01-01T00:00:00Z', atualizadoEm }
  await banco.gravar(`${RAIZ}/equipe_localizacoes/${uid}`, longe)
  await gatilhos.esperar()
  expect((await alertas()).map(({ tipo }) => tipo)).toEqual(['fora_corredor', 'panico'])
  expect(await ler('rua')).toMatchObject({ alertasAbertos: 2, ultimaPosicao: { foraCorredor: true, em: atualizadoEm } })

  const vigiar = () => rotinas.rodar('vigiaDasEscoltas', 'alfa')
  // The first run asks nothing: it just sets when the first question is due. Moving that time ten
  // minutes back makes the next run ask, which takes `contagem` to 1.
  await vigiar()
  expect((await ler('rua')).provaVida.proximaEm).not.toBe('')
  const passado = new Date(Date.now() - 10 * 60_000).toISOString()
  await banco.atualizar(`${RAIZ}/escoltas/rua`, { 'provaVida.proximaEm': passado })
  await vigiar()
  expect((await ler('rua')).provaVida).toMatchObject({ contagem: 1, pendenteDesde: expect.stringMatching(/Z$/) })
  await banco.atualizar(`${RAIZ}/escoltas/rua`, { 'provaVida.pendenteAte': passado })
  await banco.atualizar(`${RAIZ}/escoltas_alertas/ev1`, { abertoEm: passado })
  // The deadline for answering has passed and the panic alert has waited ten minutes with nobody
  // taking it. Running twice checks that the silence doesn't open a second alert and that the
  // panic stays at level 2.
  await vigiar()
  await vigiar()
  expect((await alertas()).map(({ tipo, nivel }) => [tipo, nivel])).toEqual([
    ['fora_corredor', 1],
    ['panico', 2],
    ['sem_resposta', 1],
  ])

  // A sign of life from the crew clears the pending question and sets the time of the next one.
  await banco.gravar(`${RAIZ}/escoltas_eventos/ev2`, { ...evento, tipo: 'estou_bem' })
  await gatilhos.esperar()
  expect((await ler('rua')).provaVida).toMatchObject({ pendenteDesde: '', proximaEm: expect.stringMatching(/Z$/) })

  await chamar(central, 'assumirAlerta', { alertaId: 'ev1' })
  await expect(chamar(central, 'assumirAlerta', { alertaId: 'ev1' })).rejects.toThrow('já assumiu')
  await chamar(central, 'encerrarAlerta', { alertaId: 'ev1', motivo: 'Alarme falso' })
  await chamar(central, 'encerrarAlerta', { alertaId: 'ev1', motivo: 'Alarme falso' })
  // Three alerts were open. The second closing finds `ev1` already closed and returns without
  // subtracting, so two remain and not one.
  expect((await ler('rua')).alertasAbertos).toBe(2)

  // Calados outra vez: encerrado o alerta, a central volta a perguntar daí a pouco.
  await banco.atualizar(`${RAIZ}/escoltas/rua`, { 'provaVida.proximaEm': passado })
  await vigiar()
  const depois = new Date(Date.now() + 2 * 60_000).toISOString()
  await banco.atualizar(`${RAIZ}/escoltas/rua`, { 'provaVida.pendenteDesde': depois, 'provaVida.pendenteAte': passado })
  await vigiar()
  // The id is built by `idDoSilencio` from the mission and the question's number, here the second.
  // Because it matches the question still pending, closing this alert also schedules the next one.
  await chamar(central, 'encerrarAlerta', { alertaId: 'prova-rua-2', motivo: 'Falaram pelo rádio' })
  expect((await ler('rua')).provaVida).toMatchObject({ contagem: 2, pendenteDesde: '', proximaEm: expect.any(String) })

  // O chefe ficou sem telefone no caminho: outro da guarnição entrega a carga.
  const bia = { uid: 'u2', funcionarioId: 'f2', nome: 'Bia', papel: 'vigilante', veiculoId: 'v1' }
  await banco.atualizar(`${RAIZ}/escoltas/rua`, {
    equipe: [...equipe, bia],
    clienteId: 'c1',
    saidaPrevista: dados.saidaPrevista,
  })
  const daRua = dadosGuardados(normalizarEscolta(await ler('rua'), 'rua'))
  // Swaps the two roles: the first member becomes `vigilante` and the second `chefe`, so the
  // mission keeps a chief while on the road.
  const trocados = daRua.equipe.map((t, i) => ({ ...t, papel: i ? 'chefe' : 'vigilante' }))
  await chamar(central, 'salvar', { id: 'rua', dados: { ...daRua, equipe: trocados } })
  expect((await ler('rua')).equipe).toMatchObject([
    { nome: 'Ana', papel: 'vigilante' },
    { nome: 'Bia', papel: 'chefe', uid: 'u2' },
  ])
})

test('a cada ponto de controle, uma carta só a quem acompanha, com o link que se abre', async () => {
  const pontos = [{ id: 'p1', nome: 'Pedágio' }]
  // With an address of its own, the mission doesn't fall back on the client's contacts, so the
  // recipient is known exactly.
  await banco.gravar(`${RAIZ}/escoltas_acompanhamento/carta`, { emails: ['doca@porto.example'] })
  await banco.gravar(`${RAIZ}/escoltas/carta`, {
    codigo: 'ESC-8',
    status: 'em_rota',
    pontos,
    avisarClienteNosPontos: true,
  })
  const ponto = { escoltaId: 'carta', tipo: 'ponto', pontoId: 'p1', uid: 'u', nome: 'Ana' }
  // Two events report the same point, as when two phones tell of one passage; a single letter must
  // go out.
  for (const id of ['ponto1', 'ponto2']) await banco.gravar(`${RAIZ}/escoltas_eventos/${id}`, ponto)
  await gatilhos.esperar()
  expect(smtp.cartas.map(({ para }) => para)).toEqual([['doca@porto.example']])
  expect(smtp.cartas[0]!.texto).toMatch(/passou por Pedágio\.[\s\S]+https:\/\/atalaia\.example\/escolta\/\w{48}/)
})

test('entregue a carga, o cliente não lê que ela passa agora por um ponto: o que chega tarde diz que vem atrasado', async () => {
  const pontos = [
    { id: 'p1', nome: 'Pedágio', lat: -22.9, lng: -43.2 },
    { id: 'p2', nome: 'Balança', lat: -22.5, lng: -43.2 },
  ]
  await banco.gravar(`${RAIZ}/escoltas_acompanhamento/volta`, { emails: ['doca@volta.example'] })
  const missao = { codigo: 'ESC-7', status: 'entregue', equipeUids: ['u7'], pontos, avisarClienteNosPontos: true }
  await banco.gravar(`${RAIZ}/escoltas/volta`, missao)
  const antes = smtp.cartas.length
  const em = new Date().toISOString()
  // The phone stands exactly at `p1` after delivery. The position is updated, but no letter may
  // say that the load is passing there.
  await banco.gravar(`${RAIZ}/equipe_localizacoes/u7`, { uid: 'u7', lat: -22.9, lng: -43.2, precisaoM: 10, em })
  await gatilhos.esperar()
  expect((await ler('volta')).ultimaPosicao).toMatchObject({ lat: -22.9 })
  const semSinal = { escoltaId: 'volta', tipo: 'ponto', pontoId: 'p2', uid: 'u7', nome: 'Ana', em }
  await banco.gravar(`${RAIZ}/escoltas_eventos/semSinal`, semSinal)
  await gatilhos.esperar()
  // Takes the sentence naming the point and the paragraph after it, so one match checks both the
  // point and the notice of delay.
  expect(smtp.cartas.slice(antes).map(({ texto }) => /passou por.*\s+.*/.exec(texto)?.[0])).toEqual([
    expect.stringMatching(/Balança\.\s+Este aviso saiu com atraso/),
  ])
})

test('com o correio em baixo, o ponto por que se passou diz-se logo que ele volta, uma vez só, e já não no dia seguinte, nem depois de cancelada', async () => {
  const pontos = ['Pedágio', 'Balança', 'Porto'].map(nome => ({ id: nome, nome }))
  await banco.gravar(`${RAIZ}/escoltas_acompanhamento/atraso`, { emails: ['doca@atraso.example'] })
  const missao = { codigo: 'ESC-9', status: 'em_rota', pontos, avisarClienteNosPontos: true }
  await banco.gravar(`${RAIZ}/escoltas/atraso`, missao)
  // Sets the whole list of points passed, so calls must repeat the earlier ones; the trigger
  // compares it with the list before.
  const passar = async (...pontosCumpridos: string[]) => {
    await banco.atualizar(`${RAIZ}/escoltas/atraso`, { pontosCumpridos })
    await gatilhos.esperar()
  }
  // Runs the retry routine with its clock moved ahead by the given hours and returns the points
  // named in the letters sent by that run alone.
  const tentar = async (daquiAHoras = 0) => {
    const antes = smtp.cartas.length
    await rotinas.rodar('pontosPorDizer', 'alfa', new Date(Date.now() + daquiAHoras * 3_600_000))
    return smtp.cartas.slice(antes).map(({ texto }) => /passou por \S+\./.exec(texto)?.[0])
  }
  smtp.modo = 'fora'
  await passar('Pedágio')
  expect(await tentar()).toEqual([])
  smtp.modo = 'aceita'
  // The first run after the mail returns sends the letter; the second finds nothing left to say.
  expect([await tentar(), await tentar()]).toEqual([['passou por Pedágio.'], []])

  smtp.modo = 'fora'
  await passar('Pedágio', 'Balança')
  smtp.modo = 'aceita'
  // Thirteen hours on, the notice is no longer worth sending. The second run, back at the present
  // time, shows that it was dropped and not merely held back.
  expect([await tentar(13), await tentar()]).toEqual([[], []])

  smtp.modo = 'fora'
  await passar('Pedágio', 'Balança', 'Porto')
  // Cancelled while the mail is still down, so a notice is left waiting for a mission that no
  // longer goes anywhere.
  await banco.atualizar(`${RAIZ}/escoltas/atraso`, { status: 'cancelada' })
  smtp.modo = 'aceita'
  expect(await tentar()).toEqual([])
})

test('o guarda que já fez sair hoje os e-mails que lhe cabem não faz sair mais, nem mais tarde, por onde diz que passou', async () => {
  const uid = uids.Colaborador
  // Three hundred recipients charged to the guard use up what one person may cause to be sent in a
  // day, before the mission begins.
  await enviarAviso(servidor, {
    ambiente: 'alfa',
    aviso: 'eventos.convite',
    causadaPor: uid,
    para: Array.from({ length: 300 }, (_, i) => `p${i}@cliente.example`),
    carta: { assunto: 'Convite', texto: 'Venha.' },
  })
  // `dito` is reached through an event the guard reports, and `visto` through the phone's
  // position, which matches its coordinates. Both ways must respect the limit.
  const pontos = [
    { id: 'dito', nome: 'Pedágio', lat: -22.5, lng: -43.2 },
    { id: 'visto', nome: 'Balança', lat: -22.9, lng: -43.2 },
  ]
  await banco.gravar(`${RAIZ}/escoltas_acompanhamento/demais`, { emails: ['doca@demais.example'] })
  const em = new Date().toISOString()
  const missao = { codigo: 'ESC-6', status: 'em_rota', iniciadaEm: em, equipeUids: [uid], pontos }
  await banco.gravar(`${RAIZ}/escoltas/demais`, { ...missao, avisarClienteNosPontos: true })
  // Writes through the guard's own page and not the server's database, so the records count as
  // his.
  const gravar = (caminho: string, registro: object) =>
    gravarDocumento(documentoPorCaminho(guarda.banco, `${RAIZ}/${caminho}`), registro)
  const passou = { escoltaId: 'demais', tipo: 'ponto', pontoId: 'dito', motivo: '', texto: '', fotos: [] }
  await gravar('escoltas_eventos/demais', { ...passou, uid, nome: 'Ana', em })
  await gatilhos.esperar()
  await gravar(`equipe_localizacoes/${uid}`, { uid, nome: 'Ana', lat: -22.9, lng: -43.2, precisaoM: 10, em })
  await gatilhos.esperar()
  // The limit holds back letters, not facts: both points are still recorded as passed.
  expect((await ler('demais')).pontosCumpridos).toEqual(['dito', 'visto'])
  // Checks that the retry routine doesn't get round the limit: `dizerQuePassou` treats that
  // refusal as settled, so the trigger leaves no notice waiting.
  await rotinas.rodar('pontosPorDizer', 'alfa')
  expect(smtp.cartas.filter(({ para }) => para.includes('doca@demais.example'))).toEqual([])
})
