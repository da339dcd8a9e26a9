/*
 * Assembles the whole server in one process and returns the handle that uses and closes it.
 * Opening follows a fixed order: settings, keys, the store wrapped in layers, catch-up work on the
 * data, then the Fastify app with its routes, and last the listening port. The parts share one
 * `banco` over that layered store, and the `meios` object carries them to routes, routines and
 * triggers. Some slower catch-up work may go on after the opening returns, and closing waits for
 * it before the store goes away.
 */
import type { AddressInfo } from 'node:net'
import { networkInterfaces } from 'node:os'
import { join } from 'node:path'
import comprimir from '@fastify/compress'
import capacete from '@fastify/helmet'
import freio from '@fastify/rate-limit'
import Fastify, { type FastifyInstance, type FastifyRequest, LogController } from 'fastify'
import { MENSAGEM_DE_UM_ESTRANHO } from '../comum/protocolo'
import { CABECALHO_DO_NUMERO, CABECALHO_DO_PASSE } from '../comum/rotas'
import { Acesso } from './acesso'
import type { Ajustes } from './ajustes'
import { Alertas } from './alertas'
import { comCopias } from './armazem/copias'
import { derivadosDe, porEmDia } from './armazem/derivados'
import { fazerPelaNota } from './armazem/fazerPelaNota'
import { comGuardas } from './armazem/guardas'
import { comHerancas } from './armazem/herancas'
import { comHistoricos } from './armazem/historicos'
import { comPassados } from './armazem/passados'
import type { Armazem, IndicesDeclarados } from './armazem/porta'
import { comReunioes } from './armazem/reunioes'
import { abrirSqlite } from './armazem/sqlite'
import { Arquivos } from './arquivos/arquivos'
import { INDICES_DOS_ARQUIVOS } from './arquivos/guardado'
import { Push } from './avisos/push'
import { Banco } from './banco'
import { Canal } from './canal/canal'
import { Codigos, INDICES_DOS_CODIGOS } from './codigos'
import { Cofre } from './cofre'
import { ContaDeUso, comContagem } from './contaDeUso'
import { Confirmacao } from './contas/confirmacao'
import { Contas, INDICES_DAS_CONTAS } from './contas/contas'
import { Equipe } from './contas/equipe'
import { lerToken } from './contas/tokens'
import { Correio } from './correio/correio'
import { Espelhos } from './espelhos'
import { rastroDoErro } from './falhas'
import type { Meios } from './funcoes/funcao'
import { carregarTodos } from './funcoes/registro'
import { Rotinas } from './funcoes/rotinas'
import { INDICES_DOS_PEDIDOS } from './funcoes/umaVez'
import { comGatilhos } from './gatilhos/disparos'
import { Gatilhos } from './gatilhos/gatilhos'
import { rotasDeArquivos } from './http/arquivos'
import { rotaDoCanal } from './http/canal'
import { rotasDeContas } from './http/contas'
import { responderErro } from './http/erros'
import { rotasDeFuncoes } from './http/funcoes'
import { rotasDaPagina } from './http/pagina'
import { avisarDoProxy } from './http/proxyDaFrente'
import { INDICES_DOS_LINKS, Links } from './links'
import { criarPasta } from './noDisco'
import { Pessoas } from './pessoas'
import { Saida } from './saida/saida'
import type { AcertoAosPoucos, Salas } from './salas'
import { abrirSegredos, conferirChaves, resumoDe } from './segredos'
import { redeDe } from './tentativas'
import { Trabalhos } from './trabalhos/trabalhos'

/**
 * Counted per key from `quemConta`, so it is a limit for one account or one network, not for the
 * server: an average of 50 requests a second.
 */
const PEDIDOS_POR_MINUTO = 3_000
/** O maior dos arquivos chega a tempo pelo pior dos sinais; um pedido que nunca acaba, não. */
const PRAZO_PARA_RECEBER_MS = 30 * 60_000
const SILENCIO_DE_QUEM_MANDA_MS = 60_000

export interface Servidor extends Meios {
  endereco: string
  /** O que quem o abre precisa saber, embora ele abra. */
  aviso: string | null
  armazem: Armazem
  gatilhos: Gatilhos
  rotinas: Rotinas
  fechar(): Promise<void>
}

/**
 * `porta` has no default and must come from the caller. Routines are off here, and with them the
 * gradual fixes.
 */
const PADRAO: Omit<Ajustes, 'porta'> = {
  ambientePadrao: 'principal',
  origens: [],
  equipe: [],
  atrasDeProxy: false,
  demonstracao: false,
  rotinas: false,
  registro: 'normal',
  variaveis: {},
  avisos: [],
}

/**
 * Gathers the indexes the store must have before it opens. Later spreads win, so if a collection
 * in the access table had the same name as one of the server's own, the server's indexes would
 * replace it.
 */
function indicesDeclarados({ acesso }: Salas): IndicesDeclarados {
  const dasSalas = Object.entries(acesso).flatMap(([colecao, { indices }]) =>
    indices ? [[colecao, indices] as const] : [],
  )
  return {
    ...Object.fromEntries(dasSalas),
    ...INDICES_DAS_CONTAS,
    ...INDICES_DOS_ARQUIVOS,
    ...INDICES_DOS_PEDIDOS,
    ...INDICES_DOS_LINKS,
    ...INDICES_DOS_CODIGOS,
  }
}

/** O que uma versão grava e outra deixaria por fazer. */
const oQueSeMantem = ({ acertos = {}, acertosAosPoucos = {} }: Salas, derivados: ReturnType<typeof derivadosDe>) =>
  resumoDe(JSON.stringify([derivados, Object.keys(acertos), Object.keys(acertosAosPoucos)]))

/**
 * A database URL wins even when `memoria` is set; the Postgres module is loaded only in that case.
 * Otherwise `dados!` holds because `abrirServidorCom` has already refused settings with neither a
 * folder nor `memoria`.
 */
async function abrirArmazem({ memoria, dados, databaseUrl }: Ajustes, salas: Salas, mantem: string): Promise<Armazem> {
  const indices = indicesDeclarados(salas)
  if (databaseUrl) {
    const { abrirPostgres } = await import('./armazem/postgres')
    return abrirPostgres({ url: databaseUrl, indices, mantem })
  }
  return abrirSqlite({ arquivo: memoria ? ':memory:' : join(dados!, 'banco.sqlite'), indices })
}

/**
 * Quem já entrou responde só por si: um posto inteiro sai pela mesma rede, e um vizinho que pede sem parar não o deixa à
 * espera. Uma conta anônima qualquer um cria, e só vale por si depois de ser de um relógio.
 */
async function quemConta(chave: Uint8Array, { ip, headers }: FastifyRequest): Promise<string> {
  // A missing, malformed or refused token does not fail the request here: it just falls back to
  // counting by network. Refusing it is left to whoever handles the route.
  const token = /^Bearer (.+)/.exec(headers.authorization ?? '')?.[1]
  const quem = token ? await lerToken(chave, token).catch(() => null) : null
  return quem && (!quem.anonima || quem.marcas.orgId) ? quem.uid : redeDe(ip)
}

/**
 * Must run before the routes are declared, because the rate limit attaches itself to each route as
 * it is added.
 */
async function proteger(app: FastifyInstance, { origens }: Ajustes, chave: Uint8Array): Promise<void> {
  await app.register(capacete, {
    contentSecurityPolicy: {
      useDefaults: false,
      directives: {
        defaultSrc: ["'self'"],
        scriptSrc: ["'self'", "'wasm-unsafe-eval'"],
        styleSrc: ["'self'", "'unsafe-inline'"],
        // Mapas, CEP e CNPJ vêm de serviços públicos, por https.
        imgSrc: ["'self'", 'data:', 'blob:', 'https:'],
        connectSrc: ["'self'", 'data:', 'blob:', 'https:'],
        fontSrc: ["'self'", 'data:'],
        mediaSrc: ["'self'", 'data:', 'blob:'],
        workerSrc: ["'self'", 'blob:'],
        frameSrc: ["'self'", 'blob:'],
        objectSrc: ["'none'"],
        baseUri: ["'self'"],
        formAction: ["'self'"],
        frameAncestors: ["'self'"],
      },
    },
    crossOriginEmbedderPolicy: false,
    crossOriginResourcePolicy: { policy: origens.length ? 'cross-origin' : 'same-origin' },
    // Os servidores de mapas recusam quem não diz de que site vem.
    referrerPolicy: { policy: 'strict-origin-when-cross-origin' },
  })
  // Returning true from `allowList` exempts the request, hence the negation: only routes under
  // /api/ are counted, so loading a page with its many files spends nothing.
  await app.register(freio, {
    max: PEDIDOS_POR_MINUTO,
    timeWindow: '1 minute',
    // Pela rota achada, e não pelo endereço escrito: "/%61pi/" também lá vai dar.
    allowList: pedido => !pedido.routeOptions.url?.startsWith('/api/'),
    keyGenerator: pedido => quemConta(chave, pedido),
  })
  // An origin must match a listed one exactly, scheme and port included. Any other gets no
  // headers, and its browser then withholds the reply from the page.
  const aceitas = new Set(origens)
  app.addHook('onRequest', async (pedido, resposta) => {
    const { origin } = pedido.headers
    if (!origin || !aceitas.has(origin)) return
    resposta.headers({
      'access-control-allow-origin': origin,
      'access-control-allow-headers': `authorization, content-type, ${CABECALHO_DO_PASSE}, ${CABECALHO_DO_NUMERO}`,
      'access-control-allow-methods': 'GET, POST, PUT',
      'access-control-max-age': '86400',
      vary: 'origin, accept-encoding',
    })
    // A preflight carries no credentials and is answered here; returning the reply ends the
    // request before any route sees it.
    if (pedido.method === 'OPTIONS') return resposta.status(204).send()
  })
}

/**
 * `false` turns Fastify's logger off entirely. Anything other than the two words is taken as the
 * stream to write to, at the more talkative info level.
 */
function opcoesDoRegistro(registro: Ajustes['registro']) {
  if (registro === 'calado') return false
  return registro === 'normal' ? { level: 'warn' } : { level: 'info', stream: registro }
}

/** Os endereços todos do computador; "::" é recusado por um que não conheça o IPv6. */
function todosOsEnderecos(): string {
  const temIpv6 = Object.values(networkInterfaces()).some(rede => rede?.some(({ family }) => family === 'IPv6'))
  return temIpv6 ? '::' : '0.0.0.0'
}

export type PedidoDeAbertura = Partial<Ajustes> & Pick<Ajustes, 'porta'>

/** Abre o servidor inteiro neste processo: o mesmo para `npm start`, para o desenvolvimento e para os testes. */
export async function abrirServidorCom(salas: Salas, pedidos: PedidoDeAbertura): Promise<Servidor> {
  // A setting passed explicitly as undefined replaces its default, since the spread copies it too;
  // leave the property out to get the default.
  const ajustes: Ajustes = { ...PADRAO, ...pedidos }
  if (!ajustes.memoria && !ajustes.dados) throw new Error('Diga a pasta dos dados (DADOS) ou abra em memória.')
  if (ajustes.dados) await criarPasta(ajustes.dados)
  // With a null folder the keys are made afresh and never written, so tokens from one in-memory
  // opening do not hold in the next.
  const pasta = ajustes.memoria ? null : ajustes.dados!
  const segredos = await abrirSegredos(pasta)

  const dasSalas = await carregarTodos(salas.modulos.gatilhos)
  const derivados = derivadosDe(salas.acesso)
  const { copias, reunioes, historicos, herancas, lembradas } = derivados
  // Both callbacks name constants declared further down. They may run only after those lines have;
  // calling one earlier throws a ReferenceError.
  const uso = new ContaDeUso(
    () => banco,
    erro => app.log.error({ erro }, 'a conta de uso não se gravou'),
  )
  // From here each layer wraps the one before: counting sits next to the real store, then
  // triggers, inheritances, copies, pasts, histories, meetings, and the guards outermost. A call
  // on `armazem` enters by the guards. `contado` is kept apart because the fixes below need a
  // store without the layers above it.
  const contado = comContagem(await abrirArmazem(ajustes, salas, oQueSeMantem(salas, derivados)), uso)
  const comOsHerdados = comCopias(comHerancas(comGatilhos(contado, dasSalas), herancas), copias)
  const comDerivados = comReunioes(comHistoricos(comPassados(comOsHerdados, lembradas), historicos), reunioes)
  const armazem = comGuardas(comDerivados, salas.guardas ?? [])
  const banco = new Banco(armazem)
  // Runs before the fixes and before anyone is served, through a bank that fires no triggers.
  await porEmDia(banco.semGatilhos(), derivados)
  // One at a time, in the order declared. The note goes through the full `banco`, but the fix
  // receives a bank over `contado`, so its writes set off no triggers or derived records. A
  // failure here stops the opening.
  for (const [nome, acertar] of Object.entries(salas.acertos ?? {}))
    await fazerPelaNota(banco, `acertos/${nome}`, { feito: true }, () => acertar(new Banco(contado)))
  const avisos = [await conferirChaves(banco, segredos, pasta), ...ajustes.avisos]
  const equipe = new Equipe(ajustes.equipe)
  const contas = new Contas(banco, segredos.tokens, equipe, salas.visita, salas.aoMudarDeEmail)
  // One instance serves people, channel and alerts alike.
  const espelhos = new Espelhos(armazem)
  const pessoas = new Pessoas(espelhos, equipe, salas)
  const acesso = new Acesso(salas.acesso, armazem, salas.juntar)
  const canal = new Canal({ armazem, acesso, contas, pessoas, espelhos, uso })

  // Closing cuts connections still open, so an idle keep-alive client cannot hold it up.
  // `responderErro` is given both here and as the error handler, so that failures raised before a
  // route is reached get the same form of reply.
  const app = Fastify({
    logger: opcoesDoRegistro(ajustes.registro),
    // O endereço pedido pode trazer códigos e assinaturas: os pedidos não vão para o registro.
    logController: new LogController({ disableRequestLogging: true }),
    // Vale para as rotas das contas, abertas a qualquer um; as funções e os arquivos têm os seus limites.
    bodyLimit: MENSAGEM_DE_UM_ESTRANHO,
    requestTimeout: PRAZO_PARA_RECEBER_MS,
    routerOptions: { maxParamLength: 2_000 },
    // Só o proxy da frente é de confiança: o que o cabeçalho já trazia antes dele, qualquer um escreve.
    trustProxy: ajustes.atrasDeProxy && ((_, salto) => salto === 0),
    forceCloseConnections: true,
    frameworkErrors: responderErro,
  })
  // The channel was built before the app, so it gets its logger only now.
  canal.aoFalhar = erro => app.log.error({ erro: rastroDoErro(erro) }, 'canal falhou')
  app.setErrorHandler(responderErro)
  app.addHook('onRequest', async ({ raw }, resposta) => {
    // Node emits the request's timeout only while its body is still arriving, so this cuts off a
    // sender that stalls for a minute. Once the body is complete, a timeout nobody listens to
    // would make Node destroy the socket; the empty listener on the response prevents that, and a
    // slow answer can still arrive.
    raw.setTimeout(SILENCIO_DE_QUEM_MANDA_MS, () => raw.destroy())
    // Quem já mandou tudo está calado à espera da resposta.
    resposta.raw.on('timeout', () => {})
  })
  avisarDoProxy(app, ajustes)
  await proteger(app, ajustes, segredos.tokens)
  // Like the rate limit, compression attaches to routes as they are declared, so it too comes
  // before them. Replies under 1 KiB are sent as they are.
  await app.register(comprimir, { threshold: 1_024, globalDecompression: false })
  await rotaDoCanal(app, canal)
  const saida = new Saida(ajustes)
  const alertas = new Alertas(banco, espelhos, erro => app.log.error({ erro }, 'o alerta não se gravou'))
  const correio = new Correio(saida, ajustes, erro => app.log.error({ erro }, 'o e-mail falhou'), alertas)
  const confirmacao = new Confirmacao(contas, correio, ajustes, salas.destinoSeguro)
  const arquivos = new Arquivos(banco, salas, segredos.arquivos, pasta)
  // `meios` and `rotinas` need each other, so the first is passed as a function, to be called only
  // after it exists.
  const rotinas = new Rotinas(
    () => meios,
    () => carregarTodos(salas.modulos.rotinas),
  )
  const meios: Meios = {
    banco,
    contas,
    confirmacao,
    pessoas,
    arquivos,
    correio,
    cofre: new Cofre(banco, segredos.cofre),
    links: new Links(banco),
    codigos: new Codigos(banco, segredos.tokens),
    saida,
    push: new Push(segredos.push, saida, ajustes, erro => app.log.error({ erro }, 'o aviso por push falhou')),
    trabalhos: new Trabalhos(salas.modulos.trabalhos, ajustes.programaDasLinhas),
    ajustes,
    rotinas,
    alertas,
    uso,
    registro: app.log,
  }
  const gatilhos = new Gatilhos(meios, armazem, dasSalas)
  rotasDeContas(app, meios)
  await rotasDeArquivos(app, meios)
  await rotasDeFuncoes(app, meios, salas.modulos)
  if (ajustes.pagina) await rotasDaPagina(app, ajustes.pagina)

  // In memory it listens on the loopback address alone, so a test server is not reachable from the
  // network.
  await app.listen({ port: ajustes.porta, host: ajustes.memoria ? '127.0.0.1' : todosOsEnderecos() })
  // From here on requests may already be coming in while these steps finish.
  await gatilhos.retomar()
  if (ajustes.rotinas) await rotinas.marcar()
  // Closing aborts this signal so that the gradual fixes can stop midway.
  const parada = new AbortController()
  // Unlike the fixes made at opening, these receive the full `banco`, so triggers and derived
  // records follow their writes. Errors are caught one by one: a failed fix does not stop the
  // others, and waiting for them in `fechar` cannot throw. Errors after the abort are the expected
  // interruption and are not logged.
  const acertar = async ([nome, fazer]: [string, AcertoAosPoucos]) =>
    fazerPelaNota(banco, `acertos/${nome}`, { feito: true }, () => fazer(banco, parada.signal)).catch(erro => {
      if (!parada.signal.aborted) app.log.error({ nome, erro: rastroDoErro(erro) }, 'o acerto não se fez')
    })
  // Not awaited, so the opening returns while they run, all started together.
  const acertando = Promise.all(ajustes.rotinas ? Object.entries(salas.acertosAosPoucos ?? {}).map(acertar) : [])
  // Read from the socket because port 0 asks the system for a free one.
  const { port } = app.server.address() as AddressInfo
  return {
    endereco: `http://localhost:${port}`,
    aviso: avisos.filter(Boolean).join('\n') || null,
    armazem,
    ...meios,
    gatilhos,
    rotinas,
    // The order matters: first what starts work by itself is stopped, then the running fixes are
    // awaited, then channel, jobs and HTTP close. Triggers and the usage count come after the
    // requests that may still feed them, and before the store, which they use.
    async fechar() {
      rotinas.fechar()
      parada.abort()
      await acertando
      canal.fechar()
      await meios.trabalhos.fechar()
      await app.close()
      await gatilhos.fechar()
      await uso.fechar()
      await armazem.fechar()
      arquivos.fechar()
    },
  }
}
