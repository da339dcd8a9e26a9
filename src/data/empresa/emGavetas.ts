/**
 * Um índice de muita gente, repartido pela última letra da chave: um só, com mais de 4.096 nomes, pede memória nova ao
 * sistema a cada vez que se faz, e demora mais do que a conta que serve.
 */
export function emGavetas<T>(nova: () => T): (chave: string) => T {
  const gavetas = new Map<string, T>()
  return chave => {
    const letra = chave.slice(-1)
    const gaveta = gavetas.get(letra) ?? nova()
    if (!gavetas.has(letra)) gavetas.set(letra, gaveta)
    return gaveta
  }
}
