/** Quantos trabalhos de cada ambiente correm ao mesmo tempo; os outros esperam a vez, na ordem em que chegaram. */
export class Vagas {
  readonly #ambientes = new Map<string, { ocupadas: number; fila: (() => void)[] }>()

  constructor(private readonly porAmbiente: number) {}

  /** Devolve como largar a vaga. Com `desistir`, a espera acaba no erro dele. */
  async ocupar(ambiente: string, desistir?: AbortSignal): Promise<() => void> {
    const dele = this.#ambientes.get(ambiente) ?? { ocupadas: 0, fila: [] }
    this.#ambientes.set(ambiente, dele)
    if (dele.ocupadas < this.porAmbiente) dele.ocupadas++
    else
      await new Promise<void>((seguir, falhar) => {
        dele.fila.push(seguir)
        desistir?.addEventListener('abort', () => {
          dele.fila = dele.fila.filter(outro => outro !== seguir)
          falhar(desistir.reason)
        })
      })
    return () => {
      const seguinte = dele.fila.shift()
      if (seguinte) seguinte()
      else if (--dele.ocupadas === 0) this.#ambientes.delete(ambiente)
    }
  }

  /** Quem precisa de vários ambientes pede-os sempre na mesma ordem. */
  async com<T>(ambientes: readonly string[], trabalho: () => Promise<T>): Promise<T> {
    const ocupadas: (() => void)[] = []
    for (const ambiente of ambientes) ocupadas.push(await this.ocupar(ambiente))
    try {
      return await trabalho()
    } finally {
      for (const largar of ocupadas) largar()
    }
  }
}
