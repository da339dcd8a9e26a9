/** Uma conta por chave, enquanto a função devolvida viver. */
export function criarMemoria<R>(): (chave: string, calcular: () => R) => R {
  const feitos = new Map<string, R>()
  return (chave, calcular) => {
    if (!feitos.has(chave)) feitos.set(chave, calcular())
    return feitos.get(chave)!
  }
}
