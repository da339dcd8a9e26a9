/*
 * Checks who may read and write what, with a real test server and the client library that pages
 * use. Records are put in place directly on the server, then a page signed in with a role, or a
 * paired tablet, tries to reach them. Where a rule is easier to ask than to reach through a page,
 * the tests take the person's actor and call the access table or the limits check themselves.
 * Refusals matter as much as what gets through, so many tests pair an allowed case with a near
 * twin that must fail.
 */
import { guardarArquivo, lerMetadadosDoArquivo, listarArquivos, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import {
  apagarDocumento,
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  lerDocumento,
  onde,
  ouvir,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { podeEscrever } from '@nuvem/comum/acesso'
import { abrirServidorDeTeste, type PapelDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { MAIOR_ENTRADA } from '@/data/trilha/mudanca'
import { montarRegistroDeAuditoria } from '@/data/trilha/registro'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { Permissoes } from '@/sessao/tipos'
import { tabelaDeAcesso } from './acesso'

/**
 * What the database and the functions answer to a refusal. Files answer with
 * `storage/unauthorized` instead, so the two are matched separately.
 */
const RECUSADA = { code: 'permission-denied' }
const PNG = new Blob([new Uint8Array([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])])

let servidor: ServidorDeTeste
// A new server for every test: records, accounts and uids do not carry over, and the helpers below
// read `servidor` only when called.
beforeEach(async () => {
  servidor = await abrirServidorDeTeste()
})
afterEach(() => servidor.fechar())

/**
 * Goes straight to the server's database, with no page and no role involved. It merges: writing
 * only `clienteId` to a posto that already has a `nome` leaves the `nome` there, and several tests
 * count on that.
 */
const guardar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/alfa/${caminho}`, dados)
const em = ({ banco }: PaginaDeTeste, caminho: string) => documentoPorCaminho(banco, `orgs/alfa/${caminho}`)
const listar = ({ banco }: PaginaDeTeste, colecao: string) =>
  lerConsulta(colecaoPorCaminho(banco, 'orgs/alfa', colecao))
const enviarRosto = ({ nuvem }: PaginaDeTeste, pasta = 'funcionarios') =>
  guardarArquivo(referenciaDeArquivo({ nuvem }, `orgs/alfa/${pasta}/ana/rosto.png`), PNG)

const verRosto = ({ nuvem }: PaginaDeTeste, pasta: string) =>
  lerMetadadosDoArquivo(referenciaDeArquivo({ nuvem }, `orgs/alfa/${pasta}/ana/rosto.png`))

/**
 * The permissions are written before the page opens, onto the one user that the role has on this
 * server. Opening the same role twice in a test therefore means the same person, with the
 * permissions written again.
 */
async function entrar(papel: PapelDeTeste, permissoes: Permissoes = {}): Promise<PaginaDeTeste> {
  await guardar(`usuarios/${servidor.uids[papel]}`, { permissoes })
  const pagina = await abrirPagina(servidor, papel)
  onTestFinished(() => pagina.fechar())
  return pagina
}

/**
 * Takes the same road as a request: the page's token is checked by the server, which then finds
 * the person behind it. The person is released at once, and only the actor is kept for calling
 * rules directly.
 */
async function atorDe(papel: PapelDeTeste, permissoes: Permissoes) {
  const { nuvem } = await entrar(papel, permissoes)
  const pessoa = await servidor.pessoas.obter(await servidor.contas.conferirToken((await nuvem.autenticacao.token())!))
  pessoa.soltar()
  return pessoa.ator
}

/**
 * The order matters. The anonymous sign-in creates the uid, which then receives its organisation
 * mark, its device and its profile. Only after that is the token asked for again and the page
 * reloaded, since the first token was issued before the mark existed.
 */
async function parearTablet(dispositivoTipo = 'ponto'): Promise<PaginaDeTeste> {
  const pagina = new PaginaDeTeste(servidor.endereco)
  onTestFinished(() => pagina.fechar())
  const { autenticacao } = pagina.nuvem
  await autenticacao.entrarAnonimo()
  const { uid } = autenticacao.usuario!
  await servidor.contas.mudar(uid, { marcas: { orgId: 'alfa' } })
  await guardar('dispositivos/d1', { ativo: true })
  // The profile points to `d1`, so a test can cut the tablet off by changing the device alone,
  // leaving the user active.
  const perfil = { uid, nome: 'Portaria', role: 'Dispositivo', dispositivoId: 'd1', dispositivoTipo, ativo: true }
  await guardar(`usuarios/${uid}`, perfil)
  await autenticacao.token(true)
  await pagina.recarregar()
  return pagina
}

test.each([
  ['desativado', () => guardar('dispositivos/d1', { ativo: false })],
  ['removido', () => servidor.banco.apagar('orgs/alfa/dispositivos/d1')],
])('o tablet %s perde o que ouvia e não lê mais nada', async (_, desligar) => {
  const tablet = await parearTablet()
  const next = vi.fn()
  const error = vi.fn()
  ouvir(colecaoPorCaminho(tablet.banco, 'orgs/alfa/biometria'), { next, error })
  // Waits for a first delivery before switching the device off. Otherwise an error could come from
  // a subscription that never opened, and the test would not show that an open one is cut.
  await vi.waitFor(() => expect(next).toHaveBeenCalled())
  await desligar()
  await vi.waitFor(() => expect(error).toHaveBeenCalledWith(expect.objectContaining(RECUSADA)))
  await expect(listar(tablet, 'pontos')).rejects.toMatchObject(RECUSADA)
})

test.each([
  ['ponto', 'escalas', 'prestadores'],
  ['ponto', 'biometria', 'biometria_eventos'],
  ['eventos', 'prestadores', 'escalas'],
])('o tablet de %s lê %s, e não %s, que é do outro', async (tipo, dele, doOutro) => {
  const tablet = await parearTablet(tipo)
  // Nothing was stored, so an empty list is the proof of access: a collection the tablet may not
  // read rejects instead of coming back empty.
  expect((await listar(tablet, dele)).docs).toEqual([])
  await expect(listar(tablet, doOutro)).rejects.toMatchObject(RECUSADA)
  const pedidos = {
    historicoDaFicha: { fichaId: 'ana', depoisDe: null },
    historicoDosDisponiveis: { prestadorIds: [] },
    efetivoNosOutrosPostos: { postoId: 'p', contratoId: 'c' },
  }
  // The functions are called by name with well-formed requests, which leaves the tablet's lack of
  // rights as the reason to refuse.
  for (const [funcao, pedido] of Object.entries(pedidos))
    await expect(noServidor(funcao, tablet)(pedido as never)).rejects.toMatchObject(RECUSADA)
})

test.each(['funcionarios', 'prestadores'])(
  'a foto de um rosto em %s é de quem cadastra rostos, e não do tablet que os lê nem da televisão da parede',
  async pasta => {
    // The RH upload comes first, so there is a file in place when the other pages try to see it.
    // Each folder then gets four attempts: two pages, each sending and viewing.
    await enviarRosto(await entrar('RH'), pasta)
    const daPorta = await parearTablet('eventos')
    for (const pagina of [daPorta, await entrar('Operacional', { modulos: ['painel-tv'] })])
      for (const tentar of [enviarRosto, verRosto])
        await expect(tentar(pagina, pasta)).rejects.toMatchObject({ code: 'storage/unauthorized' })
  },
)

/** O que a página tem agora da coleção, ao vivo; nulo quando deixa de a poder ler. */
function acompanhar({ banco }: PaginaDeTeste, colecao: string, ...filtros: ReturnType<typeof onde>[]) {
  // Three states: undefined until the first answer, a list after each delivery, null after an
  // error. A test can thus tell a refusal from an answer that has not come yet.
  let lidos: Record<string, unknown>[] | null | undefined
  ouvir(consulta(colecaoPorCaminho(banco, 'orgs/alfa', colecao), ...filtros), {
    next: ({ docs }) => {
      lidos = docs.map(doc => doc.data())
    },
    error: () => {
      lidos = null
    },
  })
  return () => lidos
}

// The collection read and the one written may differ: a change in `funcionarios` has to reach the
// tablet through `funcionarios_quadro`, already without the photo.
test.each([
  ['ponto', 'funcionarios_quadro', 'funcionarios', 'fotoUrl'],
  ['eventos', 'prestadores', 'prestadores', 'fotoUrl'],
  ['eventos', 'biometria_eventos', 'biometria_eventos', 'fotoUrl'],
  ['eventos', 'eventos_fotos', 'eventos_fotos', 'foto'],
])('o tablet de %s não recebe as fotos de %s, nem as que mudam com ele ligado', async (tipo, lida, gravada, foto) => {
  const tablet = await parearTablet(tipo)
  // A foto da porta só fica se a noite existe.
  await guardar('eventos/noite', { nome: 'Baile' })
  // The photo's value follows the name, so the second write changes both. A photo left in the
  // first load or in a later change would show up in `vistos`.
  const mudar = (nome: string) => guardar(`${gravada}/ana`, { nome, [foto]: `de ${nome}`, eventoId: 'noite' })
  await mudar('Ana')
  // `eventos_fotos` is asked for with a filter on `localId`. The stored record has no such field,
  // and the expected result shows that it still matches null.
  const recebidos = acompanhar(tablet, lida, ...(lida === 'eventos_fotos' ? [onde('localId', 'in', [null])] : []))
  const vistos = () => recebidos()?.map(um => [um.nome, um[foto]])
  await vi.waitFor(() => expect(vistos()).toEqual([['Ana', undefined]]))
  await mudar('Ana Lima')
  await vi.waitFor(() => expect(vistos()).toEqual([['Ana Lima', undefined]]))
})

test('o tablet da porta só recebe os rostos de quem hoje lá autoriza uma troca', async () => {
  const tablet = await parearTablet('eventos')
  // Three faces are stored, but only ana gets an active profile at first. Bia and caio are there
  // to be asked for in vain.
  for (const funcionarioId of ['ana', 'bia', 'caio']) await guardar(`biometria/${funcionarioId}`, { funcionarioId })
  const perfil = (id: string, role: string) => guardar(`usuarios/${id}`, { funcionarioId: id, role, ativo: true })
  await perfil('ana', 'Operacional')
  const rostosDe = (...ids: string[]) =>
    lerConsulta(consulta(colecaoPorCaminho(tablet.banco, 'orgs/alfa/biometria'), onde('funcionarioId', 'in', ids)))
  expect((await rostosDe('ana')).docs.map(({ id }) => id)).toEqual(['ana'])
  await expect(listar(tablet, 'biometria')).rejects.toMatchObject(RECUSADA)
  // One id outside the permitted ones refuses the whole query; it is not trimmed down to ana. A
  // single document, as with caio below, reads as nonexistent instead of being refused.
  await expect(rostosDe('ana', 'bia')).rejects.toMatchObject(RECUSADA)
  expect((await lerDocumento(em(tablet, 'biometria/caio'))).exists()).toBe(false)

  const daAna = acompanhar(tablet, 'biometria', onde('funcionarioId', 'in', ['ana']))
  await vi.waitFor(() => expect(daAna()).toHaveLength(1))
  // Changing roles moves the permission while the tablet is on. With bia as Admin the pair can be
  // read; once ana moves to Financeiro, her open subscription ends in error and the pair is
  // refused again, though bia alone still comes through.
  await perfil('bia', 'Admin')
  expect((await rostosDe('ana', 'bia')).docs).toHaveLength(2)
  await perfil('ana', 'Financeiro')
  await vi.waitFor(() => expect(daAna()).toBeNull())
  await expect(rostosDe('ana', 'bia')).rejects.toMatchObject(RECUSADA)
  expect((await rostosDe('bia')).docs).toHaveLength(1)
})

test('quem só cuida de uma empresa não encontra na pasta os extratos e os recibos das outras', async () => {
  const financeiro = await entrar('Financeiro', { empresasPermitidas: ['sul'] })
  // Listing a folder would reveal names from every company in it, so the whole listing is refused
  // to someone limited to `sul`. The folder is passed to `expect` so that a failure says which one
  // it was.
  for (const pasta of ['extratos', 'financeiro/despesas', 'financeiro/faturas', 'financeiro/compras']) {
    const caminho = `orgs/alfa/${pasta}/do-norte/1-folha.pdf`
    await servidor.arquivos.guardar({ caminho, bytes: new Uint8Array([1]) })
    const listada = listarArquivos(referenciaDeArquivo(financeiro, `orgs/alfa/${pasta}`))
    await expect(listada, pasta).rejects.toMatchObject({ code: 'storage/unauthorized' })
  }
  // Here the account in the path decides: `conta-sul` belongs to the permitted company and
  // `conta-norte` does not. `allSettled` keeps the order of the ids whichever read ends first, so
  // the statuses can be compared by position.
  const lidos = ['sul', 'norte'].map(async empresaId => {
    const caminho = `orgs/alfa/extratos/conta-${empresaId}/1-extrato.ofx`
    await guardar(`contas_financeiras/conta-${empresaId}`, { empresaId })
    await servidor.arquivos.guardar({ caminho, bytes: new Uint8Array([1]) })
    return lerMetadadosDoArquivo(referenciaDeArquivo(financeiro, caminho))
  })
  expect((await Promise.allSettled(lidos)).map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
})

// The optional last column says how a record of that collection names its client. Without it, the
// id is written as both `empresaId` and `clienteId`, enough for the cases that are limited by one
// or the other.
test.each<[pasta: string, papel: PapelDeTeste, colecao: string, como?: (id: string) => object]>([
  ['financeiro/faturas', 'Financeiro', 'faturas'],
  ['financeiro/despesas', 'Financeiro', 'despesas'],
  ['financeiro/compras', 'Financeiro', 'compras'],
  ['ordens_servico', 'Operacional', 'ordens_servico'],
  ['visitas', 'Operacional', 'visitas_execucoes', id => ({ clientesIds: [id] })],
  ['almoxarifado/comprovacoes', 'Operacional', 'almox_documentos', id => ({ destino: { clienteId: id } })],
])(
  'de %s, quem só cuida de alguns só abre os arquivos que os registros deles citam, e os que mandou',
  async (...caso) => {
    const [pasta, papel, colecao, como = (id: string) => ({ empresaId: id, clienteId: id })] = caso
    const pagina = await entrar(papel, { empresasPermitidas: ['sul'], clientesPermitidos: ['sul'] })
    const caminhoDe = (id: string) => `orgs/alfa/${pasta}/${id}/1.png`
    const abrir = (id: string) => lerMetadadosDoArquivo(referenciaDeArquivo(pagina, caminhoDe(id)))
    for (const id of ['sul', 'norte']) {
      // Both records cite their own file in the same field, so the citation alone cannot explain
      // why `norte` stays closed: what differs is whose record it is.
      await guardar(`${colecao}/${id}`, { ...como(id), fotoComprovacao: { caminho: caminhoDe(id) } })
      await servidor.arquivos.guardar({ caminho: caminhoDe(id), bytes: new Uint8Array([1]) })
    }
    await abrir('sul')
    await expect(abrir('norte')).rejects.toMatchObject({ code: 'storage/unauthorized' })
    // O registro que o há de citar ainda não existe.
    const novo = pasta.endsWith('comprovacoes') ? servidor.uids[papel] : 'novo'
    // No record cites this path yet, so having sent the file is what lets the same page open it on
    // the next line.
    await guardarArquivo(referenciaDeArquivo(pagina, caminhoDe(novo)), PNG)
    await abrir(novo)
  },
)

test('o painel da parede só lê o que os cartões mostram, e não grava senão o registro do próprio aparelho', async () => {
  const contato = { contatoNome: 'Rui', telefone: '2', email: 'a@x.example' }
  const lugar = { lat: 1, lng: 2 }
  // For each collection, `mostra` is what must arrive and `esconde` what must not. Both are stored
  // in one record, and the later comparison is exact, so a hidden field that slips through fails
  // the test as surely as a shown one that is lost.
  const registros: Record<string, { mostra: object; esconde: object }> = {
    clientes: { mostra: { nome: 'Shopping' }, esconde: contato },
    empresas: { mostra: { nome: 'Alfa' }, esconde: { telefone: '2', reinf: { contato: { cpf: '1' } } } },
    contratos: { mostra: { numero: 'CT-1' }, esconde: { valorMensalCentavos: 9 } },
    ativos: { mostra: { patrimonio: 'PAT-1' }, esconde: { valorAquisicaoCentavos: 9, capaUrl: 'foto' } },
    pontos: { mostra: { distanciaM: 40 }, esconde: { geo: lugar } },
    visitas_execucoes: { mostra: { rotaId: 'r' }, esconde: { trilha: [lugar], ultimaPosicao: lugar } },
    eventos_presencas: { mostra: { prestadorNome: 'Ana' }, esconde: { cpf: '1', entradaGeo: lugar } },
  }
  for (const [colecao, { mostra, esconde }] of Object.entries(registros))
    await guardar(`${colecao}/r1`, { ...mostra, ...esconde })
  await guardar('funcionarios/r1', { nome: 'Ana', tel: '2', fotoUrl: 'foto' })
  await guardar('aparelhos/outro', { usuarioUid: 'alguem' })
  await guardar('config/eventos_links', { cadastro: { atual: 'SEGREDO9' } })
  await guardar('config/eventos', { minutosCobrancaCheckout: 90, assinaturaEmpresa: { rubricaDataUrl: 'data:' } })
  const painel = await entrar('Operacional', { modulos: ['painel-tv'] })
  for (const [colecao, { mostra }] of Object.entries(registros))
    expect((await listar(painel, colecao)).docs.map(doc => doc.data())).toEqual([mostra])
  expect((await lerDocumento(em(painel, 'funcionarios_quadro/r1'))).data()).toEqual({ nome: 'Ana' })
  // Settings with nothing for the panel read as absent, while `config/eventos` below arrives cut
  // down to the one key that is shown.
  expect((await lerDocumento(em(painel, 'config/eventos_links'))).exists()).toBe(false)
  expect((await lerDocumento(em(painel, 'config/eventos'))).data()).toEqual({ minutosCobrancaCheckout: 90 })
  expect((await lerDocumento(em(painel, `usuarios/${servidor.uids.Operacional}`))).exists()).toBe(true)

  const deOutros = ['usuarios', 'prestadores', 'biometria', 'equipe_rastro', 'mensagens', 'emails_enviados']
  // These collections are refused outright, even though most hold nothing here: what is tested is
  // the right to ask, not what comes back.
  for (const colecao of [...deOutros, 'extras', 'almox_itens', 'eventos_locais', 'terceiros', 'dispositivos'])
    await expect(listar(painel, colecao)).rejects.toMatchObject(RECUSADA)
  // Accepted because the record names the panel's own user. `aparelhos/outro`, stored above for
  // someone else, is refused in the list that follows.
  await gravarDocumento(em(painel, 'aparelhos/tv'), { usuarioUid: servidor.uids.Operacional })
  for (const tentar of [
    () => apagarDocumento(em(painel, 'clientes/r1')),
    () => gravarDocumento(em(painel, 'biometria/b1'), { funcionarioId: 'ana' }),
    () => atualizarDocumento(em(painel, 'aparelhos/outro'), { bloqueado: true }),
    () => noServidor('historicoDosDisponiveis', painel)({ prestadorIds: [] } as never),
  ])
    await expect(tentar()).rejects.toMatchObject(RECUSADA)
  await expect(enviarRosto(painel)).rejects.toMatchObject({ code: 'storage/unauthorized' })

  // Na conta de quem lê as fichas e as faturas, os cartões que as usam levam os valores, e não documentos nem contatos.
  const ficha = { nome: 'Ana', salarioCentavos: 200_000, esocial: { jornada: { qtdHrsSem: 44 } } }
  const privados = { cpf: '1', celular: '2', conta: '3', estabilidades: [], pensaoAlimenticiaCentavos: 9 }
  // `esocial` is rebuilt because a second key of that name would replace the one in `ficha` and
  // lose `jornada`. It ends up with one part to show and one to hide, so the cut has to work
  // inside nested objects too.
  await guardar('funcionarios/daParede', { ...ficha, ...privados, esocial: { ...ficha.esocial, racaCor: '1' } })
  const doFinanceiro = await entrar('Financeiro', { modulos: ['painel-tv'] })
  expect((await lerDocumento(em(doFinanceiro, 'funcionarios/daParede'))).data()).toEqual(ficha)
  // The contract is the same `r1` that the Operacional panel received without its value: what a
  // panel shows depends on the role of the account behind it.
  expect((await lerDocumento(em(doFinanceiro, 'contratos/r1'))).data()).toMatchObject({ valorMensalCentavos: 9 })
  for (const colecao of ['faturas', 'despesas']) {
    await guardar(`${colecao}/r1`, { status: 'Pago', anexoUrl: 'nota' })
    expect((await lerDocumento(em(doFinanceiro, `${colecao}/r1`))).data()).toEqual({ status: 'Pago' })
  }
  await guardar('contas_financeiras/caixa', { apelido: 'Banco', agencia: '1', conta: '2', chavePix: '3' })
  expect((await lerDocumento(em(doFinanceiro, 'contas_financeiras/caixa'))).data()).toEqual({ apelido: 'Banco' })
})

/**
 * Marks, in the records below, each value that the reader must not receive. One list thus serves
 * both as what is stored and as what is expected.
 */
const SEGREDO = 'segredo'
/**
 * A reviver that returns undefined removes the key, at any depth: `{ id: 'c1', nfc: SEGREDO }`
 * inside `checkpoints` becomes `{ id: 'c1' }`.
 */
const semSegredos = (registro: object): object =>
  JSON.parse(JSON.stringify(registro), (_, valor) => (valor === SEGREDO ? undefined : valor))

/** O que cada entrada lê do que é seu; o resto do registro é da casa. */
const LIDOS: Partial<Record<PapelDeTeste, Record<string, object>>> = {
  Cliente: {
    'clientes/meu': { nome: 'Shopping', cobranca: SEGREDO, responsavelNome: SEGREDO },
    'postos/p': { nome: 'Portaria', clienteId: 'meu', previstos: SEGREDO, contratoId: SEGREDO },
    'faturas/f': {
      status: 'Emitida',
      clienteId: 'meu',
      vencimentoPor: { regra: '30 dias após o atesto', estimado: true },
      agrupamento: { id: 'g', numero: 'AG-1' },
      contestacao: { em: '2026-05-04', motivo: SEGREDO },
      retencoes: { brutoCentavos: 100, creditoCompensadoEm: SEGREDO },
      notasCredito: [{ valorCentavos: 7, motivo: SEGREDO }],
      recebimentos: [{ valorCentavos: 50, por: SEGREDO }],
      ultimaCobranca: SEGREDO,
      tentativasCobranca: SEGREDO,
      mesesConciliados: SEGREDO,
    },
    'cobrancas_agrupadas/g': {
      pagadorClienteId: 'meu',
      resumo: { saldoCentavos: 9 },
      ultimaCobranca: SEGREDO,
      tentativasCobranca: SEGREDO,
      desfeitaPorNome: SEGREDO,
    },
    'rondas/r': { nome: 'Pátio', clienteId: 'meu', checkpoints: [{ id: 'c1', nfc: SEGREDO }], guardas: SEGREDO },
    'rondas_execucoes/v': {
      rondaId: 'r',
      clienteId: 'meu',
      funcionarioNome: 'Ana',
      foraDaEscala: SEGREDO,
      recebeuGuardadasEm: SEGREDO,
    },
    'rondas_fotos/a': { execucaoId: 'v', clienteId: 'meu', guardaNome: 'Ana', porUid: SEGREDO },
    'rondas_justificativas/j': { clienteId: 'meu', motivo: 'Chuva', porUid: SEGREDO },
  },
  Colaborador: {
    'escalas/l': { funcionarioId: 'ana', escalaZerada: [{ inicio: '2026-05-04', motivo: SEGREDO, salario: SEGREDO }] },
    'ocorrencias/o': { funcionarioId: 'ana', data: '2026-05-04', emitidoEm: SEGREDO, situacao: SEGREDO },
    'frequencia_ajustes/a': { funcionarioId: 'ana', data: '2026-05-04', motivo: SEGREDO },
    'ferias/f': { funcionarioId: 'ana', inicio: '2026-05-04', valores: SEGREDO, previa: SEGREDO },
  },
}

test.each(Object.entries(LIDOS) as [PapelDeTeste, Record<string, object>][])(
  'a entrada de %s lê o que é seu, sem o que é da casa',
  async (papel, registros) => {
    const pagina = await entrar(papel)
    // Links the user to client `meu` and to employee `ana`, the owners named in the records. The
    // merge keeps the rest of the profile, and the page is already open by then.
    await guardar(`usuarios/${servidor.uids[papel]}`, { clienteId: 'meu', funcionarioId: 'ana' })
    for (const [caminho, registro] of Object.entries(registros)) {
      await guardar(caminho, registro)
      const lido = (await lerDocumento(em(pagina, caminho))).data()
      // Two checks that complete each other: the first asks for every visible field but tolerates
      // extra ones, the second finds a marked value wherever it was left.
      expect(lido, caminho).toMatchObject(semSegredos(registro))
      expect(JSON.stringify(lido), caminho).not.toContain(SEGREDO)
    }
  },
)

test('o cliente não fica sabendo de que outro cliente um posto seu já foi', async () => {
  const cliente = await entrar('Cliente')
  await guardar(`usuarios/${servidor.uids.Cliente}`, { clienteId: 'novo' })
  // Two writes, so that the posto really changes hands. The server then keeps the former client in
  // `anteriores`, and the exact comparison at the end shows that the client's reading comes
  // without it.
  await guardar('postos/p', { nome: 'Portaria', clienteId: 'antigo' })
  await guardar('postos/p', { clienteId: 'novo' })
  expect(await servidor.banco.ler('orgs/alfa/postos/p')).toMatchObject({ anteriores: [{ valor: 'antigo' }] })
  expect((await lerDocumento(em(cliente, 'postos/p'))).data()).toEqual({ nome: 'Portaria', clienteId: 'novo' })
})

test('a hora de uma entrada da trilha é a do servidor, e o tamanho tem limite, que a página respeita', async () => {
  const pagina = await entrar('Cliente')
  const quemUid = servidor.uids.Cliente
  const antes = new Date().toISOString()
  // 2,000 fields of 100 characters, 200,000 in values alone. `montarRegistroDeAuditoria` has to
  // hand back an entry the server still accepts.
  const muitos = Object.fromEntries(Array.from({ length: 2_000 }, (_, i) => [`campo${i}`, 'x'.repeat(100)]))
  const autor = { uid: quemUid, nome: 'Ana', email: '', role: 'RH' as const }
  const entrada = montarRegistroDeAuditoria(
    { acao: 'criacao', colecao: 'clientes', docId: 'c1', antes: null, depois: muitos },
    autor,
    { quando: '1999-01-01' },
  )
  await gravarDocumento(em(pagina, 'logs/longa'), { ...entrada })
  // The entry claims 1999, yet what is stored is no earlier than `antes`. Both are ISO times in
  // the same format, so comparing them as text also compares them in time.
  expect((await servidor.banco.ler<{ quando: string }>('orgs/alfa/logs/longa'))!.quando >= antes).toBe(true)
  // The summary alone already has `MAIOR_ENTRADA` characters, and the remaining fields push the
  // entry past it. Written without the builder, it is refused.
  const enorme = { quemUid, resumo: 'x'.repeat(MAIOR_ENTRADA) }
  await expect(gravarDocumento(em(pagina, 'logs/enorme'), enorme)).rejects.toMatchObject(RECUSADA)
})

/** As que guardam, junto com a falta que a pessoa registra, um motivo que ela depois não lê. */
const SE_GRAVAM_SEM_LER = ['ocorrencias_detalhe']

test('quem não pode ler uma coleção também não a grava', async () => {
  for (const papel of ['Operacional', 'RH', 'Financeiro', 'Colaborador', 'Cliente'] as const) {
    const quem = await atorDe(papel, {})
    // The new record carries the person's own uid, so rules that only let people write what is
    // theirs get their best chance of saying yes.
    const depois = { porUid: quem.uid, funcionarioId: 'x' }
    const abertas = Object.entries(tabelaDeAcesso).filter(
      ([, regra]) => !regra.le(quem) && podeEscrever(regra, quem, { id: 'novo', antes: null, depois }),
    )
    // Compares names with an empty list rather than counting, so that a failure shows which
    // collections can be written without being read.
    expect(abertas.map(([nome]) => nome).filter(nome => !SE_GRAVAM_SEM_LER.includes(nome))).toEqual([])
  }
})

// A null `depois` is a deletion. It is asked of an Admin without limits, so a refusal here does
// not come from a narrower role.
test.each([
  ['postos', { nome: 'Portaria' }],
  ['escalas', { tipoJornada: '12x36' }],
  ['funcionarios_documentos', { funcionarioId: 'ana' }],
  ['clientes_documentos', { clienteId: 'c1' }],
  ['mutuos_contratos', { a: 'e1', b: 'e2' }],
  ['comissoes_regras', { ativo: true }],
  ['usuarios', { role: 'RH', ativo: false }],
])('nenhuma tela apaga de %s, e o servidor também não deixa', async (colecao, antes) =>
  expect(podeEscrever(tabelaDeAcesso[colecao], await atorDe('Admin', {}), { id: 'x', antes, depois: null })).toBe(
    false,
  ),
)

test.each(['rondas', 'checklists', 'rotas_visitas', 'contas_fixas'])(
  'quem só cuida de um cliente não põe nada nos postos de outro, diga que o cliente é qual for: %s',
  async colecao => {
    const quem = await atorDe(colecao === 'contas_fixas' ? 'Financeiro' : 'Operacional', {
      clientesPermitidos: ['meu'],
    })
    // Answers the rule when it looks up whose posto it is: each posto belongs to the client of the
    // same name, so `alheio` is outside the limits whatever the record itself says.
    const outro = (de: string, id: unknown) => (de === 'postos' ? { clienteId: id } : null)
    const poe = (id: string, antes: string | null = null) => {
      const no = (posto: string) =>
        colecao === 'rotas_visitas'
          ? { postosIds: [posto], clientesIds: ['meu'] }
          : { postoId: posto, clienteId: 'meu', visivelA: [posto], criadoPorUid: quem.uid }
      return podeEscrever(
        tabelaDeAcesso[colecao],
        quem,
        { id: 'x', antes: antes ? no(antes) : null, depois: no(id) },
        outro as never,
      )
    }
    // In order: create in one's own posto, create in another's, move from one's own to another's,
    // and edit a record that was already in another's. The last passes because it puts nothing new
    // there.
    expect([poe('meu'), poe('alheio'), poe('alheio', 'meu'), poe('alheio', 'alheio')]).toEqual([
      true,
      false,
      false,
      true,
    ])
  },
)

test('ninguém assina com o nome de outro, e quem muda outro campo não passa por quem fez o registro', async () => {
  const caminho = 'funcionarios_documentos/d1'
  const doRh = await entrar('RH')
  const doAdmin = await entrar('Admin')
  // The invented name goes out from the page, and the server is expected to store the RH user's
  // own name. The Admin's later update touches only `arquivado` and must not turn the Admin into
  // the sender.
  await gravarDocumento(em(doRh, caminho), { tipo: 'rg', enviadoPor: 'Nome Inventado' })
  await atualizarDocumento(em(doAdmin, caminho), { arquivado: true })
  const { nome } = await atorDe('RH', {})
  expect(await servidor.banco.ler(`orgs/alfa/${caminho}`)).toMatchObject({ enviadoPor: nome, arquivado: true })

  const quem = await atorDe('Operacional', {})
  const { uid } = quem
  // Asked directly, the rule returns just what it has to correct: `uid` and `nome` become those of
  // the person acting, `motivo` stays as written, and the null `decididaPor` is left out.
  const assinado = tabelaDeAcesso.escalas_trocas!.assina!(quem, {
    desfeitaPor: { uid: 'outro', nome: 'Nome Inventado', motivo: 'Engano' },
    decididaPor: null,
  })
  expect(assinado).toEqual({ desfeitaPor: { uid, nome: quem.nome, motivo: 'Engano' } })
})

test('quem só cuida de uma empresa não vê a trilha nem o portal das outras', async () => {
  const autor = { uid: 'u', nome: 'Ana', email: '', role: 'RH' as const }
  for (const id of ['sul', 'norte']) {
    await guardar(`funcionarios/${id}`, { empresaId: id })
    await guardar(`portal_pessoas/${id}`, { funcionarioId: id })
    await guardar(`contracheques_adesao/${id}`, { funcionarioId: id })
    await guardar(`logs/ferias-${id}`, { funcionarioId: id })
    // No record `saiu` exists in `funcionarios`, so the company cannot be looked up there: the
    // audit entry has to carry it from what the employee was before the deletion.
    const saiu = montarRegistroDeAuditoria(
      { acao: 'exclusao', colecao: 'funcionarios', docId: 'saiu', antes: { empresaId: id }, depois: null },
      autor,
    )
    await guardar(`logs/saiu-${id}`, saiu!)
  }
  const ator = await atorDe('Admin', { empresasPermitidas: ['sul'] })
  const pagina = await entrar('Admin')
  const doSul = { logs: ['ferias-sul', 'saiu-sul'], portal_pessoas: ['sul'], contracheques_adesao: ['sul'] }
  for (const [colecao, ids] of Object.entries(doSul)) {
    // Without filters the listing is refused, not quietly shortened. The filters that `linhas`
    // gives for this actor are what open the permitted part, and the search below applies them
    // directly.
    await expect(listar(pagina, colecao)).rejects.toMatchObject(RECUSADA)
    const filtros = tabelaDeAcesso[colecao]!.linhas!(ator, false)
    expect((await servidor.banco.buscar(`orgs/alfa/${colecao}`, { filtros })).map(({ id }) => id)).toEqual(ids)
  }
})

test('quem só cuida de uma empresa não vê onde anda a gente das outras, e ainda diz onde está', async () => {
  await guardar('funcionarios/caio', { empresaId: 'norte' })
  const uid = servidor.uids.Operacional
  // The employee belongs to `norte`, while this user may only see `sul`. Reporting one's own
  // position must work all the same.
  await guardar(`usuarios/${uid}`, { funcionarioId: 'caio' })
  const naRua = await entrar('Operacional', { empresasPermitidas: ['sul'] })
  // Sends an employee id that is not the user's. The counts below still place the record with
  // `norte`, so the false id is not what decides.
  await gravarDocumento(em(naRua, `equipe_localizacoes/${uid}`), { uid, lat: 1, funcionarioId: 'de-outro' })
  await gravarDocumento(em(naRua, `equipe_rastro/${uid}_1`), { uid, dia: '2026-12-28' })
  for (const colecao of ['equipe_localizacoes', 'equipe_rastro']) {
    await guardar(`${colecao}/sem-ficha`, { uid: 'portaria' })
    const vistosPor = async (empresa: string) => {
      const filtros = tabelaDeAcesso[colecao]!.linhas!(await atorDe('Admin', { empresasPermitidas: [empresa] }), false)
      return servidor.banco.contar(`orgs/alfa/${colecao}`, { filtros })
    }
    // The record without an employee file is seen from both companies. Caio's is added only for
    // `norte`, hence 1 and 2.
    expect([await vistosPor('sul'), await vistosPor('norte')]).toEqual([1, 2])
  }
  const doSul = await entrar('Admin', { empresasPermitidas: ['sul'] })
  await expect(apagarDocumento(em(doSul, `equipe_localizacoes/${uid}`))).rejects.toMatchObject(RECUSADA)
})

test('uma função recusa a empresa, o cliente, o posto e a pessoa que estão fora dos limites de quem chama', async () => {
  for (const id of ['sul', 'norte'])
    for (const colecao of ['empresas', 'clientes', 'postos', 'funcionarios'])
      await guardar(`${colecao}/${id}`, { empresaId: id, clienteId: id })
  const { banco } = servidor
  const ator = await atorDe('RH', { empresasPermitidas: ['sul'], clientesPermitidos: ['sul'] })
  for (const alvo of ['empresa', 'cliente', 'posto', 'pessoa']) {
    // Repeated ids and a null among permitted ones do not get in the way.
    await conferirLimites({ banco, ator }, { [alvo]: ['sul', 'sul', null] })
    // One id outside the limits is enough to refuse the list, and an id with no record behind it
    // is refused as well.
    for (const ids of [['sul', 'norte'], 'nenhum'])
      await expect(conferirLimites({ banco, ator }, { [alvo]: ids })).rejects.toMatchObject(RECUSADA)
  }
  await conferirLimites({ banco, ator: await atorDe('Operacional', {}) }, { empresa: 'norte', pessoa: 'norte' })
})

test.each([
  ['registrosDaEmpresa', 'empresaId'],
  ['registrosDoCliente', 'clienteId'],
])('%s não conta o que é dos outros a quem só cuida de alguns', async (funcao, campo) => {
  // Both sides exist, so a missing record cannot explain why `norte` is refused.
  for (const caminho of ['empresas/sul', 'empresas/norte', 'clientes/sul', 'clientes/norte']) await guardar(caminho, {})
  const { nuvem } = await entrar('Admin', { empresasPermitidas: ['sul'], clientesPermitidos: ['sul'] })
  const contar = (id: string) => noServidor(funcao, { nuvem })({ [campo]: id } as never)
  expect(await contar('sul')).toMatchObject({ resumo: '' })
  await expect(contar('norte')).rejects.toMatchObject(RECUSADA)
})

test('cada ajuste, e cada chave dos parâmetros, tem os seus leitores', async () => {
  await guardar('config/dp', {
    minutosParaFalta: 10,
    compras: { alcadas: [1] },
    margemAlvoPct: 18,
    cargos: [{ nome: 'ASG', salarioBaseCentavos: 1 }],
  })
  await guardar('config/layout', { compras: 'à vista' })
  await guardar('config/sem_dono', { conta: '123' })
  const lidos = (pagina: PaginaDeTeste) =>
    Promise.all(['dp', 'layout', 'sem_dono'].map(async id => (await lerDocumento(em(pagina, `config/${id}`))).data()))
  const layout = { compras: 'à vista' }
  // The same `dp` document arrives different for each reader: the Colaborador gets two keys, and
  // the job titles without their salaries; the Cliente gets nothing of it. `layout` reaches all
  // three, though it has a key called `compras` as well: the rule goes by document and key, not by
  // the name of the key alone.
  expect(await lidos(await entrar('Colaborador'))).toEqual([
    { minutosParaFalta: 10, cargos: [{ nome: 'ASG' }] },
    layout,
    undefined,
  ])
  expect(await lidos(await entrar('Cliente'))).toEqual([undefined, layout, undefined])
  expect(await lidos(await entrar('Admin'))).toMatchObject([
    { compras: { alcadas: [1] }, margemAlvoPct: 18 },
    layout,
    { conta: '123' },
  ])
})

test('quem cuida dos parâmetros não mexe nas chaves de outra sala, nem apagando o documento', async () => {
  await guardar('config/dp', { compras: { alcadas: [1] }, fechadoAte: '2025-01' })
  const rh = em(await entrar('RH'), 'config/dp')
  const admin = em(await entrar('Admin'), 'config/dp')
  // Each role first changes a key it looks after. The refusals below are therefore about
  // particular keys, not about the document being closed to that role.
  await atualizarDocumento(rh, { minutosParaFalta: 15 })
  await atualizarDocumento(admin, { 'compras.alcadas': [2] })
  for (const tentar of [
    () => atualizarDocumento(rh, { 'compras.alcadas': [] }),
    () => gravarDocumento(rh, { minutosParaFalta: 15, fechadoAte: '2025-01' }),
    () => apagarDocumento(rh),
    () => atualizarDocumento(admin, { fechadoAte: '2024-01' }),
  ])
    await expect(tentar()).rejects.toMatchObject(RECUSADA)
})

test.each<[string, PapelDeTeste, Record<string, string>]>([
  ['postos_risco', 'RH', {}],
  ['contatos_dos_clientes', 'RH', {}],
  ['prestadores_fiscal', 'Financeiro', { nit: '1' }],
  ['faturas_cobranca', 'Financeiro', { faturaId: 'f', clienteId: 'c' }],
  ['mutuos_contratos', 'Financeiro', { a: 'e1', b: 'e1', juros: 'sem-juros' }],
  ['orcamentos', 'Financeiro', { ano: '2027' }],
])('quem só edita também cria o que nasce de uma edição: %s', async (colecao, papel, depois) => {
  // Starts with the three actions switched off and turns on just the one named, since the computed
  // key comes last.
  const so = (acao: 'editar' | 'excluir') => ({
    acoes: { inserir: false, editar: false, excluir: false, [acao]: true },
  })
  const cria = async (permissoes: Permissoes) =>
    podeEscrever(
      tabelaDeAcesso[colecao]!,
      await atorDe(papel, permissoes),
      { id: depois.ano ?? 'f', antes: null, depois },
      de => (de === 'faturas' ? { clienteId: 'c' } : null),
    )
  // The second half is the control: the right to delete, by itself, does not allow creating.
  expect([await cria(so('editar')), await cria(so('excluir'))]).toEqual([true, false])
})

test.each<[PapelDeTeste, string, string]>([
  ['Financeiro', 'contratos', 'clienteId'],
  ['RH', 'funcionarios', 'empresaId'],
  ['Admin', 'empresas', 'cnpj'],
])('%s não põe em %s um %s que encha o disco de todos', async (papel, colecao, campo) => {
  await guardar(`${colecao}/um`, { [campo]: '1' })
  // The record already exists with a short value, so this is an ordinary edit in which only the
  // length, 600,000 characters, is out of place.
  const gravar = atualizarDocumento(em(await entrar(papel), `${colecao}/um`), { [campo]: '1'.repeat(600_000) })
  await expect(gravar).rejects.toThrow(`O campo "${campo}" é comprido demais.`)
})

test('o modelo de um contrato de trinta páginas guarda-se inteiro', async () => {
  const modelo = em(await entrar('RH'), 'assinaturas_modelos/contrato')
  // Ten characters repeated 8,000 times: 80,000 in a single field, which has to be accepted and
  // come back whole, unlike the oversized fields of the test above.
  const texto = { titulo: 'Contrato', corpo: 'Cláusula. '.repeat(8_000) }
  await gravarDocumento(modelo, { texto })
  expect((await lerDocumento(modelo)).data()).toMatchObject({ texto })
})
