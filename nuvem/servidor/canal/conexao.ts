import { lugarDaColecao } from '../../comum/caminhos'
import type { ConsultaCrua } from '../../comum/consulta'
import { ErroDaNuvem, paraTransito } from '../../comum/erros'
import type { DoServidor } from '../../comum/protocolo'
import { type LeituraPermitida, marcaDaLeitura, soAsLinhas, textoParaQuemLe } from '../acesso'
import type { Armazem, Fatia } from '../armazem/porta'
import type { Pessoa } from '../pessoas'

export interface Fio {
  readonly bufferedAmount: number
  readonly readyState: number
  send(texto: string, aoSair: () => void): void
  close(codigo: number, motivo?: string): void
}

const ABERTO = 1
/** Acima disto a página está lenta: o servidor para de mandar e, depois, manda só a diferença. */
const FILA_CHEIA = 1_048_576
const TAMANHO_DA_PARTE = 256 * 1024
/** Uma resposta grande prende um instante do banco enquanto espera pelo fio: não o prende para sempre. */
const FIO_PARADO_MS = 60_000
const RESPOSTA_MAIS_LONGA_MS = 15 * 60_000
const RESPOSTAS_POR_VEZ = 4
/** O que uma gravação traz a mais do que isto não vai de uma vez: cada consulta pede a sua diferença. */
const MAIOR_ENTREGA = 4 * 1_048_576
const RODADAS_DAS_LIMITADAS = 3

export class Escuta {
  /** A resposta que a página tem vale até esta sequência. */
  seq = -1
  /** Enquanto um retrato está a caminho, as mudanças não vão: viram outra diferença depois dele. */
  respondendo: Promise<void> | null = null
  /** A página já tem uma resposta inteira: daqui em diante ela conta com receber tudo, em ordem. */
  respondida = false
  mudouAte = -1
  /** O acesso da pessoa mudou: a resposta vai inteira outra vez. */
  recomecar = false
  fechada = false
  /** O que uma consulta com limite está mostrando: id → versão. */
  mostrados: Map<string, number> | null = null
  /** Quem saiu da resposta, e em que sequência, sem que a página o saiba ainda. */
  readonly saidas = new Map<string, number>()
  readonly ambiente: string

  constructor(
    readonly conexao: Conexao,
    readonly n: number,
    readonly consulta: ConsultaCrua,
    readonly peso: number,
    public permitida: LeituraPermitida,
  ) {
    this.ambiente = lugarDaColecao(consulta.colecao).ambiente
  }
}

interface Parte extends Fatia {
  inteira: boolean
  sairam: string[]
}

export const textoDoDocumento = (id: string, versao: number, texto: string): string =>
  `{"id":${JSON.stringify(id)},"versao":${versao},"dados":${texto}}`

/** As mudanças de um ambiente que esta conexão ainda não recebeu. */
class Entrega {
  seq = 0
  enviadaAte = -1
  readonly mudancas = new Map<Escuta, Map<string, string | null>>()
  private tamanho = 0
  readonly limitadas = new Set<Escuta>()
  refazendo: Promise<void> | null = null

  get grandeDemais(): boolean {
    return this.tamanho > MAIOR_ENTREGA
  }

  esvaziar(): void {
    this.mudancas.clear()
    this.tamanho = 0
  }

  anotar(escuta: Escuta, id: string, doc: string | null): void {
    this.tamanho += doc?.length ?? 0
    const dela = this.mudancas.get(escuta)
    if (dela) dela.set(id, doc)
    else this.mudancas.set(escuta, new Map([[id, doc]]))
  }
}

/** Uma aba ligada ao servidor: o que ela escuta e o que ainda falta mandar. */
export class Conexao {
  pessoa: Pessoa | null = null
  sessao = ''
  readonly escutas = new Map<number, Escuta>()
  private readonly entregas = new Map<string, Entrega>()
  private readonly aoEscoar = new Set<() => void>()
  private readonly naFila: (() => void)[] = []
  private respostas = 0
  /**
   * A página já foi mandada embora, ou o servidor está fechando: nada mais se atende nem se responde. Uma gravação em
   * voo fica sem resposta, e a página a repete com o mesmo id quando voltar; um erro aqui a faria desistir dela.
   */
  encerrada = false
  /** Algo saiu pelo fio, ou chegou por ele, desde a última conferência. */
  viva = true

  constructor(
    private readonly fio: Fio,
    private readonly armazem: Armazem,
    private readonly aoPerder: (escuta: Escuta) => void,
  ) {}

  // ---- O fio

  enviar(mensagem: DoServidor | string): void {
    if (this.encerrada || this.fio.readyState !== ABERTO) return
    this.fio.send(typeof mensagem === 'string' ? mensagem : JSON.stringify(mensagem), this.saiuPeloFio)
  }

  enviarErro(n: number, erro: unknown): void {
    this.enviar({ t: 'erro', n, erro: paraTransito(erro) })
  }

  despedir(erro: ErroDaNuvem): void {
    this.enviar({ t: 'saiu', erro: paraTransito(erro) })
    this.encerrada = true
    this.fio.close(4001, 'sessao')
  }

  fechar(): void {
    this.encerrada = true
    for (const escuta of this.escutas.values()) escuta.fechada = true
    this.escutas.clear()
    this.entregas.clear()
    this.soltarQuemEspera()
  }

  private readonly saiuPeloFio = (): void => {
    this.viva = true
    if (!this.cheia) this.soltarQuemEspera()
  }

  private soltarQuemEspera(): void {
    for (const seguir of this.aoEscoar) seguir()
    this.aoEscoar.clear()
  }

  private get cheia(): boolean {
    return this.fio.bufferedAmount > FILA_CHEIA && this.fio.readyState === ABERTO
  }

  private async vazao(prazoMs?: number): Promise<void> {
    if (!this.cheia) return
    let relogio: NodeJS.Timeout | undefined
    await new Promise<void>((seguir, falhar) => {
      this.aoEscoar.add(seguir)
      if (prazoMs === undefined) return
      const desistir = () =>
        falhar(new ErroDaNuvem('deadline-exceeded', 'A conexão está lenta demais para esta lista.'))
      relogio = setTimeout(desistir, prazoMs)
    }).finally(() => clearTimeout(relogio))
  }

  // ---- Retratos

  /** Poucas respostas por vez na memória: as outras consultas da página esperam a sua antes de ir ao banco. */
  private async comVaga<R>(trabalho: () => Promise<R>): Promise<R> {
    while (this.respostas >= RESPOSTAS_POR_VEZ) await new Promise<void>(seguir => this.naFila.push(seguir))
    this.respostas++
    try {
      while (this.cheia) await this.vazao()
      await this.pessoa?.suaVez()
      return await trabalho()
    } finally {
      this.respostas--
      this.naFila.shift()?.()
    }
  }

  /** Responde à escuta e continua até ela alcançar o que mudou enquanto a resposta ia a caminho. */
  responder(escuta: Escuta, desde?: number): Promise<void> {
    escuta.respondendo ??= this.responderAteAlcancar(escuta, desde).catch(erro => {
      escuta.respondendo = null
      this.perder(escuta, erro)
    })
    return escuta.respondendo
  }

  /** A escuta acaba com um erro; a página decide se pergunta de novo. */
  perder(escuta: Escuta, erro: unknown): void {
    if (escuta.fechada) return
    this.enviarErro(escuta.n, erro)
    this.aoPerder(escuta)
  }

  /** O que a pessoa pode ver mudou: o que estava por mandar não vale mais, e a resposta vai inteira de novo. */
  recomecar(escuta: Escuta, permitida: LeituraPermitida): void {
    escuta.permitida = permitida
    escuta.recomecar = true
    const entrega = this.entregas.get(escuta.ambiente)
    entrega?.mudancas.delete(escuta)
    entrega?.limitadas.delete(escuta)
    void this.responder(escuta)
  }

  private async responderAteAlcancar(escuta: Escuta, desde?: number): Promise<void> {
    let conhecida = desde
    do {
      if (escuta.recomecar) conhecida = undefined
      escuta.recomecar = false
      const desdeQuando = conhecida
      conhecida = await this.comVaga(() => this.enviarRetrato(escuta, this.perguntar(escuta, desdeQuando)))
      escuta.seq = conhecida
      for (const [id, seq] of escuta.saidas) if (seq <= conhecida) escuta.saidas.delete(id)
      escuta.respondida = true
    } while (!escuta.fechada && (escuta.mudouAte > escuta.seq || escuta.recomecar))
    escuta.respondendo = null
    this.descarregar(escuta.ambiente)
  }

  private async *perguntar(escuta: Escuta, desde: number | undefined): AsyncGenerator<Parte> {
    const consulta = soAsLinhas(escuta.consulta, escuta.permitida)
    if (consulta.limite) return yield await this.perguntarLimitada(escuta, consulta, desde !== undefined)
    const diferenca = desde === undefined ? null : await this.perguntarDiferenca(escuta, consulta, desde)
    if (diferenca) yield diferenca
    else yield* this.inteira(consulta)
  }

  /** A página ordena o que recebe. */
  private async *inteira(consulta: ConsultaCrua): AsyncGenerator<Parte> {
    for await (const fatia of this.armazem.fatias(consulta, true)) yield { ...fatia, inteira: true, sairam: [] }
  }

  private async perguntarDiferenca(escuta: Escuta, consulta: ConsultaCrua, desde: number): Promise<Parte | null> {
    const { aceitaDiferenca } = escuta.permitida
    if (!aceitaDiferenca && !escuta.respondida) return null
    const mudancas = await this.armazem.mudancasDesde(consulta, desde)
    if (!mudancas) return null
    const parte = { ...mudancas, inteira: false, fim: true }
    if (aceitaDiferenca) return parte
    // Quem não vê a coleção toda só fica sabendo das saídas que a própria escuta viu acontecer.
    await this.armazem.alcancar(escuta.ambiente, mudancas.seq)
    return { ...parte, sairam: mudancas.sairam.filter(id => escuta.saidas.has(id)) }
  }

  private async perguntarLimitada(escuta: Escuta, consulta: ConsultaCrua, soADiferenca: boolean): Promise<Parte> {
    const { seq, docs } = await this.armazem.consultar(consulta)
    const antes = soADiferenca ? escuta.mostrados : null
    const agora = new Map(docs.map(d => [d.id, d.versao]))
    escuta.mostrados = agora
    return {
      seq,
      inteira: !antes,
      fim: true,
      docs: docs.filter(({ id, versao }) => antes?.get(id) !== versao),
      sairam: [...(antes?.keys() ?? [])].filter(id => !agora.has(id)),
    }
  }

  async ler(n: number, consulta: ConsultaCrua, permitida: LeituraPermitida): Promise<void> {
    await this.comVaga(() => this.enviarRetrato({ n, permitida }, this.inteira(soAsLinhas(consulta, permitida))))
  }

  /** A fatia seguinte só é lida do banco quando o fio dá vazão. Devolve a sequência em que a resposta vale. */
  private async enviarRetrato(
    escuta: { n: number; permitida: LeituraPermitida; fechada?: boolean },
    partes: AsyncGenerator<Parte>,
  ): Promise<number> {
    const { n, permitida } = escuta
    const acesso = JSON.stringify(marcaDaLeitura(permitida))
    const prazo = Date.now() + RESPOSTA_MAIS_LONGA_MS
    const desistiu = () => escuta.fechada || this.encerrada || this.fio.readyState !== ABERTO
    if (desistiu()) return Number.POSITIVE_INFINITY
    for await (const { seq, inteira, docs, sairam, fim } of partes) {
      let i = 0
      do {
        const textos: string[] = []
        for (let tamanho = 0; i < docs.length && tamanho < TAMANHO_DA_PARTE; i++) {
          const doc = docs[i]!
          textos.push(textoDoDocumento(doc.id, doc.versao, textoParaQuemLe(doc, permitida)))
          tamanho += doc.texto.length
        }
        const ultima = fim && i === docs.length
        if (textos.length || ultima)
          this.enviar(
            `{"t":"retrato","n":${n},"seq":${seq},"acesso":${acesso},"inteira":${inteira},"fim":${ultima},"docs":[${textos.join()}],"sairam":${JSON.stringify(ultima ? sairam : [])}}`,
          )
        if (ultima) return seq
        await this.vazao(Math.min(FIO_PARADO_MS, prazo - Date.now()))
        await this.pessoa?.suaVez()
      } while (i < docs.length && !desistiu())
      if (desistiu()) break
    }
    // Quem já não ouve não tem nada a alcançar.
    return Number.POSITIVE_INFINITY
  }

  // ---- Mudanças

  private entregaDe(ambiente: string): Entrega {
    let entrega = this.entregas.get(ambiente)
    if (!entrega) {
      entrega = new Entrega()
      this.entregas.set(ambiente, entrega)
    }
    return entrega
  }

  /** `doc` nulo: o documento saiu da resposta. */
  anotar(escuta: Escuta, seq: number, id: string, doc: string | null): void {
    if (escuta.respondendo) {
      escuta.mudouAte = seq
      if (doc === null) escuta.saidas.set(id, seq)
      return
    }
    const entrega = this.entregaDe(escuta.ambiente)
    entrega.seq = seq
    if (escuta.consulta.limite) entrega.limitadas.add(escuta)
    else entrega.anotar(escuta, id, doc)
  }

  /** A página toma a `seq` de cada mensagem como válida para todas as respostas que tem: nenhuma pode ficar para trás. */
  private haAtrasada(ambiente: string): boolean {
    for (const e of this.escutas.values()) if (e.respondendo && e.respondida && e.ambiente === ambiente) return true
    return false
  }

  descarregar(ambiente: string): void {
    const entrega = this.entregaDe(ambiente)
    if (entrega.refazendo) return
    const naoCabe = this.cheia || entrega.grandeDemais
    if (this.haAtrasada(ambiente)) {
      if (naoCabe) this.adiar(entrega)
      return
    }
    if (entrega.limitadas.size) {
      entrega.refazendo = this.refazerLimitadas(entrega, ambiente).finally(() => {
        entrega.refazendo = null
        if (!this.cheia && !entrega.grandeDemais && !this.haAtrasada(ambiente)) this.mandarMudancas(entrega, ambiente)
        this.descarregar(ambiente)
      })
      return
    }
    if (!entrega.mudancas.size) return
    if (naoCabe) this.adiar(entrega)
    else this.mandarMudancas(entrega, ambiente)
  }

  /** Nada se acumula para uma página lenta: quando ela der vazão, recebe a diferença. */
  private adiar(entrega: Entrega): void {
    const escutas = [...entrega.mudancas.keys(), ...entrega.limitadas]
    for (const [escuta, mudancas] of entrega.mudancas) {
      // O que se dava por mostrado não chegou a sair.
      escuta.mostrados = null
      for (const [id, doc] of mudancas) if (doc === null) escuta.saidas.set(id, entrega.seq)
    }
    entrega.esvaziar()
    entrega.limitadas.clear()
    for (const escuta of escutas) {
      if (escuta.fechada) continue
      // É o que faz "gravado" e "alcancou" esperarem esta resposta.
      escuta.mudouAte = entrega.seq
      void this.responder(escuta, Math.max(escuta.seq, entrega.enviadaAte))
    }
  }

  private mandarMudancas(entrega: Entrega, ambiente: string): void {
    const escutas: string[] = []
    for (const [{ n, fechada }, mudancas] of entrega.mudancas) {
      if (fechada) continue
      const [docs, sairam]: [string[], string[]] = [[], []]
      for (const [id, doc] of mudancas) {
        if (doc === null) sairam.push(id)
        else docs.push(doc)
      }
      escutas.push(`{"n":${n},"docs":[${docs.join()}],"sairam":${JSON.stringify(sairam)}}`)
    }
    entrega.esvaziar()
    entrega.enviadaAte = entrega.seq
    if (escutas.length)
      this.enviar(
        `{"t":"mudou","seq":${entrega.seq},"ambiente":${JSON.stringify(ambiente)},"escutas":[${escutas.join()}]}`,
      )
  }

  /**
   * Consultas com limite são perguntadas de novo. A resposta pode já conter commits que as outras escutas não
   * receberam: espera-se por eles, para que a página veja tudo de uma vez.
   */
  private async refazerLimitadas(entrega: Entrega, ambiente: string): Promise<void> {
    for (let rodada = 0; rodada < RODADAS_DAS_LIMITADAS && entrega.limitadas.size; rodada++) {
      const escutas = [...entrega.limitadas].filter(e => !e.fechada)
      entrega.limitadas.clear()
      const seqs = await Promise.all(escutas.map(escuta => this.refazer(escuta, entrega)))
      await this.armazem.alcancar(ambiente, Math.max(0, ...seqs))
    }
  }

  private async refazer(escuta: Escuta, entrega: Entrega): Promise<number> {
    try {
      return await this.compararLimitada(escuta, entrega)
    } catch (erro) {
      this.perder(escuta, erro)
      return 0
    }
  }

  private async compararLimitada(escuta: Escuta, entrega: Entrega): Promise<number> {
    const { permitida } = escuta
    await this.pessoa?.suaVez()
    const { seq, docs } = await this.armazem.consultar(soAsLinhas(escuta.consulta, permitida))
    const antes = escuta.mostrados ?? new Map<string, number>()
    escuta.mostrados = new Map(docs.map(d => [d.id, d.versao]))
    for (const doc of docs) {
      if (antes.get(doc.id) === doc.versao) continue
      entrega.anotar(escuta, doc.id, textoDoDocumento(doc.id, doc.versao, textoParaQuemLe(doc, permitida)))
    }
    for (const id of antes.keys()) if (!escuta.mostrados.has(id)) entrega.anotar(escuta, id, null)
    escuta.seq = seq
    entrega.seq = Math.max(entrega.seq, seq)
    return seq
  }

  /** Resolve quando a página já recebeu (ou está na fila do fio) tudo o que os commits até aqui mudaram para ela. */
  async emDia(ambiente: string): Promise<void> {
    while (true) {
      const esperas = [...this.escutas.values()].flatMap(e =>
        e.respondendo && e.ambiente === ambiente && (e.respondida || e.mudouAte > e.seq) ? [e.respondendo] : [],
      )
      const refazendo = this.entregas.get(ambiente)?.refazendo
      if (refazendo) esperas.push(refazendo)
      if (!esperas.length) return
      await Promise.all(esperas)
    }
  }
}
