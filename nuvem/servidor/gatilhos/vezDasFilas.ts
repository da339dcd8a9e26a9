import type { Banco } from '../banco'
import { Vez } from '../vez'
import { vezDosGatilhos } from './disparos'

/**
 * A vez de atender os gatilhos de um ambiente, uma só para todas as filas dele. Fica com o processo que a tomou até o prazo dela
 * acabar: tomá-la e devolvê-la a cada mudança custava mais do que o resto.
 */
export class VezDasFilas {
  #vez: Vez | null = null
  #aObter: Promise<Vez | null> | null = null
  #emUso = 0
  #fechando = false

  constructor(
    private readonly banco: Banco,
    private readonly ambiente: string,
  ) {}

  /** Nulo quando a vez é de outro processo. */
  async usar<R>(trabalho: (vez: Vez) => Promise<R>): Promise<R | null> {
    this.#emUso++
    try {
      const vez = await this.#obter()
      vez?.manter()
      return vez && (await trabalho(vez))
    } finally {
      if (--this.#emUso === 0) await this.#descansar()
    }
  }

  /** Devolvida assim que ninguém a use: os outros processos não têm de esperar pelo prazo dela. */
  async fechar(): Promise<void> {
    this.#fechando = true
    if (!this.#emUso) await this.#descansar()
  }

  async #descansar(): Promise<void> {
    this.#vez?.deixarAcabar()
    if (this.#fechando && this.#vez?.vale) await this.#vez.soltar()
  }

  #obter(): Promise<Vez | null> {
    if (this.#vez?.chega) return Promise.resolve(this.#vez)
    this.#aObter ??= this.#renovarOuTomar().finally(() => {
      this.#aObter = null
    })
    return this.#aObter
  }

  async #renovarOuTomar(): Promise<Vez | null> {
    if (this.#vez && (await this.#vez.renovar())) return this.#vez
    this.#vez = await Vez.tomar(this.banco, vezDosGatilhos(this.ambiente))
    return this.#vez
  }
}
