/*
 * Checks what the server lets an accountant reach, against a real test server shared by the whole
 * file. comASenha prepares a client and a session that has only given the password, and admitido
 * takes that session past the code. The widest tests try each registered collection, file folder
 * and restricted function and compare what got through with exact lists. The rest cover what ends
 * an admission, the limits between sessions, clients and companies, and the care of the password
 * and authenticator.
 */
import { guardarArquivo, listarArquivos, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import {
  apagarDocumento,
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  horaDoServidor,
  lerConsulta,
  lerDocumento,
  onde,
  ouvir,
  type Restricao,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Nuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { Funcao } from '@nuvem/servidor/funcoes/funcao'
import { carregarTodos } from '@nuvem/servidor/funcoes/registro'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test, vi } from 'vitest'
import { mudancaDeSituacao } from '@/data/base/agenda'
import { salas } from '@/servidor'
import { admitir, ligarACentral, vincularContador } from '../../paraTestes'
import { zerarDoisFatores } from './zerarDoisFatores'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RECUSADA = { code: 'permission-denied' }
const DOZE_HORAS = 12 * 3_600_000

/**
 * Numbers the clients so that each call of comASenha gets its own orgId and e-mail, and tests
 * sharing the server do not meet in the same data.
 */
let ambientes = 0

/** Um ambiente novo, e um contador da empresa "sul" que só digitou a senha. */
async function comASenha(perfil: 'responsavel' | 'assistente' = 'responsavel') {
  const orgId = `cliente-${++ambientes}`
  await ligarACentral(servidor, orgId)
  const conta = await vincularContador(servidor, orgId, {
    empresas: ['sul'],
    perfil,
    email: `${orgId}@escritorio.example`,
  })
  // Each call signs in again as a new session of the same account. Tests use it to show that
  // passing the code in one session does nothing for another.
  const entrar = async () => {
    const { nuvem } = new PaginaDeTeste(servidor.endereco, { privada: true })
    onTestFinished(() => nuvem.fechar())
    await nuvem.autenticacao.entrar(conta.email, conta.senha)
    nuvem.escolherAmbiente(orgId)
    return nuvem
  }
  const nuvem = await entrar()
  const raiz = `orgs/${orgId}`
  return {
    ...conta,
    orgId,
    raiz,
    nuvem,
    entrar,
    vinculo: `${raiz}/contabil_vinculos/${conta.uid}`,
    // The optional time sets when the code counts as passed, which lets a test place a session
    // close to the end of its twelve hours.
    passar: (em?: number) => admitir(servidor, nuvem, orgId, em),
    em: (caminho: string) => documentoPorCaminho(nuvem.banco, `${raiz}/${caminho}`),
    lista: (colecao: string, ...filtros: Restricao[]) =>
      consulta(colecaoPorCaminho(nuvem.banco, raiz, colecao), ...filtros),
  }
}
type Contador = Awaited<ReturnType<typeof comASenha>>

async function admitido(...perfil: Parameters<typeof comASenha>): Promise<Contador> {
  const contador = await comASenha(...perfil)
  await contador.passar()
  return contador
}

/**
 * Lists of values need this filter: a query without it is refused, as a test below shows.
 */
const DO_SUL = onde('empresaId', '==', 'sul')
const chamar = (nuvem: Nuvem, nome: string, dados: object = {}) => noServidor(nome, { nuvem })(dados as never)
const tokenDe = async (nuvem: Nuvem) => servidor.contas.conferirToken((await nuvem.autenticacao.token())!)

const colecoes = Object.keys(salas.acesso)
/**
 * Keeps only the functions that declare quem; the others stay out of the comparison.
 */
const funcoes = (await carregarTodos(salas.modulos.funcoes)).filter(([, f]) => (f as Funcao).quem).map(([nome]) => nome)

/** Dos nomes dados, os que o servidor não recusou por falta de direito. */
async function osQuePassam(nomes: string[], tentar: (nome: string) => Promise<unknown>): Promise<string[]> {
  const recusas = ['permission-denied', 'storage/unauthorized']
  // A name passes if its attempt gives something truthy or fails for a reason other than lack of
  // rights. A function that complains about missing data has already let the caller in, so it
  // counts as reached.
  const passou = await Promise.all(nomes.map(nome => tentar(nome).then(Boolean, erro => !recusas.includes(erro.code))))
  return nomes.filter((_, i) => passou[i]).sort()
}

/** Tudo o que existe no sistema, tentado por este contador. */
async function oQueAlcanca({ nuvem, raiz, orgId, uid }: Contador) {
  // One record made to meet many rules at once: the accountant's own company, public, owned by and
  // visible to this uid. What is still refused is therefore not refused for a detail of the data.
  const registro = { empresaId: 'sul', publico: true, donoUid: uid, visivelPara: uid, nome: 'Visão', filtros: {} }
  // Collections whose rules look at a particular document are tried with that id; the rest use
  // "alvo".
  const ids: Record<string, string> = { '/orgs': orgId, config: 'layout', contabil_config: 'geral' }
  const caminho = (colecao: string, id = ids[colecao] ?? 'alvo') =>
    `${colecao.startsWith('/') ? colecao.slice(1) : `${raiz}/${colecao.replaceAll('*', 'pai')}`}/${id}`
  // Collections copied from another are not seeded directly. For them a read that is not refused
  // is enough, even when the document does not exist.
  const derivadas = (colecao: string) => salas.acesso[colecao]!.copiaDe
  const lote = banco.lote()
  for (const colecao of colecoes) if (!derivadas(colecao)) lote.mesclar(caminho(colecao), registro)
  // Written without triggers, so that seeding all these records does not set off other work.
  await banco.semGatilhos().escrever(lote)

  const ref = (colecao: string, id?: string) => documentoPorCaminho(nuvem.banco, caminho(colecao, id))
  const arquivo = (pasta: string, nome = '') =>
    referenciaDeArquivo({ nuvem }, `${pasta.startsWith('/') ? 'plataforma' : `${raiz}/`}${pasta}/${uid}${nome}`)
  const pastas = Object.keys(salas.arquivos)
  // Turns a finished write or call into true, because osQuePassam would take an empty result for a
  // refusal.
  const sim = () => true
  // The fields are awaited in order, and deletion comes after reading and updating, which need the
  // seeded documents in place.
  return {
    le: await osQuePassam(colecoes, async c => (await lerDocumento(ref(c))).exists() || derivadas(c)),
    cria: await osQuePassam(colecoes, c => gravarDocumento(ref(c, 'novo'), registro).then(sim)),
    muda: await osQuePassam(colecoes, c => atualizarDocumento(ref(c), { nome: 'Outra' }).then(sim)),
    apaga: await osQuePassam(colecoes, c => apagarDocumento(ref(c)).then(sim)),
    baixa: await osQuePassam(pastas, pasta => listarArquivos(arquivo(pasta))),
    envia: await osQuePassam(pastas, pasta => guardarArquivo(arquivo(pasta, '/a.pdf'), new Blob(['%PDF-1.4']))),
    chama: await osQuePassam(funcoes, nome => chamar(nuvem, nome, { orgId }).then(sim)),
  }
}

/**
 * What a session can call with the password alone: enough to set up or pass the code, but nothing
 * that belongs to a client.
 */
const SEM_CLIENTE = [
  'contabil2faConferir',
  'contabil2faConfigurar',
  'contabilMinhaSituacao',
  'enviarConfirmacaoDeEmail',
]
const DO_ASSISTENTE = [
  ...SEM_CLIENTE,
  ...['RegistrarAcesso', 'Rascunho', 'PreviaImpacto', 'ResponderSolicitacao', 'Consultar', 'Opcoes', 'GerarLote'].map(
    n => `contabil${n}`,
  ),
]
/**
 * Each list extends the one before, so a right given to the assistant is expected of the
 * responsible accountant too.
 */
const DO_RESPONSAVEL = [
  ...DO_ASSISTENTE,
  ...['Publicar', 'Desfazer', 'AnalisarDivergencia', 'FecharMes', 'ManterValor'].map(nome => `contabil${nome}`),
]
const NADA = { le: [], cria: [], muda: [], apaga: [], baixa: [], envia: [] }

test.each([
  ['responsavel', DO_RESPONSAVEL],
  ['assistente', DO_ASSISTENTE],
] as const)('admitido, o %s alcança isto e mais nada do sistema inteiro', async (perfil, chama) => {
  const daCentral =
    'agenda atualizacoes config divergencias exportacoes fechamentos lotes lotes/*/itens solicitacoes trilha valores visoes'
  const visoes = ['contabil_visoes']
  // The comparison is exact in both directions: a collection, folder or function newly opened to
  // accountants fails here until it is added to the lists.
  expect(await oQueAlcanca(await admitido(perfil))).toEqual({
    ...NADA,
    le: ['/fiscal_global_valores', '/orgs', 'config', ...daCentral.split(' ').map(nome => `contabil_${nome}`)],
    cria: visoes,
    muda: visoes,
    apaga: visoes,
    chama: funcoes.filter(nome => chama.includes(nome)).sort(),
  })
})

test('dos ajustes de todas as salas, só lê a marca da empresa', async () => {
  const { nuvem, orgId } = await admitido()
  const pessoa = await servidor.pessoas.obter(await tokenDe(nuvem), orgId)
  pessoa.soltar()
  // The third item of each row holds the document ids it opens. A single row with "layout" means
  // that no other settings document is within reach.
  expect(salas.acesso.config!.linhas!(pessoa.ator, true).map(([, , ids]) => ids)).toEqual([['layout']])
})

test('só com a senha, não alcança nada, nem sabe quem são os clientes', async () => {
  const contador = await comASenha()
  // Even the client's own document stays closed, although the link already exists.
  expect(await oQueAlcanca(contador)).toEqual({ ...NADA, chama: SEM_CLIENTE })
  expect(await chamar(contador.nuvem, 'contabilMinhaSituacao')).toMatchObject({ sessaoValida: false, vinculos: [] })
})

test('passado o código, entra na hora, por mais que o banco demore a responder', async () => {
  const { nuvem, orgId, passar } = await comASenha()
  const pessoa = await servidor.pessoas.obter(await tokenDe(nuvem), orgId)
  onTestFinished(() => pessoa.soltar())
  // Starts with the environment before the code and gathers each change after it. Exactly two
  // entries are expected, so a passing state between them would fail the test.
  const vistos = [pessoa.ambiente]
  pessoa.ouvintes.add(() => vistos.push(pessoa.ambiente))
  await passar()
  expect(vistos).toEqual(['', orgId])
})

// Each row is one way for an admission to end. Two of them end by time alone: a validity 200 ms
// ahead, and a code dated twelve hours ago less 200 ms, which runs out 200 ms later.
test.each<[string, (contador: Contador) => Promise<unknown>]>([
  ['o vínculo é encerrado', c => banco.atualizar(c.vinculo, { situacao: 'REVOGADO' })],
  ['o vínculo some', c => banco.apagar(c.vinculo)],
  ['o vínculo vence sozinho', c => banco.atualizar(c.vinculo, { validoAte: new Date(Date.now() + 200) })],
  ['a validade é ilegível', c => banco.atualizar(c.vinculo, { validoAte: 'um dia' })],
  ['a Central é desligada', c => banco.atualizar(c.raiz, { 'centralContador.acesso': false })],
  ['o código completa 12 horas', c => c.passar(Date.now() - DOZE_HORAS + 200)],
  ['o e-mail deixa de estar confirmado', c => servidor.contas.mudar(c.uid, { emailVerificado: false })],
])('quando %s, o que ouvia se fecha e nada mais é atendido', async (_, acontece) => {
  const contador = await admitido()
  const { nuvem, orgId, lista, em, uid } = contador
  const next = vi.fn()
  const error = vi.fn()
  ouvir(lista('contabil_valores', DO_SUL), { next, error })
  // The first result must arrive before the event; otherwise an error could come from a listener
  // that never opened, not from one that was closed.
  await vi.waitFor(() => expect(next).toHaveBeenCalled())
  await acontece(contador)
  await vi.waitFor(() => expect(error).toHaveBeenCalledWith(expect.objectContaining(RECUSADA)))
  for (const tentar of [
    () => lerDocumento(documentoPorCaminho(nuvem.banco, contador.raiz)),
    () => gravarDocumento(em('contabil_visoes/v'), { donoUid: uid, nome: 'Visão', filtros: {} }),
    () => chamar(nuvem, 'contabilRegistrarAcesso', { orgId }),
  ])
    await expect(tentar()).rejects.toMatchObject(RECUSADA)
  // This function needs no client, so it still answers, but with an empty list.
  expect(await chamar(nuvem, 'contabilMinhaSituacao')).toMatchObject({ vinculos: [] })
})

test('o contador sabe desde que dia atende o cliente, no calendário dele', async () => {
  const { nuvem, orgId } = await admitido()
  const vinculo = `orgs/${orgId}/contabil_vinculos/${nuvem.autenticacao.usuario!.uid}`
  // 01:00 UTC on the 16th is still the evening of the 15th in the client's time zone, so a date
  // cut straight from UTC would give the wrong day.
  await servidor.banco.mesclar(vinculo, { termo: { versao: '1', aceitoEm: new Date('2026-07-16T01:00:00Z') } })
  expect(await chamar(nuvem, 'contabilMinhaSituacao')).toMatchObject({ vinculos: [{ desde: '2026-07-15' }] })
})

test('o código vale para a sessão que o digitou, e o vínculo, para o cliente que o deu', async () => {
  const contador = await admitido()
  const outro = await comASenha()
  const { nuvem, orgId } = contador
  await chamar(nuvem, 'contabilRegistrarAcesso', { orgId })
  // The account is the same and so is the link, but this new session has not passed the code.
  await expect(chamar(await contador.entrar(), 'contabilRegistrarAcesso', { orgId })).rejects.toMatchObject(RECUSADA)
  await expect(chamar(nuvem, 'contabilRegistrarAcesso', { orgId: outro.orgId })).rejects.toMatchObject(RECUSADA)

  // Um vínculo forjado numa subcoleção qualquer não faz dela um ambiente.
  const forjado = `${outro.orgId}/qualquer/coisa`
  await ligarACentral(servidor, forjado)
  await vincularContador(servidor, forjado, { empresas: ['sul'], email: contador.email })
  // The environment and the orgId agree in both calls, so the refusal cannot come from a mismatch
  // between them.
  for (const ambiente of [outro.orgId, forjado])
    await expect(
      noServidor('contabilRegistrarAcesso', { nuvem, ambiente })({ orgId: ambiente } as never),
    ).rejects.toMatchObject(RECUSADA)
})

test('não vê a outra empresa, o que não é de nenhuma, nem a que lhe tiram com a tela aberta', async () => {
  const { raiz, vinculo, em, lista } = await admitido()
  await banco.gravar(`${raiz}/contabil_valores/norte`, { empresaId: 'norte' })
  await banco.gravar(`${raiz}/contabil_valores/sem`, {})
  await banco.gravar(`${raiz}/contabil_trilha/reservada`, { empresaId: 'sul', publico: false })
  await banco.gravar(`${raiz}/config/dp`, { cargos: [] })
  // Reading one forbidden document answers as if it did not exist, whether it belongs to another
  // company, to none, or is a reserved entry of the right one. The queries below are rejected
  // outright instead.
  for (const caminho of ['contabil_valores/norte', 'contabil_valores/sem', 'contabil_trilha/reservada', 'config/dp'])
    expect((await lerDocumento(em(caminho))).exists(), caminho).toBe(false)
  for (const filtros of [[], [onde('empresaId', '==', 'norte')]])
    await expect(lerConsulta(lista('contabil_valores', ...filtros))).rejects.toMatchObject(RECUSADA)

  const next = vi.fn()
  const error = vi.fn()
  ouvir(lista('contabil_valores', DO_SUL), { next, error })
  await vi.waitFor(() => expect(next).toHaveBeenCalled())
  // The link stays active and only loses its company, which must be enough to close the open
  // listener.
  await banco.atualizar(vinculo, { empresas: [] })
  await vi.waitFor(() => expect(error).toHaveBeenCalledWith(expect.objectContaining(RECUSADA)))
})

test('na agenda só marca, em seu nome; não vê o comprovante nem a liberação dos salários', async () => {
  const { raiz, em, uid } = await admitido('assistente')
  const comprovante = { anexado: true, documentoId: 'guia.pdf' }
  await banco.gravar(`${raiz}/contabil_agenda/sul`, { empresaId: 'sul', comprovante })
  await banco.gravar(`${raiz}/contabil_agenda/norte`, { empresaId: 'norte' })
  await banco.mesclar(`${raiz}/contabil_config/geral`, { salarioIndividual: { sul: { liberado: true } } })
  const feita = mudancaDeSituacao('feita', null, uid, horaDoServidor())
  await atualizarDocumento(em('contabil_agenda/sul'), feita)
  // The document can be read but comes back trimmed: the accountant learns that a receipt is
  // attached, not which document it is. The configuration below likewise arrives without the
  // salary release.
  expect((await lerDocumento(em('contabil_agenda/sul'))).data()?.comprovante).toEqual({ anexado: true })
  expect((await lerDocumento(em('contabil_config/geral'))).data()).toEqual({ duplaAprovacao: false })
  // Starting from a change that was accepted, each row breaks one rule: another company, someone
  // else's uid, a situation the accountant may not set, or a field outside the marking.
  for (const [id, campos] of [
    ['norte', feita],
    ['sul', { ...feita, situacaoPorUid: 'outro' }],
    ['sul', { ...feita, situacao: 'substituida' }],
    ['sul', { ...feita, comprovante: null }],
  ] as const)
    await expect(atualizarDocumento(em(`contabil_agenda/${id}`), campos)).rejects.toMatchObject(RECUSADA)
})

test('a visão de outro contador só se lê quando compartilhada, e nunca se muda', async () => {
  const { raiz, em, uid } = await admitido()
  const visao = { donoUid: 'outro', nome: 'Dele', filtros: {} }
  await banco.gravar(`${raiz}/contabil_visoes/dele`, { ...visao, visivelPara: 'outro' })
  await banco.gravar(`${raiz}/contabil_visoes/de-todos`, { ...visao, visivelPara: 'todos' })
  expect((await lerDocumento(em('contabil_visoes/dele'))).exists()).toBe(false)
  expect((await lerDocumento(em('contabil_visoes/de-todos'))).exists()).toBe(true)
  // Putting one's own uid as owner in the new data does not help, since the stored document
  // belongs to someone else.
  await expect(gravarDocumento(em('contabil_visoes/de-todos'), { ...visao, donoUid: uid })).rejects.toMatchObject(
    RECUSADA,
  )
})

test('a senha não troca um autenticador já ligado; zerado no servidor, as sessões caem e o cliente fica sabendo', async () => {
  const { nuvem, email, raiz, entrar } = await admitido()
  await expect(chamar(await entrar(), 'contabil2faConfigurar')).rejects.toThrow('já estão ligados')
  // The session id is read before the reset, because afterwards its record must be gone.
  const { sessao } = await tokenDe(nuvem)
  await zerarDoisFatores(servidor, email)
  expect(await banco.ler(`contas_sessoes/${sessao}`)).toBeNull()
  expect(await banco.buscar(`${raiz}/contabil_trilha`)).toMatchObject([{ acao: 'zerar-dois-fatores', publico: false }])
  // After the reset the password is again enough to set up a new authenticator, which was refused
  // above.
  expect(await chamar(await entrar(), 'contabil2faConfigurar')).toHaveProperty('segredo')
  await expect(zerarDoisFatores(servidor, servidor.emailDe('Admin'))).rejects.toThrow('Não há conta de contador')
})

test('a senha só se troca numa sessão que passou pelo código', async () => {
  const { nuvem, entrar } = await admitido()
  await expect((await entrar()).autenticacao.trocarSenha('a-do-ladrao-1')).rejects.toMatchObject(RECUSADA)
  await nuvem.autenticacao.trocarSenha('a-nova-dela-2')
  // entrar still uses the old password, so this failure proves that the change took effect.
  await expect(entrar()).rejects.toMatchObject({ code: 'auth/invalid-credential' })
})

test('muitos palpites de uma vez são contados um a um', async () => {
  const { nuvem } = await comASenha()
  // Sets up a key first, so that there is something to check the guesses against.
  await chamar(nuvem, 'contabil2faConfigurar')
  const palpite = () => chamar(nuvem, 'contabil2faConferir', { codigo: 'errado' }).catch(erro => erro.details.motivo)
  const motivos = await Promise.all(Array.from({ length: 8 }, palpite))
  // Of eight simultaneous guesses, five are judged wrong and the other three get a different
  // reason. If the attempts read the count before any of them raised it, more than five would be
  // judged.
  expect(motivos.filter(motivo => motivo === 'codigo-errado')).toHaveLength(5)
})
