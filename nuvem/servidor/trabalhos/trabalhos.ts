import { availableParallelism } from 'node:os'
import { Worker } from 'node:worker_threads'
import { doTransito, ErroDaNuvem } from '../../comum/erros'
import { decodificar } from '../../comum/valores'
import { type AvisoDaLinha, PARTE_TRATADA } from './linha'
import { executorDe, type PedidoDeTrabalho, type Trabalho, type TrabalhosDasSalas } from './trabalho'

type ModuloDeTrabalho = { default: Trabalho<never, unknown, never> }
type EntradaDe<M> = M extends { default: Trabalho<infer Entrada, unknown, never> } ? Entrada : never
type SaidaDe<M> = M extends { default: Trabalho<never, infer Saida, never> } ? Saida : never
type ParteDe<M> = M extends { default: Trabalho<never, unknown, infer Parte> } ? Parte : never

export interface OpcoesDoTrabalho<Parte = never> {
  /** De quem é: um ambiente com muitos trabalhos não faz os outros esperarem. */
  ambiente?: string
  /** Quem, sem ser do escritório, mandou o arquivo que se abre: de cada um faz-se um de cada vez. */
  deFora?: string
  /** Parado, o trabalho rejeita com o motivo do sinal, mesmo no meio de uma conta. */
  sinal?: AbortSignal
  aoAndar?: (feito: number) => void
  /** Cada parte que o trabalho entrega antes do fim, na ordem; a seguinte espera que esta esteja tratada. */
  aoReceber?: (parte: Parte) => unknown
}

interface Espera {
  pedido: PedidoDeTrabalho
  opcoes: OpcoesDoTrabalho
  pronto: (saida: unknown) => void
  falhou: (motivo: unknown) => void
}

const LINHAS = Math.min(6, Math.max(2, availableParallelism() - 1))
/** Com menos, abrir outra linha e levar-lhe os registros custa mais do que a conta. */
const PESSOAS_POR_LINHA = 300
const GUARDAR_SEM_USO_MS = 60_000

/** Contas pesadas, fora da linha que atende a todos. */
export class Trabalhos {
  /** Em quantas partes vale a pena dividir uma conta: uma linha fica sempre livre para os outros ambientes. */
  readonly aoMesmoTempo = LINHAS - 1
  private readonly executarAqui: ReturnType<typeof executorDe>
  private readonly livres = new Map<Worker, NodeJS.Timeout>()
  private readonly emCurso = new Map<Worker, Espera>()
  private readonly fila: Espera[] = []
  private fechado = false
  private distribuindo = false

  constructor(
    trabalhos: TrabalhosDasSalas,
    /** O que cada linha abre; sem ele, os trabalhos correm neste mesmo processo. */
    private readonly programa?: URL,
  ) {
    this.executarAqui = executorDe(trabalhos)
  }

  async fazer<M extends ModuloDeTrabalho>(
    nome: string,
    entrada: EntradaDe<M>,
    opcoes: OpcoesDoTrabalho<ParteDe<M>> = {},
  ): Promise<SaidaDe<M>> {
    const { sinal } = opcoes
    sinal?.throwIfAborted()
    if (!this.programa) return this.fazerAqui({ nome, entrada }, opcoes) as Promise<SaidaDe<M>>
    if (this.fechado) throw fechando()
    let parar = () => {}
    const saida = new Promise<unknown>((pronto, falhou) => {
      const espera: Espera = { pedido: { nome, entrada }, opcoes, pronto, falhou }
      parar = () => this.parar(espera, sinal?.reason)
      sinal?.addEventListener('abort', parar)
      this.fila.push(espera)
      this.distribuir()
    })
    return saida.finally(() => sinal?.removeEventListener('abort', parar)) as Promise<SaidaDe<M>>
  }

  /** Em quantas partes se divide uma conta destas pessoas; numa só, ela se faz aqui mesmo. */
  partesPara(pessoas: number): number {
    return Math.max(1, Math.min(this.aoMesmoTempo, Math.floor(pessoas / PESSOAS_POR_LINHA)))
  }

  /** Uma conta repartida. Se uma parte falha, as outras param: a resposta é inteira, ou nenhuma. */
  async fazerEmPartes<M extends ModuloDeTrabalho>(
    nome: string,
    entradas: readonly EntradaDe<M>[],
    { sinal, ...opcoes }: OpcoesDoTrabalho<ParteDe<M>> = {},
  ): Promise<SaidaDe<M>[]> {
    const falha = new AbortController()
    const qualquer = AbortSignal.any([falha.signal, ...(sinal ? [sinal] : [])])
    const saidas: Promise<SaidaDe<M>>[] = []
    for (const entrada of entradas) {
      const saida = this.fazer<M>(nome, entrada, { ...opcoes, sinal: qualquer })
      // Antes de esperar por todas: a que falhe enquanto as outras se entregam derrubaria o processo.
      saida.catch(motivo => falha.abort(motivo))
      saidas.push(saida)
    }
    return Promise.all(saidas)
  }

  /** Com as mesmas cópias: o que não passaria de uma linha para outra também não passa aqui. */
  private async fazerAqui(
    { nome, entrada }: PedidoDeTrabalho,
    { sinal, aoAndar, aoReceber }: OpcoesDoTrabalho,
  ): Promise<unknown> {
    const saida = await this.executarAqui(
      { nome, entrada: structuredClone(entrada) },
      {
        andar(feito) {
          sinal?.throwIfAborted()
          aoAndar?.(feito)
        },
        async entregar(parte) {
          sinal?.throwIfAborted()
          await aoReceber?.(decodificar<never>(structuredClone(parte)))
        },
      },
    )
    sinal?.throwIfAborted()
    return decodificar(structuredClone(saida))
  }

  private abrir(): Worker {
    const linha = new Worker(this.programa!)
    linha.on('message', aviso => this.ouvir(linha, aviso))
    linha.on('error', erro => this.emCurso.get(linha)?.falhou(erro))
    linha.on('exit', () => {
      clearTimeout(this.livres.get(linha))
      this.livres.delete(linha)
      this.emCurso.get(linha)?.falhou(new ErroDaNuvem('internal', 'O trabalho parou no meio. Tente de novo.'))
      this.emCurso.delete(linha)
      this.distribuir()
    })
    return linha
  }

  private tomarLivre(): Worker | undefined {
    const [livre] = this.livres
    if (!livre) return undefined
    clearTimeout(livre[1])
    this.livres.delete(livre[0])
    return livre[0]
  }

  /**
   * Quantas linhas já ocupa quem pede, ou nulo se não lhe cabe outra. O escritório não espera pelo que chega de fora; a quem é de
   * fora contam-se também as do escritório, para os outros ambientes não esperarem pelos dois.
   */
  private emUsoPor({ ambiente, deFora }: OpcoesDoTrabalho): number | null {
    const doAmbiente = [...this.emCurso.values()].map(({ opcoes }) => opcoes).filter(um => um.ambiente === ambiente)
    const aPar = doAmbiente.filter(um => !um.deFora === !deFora)
    const cheio = doAmbiente.length >= Math.max(2, this.aoMesmoTempo)
    const cabem = deFora ? Math.max(1, this.aoMesmoTempo - 1) : this.aoMesmoTempo
    const jaTemUm = !!deFora && aPar.some(um => um.deFora === deFora)
    if (cheio || jaTemUm || aPar.length >= cabem) return null
    return deFora ? doAmbiente.length : aPar.length
  }

  /** O mais antigo de quem menos linhas ocupa. */
  private tirarDaFila(): Espera | undefined {
    let melhor = -1
    let menosLinhas = Infinity
    for (const [lugar, { opcoes }] of this.fila.entries()) {
      const linhas = this.emUsoPor(opcoes)
      if (linhas === null || linhas >= menosLinhas) continue
      melhor = lugar
      menosLinhas = linhas
    }
    const [espera] = melhor < 0 ? [] : this.fila.splice(melhor, 1)
    const { ambiente, deFora } = espera?.opcoes ?? {}
    const ehDele = ({ opcoes }: Espera) => Number(opcoes.deFora === deFora && opcoes.ambiente === ambiente)
    // O que ele mandou a mais fica para depois dos outros: quem assina com um só arquivo não espera por todos os dele.
    if (deFora) this.fila.sort((a, b) => ehDele(a) - ehDele(b))
    return espera
  }

  /** Copiar um pedido grande prende esta linha: entre um e outro, outro tanto é de quem espera. */
  private distribuir(descansoMs = 0): void {
    if (this.distribuindo) return
    this.distribuindo = true
    setTimeout(() => {
      this.distribuindo = false
      const desde = performance.now()
      if (this.entregarUm()) this.distribuir(performance.now() - desde)
    }, descansoMs)
  }

  private entregarUm(): boolean {
    if (this.fechado || this.emCurso.size >= LINHAS) return false
    const espera = this.tirarDaFila()
    if (!espera) return false
    try {
      const linha = this.tomarLivre() ?? this.abrir()
      this.emCurso.set(linha, espera)
      linha.postMessage(espera.pedido)
    } catch (erro) {
      this.parar(espera, erro)
    }
    return true
  }

  private async ouvir(linha: Worker, aviso: AvisoDaLinha): Promise<void> {
    const espera = this.emCurso.get(linha)
    if (!espera) return
    const { opcoes, pronto, falhou } = espera
    try {
      if ('andou' in aviso) return opcoes.aoAndar?.(aviso.andou)
      if ('parte' in aviso) {
        await opcoes.aoReceber?.(decodificar<never>(aviso.parte))
        return linha.postMessage(PARTE_TRATADA)
      }
    } catch (erro) {
      return this.parar(espera, erro)
    }
    if ('saida' in aviso) pronto(decodificar(aviso.saida))
    else falhou('recusa' in aviso ? doTransito(aviso.recusa) : aviso.defeito)
    this.emCurso.delete(linha)
    this.livres.set(linha, setTimeout(() => void linha.terminate(), GUARDAR_SEM_USO_MS).unref())
    this.distribuir()
  }

  /** Uma conta em curso não ouve ninguém: a linha acaba com ela, e abre-se outra. */
  private parar(espera: Espera, motivo: unknown): void {
    espera.falhou(motivo)
    const lugar = this.fila.indexOf(espera)
    if (lugar >= 0) this.fila.splice(lugar, 1)
    for (const [linha, sua] of this.emCurso)
      if (sua === espera) {
        this.emCurso.delete(linha)
        void linha.terminate()
      }
    this.distribuir()
  }

  async fechar(): Promise<void> {
    this.fechado = true
    const linhas = [...this.livres.keys(), ...this.emCurso.keys()]
    for (const espera of [...this.fila, ...this.emCurso.values()]) espera.falhou(fechando())
    this.fila.length = 0
    await Promise.all(linhas.map(linha => linha.terminate()))
  }
}

const fechando = () => new ErroDaNuvem('unavailable', 'O servidor está fechando. Tente de novo em instantes.')
