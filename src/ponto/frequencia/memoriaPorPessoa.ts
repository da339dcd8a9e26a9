export interface MemoriaPorPessoa<R> {
  (funcionarioId: string, entradas: readonly unknown[], calcular: () => R): R
  /** Se a conta guardada ainda serve. */
  vale(funcionarioId: string, entradas: readonly unknown[]): boolean
}

// Uma lista refeita com os mesmos registros é a mesma lista.
const igual = (a: unknown, b: unknown): boolean =>
  a === b || (Array.isArray(a) && Array.isArray(b) && a.length === b.length && a.every((item, i) => igual(item, b[i])))

/** Guarda a última conta de cada pessoa, e só a refaz quando muda alguma das entradas: uma batida nova custa uma pessoa. */
export function criarMemoriaPorPessoa<R>(): MemoriaPorPessoa<R> {
  const contas = new Map<string, { entradas: readonly unknown[]; resultado: R }>()
  const guardadaDe = (funcionarioId: string, entradas: readonly unknown[]) => {
    const guardada = contas.get(funcionarioId)
    return guardada && igual(guardada.entradas, entradas) ? guardada : null
  }
  function lembrar(funcionarioId: string, entradas: readonly unknown[], calcular: () => R): R {
    const guardada = guardadaDe(funcionarioId, entradas)
    if (guardada) return guardada.resultado
    const resultado = calcular()
    contas.set(funcionarioId, { entradas, resultado })
    return resultado
  }
  return Object.assign(lembrar, {
    vale: (funcionarioId: string, entradas: readonly unknown[]) => !!guardadaDe(funcionarioId, entradas),
  })
}
