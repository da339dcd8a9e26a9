import type { DoCliente, DoServidor } from '../comum/protocolo'

/** O que se usa de um WebSocket: o do navegador serve, e em testes o do pacote "ws". */
export interface Soquete {
  send(texto: string): void
  close(): void
  onopen: ((evento: never) => void) | null
  onmessage: ((evento: never) => void) | null
  onclose: ((evento: never) => void) | null
  onerror: ((evento: never) => void) | null
}

export interface LigacaoDoCanal {
  url: string
  criarSoquete: (url: string) => Soquete
  token: (renovar: boolean) => Promise<string>
  /** O ambiente escolhido por quem pode entrar em vários. */
  ambiente: () => string | undefined
  /** A última história do servidor que este aparelho viu. */
  historia: () => Promise<string | undefined>
  aoEntrar: (entrou: Extract<DoServidor, { t: 'entrou' }>) => void
  aoReceber: (mensagem: DoServidor) => void
  aoCair: () => void
  /** O acesso mudou: o que a página conhece pode já não ser dela. */
  aoMudarAcesso: () => void
}

const PRIMEIRA_ESPERA_MS = 250
const MAIOR_ESPERA_MS = 30_000
const SINAL_MS = 25_000
const SILENCIO_MS = 10_000
/** O aparelho diz que está sem rede: só um servidor neste mesmo computador ainda responderia. */
const SILENCIO_SEM_REDE_MS = 2_000
const DEMORA_MS = 4_000
const DESISTENCIA_MS = 20_000
/** Um telefone que adormeceu a meio lê a hora muito depois de ela vir. */
const VALIDADE_DA_HORA_MS = 60_000

/** A conexão de uma aba: volta sozinha, com espera crescente, e na hora quando o navegador diz que há rede. */
export class Canal {
  private soquete: Soquete | null = null
  private dentro = false
  /** Esta conexão já disse quem é e a que ambiente vem. */
  private apresentado = false
  private desligado = true
  private quedas = 0
  private demorou = false
  private recusas = 0
  private tokenUsado = ''
  private pediuEm = 0
  private relogioDaVolta: ReturnType<typeof setTimeout> | undefined
  private relogioDoSinal: ReturnType<typeof setInterval> | undefined
  private relogioDoSilencio: ReturnType<typeof setTimeout> | undefined
  private relogioDaDemora: ReturnType<typeof setTimeout> | undefined

  constructor(private readonly ligacao: LigacaoDoCanal) {}

  get pronto(): boolean {
    return this.dentro
  }

  /** Caiu e não conseguiu voltar na primeira tentativa: o que houver no aparelho é o que se tem. */
  get semRede(): boolean {
    return !this.dentro && (this.quedas > 1 || this.demorou || globalThis.navigator?.onLine === false)
  }

  ligar(): void {
    if (!this.desligado) return
    this.desligado = false
    globalThis.addEventListener?.('online', this.voltarJa)
    globalThis.addEventListener?.('offline', this.conferir)
    globalThis.document?.addEventListener('visibilitychange', this.aoVoltarParaATela)
    this.abrir()
  }

  desligar(): void {
    this.desligado = true
    globalThis.removeEventListener?.('online', this.voltarJa)
    globalThis.removeEventListener?.('offline', this.conferir)
    globalThis.document?.removeEventListener('visibilitychange', this.aoVoltarParaATela)
    clearTimeout(this.relogioDaVolta)
    this.largar()
  }

  enviar(mensagem: DoCliente): boolean {
    if (!this.dentro || !this.soquete) return false
    this.soquete.send(JSON.stringify(mensagem))
    return true
  }

  private readonly voltarJa = () => {
    this.quedas = 0
    if (this.soquete) this.conferir()
    else if (!this.desligado) this.abrir()
  }

  /** Um soquete pode parecer aberto muito depois de a rede ter sumido: pergunta e dá pouco tempo. */
  private readonly conferir = () => {
    if (!this.dentro || this.relogioDoSilencio) return
    this.enviar({ t: 'sinal' })
    const prazo = globalThis.navigator?.onLine === false ? SILENCIO_SEM_REDE_MS : SILENCIO_MS
    this.relogioDoSilencio = setTimeout(() => this.cair(), prazo)
  }

  private readonly aoVoltarParaATela = () => {
    if (document.visibilityState === 'visible') this.voltarJa()
  }

  private abrir(): void {
    clearTimeout(this.relogioDaVolta)
    if (this.soquete || this.desligado) return
    const soquete = this.ligacao.criarSoquete(this.ligacao.url)
    this.soquete = soquete
    this.apresentado = false
    const ativo = () => this.soquete === soquete
    this.relogioDaDemora = setTimeout(() => {
      this.demorou = true
      this.ligacao.aoCair()
      this.relogioDaDemora = setTimeout(() => this.cair(), DESISTENCIA_MS - DEMORA_MS)
    }, DEMORA_MS)
    soquete.onopen = () => void this.entrar(ativo)
    soquete.onmessage = ({ data }: { data: unknown }) => {
      if (ativo()) this.receber(JSON.parse(String(data)))
    }
    soquete.onclose = () => {
      if (ativo()) this.cair()
    }
    soquete.onerror = () => {}
  }

  private entrada(token: string, historia?: string): DoCliente {
    const ambiente = this.ligacao.ambiente()
    return {
      t: 'entrar',
      token,
      ...(ambiente === undefined ? {} : { ambiente }),
      ...(historia === undefined ? {} : { historia }),
    }
  }

  /** Entra outra vez, para outro ambiente ou com outro acesso. */
  recomecar(): void {
    if (this.soquete && !this.apresentado) return
    this.largar()
    this.quedas = 0
    this.abrir()
  }

  private async entrar(ativo: () => boolean): Promise<void> {
    try {
      const historia = await this.ligacao.historia()
      // Por último: um tablet que se pareia enquanto o disco abre entra já com as marcas novas.
      const token = await this.ligacao.token(this.recusas > 0)
      if (!ativo()) return
      this.tokenUsado = token
      this.apresentado = true
      this.pediuEm = Date.now()
      this.soquete!.send(JSON.stringify(this.entrada(token, historia)))
    } catch {
      if (ativo()) this.cair()
    }
  }

  private receber(mensagem: DoServidor): void {
    clearTimeout(this.relogioDoSilencio)
    this.relogioDoSilencio = undefined
    switch (mensagem.t) {
      case 'sinal':
        return
      case 'entrou': {
        if (this.dentro) return
        const demora = Date.now() - this.pediuEm
        this.dentro = true
        this.demorou = false
        this.quedas = 0
        clearTimeout(this.relogioDaDemora)
        this.recusas = 0
        this.relogioDoSinal = setInterval(() => this.manter(), SINAL_MS)
        const { agora, ...entrou } = mensagem
        this.ligacao.aoEntrar(agora && demora >= 0 && demora < VALIDADE_DA_HORA_MS ? { ...entrou, agora } : entrou)
        return
      }
      case 'saiu':
        this.recusas++
        if (this.dentro) this.ligacao.aoMudarAcesso()
        this.cair()
        return
      default:
        this.ligacao.aoReceber(mensagem)
    }
  }

  private manter(): void {
    this.conferir()
    // O token vale uma hora: o novo segue pela mesma conexão, antes que o velho vença.
    this.ligacao.token(false).then(
      token => {
        if (token === this.tokenUsado) return
        this.tokenUsado = token
        this.enviar(this.entrada(token))
      },
      () => {},
    )
  }

  private largar(): void {
    const { soquete, dentro } = this
    this.soquete = null
    this.dentro = false
    clearInterval(this.relogioDoSinal)
    clearTimeout(this.relogioDoSilencio)
    clearTimeout(this.relogioDaDemora)
    this.relogioDoSilencio = undefined
    soquete?.close()
    if (dentro) this.ligacao.aoCair()
  }

  private cair(): void {
    const estavaDentro = this.dentro
    this.largar()
    this.quedas++
    if (this.desligado) return
    const espera = Math.min(MAIOR_ESPERA_MS, PRIMEIRA_ESPERA_MS * 2 ** (this.quedas - 1))
    this.relogioDaVolta = setTimeout(() => this.abrir(), espera * (0.5 + Math.random() / 2))
    if (!estavaDentro) this.ligacao.aoCair()
  }
}
