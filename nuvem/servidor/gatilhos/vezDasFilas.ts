import type { Lote, Registro } from '../banco'
import type { Meios } from '../funcoes/funcao'
import { type Posse, temDono, Vez } from '../vez'
import { type DisparoGuardado, tirarDaFila, vezDosGatilhos } from './disparos'

/**
 * A vez de atender os gatilhos de um ambiente, uma só para todas as filas dele. Fica com o processo que a tomou até o prazo dela
 * acabar: tomá-la e devolvê-la a cada mudança custava mais do que o resto.
 */
export class VezDasFilas {
  #vez: Vez | null = null
  #aObter: Promise<Vez | null> | null = null
  #emUso = 0
  #fechando = false
  /** O que acabou e ainda não começou a sair das filas. */
  #porSair: { lote: Lote; saiu: Promise<void> } | null = null
  #ultimaSaida: Promise<void> = Promise.resolve()
  /** No SQLite só há um processo: a vez que já lá estava quando ele abriu é de um que morreu. */
  #podeSerDeUmMorto: boolean
  readonly #banco
  readonly #caminho

  constructor({ banco, ajustes }: Meios, ambiente: string) {
    this.#banco = banco
    this.#caminho = vezDosGatilhos(ambiente)
    this.#podeSerDeUmMorto = !ajustes.databaseUrl
  }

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

  /**
   * Um disparo sozinho sai logo; os que acabam enquanto outros saem, seja qual for a fila deles, saem juntos com o commit seguinte.
   * Volta quando este já saiu.
   */
  tirar(fila: string, disparo: Registro<DisparoGuardado>): Promise<void> {
    this.#porSair ??= this.#prepararSaida()
    tirarDaFila(this.#porSair.lote, fila, disparo)
    return this.#porSair.saiu
  }

  #prepararSaida() {
    const lote = this.#banco.lote()
    const sair = async () => {
      this.#porSair = null
      await this.#banco.escrever(lote)
    }
    this.#ultimaSaida = this.#ultimaSaida.then(sair, sair)
    return { lote, saiu: this.#ultimaSaida }
  }

  /** Outro processo, ou este, gravou na vez. */
  verDono(dono: string): void {
    this.#vez?.verDono(dono)
  }

  /** Devolvida já: os outros processos não têm de esperar pelo prazo dela, nem por um disparo demorado deste. */
  async fechar(): Promise<void> {
    this.#fechando = true
    // Quem a tomar não repete o que aqui já acabou.
    await this.#ultimaSaida.catch(() => {})
    await this.#descansar()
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
    if (this.#podeSerDeUmMorto) await this.#largarADoMorto()
    this.#vez = await Vez.tomar(this.#banco, this.#caminho)
    return this.#vez
  }

  async #largarADoMorto(): Promise<void> {
    const posse = await this.#banco.ler<Posse>(this.#caminho)
    if (posse && temDono(posse)) await this.#banco.mesclar(this.#caminho, { ate: 0 })
    this.#podeSerDeUmMorto = false
  }
}
