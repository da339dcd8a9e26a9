import { colecaoDoDocumento, idDoCaminho } from '../comum/caminhos'
import { CAMPO_ID, type ConsultaCrua, chaveDaConsulta, responder } from '../comum/consulta'
import { type CodigoDeErro, doTransito, ErroDaNuvem } from '../comum/erros'
import { conferirGravacao, type Escrita, type Gravacao } from '../comum/escrita'
import type { DoCliente, DoServidor } from '../comum/protocolo'
import { decodificar } from '../comum/valores'
import { Canal, type LigacaoDoCanal } from './canal'
import { type ContaGuardada, Disco, type LugarDaConta, soUmDocumento } from './disco'
import { type Assinante, Escuta, FALHAS_SEGUIDAS } from './escuta'
import { conferirTamanho, type EscritaRecusada, Fila, type OpcoesDaGravacao } from './fila'
import type { Banco } from './referencias'
import { esperar, proximaTarefa } from './tarefas'
import type { Conhecido, Vista } from './vista'

/** Ouve que horas são no servidor, quando se sabe, e dá o que corrigir no que esta conta ainda não mandou deste aparelho. */
export type AcertarOQueEspera = (agora: number | undefined, uid: string) => ((escrita: Escrita) => Escrita) | null

export interface OpcoesDoNucleo {
  uid: string
  /** O nome do banco local desta conta; nulo trabalha só com a memória. */
  disco: string | null
  /** Resolve quando esta mesma conta, que saiu e volta, acabou de largar o aparelho. */
  aparelhoLivre?: Promise<void> | undefined
  /** Em testes: mudar no lugar um dado lido é erro na hora, e não uma tela errada depois. */
  congelar: boolean
  canal: Pick<LigacaoDoCanal, 'url' | 'criarSoquete' | 'token' | 'ambiente'>
  aoMudarConexao: () => void
  aoGravar: (escritas: readonly Escrita[]) => void
  acertarOQueEspera: AcertarOQueEspera
  aoRecusarGuardada: (recusa: EscritaRecusada) => void
  aoMudarEspera: () => void
}

type SemNumero<T> = T extends { n: number } ? Omit<T, 'n'> : never
type Pedido = SemNumero<DoCliente>

interface Pendente {
  pedido: Pedido
  cumprir: (resposta: DoServidor) => void
  recusar: (erro: Error) => void
}

interface Chegada {
  mensagem: DoServidor
  /** Quantos envios esta página tinha feito quando ela chegou: o que saiu depois não pode estar nela. */
  envios: number
}

const FATIA_MS = 8
const SOLTA_MS = 60_000
const SOLTAS = 200
const GUARDAR_MS = 1_000
const ADIAMENTOS_DE_GUARDAR = 30
/** Numa lista de milhares que não para de mudar, guardar a cópia toma no máximo um décimo do tempo da página. */
const DESCANSO_DE_GUARDAR = 10
const GUARDAR_NO_MAXIMO_EM_MS = 30_000
const ESPERA_DA_LEITURA_MS = 10_000
const ESPERA_DA_GRAVACAO_MS = 60_000
const LEITURA_GUARDADA = 500
const PASSAGEIROS = new Set<CodigoDeErro>(['unavailable', 'resource-exhausted', 'deadline-exceeded', 'internal'])
const INSISTIR_NO_MAXIMO_EM_MS = 30_000

const semCopia = (): ErroDaNuvem =>
  new ErroDaNuvem('unavailable', 'Sem conexão com o servidor, e este aparelho não tem cópia do que foi pedido.')
const foiEmbora = (): ErroDaNuvem => new ErroDaNuvem('cancelled', 'A página saiu desta conta antes de terminar.')
const semRede = (): ErroDaNuvem =>
  new ErroDaNuvem('unavailable', 'Isto só se faz com conexão. Confira a internet e tente de novo.')

/** O banco de uma conta nesta página: uma conexão, as consultas abertas, a cópia do aparelho e a fila de escritas. */
export class Nucleo {
  readonly fila: Fila
  readonly canal: Canal
  private disco: Disco | null = null
  private readonly carregado: Promise<void>
  private readonly escutas = new Map<string, Escuta>()
  private readonly porNumero = new Map<number, Escuta>()
  private readonly pendentes = new Map<number, Pendente>()
  private chegadas: Chegada[] = []
  private numero = 0
  private historia: string | undefined
  /** A do aparelho, até esta página entrar. */
  private historiaGuardada: string | undefined
  private trabalhando = false
  private emissaoMarcada = false
  private relogioDeGuardar: ReturnType<typeof setTimeout> | undefined
  private esperaParaGuardar = GUARDAR_MS
  private adiamentos = 0
  private guardando: Promise<void> = Promise.resolve()
  private readonly relogioDaLimpeza: ReturnType<typeof setInterval>
  private fechado = false
  private readonly historiaConferida: Promise<void>
  private aoConferirHistoria = () => {}
  /** Os ambientes de que se esqueceram as contas: as que esta página já tinha lido, ou ia guardar, também não valem. */
  private readonly semContas = new Set<string>()
  /** Resolve quando o aparelho já não está sendo usado por esta conta. */
  terminado: Promise<void> = Promise.resolve()

  constructor(
    private readonly banco: Banco,
    private readonly opcoes: OpcoesDoNucleo,
  ) {
    this.historiaConferida = new Promise(conferida => {
      this.aoConferirHistoria = conferida
    })
    this.canal = new Canal({
      ...opcoes.canal,
      historia: async () => {
        await this.carregado
        return this.historia ?? this.historiaGuardada
      },
      aoEntrar: ({ historia, vale = {}, agora }) => {
        opcoes.aoMudarConexao()
        void this.aoEntrar(historia, vale, opcoes.acertarOQueEspera(agora, opcoes.uid))
      },
      aoReceber: mensagem => this.receber(mensagem),
      aoCair: () => {
        opcoes.aoMudarConexao()
        this.aoCair()
      },
      aoMudarAcesso: () => {
        for (const escuta of this.escutas.values()) escuta.esquecer()
        for (const ambiente of this.ambientesAbertos()) this.esquecerContas(ambiente)
      },
    })
    this.fila = new Fila(opcoes.disco ?? `nuvem:memoria:${opcoes.uid}`, {
      enviar: gravacao => this.enviarGravacao(gravacao),
      aoMudar: colecoes => this.sujar(colecoes),
      alcancar: seqs => this.alcancar(seqs),
      aoGravar: opcoes.aoGravar,
      aoRecusarGuardada: opcoes.aoRecusarGuardada,
      aoMudarEspera: opcoes.aoMudarEspera,
    })
    this.carregado = this.carregar()
    this.relogioDaLimpeza = setInterval(() => this.largarSoltas(), SOLTA_MS / 4)
    globalThis.document?.addEventListener('visibilitychange', this.aoEsconder)
    this.canal.ligar()
  }

  private async carregar(): Promise<void> {
    await this.opcoes.aparelhoLivre
    this.disco = this.opcoes.disco ? await Disco.abrir(this.opcoes.disco) : null
    this.historiaGuardada = await this.disco?.lerHistoria().catch(() => undefined)
    await this.fila.carregar(this.disco)
    if (!this.fechado) void this.disco?.limparAntigas().catch(() => {})
  }

  // ─── Escutas ───

  assinar(consulta: ConsultaCrua, assinante: Assinante): () => void {
    const escuta = this.abrir(consulta)
    const avisarDoAtraso = () => escuta.atrasada && this.opcoes.aoMudarConexao()
    escuta.assinantes.add(assinante)
    escuta.soltaDesde = 0
    avisarDoAtraso()
    // Já se sabe a resposta: a tela a recebe sem esperar nada.
    if (escuta.conhecida) this.marcarEmissao()
    return () => {
      if (!escuta.assinantes.delete(assinante) || escuta.assinantes.size) return
      escuta.soltaDesde = Date.now()
      avisarDoAtraso()
      const soltas = [...this.escutas.values()].filter(e => e.soltaDesde)
      if (soltas.length > SOLTAS) this.largar(soltas.sort((a, b) => a.soltaDesde - b.soltaDesde)[0]!)
    }
  }

  private abrir(consulta: ConsultaCrua): Escuta {
    const chave = chaveDaConsulta(consulta)
    const aberta = this.escutas.get(chave)
    if (aberta) return aberta
    const escuta = new Escuta(this.banco, consulta, this.opcoes.congelar)
    this.escutas.set(chave, escuta)
    void this.comecar(escuta)
    return escuta
  }

  private async comecar(escuta: Escuta): Promise<void> {
    const provisoria = this.deduzir(escuta.consulta)
    if (provisoria) {
      escuta.usarCopia(provisoria)
      this.marcarEmissao()
    }
    await this.carregado
    if (!provisoria) {
      const { historia } = this
      const copia = await this.lerDoDisco(escuta.consulta)
      if (copia) escuta.usarCopia(historia === this.historia ? copia : { ...copia, seq: 0 })
    }
    escuta.procurada = true
    if (this.escutas.get(escuta.chave) !== escuta) return
    this.marcarEmissao()
    this.ouvir(escuta)
  }

  private async lerDoDisco(consulta: ConsultaCrua) {
    if (!this.disco) return null
    try {
      const exata = await this.disco.lerCopia(chaveDaConsulta(consulta))
      if (exata) return exata
      if (soUmDocumento(consulta)) {
        const achado = await this.disco.procurarDocumento(consulta.colecao, String(consulta.filtros[0]![2]))
        return achado && { ...achado, seq: 0 }
      }
      const inteira = await this.disco.lerCopia(chaveDaConsulta(colecaoInteira(consulta)))
      return inteira && { seq: 0, acesso: '', docs: responder(consulta, inteira.docs) }
    } catch {
      return null
    }
  }

  /** A resposta que uma lista já aberta permite dar na hora, até o servidor confirmar. */
  private deduzir(consulta: ConsultaCrua) {
    const inteira = this.escutas.get(chaveDaConsulta(colecaoInteira(consulta)))
    if (inteira?.conhecida && inteira.consulta !== consulta && inteira.chave !== chaveDaConsulta(consulta))
      return { seq: 0, acesso: '', docs: responder(consulta, inteira.documentos()) }
    if (!soUmDocumento(consulta)) return null
    const id = String(consulta.filtros[0]![2])
    const conhecido = this.conhecidoFora(consulta.colecao, id)
    return conhecido ? { seq: 0, acesso: '', docs: [{ id, versao: conhecido.versao, dados: conhecido.dados }] } : null
  }

  private conhecidoFora(colecao: string, id: string): Conhecido | undefined {
    let melhor: Conhecido | undefined
    for (const escuta of this.escutas.values()) {
      if (escuta.colecao !== colecao) continue
      const conhecido = escuta.conhece(id)
      if (conhecido && (!melhor || conhecido.versao > melhor.versao)) melhor = conhecido
    }
    return melhor
  }

  /** O canal responde, e ainda assim alguma tela mostra o último que o servidor disse, e não o que há agora. */
  get temAtrasadas(): boolean {
    return [...this.escutas.values()].some(({ atrasada, assinantes }) => atrasada && assinantes.size)
  }

  private ouvir(escuta: Escuta): void {
    if (escuta.n || !this.canal.pronto || !this.historia) return
    escuta.n = ++this.numero
    this.porNumero.set(escuta.n, escuta)
    const { consulta, seq, acesso } = escuta
    this.canal.enviar({ t: 'ouvir', n: escuta.n, consulta, ...(seq && !consulta.limite ? { desde: seq, acesso } : {}) })
  }

  private largar(escuta: Escuta): void {
    if (this.escutas.get(escuta.chave) === escuta) this.escutas.delete(escuta.chave)
    if (escuta.n) {
      this.porNumero.delete(escuta.n)
      this.canal.enviar({ t: 'parar', n: escuta.n })
    }
    if (escuta.mudou.size) void this.guardarCopia(escuta)
  }

  private largarSoltas(): void {
    const limite = Date.now() - SOLTA_MS
    for (const escuta of this.escutas.values()) if (escuta.soltaDesde && escuta.soltaDesde < limite) this.largar(escuta)
  }

  // ─── Leituras de uma vez ───

  /** Do servidor quando há rede; sem ela, da cópia do aparelho. */
  async ler(consulta: ConsultaCrua, de?: 'servidor' | 'copia'): Promise<Vista> {
    if (de !== 'copia') {
      try {
        const escuta = await this.lerDoServidor(consulta)
        if (escuta.documentos().length <= LEITURA_GUARDADA) void this.guardarCopia(escuta)
        return this.ver(escuta)
      } catch (erro) {
        const codigo = erro instanceof ErroDaNuvem ? erro.code : ''
        if (codigo === 'permission-denied') this.esquecerCopia(chaveDaConsulta(consulta))
        if (de === 'servidor' || codigo !== 'unavailable') throw erro
      }
    }
    return this.lerDaCopia(consulta)
  }

  private async lerDoServidor(consulta: ConsultaCrua): Promise<Escuta> {
    await this.carregado
    if (this.canal.semRede) throw semCopia()
    const escuta = new Escuta(this.banco, consulta, this.opcoes.congelar)
    await this.pedir({ t: 'ler', consulta }, ESPERA_DA_LEITURA_MS, escuta)
    return escuta
  }

  /** O documento e a versão dele no servidor, depois de tudo o que esta página já tinha mandado gravar nele. */
  async lerParaTransacao(caminho: string): Promise<Conhecido | undefined> {
    await this.carregado
    if (this.canal.semRede) throw semRede()
    await this.fila.assentar(new Set([caminho]))
    const id = idDoCaminho(caminho)
    const consulta: ConsultaCrua = { colecao: colecaoDoDocumento(caminho), filtros: [[CAMPO_ID, '==', id]], ordem: [] }
    return (await this.lerDoServidor(consulta)).conhece(id)
  }

  private async lerDaCopia(consulta: ConsultaCrua): Promise<Vista> {
    await this.carregado
    const aberta = this.escutas.get(chaveDaConsulta(consulta))
    if (aberta?.conhecida) return this.ver(aberta)
    const escuta = new Escuta(this.banco, consulta, this.opcoes.congelar)
    const copia = this.deduzir(consulta) ?? (await this.lerDoDisco(consulta))
    if (copia) escuta.usarCopia(copia)
    const vista = this.ver(escuta)
    // Um documento criado aqui e ainda não enviado também é conhecido.
    if (!copia && !vista.docs.length) throw semCopia()
    return vista
  }

  async contar(consulta: ConsultaCrua): Promise<number> {
    await this.carregado
    if (this.canal.semRede) return (await this.lerDaCopia(consulta)).docs.length
    const resposta = await this.pedir({ t: 'contar', consulta }, ESPERA_DA_LEITURA_MS)
    return resposta.t === 'contagem' ? resposta.total : 0
  }

  // ─── Escritas ───

  async gravar(escritas: Escrita[], opcoes?: OpcoesDaGravacao): Promise<void> {
    if (escritas.length) await this.fila.adicionar(escritas, opcoes)
  }

  /** Sem fila: para o que só vale conferido pelo servidor agora. Se a conexão cair no meio, repete com o mesmo id. */
  async gravarAgora(gravacao: Gravacao): Promise<void> {
    conferirTamanho(gravacao.escritas)
    await this.fila.assentar(new Set(gravacao.escritas.map(e => e.caminho)))
    if (this.canal.semRede) throw semRede()
    await this.pedir({ t: 'gravar', gravacao: conferirGravacao(gravacao) }, ESPERA_DA_GRAVACAO_MS)
    this.opcoes.aoGravar(gravacao.escritas)
  }

  private enviarGravacao(gravacao: Gravacao): number | null {
    const n = ++this.numero
    return this.canal.enviar({ t: 'gravar', n, gravacao }) ? n : null
  }

  private async alcancar(seqs: Record<string, number>): Promise<void> {
    if (!this.canal.pronto) return
    await Promise.all(
      Object.entries(seqs).map(async ([ambiente, seq]) => {
        await this.pedir({ t: 'alcancar', ambiente, seq }, ESPERA_DA_LEITURA_MS)
        this.avancar(ambiente, seq)
      }),
    ).catch(() => {})
    this.emitir()
  }

  /** O que ficou por gravar no ambiente anterior espera a volta a ele: no novo seria recusado. */
  trocarAmbiente(ambiente: string | undefined): void {
    this.fila.ambiente = ambiente
    this.canal.recomecar()
  }

  // ─── Conexão ───

  private pedir(pedido: Pedido, prazo: number, escuta?: Escuta): Promise<DoServidor> {
    const n = ++this.numero
    return new Promise<DoServidor>((cumprir, recusar) => {
      if (this.fechado) return recusar(foiEmbora())
      const relogio = setTimeout(() => {
        this.pendentes.delete(n)
        this.porNumero.delete(n)
        recusar(new ErroDaNuvem('unavailable', 'O servidor não respondeu a tempo. Confira a internet e tente de novo.'))
      }, prazo)
      const acabar = () => {
        clearTimeout(relogio)
        this.pendentes.delete(n)
        this.porNumero.delete(n)
      }
      this.pendentes.set(n, {
        pedido,
        cumprir: resposta => {
          acabar()
          cumprir(resposta)
        },
        recusar: erro => {
          acabar()
          recusar(erro)
        },
      })
      if (escuta) this.porNumero.set(n, escuta)
      this.canal.enviar({ ...pedido, n } as DoCliente)
    })
  }

  private async aoEntrar(
    historia: string,
    vale: Record<string, number>,
    acertar: ReturnType<AcertarOQueEspera>,
  ): Promise<void> {
    // O que já estava em voo vai primeiro: as respostas seguintes já o trazem contado.
    for (const [n, { pedido }] of this.pendentes) this.canal.enviar({ ...pedido, n } as DoCliente)
    await this.carregado
    if (acertar) this.fila.acertar(acertar)
    await this.conferirHistoria(historia, vale)
    if (!this.canal.pronto) return
    this.fila.conectar()
    for (const escuta of this.escutas.values()) this.ouvir(escuta)
  }

  /** Se o servidor foi refeito de uma cópia de segurança, o que se leu depois dela não quer dizer nada para ele. */
  private async conferirHistoria(historia: string, vale: Record<string, number>): Promise<void> {
    const conhecida = this.historia ?? this.historiaGuardada
    if (historia === this.historia) return
    await this.disco?.trocarHistoria(conhecida, historia, vale).catch(() => {})
    this.historia = historia
    this.aoConferirHistoria()
    if (conhecida === historia) return
    for (const escuta of this.escutas.values()) {
      if (escuta.seq <= (vale[escuta.ambiente] ?? 0)) continue
      escuta.esquecer()
      this.esquecerContas(escuta.ambiente)
    }
    this.fila.esquecerConfirmadas(vale)
  }

  private aoCair(): void {
    this.chegadas = []
    this.fila.desconectar()
    for (const escuta of this.escutas.values()) escuta.soltar()
    for (const [n, escuta] of this.porNumero)
      if (this.pendentes.has(n)) escuta.soltar()
      else this.porNumero.delete(n)
    this.marcarEmissao()
    if (!this.canal.semRede) return
    // Quem lia fica com a cópia, em vez de esperar a rede.
    for (const { pedido, recusar } of [...this.pendentes.values()])
      if (pedido.t === 'ler' || pedido.t === 'contar') recusar(semCopia())
  }

  private receber(mensagem: DoServidor): void {
    if (mensagem.t === 'gravado') this.fila.anotarResposta(mensagem.n, mensagem.seqs)
    if (mensagem.t === 'erro') this.fila.anotarResposta(mensagem.n)
    this.chegadas.push({ mensagem, envios: this.fila.quantosEnvios })
    void this.trabalhar()
  }

  /** Em fatias, com uma emissão por fatia: quem volta depois de milhares de mudanças continua podendo tocar na tela. */
  private async trabalhar(): Promise<void> {
    if (this.trabalhando) return
    this.trabalhando = true
    while (this.chegadas.length && !this.emDuvida(this.chegadas[0]!)) {
      const lote = this.chegadas
      const prazo = performance.now() + FATIA_MS
      let feitas = 0
      do this.atender(lote[feitas++]!.mensagem)
      while (feitas < lote.length && performance.now() < prazo && !this.emDuvida(lote[feitas]!))
      if (this.chegadas === lote) this.chegadas = lote.slice(feitas)
      this.emitir()
      await proximaTarefa()
    }
    this.trabalhando = false
    if (this.chegadas.length) setTimeout(() => void this.trabalhar(), 250)
  }

  private emDuvida({ mensagem, envios }: Chegada): boolean {
    if (mensagem.t === 'retrato') {
      const colecao = this.porNumero.get(mensagem.n)?.colecao
      return !!colecao && this.fila.emDuvida((_, colecoes) => colecoes.has(colecao), envios)
    }
    if (mensagem.t !== 'mudou') return false
    return this.fila.emDuvida(
      caminhos =>
        mensagem.escutas.some(({ n, docs, sairam }) => {
          const colecao = this.porNumero.get(n)?.colecao
          return (
            docs.some(d => caminhos.has(`${colecao}/${d.id}`)) || sairam.some(id => caminhos.has(`${colecao}/${id}`))
          )
        }),
      envios,
    )
  }

  private atender(m: DoServidor): void {
    switch (m.t) {
      case 'retrato': {
        const escuta = this.porNumero.get(m.n)
        if (!escuta) return
        escuta.receberParte(m.inteira, decodificar(m.docs), m.sairam)
        if (!m.fim) return
        const voltou = escuta.atrasada
        escuta.terminarRetrato(m.seq, m.acesso)
        if (voltou) this.opcoes.aoMudarConexao()
        this.pendentes.get(m.n)?.cumprir(m)
        this.marcarParaGuardar(escuta)
        const confirmada = this.fila.confirmadaAte(escuta.colecao, escuta.ambiente)
        if (confirmada > m.seq) void this.alcancar({ [escuta.ambiente]: confirmada })
        return
      }
      case 'mudou':
        for (const { n, docs, sairam } of m.escutas) {
          const escuta = this.porNumero.get(n)
          if (!escuta) continue
          escuta.mudar(decodificar(docs), sairam)
          escuta.avancar(m.seq)
          this.marcarParaGuardar(escuta)
        }
        return
      case 'gravado':
        for (const [ambiente, seq] of Object.entries(m.seqs)) this.avancar(ambiente, seq)
        if (this.fila.ehResposta(m.n)) this.fila.aceita(m.n, m.seqs)
        else this.pendentes.get(m.n)?.cumprir(m)
        return
      case 'erro':
        if (this.fila.ehResposta(m.n)) this.fila.recusada(m.n, m.erro)
        else if (this.pendentes.has(m.n)) this.pendentes.get(m.n)!.recusar(doTransito(m.erro))
        else this.falhar(m.n, doTransito(m.erro))
        return
      case 'contagem':
      case 'alcancou':
        this.pendentes.get(m.n)?.cumprir(m)
    }
  }

  private falhar(n: number, erro: ErroDaNuvem): void {
    const escuta = this.porNumero.get(n)
    if (!escuta) return
    this.porNumero.delete(n)
    escuta.soltar()
    if (PASSAGEIROS.has(erro.code) && (++escuta.falhas < FALHAS_SEGUIDAS || escuta.temResposta)) {
      if (escuta.falhas === FALHAS_SEGUIDAS) this.opcoes.aoMudarConexao()
      void esperar(Math.min(500 * 2 ** escuta.falhas, INSISTIR_NO_MAXIMO_EM_MS)).then(() => {
        if (this.escutas.get(escuta.chave) === escuta) this.ouvir(escuta)
      })
      return
    }
    this.escutas.delete(escuta.chave)
    if (escuta.atrasada) this.opcoes.aoMudarConexao()
    if (erro.code === 'permission-denied') {
      this.esquecerCopia(escuta.chave)
      // Do que ela nunca pôde ler não saiu nenhuma.
      if (escuta.conhecida) this.esquecerContas(escuta.ambiente)
    }
    for (const assinante of escuta.assinantes) avisar(() => assinante.aoFalhar(erro))
  }

  /** O que esta pessoa já não pode ler também não fica guardado no aparelho dela. */
  private esquecerCopia(chave: string): void {
    const esquecer = () => this.disco?.esquecerCopia(chave).catch(() => {})
    void esquecer()
    // A que ainda se guardava chegaria ao aparelho depois disto.
    this.guardando = this.guardando.then(esquecer)
  }

  /** A quem já não entra o servidor recusa o que está aberto, e só isso: o que leu antes, noutras telas, ninguém volta a pedir. */
  async esquecerOQueNaoEstaAberto(): Promise<void> {
    await this.carregado
    this.guardando = this.guardando
      .then(() => this.disco?.esquecerAsOutras(chave => this.escutas.has(chave)))
      .catch(() => {})
    return this.guardando
  }

  private avancar(ambiente: string, seq: number): void {
    for (const escuta of this.porNumero.values()) if (escuta.ambiente === ambiente) escuta.avancar(seq)
  }

  // ─── Telas ───

  private sujar(colecoes: Iterable<string>): void {
    const quais = new Set(colecoes)
    for (const escuta of this.escutas.values()) if (quais.has(escuta.colecao)) escuta.suja = true
    this.marcarEmissao()
  }

  private marcarEmissao(): void {
    if (this.emissaoMarcada) return
    this.emissaoMarcada = true
    queueMicrotask(() => this.emitir())
  }

  private ver(escuta: Escuta): Vista {
    return escuta.ver(this.fila.sobre(escuta.colecao, escuta.ambiente, escuta.seq), id =>
      this.conhecidoFora(escuta.colecao, id),
    )
  }

  /** Primeiro todas as respostas, depois todos os avisos: o que um commit mudou aparece junto em toda parte. */
  private emitir(): void {
    this.emissaoMarcada = false
    if (this.fechado) return
    const avisos: (() => void)[] = []
    for (const escuta of this.escutas.values()) {
      if (!escuta.assinantes.size) continue
      const vista = this.ver(escuta)
      // "Nada aqui" só se diz quando é verdade, ou quando não há a quem perguntar.
      if (!escuta.emDia && !vista.docs.length && !escuta.atrasada && !(this.canal.semRede && escuta.procurada)) continue
      for (const assinante of escuta.assinantes) {
        const aviso = assinante.aoVer(vista)
        if (aviso) avisos.push(() => escuta.assinantes.has(assinante) && aviso())
      }
    }
    for (const aviso of avisos) avisar(aviso)
  }

  // ─── Cópia do aparelho ───

  private marcarParaGuardar(escuta: Escuta): void {
    if (!this.disco || !this.escutas.has(escuta.chave)) return
    this.relogioDeGuardar ??= setTimeout(() => void this.guardarDescansando(), this.esperaParaGuardar)
  }

  private async guardarDescansando(): Promise<void> {
    // A tela espera pelas respostas que ainda vêm a caminho, e ninguém espera pela cópia.
    const aCaminho = [...this.porNumero.values()].some(({ emDia }) => !emDia)
    if (aCaminho && this.adiamentos++ < ADIAMENTOS_DE_GUARDAR) {
      this.relogioDeGuardar = setTimeout(() => void this.guardarDescansando(), GUARDAR_MS)
      return
    }
    this.adiamentos = 0
    const comeco = Date.now()
    await this.guardarCopias()
    const descanso = (Date.now() - comeco) * DESCANSO_DE_GUARDAR
    this.esperaParaGuardar = Math.min(Math.max(GUARDAR_MS, descanso), GUARDAR_NO_MAXIMO_EM_MS)
  }

  /** Já, o que o aparelho só guardaria com a página em descanso. */
  guardarCopias(): Promise<void> {
    clearTimeout(this.relogioDeGuardar)
    this.relogioDeGuardar = undefined
    for (const escuta of this.escutas.values())
      if (escuta.emDia && (escuta.mudou.size || !escuta.guardadaAte)) void this.guardarCopia(escuta)
    return this.guardando
  }

  private guardarCopia(escuta: Escuta): Promise<void> {
    const { consulta, seq, acesso, mudou, guardadaAte } = escuta
    const docs = escuta.documentos()
    escuta.mudou = new Set()
    escuta.guardadaAte = seq
    this.guardando = this.guardando
      .then(() =>
        this.disco?.guardarCopia({
          consulta,
          seq,
          acesso,
          docs,
          mudou: guardadaAte ? { desde: guardadaAte, ids: mudou } : undefined,
        }),
      )
      .catch(() => {
        // Disco cheio ou fechado: a próxima vez grava tudo.
        escuta.guardadaAte = 0
      })
    return this.guardando
  }

  // ─── Contas feitas do que se leu ───

  /** Nula também onde nada fica guardado. Antes de o servidor dizer que história conta, não se sabe se ela ainda vale. */
  async lerConta(lugar: LugarDaConta): Promise<ContaGuardada | null> {
    await this.historiaConferida
    if (!this.contasValem(lugar)) return null
    return this.disco?.lerConta(lugar).catch(() => null) ?? null
  }

  /** Se o que já se leu delas, nesta página, ainda se pode usar. */
  contasValem({ ambiente }: LugarDaConta): boolean {
    return !this.fechado && !this.semContas.has(ambiente)
  }

  /** Fica ao lado da cópia do que ela leu, e vai embora com ela. */
  guardarConta(lugar: LugarDaConta, conta: ContaGuardada): Promise<void> {
    // A tela de quem saiu, ou perdeu o acesso, ainda a traria de volta ao aparelho que se está a limpar.
    if (!this.contasValem(lugar)) return Promise.resolve()
    const lidas = [...this.escutas.values()].filter(({ ambiente }) => ambiente === lugar.ambiente)
    const seq = Math.max(0, ...lidas.map(escuta => escuta.seq))
    this.guardando = this.guardando.then(() => this.disco?.guardarConta(lugar, seq, conta)).catch(() => {})
    return this.guardando
  }

  private esquecerContas(ambiente: string): void {
    if (this.semContas.has(ambiente)) return
    this.semContas.add(ambiente)
    this.guardando = this.guardando.then(() => this.disco?.esquecerContas(ambiente)).catch(() => {})
  }

  private ambientesAbertos(): Set<string> {
    return new Set([...this.escutas.values()].map(({ ambiente }) => ambiente))
  }

  private readonly aoEsconder = () => {
    if (document.visibilityState === 'hidden') void this.guardarCopias()
  }

  // ─── Fim ───

  /**
   * Para tudo e devolve as telas que ainda ouvem, para quem assumir a página. Quando é a conta que sai, nada dela fica
   * no aparelho, a não ser as escritas que ainda esperam o servidor.
   */
  fechar(sairDaConta = false): { consulta: ConsultaCrua; assinante: Assinante }[] {
    this.fechado = true
    // Quem ainda espera por uma conta fica a saber que não a há.
    this.aoConferirHistoria()
    clearTimeout(this.relogioDeGuardar)
    clearInterval(this.relogioDaLimpeza)
    globalThis.document?.removeEventListener('visibilitychange', this.aoEsconder)
    this.canal.desligar()
    this.fila.fechar()
    for (const { recusar } of [...this.pendentes.values()]) recusar(foiEmbora())
    this.terminado = this.carregado
      .then(() => this.guardando)
      .then(() => this.largarDisco(sairDaConta))
      .catch(() => {})
    return [...this.escutas.values()].flatMap(({ consulta, assinantes }) =>
      [...assinantes].map(assinante => ({ consulta, assinante })),
    )
  }

  private async largarDisco(sairDaConta: boolean): Promise<void> {
    const { disco, fila } = this
    if (!disco) return
    // Outra aba desta conta pode ter acabado de guardar o que esta ainda não conhece.
    const guardadas = sairDaConta && !fila.porGuardarAoSair.length ? await disco.lerFila() : null
    if (guardadas?.every(({ seqs }) => seqs)) return disco.apagar()
    if (sairDaConta) {
      fila.esquecerConfirmadas()
      await disco.esquecerCopias().catch(() => {})
    }
    await disco.fechar()
    if (!sairDaConta || !fila.porGuardarAoSair.length) return
    // E a que saiu primeiro pode ter apagado o banco por baixo desta.
    const inteiro = await Disco.abrir(this.opcoes.disco!)
    await inteiro?.guardarNaFila(fila.porGuardarAoSair)
    await inteiro?.fechar()
  }

  /** Antes de sair da conta, um tempo para a fila chegar ao servidor. */
  async assentar(): Promise<void> {
    await this.carregado
    if (this.canal.pronto) await this.esvaziarFila(5_000)
  }

  /** Se tudo o que esperava neste aparelho chegou ao servidor dentro do prazo. */
  async esvaziarFila(prazoMs: number): Promise<boolean> {
    await this.carregado
    return Promise.race([this.fila.assentar().then(() => true), esperar(prazoMs).then(() => false)])
  }
}

const colecaoInteira = ({ colecao }: ConsultaCrua): ConsultaCrua => ({ colecao, filtros: [], ordem: [] })

function avisar(aviso: () => void): void {
  try {
    aviso()
  } catch (erro) {
    console.error('[banco] uma tela falhou ao receber os dados:', erro)
  }
}
