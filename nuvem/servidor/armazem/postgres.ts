import { setImmediate as proximaVolta } from 'node:timers/promises'
import pg from 'pg'
import { lugarDaColecao } from '../../comum/caminhos'
import type { ConsultaCrua } from '../../comum/consulta'
import { ErroDaNuvem } from '../../comum/erros'
import type { Gravacao } from '../../comum/escrita'
import { ninguemEspera } from '../ninguemEspera'
import { Abertos, bytesDe, CABEM_SEMPRE } from './abertos'
import { avisoEspacado } from './avisoEspacado'
import { Busca, contarFatias, type Linha, separarMudados, type Trecho } from './busca'
import { textoOriginal } from './chaves'
import { type Contagens, compensaADiferenca } from './diferenca'
import { discoCheio } from './discoCheio'
import { Entrega } from './entrega'
import {
  definicoesDeclaradas,
  dizerCadaBuscaNova,
  type Entrada,
  entradasQueMudam,
  type IndiceGravado,
  type IndicesPorColecao,
  indicesDaColecao,
  indicesPorColecao,
} from './indices'
import {
  type Atual,
  ambienteDaLembranca,
  ambientesDaGravacao,
  caminhosDaGravacao,
  type Lugar,
  lugarDoDocumento,
  mudaAlgo,
  numerar,
  prepararAlteracoes,
} from './mudancas'
import { Ouvintes } from './ouvintes'
import { planejar, planoDaContagem } from './plano'
import { avisarDaPoda, INTERVALO_DA_PODA, lembradaDesde, PODAR_POR_VEZ, podarAosPoucos, prazosDaPoda } from './poda'
import type {
  Armazem,
  Commit,
  Fatia,
  IndicesDeclarados,
  Mudanca,
  OpcoesDaGravacao,
  Procurado,
  ResultadoDaGravacao,
} from './porta'
import {
  AMBIENTES_COM_ALGUM,
  ANOTAR_PARTIDA,
  CONTAR_COLECAO,
  CONTAR_FAIXAS,
  CRIAR_AMBIENTES,
  comPonto,
  DESDE,
  esquecerEm,
  GRAVAR,
  GRAVAR_PARTE,
  INSERIR_ENTRADAS,
  juntarTextos,
  LARGAR_QUEM_SUMIU,
  LER_APAGADOS,
  LER_COLECAO,
  LER_DIARIO,
  LER_IDS,
  LER_INDICE,
  LER_MUDADOS,
  LER_PARA_GRAVAR,
  LER_PONTO,
  LER_SEQS,
  OUTRA_VERSAO,
  PARTIDA,
  PESAR_IDS,
  PESAR_PARA_GRAVAR,
  TABELAS,
  TRAVAR,
} from './postgresSql'
import { faixasProcuradas } from './procurados'
import { Vagas } from './vagas'

/** Uma só partida de cada vez cria as tabelas e arruma os índices. */
const TRAVA_DA_PARTIDA = 7_305_001
const ESPERAS = [50, 200, 500, 1_000, 2_000]
/** Um servidor que para no meio de um commit segura a vez do ambiente: o banco tira-lha depois disto. */
const PARADO_NA_TRANSACAO_MS = 10_000
/** Escrever de um fôlego o pedido de um mês de milhares de pessoas pararia o servidor por segundos. */
const DOCUMENTOS_POR_VIAGEM = 250
/** Abrir ou escrever os textos de mais do que estes sem parar prenderia quem espera pelo servidor. */
const TEXTOS_POR_VEZ = 100
/** Muito mais do que um commit demora a responder. */
const ESPERA_PELA_RESPOSTA_MS = 2_000
/** Entre duas fatias espera-se por quem as recebe. */
const PARADO_ENTRE_FATIAS_MS = 300_000
const ESPERA_DAS_FATIAS_MS = 60_000
/** Cada fatia é uma ida ao banco, que pode estar noutro computador; quem espera por ela não prende os outros. */
const BYTES_DA_FATIA = 512 * 1024
const CONEXOES = 8
/** As outras ficam sempre para quem está à espera de uma resposta. */
const CONEXOES_SEM_NINGUEM_A_ESPERAR = 5
const SO_LEITURA = 'BEGIN ISOLATION LEVEL REPEATABLE READ READ ONLY'
/** Quem arruma os índices passa por tudo o que está guardado, e só dessa vez. */
const POR_TUDO = 'BEGIN; SET LOCAL enable_seqscan = on; SET LOCAL plan_cache_mode = auto'
/**
 * Um comando corre em menos tempo do que leva a planejar ou a compilar. Todos vão pelas chaves, sejam quais forem os valores: o plano
 * que cada conexão faz da primeira vez serve sempre. Sem isto, o PostgreSQL acha-o mais caro, e faz outro para cada pedido.
 */
const AJUSTES = [
  'jit=off',
  'plan_cache_mode=force_generic_plan',
  'enable_seqscan=off',
  'enable_hashjoin=off',
  'enable_mergejoin=off',
  // Sem saber os valores, o planejador conta com muito mais do que há para ler, e abria dois processos por umas poucas linhas.
  'max_parallel_workers_per_gather=0',
]
const DISCO_CHEIO = '53100'
const SEM_DIREITO = '42501'
const esperar = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

/** A conexão caiu, o banco reinicia ou duas transações se travaram: outra tentativa costuma passar. */
function ePassageiro(erro: unknown): boolean {
  if (!(erro instanceof Error)) return false
  const codigo = 'code' in erro ? String(erro.code) : ''
  return (
    /^(08...|57P0.|25P03|53300|40001|40P01|E[A-Z]+)$/.test(codigo) ||
    /connection (terminated|error)|timeout (exceeded|expired)/i.test(erro.message)
  )
}

const avisar = avisoEspacado()

function paraQuemPediu(erro: unknown): unknown {
  if (erro instanceof pg.DatabaseError && erro.code === DISCO_CHEIO) return discoCheio(erro)
  const demorou = erro instanceof DOMException && erro.name === 'TimeoutError'
  if (!demorou && !ePassageiro(erro)) return erro
  avisar(`[armazém] o banco de dados não responde: ${erro}`)
  return new ErroDaNuvem('unavailable', 'O banco de dados não responde. Tente de novo.')
}

async function insistir<T>(trabalho: () => Promise<T>): Promise<T> {
  for (let vez = 0; ; vez++)
    try {
      return await trabalho()
    } catch (erro) {
      const espera = ESPERAS[vez]
      if (!espera || !ePassageiro(erro)) throw paraQuemPediu(erro)
      await esperar(espera)
    }
}

declare module 'pg' {
  interface ClientBase {
    /** Falta aos tipos do pacote. */
    readonly processID: number
  }
}

/** Por uma conexão livre espera-se o que for preciso; por um computador que se calou sem fechar as suas, segundos. */
class Conexao extends pg.Client {
  constructor(ajustes?: pg.ClientConfig) {
    const prazos = { connectionTimeoutMillis: 10_000, keepAlive: true, keepAliveInitialDelayMillis: 10_000 }
    super({ ...ajustes, ...prazos })
  }
}

function abrirConexoes(url: string, ajustes: pg.PoolConfig): pg.Pool {
  const conexoes = new pg.Pool({
    connectionString: url,
    Client: Conexao,
    options: AJUSTES.map(ajuste => `-c ${ajuste}`).join(' '),
    idle_in_transaction_session_timeout: PARADO_NA_TRANSACAO_MS,
    ...ajustes,
  })
  // A conexão que cai é reposta pela consulta seguinte; sem estes ouvintes a queda encerraria o processo.
  return conexoes.on('error', () => {}).on('connect', conexao => conexao.on('error', () => {}))
}

const nomes = new Map<string, string>()

/** O PostgreSQL só guarda o plano do comando que tem nome. Os valores vão sempre à parte: no texto, cada um seria outro plano. */
function comNome(text: string, values: unknown[] = []): pg.QueryConfig {
  const name = nomes.get(text) ?? `comando ${nomes.size + 1}`
  nomes.set(text, name)
  return { name, text, values }
}

/** Noutra codificação, a primeira letra que ela não tem só se recusa meses depois, ao gravar. */
async function conferirLetras(banco: pg.PoolClient): Promise<void> {
  const { rows } = await banco.query<{ server_encoding: string }>('SHOW server_encoding')
  const letras = rows[0]!.server_encoding
  if (letras !== 'UTF8' && letras !== 'SQL_ASCII')
    throw new ErroDaNuvem(
      'failed-precondition',
      `O banco de DATABASE_URL guarda textos em ${letras}, que não tem todas as letras. Crie outro, com ENCODING 'UTF8'.`,
    )
}

/** O que um servidor grava sem o que o outro mantém fica por completar para sempre. */
async function recusarOutraVersao(banco: pg.PoolClient, mantem: string): Promise<void> {
  const { rows } = await banco.query<{ onde: string }>(OUTRA_VERSAO, [mantem]).catch(erro => {
    // Um banco que não diz quem mais o usa não pode deixar a empresa sem servidor.
    if (erro.code !== SEM_DIREITO) throw erro
    return { rows: [] }
  })
  if (rows[0])
    throw new ErroDaNuvem(
      'failed-precondition',
      `Um servidor de outra versão ainda usa este banco (${rows[0].onde}). Pare-o antes de abrir este: as duas juntas deixam registros incompletos.`,
    )
}

interface IndicesEmUso {
  versao: string
  porColecao: IndicesPorColecao
}

/** Em que ponto está um ambiente: duas leituras com a mesma `seq` e os mesmos índices veem os mesmos documentos. */
interface Ponto {
  seq: number
  indices: string
}

/** O banco parado num instante, como uma consulta o vê. */
interface Instante {
  banco: pg.PoolClient
  ponto: Ponto
  historiaDesde: number
  emUso: IndicesPorColecao
}

type LugarDaColecao = ReturnType<typeof lugarDaColecao>

/** O comando que lê um trecho, e os valores dele. */
function comandoDoTrecho({ ambiente, colecao }: LugarDaColecao, trecho: Trecho): [sql: string, valores: unknown[]] {
  if ('ids' in trecho) return [LER_IDS, [ambiente, colecao, trecho.ids]]
  const { indice, inversa, apos, faixa, quantos } = trecho
  if (indice === null)
    return [
      inversa
        ? `${LER_COLECAO} AND id < $3 ORDER BY id DESC LIMIT $4`
        : `${LER_COLECAO} AND id > $3 ORDER BY id LIMIT $4`,
      [ambiente, colecao, apos.chave, quantos],
    ]
  return [
    inversa
      ? `${LER_INDICE} AND (e.chave, e.id) < ($4, $5) AND e.chave >= $6 ORDER BY e.chave DESC, e.id DESC LIMIT $7`
      : `${LER_INDICE} AND (e.chave, e.id) > ($4, $5) AND e.chave < $6 ORDER BY e.chave, e.id LIMIT $7`,
    [ambiente, colecao, indice, apos.chave, apos.id, inversa ? faixa.de : faixa.ate, quantos],
  ]
}

const lerTrecho = async (banco: pg.PoolClient, lugar: LugarDaColecao, trecho: Trecho): Promise<Linha[]> =>
  (await banco.query<Linha>(comNome(...comandoDoTrecho(lugar, trecho)))).rows

/** Um trecho e o ponto em que vale, num comando só. */
async function lerTrechoEPonto(conexoes: pg.Pool, lugar: LugarDaColecao, trecho: Trecho) {
  const [sql, valores] = comandoDoTrecho(lugar, trecho)
  const { rows } = await conexoes.query<Ponto & Linha>(comNome(comPonto(sql), valores))
  const [{ seq, indices, id }] = rows as [Ponto & Partial<Linha>]
  return { ponto: { seq, indices }, linhas: id ? rows : [] }
}

/** O que vem numa viagem só tem de se pesar antes dela. */
const pesar = async (banco: pg.PoolClient, sql: string, valores: unknown[]): Promise<number> =>
  (await banco.query(comNome(sql, valores))).rows[0].bytes

const comecarBusca = (consulta: ConsultaCrua, emUso: IndicesPorColecao, qualquerOrdem = false): Busca =>
  new Busca(
    consulta,
    planejar(consulta, indicesDaColecao(emUso, lugarDaColecao(consulta.colecao))),
    BYTES_DA_FATIA,
    qualquerOrdem,
  )

/** O que uma gravação pergunta antes de entrar. */
async function responder(banco: pg.PoolClient, consulta: ConsultaCrua, emUso: IndicesPorColecao, abertos?: Abertos) {
  const lugar = lugarDaColecao(consulta.colecao)
  const busca = comecarBusca(consulta, emUso)
  while (busca.trecho) {
    const { trecho } = busca
    const muitos = 'ids' in trecho && trecho.ids.length > CABEM_SEMPRE
    if (abertos && muitos) abertos.consultar(await pesar(banco, PESAR_IDS, [lugar.ambiente, lugar.colecao, trecho.ids]))
    const linhas = await lerTrecho(banco, lugar, trecho)
    if (!muitos) abertos?.consultar(bytesDe(linhas))
    busca.receber(linhas)
  }
  return busca.tirar()
}

/** Até onde se lê de uma vez: a resposta inteira, ou só a fatia seguinte. */
type Ate = 'trecho' | 'trechoDaFatia'

const tirarFatia = (busca: Busca, { seq }: Ponto): Fatia => ({ seq, docs: busca.tirar(), fim: !busca.trecho })

async function lerFatia({ banco, ponto }: Instante, { colecao }: ConsultaCrua, busca: Busca, ate: Ate): Promise<Fatia> {
  for (let trecho = busca[ate]; trecho; trecho = busca[ate])
    busca.receber(await lerTrecho(banco, lugarDaColecao(colecao), trecho))
  return tirarFatia(busca, ponto)
}

function contagens(banco: pg.PoolClient, { colecao: caminho }: ConsultaCrua, desde: number): Contagens {
  const { ambiente, colecao } = lugarDaColecao(caminho)
  const numero = async (sql: string, ...valores: unknown[]): Promise<number> =>
    Number((await banco.query(comNome(sql, [ambiente, colecao, ...valores]))).rows[0].n)
  // Com a ordem do índice o planejador nunca prefere percorrer a tabela à espera de chegar ao teto.
  const conta = (linhas: string) => `(SELECT count(*) FROM (SELECT FROM ${linhas}) l)`
  const mudadosEm = (tabela: string) => conta(`${tabela} ${DESDE} ORDER BY versao LIMIT $4`)
  const naColecao = conta('documentos WHERE ambiente = $1 AND colecao = $2 ORDER BY id LIMIT $3')
  const noIndice = conta(
    'entradas WHERE ambiente = $1 AND colecao = $2 AND indice = $3 AND chave >= $4 AND chave < $5 ORDER BY chave LIMIT $6',
  )
  return {
    mudados: teto => numero(`SELECT ${mudadosEm('documentos')} + ${mudadosEm('apagados')} AS n`, desde, teto),
    bytesDosMudados: () => numero(`SELECT sum(octet_length(texto)) AS n FROM (${LER_MUDADOS}) l`, desde),
    naFaixa: (indice, { de, ate }, teto) =>
      indice === null
        ? numero(`SELECT ${naColecao} AS n`, teto)
        : numero(`SELECT ${noIndice} AS n`, indice, de, ate, teto),
  }
}

async function aosPoucos<T, R>(itens: readonly T[], fazer: (item: T) => R): Promise<R[]> {
  const feitos: R[] = []
  for (const item of itens) {
    if (feitos.push(fazer(item)) % TEXTOS_POR_VEZ === 0) await proximaVolta()
  }
  return feitos
}

class ArmazemPostgres implements Armazem {
  historia = ''
  readonly #url: string
  readonly #mantem?: string
  /** Quem espera a vez de gravar num ambiente não tira a conexão de quem só lê. */
  readonly #leituras: pg.Pool
  readonly #escritas: pg.Pool
  /** Uma leitura em fatias fica com a conexão enquanto espera por quem as recebe. */
  readonly #demoradas: pg.Pool
  readonly #entreFatias = new Set<pg.PoolClient>()
  readonly #abertas = new Set<pg.PoolClient>()
  // Um ambiente espera a vez antes de tomar uma conexão: nunca fica com todas.
  readonly #vagas = { leituras: new Vagas(6), escritas: new Vagas(1), demoradas: new Vagas(6) }
  readonly #semNinguemAEsperar = {
    leituras: { vagas: new Vagas(3), conexoes: new Vagas(CONEXOES_SEM_NINGUEM_A_ESPERAR) },
    escritas: { vagas: new Vagas(1), conexoes: new Vagas(CONEXOES_SEM_NINGUEM_A_ESPERAR) },
  }
  readonly #ouvintes = new Ouvintes()
  readonly #entrega = new Entrega(this.#ouvintes, (ambiente, seq) => this.#lerDiario(ambiente, seq))
  /** Os últimos índices lidos; cada transação usa os da versão que ela própria vê. */
  #indices: IndicesEmUso = { versao: '', porColecao: new Map() }
  /** As partidas que este banco conhece, e onde cada ambiente estava quando elas começaram. */
  #partidas: { id: string; seqs: Record<string, number> }[] = []
  #escuta?: pg.Client
  #relogio?: NodeJS.Timeout
  #fechado = false

  constructor({ url, mantem }: OpcoesDoPostgres) {
    this.#url = url
    this.#mantem = mantem
    this.#leituras = abrirConexoes(url, { max: CONEXOES })
    this.#escritas = abrirConexoes(url, { max: CONEXOES })
    this.#demoradas = abrirConexoes(url, {
      max: 16,
      idle_in_transaction_session_timeout: PARADO_ENTRE_FATIAS_MS,
      connectionTimeoutMillis: ESPERA_DAS_FATIAS_MS,
    })
    for (const conexoes of [this.#leituras, this.#escritas, this.#demoradas])
      conexoes
        .on('connect', conexao => this.#abertas.add(conexao))
        .on('remove', conexao => this.#abertas.delete(conexao))
  }

  async abrir(declarados: IndicesDeclarados): Promise<this> {
    await this.#naVezDaPartida(async () => {
      await this.#transacao(this.#escritas, POR_TUDO, async banco => {
        await banco.query(TABELAS)
        await this.#arrumarIndices(banco, definicoesDeclaradas(declarados))
      })
      await this.#escutar(true)
    })
    await this.#podar().catch(avisarDaPoda)
    this.#relogio = setInterval(() => this.#podar().catch(avisarDaPoda), INTERVALO_DA_PODA).unref()
    return this
  }

  /** Até este servidor escutar, e os outros saberem dele, nenhum outro pergunta quem já usa o banco. */
  async #naVezDaPartida(abrir: () => Promise<void>): Promise<void> {
    const banco = await this.#escritas.connect()
    try {
      await conferirLetras(banco)
      await banco.query(LARGAR_QUEM_SUMIU)
      await banco.query('SELECT pg_advisory_lock($1)', [TRAVA_DA_PARTIDA])
      if (this.#mantem) await recusarOutraVersao(banco, this.#mantem)
      await abrir()
    } finally {
      // É ao fechar-se que a conexão larga a trava.
      banco.release(true)
    }
  }

  valeAte(historia: string, ambiente: string) {
    if (historia === this.historia) return Number.MAX_SAFE_INTEGER
    const conhecida = this.#partidas.findIndex(({ id }) => id === historia)
    return (conhecida >= 0 && this.#partidas[conhecida + 1]?.seqs[ambiente]) || 0
  }

  async consultar(consulta: ConsultaCrua) {
    const { seq, docs } = await this.#ler(consulta, 'trecho')
    return { seq, docs }
  }

  async *fatias(consulta: ConsultaCrua, qualquerOrdem = false): AsyncGenerator<Fatia, void> {
    // Quase toda resposta cabe numa fatia; a que não cabe recomeça numa conexão só dela.
    const primeira = await this.#ler(consulta, 'trechoDaFatia', qualquerOrdem)
    try {
      yield primeira.fim ? primeira : yield* this.#fatiasAteAUltima(consulta, qualquerOrdem)
    } catch (erro) {
      throw paraQuemPediu(erro)
    }
  }

  /** A última fatia é devolvida já sem a conexão. */
  async *#fatiasAteAUltima(consulta: ConsultaCrua, qualquerOrdem: boolean): AsyncGenerator<Fatia, Fatia> {
    const { ambiente } = lugarDaColecao(consulta.colecao)
    const largar = await this.#vagas.demoradas.ocupar(ambiente, AbortSignal.timeout(ESPERA_DAS_FATIAS_MS))
    let banco: pg.PoolClient | undefined
    try {
      banco = await this.#demoradas.connect()
      this.#entreFatias.add(banco)
      await banco.query(SO_LEITURA)
      const instante = await this.#instante(banco, ambiente)
      const busca = comecarBusca(consulta, instante.emUso, qualquerOrdem)
      for (;;) {
        const fatia = await lerFatia(instante, consulta, busca, 'trechoDaFatia')
        if (fatia.fim) return fatia
        yield fatia
      }
    } finally {
      if (banco && this.#entreFatias.delete(banco))
        banco.release(
          await banco.query('ROLLBACK').then(
            () => false,
            () => true,
          ),
        )
      largar()
    }
  }

  async contar(consulta: ConsultaCrua) {
    return (await this.#contarPelasChaves(consulta)) ?? contarFatias(this.fatias(consulta, true))
  }

  #contarPelasChaves(consulta: ConsultaCrua) {
    const { ambiente, colecao } = lugarDaColecao(consulta.colecao)
    return this.#numInstante(ambiente, async ({ banco, emUso }) => {
      const plano = planoDaContagem(consulta, indicesDaColecao(emUso, { ambiente, colecao }))
      if (!plano) return null
      const { indice, faixas } = plano
      const { rows } = await banco.query(
        indice === null
          ? comNome(CONTAR_COLECAO, [ambiente, colecao])
          : comNome(CONTAR_FAIXAS, [ambiente, colecao, indice, faixas.map(f => f.de), faixas.map(f => f.ate)]),
      )
      return Math.min(rows[0].n, consulta.limite ?? rows[0].n)
    })
  }

  ambientesCom(procurados: readonly Procurado[]) {
    return this.#lerNaVez([], async banco => {
      const { emUso } = await this.#instante(banco, '')
      const faixas = faixasProcuradas(procurados, emUso)
      const colunas = [
        faixas.map(f => f.naRaiz),
        faixas.map(f => f.colecao),
        faixas.map(f => f.indice),
        faixas.map(f => f.de),
        faixas.map(f => f.ate),
      ]
      const { rows } = await banco.query<{ ambiente: string }>(comNome(AMBIENTES_COM_ALGUM, colunas))
      return new Set(rows.map(({ ambiente }) => ambiente))
    })
  }

  mudancasDesde(consulta: ConsultaCrua, desde: number) {
    const { ambiente, colecao } = lugarDaColecao(consulta.colecao)
    return this.#numInstante(ambiente, async ({ banco, ponto: { seq }, historiaDesde, emUso }) => {
      if (desde < historiaDesde || desde > seq) return null
      const plano = planejar(consulta, indicesDaColecao(emUso, { ambiente, colecao }))
      if (!(await compensaADiferenca(plano, contagens(banco, consulta, desde)))) return null
      const valores = [ambiente, colecao, desde]
      const mudados = await banco.query<Linha>(comNome(LER_MUDADOS, valores))
      const apagados = await banco.query<{ id: string }>(comNome(LER_APAGADOS, valores))
      return { seq, ...separarMudados(consulta, mudados.rows, apagados.rows) }
    })
  }

  async gravar(gravacao: Gravacao, opcoes: OpcoesDaGravacao = {}): Promise<ResultadoDaGravacao> {
    // A raiz por último: quem espera por um ambiente parado não segura a vez de quem entra no sistema.
    const { commits, ...resultado } = await this.#naVez(
      'escritas',
      ambientesDaGravacao(gravacao, opcoes).reverse(),
      () => insistir(() => this.#transacao(this.#escritas, 'BEGIN', banco => this.#aplicar(banco, gravacao, opcoes))),
    )
    await this.#entrega.entregar(resultado.seqs, commits)
    return resultado
  }

  ouvir(aoGravar: (commit: Commit) => void) {
    return this.#ouvintes.somar(aoGravar)
  }

  async alcancar(ambiente: string, seq: number): Promise<void> {
    if (this.#entrega.feitaAte(ambiente) >= seq) return
    const { rows } = await insistir(() =>
      this.#leituras.query(comNome('SELECT seq FROM ambientes WHERE ambiente = $1', [ambiente])),
    )
    // Uma sequência que o ambiente ainda não tem não se espera: pode nunca chegar.
    await this.#entrega.alcancar(ambiente, Math.min(seq, rows[0]?.seq ?? 0))
  }

  async fechar(): Promise<void> {
    if (this.#fechado) return
    this.#fechado = true
    clearInterval(this.#relogio)
    for (const banco of this.#entreFatias) banco.release(true)
    this.#entreFatias.clear()
    await Promise.all([this.#escuta?.end(), this.#leituras.end(), this.#escritas.end(), this.#demoradas.end()])
  }

  async #transacao<T>(conexoes: pg.Pool, comeco: string, trabalho: (banco: pg.PoolClient) => Promise<T>): Promise<T> {
    const banco = await conexoes.connect()
    let quebrada = false
    try {
      await banco.query(comeco)
      const resultado = await trabalho(banco)
      await banco.query('COMMIT')
      return resultado
    } catch (erro) {
      await banco.query('ROLLBACK').catch(() => {
        quebrada = true
      })
      throw erro
    } finally {
      banco.release(quebrada)
    }
  }

  /**
   * Quase toda resposta cabe num trecho, que vem num comando só com o ponto em que vale. As outras seguem numa transação, de onde iam,
   * se entretanto ninguém gravou no ambiente nem mudou os índices; senão, recomeçam nela.
   */
  #ler(consulta: ConsultaCrua, ate: Ate, qualquerOrdem = false): Promise<Fatia> {
    const lugar = lugarDaColecao(consulta.colecao)
    return this.#naVez('leituras', [lugar.ambiente], async () => {
      const { versao, porColecao } = this.#indices
      const busca = comecarBusca(consulta, porColecao, qualquerOrdem)
      let comecada: Ponto | null = null
      const { trecho } = busca
      if (trecho && versao) {
        const { ponto, linhas } = await insistir(() => lerTrechoEPonto(this.#leituras, lugar, trecho))
        if (ponto.indices === versao) {
          busca.receber(linhas)
          if (!busca[ate]) return tirarFatia(busca, ponto)
          comecada = ponto
        }
      }
      return insistir(() =>
        this.#transacao(this.#leituras, SO_LEITURA, async banco => {
          const instante = await this.#instante(banco, lugar.ambiente)
          const { seq, indices } = instante.ponto
          const segue = comecada?.seq === seq && comecada.indices === indices
          // Se esta tentativa cair a meio, a seguinte já não sabe o que a busca recebeu.
          comecada = null
          return lerFatia(
            instante,
            consulta,
            segue ? busca : comecarBusca(consulta, instante.emUso, qualquerOrdem),
            ate,
          )
        }),
      )
    })
  }

  /** Tudo o que o trabalho lê é do mesmo instante, e os índices são os que o banco tinha nele. */
  #numInstante<T>(ambiente: string, trabalho: (instante: Instante) => Promise<T>): Promise<T> {
    return this.#lerNaVez([ambiente], async banco => trabalho(await this.#instante(banco, ambiente)))
  }

  #lerNaVez<T>(ambientes: string[], trabalho: (banco: pg.PoolClient) => Promise<T>): Promise<T> {
    return this.#naVez('leituras', ambientes, () =>
      insistir(() => this.#transacao(this.#leituras, SO_LEITURA, trabalho)),
    )
  }

  /**
   * Quem não tem ninguém à espera só entra na fila do ambiente já com uma conexão à sua conta: sem ela, prenderia ali quem vem
   * atrás. E espera antes entre os seus: um ambiente parado não fica com as conexões de todos eles.
   */
  #naVez<T>(quais: 'leituras' | 'escritas', ambientes: string[], trabalho: () => Promise<T>): Promise<T> {
    const naVez = () => this.#vagas[quais].com(ambientes, trabalho)
    if (!ninguemEspera()) return naVez()
    const { vagas, conexoes } = this.#semNinguemAEsperar[quais]
    return vagas.com(ambientes, () => conexoes.com(['todos'], naVez))
  }

  async #instante(banco: pg.PoolClient, ambiente: string): Promise<Instante> {
    const { rows } = await banco.query<Ponto & { historia_desde: number }>(comNome(LER_PONTO, [ambiente]))
    const [{ seq, indices, historia_desde }] = rows as [Ponto & { historia_desde: number }]
    const emUso = await this.#indicesDaVersao(banco, indices)
    return { banco, ponto: { seq, indices }, historiaDesde: historia_desde, emUso }
  }

  async #aplicar(
    banco: pg.PoolClient,
    gravacao: Gravacao,
    opcoes: OpcoesDaGravacao,
  ): Promise<ResultadoDaGravacao & { commits: Commit[] }> {
    const seqs = await this.#travar(banco, ambientesDaGravacao(gravacao, opcoes))
    const lembranca = [ambienteDaLembranca(gravacao), gravacao.id]
    const caminhos = caminhosDaGravacao(gravacao)
    const values = [...lembranca, ...colunas(caminhos.map(lugarDoDocumento))]
    const abertos = opcoes.limitada ? new Abertos() : undefined
    if (caminhos.length > CABEM_SEMPRE) abertos?.abrir(await pesar(banco, PESAR_PARA_GRAVAR, values))
    const { rows } = await banco.query<LidoParaGravar>(comNome(LER_PARA_GRAVAR, values))
    const [{ indices, seqs: antigas }] = rows as [LidoParaGravar]
    if (antigas) return { seqs: JSON.parse(antigas), repetida: true, commits: [] }
    const indicesEmUso = await this.#indicesDaVersao(banco, indices)

    const atuais = new Map<string, Atual>()
    await aosPoucos(rows, ({ n, versao, texto }) => {
      if (n !== null) atuais.set(caminhos[n - 1]!, { versao, dados: JSON.parse(texto) })
    })
    const { agora = Date.now() } = opcoes
    const seqAtual = (ambiente: string) => seqs.get(ambiente)!
    const preparo = prepararAlteracoes(gravacao, opcoes, { atuais, agora, seqAtual, abertos })
    let passo = preparo.next()
    while (!passo.done) {
      const pergunta = passo.value
      const contados = pergunta?.semLimite ? undefined : abertos
      passo = preparo.next(pergunta ? await responder(banco, pergunta, indicesEmUso, contados) : await proximaVolta([]))
    }
    const alteracoes = passo.value

    const { seqs: novas, commits } = numerar(alteracoes, seqAtual)
    const reais = alteracoes.filter(a => mudaAlgo(a.mudanca))
    const valoresDe = (parte: typeof reais) => {
      const { saem, entram } = entradasDe(parte, indicesEmUso)
      return [
        ...colunasDasEntradas(entram),
        ...colunasDasEntradas(saem),
        ...colunas(parte),
        parte.map(a => novas[a.ambiente]),
        juntarTextos(parte.map(a => a.texto)),
        agora,
      ]
    }
    let feitos = 0
    for (; reais.length - feitos > DOCUMENTOS_POR_VIAGEM; feitos += DOCUMENTOS_POR_VIAGEM) {
      const parte = reais.slice(feitos, feitos + DOCUMENTOS_POR_VIAGEM)
      await banco.query(comNome(GRAVAR_PARTE, valoresDe(parte)))
    }
    const diarios: string[] = []
    for (const { mudancas } of commits)
      diarios.push(`[${(await aosPoucos(mudancas, mudanca => JSON.stringify(mudanca))).join()}]`)
    const ultimos = [
      ...valoresDe(reais.slice(feitos)),
      commits.map(c => c.ambiente),
      commits.map(c => c.seq),
      juntarTextos(diarios),
      ...lembranca,
      lembradaDesde(agora, opcoes),
      JSON.stringify(novas),
    ]
    await banco.query(comNome(GRAVAR, ultimos))
    return { seqs: novas, repetida: false, commits }
  }

  /** A linha do ambiente é a vez de gravar nele; travadas sempre pela mesma ordem, nunca se cruzam. */
  async #travar(banco: pg.PoolClient, ambientes: string[]): Promise<Map<string, number>> {
    const travar = () => banco.query<{ ambiente: string; seq: number }>(comNome(TRAVAR, [ambientes]))
    let { rows } = await travar()
    if (rows.length < ambientes.length) {
      await banco.query(comNome(CRIAR_AMBIENTES, [ambientes]))
      rows = (await travar()).rows
    }
    return new Map(rows.map(r => [r.ambiente, r.seq]))
  }

  async #lerDiario(ambiente: string, depoisDe: number): Promise<Commit[]> {
    const { rows } = await insistir(() =>
      this.#leituras.query<{ seq: number; mudancas: string }>(comNome(LER_DIARIO, [ambiente, depoisDe])),
    )
    return rows.map(({ seq, mudancas }) => ({ ambiente, seq, mudancas: JSON.parse(mudancas) }))
  }

  /** Ouve os avisos; depois de cada conexão nova procura o que possa ter passado sem aviso. */
  async #escutar(primeira: boolean): Promise<void> {
    const escuta = new Conexao({ connectionString: this.#url })
    let caiu = false
    const voltar = () => {
      if (caiu || this.#fechado) return
      caiu = true
      setTimeout(() => this.#escutar(false), ESPERAS[1]).unref()
    }
    const situar = async () => {
      await escuta.connect()
      await escuta.query(LARGAR_QUEM_SUMIU)
      // Um nome escrito em DATABASE_URL venceria o que se desse ao ligar.
      if (this.#mantem) await escuta.query("SELECT set_config('application_name', $1, false)", [this.#mantem])
      await escuta.query('LISTEN commits')
      await this.#anotarPartida(escuta)
      const { rows } = await escuta.query<{ ambiente: string; seq: number }>(LER_SEQS)
      for (const { ambiente, seq } of rows)
        if (primeira) this.#entrega.comecarEm(ambiente, seq)
        else this.#aoSaber(ambiente, seq)
    }
    escuta.on('error', ({ code }: Error & { code?: string }) => {
      // Quem tem um pedido a caminho de um computador que já não existe só o saberia daqui a um quarto de hora.
      if (code === 'ETIMEDOUT') for (const { connection } of this.#abertas) connection.stream.destroy()
      voltar()
    })
    escuta.on('end', voltar)
    this.#escuta = escuta
    const situado = situar()
    // Um aviso que chega antes de se saber onde cada ambiente está pareceria o começo da história.
    escuta.on('notification', ({ processId, payload = '' }) => {
      const espaco = payload.indexOf(' ')
      const saber = () => this.#aoSaber(payload.slice(espaco + 1), Number(payload.slice(0, espaco)))
      // O aviso de um commit daqui costuma chegar antes da resposta a quem o gravou, que já o tem para entregar: procurá-lo no
      // diário só serve se ela nunca chegar.
      const daqui = [...this.#abertas].some(({ processID }) => processID === processId)
      situado.then(daqui ? () => setTimeout(saber, ESPERA_PELA_RESPOSTA_MS).unref() : saber, () => {})
    })
    await situado.catch(erro => {
      if (primeira) throw erro
      voltar()
    })
  }

  /** Todos os servidores ligados à mesma partida do PostgreSQL contam a mesma história. */
  async #anotarPartida(banco: pg.Client): Promise<void> {
    const { rows } = await banco.query<{ id: string }>(PARTIDA)
    const [{ id }] = rows as [{ id: string }]
    await banco.query(ANOTAR_PARTIDA, [id, Date.now()]).catch(erro => {
      // O servidor abre; as páginas é que terão de ler tudo da próxima vez.
      if (erro.code !== DISCO_CHEIO) throw erro
    })
    this.#partidas = (await banco.query('SELECT id, seqs FROM partidas ORDER BY numero')).rows
    this.historia = id
  }

  #aoSaber(ambiente: string, seq: number): void {
    this.#entrega.alcancar(ambiente, seq).catch(erro => {
      // O aviso seguinte, ou a volta da conexão, retoma do mesmo ponto.
      if (!this.#fechado) console.error('[armazém] não foi possível ler o diário', erro)
    })
  }

  async #indicesDaVersao(banco: pg.PoolClient, versao: string): Promise<IndicesPorColecao> {
    if (versao === this.#indices.versao) return this.#indices.porColecao
    const { rows } = await banco.query<IndiceGravado>('SELECT numero, definicao FROM indices')
    const porColecao = indicesPorColecao(rows)
    this.#indices = { versao, porColecao }
    return porColecao
  }

  /**
   * Deixa no banco exatamente os índices declarados. Enquanto isso ninguém grava; os outros processos notam a versão
   * nova na consulta ou gravação seguinte, e por isso nunca leem um índice que não existe nem deixam um por preencher.
   */
  async #arrumarIndices(banco: pg.PoolClient, declaradas: Set<string>): Promise<void> {
    const ler = async () => (await banco.query<IndiceGravado>('SELECT numero, definicao FROM indices')).rows
    const velhos = await ler()
    const conhecidas = new Set(velhos.map(i => i.definicao))
    const saem = velhos.filter(i => !declaradas.has(i.definicao)).map(i => i.numero)
    const entram = [...declaradas].filter(d => !conhecidas.has(d))
    if (!saem.length && !entram.length) return

    await banco.query('LOCK TABLE ambientes IN EXCLUSIVE MODE')
    await banco.query('DELETE FROM entradas WHERE indice = ANY($1)', [saem])
    await banco.query('DELETE FROM indices WHERE numero = ANY($1)', [saem])
    await banco.query('INSERT INTO indices (definicao) SELECT unnest($1::text[])', [entram])
    await banco.query("UPDATE casa SET valor = valor::int + 1 WHERE nome = 'indices'")
    const novos = indicesPorColecao((await ler()).filter(i => !conhecidas.has(i.definicao)))
    if (novos.size) await this.#preencher(banco, novos)
  }

  async #preencher(banco: pg.PoolClient, novos: IndicesPorColecao): Promise<void> {
    const { rows: colecoes } = await banco.query<{ ambiente: string; colecao: string }>(
      'SELECT DISTINCT ambiente, colecao FROM documentos ORDER BY colecao',
    )
    const dizer = dizerCadaBuscaNova()
    for (const { ambiente, colecao } of colecoes) {
      if (!indicesDaColecao(novos, { ambiente, colecao }).length) continue
      dizer(colecao)
      let ultimo: string | undefined = ''
      while (ultimo !== undefined) {
        const { rows }: pg.QueryResult<Linha> = await banco.query(`${LER_COLECAO} AND id > $3 ORDER BY id LIMIT 2000`, [
          ambiente,
          colecao,
          ultimo,
        ])
        const docs = rows.map(({ id, texto }) => {
          const mudanca = { colecao, id: textoOriginal(id), antes: null, depois: JSON.parse(texto) }
          return { ambiente, colecao, id, mudanca }
        })
        await banco.query(INSERIR_ENTRADAS, colunasDasEntradas(entradasDe(docs, novos).entram))
        ultimo = rows.at(-1)?.id
      }
    }
  }

  async #podar(): Promise<void> {
    const { gravacoes, apagados, diario } = prazosDaPoda()
    await this.#transacao(this.#escritas, 'BEGIN', async banco => {
      await banco.query(
        `UPDATE ambientes a SET historia_desde = v.versao
         FROM (SELECT ambiente, max(versao) AS versao FROM apagados WHERE em < $1 GROUP BY ambiente) AS v
         WHERE a.ambiente = v.ambiente AND a.historia_desde < v.versao`,
        [apagados],
      )
      // A última das antigas fica: é a de quem se ligou até à seguinte.
      await banco.query('DELETE FROM partidas WHERE numero < (SELECT max(numero) FROM partidas WHERE em < $1)', [
        apagados,
      ])
    })
    this.#esquecer({ gravacoes, diario, apagados }).catch(avisarDaPoda)
  }

  async #esquecer(prazos: Record<string, number>): Promise<void> {
    for (const [tabela, prazo] of Object.entries(prazos))
      await podarAosPoucos(async () => {
        if (this.#fechado) return 0
        const { rowCount } = await this.#escritas.query(esquecerEm(tabela), [prazo, PODAR_POR_VEZ])
        return rowCount ?? 0
      })
  }
}

interface LidoParaGravar {
  indices: string
  seqs: string | null
  /** Nulo quando nenhum dos documentos existe. */
  n: number | null
  versao: number
  texto: string
}

const colunas = (lugares: Lugar[]): string[][] => [
  lugares.map(l => l.ambiente),
  lugares.map(l => l.colecao),
  lugares.map(l => l.id),
]

const colunasDasEntradas = (entradas: (Lugar & Entrada)[]): unknown[][] => [
  ...colunas(entradas),
  entradas.map(e => e.indice),
  entradas.map(e => e.chave),
]

function entradasDe(docs: (Lugar & { mudanca: Mudanca })[], indices: IndicesPorColecao) {
  const mudam = docs.map(doc => ({ doc, ...entradasQueMudam(indicesDaColecao(indices, doc), doc.mudanca) }))
  const comLugar = ({ ambiente, colecao, id }: Lugar, entradas: Entrada[]) =>
    entradas.map(e => ({ ambiente, colecao, id, ...e }))
  return {
    saem: mudam.flatMap(({ doc, saem }) => comLugar(doc, saem)),
    entram: mudam.flatMap(({ doc, entram }) => comLugar(doc, entram)),
  }
}

export interface OpcoesDoPostgres {
  url: string
  indices?: IndicesDeclarados
  /** O resumo do que esta versão mantém nos dados: ao lado de um servidor que tenha outro, este não abre. */
  mantem?: string
}

/** Vários processos podem abrir o mesmo banco: cada um ouve os commits de todos. */
export const abrirPostgres = (opcoes: OpcoesDoPostgres): Promise<Armazem> =>
  new ArmazemPostgres(opcoes).abrir(opcoes.indices ?? {})
