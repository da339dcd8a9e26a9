import { statSync } from 'node:fs'
import { setImmediate as proximaVolta } from 'node:timers/promises'
import { DatabaseSync, type StatementSyncInstance } from '@photostructure/sqlite'
import { lugarDaColecao } from '../../comum/caminhos'
import type { ConsultaCrua } from '../../comum/consulta'
import { ErroDaNuvem } from '../../comum/erros'
import type { Gravacao } from '../../comum/escrita'
import { Abertos, bytesDe } from './abertos'
import { Busca, contarFatias, type Linha, separarMudados, type Trecho } from './busca'
import { textoOriginal } from './chaves'
import { compensaADiferenca } from './diferenca'
import { discoCheio } from './discoCheio'
import {
  definicoesDeclaradas,
  dizerCadaBuscaNova,
  entradasQueMudam,
  type IndiceGravado,
  type IndicesPorColecao,
  indicesDaColecao,
  indicesPorColecao,
} from './indices'
import {
  type Alteracao,
  type Atual,
  ambienteDaLembranca,
  caminhosDaGravacao,
  lugarDoDocumento,
  mudaAlgo,
  numerar,
  prepararAlteracoes,
} from './mudancas'
import { Ouvintes } from './ouvintes'
import { planejar, planoDaContagem } from './plano'
import { avisarDaPoda, INTERVALO_DA_PODA, PODAR_POR_VEZ, podarAosPoucos, prazosDaPoda } from './poda'
import type {
  Armazem,
  Commit,
  DocumentoGuardado,
  Fatia,
  IndicesDeclarados,
  OpcoesDaGravacao,
  Procurado,
  ResultadoDaGravacao,
} from './porta'
import { faixasProcuradas } from './procurados'

/**
 * Só `documentos` tem número de linha: sem ele, os textos ficavam nos ramos da árvore, e quem procurava um registro abria pelo
 * caminho os de outros, compridos que fossem. O banco era maior, e ler por um índice demorava três vezes mais.
 */
const TABELAS = `
  CREATE TABLE IF NOT EXISTS partidas (
    numero INTEGER PRIMARY KEY AUTOINCREMENT, id TEXT NOT NULL UNIQUE, em INTEGER NOT NULL,
    seqs TEXT NOT NULL, aberta INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS ambientes (
    ambiente TEXT PRIMARY KEY, seq INTEGER NOT NULL, historia_desde INTEGER NOT NULL DEFAULT 0
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS documentos (
    ambiente TEXT NOT NULL, colecao TEXT NOT NULL, id TEXT NOT NULL, versao INTEGER NOT NULL, texto TEXT NOT NULL,
    PRIMARY KEY (ambiente, colecao, id)
  );
  CREATE INDEX IF NOT EXISTS documentos_por_versao ON documentos (ambiente, colecao, versao);
  CREATE TABLE IF NOT EXISTS apagados (
    ambiente TEXT NOT NULL, colecao TEXT NOT NULL, id TEXT NOT NULL, versao INTEGER NOT NULL, em INTEGER NOT NULL,
    PRIMARY KEY (ambiente, colecao, id)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS apagados_por_versao ON apagados (ambiente, colecao, versao);
  CREATE INDEX IF NOT EXISTS apagados_por_data ON apagados (em);
  CREATE TABLE IF NOT EXISTS indices (numero INTEGER PRIMARY KEY AUTOINCREMENT, definicao TEXT NOT NULL UNIQUE);
  CREATE TABLE IF NOT EXISTS entradas (
    ambiente TEXT NOT NULL, colecao TEXT NOT NULL, indice INTEGER NOT NULL, chave TEXT NOT NULL, id TEXT NOT NULL,
    PRIMARY KEY (ambiente, colecao, indice, chave, id)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS gravacoes (
    ambiente TEXT NOT NULL, id TEXT NOT NULL, em INTEGER NOT NULL, seqs TEXT NOT NULL, PRIMARY KEY (ambiente, id)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS gravacoes_por_data ON gravacoes (em);
`

const LER_COLECAO = 'SELECT id, versao, texto FROM documentos WHERE ambiente = ? AND colecao = ?'
const LER_INDICE = `SELECT e.chave, d.id, d.versao, d.texto FROM entradas e CROSS JOIN documentos d
  ON d.ambiente = e.ambiente AND d.colecao = e.colecao AND d.id = e.id
  WHERE e.ambiente = ? AND e.colecao = ? AND e.indice = ?`

const CONTAR_FAIXA = `SELECT count(*) AS n FROM entradas
  WHERE ambiente = ? AND colecao = ? AND indice = ? AND chave >= ? AND chave < ?`

const comAlgum = (linhas: string) =>
  `SELECT ambiente FROM ambientes a WHERE (ambiente = '') = ? AND EXISTS (SELECT 1 FROM ${linhas})`
const AMBIENTES_COM_ALGUM = {
  documento: comAlgum('documentos WHERE ambiente = a.ambiente AND colecao = ? AND id >= ? AND id < ?'),
  entrada: comAlgum('entradas WHERE ambiente = a.ambiente AND colecao = ? AND indice = ? AND chave >= ? AND chave < ?'),
}

const ESQUECER_APAGADO = 'DELETE FROM apagados WHERE ambiente = ? AND colecao = ? AND id = ?'
const ESQUECER_GRAVACOES = `DELETE FROM gravacoes
  WHERE (ambiente, id) IN (SELECT ambiente, id FROM gravacoes WHERE em < ? ORDER BY em LIMIT ?)`

const DESDE = 'WHERE ambiente = ? AND colecao = ? AND versao > ?'

/** SQLITE_FULL, e SQLITE_IOERR: é assim que o disco cheio aparece quando o que não cresce é o diário. */
const SEM_DISCO = new Set<unknown>([13, 10])
/** SQLITE_CORRUPT e SQLITE_NOTADB. */
const DANIFICADO = new Set<unknown>([11, 26])
const ehErro = (erro: unknown, quais: ReadonlySet<unknown>): erro is Error =>
  erro instanceof Error && 'errcode' in erro && quais.has(Number(erro.errcode) & 0xff)
const paraQuemGrava = (erro: unknown): unknown => (ehErro(erro, SEM_DISCO) ? discoCheio(erro) : erro)

interface Pedido {
  gravacao: Gravacao
  opcoes: OpcoesDaGravacao
  aceitar: (resultado: ResultadoDaGravacao) => void
  recusar: (erro: unknown) => void
}

/** Gravações que entram juntas no disco: muitas de uma vez pagam uma só espera, e ninguém espera muito. */
const MAXIMO_POR_LOTE = 100
/** De quanto em quanto tempo uma gravação de milhares de documentos dá a vez a quem espera pelo servidor. */
const FATIA_MS = 4
/** Ler prende quem pede outra coisa: alguns milésimos de segundo. */
const BYTES_DA_FATIA = 128 * 1024

type Banco = InstanceType<typeof DatabaseSync>
type Comandos = (texto: string) => StatementSyncInstance

interface Leitor {
  banco: Banco
  sql: Comandos
}
const LEITORES_DE_RESERVA = 16

function comandosDe(banco: Banco): Comandos {
  const prontos = new Map<string, StatementSyncInstance>()
  return texto => {
    const comando = prontos.get(texto) ?? banco.prepare(texto)
    prontos.set(texto, comando)
    return comando
  }
}

/**
 * Um segundo servidor sobre o mesmo arquivo gravaria sem que as páginas do primeiro soubessem. A trava é uma transação
 * que fica aberta num arquivo ao lado: morre com o processo, e não impede quem só copia o banco.
 */
export function travar(arquivo: string): Banco {
  const trava = new DatabaseSync(`${arquivo}.trava`, { timeout: 1_000 })
  try {
    // Sem diário no disco, que pode estar cheio.
    trava.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE')
    return trava
  } catch (erro) {
    trava.close()
    if (!String(erro).includes('locked')) throw erro
    throw new ErroDaNuvem('failed-precondition', `Outro servidor já está usando os dados de ${arquivo}.`)
  }
}

const estaDanificado = (arquivo: string) =>
  new ErroDaNuvem(
    'failed-precondition',
    `Os dados de ${arquivo} estão danificados, como os de uma cópia feita com o servidor a trabalhar, ou posta por cima de outros. Tire a pasta do lugar e reponha nele outra cópia de segurança, inteira.`,
  )

const CONFERE_SE_DEPRESSA = 200_000_000
const EM_GB = new Intl.NumberFormat('pt-BR', {
  style: 'unit',
  unit: 'gigabyte',
  minimumFractionDigits: 1,
  maximumFractionDigits: 1,
})

/**
 * Quem não fechou pode ter sido morto, ou ser uma cópia feita enquanto se gravava: essa abre, e falha dias depois. Um
 * diário por passar ao lado de um banco fechado é de outro, em cima do qual este foi posto. A conferência rápida não vê as
 * páginas fora de ordem, que é como fica a cópia feita aos poucos.
 */
function conferirSeFicouAberto(arquivo: string): void {
  const tamanho = statSync(arquivo, { throwIfNoEntry: false })?.size
  if (!tamanho) return
  const sobrouDiario = !!statSync(`${arquivo}-wal`, { throwIfNoEntry: false })?.size
  // Só para ler: ao fechar-se, a outra passaria ao banco o diário que não é dele.
  const banco = new DatabaseSync(arquivo, { readOnly: true, timeout: 5_000 })
  try {
    const temPartidas = banco.prepare("SELECT 1 FROM sqlite_schema WHERE name = 'partidas'").get()
    const ficouAberto = temPartidas && banco.prepare('SELECT 1 FROM partidas WHERE aberta = 1').get()
    if (!ficouAberto && !sobrouDiario) return
    if (tamanho > CONFERE_SE_DEPRESSA)
      console.log(
        `O servidor não foi fechado da última vez: conferindo os dados (${EM_GB.format(tamanho / 1e9)}) antes de abrir. Pode levar minutos, e recomeça se for interrompido.`,
      )
    if (banco.prepare('PRAGMA integrity_check(1)').get().integrity_check !== 'ok') throw estaDanificado(arquivo)
  } finally {
    banco.close()
  }
}

function abrirBanco(arquivo: string): Banco {
  let banco: Banco | undefined
  try {
    conferirSeFicouAberto(arquivo)
    banco = new DatabaseSync(arquivo, { timeout: 5_000 })
    // Numa página menor, um documento de 2 kB não cabe com os vizinhos e ocupa outra só para si. FULL: cada gravação
    // confirmada está no disco, mesmo que falte luz. O diário de 64 MB passa ao arquivo principal poucas vezes: quem grava
    // milhares de documentos de uma vez gasta ali a maior parte do tempo.
    banco.exec(`PRAGMA page_size = 16384; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL;
      PRAGMA wal_autocheckpoint = 4000; PRAGMA cache_size = -32768; PRAGMA journal_size_limit = 134217728`)
    banco.exec(TABELAS)
    return banco
  } catch (erro) {
    banco?.close()
    throw ehErro(erro, DANIFICADO) ? estaDanificado(arquivo) : erro
  }
}

function abrirParaLer(arquivo: string, kBNaMemoria: number): Banco {
  const banco = new DatabaseSync(arquivo, { readOnly: true, timeout: 5_000 })
  banco.exec(`PRAGMA cache_size = -${kBNaMemoria}`)
  return banco
}

class ArmazemSqlite implements Armazem {
  readonly historia: string
  readonly #trava?: Banco
  readonly #arquivo: string
  /** A única conexão que grava. Quem lê tem a sua: só vê o que já está confirmado, ainda que no meio de uma gravação. */
  readonly #banco: Banco
  readonly #escrita: Comandos
  readonly #leitura: Banco
  readonly #sql: Comandos
  /** As conexões das leituras em fatias, cada uma parada no seu instante. */
  readonly #leitores = new Set<Leitor>()
  readonly #leitoresLivres: Leitor[] = []
  readonly #ouvintes = new Ouvintes()
  readonly #indices: IndicesPorColecao
  readonly #relogio: NodeJS.Timeout
  #fila: Pedido[] = []
  #esvaziando: Promise<void> | null = null
  #ultimaFatia: Promise<void> = Promise.resolve()

  constructor(arquivo: string, declarados: IndicesDeclarados) {
    this.#trava = arquivo === ':memory:' ? undefined : travar(arquivo)
    try {
      this.#banco = abrirBanco(arquivo)
    } catch (erro) {
      this.#trava?.close()
      throw erro
    }
    this.#arquivo = arquivo
    this.#escrita = comandosDe(this.#banco)
    this.historia = this.#anotarPartida()
    this.#indices = this.#transacao(() => this.#arrumarIndices(definicoesDeclaradas(declarados)))
    const podar = () => void this.#podar().catch(avisarDaPoda)
    podar()
    this.#relogio = setInterval(podar, INTERVALO_DA_PODA).unref()
    // Um banco na memória só tem uma conexão.
    this.#leitura = arquivo === ':memory:' ? this.#banco : abrirParaLer(arquivo, 32_768)
    this.#sql = comandosDe(this.#leitura)
  }

  /**
   * Cada partida é uma história nova, que guarda onde cada ambiente estava quando ela começou: uma cópia reposta não
   * conhece as partidas que vieram depois dela, e a que foi feita com o servidor aberto recomeça antes do que ele ainda
   * gravou.
   */
  #anotarPartida(): string {
    const id = crypto.randomUUID()
    try {
      this.#transacao(() => {
        this.#escrita('UPDATE partidas SET aberta = 0 WHERE aberta = 1').run()
        this.#escrita(
          `INSERT INTO partidas (id, em, seqs, aberta)
           SELECT ?, ?, json_group_object(ambiente, seq), 1 FROM ambientes`,
        ).run(id, Date.now())
      })
      // Também no arquivo principal: pode ser só ele que alguém copia.
      this.#banco.exec('PRAGMA wal_checkpoint(TRUNCATE)')
    } catch (erro) {
      // Com o disco cheio o servidor abre; as páginas é que terão de ler tudo da próxima vez.
      if (!ehErro(erro, SEM_DISCO)) throw erro
    }
    return id
  }

  valeAte(historia: string, ambiente: string): number {
    if (historia === this.historia) return Number.MAX_SAFE_INTEGER
    const seguinte = this.#sql(
      'SELECT seqs FROM partidas WHERE numero > (SELECT numero FROM partidas WHERE id = ?) ORDER BY numero LIMIT 1',
    ).get(historia)
    return (seguinte && JSON.parse(seguinte.seqs)[ambiente]) ?? 0
  }

  async consultar(consulta: ConsultaCrua) {
    const resposta = { seq: 0, docs: [] as DocumentoGuardado[] }
    for await (const { seq, docs } of this.fatias(consulta)) {
      resposta.seq = seq
      for (const doc of docs) resposta.docs.push(doc)
    }
    return resposta
  }

  async *fatias(consulta: ConsultaCrua, qualquerOrdem = false): AsyncGenerator<Fatia, void> {
    const lugar = lugarDaColecao(consulta.colecao)
    const seq = this.#seq(lugar.ambiente)
    const busca = new Busca(consulta, this.#planejar(consulta), BYTES_DA_FATIA, qualquerOrdem)
    const lerFatia = (sql: Comandos): Fatia => {
      while (busca.trechoDaFatia) busca.receber(this.#lerTrecho(sql, lugar, busca.trechoDaFatia))
      return { seq, docs: busca.tirar(), fim: !busca.trecho }
    }
    let fatia = lerFatia(this.#sql)
    if (!fatia.fim && this.#arquivo === ':memory:') {
      // Um banco na memória só tem uma conexão: para ser de um só instante, lê-se tudo já.
      const todas = [fatia]
      while (busca.trecho) todas.push(lerFatia(this.#sql))
      return yield* todas
    }
    if (!fatia.fim) {
      const leitor = this.#abrirLeitor()
      try {
        while (!fatia.fim) {
          yield fatia
          await this.#vezDaFatia()
          if (!leitor.banco.isOpen) throw new ErroDaNuvem('unavailable', 'O servidor está fechando.')
          fatia = lerFatia(leitor.sql)
        }
      } finally {
        this.#largarLeitor(leitor)
      }
    }
    yield fatia
  }

  async contar(consulta: ConsultaCrua) {
    const { ambiente, colecao } = lugarDaColecao(consulta.colecao)
    const plano = planoDaContagem(consulta, indicesDaColecao(this.#indices, { ambiente, colecao }))
    if (!plano) return contarFatias(this.fatias(consulta, true))
    const total =
      plano.indice === null
        ? this.#sql('SELECT count(*) AS n FROM documentos WHERE ambiente = ? AND colecao = ?').get(ambiente, colecao).n
        : plano.faixas.reduce((soma, { de, ate }) => {
            const { n } = this.#sql(CONTAR_FAIXA).get(ambiente, colecao, plano.indice, de, ate)
            return soma + n
          }, 0)
    return Math.min(total, consulta.limite ?? total)
  }

  async ambientesCom(procurados: readonly Procurado[]) {
    const ambientes = new Set<string>()
    for (const { naRaiz, colecao, indice, de, ate } of faixasProcuradas(procurados, this.#indices)) {
      const achados: { ambiente: string }[] =
        indice === null
          ? this.#sql(AMBIENTES_COM_ALGUM.documento).all(Number(naRaiz), colecao, de, ate)
          : this.#sql(AMBIENTES_COM_ALGUM.entrada).all(Number(naRaiz), colecao, indice, de, ate)
      for (const { ambiente } of achados) ambientes.add(ambiente)
    }
    return ambientes
  }

  async mudancasDesde(consulta: ConsultaCrua, desde: number) {
    const { ambiente, colecao } = lugarDaColecao(consulta.colecao)
    if (!(await this.#compensaADiferenca(consulta, desde))) return null
    const { seq, historia_desde } = this.#ambiente(ambiente)
    if (desde < historia_desde || desde > seq) return null
    const mudados: Linha[] = this.#sql(`${LER_COLECAO} AND versao > ? ORDER BY versao, id`).all(
      ambiente,
      colecao,
      desde,
    )
    const apagados: { id: string }[] = this.#sql(`SELECT id FROM apagados ${DESDE} ORDER BY versao, id`).all(
      ambiente,
      colecao,
      desde,
    )
    return { seq, ...separarMudados(consulta, mudados, apagados) }
  }

  gravar(gravacao: Gravacao, opcoes: OpcoesDaGravacao = {}) {
    return new Promise<ResultadoDaGravacao>((aceitar, recusar) => {
      this.#fila.push({ gravacao, opcoes, aceitar, recusar })
      this.#esvaziando ??= proximaVolta().then(() => this.#esvaziar())
    })
  }

  ouvir(aoGravar: (commit: Commit) => void) {
    return this.#ouvintes.somar(aoGravar)
  }

  /** Um só processo, e `gravar` só responde depois de entregar: nunca há o que esperar. */
  async alcancar() {}

  async fechar() {
    clearInterval(this.#relogio)
    while (this.#esvaziando) await this.#esvaziando
    if (!this.#banco.isOpen) return
    for (const leitor of this.#leitores) this.#largarLeitor(leitor)
    for (const { banco } of this.#leitoresLivres.splice(0)) banco.close()
    try {
      this.#escrita('UPDATE partidas SET aberta = 0 WHERE aberta = 1').run()
    } catch (erro) {
      // Da próxima vez, confere-se sem precisar.
      if (!ehErro(erro, SEM_DISCO)) throw erro
    }
    if (this.#leitura !== this.#banco) this.#leitura.close()
    // O arquivo principal fica inteiro: quem o copiar com o servidor parado leva tudo.
    this.#banco.exec('PRAGMA wal_checkpoint(TRUNCATE)')
    this.#banco.close()
    this.#trava?.close()
  }

  /** Aberto na mesma volta em que se leu a primeira fatia, vê o mesmo instante que ela. */
  #abrirLeitor(): Leitor {
    let leitor = this.#leitoresLivres.pop()
    if (!leitor) {
      const banco = abrirParaLer(this.#arquivo, 1_024)
      leitor = { banco, sql: comandosDe(banco) }
    }
    leitor.banco.exec('BEGIN; SELECT count(*) FROM ambientes')
    this.#leitores.add(leitor)
    return leitor
  }

  #largarLeitor(leitor: Leitor): void {
    if (!this.#leitores.delete(leitor)) return
    // Fechar não basta: a conexão, e o instante que ela prende no diário, duram até os comandos dela serem recolhidos.
    if (leitor.banco.isTransaction) leitor.banco.exec('ROLLBACK')
    if (this.#leitoresLivres.length < LEITORES_DE_RESERVA) this.#leitoresLivres.push(leitor)
    else leitor.banco.close()
  }

  /** Uma fatia por volta do processo, sejam quantas forem as leituras grandes. */
  #vezDaFatia(): Promise<void> {
    this.#ultimaFatia = this.#ultimaFatia.then(() => proximaVolta())
    return this.#ultimaFatia
  }

  #compensaADiferenca(consulta: ConsultaCrua, desde: number): Promise<boolean> {
    const { ambiente, colecao } = lugarDaColecao(consulta.colecao)
    const contar = (linhas: string, ...valores: (string | number)[]): number =>
      this.#sql(`SELECT count(*) AS n FROM (SELECT 1 FROM ${linhas} LIMIT ?)`).get(ambiente, colecao, ...valores).n
    return compensaADiferenca(this.#planejar(consulta), {
      mudados: teto => contar(`documentos ${DESDE}`, desde, teto) + contar(`apagados ${DESDE}`, desde, teto),
      bytesDosMudados: () =>
        this.#sql(
          `SELECT total(octet_length(texto)) AS n FROM documentos INDEXED BY documentos_por_versao ${DESDE}`,
        ).get(ambiente, colecao, desde).n,
      naFaixa: (indice, { de, ate }, teto) =>
        indice === null
          ? contar('documentos WHERE ambiente = ? AND colecao = ?', teto)
          : contar(
              'entradas WHERE ambiente = ? AND colecao = ? AND indice = ? AND chave >= ? AND chave < ?',
              indice,
              de,
              ate,
              teto,
            ),
    })
  }

  #transacao<T>(trabalho: () => T): T {
    this.#banco.exec('BEGIN IMMEDIATE')
    try {
      const resultado = trabalho()
      this.#banco.exec('COMMIT')
      return resultado
    } catch (erro) {
      // Com o disco cheio o próprio SQLite já desfez tudo.
      if (this.#banco.isTransaction) this.#banco.exec('ROLLBACK')
      throw erro
    }
  }

  #ambiente(ambiente: string, sql = this.#sql): { seq: number; historia_desde: number } {
    return (
      sql('SELECT seq, historia_desde FROM ambientes WHERE ambiente = ?').get(ambiente) ?? {
        seq: 0,
        historia_desde: 0,
      }
    )
  }
  #seq = (ambiente: string): number => this.#ambiente(ambiente).seq

  #planejar(consulta: ConsultaCrua) {
    return planejar(consulta, indicesDaColecao(this.#indices, lugarDaColecao(consulta.colecao)))
  }

  #responder(consulta: ConsultaCrua, abertos?: Abertos) {
    const lugar = lugarDaColecao(consulta.colecao)
    const busca = new Busca(consulta, this.#planejar(consulta), BYTES_DA_FATIA)
    const ler = (trecho: Trecho) => {
      const linhas = this.#lerTrecho(this.#escrita, lugar, trecho)
      abertos?.consultar(bytesDe(linhas))
      return linhas
    }
    while (busca.trecho) {
      const { trecho } = busca
      busca.receber('ids' in trecho ? trecho.ids.flatMap(id => ler({ ids: [id] })) : ler(trecho))
    }
    return busca.tirar()
  }

  #lerTrecho(sql: Comandos, { ambiente, colecao }: { ambiente: string; colecao: string }, trecho: Trecho): Linha[] {
    if ('ids' in trecho)
      return trecho.ids.flatMap(id => sql(`${LER_COLECAO} AND id = ?`).get(ambiente, colecao, id) ?? [])
    const { indice, inversa, apos, faixa, quantos } = trecho
    if (indice === null)
      return inversa
        ? sql(`${LER_COLECAO} AND id < ? ORDER BY id DESC LIMIT ?`).all(ambiente, colecao, apos.chave, quantos)
        : sql(`${LER_COLECAO} AND id > ? ORDER BY id LIMIT ?`).all(ambiente, colecao, apos.chave, quantos)
    return inversa
      ? sql(`${LER_INDICE} AND (e.chave, e.id) < (?, ?) AND e.chave >= ? ORDER BY e.chave DESC, e.id DESC LIMIT ?`).all(
          ambiente,
          colecao,
          indice,
          apos.chave,
          apos.id,
          faixa.de,
          quantos,
        )
      : sql(`${LER_INDICE} AND (e.chave, e.id) > (?, ?) AND e.chave < ? ORDER BY e.chave, e.id LIMIT ?`).all(
          ambiente,
          colecao,
          indice,
          apos.chave,
          apos.id,
          faixa.ate,
          quantos,
        )
  }

  async #esvaziar(): Promise<void> {
    while (this.#fila.length) {
      const passos = this.#gravarLote(this.#fila.splice(0, MAXIMO_POR_LOTE))
      let fimDaFatia = performance.now() + FATIA_MS
      while (!passos.next().done) {
        // Sem outra conexão, quem lesse no intervalo veria metade.
        if (this.#leitura === this.#banco || performance.now() < fimDaFatia) continue
        await proximaVolta()
        fimDaFatia = performance.now() + FATIA_MS
      }
      if (this.#fila.length) await proximaVolta()
    }
    this.#esvaziando = null
  }

  /**
   * Tudo o que chegou na mesma volta do processo entra numa transação só; cada gravação vale ou cai sozinha. Pode parar em
   * cada passo, menos entre confirmar e dar a notícia.
   */
  *#gravarLote(lote: readonly Pedido[]): Generator<void, void> {
    const depois: (() => void)[] = []
    try {
      this.#banco.exec('BEGIN IMMEDIATE')
      for (const { gravacao, opcoes, aceitar, recusar } of lote) {
        this.#banco.exec('SAVEPOINT gravacao')
        try {
          const { commits, ...resultado } = yield* this.#aplicar(gravacao, opcoes)
          depois.push(() => {
            for (const commit of commits) this.#ouvintes.entregar(commit)
            aceitar(resultado)
          })
        } catch (erro) {
          if (!this.#banco.isTransaction) throw erro
          this.#banco.exec('ROLLBACK TO gravacao')
          depois.push(() => recusar(paraQuemGrava(erro)))
        }
        this.#banco.exec('RELEASE gravacao')
      }
      this.#banco.exec('COMMIT')
    } catch (erro) {
      // Com o disco cheio o próprio SQLite já desfez tudo.
      if (this.#banco.isOpen && this.#banco.isTransaction) this.#banco.exec('ROLLBACK')
      for (const pedido of lote) pedido.recusar(paraQuemGrava(erro))
      return
    }
    for (const concluir of depois) concluir()
  }

  *#aplicar(
    gravacao: Gravacao,
    opcoes: OpcoesDaGravacao,
  ): Generator<void, ResultadoDaGravacao & { commits: Commit[] }> {
    const { agora = Date.now(), limitada, semReenvio } = opcoes
    const lembranca = ambienteDaLembranca(gravacao)
    const antiga =
      !semReenvio &&
      this.#escrita('SELECT seqs FROM gravacoes WHERE ambiente = ? AND id = ?').get(lembranca, gravacao.id)
    if (antiga) return { seqs: JSON.parse(antiga.seqs), repetida: true, commits: [] }

    const abertos = limitada ? new Abertos() : undefined
    const seqAtual = (ambiente: string) => this.#ambiente(ambiente, this.#escrita).seq
    const atuais = new Map<string, Atual>()
    for (const caminho of caminhosDaGravacao(gravacao)) {
      const { ambiente, colecao, id } = lugarDoDocumento(caminho)
      const linha = this.#escrita(`${LER_COLECAO} AND id = ?`).get(ambiente, colecao, id)
      if (linha) abertos?.abrir(bytesDe([linha]))
      if (linha) atuais.set(caminho, { versao: linha.versao, dados: JSON.parse(linha.texto) })
      yield
    }
    const preparo = prepararAlteracoes(gravacao, opcoes, { atuais, agora, seqAtual, abertos })
    let passo = preparo.next()
    while (!passo.done) {
      yield
      const pergunta = passo.value
      passo = preparo.next(pergunta ? this.#responder(pergunta, pergunta.semLimite ? undefined : abertos) : [])
    }
    const alteracoes = passo.value

    const { seqs, commits } = numerar(alteracoes, seqAtual)
    const contar = 'INSERT INTO ambientes (ambiente, seq) VALUES (?, ?) ON CONFLICT DO UPDATE SET seq = excluded.seq'
    for (const { ambiente, seq } of commits) this.#escrita(contar).run(ambiente, seq)
    for (const alteracao of alteracoes) {
      if (mudaAlgo(alteracao.mudanca)) this.#guardar(alteracao, seqs[alteracao.ambiente]!, agora)
      yield
    }
    if (!semReenvio)
      this.#escrita('INSERT INTO gravacoes VALUES (?, ?, ?, ?)').run(
        lembranca,
        gravacao.id,
        agora,
        JSON.stringify(seqs),
      )
    return { seqs, repetida: false, commits }
  }

  #guardar({ ambiente, colecao, id, texto, mudanca }: Alteracao, seq: number, agora: number): void {
    if (texto === null) {
      this.#escrita('DELETE FROM documentos WHERE ambiente = ? AND colecao = ? AND id = ?').run(ambiente, colecao, id)
      this.#escrita('INSERT INTO apagados VALUES (?, ?, ?, ?, ?)').run(ambiente, colecao, id, seq, agora)
    } else {
      this.#escrita(
        `INSERT INTO documentos VALUES (?, ?, ?, ?, ?)
         ON CONFLICT DO UPDATE SET versao = excluded.versao, texto = excluded.texto`,
      ).run(ambiente, colecao, id, seq, texto)
      if (!mudanca.antes) this.#escrita(ESQUECER_APAGADO).run(ambiente, colecao, id)
    }
    const { saem, entram } = entradasQueMudam(indicesDaColecao(this.#indices, { ambiente, colecao }), mudanca)
    for (const { indice, chave } of saem)
      this.#escrita(
        'DELETE FROM entradas WHERE ambiente = ? AND colecao = ? AND indice = ? AND chave = ? AND id = ?',
      ).run(ambiente, colecao, indice, chave, id)
    for (const { indice, chave } of entram)
      this.#escrita('INSERT INTO entradas VALUES (?, ?, ?, ?, ?)').run(ambiente, colecao, indice, chave, id)
  }

  /** Deixa no banco exatamente os índices declarados: tira os que saíram e preenche os que chegaram. */
  #arrumarIndices(declaradas: Set<string>): IndicesPorColecao {
    const gravados = (): IndiceGravado[] => this.#escrita('SELECT numero, definicao FROM indices').all()
    const velhos = gravados()
    for (const { numero, definicao } of velhos)
      if (!declaradas.has(definicao)) {
        this.#escrita('DELETE FROM entradas WHERE indice = ?').run(numero)
        this.#escrita('DELETE FROM indices WHERE numero = ?').run(numero)
      }
    const conhecidas = new Set(velhos.map(i => i.definicao))
    for (const definicao of declaradas)
      if (!conhecidas.has(definicao)) this.#escrita('INSERT INTO indices (definicao) VALUES (?)').run(definicao)

    const novos = indicesPorColecao(gravados().filter(i => !conhecidas.has(i.definicao)))
    if (novos.size) this.#preencher(novos)
    return indicesPorColecao(gravados())
  }

  #preencher(novos: IndicesPorColecao): void {
    const colecoes: { ambiente: string; colecao: string }[] = this.#escrita(
      'SELECT DISTINCT ambiente, colecao FROM documentos ORDER BY colecao',
    ).all()
    const dizer = dizerCadaBuscaNova()
    for (const { ambiente, colecao } of colecoes) {
      const indices = indicesDaColecao(novos, { ambiente, colecao })
      if (!indices.length) continue
      dizer(colecao)
      for (const { id, texto } of this.#escrita(LER_COLECAO).iterate(ambiente, colecao)) {
        const { entram } = entradasQueMudam(indices, { id: textoOriginal(id), antes: null, depois: JSON.parse(texto) })
        for (const { indice, chave } of entram)
          this.#escrita('INSERT INTO entradas VALUES (?, ?, ?, ?, ?)').run(ambiente, colecao, indice, chave, id)
      }
    }
  }

  async #podar(): Promise<void> {
    const { gravacoes, apagados } = prazosDaPoda()
    const podas = [
      () => this.#esquecerApagados(apagados),
      () => this.#escrita(ESQUECER_GRAVACOES).run(gravacoes, PODAR_POR_VEZ).changes,
      // A última das antigas fica: é a de quem se ligou até à seguinte.
      () =>
        this.#escrita('DELETE FROM partidas WHERE numero < (SELECT max(numero) FROM partidas WHERE em < ?)').run(
          apagados,
        ).changes,
    ]
    for (const podar of podas)
      await podarAosPoucos(async () => {
        // Entre duas gravações, que são da mesma conexão; se houver sempre outra à espera, também.
        while (this.#banco.isOpen && this.#banco.isTransaction) await proximaVolta()
        return this.#banco.isOpen ? podar() : 0
      })
  }

  /** Quem conhece menos do que os apagados já esquecidos tem de ler a coleção de novo. */
  #esquecerApagados(antesDe: number): number {
    return this.#transacao(() => {
      const velhos: { ambiente: string; colecao: string; id: string; versao: number }[] = this.#escrita(
        'SELECT ambiente, colecao, id, versao FROM apagados WHERE em < ? ORDER BY em LIMIT ?',
      ).all(antesDe, PODAR_POR_VEZ)
      for (const { ambiente, colecao, id, versao } of velhos) {
        this.#escrita('UPDATE ambientes SET historia_desde = max(historia_desde, ?) WHERE ambiente = ?').run(
          versao,
          ambiente,
        )
        this.#escrita(ESQUECER_APAGADO).run(ambiente, colecao, id)
      }
      return velhos.length
    })
  }
}

/** Um arquivo só, ou nada em disco com ":memory:". */
export const abrirSqlite = (opcoes: { arquivo: string; indices?: IndicesDeclarados }): Armazem =>
  new ArmazemSqlite(opcoes.arquivo, opcoes.indices ?? {})
