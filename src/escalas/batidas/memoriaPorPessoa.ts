export type MemoriaPorPessoa<R> = (funcionarioId: string, entradas: readonly unknown[], calcular: () => R) => R

/** Uma lista refeita com os mesmos registros é a mesma lista. */
export const mesmasEntradas = (a: unknown, b: unknown): boolean =>
  a === b ||
  (Array.isArray(a) && Array.isArray(b) && a.length === b.length && a.every((item, i) => mesmasEntradas(item, b[i])))

/** Guarda a última conta de cada pessoa, e só a refaz quando muda alguma das entradas: uma batida nova custa uma pessoa. */
export function criarMemoriaPorPessoa<R>(): MemoriaPorPessoa<R> {
  const contas = new Map<string, { entradas: readonly unknown[]; resultado: R }>()
  return (funcionarioId, entradas, calcular) => {
    const guardada = contas.get(funcionarioId)
    if (guardada && mesmasEntradas(guardada.entradas, entradas)) return guardada.resultado
    const resultado = calcular()
    contas.set(funcionarioId, { entradas, resultado })
    return resultado
  }
}
