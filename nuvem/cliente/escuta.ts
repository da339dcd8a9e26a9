import { lugarDaColecao } from '../comum/caminhos'
import { type ConsultaCrua, chaveDaConsulta, type DocumentoCru } from '../comum/consulta'
import type { DadosCrus } from '../comum/valores'
import type { Copia } from './disco'
import type { Camada } from './fila'
import type { Banco } from './referencias'
import {
  type Conhecido,
  cabe,
  camadasPorDocumento,
  comEscritas,
  DocumentoNaTela,
  ordenarJuntos,
  VERSAO_DAQUI,
  type Vista,
} from './vista'

export interface Assinante {
  aoVer: (vista: Vista) => (() => void) | undefined
  aoFalhar: (erro: Error) => void
}

interface Recebendo {
  inteira: boolean
  docs: Map<string, DocumentoCru | null>
}

/** As falhas passageiras seguidas que já não são um soluço do servidor. */
export const FALHAS_SEGUIDAS = 4

/**
 * Uma consulta viva, dividida por todas as telas que a fazem: o que o servidor disse, até que sequência, e a resposta
 * com as escritas deste aparelho por cima.
 */
export class Escuta {
  readonly chave: string
  readonly colecao: string
  readonly ambiente: string
  readonly assinantes = new Set<Assinante>()
  /** O número da escuta na conexão atual; 0 quando ainda não foi pedida. */
  n = 0
  /** A sequência até onde `doServidor` vale; 0 quando a resposta não é inteira (ou não há). */
  seq = 0
  acesso = ''
  emDia = false
  conhecida = false
  /** O aparelho já disse o que guardava desta consulta. */
  procurada = false
  /** O servidor já respondeu uma vez, ainda que "nada aqui". */
  private respondida = false
  suja = true
  falhas = 0
  /** O que mudou desde a última vez que a cópia foi para o disco. */
  mudou = new Set<string>()
  guardadaAte = 0
  soltaDesde = 0
  private doServidor = new Map<string, DocumentoNaTela>()
  private ordenados: DocumentoNaTela[] = []
  private comEscritas = new Map<string, { base: DadosCrus | null; passos: string; doc: DocumentoNaTela | null }>()
  private recebendo: Recebendo | null = null
  private vista: Vista | null = null
  private temPendencias = false

  constructor(
    private readonly banco: Banco,
    readonly consulta: ConsultaCrua,
    private readonly congelar: boolean,
  ) {
    this.chave = chaveDaConsulta(consulta)
    this.colecao = consulta.colecao
    this.ambiente = lugarDaColecao(consulta.colecao).ambiente
  }

  /** Com ela, as telas continuam como estão enquanto o servidor falha; sem ela, só se pode dizer que falhou. */
  get temResposta(): boolean {
    return this.respondida || this.ordenados.length > 0
  }

  /** O servidor falha há algum tempo: o que se mostra é o último que ele disse. */
  get atrasada(): boolean {
    return this.falhas >= FALHAS_SEGUIDAS
  }

  documentos(): DocumentoCru[] {
    return this.ordenados.map(({ id, versao, dados }) => ({ id, versao, dados }))
  }

  conhece(id: string): Conhecido | undefined {
    const doc = this.doServidor.get(id)
    return doc && { dados: doc.dados, versao: doc.versao, seq: this.seq }
  }

  /** O que o aparelho guardava, ou o que outra resposta já permite saber (`seq` 0). */
  usarCopia({ seq, acesso, docs }: Copia): void {
    if (this.conhecida) return
    this.acesso = acesso
    this.trocarTudo(docs)
    this.mudou.clear()
    this.seq = seq
    this.guardadaAte = seq
    this.conhecida = true
    this.suja = true
  }

  /** A conexão caiu: o que chegou pela metade não conta. */
  soltar(): void {
    this.n = 0
    this.emDia = false
    this.recebendo = null
    this.suja = true
  }

  /** O acesso mudou: a diferença desde a última resposta não basta mais. */
  esquecer(): void {
    this.seq = 0
  }

  receberParte(inteira: boolean, docs: DocumentoCru[], sairam: string[]): void {
    this.recebendo ??= { inteira, docs: new Map() }
    for (const doc of docs) this.recebendo.docs.set(doc.id, doc)
    for (const id of sairam) this.recebendo.docs.set(id, null)
  }

  terminarRetrato(seq: number, acesso: string): void {
    const { inteira, docs } = this.recebendo!
    this.recebendo = null
    this.acesso = acesso
    if (inteira) {
      const novos = [...docs.values()].filter(doc => doc !== null)
      for (const id of this.doServidor.keys()) if (!docs.has(id)) this.mudou.add(id)
      this.trocarTudo(novos)
    } else this.aplicar(docs)
    this.seq = seq
    this.emDia = true
    this.conhecida = true
    this.respondida = true
    this.falhas = 0
    this.suja = true
  }

  mudar(docs: DocumentoCru[], sairam: string[]): void {
    if (this.recebendo) this.receberParte(false, docs, sairam)
    else this.aplicar(new Map([...sairam.map(id => [id, null] as const), ...docs.map(doc => [doc.id, doc] as const)]))
  }

  avancar(seq: number): void {
    if (!this.emDia || seq <= this.seq) return
    this.seq = seq
    if (this.comEscritas.size) this.suja = true
  }

  private novoNaTela(doc: DocumentoCru, pendente = false): DocumentoNaTela {
    if (this.congelar) congelar(doc.dados)
    return new DocumentoNaTela(this.banco, this.colecao, doc, pendente, this.acesso)
  }

  /** Documentos que não mudaram continuam o mesmo objeto: as telas não os redesenham. */
  private trocarTudo(docs: DocumentoCru[]): void {
    const antes = this.doServidor
    this.doServidor = new Map()
    for (const doc of docs) {
      const anterior = antes.get(doc.id)
      // A mesma versão pode vir com outros campos, quando o que esta pessoa pode ver mudou.
      if (anterior?.versao === doc.versao && mesmosDados(anterior.dados, doc.dados)) {
        anterior.acesso = this.acesso
        this.doServidor.set(doc.id, anterior)
      } else {
        this.doServidor.set(doc.id, this.novoNaTela(doc))
        this.mudou.add(doc.id)
      }
    }
    this.ordenados = ordenarJuntos([], [...this.doServidor.values()], this.consulta)
  }

  private aplicar(mudancas: Map<string, DocumentoCru | null>): void {
    if (!mudancas.size) return
    const novos: DocumentoNaTela[] = []
    for (const [id, doc] of mudancas) {
      this.mudou.add(id)
      if (!doc) this.doServidor.delete(id)
      else {
        const novo = this.novoNaTela(doc)
        this.doServidor.set(id, novo)
        novos.push(novo)
      }
    }
    const ficaram = this.ordenados.filter(doc => !mudancas.has(doc.id))
    this.ordenados = ordenarJuntos(ficaram, novos, this.consulta)
    this.suja = true
  }

  /** A resposta de agora. `conhecidoFora`: o documento como outra consulta o conhece, para escritas que o trazem para cá. */
  ver(camadas: Camada[], conhecidoFora: (id: string) => Conhecido | undefined): Vista {
    if (this.vista && !this.suja) return this.vista
    this.suja = false
    let docs: DocumentoNaTela[] = this.ordenados
    if (camadas.length) docs = this.sobrepor(camadas, conhecidoFora)
    else {
      this.comEscritas.clear()
      this.temPendencias = false
    }
    const { limite } = this.consulta
    if (limite && docs.length > limite) docs = docs.slice(0, limite)
    const { vista } = this
    const igual = vista && vista.docs.length === docs.length && docs.every((doc, i) => doc === vista.docs[i])
    const { temPendencias, atrasada } = this
    this.vista = { docs: igual ? vista.docs : docs, temPendencias, daCopia: !this.emDia, atrasada }
    return this.vista
  }

  private sobrepor(camadas: Camada[], conhecidoFora: (id: string) => Conhecido | undefined): DocumentoNaTela[] {
    const porDocumento = camadasPorDocumento(camadas)
    const antes = this.comEscritas
    this.comEscritas = new Map()
    this.temPendencias = false
    const novos: DocumentoNaTela[] = []
    for (const [id, todos] of porDocumento) {
      const daqui = this.doServidor.get(id)
      const base = daqui ?? conhecidoFora(id)
      const jaVistos = daqui ? this.seq : ((base as Conhecido | undefined)?.seq ?? 0)
      const passos = todos.filter(({ entrouEm }) => entrouEm > jaVistos)
      const marca = passos.map(p => p.escrita.id + (p.escrita.seqs ? '+' : '')).join()
      const feito = antes.get(id)
      let doc: DocumentoNaTela | null
      if (feito && feito.base === (base?.dados ?? null) && feito.passos === marca) doc = feito.doc
      else if (daqui && !passos.length) doc = daqui
      else {
        const dados = comEscritas(base?.dados ?? null, passos)
        const pendente = passos.some(p => !p.escrita.seqs)
        doc =
          dados && cabe(this.consulta, id, dados)
            ? this.novoNaTela({ id, versao: VERSAO_DAQUI, dados }, pendente)
            : null
      }
      this.comEscritas.set(id, { base: base?.dados ?? null, passos: marca, doc })
      if (doc) novos.push(doc)
      // Um documento que a escrita tira da resposta também está pendente.
      if ((doc || daqui) && passos.some(p => !p.escrita.seqs)) this.temPendencias = true
    }
    return ordenarJuntos(
      this.ordenados.filter(doc => !porDocumento.has(doc.id)),
      novos,
      this.consulta,
    )
  }
}

function mesmosDados(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  const campos = Object.keys(a)
  return (
    campos.length === Object.keys(b).length &&
    campos.every(c => mesmosDados((a as Record<string, unknown>)[c], (b as Record<string, unknown>)[c]))
  )
}

function congelar<T>(v: T): T {
  if (typeof v === 'object' && v !== null && !Object.isFrozen(v)) {
    Object.freeze(v)
    for (const dentro of Object.values(v)) congelar(dentro)
  }
  return v
}
