import type { DBSchema } from 'idb'
import { caminhoDaColecao, lugarDaColecao } from '../comum/caminhos'
import { type ConsultaCrua, chaveDaConsulta, type DocumentoCru } from '../comum/consulta'
import { type DadosCrus, decodificar } from '../comum/valores'
import { BancoDoAparelho } from './bancoDoAparelho'
import type { Esperando } from './fila'
import { juntarListas, type ListasPorAbrir, separarListas } from './listasPorAbrir'
import { horaVaga, proximaTarefa } from './tarefas'

interface CopiaGuardada {
  chave: string
  /** Só nas consultas de lista: é por aqui que se procura um documento solto sem sinal. */
  lista?: string
  seq: number
  acesso: string
  blocos: number
  usadaEm: number
}

interface Bloco {
  docs: string
  listas: ListasPorAbrir | null
}

interface Esquema extends DBSchema {
  copias: { key: string; value: CopiaGuardada; indexes: { lista: string; usadaEm: number } }
  /** Os documentos de uma cópia, em texto, algumas centenas por registro: abrir uma lista são poucas leituras. */
  blocos: { key: [chave: string, bloco: number]; value: Bloco | string }
  fila: { key: string; value: Esperando }
  sobre: { key: 'historia'; value: string }
}

export interface Copia {
  seq: number
  /** O que a pessoa podia ver quando a recebeu. */
  acesso: string
  docs: DocumentoCru[]
}

export interface CopiaParaGuardar extends Copia {
  consulta: ConsultaCrua
  /** O que mudou desde a cópia de seq `desde`; sem isto, grava tudo. */
  mudou?: { desde: number; ids: ReadonlySet<string> } | undefined
}

/** O que uma tela calculou do que leu, em partes. */
export interface ContaGuardada {
  /** De que foi feita: só quem a fez sabe dizer se ainda vale. */
  feitaDe: string
  partes: { id: string; dados: DadosCrus }[]
}

export interface LugarDaConta {
  ambiente: string
  nome: string
}

/** Nenhuma coleção se chama assim: uma conta fica entre as cópias, e vai embora como elas. */
const colecaoDasContas = (ambiente: string): string => caminhoDaColecao(ambiente, '$contas')
const consultaDaConta = ({ ambiente, nome }: LugarDaConta): ConsultaCrua => ({
  colecao: colecaoDasContas(ambiente),
  filtros: [['nome', '==', nome]],
  ordem: [],
})

const DOCUMENTOS_POR_BLOCO = 200
const DIAS_GUARDADA = 45
const DIA_MS = 86_400_000

/** O bloco depende só do id: um documento mudado regrava o bloco dele e nenhum outro. */
function blocoDoId(id: string, blocos: number): number {
  let soma = 0
  for (let i = 0; i < id.length; i++) soma = (soma * 31 + id.charCodeAt(i)) | 0
  return Math.abs(soma) % blocos
}

function separarEmBlocos(
  docs: DocumentoCru[],
  blocos: number,
  quais?: ReadonlySet<number>,
): Map<number, DocumentoCru[]> {
  const separados = new Map<number, DocumentoCru[]>()
  for (let i = 0; i < blocos; i++) if (!quais || quais.has(i)) separados.set(i, [])
  for (const doc of docs) separados.get(blocoDoId(doc.id, blocos))?.push(doc)
  return separados
}

const FORA_DO_LATIN1 = /[\u0100-\uffff]/
/** Também os que o descodificador trocaria por outros. */
const POR_EXTENSO = /[\u0080-\u009f\u0100-\uffff]/g

/**
 * Com um só travessão, o navegador guarda o texto inteiro com dois bytes por letra, e demora quatro vezes mais a devolvê-lo.
 * Não basta trocar o travessão: o texto tem de nascer com um.
 */
function comUmBytePorLetra(texto: string): string {
  if (!FORA_DO_LATIN1.test(texto)) return texto
  const escapado = texto.replace(POR_EXTENSO, letra => `\\u${letra.charCodeAt(0).toString(16).padStart(4, '0')}`)
  const bytes = new Uint8Array(escapado.length)
  for (let i = 0; i < bytes.length; i++) bytes[i] = escapado.charCodeAt(i)
  return new TextDecoder('latin1').decode(bytes)
}

function escreverBloco(docs: readonly DocumentoCru[]): Bloco {
  const [curtos, listas] = separarListas(docs)
  return { docs: comUmBytePorLetra(JSON.stringify(curtos)), listas }
}

/** Só o texto: assim se guardava antes, e assim pode estar ainda. */
function lerBloco(bloco: Bloco | string): DocumentoCru[] {
  const { docs: texto, listas } = typeof bloco === 'string' ? { docs: bloco, listas: null } : bloco
  const docs = decodificar<DocumentoCru[]>(JSON.parse(texto))
  if (listas) juntarListas(docs, listas)
  return docs
}

const ambienteDaChave = (chave: string) => lugarDaColecao(JSON.parse(chave)[0]).ambiente
const todosOsBlocos = (chave: string) => IDBKeyRange.bound([chave, 0], [chave, Number.POSITIVE_INFINITY])

/**
 * A cópia deste aparelho para uma conta. Cada consulta guarda a sua resposta em separado: abrir uma tela custa o que
 * os registros dela custam, por mais que o aparelho guarde de outras.
 */
export class Disco {
  private constructor(private readonly banco: BancoDoAparelho<Esquema>) {}

  /** Nulo onde o navegador não deixa guardar (janela privada): a página trabalha só com a memória. */
  static async abrir(nome: string): Promise<Disco | null> {
    const banco = new BancoDoAparelho<Esquema>(nome, novo => {
      const copias = novo.createObjectStore('copias', { keyPath: 'chave' })
      copias.createIndex('lista', 'lista')
      copias.createIndex('usadaEm', 'usadaEm')
      novo.createObjectStore('blocos')
      novo.createObjectStore('fila', { keyPath: 'id' })
      novo.createObjectStore('sobre')
    })
    try {
      await banco.abrir()
      return new Disco(banco)
    } catch {
      return null
    }
  }

  async lerCopia(chave: string): Promise<Copia | null> {
    const [copia, guardados] = await this.banco.usar(db => {
      const tx = db.transaction(['copias', 'blocos'])
      return Promise.all([tx.objectStore('copias').get(chave), tx.objectStore('blocos').getAll(todosOsBlocos(chave))])
    })
    // Com um bloco a menos, o servidor só mandaria o que mudou, e os registros dele faltariam para sempre.
    if (copia?.blocos !== guardados.length) return null
    const docs: DocumentoCru[] = []
    for (const [i, bloco] of guardados.entries()) {
      if (i % 5 === 4) await proximaTarefa()
      for (const doc of lerBloco(bloco)) docs.push(doc)
      // São dezenas de MB de texto: enquanto alguém os segurasse, arrumar a memória demoraria mais, e mais vezes.
      guardados[i] = ''
    }
    return { seq: copia.seq, acesso: copia.acesso, docs }
  }

  async guardarCopia({ consulta, seq, acesso, docs, mudou }: CopiaParaGuardar): Promise<void> {
    await horaVaga()
    const chave = chaveDaConsulta(consulta)
    const antes = await this.banco.usar(db => db.get('copias', chave))
    if (antes && antes.seq > seq) return
    const parcial = antes && mudou && antes.seq >= mudou.desde && docs.length < antes.blocos * DOCUMENTOS_POR_BLOCO * 2
    const blocos = parcial ? antes.blocos : Math.max(1, Math.ceil(docs.length / DOCUMENTOS_POR_BLOCO))
    const quais = parcial ? new Set([...mudou.ids].map(id => blocoDoId(id, blocos))) : undefined
    const novos: [number, Bloco][] = []
    for (const [i, doBloco] of separarEmBlocos(docs, blocos, quais)) {
      if (novos.length) await horaVaga()
      novos.push([i, escreverBloco(doBloco)])
    }
    await this.banco.gravar(['copias', 'blocos'], async tx => {
      const copias = tx.objectStore('copias')
      const guardados = tx.objectStore('blocos')
      const agora = await copias.get(chave)
      // Outra aba guardou a mesma consulta neste meio-tempo: a dela serve, e a próxima mudança acerta o resto.
      if (agora?.seq !== antes?.seq || agora?.blocos !== antes?.blocos) return []
      const naLista = soUmDocumento(consulta) ? {} : { lista: consulta.colecao }
      return [
        copias.put({ chave, seq, acesso, blocos, usadaEm: Date.now(), ...naLista }),
        ...(parcial ? [] : [guardados.delete(todosOsBlocos(chave))]),
        ...novos.map(([i, bloco]) => guardados.put(bloco, [chave, i])),
      ]
    })
  }

  esquecerCopia(chave: string): Promise<void> {
    return this.banco.gravar(['copias', 'blocos'], tx => [
      tx.objectStore('copias').delete(chave),
      tx.objectStore('blocos').delete(todosOsBlocos(chave)),
    ])
  }

  async lerConta(lugar: LugarDaConta): Promise<ContaGuardada | null> {
    const copia = await this.lerCopia(chaveDaConsulta(consultaDaConta(lugar)))
    return copia && { feitaDe: copia.acesso, partes: copia.docs }
  }

  /** `seq`: até onde ia o que ela leu. A de outra aba que leu mais adiante fica. */
  guardarConta(lugar: LugarDaConta, seq: number, { feitaDe, partes }: ContaGuardada): Promise<void> {
    const docs = partes.map(parte => ({ ...parte, versao: 0 }))
    return this.guardarCopia({ consulta: consultaDaConta(lugar), seq, acesso: feitaDe, docs })
  }

  async esquecerContas(ambiente: string): Promise<void> {
    const daqui = colecaoDasContas(ambiente)
    for (const chave of await this.banco.usar(db => db.getAllKeysFromIndex('copias', 'lista', daqui)))
      await this.esquecerCopia(chave)
  }

  /** O documento como a cópia mais nova de alguma lista o conhece. */
  async procurarDocumento(colecao: string, id: string): Promise<Copia | null> {
    let achado: Copia | null = null
    const copias = await this.banco.usar(db => db.getAllFromIndex('copias', 'lista', colecao))
    for (const { chave, seq, acesso, blocos } of copias) {
      if (achado && achado.seq >= seq) continue
      const bloco = await this.banco.usar(db => db.get('blocos', [chave, blocoDoId(id, blocos)]))
      const doc = bloco && lerBloco(bloco).find(d => d.id === id)
      if (doc) achado = { seq, acesso, docs: [doc] }
    }
    return achado
  }

  lerFila(): Promise<Esperando[]> {
    return this.banco.usar(db => db.getAll('fila'))
  }

  async temPorEnviar(): Promise<boolean> {
    return (await this.lerFila()).some(({ seqs, recusa }) => !seqs && !recusa)
  }

  /** Com o aparelho cheio, as cópias dão lugar: o servidor ainda as tem, e o que espera só existe aqui. */
  async guardarNaFila(escritas: Esperando[]): Promise<void> {
    const jaEntraram = escritas.every(({ seqs }) => seqs)
    const guardar = () => this.banco.guardar('fila', escritas, jaEntraram ? 'relaxed' : 'strict')
    try {
      await guardar()
    } catch {
      await this.esquecerCopias()
      await guardar()
    }
  }

  tirarDaFila(ids: string[]): Promise<void> {
    return this.banco.gravar(['fila'], tx => ids.map(id => tx.objectStore('fila').delete(id)))
  }

  lerHistoria(): Promise<string | undefined> {
    return this.banco.usar(db => db.get('sobre', 'historia'))
  }

  /** Da história `de` ficam as cópias que ainda valem; se outra aba já pôs aqui uma terceira, nenhuma. */
  trocarHistoria(de: string | undefined, para: string, vale: Record<string, number>): Promise<void> {
    return this.banco.gravar(['sobre', 'copias', 'blocos'], async tx => {
      const sobre = tx.objectStore('sobre')
      const anterior = await sobre.get('historia')
      if (anterior === para) return []
      const copias = tx.objectStore('copias')
      const blocos = tx.objectStore('blocos')
      const velhas = (await copias.getAll()).filter(
        ({ chave, seq }) => anterior !== de || seq > (vale[ambienteDaChave(chave)] ?? 0),
      )
      return [
        ...velhas.flatMap(({ chave }) => [copias.delete(chave), blocos.delete(todosOsBlocos(chave))]),
        sobre.put(para, 'historia'),
      ]
    })
  }

  async limparAntigas(): Promise<void> {
    const ate = IDBKeyRange.upperBound(Date.now() - DIAS_GUARDADA * DIA_MS)
    const antigas = await this.banco.usar(db => db.getAllKeysFromIndex('copias', 'usadaEm', ate))
    for (const chave of antigas) await this.esquecerCopia(chave)
  }

  async esquecerAsOutras(fica: (chave: string) => boolean): Promise<void> {
    const todas = await this.banco.usar(db => db.getAllKeys('copias'))
    for (const chave of todas) if (!fica(chave)) await this.esquecerCopia(chave)
  }

  esquecerCopias(): Promise<void> {
    return this.banco.gravar(['copias', 'blocos'], tx => [
      tx.objectStore('copias').clear(),
      tx.objectStore('blocos').clear(),
    ])
  }

  fechar(): Promise<void> {
    return this.banco.fechar()
  }

  apagar(): Promise<void> {
    return this.banco.apagar()
  }
}

export const soUmDocumento = ({ filtros }: ConsultaCrua): boolean =>
  filtros.length === 1 && filtros[0]![0] === '$id' && filtros[0]![1] === '=='
