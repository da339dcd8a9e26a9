import { ErroDaNuvem } from '../comum/erros'

export const muitosEnvios = (codigo: ErroDaNuvem['code']): ErroDaNuvem =>
  new ErroDaNuvem(codigo, 'Há muitos envios ao mesmo tempo. Tente de novo em instantes.')

/** O que muitos usam ao mesmo tempo. Um só não passa de `deCada`: quem enchesse tudo fecharia a porta a todos os outros. */
export class Partilha {
  #ocupado = 0
  readonly #porQuem = new Map<string, number>()

  constructor(
    private readonly maximo: number,
    private readonly deCada = maximo / 2,
  ) {}

  ocupar(quem: string, quanto: number): boolean {
    const dele = (this.#porQuem.get(quem) ?? 0) + quanto
    if (this.#ocupado + quanto > this.maximo || dele > this.deCada) return false
    this.#ocupado += quanto
    this.#porQuem.set(quem, dele)
    return true
  }

  largar(quem: string, quanto: number): void {
    const dele = (this.#porQuem.get(quem) ?? 0) - quanto
    this.#ocupado -= quanto
    if (dele > 0) this.#porQuem.set(quem, dele)
    else this.#porQuem.delete(quem)
  }

  /** A memória de um pedido, que cresce com ele e só fica livre no fim do trabalho. `quem` só se pergunta ao crescer. */
  async emprestar<R>(quem: () => string, trabalho: (guardar: (bytes: number) => void) => Promise<R>): Promise<R> {
    let ocupada = 0
    try {
      return await trabalho(bytes => {
        if (!this.ocupar(quem(), bytes - ocupada)) throw muitosEnvios('resource-exhausted')
        ocupada = bytes
      })
    } finally {
      if (ocupada) this.largar(quem(), ocupada)
    }
  }
}
