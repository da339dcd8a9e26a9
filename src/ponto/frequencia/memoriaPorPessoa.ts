export type MemoriaPorPessoa<R> = (funcionarioId: string, entradas: readonly unknown[], calcular: () => R) => R

// Uma lista refeita com os mesmos registros é a mesma lista.
function igual(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (!Array.isArray(a) || !Array.isArray(b) || a.length !== b.length) return false
  // Corre por cada pessoa a cada batida: com `every`, a volta inteira custa quase o dobro.
  for (let i = 0; i < a.length; i++) if (!igual(a[i], b[i])) return false
  return true
}

/** Guarda a última conta de cada pessoa, e só a refaz quando muda alguma das entradas: uma batida nova custa uma pessoa. */
export function criarMemoriaPorPessoa<R>(): MemoriaPorPessoa<R> {
  const contas = new Map<string, { entradas: readonly unknown[]; resultado: R }>()
  return (funcionarioId, entradas, calcular) => {
    const guardada = contas.get(funcionarioId)
    if (guardada && igual(guardada.entradas, entradas)) return guardada.resultado
    const resultado = calcular()
    contas.set(funcionarioId, { entradas, resultado })
    return resultado
  }
}
