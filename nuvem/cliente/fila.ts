import { colecaoDoDocumento, idDoCaminho, novoId } from '../comum/caminhos'
import { type CodigoDeErro, doTransito, ErroDaNuvem, type ErroEmTransito } from '../comum/erros'
import { conferirGravacao, dadosDemais, type Escrita, type Gravacao } from '../comum/escrita'
import { ehJsonRazoavel } from '../comum/json'
import { LIMITE_DA_MENSAGEM } from '../comum/protocolo'
import { TAMANHO_MAXIMO_DO_DOCUMENTO } from '../comum/valores'
import { Abas, type Recado } from './abas'
import type { Disco } from './disco'

/** Uma gravação feita nesta conta e ainda não vista de volta do servidor; é assim que fica guardada no aparelho. */
export interface Esperando {
  id: string
  ordem: number
  criadaEm: number
  escritas: Escrita[]
  /** O id do registro que nasce com ela. */
  cria?: string
  /** Os registros de que ela fala e que ainda esperavam para nascer: só sai depois deles, e cai com eles. */
  dependeDe?: string[]
  /** O ambiente que a pessoa tinha escolhido, quando pode entrar em vários. */
  ambiente?: string
  /** Já entrou no servidor, com esta sequência em cada ambiente: ainda cobre as cópias mais velhas do que isso. */
  seqs?: Record<string, number>
  /** O servidor a recusou de vez; fica no aparelho até quem a fez dispensar o aviso, ou mandá-la de novo. */
  recusa?: { erro: ErroEmTransito; contada?: true }
}

export interface EscritaRecusada {
  id: string
  criadaEm: number
  escritas: Escrita[]
  erro: ErroDaNuvem
  /** Já se contou antes de esta página abrir. */
  deAntes?: boolean
}

export interface OpcoesDaGravacao {
  /** O id do registro que nasce: o que se gravar citando-o espera por ele, e é recusado se ele for. */
  cria?: string
  /** A gravação já está na fila deste aparelho. */
  aoGuardar?: () => void
}

export interface Camada {
  escrita: Esperando
  /** A sequência em que entrou no servidor; infinita enquanto não se sabe. */
  entrouEm: number
  daColecao: Escrita[]
}

interface NaFila {
  escrita: Esperando
  porColecao: Map<string, Escrita[]>
  caminhos: Set<string>
  falhas: number
  /** Desde quando outra aba a está enviando. */
  emOutraAba?: number
  /** A resposta já chegou e espera a vez, atrás das notícias que trazem a escrita feita. */
  respondidaCom?: Record<string, number>
}

interface EmVoo {
  item: NaFila
  envio: number
  enviadaEm: number
  respondida: boolean
}

interface Ligacao {
  enviar: (gravacao: Gravacao) => number | null
  /** As telas destas coleções precisam ser refeitas. */
  aoMudar: (colecoes: Iterable<string>) => void
  /** Resolve quando as escutas desta aba já viram o que outra gravou. */
  alcancar: (seqs: Record<string, number>) => Promise<void>
  aoGravar: (escritas: readonly Escrita[]) => void
  aoRecusarGuardada: (recusa: EscritaRecusada) => void
  /** Mudou o que espera neste aparelho. */
  aoMudarEspera: () => void
}

/** O que viaja em volta dos dados. */
const FOLGA = 2_048
const MAXIMO_EM_VOO = 50
const CONFIRMADAS_GUARDADAS = 100
const DUVIDA_MS = 3_000
const AJUDA_MS = 1_500
/** Depois disto, quem gravou pode já ter saído da tela que esperava a resposta. */
const RECUSA_TARDIA_MS = 2_000
const TENTATIVAS_DE_ERRO_INTERNO = 5
const PASSAGEIROS = new Set<CodigoDeErro>([
  'unavailable',
  'resource-exhausted',
  'deadline-exceeded',
  'unauthenticated',
  'aborted',
  'internal',
])

const SEM_O_REGISTRO: ErroEmTransito = {
  code: 'failed-precondition',
  message: 'O cadastro a que este registro pertence foi recusado.',
}

/** O id de cada documento escrito e os textos dos seus campos, que podem ser ids de outros. */
const idsCitados = (escritas: Escrita[]): string[] =>
  escritas
    .flatMap(e => [idDoCaminho(e.caminho), ...('dados' in e ? Object.values(e.dados) : [])])
    .filter(valor => typeof valor === 'string')

function naFila(escrita: Esperando): NaFila {
  const porColecao = new Map<string, Escrita[]>()
  for (const e of escrita.escritas) {
    const colecao = colecaoDoDocumento(e.caminho)
    const daColecao = porColecao.get(colecao)
    if (daColecao) daColecao.push(e)
    else porColecao.set(colecao, [e])
  }
  return { escrita, porColecao, caminhos: new Set(escrita.escritas.map(e => e.caminho)), falhas: 0 }
}

function porEmOrdem(lista: NaFila[], item: NaFila): void {
  const ultima = lista.at(-1)?.escrita.ordem ?? 0
  lista.push(item)
  if (ultima > item.escrita.ordem) lista.sort((a, b) => a.escrita.ordem - b.escrita.ordem)
}

const paraContar = ({ id, criadaEm, escritas, recusa }: Esperando): EscritaRecusada => ({
  id,
  criadaEm,
  escritas,
  erro: doTransito(recusa!.erro),
  deAntes: !!recusa!.contada,
})

const texto = new TextEncoder()

/** Grande demais, derrubaria a conexão a cada tentativa, e a fila ficaria parada atrás dela. */
export function conferirTamanho(escritas: Escrita[]): void {
  const textos = escritas.map(escrita => JSON.stringify(escrita))
  const tamanhos = textos.map(escrita => texto.encode(escrita).length)
  if (tamanhos.some(bytes => bytes > TAMANHO_MAXIMO_DO_DOCUMENTO + FOLGA))
    throw new ErroDaNuvem('invalid-argument', 'O documento passa do tamanho que o banco guarda.')
  const total = tamanhos.reduce((soma, bytes) => soma + bytes + 1, 0)
  if (total > LIMITE_DA_MENSAGEM - FOLGA || !ehJsonRazoavel(`{"gravacao":{"escritas":[${textos.join()}]}}`))
    throw dadosDemais()
}

const cruza = (a: ReadonlySet<string>, b: ReadonlySet<string>): boolean => {
  const [menor, maior] = a.size < b.size ? [a, b] : [b, a]
  for (const x of menor) if (maior.has(x)) return true
  return false
}

/** As escritas que esperam o servidor: ficam por cima do que ele diz, saem em ordem e entram uma vez só. */
export class Fila {
  private itens: NaFila[] = []
  private readonly porColecao = new Map<string, NaFila[]>()
  private readonly promessas = new Map<string, { cumprir: () => void; recusar: (erro: ErroDaNuvem) => void }>()
  private readonly emVoo = new Map<number, EmVoo>()
  private readonly caminhosEmVoo = new Set<string>()
  private readonly porGuardar = new Set<NaFila>()
  private idasAoDisco = 0
  /** Os ids dos registros que esperam para nascer, e os dos que o servidor recusou. */
  private readonly porNascer = new Set<string>()
  private readonly naoNasceram = new Set<string>()
  private readonly assumidas = new Set<string>()
  private readonly recusadas = new Map<string, Esperando>()
  /** As que o aparelho não quis guardar: perdem-se se a página fechar. */
  private readonly semDisco = new Set<NaFila>()
  private readonly aoEsvaziar = new Set<() => void>()
  /** O que as outras abas contaram antes de esta ler a fila guardada: só depois dela se sabe do que falam. */
  private readonly recadosAntes: Recado[] = []
  private readonly abas: Abas
  /** O ambiente escolhido agora. */
  ambiente: string | undefined
  private disco: Disco | null = null
  private carregada = false
  private conectada = false
  private pedindoAVez = false
  private largarAVez: (() => void) | null = null
  private pausa: ReturnType<typeof setTimeout> | undefined
  private envios = 0
  private fechada = false

  constructor(
    nome: string,
    private readonly ligacao: Ligacao,
  ) {
    this.abas = new Abas(nome, recado => this.ouvirAba(recado))
  }

  async carregar(disco: Disco | null): Promise<void> {
    const guardadas = (await disco?.lerFila().catch(() => [])) ?? []
    this.disco = disco
    const novas = this.itens
    this.itens = []
    this.porColecao.clear()
    for (const escrita of guardadas.sort((a, b) => a.ordem - b.ordem))
      if (escrita.recusa) this.retomarRecusada(escrita, escrita.recusa)
      else this.incluir(naFila(escrita))
    this.carregada = true
    for (const recado of this.recadosAntes.splice(0)) this.ouvirAba(recado)
    // O relógio pode ter voltado desde a última vez: o que é de agora vem sempre depois do que já estava na fila.
    for (const nova of novas) {
      nova.escrita.ordem = this.proximaOrdem()
      this.incluir(nova)
      this.guardar(nova)
    }
    // Só o que já está no disco, e na ordem dele: quem soubesse da segunda sem saber da primeira a enviaria antes.
    for (const { escrita } of this.itens) if (!escrita.seqs) this.abas.dizer({ t: 'nova', escrita })
    for (const recusa of this.porContar) this.ligacao.aoRecusarGuardada(recusa)
    this.ligacao.aoMudar(this.porColecao.keys())
    this.ligacao.aoMudarEspera()
    this.acordar()
  }

  /** Resolve quando o servidor aceitou; rejeita quando recusou. Sem sinal, espera. */
  adicionar(escritas: Escrita[], { cria, aoGuardar }: OpcoesDaGravacao = {}): Promise<void> {
    const gravacao = conferirGravacao({ id: novoId(), escritas })
    conferirTamanho(escritas)
    const citados = idsCitados(escritas).filter(id => id !== cria)
    if (citados.some(id => this.naoNasceram.has(id))) throw doTransito(SEM_O_REGISTRO)
    const dependeDe = citados.filter(id => this.porNascer.has(id))
    const item = naFila({
      id: gravacao.id,
      ordem: this.proximaOrdem(),
      criadaEm: Date.now(),
      escritas,
      ...(cria && { cria }),
      ...(dependeDe.length > 0 && { dependeDe }),
      ...(this.ambiente === undefined ? {} : { ambiente: this.ambiente }),
    })
    return new Promise((cumprir, recusar) => {
      this.promessas.set(gravacao.id, { cumprir, recusar })
      this.incluir(item)
      this.guardar(item)
      if (this.carregada) this.abas.dizer({ t: 'nova', escrita: item.escrita })
      this.ligacao.aoMudar(item.porColecao.keys())
      this.ligacao.aoMudarEspera()
      this.acordar()
      aoGuardar?.()
    })
  }

  /** As escritas que cobrem uma resposta conhecida até `seq`, na ordem em que foram feitas. */
  sobre(colecao: string, ambiente: string, seq: number): Camada[] {
    return (this.porColecao.get(colecao) ?? []).flatMap(({ escrita, porColecao, respondidaCom }) => {
      const seqs = escrita.seqs ?? respondidaCom
      const entrouEm = seqs ? (seqs[ambiente] ?? 0) : Number.POSITIVE_INFINITY
      return entrouEm > seq ? [{ escrita, entrouEm, daColecao: porColecao.get(colecao)! }] : []
    })
  }

  /** A maior sequência já confirmada de escritas nesta coleção. */
  confirmadaAte(colecao: string, ambiente: string): number {
    return Math.max(0, ...(this.porColecao.get(colecao) ?? []).map(({ escrita }) => escrita.seqs?.[ambiente] ?? 0))
  }

  get quantosEnvios(): number {
    return this.envios
  }

  /**
   * Se uma notícia do servidor talvez já traga uma escrita que ainda não foi respondida. Aplicá-la assim mostraria a
   * escrita duas vezes (uma soma em dobro); a resposta vem logo atrás e diz a sequência.
   */
  emDuvida(toca: (caminhos: ReadonlySet<string>, colecoes: ReadonlyMap<string, unknown>) => boolean, envios: number) {
    const recente = (desde = 0) => Date.now() - desde < DUVIDA_MS
    const daqui = new Set<NaFila>()
    for (const { item, envio, enviadaEm, respondida } of this.emVoo.values()) {
      daqui.add(item)
      if (!respondida && envio <= envios && recente(enviadaEm) && toca(item.caminhos, item.porColecao)) return true
    }
    return this.itens.some(
      item =>
        recente(item.emOutraAba) && !item.escrita.seqs && !daqui.has(item) && toca(item.caminhos, item.porColecao),
    )
  }

  get esperando(): number {
    return this.itens.filter(i => !i.escrita.seqs).length
  }

  /** As que esperam sem que nada nesta página as acompanhe: ficaram de antes, ou são de outra aba. */
  get semQuemEspere(): Esperando[] {
    return this.itens.flatMap(({ escrita }) => (escrita.seqs || this.promessas.has(escrita.id) ? [] : [escrita]))
  }

  /** Há escritas que se perderiam se a página fechasse agora. */
  get soNaMemoria(): boolean {
    return this.disco ? this.semDisco.size > 0 : this.carregada && this.esperando > 0
  }

  /** O que espera já está onde pode ficar: antes disso, a página que recarregasse o perderia. */
  get esperaGuardado(): boolean {
    return this.esperando > 0 && this.carregada && !this.porGuardar.size && !this.idasAoDisco
  }

  /** As recusas que ainda ninguém dispensou. */
  get porContar(): EscritaRecusada[] {
    return [...this.recusadas.values()].map(paraContar)
  }

  /** O que fica no aparelho à espera de que a mesma pessoa volte. */
  get porGuardarAoSair(): Esperando[] {
    return [...this.itens.flatMap(({ escrita }) => (escrita.seqs ? [] : [escrita])), ...this.recusadas.values()]
  }

  esquecerRecusada(id: string): void {
    this.recusadas.delete(id)
    this.disco?.tirarDaFila([id]).catch(() => {})
  }

  /** Manda outra vez o que foi recusado, como estava. */
  repetirRecusada(id: string): void {
    const escrita = this.recusadas.get(id)
    if (!escrita) return
    const { recusa: _, ...nova } = escrita
    // O servidor lembra-se da recusa pelo id. O novo sai do anterior: pedida em duas abas, entra uma vez só.
    const [, base = id, vez = 1] = /^(.+)--(\d+)$/.exec(id) ?? []
    const item = naFila({ ...nova, id: `${base}--${Number(vez) + 1}`, ordem: this.proximaOrdem() })
    if (!this.achar(item.escrita.id)) {
      this.incluir(item)
      this.guardar(item)
      this.abas.dizer({ t: 'nova', escrita: item.escrita })
      this.ligacao.aoMudar(item.porColecao.keys())
      this.ligacao.aoMudarEspera()
    }
    this.esquecerRecusada(id)
    this.acordar()
  }

  /** Resolve quando nada mais espera nestes documentos (ou em lugar nenhum, sem a lista). */
  async assentar(caminhos?: ReadonlySet<string>): Promise<void> {
    while (!this.fechada && this.itens.some(i => this.podeEnviar(i) && (!caminhos || cruza(i.caminhos, caminhos))))
      await new Promise<void>(pronto => this.aoEsvaziar.add(pronto))
  }

  /**
   * Já estão no servidor: não fazem falta a quem sai da conta, nem a quem passa a outra história dele, em que só as que
   * entraram até `vale` ainda cobrem cópias mais velhas.
   */
  esquecerConfirmadas(vale?: Record<string, number>): void {
    const confirmadas = this.itens.filter(
      ({ escrita: { seqs } }) =>
        seqs && (!vale || Object.entries(seqs).some(([ambiente, seq]) => seq > (vale[ambiente] ?? 0))),
    )
    if (confirmadas.length) this.retirar(confirmadas)
  }

  /** Corrige o que ainda vai sair. */
  acertar(certa: (escrita: Escrita) => Escrita): void {
    const esperam = this.itens.filter(({ escrita }) => !escrita.seqs)
    for (const item of esperam) {
      this.trocar(item, item.escrita.escritas.map(certa))
      this.guardar(item)
      this.abas.dizer({ t: 'acertada', escrita: item.escrita })
    }
  }

  private trocar(item: NaFila, certas: Escrita[]): void {
    for (const [i, escrita] of item.escrita.escritas.entries()) Object.assign(escrita, certas[i])
    this.ligacao.aoMudar(item.porColecao.keys())
  }

  conectar(): void {
    this.conectada = true
    this.acordar()
  }

  desconectar(): void {
    this.conectada = false
    if (this.emVoo.size) this.abas.dizer({ t: 'largou', ids: [...this.emVoo.values()].map(v => v.item.escrita.id) })
    this.emVoo.clear()
    this.caminhosEmVoo.clear()
    this.terminarAVez()
  }

  ehResposta(n: number): boolean {
    return this.emVoo.has(n)
  }

  /**
   * A resposta chegou, embora ainda espere a vez de ser aplicada. As outras abas sabem já: duas que esperassem cada uma
   * a resposta da outra ficariam paradas.
   */
  anotarResposta(n: number, seqs?: Record<string, number>): void {
    const voo = this.emVoo.get(n)
    if (!voo) return
    voo.respondida = true
    if (seqs) voo.item.respondidaCom = seqs
    const { id } = voo.item.escrita
    this.abas.dizer(seqs ? { t: 'gravada', id, seqs } : { t: 'largou', ids: [id] })
  }

  aceita(n: number, seqs: Record<string, number>): void {
    const item = this.pousar(n)
    if (!item) return
    // Se já tem sequência, outra aba também a mandou, e contou-a.
    if (!item.escrita.seqs) this.ligacao.aoGravar(item.escrita.escritas)
    this.confirmar(item, seqs)
    this.cumprir(item.escrita.id)
    this.bombear()
  }

  recusada(n: number, erro: ErroEmTransito): void {
    const item = this.pousar(n)
    if (!item) return
    item.falhas++
    if (PASSAGEIROS.has(erro.code) && (erro.code !== 'internal' || item.falhas < TENTATIVAS_DE_ERRO_INTERNO)) {
      clearTimeout(this.pausa)
      this.pausa = setTimeout(
        () => {
          this.pausa = undefined
          this.bombear()
        },
        Math.min(30_000, 250 * 2 ** item.falhas),
      )
      return
    }
    // Outra aba pode ter ouvido a mesma recusa, e já a contou a esta.
    if (this.itens.includes(item)) this.desfazer(item, erro)
    this.bombear()
  }

  fechar(): void {
    this.fechada = true
    clearTimeout(this.pausa)
    this.desconectar()
    this.avisarQuemEspera()
    this.abas.fechar()
  }

  private podeEnviar({ escrita }: NaFila): boolean {
    return !escrita.seqs && escrita.ambiente === this.ambiente
  }

  private proximaOrdem(): number {
    return Math.max(Date.now(), (this.itens.at(-1)?.escrita.ordem ?? 0) + 1)
  }

  private incluir(item: NaFila): void {
    porEmOrdem(this.itens, item)
    const { cria, seqs } = item.escrita
    if (cria && !seqs) this.porNascer.add(cria)
    if (cria) this.naoNasceram.delete(cria)
    for (const colecao of item.porColecao.keys()) {
      const daColecao = this.porColecao.get(colecao)
      if (daColecao) porEmOrdem(daColecao, item)
      else this.porColecao.set(colecao, [item])
    }
  }

  private retirar(saem: NaFila[], doAparelho = true): void {
    const fora = new Set(saem)
    for (const item of saem) {
      this.porGuardar.delete(item)
      this.semDisco.delete(item)
    }
    this.itens = this.itens.filter(i => !fora.has(i))
    for (const colecao of new Set(saem.flatMap(i => [...i.porColecao.keys()]))) {
      const restam = this.porColecao.get(colecao)!.filter(i => !fora.has(i))
      if (restam.length) this.porColecao.set(colecao, restam)
      else this.porColecao.delete(colecao)
    }
    this.avisarQuemEspera()
    if (doAparelho) this.disco?.tirarDaFila(saem.map(i => i.escrita.id)).catch(() => {})
  }

  /** As de um mesmo instante vão juntas para o disco: menos tempo para a página fechar antes. */
  private guardar(item: NaFila): void {
    if (!this.disco) return
    if (!this.porGuardar.size) queueMicrotask(() => this.guardarTudo())
    this.porGuardar.add(item)
  }

  private guardarTudo(): void {
    const itens = [...this.porGuardar, ...this.semDisco]
    this.porGuardar.clear()
    if (!itens.length || !this.disco) return
    this.idasAoDisco++
    void this.disco
      .guardarNaFila(itens.map(i => i.escrita))
      .then(
        () => this.anotarSemDisco(itens, false),
        () => this.anotarSemDisco(itens, true),
      )
      .then(() => {
        this.idasAoDisco--
        this.ligacao.aoMudarEspera()
      })
  }

  /** Com o aparelho cheio, as escritas seguem na memória, saem quando puderem, e a próxima tenta guardá-las todas. */
  private anotarSemDisco(itens: NaFila[], falhou: boolean): void {
    for (const item of itens)
      if (falhou && !item.escrita.seqs && this.itens.includes(item)) this.semDisco.add(item)
      else this.semDisco.delete(item)
  }

  private confirmar(item: NaFila, seqs: Record<string, number>): void {
    item.escrita.seqs = seqs
    this.semDisco.delete(item)
    if (item.escrita.cria) this.porNascer.delete(item.escrita.cria)
    this.guardar(item)
    const confirmadas = this.itens.filter(i => i.escrita.seqs)
    if (confirmadas.length > CONFIRMADAS_GUARDADAS * 2) this.retirar(confirmadas.slice(0, -CONFIRMADAS_GUARDADAS))
    this.ligacao.aoMudar(item.porColecao.keys())
    this.avisarQuemEspera()
  }

  private cumprir(id: string): void {
    this.promessas.get(id)?.cumprir()
    this.promessas.delete(id)
  }

  private desfazer(item: NaFila, erro: ErroEmTransito): void {
    const { escrita } = item
    this.retirar([item], false)
    // Antes de qualquer um a contar: a página pode fechar já a seguir.
    this.guardarRecusa(escrita, { erro })
    this.ligacao.aoMudar(item.porColecao.keys())
    this.abas.dizer({ t: 'recusada', id: escrita.id, erro })
    if (!this.rejeitar(escrita, erro))
      setTimeout(() => {
        if (this.assumidas.delete(escrita.id) || this.fechada) return
        this.abas.dizer({ t: 'orfa', escrita, erro })
        this.contarRecusa(escrita, erro)
      }, 300)
    const { cria } = escrita
    const dependentes = cria ? this.itens.filter(i => i.escrita.dependeDe?.includes(cria)) : []
    for (const dependente of dependentes) if (this.itens.includes(dependente)) this.desfazer(dependente, SEM_O_REGISTRO)
  }

  /** Responde se era esta aba que esperava por ela. */
  private rejeitar(escrita: Esperando, emTransito: ErroEmTransito): boolean {
    if (escrita.cria && this.porNascer.delete(escrita.cria)) this.naoNasceram.add(escrita.cria)
    const promessa = this.promessas.get(escrita.id)
    if (!promessa) return false
    this.promessas.delete(escrita.id)
    const erro = doTransito(emTransito)
    promessa.recusar(erro)
    if (Math.abs(Date.now() - escrita.criadaEm) > RECUSA_TARDIA_MS) this.contarRecusa(escrita, emTransito, erro)
    else this.esquecerRecusada(escrita.id)
    return true
  }

  private guardarRecusa(escrita: Esperando, recusa: Esperando['recusa'] & object): Esperando {
    const recusada = { ...escrita, recusa }
    this.disco?.guardarNaFila([recusada]).catch(() => {})
    return recusada
  }

  /** A página anterior pode ter fechado antes de a contar: conta-se nesta, e na seguinte já é de antes. */
  private retomarRecusada(escrita: Esperando, recusa: Esperando['recusa'] & object): void {
    this.recusadas.set(escrita.id, escrita)
    if (!recusa.contada) this.guardarRecusa(escrita, { ...recusa, contada: true })
  }

  private contarRecusa(escrita: Esperando, emTransito: ErroEmTransito, erro = doTransito(emTransito)): void {
    const recusada = this.guardarRecusa(escrita, { erro: emTransito, contada: true })
    this.recusadas.set(escrita.id, recusada)
    this.ligacao.aoRecusarGuardada({ ...paraContar(recusada), erro, deAntes: false })
  }

  private avisarQuemEspera(): void {
    for (const pronto of this.aoEsvaziar) pronto()
    this.aoEsvaziar.clear()
    this.ligacao.aoMudarEspera()
  }

  private pousar(n: number): NaFila | undefined {
    const voo = this.emVoo.get(n)
    this.emVoo.delete(n)
    for (const caminho of voo?.item.caminhos ?? []) this.caminhosEmVoo.delete(caminho)
    return voo?.item
  }

  private acordar(): void {
    if (this.largarAVez) {
      this.bombear()
      return
    }
    if (this.fechada || !this.carregada || !this.conectada || this.pedindoAVez) return
    if (!this.itens.some(item => this.podeEnviar(item))) return
    this.pedindoAVez = true
    const enviar = () =>
      new Promise<void>(fim => {
        this.largarAVez = fim
        this.bombear()
      })
    void this.abas.comVez(enviar).finally(() => {
      this.pedindoAVez = false
      this.largarAVez = null
      this.acordar()
    })
  }

  private terminarAVez(): void {
    this.largarAVez?.()
    this.largarAVez = null
  }

  /** Várias viajam juntas, desde que não toquem o mesmo documento: ali a seguinte espera a resposta da anterior. */
  private bombear(): void {
    if (!this.largarAVez || this.pausa) return
    if (!this.conectada) {
      this.terminarAVez()
      return
    }
    const voando = new Set([...this.emVoo.values()].map(v => v.item))
    for (const item of this.itens) {
      if (!this.podeEnviar(item) || voando.has(item)) continue
      if (this.emVoo.size >= MAXIMO_EM_VOO || cruza(this.caminhosEmVoo, item.caminhos)) return
      const { id, escritas, dependeDe, criadaEm } = item.escrita
      if (this.emVoo.size && dependeDe?.some(novo => this.porNascer.has(novo))) return
      this.abas.dizer({ t: 'enviando', id })
      const n = this.ligacao.enviar({ id, escritas, esperouMs: Date.now() - criadaEm })
      if (n === null) return
      this.emVoo.set(n, { item, envio: ++this.envios, enviadaEm: Date.now(), respondida: false })
      for (const caminho of item.caminhos) this.caminhosEmVoo.add(caminho)
    }
    if (!this.emVoo.size) this.terminarAVez()
  }

  private achar(id: string): NaFila | undefined {
    return this.itens.findLast(i => i.escrita.id === id)
  }

  private ouvirAba(recado: Recado): void {
    if (this.fechada) return
    if (!this.carregada) {
      this.recadosAntes.push(recado)
      return
    }
    switch (recado.t) {
      case 'nova':
        if (this.achar(recado.escrita.id)) return
        this.incluir(naFila(recado.escrita))
        this.ligacao.aoMudar(this.achar(recado.escrita.id)!.porColecao.keys())
        this.ligacao.aoMudarEspera()
        // Quem a fez é quem a envia; se não conseguir (sem rede, aba que dorme), esta aba faz por ela.
        setTimeout(() => this.acordar(), AJUDA_MS)
        return
      case 'acertada': {
        const item = this.achar(recado.escrita.id)
        if (item) this.trocar(item, recado.escrita.escritas)
        return
      }
      case 'enviando': {
        const item = this.achar(recado.id)
        if (item) item.emOutraAba = Date.now()
        return
      }
      case 'largou':
        for (const id of recado.ids) delete this.achar(id)?.emOutraAba
        return
      case 'gravada': {
        const item = this.achar(recado.id)
        if (item && !item.escrita.seqs) this.confirmar(item, recado.seqs)
        void this.ligacao.alcancar(recado.seqs).then(() => this.cumprir(recado.id))
        return
      }
      case 'recusada': {
        const item = this.achar(recado.id)
        if (!item) return
        this.retirar([item], false)
        this.ligacao.aoMudar(item.porColecao.keys())
        if (this.rejeitar(item.escrita, recado.erro)) this.abas.dizer({ t: 'assumida', id: recado.id })
        return
      }
      case 'assumida':
        this.assumidas.add(recado.id)
        return
      case 'orfa':
        this.contarRecusa(recado.escrita, recado.erro)
    }
  }
}
