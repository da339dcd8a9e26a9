import { novoId } from '../comum/caminhos'
import type { Banco } from './banco'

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
  readonly #renovacao: NodeJS.Timeout
  #ate: number

  private constructor(
    private readonly banco: Banco,
    private readonly caminho: string,
    private readonly posse: Posse,
  ) {
    this.#ate = posse.ate
    // Uma renovação que falha não derruba o trabalho: há outras duas antes de o prazo acabar.
    this.#renovacao = setInterval(() => this.#renovar().catch(() => {}), PRAZO_DA_VEZ_MS / 3).unref()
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
    return Date.now() < this.#ate
  }

  async soltar(notas: object = {}): Promise<void> {
    clearInterval(this.#renovacao)
    this.#ate = 0
    await this.#seAindaForMinha({ ...notas, dono: '', ate: 0 })
  }

  async #renovar(): Promise<void> {
    const ate = Date.now() + PRAZO_DA_VEZ_MS
    this.#ate = (await this.#seAindaForMinha({ ate })) ? ate : 0
  }

  #seAindaForMinha(dados: object): Promise<boolean> {
    return this.banco.transacao(async t => {
      const minha = (await t.ler<Posse>(this.caminho))?.dono === this.posse.dono
      if (minha) t.mesclar(this.caminho, dados)
      return minha
    })
  }
}
