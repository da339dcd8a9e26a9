import { setImmediate as proximaVolta } from 'node:timers/promises'
import { ErroDaNuvem } from '../comum/erros'
import { decodificar } from '../comum/valores'
import { CONTAS, type Conta, SESSOES, type Sessao } from './contas/contas'
import type { Equipe } from './contas/equipe'
import type { ConteudoDoToken } from './contas/tokens'
import type { Espelho, Espelhos } from './espelhos'
import type { Ator, Salas } from './salas'

const GUARDAR_SEM_USO_MS = 60_000
const MAIOR_ESPERA_MS = 3_600_000

interface DeQueSeMonta {
  espelhos: Espelhos
  equipe: Equipe
  quemAge: Salas['quemAge']
}

/** Uma pessoa num ambiente, com o que ela pode sempre em dia: perfil, grupos e conta entram por commits. */
export class Pessoa {
  private montado!: Ator
  private vencimento?: NodeJS.Timeout
  estranha = true
  readonly ouvintes = new Set<() => void>()
  private usos = 0
  private relogio?: NodeJS.Timeout
  private readonly abertos = new Map<string, Espelho>()
  private pronta: Promise<unknown> = Promise.resolve()
  private ultimaVez: Promise<void> = Promise.resolve()

  constructor(
    readonly uid: string,
    private readonly pedido: string,
    /** Só de quem visita: o que ela pode depende da sessão, e cada sessão é uma pessoa. */
    private readonly sessao: string | null,
    private readonly meios: DeQueSeMonta,
    private readonly aoEsquecer: () => void,
  ) {
    this.montar()
  }

  get ator(): Ator {
    if (this.montado.valeAte !== undefined && this.montado.valeAte <= Date.now()) this.aoMudar()
    return this.montado
  }

  /** Vazio enquanto o ambiente pedido não a admite. */
  get ambiente(): string {
    return this.ator.orgId
  }

  private ler(caminho: string): Espelho {
    let espelho = this.abertos.get(caminho)
    if (!espelho) {
      espelho = this.meios.espelhos.abrir(caminho, this.aoMudar)
      this.abertos.set(caminho, espelho)
    }
    return espelho
  }

  private readonly aoMudar = (): void => {
    this.montar()
    for (const ouvinte of this.ouvintes) ouvinte()
  }

  private montar(): void {
    const { uid, abertos } = this
    const jaAbertos = abertos.size
    const guardada = this.ler(`${CONTAS}/${uid}`).dados as unknown as Conta | null
    const ativa = guardada && !guardada.desativada ? guardada : null
    // A conta desativada ou apagada já não traz as marcas que a faziam visita: não pode passar por gente da casa.
    const ambiente = this.sessao && !ativa ? '' : this.pedido
    const conta = {
      uid,
      email: guardada?.emailVerificado ? guardada.email : null,
      anonima: guardada?.anonima ?? true,
      marcas: ativa?.marcas ?? {},
      daEquipe: !!ativa && this.meios.equipe.atende(ativa, ambiente),
      ativa: !!ativa,
      segundoFatorEm: this.segundoFatorEm(),
    }
    this.estranha = !ambiente && conta.anonima && !conta.daEquipe
    this.montado = this.meios.quemAge(conta, ambiente, caminho =>
      ambiente ? this.ler(caminho ? `orgs/${ambiente}/${caminho}` : `orgs/${ambiente}`).docs : new Map(),
    )
    this.marcarVencimento()
    if (abertos.size === jaAbertos) return
    this.pronta = Promise.all([...abertos.values()].map(e => e.pronto)).then(this.aoMudar)
    this.pronta.catch(this.aoEsquecer)
  }

  private segundoFatorEm(): number | null {
    const sessao = this.sessao && this.ler(`${SESSOES}/${this.sessao}`).dados
    return (sessao && decodificar<Sessao>(sessao).segundoFatorEm?.toMillis()) || null
  }

  /** Quem só escuta não pede nada: sem o relógio, continuaria recebendo depois do prazo. */
  private marcarVencimento(): void {
    clearTimeout(this.vencimento)
    const { valeAte } = this.montado
    if (valeAte === undefined) return
    this.vencimento = setTimeout(this.aoMudar, Math.min(valeAte - Date.now(), MAIOR_ESPERA_MS))
    this.vencimento.unref()
  }

  /** Resolve quando o ator já foi montado com tudo o que pediu para ler. */
  async emDia(): Promise<void> {
    for (let esperada: unknown; esperada !== this.pronta; ) {
      esperada = this.pronta
      await esperada
    }
  }

  /**
   * Uma resposta desta pessoa, ou uma parte dela, em cada volta do processo, sejam quantas forem as ligações: centenas juntas
   * fariam esperar toda a gente.
   */
  suaVez(): Promise<void> {
    this.ultimaVez = this.ultimaVez.then(() => proximaVolta())
    return this.ultimaVez
  }

  usar(): this {
    this.usos++
    clearTimeout(this.relogio)
    return this
  }

  soltar(): void {
    if (--this.usos > 0) return
    this.relogio = setTimeout(() => this.esquecer(), GUARDAR_SEM_USO_MS)
    this.relogio.unref()
  }

  esquecer(): void {
    clearTimeout(this.relogio)
    clearTimeout(this.vencimento)
    for (const espelho of this.abertos.values()) this.meios.espelhos.fechar(espelho, this.aoMudar)
    this.aoEsquecer()
  }
}

export class Pessoas {
  private readonly conhecidas = new Map<string, Pessoa>()
  constructor(
    private readonly espelhos: Espelhos,
    readonly equipe: Equipe,
    private readonly salas: Pick<Salas, 'quemAge' | 'visita'>,
  ) {}

  /** Quem usa a pessoa chama `soltar` no fim. */
  async obter(quem: ConteudoDoToken, ambientePedido?: string): Promise<Pessoa> {
    const sessao = this.salas.visita(quem.marcas) ? quem.sessao : null
    const ambiente = sessao ? (ambientePedido ?? '') : this.ambienteDe(quem, ambientePedido)
    const chave = `${sessao ?? quem.uid} ${ambiente}`
    let pessoa = this.conhecidas.get(chave)
    if (!pessoa) {
      const { espelhos, equipe, salas } = this
      const meios = { espelhos, equipe, quemAge: salas.quemAge }
      pessoa = new Pessoa(quem.uid, ambiente, sessao, meios, () => this.conhecidas.delete(chave))
      this.conhecidas.set(chave, pessoa)
    }
    pessoa.usar()
    await pessoa.emDia()
    return pessoa
  }

  private ambienteDe(quem: ConteudoDoToken, pedido: string | undefined): string {
    const proprio = typeof quem.marcas.orgId === 'string' ? quem.marcas.orgId : ''
    if (pedido === undefined || pedido === proprio) return proprio
    if (this.equipe.atende(quem, pedido)) return pedido
    // Quem ainda não foi posto num ambiente conhece o padrão só de nome: entra, mas não lê nada nele.
    if (!proprio) return ''
    throw new ErroDaNuvem('permission-denied', 'Esta conta não pertence a este ambiente.')
  }
}
