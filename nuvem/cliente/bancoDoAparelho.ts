import { type DBSchema, type IDBPDatabase, type IDBPTransaction, type StoreNames, type StoreValue, wrap } from 'idb'

/** Os que `idb` reconhece, e só se forem os desta página. */
const TIPOS = ['IDBRequest', 'IDBDatabase', 'IDBTransaction', 'IDBObjectStore', 'IDBIndex', 'IDBCursor'] as const

/**
 * Há celulares que acabam com o processo do disco enquanto a página está escondida, e depois lho recusam até ela recarregar.
 * Outro documento tem uma ligação só sua, e uma moldura vazia é um: a página passa a abrir os bancos por ela.
 */
let moldura: HTMLIFrameElement | undefined
/** A que deixou de servir ainda tem pedidos por responder: tirada logo, ficavam para sempre sem resposta. */
let anterior: HTMLIFrameElement | undefined
let religando: Promise<boolean> | undefined

const bancosPor = (qual = moldura): IDBFactory => qual?.contentWindow?.indexedDB ?? indexedDB

function porMoldura(): HTMLIFrameElement {
  const nova = document.createElement('iframe')
  nova.style.display = 'none'
  // Fora do corpo da página, que há quem esvazie: tirada, levaria consigo o que se está a gravar por ela.
  document.documentElement.append(nova)
  const deLa = nova.contentWindow as Window & typeof globalThis
  for (const tipo of TIPOS) {
    const { prototype } = deLa[tipo]
    for (const membro of Reflect.ownKeys(prototype)) Reflect.deleteProperty(prototype, membro)
    Object.setPrototypeOf(prototype, globalThis[tipo].prototype)
  }
  return nova
}

/** Sem ligação ao disco, só um pedido de escrita é recusado: a lista dos bancos vem vazia, como se não houvesse nenhum. */
async function temDisco(bancos: IDBFactory): Promise<boolean> {
  try {
    await wrap(bancos.deleteDatabase('nenhum'))
    return true
  } catch {
    return false
  }
}

async function procurarDisco(): Promise<boolean> {
  if (await temDisco(bancosPor())) return true
  if (!globalThis.document) return false
  const nova = porMoldura()
  if (!(await temDisco(bancosPor(nova)))) {
    nova.remove()
    return false
  }
  anterior?.remove()
  anterior = moldura
  moldura = nova
  return true
}

/** Falso se o aparelho não deixa mesmo guardar nada. */
function religar(): Promise<boolean> {
  religando ??= procurarDisco().finally(() => {
    religando = undefined
  })
  return religando
}

async function pedir<T>(fazer: (bancos: IDBFactory) => Promise<T>): Promise<T> {
  try {
    return await fazer(bancosPor())
  } catch (erro) {
    if ((erro as Error).name !== 'UnknownError' || !(await religar())) throw erro
    return fazer(bancosPor())
  }
}

/** Os nomes de todos os bancos deste aparelho; nenhum, onde o navegador não os diz. */
export async function bancosDoAparelho(): Promise<string[]> {
  const listar = async () => ((await bancosPor().databases?.()) ?? []).flatMap(({ name }) => name ?? [])
  if (!globalThis.indexedDB) return []
  const nomes = await listar()
  return nomes.length || !(await religar()) ? nomes : listar()
}

/** A conexão fechou-se ou caiu a meio; a de um aparelho cheio continua boa. */
const SEM_CONEXAO = new Set(['InvalidStateError', 'UnknownError', 'AbortError'])

const porAcabar = new Set<IDBTransaction>()

/**
 * Há navegadores que congelam a página que se deixa. O que ela lia ficava por acabar, porque já não ouve as respostas, e prendia
 * para sempre o que a seguinte quisesse gravar. Se a ela se voltar, `usar` lê de novo.
 */
globalThis.addEventListener?.('pagehide', () => {
  for (const transacao of porAcabar)
    try {
      transacao.abort()
    } catch {
      // Já se mandou gravar, e acaba sem a página.
    }
})

function seguirTransacoes(db: IDBDatabase): void {
  db.transaction = (...pedida) => {
    const transacao: IDBTransaction = Object.getPrototypeOf(db).transaction.apply(db, pedida)
    porAcabar.add(transacao)
    // Quem a pediu ouve o erro no seu pedido.
    const acabou = wrap(transacao).done.catch(() => {})
    void acabou.then(() => porAcabar.delete(transacao))
    return transacao
  }
}

type Pedidos = readonly Promise<unknown>[]

/** Um banco deste aparelho. A conexão pode acabar antes da página: quem o usa recebe sempre uma que serve. */
export class BancoDoAparelho<E extends DBSchema> {
  private conexao: Promise<IDBPDatabase<E>> | undefined
  private fechado = false

  /** Sem `criar`, abre o que lá estiver. */
  constructor(
    private readonly nome: string,
    private readonly criar?: (novo: IDBPDatabase<E>) => void,
  ) {}

  /** Rejeita onde o navegador não deixa guardar. */
  abrir(): Promise<IDBPDatabase<E>> {
    if (this.fechado) return Promise.reject(new DOMException('O banco já se fechou.', 'InvalidStateError'))
    if (this.conexao) return this.conexao
    const nova = pedir(bancos => this.conectar(bancos))
    this.conexao = nova
    nova.catch(() => this.largar(nova))
    return nova
  }

  /** Para ler. `fazer` corre de novo, do princípio, se a conexão acabou. */
  async usar<T>(fazer: (db: IDBPDatabase<E>) => Promise<T>): Promise<T> {
    const conexao = this.abrir()
    const db = await conexao
    try {
      return await fazer(db)
    } catch (erro) {
      if (this.fechado || !SEM_CONEXAO.has((erro as Error).name)) throw erro
      this.largar(conexao)
      db.close()
      return fazer(await this.abrir())
    }
  }

  /**
   * `pedir` pode antes ler o que lá está, e devolve o que pediu, sem esperar: daí em diante a gravação acaba sozinha, ainda que
   * a página feche ou se congele.
   */
  gravar<N extends StoreNames<E>>(
    gavetas: N[],
    pedir: (transacao: IDBPTransaction<E, N[], 'readwrite'>) => Pedidos | Promise<Pedidos>,
    durability: IDBTransactionDurability = 'default',
  ): Promise<void> {
    return this.usar(async db => {
      const transacao = db.transaction(gavetas, 'readwrite', { durability })
      const pedidos = await pedir(transacao)
      transacao.commit()
      await Promise.all([...pedidos, transacao.done])
    })
  }

  /**
   * O que só existe neste aparelho: responde depois de estar mesmo no disco, e não só a caminho dele, onde o navegador o deixa
   * por meio minuto. Do que o servidor também tem, basta `relaxed`.
   */
  guardar<N extends StoreNames<E>>(
    gaveta: N,
    valores: readonly StoreValue<E, N>[],
    durability: IDBTransactionDurability = 'strict',
  ): Promise<void> {
    return this.gravar([gaveta], tx => valores.map(valor => tx.objectStore(gaveta).put(valor)), durability)
  }

  /** Depois do que já se pediu. */
  async fechar(): Promise<void> {
    this.fechado = true
    const db = await this.conexao?.catch(() => undefined)
    db?.close()
  }

  async apagar(): Promise<void> {
    await this.fechar()
    await pedir(async bancos => void (await wrap(bancos.deleteDatabase(this.nome))))
  }

  private async conectar(bancos: IDBFactory): Promise<IDBPDatabase<E>> {
    const { criar } = this
    const pedido = bancos.open(this.nome, criar && 1)
    const aberto = wrap(pedido) as Promise<unknown> as Promise<IDBPDatabase<E>>
    if (criar) pedido.onupgradeneeded = () => criar(wrap(pedido.result) as unknown as IDBPDatabase<E>)
    const db = await aberto
    seguirTransacoes(pedido.result)
    // Outra aba saiu da conta e apaga o banco: esta solta o arquivo em vez de a prender.
    db.addEventListener('versionchange', () => db.close())
    return db
  }

  private largar(conexao: Promise<IDBPDatabase<E>>): void {
    if (this.conexao === conexao) this.conexao = undefined
  }
}
