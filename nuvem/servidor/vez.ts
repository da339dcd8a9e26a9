import { novoId } from '../comum/caminhos'
import type { Banco } from './banco'
import { comAlguemAEsperar } from './ninguemEspera'

/** Curto, e renovado enquanto se trabalha: é o tempo que um processo morto segura os outros. */
export const PRAZO_DA_VEZ_MS = 30_000

/** Uma hora gravada mais à frente do que isto é de quando o relógio do servidor estava adiantado. */
const ADIANTADA_MS = 60 * 60_000
export const deRelogioErrado = (hora: number, agora: number): boolean => hora > agora + ADIANTADA_MS

export interface Posse {
  dono: string
  ate: number
}

/** Alguém está no trabalho, ou morreu nele há instantes. */
export const temDono = ({ ate = 0 }: Partial<Posse>, agora = Date.now()): boolean =>
  ate > agora && !deRelogioErrado(ate, agora)

/** O direito de fazer um trabalho que, de todos os processos, só um faz de cada vez. */
export class Vez {
  #ate: number
  #relogio: NodeJS.Timeout | undefined
  #aRenovar: Promise<boolean> | null = null

  private constructor(
    private readonly banco: Banco,
    private readonly caminho: string,
    private readonly posse: Posse,
  ) {
    this.#ate = posse.ate
    this.manter()
  }

  /**
   * Nula quando a vez é de outro. `anotar` vê o que ficou anotado das outras vezes e diz o que anotar ao tomar esta,
   * ou desiste com nulo.
   */
  static async tomar<Notas extends object>(
    banco: Banco,
    caminho: string,
    anotar: (notas: Partial<Notas>) => Partial<Notas> | null = () => ({}),
    agora = Date.now(),
  ): Promise<Vez | null> {
    const posse = { dono: novoId(), ate: agora + PRAZO_DA_VEZ_MS }
    const tomou = await banco.transacao(async t => {
      const atual = await t.ler<Posse & Notas>(caminho)
      const notas = atual && temDono(atual, agora) ? null : anotar(atual ?? {})
      if (notas) t.mesclar(caminho, { ...notas, ...posse })
      return notas !== null
    })
    return tomou ? new Vez(banco, caminho, posse) : null
  }

  /** Falso quando o prazo passou sem renovação: outro processo pode já estar no trabalho. */
  get vale(): boolean {
    return this.#resta > 0
  }

  /** Começa-se outro trabalho com ela sem a renovar antes. */
  get chega(): boolean {
    return this.#resta >= PRAZO_DA_VEZ_MS / 3
  }

  /** Renova-se daqui em diante, até `deixarAcabar` ou `soltar`. */
  manter(): void {
    // Uma renovação que falha não derruba o trabalho: há outras antes de o prazo acabar.
    this.#relogio ??= setInterval(() => {
      if (this.#resta < (PRAZO_DA_VEZ_MS * 2) / 3) this.renovar().catch(() => {})
    }, PRAZO_DA_VEZ_MS / 10).unref()
  }

  /** Continua a ser deste processo, e acaba no seu prazo sem se gravar nada. */
  deixarAcabar(): void {
    clearInterval(this.#relogio)
    this.#relogio = undefined
  }

  /** Para quem ouve o que se grava: a que outro tomou acabou já, ainda que pelo relógio deste processo durasse. */
  verDono(dono: string): void {
    if (dono === this.posse.dono) return
    this.#ate = 0
    this.deixarAcabar()
  }

  /** Falso quando a vez já é de outro. */
  renovar(): Promise<boolean> {
    // Atrás do próprio trabalho que ela segura, podia não chegar a tempo.
    this.#aRenovar ??= comAlguemAEsperar(() => this.#prolongar()).finally(() => {
      this.#aRenovar = null
    })
    return this.#aRenovar
  }

  async soltar(notas: object = {}): Promise<void> {
    this.deixarAcabar()
    this.#ate = 0
    await this.#seAindaForMinha({ ...notas, dono: '', ate: 0 })
  }

  /** Quanto falta para o prazo; mais do que ele inteiro só se entretanto acertaram o relógio, e então já não se sabe. */
  get #resta(): number {
    const resta = this.#ate - Date.now()
    return resta > PRAZO_DA_VEZ_MS ? 0 : resta
  }

  async #prolongar(): Promise<boolean> {
    const ate = Date.now() + PRAZO_DA_VEZ_MS
    const minha = await this.#seAindaForMinha({ ate })
    this.#ate = minha ? ate : 0
    if (!minha) this.deixarAcabar()
    return minha
  }

  #seAindaForMinha(dados: object): Promise<boolean> {
    return this.banco.transacao(async t => {
      const minha = (await t.ler<Posse>(this.caminho))?.dono === this.posse.dono
      if (minha) t.mesclar(this.caminho, dados)
      return minha
    })
  }
}
